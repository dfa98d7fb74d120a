// Finnish: the first syllable is stressed, long consonants part in the middle, and some
// words double the consonant that follows them ("tänne päin" is said "tännep päin").
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CFinnish : public CLanguageDependent_1
{
public:
    explicit CFinnish(frontend::Context& context);
    std::size_t LettersSaid(const frontend::LetterRow& row) const override { return row.LettersSaidOfLongVowel(); }
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t PostG2P() override;
    std::uint32_t PostSyllabify() override;

protected:
    void TranslateStress() override;
    void AssignStress() override;
    bool bSyllableNucleus(std::uint16_t id) const override;
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;

private:
    bool bHasGeminateBeforeNextVowel(const frontend::CWord& word, const frontend::CPhoneme& before) const;
    void FixColonN();
    void ConsonantDoubling();
};

}
