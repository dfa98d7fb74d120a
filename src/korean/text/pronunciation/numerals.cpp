/*
 * Turns strings of digits into phones, with "/" and ";" as breaks. A Sino-Korean number is cut
 * into groups of four digits from the right; a group reader speaks each group and its unit word
 * goes behind it. Native readings cover two digits at most and hand longer numbers to the
 * Sino-Korean one, which in turn hands numbers beyond its unit words to the digit-by-digit
 * readings. AppendPTSymbol joins words where the seam may change their sounds; plain += serves
 * where a break or the reading's own rules settle the seam.
 */
#include "korean/text/pronunciation/numerals.h"

#include "util/ascii.h"

#include <algorithm>
#include <iterator>

namespace qlv::korean {

namespace {

constexpr const char* CN[] = {"y^O", "iL", "i", "saM", "sa", "o", "yuK", "ciL", "paL", "gu"};
constexpr const char* kGong = "goO";
constexpr const char* kPositions[] = {"c^N", "b@K", "siP", ""};                     // in a group of four digits
constexpr const char* g_KorNum2Danwei[] = {"", "maN", "^K", "jo", "gy^O", "h@"};    // of each group

// Native words for 0 to 9 before a counter and by themselves, then for the tens.
constexpr const char* KN[] = {"y^O", "haN", "du", "se", "ne", "das^T", "y^s^T", "iLgoP", "y^d^L", "ahoP"};
// Differs from KN only for 1 to 4, where the word is longer by itself: hana against haN, duL
// against du.
constexpr const char* KN2[] = {"y^O", "hana", "duL", "seT", "neT", "das^T", "y^s^T", "iLgoP", "y^d^L", "ahoP"};
constexpr const char* kNativeTens[] = {"", "y^L", "s_muL", "s^r_N", "mah_N", "s+N", "yesuN", "ir_N", "y^d_N", "ah_N"};
constexpr const char* kTwentyOf = "s_mu";

constexpr const char* ECN1[] = {"jero", "w^N", "tu", "x_ri", "po", "paib_", "xiKx_", "xeb_N", "eiT", "naiN",
                                "teN", "iLreb_N", "t_weLb_", "x^tiN", "potiN", "piPtiN", "xiKx_tiN", "xeb_NtiN",
                                "eitiN", "naiNtiN"};
// The first two are empty because a 0 in the tens is silent and 10 to 19 come from ECN1.
constexpr const char* ECN2[] = {"", "", "t_weNti", "x^ti", "poti", "piPti", "xiKx_ti", "xeb_Nti", "eiti", "naiNti"};
constexpr const char* kHundred = "h^Nd_red_";
constexpr const char* kThousands[] = {"", "xauj^Nd_", "miLri^N", "biLri^N", "t_riLri^N", "kw^diLri^N", "k+NtiLri^N",
                                      "xeKx_tiLri^N", "xePtiLri^N"};

// Six unit words of four digits each, so 24 digits; one more would index past g_KorNum2Danwei.
constexpr std::size_t kLongestChinese = 4 * std::size(g_KorNum2Danwei);
// Nine unit words of three digits each, so 27 digits.
constexpr std::size_t kLongestEnglish = 3 * std::size(kThousands);

// Anything but a digit counts as 0, so the result can index the ten-word tables unchecked.
constexpr int Digit(char c) { return util::IsAsciiDigit(c) ? c - '0' : 0; }

const char* Word(char digit, Zero zero)
{
    return !util::IsAsciiDigit(digit) ? "" : digit == '0' && zero == Zero::Gong ? kGong : CN[Digit(digit)];
}

// --- Sino-Korean ---

constexpr int kTens = 2, kOnes = 3;  // positions in a group

class CGroupReader
{
public:
    CGroupReader(int speaker, ChineseStyle style) : m_speaker(speaker), m_style(style) {}

