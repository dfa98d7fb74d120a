// Portuguese as it is spoken in Portugal and in Brazil.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::european {

// What both share.
class CPortuguese : public frontend::CLanguageDependent
{
public:
    void _SetPhonemeInfo() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t PostPhraseBreak() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;

protected:
    explicit CPortuguese(frontend::Context& context);
};

class CPTPortuguese : public CPortuguese
{
public:
    explicit CPTPortuguese(frontend::Context& context) : CPortuguese(context) {}

    std::uint32_t PoSTag() override;
    std::uint32_t GenerateLabel() override;
};

class CBRPortuguese : public CPortuguese
{
public:
    explicit CBRPortuguese(frontend::Context& context) : CPortuguese(context) {}

    std::uint32_t PoSTag() override;
    std::uint32_t Syllabify() override;
    std::uint32_t GenerateLabel() override;
    std::uint32_t GenerateXML() override;
};

}
