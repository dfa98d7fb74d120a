/*
 * Checks the guess between word and abbreviation on a tiny table of three pairs, then the phone
 * order rules on their own.
 */
#include "korean/text/pronunciation/letter_pairs.h"

#include "korean/text/pronunciation/test_pronunciations.h"

namespace qlv::korean {

TEST(LetterPairs, TellWordsFromAbbreviations)
{
    // NATO sums to 4 + 9 + 256 = 269, far above the limit even when halved.
    const CLoadedPronunciations loaded({.letterPairs = {{"NA", 4}, {"AT", 9}, {"TO", 0x100}}});
    struct Case { const char* word; const char* phones; bool isSpelled; };
    constexpr Case kCases[] = {
        {"NATO", "nato", false}, {"nato", "nato", false}, {"NATO", "nt", true}, {"Natx", "naTx_", false}, {"NATX", "naTx_", true},
        {"ATO", "ato", true}, {"HTTP", "titi", true}, {"A-TO", "ato", false}, {"", "", true},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(IsAbbreviation(c.word, c.phones), c.isSpelled) << c.word;
}

TEST(LetterPairs, TellWhatCanBeSpoken)
{
    for (const char* const phones : {"k^Mpyut^", "a", "ka:d_", "waiN"})
        EXPECT_TRUE(Readable(phones)) << phones;
    // "Na" starts with a final, "ak" ends in an onset, "aywa" has two glides in a row.
    for (const char* const phones : {"Na", "ak", "stoP", "aNT", "kT", "aywa", "ywa", "wN", ""})
        EXPECT_FALSE(Readable(phones)) << phones;
}

}
