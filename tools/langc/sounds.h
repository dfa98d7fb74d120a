// How the files of a language write the sounds of a word: the names of its phonemes, "hh eh1 l ow0".
// Korean ones have none, and are called as voices know them.
#pragma once

#include "frontend/language_data.h"
#include "frontend/records.h"

#include <cctype>
#include <string>

namespace qlv::langc {

// With the stress or tone behind it, unless the name tells that already.
inline std::string SoundOf(const frontend::CPhoneme& phoneme, const frontend::CLanguageData& data)
{
    const char* const known = data.m_phonemes.FindName(phoneme.m_id);
    const char* const label = known ? known : data.m_labels.Find(phoneme.m_id);
    const std::string name = label ? label : std::to_string(phoneme.m_id);
    const int stress = phoneme.m_stress >= '0' ? phoneme.m_stress - '0' : phoneme.m_stress;  // some languages note a character
    const bool tells = std::isdigit(static_cast<unsigned char>(name.back())) != 0;
    return name + (stress > 0 && stress < 10 && !tells ? std::to_string(stress) : "");
}

// A blank between all, and `syllable` before those that begin one.
inline std::string SoundsOf(const frontend::CWord& word, const frontend::CLanguageData& data, const char* syllable = "")
{
    std::string sounds;
    const frontend::CPhoneme* phoneme = word.m_first_phoneme;
    for (std::uint32_t i = 0; i < word.m_phoneme_count && phoneme; ++i, phoneme = phoneme->m_next)
    {
        const bool beginsSyllable = i > 0 && phoneme->m_parent && phoneme->m_position == 1;
        sounds += (i > 0 ? " " : "") + std::string(beginsSyllable ? syllable : "") + SoundOf(*phoneme, data);
    }
    return sounds;
}

}
