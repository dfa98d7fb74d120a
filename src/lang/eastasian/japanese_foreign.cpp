#include "lang/eastasian/japanese_foreign.h"

#include "frontend/words/pronunciation.h"
#include "frontend/words/word_pieces.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/hangul.h"
#include "util/language_id.h"

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::string_view kBetween = " / ";

struct HangulLetters
{
    std::u32string_view letters;
    std::string_view names;
    std::string_view carried = {};  // of a final consonant: sounds in front of the next syllable's vowel
};

constexpr HangulLetters kInitials[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸㅌ", "t"}, {U"ㄹ", "r"}, {U"ㅁ", "m"}, {U"ㅂㅃㅍ", "p"},
    {U"ㅅ", "s"}, {U"ㅆ", "sh"}, {U"ㅈㅉ", "z"}, {U"ㅊ", "ch"}, {U"ㅎ", "h"}};
constexpr HangulLetters kVowels[] = {
    {U"ㅏ", "A"}, {U"ㅐㅒㅔㅖ", "E"}, {U"ㅑ", "yA"}, {U"ㅓㅗ", "O"}, {U"ㅕ", "i / o"}, {U"ㅘ", "wa"}, {U"ㅙㅚ", "o / E"},
    {U"ㅛ", "yO"}, {U"ㅜㅡ", "U"}, {U"ㅝ", "wu"}, {U"ㅞ", "we"}, {U"ㅟ", "wi"}, {U"ㅠ", "yU"}, {U"ㅢ", "u / i"}, {U"ㅣ", "I"}};
constexpr HangulLetters kFinals[] = {
    {U"ㄱ", "/ g"}, {U"ㄲ", "/ g", "k"}, {U"ㄳ", "/ k", "s"}, {U"ㄴㅇ", "/ N"}, {U"ㄵ", "/ N", "z"}, {U"ㄶ", "/ N", "h"},
    {U"ㄷ", "/ d"}, {U"ㄹ", "/ r"}, {U"ㄺ", "/ r", "g"}, {U"ㄻ", "/ r", "m"}, {U"ㄼ", "/ r", "b"}, {U"ㄽ", "/ r", "s"},
    {U"ㄾ", "/ r", "t"}, {U"ㄿ", "/ r", "f"}, {U"ㅀ", "/ r", "h"}, {U"ㅁㅂ", "/ m u"}, {U"ㅄ", "/ b", "s"}, {U"ㅅㅆ", "/ d", "s"},
    {U"ㅈ", "/ z"}, {U"ㅊ", "/ ch"}, {U"ㅋ", "/ k"}, {U"ㅌㅎ", "/ t"}, {U"ㅍ", "/ p"}};

const HangulLetters& Find(std::span<const HangulLetters> table, std::uint32_t letter)
{
    static constexpr HangulLetters kSilent;
    const auto found = std::ranges::find_if(table, [&](const HangulLetters& row) { return row.letters.find(letter) != row.letters.npos; });
    return found != table.end() ? *found : kSilent;
}

constexpr std::array<std::string_view, 26> kLetters = {
    "E", "b I", "sh I", "d I", "I", "e / f u", "j I", "e / i / ch i", "a / i", "j e / i", "k E", "e / r u", "e / m u",
    "e / n u", "O", "p I", "k yU", "A / r u", "e / s u", "t I", "yU", "b u / i", "d a / b u / r yU", "e T / k u / s u", "wa / i", "z e T / t o"};

void Join(std::string& names, std::string_view more)
{
    if (!names.empty() && !more.empty())
        names += kBetween;
    names += more;
}

// Every vowel ends a syllable, and so does a final n.
std::string InSyllables(std::string_view names)
{
    constexpr std::string_view kEnds = "aeiouAEIOUN";

    std::string syllables;
    for (std::size_t i = 0; i < names.size(); ++i)
    {
        syllables += names[i];
        if (i + 1 < names.size() && kEnds.find(names[i]) != std::string_view::npos)
            syllables += kBetween;
    }
    return syllables;
}

// ---- Japanese words in Latin letters ----

struct Romaji
{
    std::string_view letters, names;
    bool is_soft = false;  // has a y in it
};

