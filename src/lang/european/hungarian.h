// Hungarian: the first vowel is stressed, and the consonants at a word's end take over the
// voice of the next word.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CHungarian : public CLanguageDependent_1
{
public:
    explicit CHungarian(frontend::Context& context);

protected:
    void AssignStress() override;
    void ApplyPostlexicalRules() override;
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;
    bool bPronouncable(const frontend::CWord& word) const override;
};

}
