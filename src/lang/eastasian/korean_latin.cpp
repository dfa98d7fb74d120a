/*
 * Turns a run of Latin letters into Hangul by trying sources in a fixed order: spelling, listed
 * words, cuts at capitals, endings of species' names, two listed words in one, and at last pieces
 * that are spelled, looked up or sent through phonemes. A step that succeeds returns at once, so
 * the order decides which reading wins. Text is only appended to the caller's string, so a failure
 * midway may leave what earlier parts wrote. Two builders of syllables serve these steps:
 * ReadLatinLetters works from Latin spelling by tables, ConvertKoreanJasoToUtf8 from one-byte
 * letters by their classes.
 */
#include "lang/eastasian/korean_latin.h"

#include "frontend/language_data.h"
#include "frontend/words/word_pieces.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <span>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// What the language's data hold for Latin words.
constexpr std::uint32_t kPiecesTable = 0, kWordsTable = 1;
constexpr std::size_t kSoundsTree = 3, kHangulTree = 4;
constexpr std::uint16_t kSpelling = 1;  // the state in which the reader of numbers spells letters

// What it has no name for is silent.
void Spell(const CDFA& reader, std::string_view letters, std::string& hangul)
{
    for (; !letters.empty(); letters.remove_prefix(1))
    {
        // Set anew for each letter, so that none is read in a state that the one before left
        // behind.
        std::uint16_t state = kSpelling;
        std::string name;
        if (reader.Rewrite(letters.substr(0, 1), state, name))
            hangul += name;
    }
}

// Lists hold words in small letters, which "Word" and "WORD" are, too, but "IT" isn't "it".
std::string ListedWord(std::string_view english)
{
    constexpr std::size_t kLongestShort = 3;

    // Without this, substr(1) below would throw.
    if (english.empty())
        return {};
    std::string word = util::WithSmallAscii(english);
    // Up to three letters, only the first may be a capital: "The" gives "the", but "it" doesn't
    // end with the "T" of "IT", which gives nothing. A single letter passes, as nothing is left
    // behind it.
    return english.size() > kLongestShort || std::string_view(word).ends_with(english.substr(1)) ? word : std::string();
}

// "Overwatch" and "Heartbleed" are two listed words. "skipping" isn't, though "ping" is listed.
std::string TwoListedWords(const CLexicon& lexicon, std::string_view english)
{
    constexpr std::size_t kShortest = 4, kShortestWithIng = 6;

    const std::string small = util::WithSmallAscii(english);
    // Both halves need four letters, so words of fewer than eight are never cut. The earliest cut
    // with two listed halves wins: "overwatch" is cut at 4.
    for (std::size_t end = kShortest; end + kShortest <= small.size(); ++end)
    {
        const std::string second = small.substr(end);
        // The second half only gets shorter and keeps its ending, so all later cuts would fail
        // here, too.
        if (second.ends_with("ing") && second.size() < kShortestWithIng)
            break;
        const auto first = lexicon.Find(kWordsTable, small.substr(0, end)), rest = lexicon.Find(kWordsTable, second);
        if (first && rest)
            return std::string(*first).append(*rest);
    }
    return {};
}

// Where capitals begin new words: "Postgre" and "SQL", "HBO" and "Max", "Na" and "Cl", but "PCs" is one.
std::vector<std::string_view> CutAtCapitals(std::string_view english)
{
    std::vector<std::string_view> parts;
    std::size_t begin = 0;
    for (std::size_t i = 1; i < english.size(); ++i)
    {
        // Behind another capital, one begins a word only if a small letter and at least one more
        // character follow. In "HBOMax" the M at 3 does, as 3 + 2 < 6; in "PCs" the C at 1
        // doesn't, as 1 + 2 isn't below 3.
        const bool beginsWord = i + 2 < english.size() && util::IsAsciiSmall(english[i + 1]);
        if (util::IsAsciiCapital(english[i]) && (util::IsAsciiSmall(english[i - 1]) || beginsWord))
        {
            parts.push_back(english.substr(begin, i - begin));
            begin = i;
        }
    }
    // There is at least one part, then, even for an empty text.
    parts.push_back(english.substr(begin));
    return parts;
}