constexpr Romaji kRomaji[] = {
    {"sh", "sh", true}, {"ch", "ch", true}, {"ts", "ts"}, {"ky", "k y", true}, {"gy", "g y", true}, {"ny", "n y", true}, {"hy", "h y", true},
    {"by", "b y", true}, {"py", "p y", true}, {"my", "m y", true}, {"ry", "r y", true}, {"j", "j", true}, {"k", "k"}, {"g", "g"}, {"s", "s"},
    {"z", "z"}, {"t", "t"}, {"d", "d"}, {"n", "n"}, {"h", "h"}, {"f", "f"}, {"b", "b"}, {"p", "p"}, {"m", "m"}, {"y", "y"}, {"r", "r"}, {"w", "w"}, {"", ""}};
// What the spelling of Japanese words doesn't have.
constexpr std::string_view kNoRomaji[] = {"si", "zi", "ti", "tu", "di", "du", "hu", "fa", "fi", "fe", "fo", "tsa", "tsi", "tse", "tso", "she", "che", "je", "yi", "ye", "wi", "wu", "we", "wo"};

constexpr bool IsVowel(char letter) { return std::string_view("aiueo").find(letter) != std::string_view::npos; }

// Vowels may be long though the spelling doesn't show it: Ryunosuke, Odakyu, but Shukudai, Ryokan.
bool IsLongBefore(std::string_view rest)
{
    constexpr std::string_view kShortBefore[] = {"ku", "ki", "ka", "tsu"};
    const bool endsSyllable = rest.size() < 2 ? rest.empty() : IsVowel(rest[1]) || rest[1] == 'y' || rest[1] == 'h' || rest[1] == 's';
    return endsSyllable && (rest.empty() || !IsVowel(rest[0])) && std::ranges::none_of(kShortBefore, [&](std::string_view next) { return rest.starts_with(next); });
}

// Whether the next letter only makes the vowel longer: Shounen, Ohtani, but Inoue.
bool IsLongWith(char vowel, std::string_view rest)
{
    if (rest.empty())
        return false;
    const char next = rest[0];
    if (vowel == 'o')
        return next == 'o' || (next == 'u' && !rest.starts_with("ue")) || (next == 'h' && (rest.size() == 1 || !IsVowel(rest[1])));
    return (vowel == 'u' && next == 'u') || (vowel == 'e' && next == 'i');
}

// Empty for words that can't be Japanese.
std::string PronounceRomaji(std::string_view word)
{
    constexpr std::size_t kShortest = 3;  // in capitals one more: MBE
    constexpr std::string_view kMenEnd[] = {"taro", "jiro", "goro", "chiro", "shiro", "buro"};
    if (word.size() < kShortest || (word.size() == kShortest && std::ranges::all_of(word, util::IsAsciiCapital)))
        return {};
    const std::string small = util::WithSmallAscii(word);
    std::string names;
    for (std::string_view rest = small; !rest.empty();)
    {
        const char first = rest[0], second = rest.size() > 1 ? rest[1] : ' ';
        const bool isDoubled = first == second && std::string_view("kstpgdbz").find(first) != std::string_view::npos;
        if (names.empty() && (isDoubled || ((first == 'n' || first == 'm') && !IsVowel(second) && second != 'y')))
            return {};
        if (isDoubled || rest.starts_with("tch"))
        {
            Join(names, "T");
            rest.remove_prefix(1);
            continue;
        }
        if ((first == 'n' && !IsVowel(second) && second != 'y') || (first == 'm' && std::string_view("bmp").find(second) != std::string_view::npos))
        {
            Join(names, "N");
            rest.remove_prefix(1);
            continue;
        }
        const Romaji& onset = *std::ranges::find_if(kRomaji, [&](const Romaji& row) { return rest.starts_with(row.letters); });
        if (rest.size() <= onset.letters.size() || !IsVowel(rest[onset.letters.size()])
            || std::ranges::any_of(kNoRomaji, [&](std::string_view letters) { return rest.substr(0, onset.letters.size() + 1) == letters; }))
            return {};
        char vowel = rest[onset.letters.size()];
        rest.remove_prefix(onset.letters.size() + 1);
        const bool isSpelledLong = IsLongWith(vowel, rest);
        rest.remove_prefix(isSpelledLong);
        const bool isTaro = rest.empty() && std::ranges::any_of(kMenEnd, [&](std::string_view end) { return small.ends_with(end); });
        if (isSpelledLong || isTaro || (onset.is_soft && (vowel == 'u' || vowel == 'o') && IsLongBefore(rest)))
            vowel = util::AsciiCapital(vowel);
        Join(names, std::string(onset.names) + (onset.names.empty() ? "" : " ") + vowel);
    }
    return names;
}

