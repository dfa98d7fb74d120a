#include "frontend/words/pronunciation.h"

#include "datakit/automaton.h"
#include "datakit/language.h"
#include "datakit/letter_to_sound.h"
#include "frontend/text/test_words.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// Knows the endings "'s" and "'x".
class Possessive : public PlainLanguage
{
public:
    std::uint32_t G2P_ProcessApostrophe(CWord&, std::string_view ending, std::string& names) override
    {
        names = "z";
        return ending == "'s" || ending == "'x" ? 0 : kStepNotHandled;
    }
};

// Letters are read as 1 for "a" and so on. A word of "a" to "m" is readable; one with
// "x" isn't from the beginning, one that ends in "q" isn't from its end.
struct Language
{
    Language()
    {
        data.m_phonemes.Load(datakit::WritePhonemes({{"A", 1}, {"AB", 105}, {"TWO", 103}, {"X", 24}, {"e1", 88}, {"e2", 89}, {"s", 90}, {"z", 91}}));
        std::map<std::string, std::vector<std::uint16_t>> letters;
        for (char letter = 'a'; letter <= 'z'; ++letter)
            letters[std::string(1, letter)] = {static_cast<std::uint16_t>(letter - 'a' + 1)};
        letters["é"] = {50};
        letters.erase("w");
        data.m_g2p_readings.Load(datakit::WriteG2PReadings(letters));
        data.m_g2p_lexicons[1].Load(datakit::WriteG2PLexicon({{"read", {101}, 7}, {"read", {102}, 9}, {"two", {103}}}));
        data.m_g2p_lexicons[5].Load(datakit::WriteG2PLexicon({{"two", {104}}}));
        data.m_g2p_last_lexicon.Load(datakit::WriteG2PLexicon({{"ab", {105}}, {"read", {106}}, {"ace", {107}}}));
    }

    void Judge()
    {
        const datakit::AutomatonState states[] = {
            {}, {},
            {.by_byte = {{0, 'w', 2}, {'x', 'x', 1}, {'y', 255, 2}}},
            {.by_byte = {{0, 'p', 0}, {'q', 'q', 1}, {'r', 255, 0}}},
        };
        data.m_g2p_pronounceability.Load(datakit::WriteAutomaton(states));
    }

    std::string Read(const std::string& text, std::uint32_t type = WORD_read, std::uint8_t pos = 1, const char* given = "")
    {
        CUtterance utterance;
        for (const std::string& wordText : {text, std::string("two")})
        {
            CWord& word = utterance.m_words.Append();
            word.m_text = wordText;
            word.m_word_type = type;
            word.m_g2p_pos = pos;
            word.m_pronunciation = given;
            type = WORD_read;
            given = "";
        }
        PronounceWords(utterance, data, language, LANGUAGE_en_US);
        EXPECT_EQ(utterance.m_words.m_last->m_phoneme_count, 1u) << "the next word is read, whatever became of this one";
        std::string ids;
        const CWord& word = *utterance.m_words.m_first;
        const CPhoneme* phoneme = word.m_first_phoneme;
        for (std::uint32_t i = 0; i < word.m_phoneme_count; ++i, phoneme = phoneme->m_next)
            ids += (i ? " " : "") + std::to_string(phoneme->m_id);
        return ids;
    }

    CLanguageData data;
    Possessive language;
};

}

TEST(Pronunciation, AsksLexiconsInOrder)
{
    Language language;
    EXPECT_EQ(language.Read("two"), "103");
    EXPECT_EQ(language.Read("read", WORD_read, 9), "102");
    EXPECT_EQ(language.Read("read", WORD_read, 4), "106") << "for any part of speech";
    EXPECT_EQ(language.Read("'s"), "91");
    EXPECT_EQ(language.Read("'y"), "");
    EXPECT_EQ(language.Read(""), "");
    EXPECT_EQ(language.Read("s z", WORD_phonemes), "90 91");
    EXPECT_EQ(language.Read("two", WORD_phonemes, 1, "z"), "91");
    EXPECT_EQ(language.Read("awé", WORD_spelled), "1 50") << "a character without a name is silent";
    EXPECT_EQ(language.Read("nowhere"), "");
}

TEST(Pronunciation, SpellsWhatCannotBeRead)
{
    Language language;
    language.Judge();
    EXPECT_EQ(language.Read("abx"), "1 2 24") << "rejected at its end: all of it";
    EXPECT_EQ(language.Read("xab"), "24 105") << "rejected before: its first letter, then what can be read";
    EXPECT_EQ(language.Read("abq"), "105 17") << "rejected from the end: the rest by itself";
    EXPECT_EQ(language.Read("a'x"), "1 91") << "an ending behind one letter";
    EXPECT_EQ(language.Read(std::string(4000, 'q')).substr(0, 8), "17 17 17");
}

TEST(Pronunciation, FollowsTheLettersOfUnknownWords)
{
    Language language;
    const datakit::LetterTrees trees{.letters = {"e", "s"}, .phonemes = {"e2", "s", "~"}, .roots = {0, 1}, .nodes = {{.phoneme = 1}, {.phoneme = 2}}};
    language.data.m_letter_to_sound[0].Load(0xAB000405, datakit::WriteLetterTrees(trees));
    EXPECT_EQ(language.Read("Eses"), "89 90 88 90") << "the last vowel of the second stress gets the first";
    EXPECT_EQ(language.Read("ab"), "105") << "lexicons come first";
}

TEST(Pronunciation, TakesNoForeignWordsForParts)
{
    Language language;
    language.data.m_g2p_known_parts.Load(datakit::ToBytes("[vowels]\ne\n[endings]\nz = z\n[words]\n"));
    language.data.m_g2p_lexicons[1].Load(datakit::WriteG2PLexicon({{"own", {89, 90}}}));
    language.data.m_g2p_lexicons[2].Load(datakit::WriteG2PLexicon({{"foreign", {89, 90}}}));
    EXPECT_EQ(language.Read("ownz"), "88 90 91");
    EXPECT_EQ(language.Read("foreignz"), "");
}

TEST(Pronunciation, NamesTheSoundsOfLatinWords)
{
    Language language;
    const datakit::LetterTrees trees{.letters = {"e", "s"}, .phonemes = {"e2", "s", "~"}, .roots = {0, 1}, .nodes = {{.phoneme = 1}, {.phoneme = 2}}};
    language.data.m_letter_to_sound[0].Load(0xAB000405, datakit::WriteLetterTrees(trees));
    const auto read = [&](const char* word) { return ReadLatinWord(language.data, word, LANGUAGE_th_TH); };
    EXPECT_EQ(read("ese"), "e2 s e2") << "as nobody can judge";
    language.Judge();
    struct Case { const char* why; const char* word; const char* names; };
    constexpr Case kCases[] = {
        {"nothing", "", ""},
        {"a word of the lexicon", "two", "TWO"},
        {"spelled, then one of the last lexicon", "xab", "X AB"},
        {"a single letter is spelled, though it could be read", "a", "A"},
        {"by its letters", "es", "e2 s"},
        {"what nobody can read", "w", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(read(c.word), c.names) << c.why;
}