// "NaCl", "CuSO" and "IoT": parts of two letters, of which the last one can't be a syllable.
bool IsFormula(std::span<const std::string_view> parts)
{
    constexpr std::size_t kLongestPart = 2;
    constexpr std::string_view kVowels = "aeiouy";

    // Only small vowels count, so the O of "SO" doesn't make a syllable of it. back() needs a
    // part, and the caller has two or more.
    return std::ranges::all_of(parts, [](std::string_view part) { return part.size() <= kLongestPart; }) &&
           parts.back().find_first_of(kVowels) == std::string_view::npos;
}

// The phonemes of an English word, with blanks between.
std::string ConvertEnglishWordToEnglishPhonemes(const CLanguageData& data, const CWord* word, std::string_view english)
{
    if (data.m_trees[kSoundsTree].IsLoaded())
    {
        const std::string lowerCase = util::WithSmallAscii(english);
        // First the texts of the next three words, which stay empty past the end of the sentence
        // or without a word; then the word itself.
        std::array<TreeFeature, 4> features = {"", "", "", lowerCase.c_str()};
        for (std::size_t i = 0; i < 3 && word && (word = word->m_next); ++i)
            features[i] = word->m_text.c_str();
        std::string_view phonemes;
        if (data.m_trees[kSoundsTree].Do(phonemes, features) == 0)
            return std::string(phonemes);
    }
    // Also reached when the tree fails, whose code isn't passed on. Here the letters keep their
    // capitals.
    return data.m_letter_to_sound[0].Process(english, 0);
}

// By a tree that sees the next 16 phonemes and answers how many of them it writes, and how.
std::uint32_t ConvertEnglishPhonemeToHangul(const CDecisionTree& tree, std::string_view phonemes, std::string& hangul)
{
    constexpr std::size_t kSeen = 16;
    constexpr std::string_view kBlanks = " \t\r\n";

    // Features take zero-ended text, so each phoneme is a string by itself. The list mustn't
    // change once the questions begin, or their pointers would dangle.
    std::vector<std::string> names;
    for (std::size_t at = 0; (at = phonemes.find_first_not_of(kBlanks, at)) != phonemes.npos;)
    {
        const std::size_t end = std::min(phonemes.find_first_of(kBlanks, at), phonemes.size());
        names.emplace_back(phonemes.substr(at, end - at));
        at = end;
    }

    std::string letters;
    for (std::size_t first = 0; first < names.size();)
    {
        std::array<TreeFeature, kSeen> features;
        for (std::size_t i = 0; i < kSeen; ++i)
            features[i] = first + i < names.size() ? names[first + i].c_str() : "";
        std::string_view answer;
        if (tree.Do(answer, features) != 0)
        {
            // A phoneme without an answer is skipped, and the next question begins one further.
            ++first;
            continue;
        }
        if (answer.empty())
            return kEmptyHangul;
        answer = answer.substr(0, answer.find('\0'));
        std::size_t count = 0;
        const std::size_t digits = std::min(answer.find_first_of(kBlanks), answer.size());
        const auto [end, error] = std::from_chars(answer.data(), answer.data() + digits, count);
        // The count must be a number up to the first blank: "3x" fails here. An empty field, an
        // overflow, 0 and 17 fail at the next check.
        if (digits > 0 && end != answer.data() + digits)
            return kBadHangulCount;
        if (error != std::errc() || count < 1 || count > kSeen)
            return kNoHangulCount;
        answer.remove_prefix(std::min(answer.find_first_not_of(kBlanks, digits), answer.size()));
        letters += answer;
        // At least 1, so the loop moves on. A count that goes beyond the last phoneme just ends
        // it.
        first += count;
    }

    // Syllables are built from all answers together, so one answer may begin a syllable that the
    // next one ends. `hangul` is untouched until now, so an error above adds nothing to it.
    std::string syllables(6 * letters.size() + 1, '\0');
    syllables.resize(HANGUL_JasoToSyllable(syllables.data(), letters.c_str()));
    hangul += syllables;
    return 0;
}

}