// ---- Words written together ----

// Where SoundCloud and ChatGPT have their second word; 0 for others.
std::size_t CapitalInside(std::string_view word)
{
    for (std::size_t i = 1; i < word.size(); ++i)
    {
        const bool isCapital = util::IsAsciiCapital(word[i]), isBehindSmall = util::IsAsciiSmall(word[i - 1]);
        const bool isBeforeSmall = i + 1 < word.size() && util::IsAsciiSmall(word[i + 1]);
        if (isCapital && (isBehindSmall || isBeforeSmall))
            return i;
    }
    return 0;
}

// Where CROSSBEATS has its second word, if the lexicons know both; 0 for others.
std::size_t SecondWord(std::string_view word, const CLanguageData& data)
{
    constexpr std::size_t kShortest = 3, kLonger = 4;
    std::vector<std::uint16_t> ids;
    std::size_t found = 0, best = 0;
    for (std::size_t i = kShortest; i + kShortest <= word.size(); ++i)
        if (const std::size_t shorter = std::min(i, word.size() - i); shorter > best && word.size() - shorter >= kLonger
            && FindPronunciation(data, word.substr(0, i), kAnyPartOfSpeech, ids) && FindPronunciation(data, word.substr(i), kAnyPartOfSpeech, ids))
        {
            best = shorter;
            found = i;
        }
    return found;
}

}

std::string PronounceHangul(std::string_view word)
{
    constexpr std::size_t kLettersOfSyllable = 3;  // "_" stands for a missing final consonant
    constexpr std::uint32_t kSilentInitial = U'ㅇ';

    std::string text(word.size() * 3 + 1, 0);
    text.resize(HANGUL_SyllableToJaso(text.data(), std::string(word).c_str()));
    const std::vector<util::Character> letters = util::CharactersOf(text);

    std::string names;
    std::string_view carried;
    for (std::size_t i = 0; i + kLettersOfSyllable <= letters.size(); i += kLettersOfSyllable)
    {
        const std::uint32_t initial = letters[i].m_code;
        const std::string_view onset = initial == kSilentInitial ? carried : Find(kInitials, initial).names;
        const HangulLetters& coda = Find(kFinals, letters[i + 2].m_code);
        std::string syllable;
        for (const std::string_view part : {onset, Find(kVowels, letters[i + 1].m_code).names, coda.names})
            syllable.append(syllable.empty() || part.empty() ? "" : " ").append(part);
        Join(names, syllable);
        carried = coda.carried;
    }
    return names;
}

std::string SpellLatin(std::string_view word)
{
    std::string names;
    for (const char c : word)
        if (util::IsAsciiLetter(c))
            Join(names, kLetters[static_cast<std::size_t>(util::AsciiSmall(c) - 'a')]);
    return names;
}

std::string PronounceLatin(std::string_view word, const CLanguageData& data)
{
    if (std::vector<std::uint16_t> ids; FindPronunciation(data, word, kAnyPartOfSpeech, ids))
        return InSyllables(data.m_phonemes.FindNames(ids));

    constexpr std::size_t kAbbreviation = 4;  // in letters
    const auto pronouncePart = [&](std::string_view part) {
        return part.size() <= kAbbreviation && std::ranges::all_of(part, util::IsAsciiCapital) ? SpellLatin(part) : PronounceLatin(part, data);
    };
    std::string names;
    if (const std::size_t second = CapitalInside(word); second > 0)
    {
        names = pronouncePart(word.substr(0, second));
        Join(names, pronouncePart(word.substr(second)));
        return names;
    }
    if (names = PronounceRomaji(word); !names.empty())
        return names;
    if (const std::size_t second = SecondWord(word, data); second > 0)
    {
        names = PronounceLatin(word.substr(0, second), data);
        Join(names, PronounceLatin(word.substr(second), data));
        return names;
    }

    for (const WordPiece& piece : CutIntoPieces(data.m_g2p_pronounceability, word, {.spells_what_was_read = true, .spells_single = true}))
        Join(names, piece.is_readable ? InSyllables(data.m_letter_to_sound[0].Process(piece.text, LANGUAGE_ja_JP)) : SpellLatin(piece.text));
    return names;
}

}
