/*
 * Writes small dictionaries, loads them into a tree, cuts short texts with them and compares the
 * outcome as one line of text. The scores are chosen so that the sums can be worked out by hand,
 * and the same text is often cut under several settings to show where they differ. The last test
 * looks only for survival and compares no results.
 */
#include "frontend/words/word_lattice.h"

#include "datakit/hostile.h"
#include "datakit/word_dictionary.h"
#include "util/characters.h"

#include <gtest/gtest.h>

#include <array>

using namespace qlv;
using namespace qlv::frontend;
using datakit::DictionaryWord;

namespace {

// Makes one unit of each character. Words of syllables can't be made this way and list their units
// themselves.
DictionaryWord Word(std::string_view text, std::vector<DictionaryWord::Part> parts = {}, const char* pronunciation = "")
{
    DictionaryWord word{.parts = std::move(parts), .pronunciation = pronunciation};
    for (const util::Character& character : util::CharactersOf(text))
        word.units.emplace_back(character.m_text);
    return word;
}

CDecisionTree DictionaryOf(const std::vector<DictionaryWord>& words)
{
    CDecisionTree tree;
    EXPECT_TRUE(tree.Load(datakit::WriteWordDictionary(words)));
    return tree;
}

// Three classes. Only class 1 behind class 0 is unusual.
constexpr std::array<float, 3> kFirst = {0, 0, 0};
// A row is the class before: the -5 at index 1 is for class 1 behind class 0.
constexpr std::array<float, 9> kPairs = {0, -5, 0, 0, 0, 0, 0, 0, 0};
// Untagged words get class 2, shown as 18, and cost 6 divided by their length: one unit -6, two
// units -3.
constexpr LatticeSettings kPlain = {
    .longest_word = 4,
    .untagged = [](std::size_t length) { return UntaggedWord{2, -6 / static_cast<float>(length)}; },
    .first = kFirst,
    .pairs = kPairs,
};
// Unknown stretches cost 15 and then 5 a unit here; the -6 still counts for dictionary words
// without a class.
constexpr LatticeSettings kKeeping = [] {
    LatticeSettings settings = kPlain;
    settings.keeps_unknown = true;
    return settings;
}();
// A "*" plays the mark: no word may begin with it, so none may end in front of it either.
constexpr LatticeSettings kWithMarks = [] {
    LatticeSettings settings = kKeeping;
    settings.belong_together = [](std::string_view, std::string_view next) { return next == "*"; };
    return settings;
}();
constexpr LatticeSettings kSyllables = [] {
    LatticeSettings settings = kPlain;
    settings.units = RunUnits::Syllables;
    return settings;
}();

// The words with their parts of speech and pronunciations, as "กข:37/k". They come behind one
// of class 0.
std::string Cut(const CDecisionTree& dictionary, std::string_view text, const LatticeSettings& settings)
{
    CUtterance utterance;
    // With this word in place the run's first word is scored by kPairs, not by kFirst: class 1
    // costs 5 at the start.
    utterance.m_words.Append();
    const CToken token;
    const _sTypeParameterForAddNewWords run = {.m_run_text = text, .m_run_token = &token, .m_run_last = &token, .m_run_words = 1};
    // Codes become text as well, so a table can expect them like any other outcome.
    if (const std::uint32_t result = AddDictionaryWords(utterance, run, dictionary, settings))
        return "error " + std::to_string(result);
    std::string words;
    // Begins behind the word that was put there first.
    for (const CWord* word = utterance.m_words.m_first->m_next; word; word = word->m_next)
    {
        words += (words.empty() ? "" : " ") + word->m_text + ":" + std::to_string(word->m_pos);
        words += word->m_pronunciation.empty() ? "" : "/" + word->m_pronunciation;
    }
    return words;
}

}

