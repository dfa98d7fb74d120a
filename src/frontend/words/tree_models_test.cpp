/*
 * Tests tagging and breaks with tiny trees written as text. TreeOf compiles the rules and loads
 * them, AddWords makes the words, and the results are compared as strings with one sign or mark
 * per word. The first line of each tree names its features by number, so the cases also hold
 * tree_models.cpp to the numbers that stored trees use. Since earlier choices show up in the
 * features of later words, many expected strings make sense only when read from left to right.
 */
#include "frontend/words/tree_models.h"

#include "frontend/text/token_types.h"
#include "langkit/source.h"
#include "langkit/trees.h"

#include <gtest/gtest.h>

#include <sstream>

using namespace qlv;
using namespace qlv::frontend;
using namespace qlv::frontend;

namespace {

CDecisionTree TreeOf(const std::string& rules)
{
    CDecisionTree tree;
    const auto sections = langkit::ReadSource("[tree]\n" + rules);
    EXPECT_TRUE(tree.Load(langkit::CompileTree(sections.at(0))));
    return tree;
}

// Words of the text; "|" behind one gives it a short pause, "#" a long one.
void AddWords(CUtterance& utterance, const std::string& text)
{
    std::istringstream words(text);
    for (std::string word; words >> word;)
    {
        // Without a mark this is npos, and substr then takes the whole word.
        const std::size_t mark = word.find_last_of("|#");
        CWord& record = utterance.m_words.Append();
        record.m_text = word.substr(0, mark);
        record.m_break = mark == std::string::npos ? BREAK_unset : word[mark] == '|' ? BREAK_minor : BREAK_major;
        // One syllable for each word, so in these tests counts of syllables equal counts of words.
        Adopt(record, utterance.m_syllables.Append());
    }
}

// In sorted order, as the search in the list needs it.
constexpr const char* kNumbers[] = {"seven", "two"};
// Within this namespace the name hides the function from tree_models.h, so kSettings points to
// this one, for which only A is a capital.
bool IsCapital(std::string_view text) { return text.starts_with('A'); }
constexpr TaggerSettings kSettings = {.trees = 2, .classes = 9, .numbers = kNumbers, .is_capital = IsCapital};

}

TEST(Tagger, TakesTheGreatestSum)
{
    struct Case { const char* why; const char* rules; std::uint32_t result; int tag; };
    // Tags are 16 plus the class. Class 12 lies beyond the 9 classes, so all sums are 0 and the
    // first wins. Where trees are added up, class 3 gets 2 from one tree, but class 4 gets 1.5
    // from both, and 3 is more. After an error the word keeps the tag it had, 1.
    constexpr Case kCases[] = {
        {"every class but 5 is argued against", "class 0-4 = -1\nclass 6-8 = -1", 0, 21},
        {"no class has an answer", "class 12 = 1", 0, 16},
        {"all sums are negative", "class 0 = -3\nclass 1-8 = -2", 0, 17},
        {"the trees are added up", "tree 0, class 3 = 2\nclass 4 = 1.5", 0, 20},
        {"not a number", "class 2 = \"other\"", kTaggerBadAnswer, 1},
        {"the bytes of a NaN", "class 2 = \"\x7F\u00E9a\"", kTaggerBadAnswer, 1},
    };
    for (const Case& c : kCases)
    {
        CUtterance utterance;
        AddWords(utterance, "word");
        const CDecisionTree tree = TreeOf(std::string("features = tree 1 number, class 31 range\n") + c.rules);
        EXPECT_EQ(TagPartsOfSpeech(utterance, tree, kSettings), c.result) << c.why;
        EXPECT_EQ(utterance.m_words.m_first->m_pos, c.tag) << c.why;
    }
    CUtterance utterance;
    EXPECT_EQ(TagPartsOfSpeech(utterance, CDecisionTree(), kSettings), kTaggerNoTree);
}

// A '+' for each word that has the feature, as "f 3 text = a".
std::string TaggedBy(const std::string& feature, const char* text, const TaggerSettings& settings)
{
    const std::size_t equals = feature.find(" = ");
    // Splits at the equals sign: "f 3 text = a" becomes the feature line "f 3 text" and the rule
    // "f a, class 1 = 1". A word that fits gets class 1, all others have only sums of 0 and get
    // class 0.
    const CDecisionTree tree = TreeOf("features = " + feature.substr(0, equals) + ", class 31 number\nf " + feature.substr(equals + 3) + ", class 1 = 1\n");
    CUtterance utterance;
    AddWords(utterance, text);
    EXPECT_EQ(TagPartsOfSpeech(utterance, tree, settings), 0u);
    std::string tagged;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        tagged += word->m_pos == kFirstTag + 1 ? '+' : '-';
    return tagged;
}

