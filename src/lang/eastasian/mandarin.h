// Mainland Mandarin, read by classes as all other languages are. Its voices ask for it by
// LANGUAGE_zh_CN_classes; others of the locale are served by src/mandarin.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>

namespace qlv::eastasian {

class CCNChinese : public frontend::CLanguageDependent
{
public:
    explicit CCNChinese(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_plain) {}

    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    std::uint32_t PreTokenize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& run) override;
    std::uint32_t PoSTag() override { return 0; }  // words come with their parts of speech
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    std::uint32_t GenerateXML() override;

    // Tells the syllables their places in groups that are said in one go, by trees of their own.
    void Rhyme();
};

}
