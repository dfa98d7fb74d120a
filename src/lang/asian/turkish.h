// Turkish.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::asian {

class CTurkish : public frontend::CLanguageDependent
{
public:
    explicit CTurkish(frontend::Context& context) : CLanguageDependent(context, frontend::LEXER_turkish) {}

    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view sentence, std::size_t offset) override;

    std::uint32_t PreTokenize() override;
    std::uint32_t PoSTag() override;
    std::uint32_t G2P() override;  // cuts syllables as well
    std::uint32_t Syllabify() override { return 0; }
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    std::string Pronounce(frontend::CWord& word) const;
    std::string FindListed(const std::string& word) const;
};

}
