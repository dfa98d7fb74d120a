// Greek: accents tell the stress of all but the shortest words; an n at a word's end
// follows the next consonant.
#pragma once

#include "lang/european/rule_phonology.h"

#include <cstdint>
#include <string_view>

namespace qlv::european {

class CGreek : public CLanguageDependent_1
{
public:
    explicit CGreek(frontend::Context& context);
    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    std::uint32_t Sentence_Type(frontend::_eTypeSentence& type, std::string_view sentence) override;
    std::uint32_t PostSyllabify() override;

protected:
    void AssignStress() override;
    bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const override;
    bool bPronouncable(const frontend::CWord& word) const override;

private:
    void VoicePlosives();
    void AssimilateN();
};

}
