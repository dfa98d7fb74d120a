// Thai. Text has blanks between phrases, not between words: a dictionary finds these and tells
// how they sound. What it lacks is read by the rules of Thai syllables. Latin words are read as
// English ones.
#pragma once

#include "frontend/language_dependent.h"
#include "frontend/words/syllabic_script.h"
#include "util/memo.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::asian {

class CThai final : public frontend::CLanguageDependent
{
public:
    explicit CThai(frontend::Context& context);

    std::uint32_t _Load() override;

    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;
    std::uint32_t PreTokenize() override;
    std::uint32_t PostTokenize() override;
    std::uint32_t Normalize_AddNewWords(const frontend::_sTypeParameterForAddNewWords& parameter) override;
    std::uint32_t PostNormalize() override;
    std::uint32_t PrePoSTag() override;
    std::uint32_t G2P() override;
    std::uint32_t Syllabify() override;
    std::uint32_t PhraseBreak() override;
    std::uint32_t GenerateLabel() override;

private:
    void NameTeachers();
    bool IsBlankBetween(const frontend::CWord& word, const frontend::CWord& next) const;
    void SyllabifyByDict(frontend::CWord& word);

    frontend::CSyllabicScript m_script;
    util::CMemo<std::string> m_readings;  // by it
};

// English phonemes have other names than Thai ones: a consonant before a vowel gets a "_".
std::string convertToPhonemeFormat(std::string_view names);

}
