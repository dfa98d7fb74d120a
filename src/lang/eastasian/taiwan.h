// The Mandarin of Taiwan, in traditional characters.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>

namespace qlv::eastasian {

class CTWChinese : public frontend::CLanguageDependent
{
public:
    explicit CTWChinese(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_plain) {}

    std::uint32_t PreTokenize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& run) override;
    std::uint32_t PoSTag() override { return 0; }  // words come with their parts of speech
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

    // Turns weak breaks into pauses, or drops them, and makes the phrases.
    void Get_BreakType();
};

}
