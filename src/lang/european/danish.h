// Danish: short forms of small words ("det er"), and vowels that melt.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CDanish : public CLanguageDependent_1
{
public:
    explicit CDanish(frontend::Context& context);
    std::uint32_t PreG2P() override;
    std::uint32_t PostSyllabify() override;

protected:
    void ApplyPostlexicalRules() override { ExecuteElisions(); }
    void AssignStress() override { FixStress(); }
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;

private:
    void MarkReductions();
    void GuessPostags();
    void ExecuteElisions();
    void FixStress();
    void ContractVowels();
};

}