TEST(Tagger, KnowsTheWordAndItsNeighbours)
{
    struct Case { const char* feature; const char* text; const char* tagged; };
    // For "f 8 number = 0" and a b c| d, nothing stands before a, so it fits and gets 17. Then b
    // sees 17 and c sees 16, and neither fits. The pause hides c from d, which sees 0 again.
    constexpr Case kCases[] = {
        {"f 0 text = PoS", "a b", "++"},
        {"f 2 text = a", "a b a c", "--+-"},
        {"f 3 text = a", "a b c", "-+-"},
        {"f 4 text = a", "a b c", "+--"},
        {"f 5 text = b", "a b c", "+--"},
        {"f 6 text = c", "a b c", "+--"},
        // Of the words before only where no pause stands between; 17 is the tag that makes the '+'.
        {"f 8 number = 0", "a b c| d", "+--+"},
        {"f 8 number = 16", "a b c| d e", "-+--+"},
        {"f 7 number = 0", "a b c d| e f g", "++--++-"},
        {"f 12 text = é", "été tag é", "+-+"},
        {"f 13 text = é", "été tag é", "+-+"},
        {"f 14 text = ét", "été ét é", "++-"},
        {"f 15 text = té", "été té é", "++-"},
        {"f 16 text = ing", "ing singing ingot", "+-+"},
        {"f 17 text = ing", "ing singing ingot", "++-"},
        {"f 18 text = ness", "ness illness nessy", "+-+"},
        {"f 19 text = ness", "ness illness ess", "++-"},
        {"f 20 number = 1", "Ab ab", "+-"},
        {"f 21 number = 1", "two SEVEN x", "-++"},
        {"f 22 number = 1", "two SEVEN x", "++-"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TaggedBy(c.feature, c.text, kSettings), c.tagged) << c.feature;
}

TEST(Tagger, ShowsWordsAsALanguageWishes)
{
    TaggerSettings settings = kSettings;
    settings.no_word = settings.no_ending = "NIL";
    settings.ignores_case = true;
    // Leaves only tree 0 of the two, so a rule for tree 1 can't give any word its class.
    settings.left_out = 1;
    struct Case { const char* why; const char* feature; const char* text; const char* tagged; };
    // Only A to Z become small, so ÉTA turns into Éta and doesn't fit éta. For the word a there is
    // no ending of two letters, and the tree sees NIL.
    constexpr Case kCases[] = {
        {"beyond the sentence", "f 3 text = NIL", "a b", "+-"},
        {"fewer letters", "f 15 text = NIL", "a bc", "+-"},
        {"small letters", "f 4 text = éta", "éTA éta ÉTA", "++-"},
        {"a tree that isn't asked", "f 1 number = 1", "a", "-"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TaggedBy(c.feature, c.text, settings), c.tagged) << c.why;
}

TEST(Tagger, KeepsTagsWhereWanted)
{
    const CDecisionTree tree = TreeOf("features = class 31 number\nclass 3 = 1");
    for (const bool keeps : {false, true})
    {
        CUtterance utterance;
        AddWords(utterance, "one two");
        // A tag that the trees can't give here, as they choose 19 for every word.
        utterance.m_words.m_first->m_pos = 30;
        TaggerSettings settings = kSettings;
        settings.keeps_tags = keeps;
        EXPECT_EQ(TagPartsOfSpeech(utterance, tree, settings), 0u);
        EXPECT_EQ(utterance.m_words.m_first->m_pos, keeps ? 30 : 19);
        // The copy for the pronunciation must follow in both cases, also when the trees are
        // skipped.
        EXPECT_EQ(utterance.m_words.m_first->m_g2p_pos, keeps ? 30 : 19);
        EXPECT_EQ(utterance.m_words.m_last->m_pos, 19);
    }
}

TEST(Breaks, FollowTheTreesAndTheRule)
{
    constexpr const char* kTen = "a b c d e f g h i j";
    constexpr const char* kLong = "key LPB, class 1 = 1";
    struct Case { const char* why; BreakRule rule; const char* text; const char* rules; const char* marks; };
    // In the case with the comma behind f, d and e are far enough from the beginning, but the
    // pause is within their next two words. After f the distance starts anew, and j is the next
    // that may break. "place 2 = 1" names no class, so both classes get 1, and the tie gives no
    // break.
    constexpr Case kCases[] = {
        {"every third word may pause", BreakRule::Spaced, kTen, kLong, "0002000200"},
        {"short ones as well", BreakRule::Spaced, kTen, "key SPB, class 1 = 1", "0001000100"},
        {"a short one needs three times the votes", BreakRule::Spaced, kTen, "key SPB, class 0 = 1\nkey SPB, class 1 = 3", "0000000000"},
        {"or a bit more", BreakRule::Spaced, kTen, "key SPB, class 0 = 1\nkey SPB, class 1 = 3.5", "0001000100"},
        {"a comma is near", BreakRule::Spaced, "a b c d e f| g h i j k l", kLong, "000001000200"},
        {"a comma comes after two words", BreakRule::Spaced, "a b c d e# f g h", kLong, "00002000"},
        {"no rule but the trees", BreakRule::Plain, "a b| c", kLong, "212"},
        {"a tie", BreakRule::Plain, "a b", "class 1 = 1\nclass 0 = 1", "00"},
        {"by place and length", BreakRule::Plain, "a b c d", "place 2 = 1\nclass 0 = 0", "0000"},
        {"syllables so far", BreakRule::Plain, "a b c d", "syllables 3, class 1 = 1", "0020"},
        {"words after", BreakRule::Plain, "a b c d", "after 1, class 1 = 1", "0020"},
    };
    for (const Case& c : kCases)
    {
        CUtterance utterance;
        AddWords(utterance, c.text);
        const CDecisionTree tree = TreeOf("features = key 0 text, place 26 number, after 27 number, syllables 29 number, class 31 number\n" + std::string(c.rules));
        // The cases with Spaced weigh votes against a short break three times, those with Plain
        // once.
        EXPECT_EQ(PredictBreaks(utterance, tree, {.rule = c.rule, .reluctance = c.rule == BreakRule::Spaced ? 3.0f : 1.0f}), 0u) << c.why;
        std::string marks;
        for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
            marks += std::to_string(word->m_break);
        EXPECT_EQ(marks, c.marks) << c.why;
    }

    CUtterance utterance;
    AddWords(utterance, "a");
    EXPECT_EQ(PredictBreaks(utterance, CDecisionTree(), {}), kBreaksNoTree);
    // The leaf "other" has five bytes, so it can't be a number.
    EXPECT_EQ(PredictBreaks(utterance, TreeOf("features = key 0 text\nelse = \"other\""), {}), kBreaksBadAnswer);
}

// "|" is a pause of the text; each word shows its mark. A long break begins a group, too.
TEST(Breaks, MaySeeTheWordsBetweenPausesAlone)
{
    // The first limit is for the words of the group. In a b c, a sees 2 instead of 3 and breaks; b
    // then begins a group of two and breaks as well; c is left alone with 1.
    constexpr BreakGroups kBehind = {.counts_word_behind = false, .most = {2, 9, 9, 9, 9, 9}};
    // With one syllable per word, groups of one or two words stay as they are. In a b| c d e, only
    // c is asked, in a group of three; its break leaves d and e as a group of two. The 255 in the
    // marks is BREAK_unset.
    constexpr BreakGroups kLong = {.longest_unbroken = 2};
    struct Case { const char* why; BreakGroups groups; const char* rule; const char* text; const char* marks; };
    const Case kCases[] = {
        {"before the group", {}, "before BEG", "a b| c d", "2122"},
        {"behind it", {}, "after END", "a b| c d", "0102"},
        {"words of the group", {}, "words 3", "a b| c d e", "01200"},
        {"no more than a limit", kBehind, "words 2", "a b c", "220"},
        {"words behind, with this one", {}, "left 2", "a b c| d e", "02120"},
        {"and without", kBehind, "left 1", "a b c| d e", "02120"},
        {"short groups stay", kLong, "class 1", "a b| c d e", "25512255255"},
    };
    for (const Case& c : kCases)
    {
        CUtterance utterance;
        AddWords(utterance, c.text);
        const CDecisionTree tree = TreeOf("features = key 0 text, before 3 text, after 5 text, words 25 number, left 27 number, class 31 number\nkey LPB, " +
                                          std::string(c.rule) + ", class 1 = 1");
        EXPECT_EQ(PredictBreaks(utterance, tree, {.groups = c.groups}), 0u) << c.why;
        std::string marks;
        for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
            marks += std::to_string(word->m_break);
        EXPECT_EQ(marks, c.marks) << c.why;
    }
}

TEST(Breaks, MayBeWeakOnes)
{
    CUtterance utterance;
    AddWords(utterance, "a b");
    // The rule for LPB would give both words a long break if it were asked. As only SPB is, the
    // first word gets the mark 4 and the second none.
    const CDecisionTree tree = TreeOf("features = key 0 text, place 26 number, class 31 number\nkey LPB, class 1 = 1\nkey SPB, place 1, class 1 = 1");
    EXPECT_EQ(PredictBreaks(utterance, tree, {.weak_mark = 4}), 0u);
    EXPECT_EQ(utterance.m_words.m_first->m_break, 4);
    EXPECT_EQ(utterance.m_words.m_last->m_break, BREAK_none);
}

TEST(Breaks, KnowThePlaceInAClause)
{
    for (const auto& [rule, marks] : {std::pair{"before 1, class 1 = 1", "02020"}, std::pair{"after 2, class 1 = 1", "00200"}})
    {
        CUtterance utterance;
        AddWords(utterance, "one two, three four five");
        // The clauses come from these tokens, not from the text of the words: five word types for
        // five words, with a comma behind the second. Words 2 and 4 have one word before them in
        // their clause, and only word 3 has two after it.
        for (const std::uint16_t type : {T_WHITESPACE, T_LATIN, T_WHITESPACE, T_NUMBER, T_COMMA, T_CYRILLIC, T_LATIN, T_LATIN, T_DOT})
            utterance.AddNewToken(type);
        const CDecisionTree tree = TreeOf("features = before 31 number, after 32 number, class 33 number\n" + std::string(rule));
        // The class moves to 33 because 31 and 32 hold the place in the clause.
        EXPECT_EQ(PredictBreaks(utterance, tree, {.class_feature = 33, .knows_clauses = true}), 0u);
        std::string result;
        for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
            result += std::to_string(word->m_break);
        EXPECT_EQ(result, marks) << rule;
    }
}
