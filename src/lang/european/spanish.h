// Spanish as it is spoken in Spain, and in Mexico and the United States.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::european {

// Of Spain. Words fit their edges to their neighbours.
class CSpanish : public frontend::CLanguageDependent
{
public:
    explicit CSpanish(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;

private:
    void Rename(frontend::CPhoneme& phoneme, const char* name) const;
    void JoinWords(const frontend::CWord& word) const;
};

// Tags and pauses come from voting trees, as in Portuguese.
class CMXSpanish : public frontend::CLanguageDependent
{
public:
    explicit CMXSpanish(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;
};

// The same; only the data differ.
class CUSSpanish : public CMXSpanish
{
public:
    using CMXSpanish::CMXSpanish;
};

}
