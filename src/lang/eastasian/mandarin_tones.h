// Tones that change beside others: "yī gè" is said "yí gè", and "nǐ hǎo" "ní hǎo".
#pragma once

#include "frontend/records.h"

#include <cstdint>
#include <string>

namespace qlv::eastasian {

// Parts of speech that rules ask for.
enum MandarinTag : std::uint8_t
{
    TAG_adjective = 16,
    TAG_adverb = 18,
    TAG_latin = 23,
    TAG_numeral = 24,
    TAG_noun = 25,
    TAG_name = 26,
    TAG_verb = 35,
};

// Corrects the pronunciation of a word for its neighbours, which have theirs in m_pronunciation. A
// third tone before another becomes "6". `isChosen`: it was chosen for this place already, so that
// 一 and 不 stay.
void ChangeMandarinTones(const frontend::CWord& word, std::string& pronunciation, bool isChosen);

}
