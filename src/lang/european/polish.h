// Polish stresses the last syllable but one; small words lean on their neighbours. Words
// fit the voice of their ends to what follows.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CPolish : public CLanguageDependent_1
{
public:
    explicit CPolish(frontend::Context& context);

protected:
    void AssignStress() override;
    void ApplyPostlexicalRules() override;
    bool bPronouncable(const frontend::CWord& word) const override;
};

}
