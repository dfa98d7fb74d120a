// Finds persons' names, which no dictionary can list: by the syllables that they are made
// of, and by the titles and ages that stand beside them. Texts are KS text.
#pragma once

#include "korean/text/types/eojeols.h"

#include <optional>
#include <string_view>

namespace qlv::korean {

// What the name dictionary says of a syllable, a given name or a whole name.
enum class NameClass : std::uint8_t
{
    None = 0,
    TwoSyllables = 2, OtherTwoSyllables = 10,   // whole names: 김구
    LongSurnameShort = 3,                       // a surname of two syllables and a given name of one
    FourSyllables = 4,
    GivenName = 5,                              // after a surname of one syllable
    Surname = 6,
    GivenNameOfListed = 7,                      // only in whole names that are ListedName
    AmbiguousSurname = 8,                       // doesn't count as a name by itself
    ListedName = 9,
    NeverName = 11, AlsoNeverName = 12,
};

// How a part may stand beside a name.
enum NameCode : std::uint16_t
{
    kBetween0 = 0, kBetween1 = 1, kBetween3 = 3,  // between a name and a title
    kOrdinaryPart = 2,
    kTitle = 4,
    kTitleBesideNames = 5,                        // analysed as any word when no name is near
};

bool nameGuess(std::string_view text);
bool nameGuess(const KomaInput& input);

// The bytes of the surname that a word begins with. Strict: an ambiguous one is none.
std::optional<std::size_t> FindSurname(std::string_view word, bool isStrict);

// The bytes of a name that an age in brackets follows: 홍길동(35).
std::optional<std::size_t> FastName(std::string_view text);

// Joins all parts: to be analysed anew, or to a name.
void ignorePre(KomaInput& input);
void mergePre2NQ(KomaInput& input);

// Looks around title words for names.
void RecogName(EojList& eojeols);

}
