/*
 * Checks how phones change when words are joined, and then the number readings that are built on
 * such joins. Each test is a table of input and expected phones run by one loop, so a new rule
 * needs just a new row. Expected strings are in the phone alphabet of the tables in numerals.cpp,
 * where capitals such as P, K and L close a syllable.
 */
#include "korean/text/pronunciation/numerals.h"

#include <gtest/gtest.h>

namespace qlv::korean {

TEST(Junctions, ChangeTheSoundsAtTheSeam)
{
    struct Case { const char* phones; const char* add; Seam seam; const char* joined; };
    // The two rows with "d^" differ only in the seam and show that Tense turns d into f. "d@/"
    // changes even with a plain seam, so the added word matters too.
    constexpr Case kCases[] = {
        {"siP", "w^L", Seam::Plain, "siw^L"},      // 시월
        {"yuK", "w^L", Seam::Plain, "yuw^L"},      // 유월
        {"siP", "yuK", Seam::Plain, "siMnyuK"},    // 십육
        {"iL", "d@/", Seam::Plain, "iLf@/"},       // 일 대
        {"iL", "d^", Seam::Plain, "iLd^"},
        {"iL", "d^", Seam::Tense, "iLf^"},
        {"naT", "hana", Seam::Plain, "natana"},
        {"my^T", "iL", Seam::Plain, "my^ciL"},     // 몇 일
        {"s@O", "ry^g", Seam::Plain, "s@Ony^g"},
        {"i", "yuK", Seam::Plain, "iryuK"},        // 이 륙
        {"baK", "m@", Seam::Plain, "baOm@"},
        {"b@K", "ri", Seam::Plain, "b@Oni"},
        {"siP", "roK", Seam::Plain, "siMnoK"},
        {"", "sa", Seam::Tense, "sa"},
        {"sa", "", Seam::Tense, "sa"},
        {"sa/", "sa", Seam::Tense, "sa/sa"},
    };
    for (const Case& c : kCases)
    {
        // AppendPTSymbol changes its first argument in place, hence the copy of the constant row.
        std::string phones = c.phones;
        AppendPTSymbol(phones, c.add, c.seam);
        EXPECT_EQ(phones, c.joined) << c.phones << " + " << c.add;
    }
}

TEST(Junctions, KeepACodeForEachPhone)
{
    struct Case { Pronunciation word, add, joined; };
    // There must be as many codes as phones after the join. A dropped phone takes its code along,
    // so "siw^L" has five; the n put into "siMnyuK" gets the second word's code; the b of "gabi"
    // keeps the first word's.
    const Case kCases[] = {
        {{"naT", "111"}, {"hana", "2222"}, {"natana", "112222"}},      // the ㅌ is the ㅎ's
        {{"siP", "111"}, {"yuK", "222"}, {"siMnyuK", "1112222"}},
        {{"siP", "111"}, {"w^L", "222"}, {"siw^L", "11222"}},
        {{"gaP", "111"}, {"i", "2"}, {"gabi", "1112"}},
    };
    for (const Case& c : kCases)
    {
        Pronunciation word = c.word;
        AppendPTSymbol(word, c.add);
        EXPECT_EQ(word, c.joined) << c.joined.phones << " " << word.phones << " " << word.codes;
    }
}

TEST(Numerals, AreReadInEachWay)
{
    // Speakers 0, 5 and 8 stand for the different ways: 0 breaks more often, 5 takes the default
    // paths, and 8 slurs digits read one by one.
    const auto careful = [](int speaker) { return [speaker](const char* d) { return ReadChineseNumber1(speaker, d); }; };
    const auto slurred = [](int speaker) {
        return [speaker](const char* d) { return ReadChineseNumber1(speaker, d, ChineseStyle::Slurred); };
    };
    const auto native = [](const char* d) { return ReadKoreanNumber(0, d); };
    const auto nativeTo99 = [](const char* d) { return ReadKoreanNumber(0, d, NativeUpTo::NinetyNine); };
    const auto alone = [](const char* d) { return ReadKoreanNumber2(0, d); };
    const auto oneByOne = [](int speaker) {
        return [speaker](const char* d) { return ReadNumber_OneByOne(speaker, d, Zero::Gong); };
    };
    const auto grouped = [](const char* d) { return ReadChineseNumber3(d, Zero::Gong); };
    // std::function lets lambdas that bind a speaker or style share a table with the plain
    // ReadEnglishCardinal1.
    struct Case { std::function<std::string(const char*)> read; const char* digits; const char* phones; };
    // Many rows sit at a limit: 25 digits are one too many for the unit words, 30 is the first to
    // leave the native reading, and seven digits would leave one alone in groups of three.
    const Case kCases[] = {
        {careful(0), "1234", "c^N/ib@K/saMsiPsa"},
        {careful(5), "1234", "c^nib@K/saMsiPxa"},
        {careful(0), "0", "y^O"},
        {careful(0), "007", "ciL"},
        {careful(0), "1000", "c^N"},
        {careful(0), "10000", "iLmaN"},
        {careful(0), "100000000", "ir^K"},
        {careful(0), "1234567890123456789012345", "iL/i/saM/sa/o/yuK/ciL/paL/gugoO/iL/i/saM/sa/o/yuK/ciL/paL/gugoO/iL/i/saM/sa/o"},
        {slurred(0), "16", "siM/nyuK"},
        {careful(0), "16", "siMnyuK"},
        {native, "3", "se"}, {native, "20", "s_mu"}, {native, "21", "s_muLhaN"}, {native, "30", "saMsiP"}, {native, "00", "y^O"},
        {nativeTo99, "20", "s_mu"}, {nativeTo99, "35", "s^r_Ndas^T"}, {nativeTo99, "100", "b@K"},
        {alone, "20", "s_muL"}, {alone, "99", "ah_nahoP"}, {alone, "100", "b@K"},
        {oneByOne(0), "119", "iL/iL/gu"}, {oneByOne(0), "101", "iLgoO/iL"},
        {oneByOne(5), "119", "iL/iL/gu"},
        {oneByOne(8), "116", "iLriLryuK"}, {oneByOne(8), "66", "yuOnyuK"}, {oneByOne(8), "1234", "iLrisaMsa"},
        {grouped, "12345678901", "iL/i/saM;sa/o/yuK;ciL/paL/gu;goO/iL"},
        {grouped, "1234567", "iL/i/saM;sa/o/yuK/ciL"},
        {grouped, "12345678", "iL/i/saM/sa;o/yuK/ciL/paL"},
        {ReadEnglishCardinal1, "1950", "naiNtiN/piPti"},
        {ReadEnglishCardinal1, "1900", "naiNtiNh^Nd_red_"},
        {ReadEnglishCardinal1, "20000", "t_weNtixauj^Nd_"},
        {ReadEnglishCardinal1, "105", "w^Nh^Nd_red_/paib_"},
        {ReadEnglishCardinal1, "0", "jero"},
    };
    // The digits are printed on failure, since the row's reader can't be.
    for (const Case& c : kCases)
        EXPECT_EQ(c.read(c.digits), c.phones) << c.digits;
}

}
