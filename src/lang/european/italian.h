// Italian. Pronunciation, syllables and stress come from its data by the generic steps.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>

namespace qlv::european {

class CItalian : public frontend::CLanguageDependent
{
public:
    explicit CItalian(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view sentence, std::size_t offset) override;
};

}
