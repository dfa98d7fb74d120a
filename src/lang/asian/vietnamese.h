// Vietnamese. Blanks stand between syllables: a dictionary tells which of them make a word.
// Words are read syllable by syllable, those without any Vietnamese mark or sound as English.
#pragma once

#include "frontend/language_dependent.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::asian {

class CVietnamese final : public frontend::CLanguageDependent
{
public:
    explicit CVietnamese(frontend::Context& context);

    bool UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(std::string_view text, std::size_t offset) override;
    std::uint32_t PreTokenize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t PostNormalize() override;
    std::uint32_t PreG2P() override;
    std::uint32_t G2P() override;              // makes syllables as well
    std::uint32_t Syllabify() override { return 0; }
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    bool IsSpelled(const frontend::CWord& word) const;
    std::string G2P_Vietnamese(std::string_view text) const;
    std::string G2P_English(std::string_view text) const;
    std::string Spell(std::string_view text) const;
    void Syllabify_Vietnamese(frontend::CWord& word);
    void RaiseBeforeStops(frontend::CWord& word);
};

}