std::uint32_t ConvertEnglishWordToKoreanWord(const CLanguageData& data, std::string_view english, const CWord* word, LatinReading reading, std::string& hangul)
{
    constexpr char kSpeciesMark = '\'';  // that patterns put before names of species
    constexpr std::string_view kSpeciesEndings[] = {"idae", "aceae", "inae", "iformes", "saurus"};
    // A mark by itself is no name and takes the usual way.
    if (english.starts_with(kSpeciesMark) && english.size() > 1)
    {
        // The tables hold small letters and others are dropped, so "Leo" would lose its L.
        hangul += ReadLatinLetters(util::WithSmallAscii(english.substr(1)));
        return 0;
    }
    const CDFA& speller = data.m_normalizer;
    // Without a loaded speller, letters that should be spelled are read as a word.
    if (reading == LatinReading::Spelled && speller.IsLoaded())
    {
        Spell(speller, english, hangul);
        return 0;
    }
    const CLexicon& lexicon = data.m_lexicon;
    // Not listed and listed with an empty text are the same to the callers.
    const auto find = [&](std::uint32_t table, std::string_view text) { return lexicon.Find(table, std::string(text)).value_or(std::string_view()); };
    if (lexicon.IsLoaded())
    {
        // One check does for both tables, as kWordsTable is the higher number.
        if (lexicon.GetNumberOfTables() <= kWordsTable)
            return kTooFewTables;
        // The text as it stands goes first, so an entry with capitals wins over one in small
        // letters.
        for (const std::string& form : {std::string(english), ListedWord(english)})
            if (const std::string_view known = find(kWordsTable, form); !known.empty())
            {
                hangul += known;
                return 0;
            }
    }

    // Behind the lookup, so that a listed word with inner capitals stays whole. Each part takes
    // all steps again with the same neighbours, and as it's shorter than the whole, the recursion
    // ends.
    if (const std::vector<std::string_view> parts = CutAtCapitals(english); parts.size() > 1)
    {
        // "NaCl" has parts of two letters and no vowel in the last, so both are spelled without a
        // lookup. "HBOMax" has parts of three, which are read as words.
        const LatinReading partReading = speller.IsLoaded() && IsFormula(parts) ? LatinReading::Spelled : LatinReading::AsWord;
        for (const std::string_view part : parts)
            if (const std::uint32_t result = ConvertEnglishWordToKoreanWord(data, part, word, partReading, hangul))
                return result;
        return 0;
    }

    // Listed words with such an ending never get here and keep their own reading.
    if (const std::string small = util::WithSmallAscii(english);
        std::ranges::any_of(kSpeciesEndings, [&](std::string_view ending) { return small.ends_with(ending); }))
    {
        hangul += ReadLatinLetters(small);
        return 0;
    }

    if (const std::string known = lexicon.IsLoaded() ? TwoListedWords(lexicon, english) : std::string(); !known.empty())
    {
        hangul += known;
        return 0;
    }

    constexpr SpellingRules kSpellingRules = {.spells_whole = false, .leaves_what_was_read = true, .spells_single = true};
    // The model cuts, and the speller reads what it calls unreadable. If either isn't loaded, the
    // word is one readable piece, so Spell is never called below without a speller.
    const bool knowsReadable = data.m_g2p_pronounceability.IsLoaded() && speller.IsLoaded();
    const std::vector<WordPiece> pieces =
        knowsReadable ? CutIntoPieces(data.m_g2p_pronounceability, english, kSpellingRules) : std::vector<WordPiece>{{english, true}};
    for (const WordPiece& piece : pieces)
    {
        if (!piece.is_readable)
        {
            Spell(speller, piece.text, hangul);
            continue;
        }
        // Pieces are looked up just as they stand, without a second try in small letters.
        if (const std::string_view known = lexicon.IsLoaded() ? find(kPiecesTable, piece.text) : std::string_view(); !known.empty())
        {
            hangul += known;
            continue;
        }
        // This piece then adds nothing, and the answer is still 0. The tree of phonemes isn't
        // asked either, as it needs these rules to fall back on.
        if (!data.m_letter_to_sound[0].IsValid())
            continue;
        const std::string phonemes = ConvertEnglishWordToEnglishPhonemes(data, word, piece.text);
        // Without the Hangul tree, the phonemes are taken for one-byte letters, and the blanks
        // between them are dropped.
        if (!data.m_trees[kHangulTree].IsLoaded())
            hangul += ConvertKoreanJasoToUtf8(phonemes);
        else if (const std::uint32_t result = ConvertEnglishPhonemeToHangul(data.m_trees[kHangulTree], phonemes, hangul))
            return result;
    }
    return 0;
}

// ---- Names of species ----

