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

    std::string names;
    for (const WordPiece& piece : CutIntoPieces(data.m_g2p_pronounceability, word, {.spells_what_was_read = true, .spells_single = true}))
        Join(names, piece.is_readable ? InSyllables(data.m_letter_to_sound[0].Process(piece.text, LANGUAGE_ja_JP)) : SpellLatin(piece.text));
    return names;
}

}
