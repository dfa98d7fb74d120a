// The steps that serve every language which has none of its own.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>

namespace qlv::frontend {

constexpr std::uint32_t kSentenceEmpty = 12105;
constexpr std::uint32_t kPreTokenizerBadByte = 15015;

// A step that isn't here does nothing. Borrows both arguments.
class CGenericSteps : public ILinguisticProcess
{
public:
    CGenericSteps(Context& context, ILanguageDependent& language)
        : m_context(context), m_utterance(context.utterance), m_data(*context.data), m_language(language) {}

    std::uint32_t PreTokenize() override;
    std::uint32_t Tokenize() override;
    std::uint32_t PostTokenize() override;  // shortens words that people have drawn out
    std::uint32_t Normalize() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PostPoSTag() override;  // AddBreaths: before the sounds, which depend on pauses
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;

    // What is written of a sentence; see labels/.
    std::uint32_t GenerateLabel() override;
    std::uint32_t GenerateXML() override;
    std::uint32_t GeneratePhonemeLabel() override;
    std::uint32_t Phoneticize() override;

private:
    Context& m_context;
    CUtterance& m_utterance;
    const CLanguageData& m_data;
    ILanguageDependent& m_language;
};

}