TEST(WordLattice, FindsTheBestWay)
{
    const CDecisionTree dictionary = DictionaryOf({
        Word("กข", {{17, -1}}, "k a"), Word("กขค", {{17, -0.5f}}), Word("คง", {{17, -1}}), Word("ab", {}, "A B"), Word("a", {{16, -1}, {17, -1}}),
        Word("b", {{17, -1}, {16, -2}}, "B"), Word("bcd", {{18, -1}}), Word("ˊ", {{17, -1}}), Word("x", {{99, -1}}), Word("vwxyz", {{17, 0}}),
    });
    struct Case { const char* why; const char* text; const char* joined; const char* single; };
    // In "กขคง" the longest word first gives -0.5 - 5 and -6 for the single letter left, -11.5 in
    // all; the shorter one gives -1 - 5 - 1 = -7 and wins. In "bb" class 0 twice costs 4, class 1
    // twice 7. In "b b" the blank has class 2 in kPlain, so the second b escapes the -5; kKeeping
    // pairs it with the first b.
    constexpr Case kCases[] = {
        {"nothing", "", "", ""},
        {"not the longest first", "กขคง", "กข:17/k a คง:17", "กข:17/k a คง:17"},
        {"an unknown character between", "กขฮคง", "กข:17/k a ฮ:18 คง:17", "กข:17/k a ฮ:18 คง:17"},
        {"at both edges, a short word between", "ฮฮกขฮ", "ฮฮกขฮ:18", "ฮ:18 ฮ:18 กข:17/k a ฮ:18"},
        {"nothing known", "ฮฮฮ", "ฮฮฮ:18", "ฮ:18 ฮ:18 ฮ:18"},
        {"the class before decides, in the sentence as well", "bb", "b:16/B b:16/B", "b:16/B b:16/B"},
        {"equal ways: the first", "a", "a:16", "a:16"},
        {"a word without a class", "ab", "ab:18/A B", "ab:18/A B"},
        {"no word begins where another ends", "abcd", "a:16 bcd:18", "a:16 bcd:18"},
        {"marks of tones are no words", "ˊb", "b:17/B", "b:17/B"},
        {"a blank is none either", "b b", "b:16/B b:16/B", "b:16/B b:17/B"},
        {"a class that nobody knows", "x", "x:18", "x:18"},
        {"longer than any word may be", "vwxyz", "vwxyz:18", "v:18 w:18 x:18 y:18 z:18"},
        {"no UTF-8", "a\xE0", "error 14014", "error 14014"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(Cut(dictionary, c.text, kKeeping), c.joined) << c.why;
        EXPECT_EQ(Cut(dictionary, c.text, kPlain), c.single) << c.why;
    }
}

TEST(WordLattice, KeepsUnknownWordsWhole)
{
    const CDecisionTree dictionary = DictionaryOf({Word("กข", {{17, -1}}), Word("ขค", {{17, -5}}), Word("คงจ", {{17, -1}}), Word("ก", {{17, -5}})});
    // Three unknown units and the last word cost 25 + 6 = 31. Taking "ขค" would leave two gaps: 20
    // + 10 + 20 = 50.
    EXPECT_EQ(Cut(dictionary, "ฮฮขคงจ", kKeeping), "ฮฮข:18 คงจ:17") << "the end of a name is no word";
    // Opening a second gap behind "ก" makes 15 + 10 + 15 + 1 = 41, against 25 + 6 = 31 for one
    // gap.
    EXPECT_EQ(Cut(dictionary, "ฮกฮคงจ", kKeeping), "ฮกฮ:18 คงจ:17") << "nor a letter inside";
    EXPECT_EQ(Cut(dictionary, "กข*", kKeeping), "กข:17 *:18");
    // "กข" is ruled out by its end. "ก" with a gap of two costs 10 + 20 = 30, the whole as one gap
    // 25.
    EXPECT_EQ(Cut(dictionary, "กข*", kWithMarks), "กข*:18") << "a mark is a part of the word before";
}

TEST(WordLattice, JoinsSyllables)
{
    const CDecisionTree dictionary = DictionaryOf({{.units = {"việt", "nam"}, .parts = {{16, -1}}}, {.units = {"nam"}, .parts = {{17, -1}}}});
    // Doubled blanks and capitals must not keep the two syllables from matching the entry.
    EXPECT_EQ(Cut(dictionary, "  VIỆT  Nam nam Đô", kSyllables), "việt_nam:16 nam:17 đô:18");
    EXPECT_EQ(Cut(dictionary, " ", kSyllables), "");
    // Without blanks this is one unit, so longest_word doesn't limit it.
    EXPECT_EQ(Cut(dictionary, std::string(5000, 'X'), kSyllables), std::string(5000, 'x') + ":18") << "a word may have any length";
}

TEST(WordLattice, LeavesOutTheByteBehindPronunciations)
{
    LatticeSettings settings = kPlain;
    settings.is_padded = true;
    // "b" has no pronunciation, so there is no byte to take away, and "d" isn't in the dictionary
    // at all.
    EXPECT_EQ(Cut(DictionaryOf({Word("a", {{17, -1}}, "A "), Word("b"), Word("c", {}, "C#")}), "abcd", settings), "a:17/A b:18 c:18/C d:18");
}

TEST(WordLattice, WantsOneToken)
{
    CUtterance utterance;
    // The run has no token set, which does no harm because the count is tested first.
    EXPECT_EQ(AddDictionaryWords(utterance, {.m_run_text = "a", .m_run_words = 2}, DictionaryOf({Word("a")}), kPlain), kRunOfSeveralTokens);
    EXPECT_EQ(utterance.m_words.m_count, 0u);
}

TEST(WordLattice, SurvivesDamagedDictionaries)
{
    const datakit::Bytes sound = datakit::WriteWordDictionary(std::vector{Word("ab", {{17, -1}}, "A"), Word("a", {}, "B"), Word("bc", {{16, -1}})});
    datakit::AttackLoader(sound, [](std::span<const std::byte> file) {
        // Load may refuse a file. What it accepts is cut with both searches and both kinds of
        // units.
        CDecisionTree dictionary;
        if (dictionary.Load(file))
            for (const LatticeSettings& settings : {kPlain, kKeeping, kSyllables})
                Cut(dictionary, "abcab", settings);
    });
}