    // Goes from the thousands to the ones and leaves zeros out. Four zeros give an empty string,
    // by which the caller knows to drop the unit word too.
    std::string Read(const int (&digits)[4]) const
    {
        std::string phones;
        for (int i = 0; i <= kOnes; ++i)
            if (digits[i] != 0)
                ReadDigit(digits[i], i, digits[kTens], phones);
        return phones;
    }

private:
    bool IsSlow() const { return m_speaker == 0 || m_speaker == 10; }

    bool Pauses(int position, int tens) const
    {
        // Before the tens, or before the ones when the tens are 0: 1234 breaks only before the 3,
        // 1204 only before the 4.
        if (!IsSlow())
            return position == kTens || (position == kOnes && tens == 0);
        // Here the careful style breaks before a digit's word anywhere except between tens and
        // ones, so 34 stays together in 1234.
        return m_style == ChineseStyle::Slurred || position != kOnes || tens == 0;
    }

    void ReadDigit(int digit, int position, int tens, std::string& phones) const
    {
        if (digit != 1 || position == kOnes)  // 천, not 일천
        {
            const char* word = CN[digit];
            // The coda must change while it is still the last letter, before the "/" goes behind
            // it: in 16 "siP" becomes "siM", then "/" and "nyuK" follow. In 106 "b@K" becomes
            // "b@O" likewise.
            if (!phones.empty() && m_speaker == 0 && m_style == ChineseStyle::Slurred && digit == 6)
            {
                word = "nyuK";
                if (phones.back() == 'P')
                    phones.back() = 'M';
                if (phones.back() == 'K')
                    phones.back() = 'O';
            }
            if (!phones.empty() && Pauses(position, tens))
                phones += '/';
            // Seam::Tense would make the s of a 4 behind the tens an x: 1234 ends in "siPxa" for
            // speaker 5 but in "siPsa" for speaker 0.
            const bool isSoft = position == kOnes && tens != 0 && IsSlow() &&
                                (digit == 3 || digit == 4 || (digit == 9 && m_speaker == 0));
            AppendPTSymbol(phones, word, isSoft ? Seam::InsertN : Seam::Tense);
        }
        const bool isTense = position == kTens && (digit == 7 || digit == 8);
        // A 1 above the ones gets here without a word of its own, so 10 is just "siP". The ones
        // add an empty word.
        AppendPTSymbol(phones, kPositions[position], isTense ? Seam::Tense : Seam::Plain);
    }