namespace {

struct LatinLetters
{
    std::string_view latin;
    char32_t initial;  // before a vowel
    char32_t final;    // behind one, before another consonant or the end; 0 for a syllable with ㅡ
};

// Longer ones first. Two alike are one, but for ㄴ, ㄹ and ㅁ.
constexpr auto kLatinConsonants = std::to_array<LatinLetters>({
    {"sch", U'ㅅ', 0}, {"ch", U'ㅋ', 0}, {"ph", U'ㅍ', 0}, {"th", U'ㅌ', 0}, {"rh", U'ㄹ', 0},
    {"b", U'ㅂ', U'ㅂ'}, {"c", U'ㅋ', U'ㄱ'}, {"d", U'ㄷ', 0}, {"f", U'ㅍ', 0}, {"g", U'ㄱ', U'ㄱ'}, {"h", U'ㅎ', 0},
    {"j", U'ㅈ', 0}, {"k", U'ㅋ', U'ㄱ'}, {"l", U'ㄹ', U'ㄹ'}, {"m", U'ㅁ', U'ㅁ'}, {"n", U'ㄴ', U'ㄴ'}, {"p", U'ㅍ', U'ㅂ'},
    {"q", U'ㅋ', 0}, {"r", U'ㄹ', 0}, {"s", U'ㅅ', 0}, {"t", U'ㅌ', 0}, {"v", U'ㅂ', 0}, {"w", U'ㅂ', 0}, {"z", U'ㅈ', 0},
});
struct LatinVowel { std::string_view latin; char32_t vowel; };
// The first row that fits is taken, so "ae" must stay before "a", or it would become two
// syllables.
constexpr auto kLatinVowels = std::to_array<LatinVowel>({
    {"ae", U'ㅔ'}, {"a", U'ㅏ'}, {"e", U'ㅔ'}, {"i", U'ㅣ'}, {"o", U'ㅗ'}, {"u", U'ㅜ'}, {"y", U'ㅣ'},
});

}

// A consonant before a vowel waits in `initial` until that vowel makes the syllable; other ones
// close the open syllable or get ㅡ.
std::string ReadLatinLetters(std::string_view latin)
{
    constexpr char32_t kSilent = U'ㅇ', kNeutral = U'ㅡ';
    const auto take = [](const auto& table, std::string_view text) {
        return std::ranges::find_if(table, [&](const auto& row) { return text.starts_with(row.latin); });
    };

    std::string letters;  // with a dot behind each syllable
    char32_t initial = 0;
    bool isOpen = false;  // the last syllable may get a final consonant
    // The dot comes with the next syllable, so a final consonant can still be added at the end of
    // `letters`.
    const auto append = [&](char32_t begin, char32_t vowel) {
        letters += letters.empty() ? "" : ".";
        util::AppendCharacter(letters, begin);
        util::AppendCharacter(letters, vowel);
    };
    while (!latin.empty())
    {
        if (const auto vowel = take(kLatinVowels, latin); vowel != kLatinVowels.end())
        {
            // In "leo", ㄹ waits for the e, but nothing waits for the o: ㄹㅔ.ㅇㅗ is 레오.
            append(initial ? initial : kSilent, vowel->vowel);
            initial = 0;
            isOpen = true;
            latin.remove_prefix(vowel->latin.size());
            continue;
        }
        if (latin.starts_with('x'))  // ㄱㅅ
        {
            // "rex" is 렉스: ㄱ closes the open syllable, and at the end ㅅ gets ㅡ. Where none is
            // open, ㄱ is left out: "xe" is 세.
            if (isOpen)
                util::AppendCharacter(letters, U'ㄱ');
            latin.remove_prefix(1);
            initial = U'ㅅ';
            if (latin.empty())
                append(initial, kNeutral);
            isOpen = false;
            continue;
        }
        const auto consonant = take(kLatinConsonants, latin);
        if (consonant == kLatinConsonants.end())
        {
            // An apostrophe, for one, is dropped and leaves an open syllable open.
            latin.remove_prefix(1);
            continue;
        }
        const bool isDouble = consonant->latin.size() == 1 && latin.size() > 1 && latin[1] == latin[0];
        latin.remove_prefix(consonant->latin.size() + isDouble);
        // Asked only after the consonant and its double are gone, as it looks at what follows
        // them.
        const bool isBeforeVowel = take(kLatinVowels, latin) != kLatinVowels.end();
        // The l is told by its spelling, because r and rh are ㄹ, too.
        const bool isNasalOrL = consonant->initial == U'ㄴ' || consonant->initial == U'ㅁ' || consonant->latin == "l";
        // Before r or l, a consonant doesn't close the syllable but gets ㅡ: "tigris" is 티그리스, not
        // 틱리스.
        const bool beginsCluster = !isNasalOrL && (latin.starts_with('r') || latin.starts_with('l'));
        // Before a vowel, only l and a double m or n close the syllable, and they begin the next
        // one as well: "gala" is 갈라 and "anna" 안나, but "ana" is 아나.
        if (isOpen && consonant->final && !beginsCluster && (!isBeforeVowel || (isDouble && isNasalOrL) || consonant->latin == "l"))
            util::AppendCharacter(letters, consonant->final);
        else if (!isBeforeVowel)
            append(consonant->initial, kNeutral);
        initial = isBeforeVowel ? consonant->initial : 0;
        // One final consonant at most: in "ank", n closes 안, so k becomes 크.
        isOpen = false;
    }
    std::string syllables(6 * letters.size() + 1, '\0');
    syllables.resize(HANGUL_JasoToSyllable(syllables.data(), letters.c_str()));
    return syllables;
}

