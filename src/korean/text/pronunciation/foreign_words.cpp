/*
 * Turns words in Latin letters into phones. ReadEnglish settles what depends on the neighbours,
 * such as a multiplying x or a unit, and leaves the rest to ReadWord, which tries one reading
 * after another and spells the word when none fits. Reading by rule goes through TranslateEnglish:
 * it picks a rule at each place, Join fits its phones to those already there, and End closes the
 * word. Join and End look back at the last phones, so the text has to be built from left to right.
 */
#include "korean/text/pronunciation/foreign_words.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/english_rules.h"
#include "korean/text/pronunciation/junctions.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/types/reading_modes.h"
#include "util/ascii.h"

#include <algorithm>
#include <cstddef>
#include <optional>

namespace qlv::korean {

namespace {

// G, D, B, J and H are onsets, so a capital alone doesn't mark a final. The glides y and w are in
// none of these lists and need tests of their own.
constexpr std::string_view kVowelPhones = "a@^eo%u+_i=", kFinalPhones = "KNTLMPOR";
constexpr std::string_view kOnsetPhones = "gndrmbsjcktphqfvxzGDBJH";

// Y counts as a vowel in contexts, though ReadByRule doesn't accept it as a word's only vowel.
constexpr bool IsEngVowel(char c) { return IsOneOf(c, "AEIOUY"); }
constexpr bool IsEngConsonant(char c) { return util::IsAsciiCapital(c) && !IsEngVowel(c); }

// --- Contexts ---

bool HasEnding(std::string_view text)
{
    // All the endings but ING begin with E, so one test covers them.
    return text.starts_with("ING") || text.starts_with('E');
}

// Reads both from the side of the match: `at` answers the text's characters, blank beyond it.
template<class At>
bool Fits(std::string_view context, bool isReversed, At at)
{
    int place = 0;
    // Stops at the word's edge by itself, since the blank there is neither vowel nor consonant.
    const auto skip = [&](bool (*isSkipped)(char)) {
        const int start = place;
        while (isSkipped(at(place)))
            ++place;
        return place - start;
    };
    for (std::size_t i = 0; i < context.size(); ++i)
    {
        // On the left the sign nearest to the match is the last one. For "#:" before the L of
        // BATTLE, ':' first skips both T, then '#' takes the A.
        const char sign = isReversed ? context[context.size() - 1 - i] : context[i];
        bool fits = false;
        switch (sign)
        {
        case '#': fits = skip([](char c) { return IsEngVowel(c); }) > 0; break;
        // Fits even without a consonant. It takes all there are and gives none back, so a '^'
        // right after it in reading order can't fit.
        case ':': fits = skip([](char c) { return IsEngConsonant(c); }) >= 0; break;
        case '^': fits = IsEngConsonant(at(place++)); break;
        case '.': fits = IsOneOf(at(place++), "BDGJLMNRVWZ"); break;
        case '+': fits = IsOneOf(at(place++), "EIY"); break;
        case '%':
        {
            // Looks ahead without moving on, so a further sign would see the same letters again.
            const char ending[] = {at(place), at(place + 1), at(place + 2)};
            fits = HasEnding({ending, std::size(ending)});
            break;
        }
        default: fits = at(place++) == sign; break;
        }
        if (!fits)
            return false;
    }
    return true;
}

// The word must be in capitals, as the rules are. Indices are signed because the left context
// counts down past the first letter, where a blank is answered.
bool Applies(const EnglishRule& rule, std::string_view word, std::size_t at)
{
    const auto letter = [word](std::ptrdiff_t i) { return i >= 0 && i < std::ssize(word) ? word[static_cast<std::size_t>(i)] : ' '; };
    const std::ptrdiff_t start = static_cast<std::ptrdiff_t>(at), end = start + std::ssize(rule.match);
    return word.substr(at).starts_with(rule.match) && Fits(rule.left, true, [&](int i) { return letter(start - 1 - i); }) &&
           Fits(rule.right, false, [&](int i) { return letter(end + i); });
}

// --- Joining phones ---

// What happens between the last phone and the first of the next ones.
struct Junction
{
    char last;
    std::string_view next;
    char becomes = 0;               // the last phone; '-' takes it away, 0 leaves it
    std::string_view inserted = {};
    bool dropsNext = false;         // its first phone
    std::string_view behind = {};   // behind these it stays, and a vowel comes in
};

// The first row that fits is taken. An m before "La" gives "Mna": m becomes M, n comes in and L
// goes. An L before "a" stays and gives "Lra".
constexpr Junction kJunctions[] = {
    {'+', "@^aeou", 'y'}, {'+', "i", 0, "", true}, {'@', "^", 'e'},
    {'L', "@^aeiou", 0, "r"}, {'L', "n", '-'}, {'L', "s", 0, "x", true},
    {'b', "Ldgjmnrw", 0, "_"}, {'b', "b", '-'}, {'b', "pt", 'P'}, {'b', "s", 'P', "x", true},
    {'c', "i", 0, "+", true}, {'c', "mt", 0, "+"}, {'c', "r", 0, "_"},
    {'d', "Lbhjkmnprstw", 0, "_"}, {'d', "d", '-'}, {'d', "x", 'T'},
    {'g', "Lbmnprx", 0, "_"}, {'g', "s", 'K'},
    {'j', "dnt", 0, "_"}, {'j', "j", '-'},
    {'k', "Ljmnr", 0, "_"}, {'k', "bcdghptx", 'K', "", false, "O"}, {'k', "k", '-'}, {'k', "s", 'K', "x", true, "O"},
    {'m', "L", 'M', "n", true}, {'m', "bcdghjknprstwx", 'M'}, {'m', "m", '-'},
    {'n', "L", 'N', "n", true}, {'n', "bcdghjkmprstwx", 'N'}, {'n', "n", '-'},
    {'p', "Lghr", 0, "_"}, {'p', "bcdkmst", 'P', "", false, "LM"}, {'p', "p", '-'},
    {'r', "jrd", '-'},
    {'s', "Lbcdghkmnprtw", 0, "_"}, {'s', "s", '-'},
    {'t', "Lgkmnprw", 0, "_"}, {'t', "bds", 'T', "", false, "K"}, {'t', "ct", '-'}, {'t', "j", 'z', "", true},
    {'w', "o", 0, "^", true}, {'w', "u", '-'}, {'w', "i", '-', "+", true},
    {'x', "Lbcdkmnprtw", 0, "_"}, {'x', "sx", 0, "", true},
    {'y', "@", 0, "^", true},
    {'z', "m", 0, "_"},
};

void Replace(std::string& phones, char last)
{
    if (last == '-')
        phones.pop_back();
    else if (last != 0)
        phones.back() = last;
}

bool IsBehind(const std::string& phones, std::string_view these) { return phones.size() > 1 && IsOneOf(phones.end()[-2], these); }

void Join(std::string& phones, std::string_view next)
{
    if (next.empty())
        return;
    // L is a final and can't open a word, so r takes its place.
    if (phones.empty())
    {
        phones = next;
        if (phones[0] == 'L')
            phones[0] = 'r';
        return;
    }
    if (phones.back() == 'i' && next[0] == 'i')
        return;
    const auto junction = std::ranges::find_if(kJunctions, [&](const Junction& j) { return j.last == phones.back() && IsOneOf(next[0], j.next); });
    if (junction != std::end(kJunctions))
    {
        // A final already stands before the last phone, so this one can't become a final too and
        // gets a vowel instead. The insertion and the dropped phone still apply: "ak" and "s" give
        // "aKx", but "Ok" and "s" give "Ok_x".
        if (IsBehind(phones, junction->behind))
            phones += '_';
        else
            Replace(phones, junction->becomes);
        phones += junction->inserted;
        next.remove_prefix(junction->dropsNext);
    }
    phones += next;
}

// Leaves the word on a vowel or a final: a closing consonant turns into a final, takes a vowel, or
// is dropped when no case knows it.
void End(std::string& phones, std::string_view word)
{
    if (phones.empty())
        return;
    switch (phones.back())
    {
    case 'b': case 'd': case 't': case 'x': case 'z': phones += '_'; break;
    case 'c': phones += '+'; break;
    case 'g': case 'k':
        // The final before it keeps k or g from becoming one, and N turns to O: "Nk" ends as
        // "Ok_".
        if (IsBehind(phones, "NO"))
        {
            phones.end()[-2] = 'O';
            phones += '_';
        }
        else
            phones.back() = 'K';
        break;
    // The spelling decides here: a word in -GE gets '+', others '_'. This needs the word in
    // capitals.
    case 'j': phones += word.size() > 1 && word.end()[-2] == 'G' ? '+' : '_'; break;
    case 'm': phones.back() = 'M'; break;
    case 'n': phones.back() = 'N'; break;
    case 'p':
        if (IsBehind(phones, "LMN"))
            phones += '_';
        else
            phones.back() = 'P';
        break;
    case 'r': phones.back() = '^'; break;
    case 's': phones.back() = 'x'; phones += '_'; break;
    default: break;
    }
    if (!IsOneOf(phones.back(), kVowelPhones) && !IsOneOf(phones.back(), kFinalPhones))
        phones.pop_back();
}

// An onset needs a vowel or glide behind it, a glide one of its own vowels, and a final something
// before it that is neither onset nor final. So "gaN" passes, but "gra" fails at the g.
bool CanBeSpoken(std::string_view phones)
{
    for (std::size_t i = 0; i < phones.size(); ++i)
    {
        const char before = i > 0 ? phones[i - 1] : '\0', next = i + 1 < phones.size() ? phones[i + 1] : '\0';
        const bool isOnset = IsOneOf(phones[i], kOnsetPhones), isFinal = IsOneOf(phones[i], kFinalPhones);
        if ((isOnset && (next == '\0' || IsOneOf(next, kOnsetPhones) || IsOneOf(next, kFinalPhones))) ||
            (phones[i] == 'y' && (next == '\0' || !IsOneOf(next, "ae^ou"))) || (phones[i] == 'w' && (next == '\0' || !IsOneOf(next, "a@^e"))) ||
            (isFinal && (before == '\0' || IsOneOf(before, kOnsetPhones) || IsOneOf(before, kFinalPhones))))
            return false;
    }
    return !phones.empty();
}

// --- Readings ---

// Nothing for words that can only be spelled.
std::optional<std::string> ReadByRule(std::string_view word)
{
    std::string capitals(word);
    std::ranges::transform(capitals, capitals.begin(), util::AsciiCapital<char>);
    // A single letter, a word all in capitals, or one without A, E, I, O or U is left to be
    // spelled. Small letters with a capital or none go on to the rules.
    if (word.size() < 2 || capitals == word || capitals.find_first_of("AEIOU") == capitals.npos)
        return {};
    std::string phones = TranslateEnglish(capitals);
    std::erase(phones, ':');
    return CanBeSpoken(phones) ? std::optional(std::move(phones)) : std::nullopt;
}

// Hiroshi, Yokohama: a name of many syllables that end with a vowel, or n, sounds as it is written.
// Nothing for other words.
std::optional<std::string> ReadJapaneseName(std::string_view word)
{
    // The first onset that fits is taken, so sh and ts must stand before s and t.
    struct Onset { std::string_view letters, phones; };
    constexpr Onset kOnsets[] = {{"sh", "s"}, {"ch", "c"}, {"ts", "x"}, {"k", "k"}, {"g", "g"}, {"s", "s"}, {"z", "j"}, {"j", "j"}, {"t", "t"},
                                 {"d", "d"}, {"n", "n"}, {"h", "h"}, {"f", "h"}, {"b", "b"}, {"p", "p"}, {"m", "m"}, {"r", "r"}};
    constexpr std::size_t kFewest = 3;

    // The count also turns away an empty word before its first letter is read.
    if (std::ranges::count_if(word, util::IsAsciiCapital) != 1 || !util::IsAsciiCapital(word[0]))
        return {};
    const std::string letters = util::WithSmallAscii(word);
    std::string phones;
    std::size_t syllables = 0;
    for (std::string_view rest = letters; !rest.empty(); ++syllables)
    {
        const auto onset = std::ranges::find_if(kOnsets, [rest](const Onset& o) { return rest.starts_with(o.letters); });
        const bool hasOnset = onset != std::end(kOnsets);
        if (hasOnset)
            rest.remove_prefix(onset->letters.size());
        const bool glides = rest.size() > 1 && ((rest[0] == 'y' && IsOneOf(rest[1], "auo")) || (rest.starts_with("wa") && !hasOnset));
        const char vowel = rest.size() > glides ? rest[glides] : '\0';
        // A bare vowel may open the name but not follow another syllable: Aiko fails at the i.
        if (!IsOneOf(vowel, "aiueo") || (!hasOnset && !glides && !phones.empty()))
            return {};
        phones += hasOnset ? onset->phones : "";
        if (glides || (hasOnset && onset->letters == "sh" && vowel != 'i'))
            phones += rest[0] == 'w' ? 'w' : 'y';
        // Suzuki becomes "s_j_ki": u turns into '_' behind s, z and ts, but not behind sh.
        phones += vowel == 'u' && !glides && hasOnset && IsOneOf(onset->letters.back(), "sz") ? '_' : vowel;  // 스즈키
        rest.remove_prefix(glides + 1);
        // An n before a vowel or y is left as the next onset; otherwise it closes this syllable,
        // as in Shinjuku, "siNjuku".
        if (rest.starts_with('n') && (rest.size() == 1 || !IsOneOf(rest[1], "aiueoy")))
        {
            phones += 'N';
            rest.remove_prefix(1);
        }
    }
    return syllables >= kFewest ? std::optional(std::move(phones)) : std::nullopt;
}

// Where a capital stands behind a small letter: between two words written as one.
std::size_t FindSeam(std::string_view word)
{
    for (std::size_t i = 1; i < word.size(); ++i)
        if (util::IsAsciiSmall(word[i - 1]) && util::IsAsciiCapital(word[i]))
            return i;
    return word.npos;
}

// Words that the dictionary isn't asked for.
constexpr struct { std::string_view word, phones; } kFixedReadings[] = {{"direct", "daireKt_"}, {"edu", "edyu"}, {"wallet", "w^LreT"}};

// The order matters. The fixed words come first because the dictionary refuses them, and the whole
// word is asked for before its s is cut off. Names go before the English rules, which would accept
// many of them. The recursion ends because both parts at a seam are shorter than the word.
std::string ReadWord(std::string_view word)
{
    for (const auto& fixed : kFixedReadings)
        if (fixed.word == util::WithSmallAscii(word))
            return std::string(fixed.phones);
    if (std::optional<std::string> phones = GetPsymFromDict(word, pos::F))
        return *phones;
    if (word.size() > 2 && word.ends_with('s'))
        if (std::optional<std::string> phones = GetPsymFromDict(word.substr(0, word.size() - 1), pos::F))
        {
            AppendS(*phones);
            return *phones;
        }
    if (const std::size_t seam = FindSeam(word); seam != word.npos)
    {
        // PowerPoint, eBook
        std::string phones = seam == 1 ? SpellEnglish(word.substr(0, 1)) : ReadWord(word.substr(0, seam));
        const std::string behind = ReadWord(word.substr(seam));
        // The border keeps the final from being carried over to the vowel that opens the second
        // part.
        if (!phones.empty() && !behind.empty() && IsOneOf(phones.back(), kFinalPhones) && IsOneOf(behind[0], kVowelPhones))
            phones += '#';  // OpenAI
        AppendPTSymbol(phones, behind);
        return phones;
    }
    if (std::optional<std::string> phones = ReadJapaneseName(word))
        return *phones;
    if (std::optional<std::string> phones = ReadByRule(word))
        return *phones;
    return SpellEnglish(word);
}

}

// Expects capitals; other characters use the rules for signs, and one that no rule fits is
// skipped. Each rule must match at least one letter, or the loop would stay at the same place.
std::string TranslateEnglish(std::string_view word)
{
    std::string phones;
    for (std::size_t at = 0; at < word.size();)
    {
        const bool isLetter = util::IsAsciiCapital(word[at]);
        const std::span<const EnglishRule> rules = Rules[isLetter ? word[at] - 'A' + 1 : 0];
        const auto rule = std::ranges::find_if(rules, [&](const EnglishRule& r) { return Applies(r, word, at); });
        if (rule == rules.end())
        {
            ++at;
            continue;
        }
        Join(phones, rule->phones);
        at += rule->match.size();
    }
    End(phones, word);
    return phones;
}

std::string SpellEnglish(std::string_view word)
{
    constexpr std::string_view ABCD[] = {"ei", "bi", "xi", "di", "i", "ep_", "j+", "eici", "ai", "jei", "kei", "eL", "eM",
                                         "eN", "o", "pi", "kyu", "aL", "ex_", "ti", "yu", "b_i", "f^b_Lryu", "eKx_", "wai", "ji"};
    constexpr std::size_t kLong = 5;
    std::string letters(word);
    std::ranges::transform(letters, letters.begin(), util::AsciiCapital<char>);
    std::erase_if(letters, [](char c) { return c < 'A' || c > 'Z'; });
    const auto isPair = [&letters](std::size_t i) { return i + 1 < letters.size() && letters[i] == letters[i + 1] && IsOneOf(letters[i], "OE"); };
    std::string phones;
    for (std::size_t i = 0; i < letters.size(); ++i)
    {
        AppendPTSymbol(phones, ABCD[letters[i] - 'A']);
        const bool isApart = letters.size() >= kLong || letters[i] == 'W' || isPair(i) || isPair(i + 1) || letters == "GIF";
        if (isApart && i + 1 < letters.size())
            phones += '/';
    }
    return phones;
}

// Changes the end of the word as well as adding to it: "d_" becomes "j_" and "t_" becomes "c_",
// while "x_" grows to "x_ij_". A final T gets "c_", K and P get "x_".
void AppendS(std::string& phones)
{
    if (phones.empty())
        return;
    const char last = phones.back();
    const char before = last == '_' && phones.size() > 1 ? phones.end()[-2] : '\0';
    if (before == 'd' || before == 't')
        phones.end()[-2] = before == 'd' ? 'j' : 'c';
    else if (before == 'x')
        phones += "ij_";
    else if (last == 'T')
        phones += "c_";
    else
        phones += IsOneOf(last, "KP") || before == 'k' || before == 'p' ? "x_" : "j_";
}

bool IsUnit(const ElistMorph& word)
{
    const ElistMorph* number = word.prev;
    if (number && number->text == "여"_ks)
        number = number->prev;
    if (!number || number->pos != pos::NN || IsOneOf(number->readingClass, "Nk"))
        return false;
    const ElistMorph* const slash = number->prev;
    // Behind a slash the number must be the lower half of a fraction that opens the word: cm is a
    // unit in 3/4cm, but not in 1/3/4cm.
    return !slash || (IsText(slash, "/") && IsNumber(slash->prev) && !slash->prev->prev);
}

bool IsTitle(std::string_view word) { return IsListed(word, "Mr,Mrs,Ms,Dr,Prof,St,vs"); }

std::string ReadEnglish(const ElistMorph& word, char mode)
{
    const std::string& text = word.text;
    const ElistMorph* const before = word.prevInSentence;
    const bool isBetweenSizes = !word.prev && !word.next && IsNumber(word.nextInSentence) && before && (IsNumber(before) || IsUnit(*before));  // 3cm x 5cm
    if (IsListed(text, "x,X") && (mode == mode::Arithmetic || isBetweenSizes))
        return "gopagi";
    const bool isPerUnit = IsText(word.prev, "/") && word.prev->prev && (word.prev->prev->pos == pos::SU || IsUnit(*word.prev->prev));  // 15km/L
    // A unit without an entry of its own falls through and is read like other words.
    if (IsUnit(word) || isPerUnit || (!word.prev && IsText(word.next, "당"_ks)))
        if (std::optional<std::string> phones = GetPsymFromDict(text, pos::SU))
            return *phones;
    return ReadWord(text);
}

}