    int m_speaker;
    ChineseStyle m_style;
};

// --- One by one ---

std::string ReadChineseNumber2(std::string_view digits, Zero zero)
{
    std::string phones;
    for (const char digit : digits)
    {
        // Asks for phones, not for the place, so that leading characters without a word leave no
        // break in front.
        if (!phones.empty())
            phones += '/';
        phones += Word(digit, zero);
    }
    return phones;
}

std::string ReadChineseNumber5(std::string_view digits, Zero zero)
{
    std::string phones;
    for (const char digit : digits)
    {
        const std::string_view word = Word(digit, zero);
        // goO leans on the digit before it, so 101 is "iLgoO/iL". A zero read as y^O gets a break
        // like the other digits.
        if (!phones.empty() && !word.empty() && word != kGong)
            phones += '/';
        AppendPTSymbol(phones, word);
    }
    return phones;
}

// How two digits slur: the last phone of one and the first of the next may change, or
// others come between.
void Slur(char previous, char digit, std::string& phones, std::string& word)
{
    const auto isOne = [](char c, std::string_view all) { return all.find(c) != all.npos; };
    const bool hasOpenVowel = isOne(digit, "125");  // 일, 이, 오
    // Both characters are digits here, so `phones` ends with the word of `previous` and `word` is
    // not empty; back() and word[0] rely on that.
    switch (previous)
    {
    // y^O and goO end in the same phone, so one rule serves both ways to read a zero.
    case '0':
        if (digit == '6')
            phones += 'n';
        break;
    case '1':
        // 11 becomes "iLriL", 15 "iro" and 13 "iLxaM".
        if (isOne(digit, "126"))
            phones += 'r';
        else if (digit == '5')
            phones.back() = 'r';
        else if (isOne(digit, "34"))
            word[0] = 'x';
        break;
    case '3':
        if (hasOpenVowel)
            phones.back() = 'm';
        else if (digit == '6')
            phones += 'n';
        break;
    case '6':
        // 61 becomes "yugiL", 64 "yuKxa", 66 "yuOnyuK" and 69 "yuKqu".
        if (hasOpenVowel)
            phones.back() = 'g';
        else if (isOne(digit, "34"))
            word[0] = 'x';
        else if (digit == '6')
            phones.replace(phones.size() - 1, 1, "On");
        else if (digit == '9')
            word[0] = 'q';
        break;
    case '7':
    case '8':
        if (hasOpenVowel)
            phones.back() = 'r';
        else if (isOne(digit, "34"))
            word[0] = 'x';
        else if (digit == '6')
            phones += 'r';
        break;
    default:
        // 2, 4, 5 and 9 end in a vowel, which only a following 6 disturbs: 26 is "iryuK".
        if (digit == '6')
            phones += 'r';
        break;
    }
}

std::string ReadChineseNumber4(std::string_view digits, Zero zero)
{
    constexpr std::size_t kShort = 3;  // longer ones are read in pairs
    std::string phones;
    for (std::size_t i = 0; i < digits.size(); ++i)
    {
        std::string word = Word(digits[i], zero);
        // Up to three digits slur at each seam, longer strings only within a pair: in 1234 the 2
        // is tied to the 1, but the 3 starts afresh.
        if (i > 0 && (digits.size() <= kShort || i % 2 == 1) && util::IsAsciiDigit(digits[i - 1]) && util::IsAsciiDigit(digits[i]))
            Slur(digits[i - 1], digits[i], phones, word);
        phones += word;
    }
    return phones;
}

}

std::string ReadChineseNumber1(int speaker, std::string_view digits, ChineseStyle style)
{
    if (digits.size() > kLongestChinese)
        return ReadNumber_OneByOne(speaker, digits, Zero::Gong);
    const CGroupReader reader(speaker, style);
    std::string phones;
    for (std::size_t left = digits.size(); left > 0;)
    {
        // `left` counts the digits still to be read. Only the first group can be short and is
        // filled from the right: 12345 gives {0, 0, 0, 1} with unit 1, then {2, 3, 4, 5} with unit
        // 0.
        const std::size_t unit = (left - 1) / 4;
        int group[4] = {};
        for (; left > 4 * unit; --left)
            group[4 - (left - 4 * unit)] = Digit(digits[digits.size() - left]);
        std::string read = reader.Read(group);
        // Zeros drop their unit word as well: 100000000 is "ir^K" with no maN. `left` has already
        // moved on, so the loop still ends.
        if (read.empty())
            continue;
        AppendPTSymbol(read, g_KorNum2Danwei[unit], Seam::Tense);
        if (!phones.empty())
            phones += '/';
        phones += read;
    }
    // Zeros alone are one y^O however many there are; an empty string stays empty.
    return phones.empty() && digits.starts_with('0') ? CN[0] : phones;
}

std::string ReadKoreanNumber(int speaker, std::string_view digits, NativeUpTo most)
{
    if (digits.size() > 2 || (digits.size() == 2 && digits[0] > '2' && most == NativeUpTo::TwentyNine))
        return ReadChineseNumber1(speaker, digits);
    // Must come before the table of tens, whose s_muL is right for 21 to 29 but not for 20 before
    // a counter.
    if (digits == "20")
        return kTwentyOf;
    if (digits.size() < 2)
        return digits.empty() ? "" : KN[Digit(digits[0])];
    if (digits == "00")
        return KN[0];
    // The tens word for 0 is empty, so 05 reads like 5.
    std::string phones = kNativeTens[Digit(digits[0])];
    if (digits[1] != '0')
        AppendPTSymbol(phones, KN[Digit(digits[1])], Seam::Tense);
    return phones;
}

std::string ReadKoreanNumber2(int speaker, std::string_view digits)
{
    if (digits.size() > 2)
        return ReadChineseNumber1(speaker, digits);
    if (digits.size() < 2)
        return digits.empty() ? "" : KN2[Digit(digits[0])];
    if (digits == "00")
        return KN2[0];
    // The tens are shared with ReadKoreanNumber, but 20 has no special case here and stays s_muL.
    std::string phones = kNativeTens[Digit(digits[0])];
    if (digits[1] != '0')
        AppendPTSymbol(phones, KN2[Digit(digits[1])], Seam::Tense);
    return phones;
}

std::string ReadNumber_OneByOne(int speaker, std::string_view digits, Zero zero)
{
    switch (speaker)
    {
    case 8: return ReadChineseNumber4(digits, zero);
    case 0: return ReadChineseNumber5(digits, zero);
    default: return ReadChineseNumber2(digits, zero);
    }
}

std::string ReadChineseNumber3(std::string_view digits, Zero zero)
{
    constexpr std::size_t kOneGroup = 5;
    // Five digits or fewer stay together, eight split into four and four, and other lengths go by
    // threes: 11 digits make 3, 3, 3 and 2.
    std::size_t group = digits.size() <= kOneGroup ? digits.size() : digits.size() == 8 ? 4 : 3;
    std::string phones;
    while (!digits.empty())
    {
        // No digit stays behind alone.
        if (digits.size() == group + 1)
            ++group;
        if (!phones.empty())
            phones += ';';
        for (std::size_t i = 0; i < std::min(group, digits.size()); ++i)
        {
            if (i > 0)
                phones += '/';
            phones += Word(digits[i], zero);
        }
        digits.remove_prefix(std::min(group, digits.size()));
        // With eight digits the second four still stay together, because the check above widens 3
        // to 4 when four are left.
        group = 3;
    }
    return phones;
}

std::string ReadEnglishCardinal1(std::string_view digits)
{
    std::string phones;
    const auto say = [&phones](const char* word) { AppendPTSymbol(phones, word); };
    if (digits.size() > kLongestEnglish)
    {
        for (const char digit : digits)
        {
            say(phones.empty() ? "" : "/");
            say(ECN1[Digit(digit)]);
        }
        return phones;
    }
    // The number at a place, counted from the last digit.
    const auto at = [digits](std::size_t place) { return place < digits.size() ? Digit(digits[digits.size() - 1 - place]) : 0; };
    // `place` has to be the ones of a three-digit group, so that place / 3 finds the unit. The
    // last group has an empty unit and adds just a break, which is cut off at the end.
    const auto sayThousand = [&](std::size_t place) {
        say(kThousands[place / 3]);
        say("/");
    };
    // The loop is silent for zeros, so a lone 0 is answered first.
    if (digits == "0")
        return ECN1[0];
    for (std::size_t left = digits.size(); left > 0; --left)
    {
        const std::size_t place = left - 1;
        const int digit = at(place);
        // A unit word follows the ones of its group. It is due even when the ones are 0, as in
        // 20000, but not when the whole group is 0, so 1000000 has no thousand.
        const bool isTens = place % 3 == 1, isHundreds = place % 3 == 2;
        if (isTens && digit == 1)
        {
            // One word covers two digits, so the ones are looked up here and the extra step below
            // keeps the loop from saying them again.
            say(ECN1[10 + at(place - 1)]);
            sayThousand(place - 1);
            --left;
        }
        else if (isTens)
            say(ECN2[digit]);
        else if (place == 3 && digits.size() == 4 && digit == 1 && at(2) != 0)
        {
            // From 1100 to 1999 the first two digits make one word: 1905 is 19 and 5. 1000 to 1099
            // take the usual way with a thousand.
            say(ECN1[10 + at(2)]);  // 1950
            if (at(1) == 0 && at(0) == 0)
                say(kHundred);
            say("/");
            --left;
        }
        else if (digit != 0)
        {
            say(ECN1[digit]);
            if (isHundreds)
            {
                say(kHundred);
                say("/");
            }
            else
                sayThousand(place);
        }
        else if (place > 0 && !isHundreds && (at(place + 1) != 0 || at(place + 2) != 0))
            sayThousand(place);
    }
    while (phones.ends_with('/'))
        phones.pop_back();
    return phones;
}

}
