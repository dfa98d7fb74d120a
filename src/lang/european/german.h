// German. Its dictionary and the letters learnt from it tell how words sound.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::european {

class CGerman : public frontend::CLanguageDependent
{
public:
    explicit CGerman(frontend::Context& context);

    void _SetPhonemeInfo() override;
    std::size_t LettersSaid(const frontend::LetterRow& row) const override;
    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    std::uint32_t PostNormalize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t PoSTag() override;
    std::uint32_t PreG2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;
    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;
};

}