// ---- Letters in syllables ----

namespace {

// In the order of Unicode's syllables.
constexpr std::string_view kInitials = "124789HIJLMNOPQRSTU", kFinals = "_12345679ABCDEFGHIKLMNOQRSTU";
// N is at 11 among the initials, which is ㅇ. Vowels count from a as 0, so s is 18, ㅡ.
constexpr char kSilent = 'N', kNeutralVowel = 's', kSecondVowel = 'a';

// Either may close a syllable or begin one, as its neighbours decide. End is no letter but what
// follows the last one.
enum class LetterClass { End, Either, Final, Initial, Vowel, None };

LetterClass ClassOf(char letter)
{
    if (letter >= 'a' && letter <= 'u')
        return LetterClass::Vowel;
    const bool isInitial = kInitials.find(letter) != kInitials.npos, isFinal = kFinals.find(letter) != kFinals.npos;
    return isInitial && isFinal ? LetterClass::Either : isInitial ? LetterClass::Initial : isFinal ? LetterClass::Final : LetterClass::None;
}

// For 1, a and 9 the places are 0, 0 and 8, which is 갈. A letter of another class isn't found and
// has no valid place, so callers must pass an initial, a vowel and a final or _.
void AppendSyllable(std::string& text, char initial, char vowel, char final)
{
    util::AppendCharacter(text, util::SyllableOf({static_cast<std::uint32_t>(kInitials.find(initial)), static_cast<std::uint32_t>(vowel - kSecondVowel),
                                                  static_cast<std::uint32_t>(kFinals.find(final))}));
}

}

std::string ConvertKoreanJasoToUtf8(std::string_view letters)
{
    constexpr char kNone = 0, kOpen = '_';

    // Dropped beforehand, so that the look at the next letter below meets a letter and not a
    // blank.
    std::string known;  // without what is no letter
    std::ranges::copy_if(letters.substr(0, letters.find('\0')), std::back_inserter(known), [](char c) { return ClassOf(c) != LetterClass::None; });

    std::string text;
    // A vowel never waits without an initial, as kSilent is put in where there is none.
    char initial = kNone, vowel = kNone;  // that wait for the rest of their syllable
    const auto finish = [&](char final) {
        AppendSyllable(text, initial, vowel ? vowel : kNeutralVowel, final);
        initial = vowel = kNone;
    };
    for (std::size_t i = 0; i < known.size(); ++i)
    {
        const char letter = known[i];
        // An Either letter closes a syllable that has its vowel, unless a vowel or a final
        // follows: 1a9 is 갈, but 1a9a is 가라. S and T always begin one.
        const LetterClass kind = ClassOf(letter), next = i + 1 < known.size() ? ClassOf(known[i + 1]) : LetterClass::End;
        if (kind == LetterClass::Vowel)
        {
            if (vowel)
                finish(kOpen);
            initial = initial ? initial : kSilent;
            vowel = letter;
        }
        else if (kind == LetterClass::Final)
        {
            // Without a syllable that waits, a final is dropped.
            if (initial)
                finish(letter);
        }
        else if (vowel && kind == LetterClass::Either && letter != 'S' && letter != 'T' && next != LetterClass::Final && next != LetterClass::Vowel)
            finish(letter);
        else
        {
            // The syllable that waits ends open: in 1aS, S ends 가 and then becomes 트 by itself.
            if (initial)
                finish(kOpen);
            initial = letter;
        }
    }
    if (initial)
        finish(kOpen);
    return text;
}

}
