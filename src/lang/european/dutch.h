// Dutch: the last syllable but one is stressed where nothing else is, and "het" is short
// within a phrase.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CDutch : public CLanguageDependent_1
{
public:
    explicit CDutch(frontend::Context& context);
    std::size_t LettersSaid(const frontend::LetterRow& row) const override { return row.LettersSaidOfLongVowel(); }
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t PreG2P() override;
    std::uint32_t PostG2P() override;
    std::uint32_t PostSyllabify() override;

protected:
    void AssignStress() override;
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;

private:
    void ModifyHet();
    void Assimilate(frontend::CWord& word);
};

}
