// Czech and Slovak. Both stress the first syllable, and prepositions take the stress of
// short words; both fit the voice of a word's end to the next word, each in its own way.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>

namespace qlv::european {

class CCzech : public CLanguageDependent_1
{
public:
    explicit CCzech(frontend::Context& context);
    std::uint32_t PostSyllabify() override;

protected:
    void AssignStress() override;
    bool bSyllableNucleus(std::uint16_t id) const override;
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;
    bool bPronouncable(const frontend::CWord& word) const override;

private:
    void FixSyllabicSonorants();
    void AssimilateVoicing();
};

class CSlovak : public CLanguageDependent_1
{
public:
    explicit CSlovak(frontend::Context& context);

protected:
    void AssignStress() override;
    void ApplyPostlexicalRules() override;
    bool bSyllableNucleus(std::uint16_t id) const override { return bVowel(id) || bSyllabicSonorant(id); }
    bool bPronouncable(const frontend::CWord& word) const override;
};

}
