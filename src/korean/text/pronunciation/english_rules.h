// How letters sound in English words that no dictionary has, in Korean phones. A rule reads
// `match` between two contexts; the first one that fits wins, and the last ones of each letter
// fit always. Contexts are capital letters, a blank for the word's edge, and
//
//   #  some vowels     ^  a consonant      .  one of B D G J L M N R V W Z
//   :  consonants      +  one of E I Y     %  an ending: ING ELY ER ES ED E (only on the right)
#pragma once

#include "util/table_text.h"

#include <span>

namespace qlv::korean {

struct EnglishRule
{
    util::CTableText left, match, right, phones;
};

// Of signs, then of A to Z. Those of most letters were learned from the words of an English
// dictionary.
extern const std::span<const EnglishRule> Rules[27];

}
