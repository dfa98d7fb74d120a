/*
 * Checks the compilers of Japanese sources with small texts written in place: how kana and their
 * marks become phonemes, which mistakes stop CompileJapanese and with what message, and how word
 * classes merge. Mistake() turns an exception into its text and success into an empty one, so that
 * good and faulty sources are tested alike. The sources share one small set of phonemes, and what
 * it lacks is tested, too.
 */
#include "langkit/japanese.h"
#include "langkit/kana.h"
#include "langkit/word_classes.h"

#include <gtest/gtest.h>

using namespace qlv::langkit;

namespace {

// There is no long "I", which is why イー below stays "i" while カー becomes "k A".
const std::set<std::string> kMoraPhonemes = {"a", "a1", "A", "A1", "i", "i1", "k", "N", "T"};
const std::string kKana = "[kana]\nカ = k a\nイ = i\nン = N\nッ = T\n";

std::string Mistake(const std::string& vocabulary, const std::string& connections = "", const std::string& kana = kKana)
{
    try
    {
        CompileJapanese(ReadSource(kana), ReadSource("[parts of speech]\n名詞 = noun\n" + vocabulary), ReadSource(connections), kMoraPhonemes, {{"noun", 30}});
        return "";
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}

}

TEST(Kana, SoundWithTheirMarks)
{
    const CKana kana(ReadSource(kKana), kMoraPhonemes);
    constexpr struct { const char *text, *sounds; } kCases[] = {
        {"カイ", "k a / i"}, {"カ゠イ", "k a1 / i"}, {"カー", "k A"}, {"カ゠ー", "k A1"}, {"カー゠", "k A1"}, {"カッカ", "k a T / k a"},
        {"カ゠ーッカ", "k A1 T / k a"}, {"イー", "i"}, {"カン", "k a / N"}, {"漢カ", "k a"}, {"", ""},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(kana.Pronounce(c.text), c.sounds) << c.text;
}

TEST(JapaneseVocabulary, TellsMistakes)
{
    EXPECT_EQ(Mistake("[words]\n貝 名詞,一般 10 = カ゠イ\n"), "");
    EXPECT_EQ(Mistake("[words]\n貝 名詞,一般\n"), "line 4: expected a word, its class and its cost");
    EXPECT_EQ(Mistake("[words]\n貝 名詞,一般 10 = カ゠イ\n貝 名詞,一般 20 = カイ\n"), "line 5: \"貝\" stands twice in its class");
    EXPECT_EQ(Mistake("[words]\n貝 名詞,一般 10 = カ゠イ\n[words]\n貝 名詞,一般 20 = カイ\n"), "") << "another list";
    EXPECT_EQ(Mistake("[words]\n貝 動詞 10\n"), "line 4: [parts of speech] doesn't know the class \"動詞\"");
    EXPECT_EQ(Mistake("[word]\n"), "line 3: expected [words], [readings], [parts of speech], [numerals], [counters] or [counted]");
    EXPECT_EQ(Mistake("[words]\n貝 名詞,一般 10 = kai\n"), "\"kai\" is no reading in katakana");
    EXPECT_EQ(Mistake("[words]\nkai 名詞,一般 10 = カイ\n"), "\"kai\" doesn't have one to six kana or kanji");
    EXPECT_EQ(Mistake("", "[connections]\n名詞 = 1 2\n"), "line 1: expected as many lines as costs");
    EXPECT_EQ(Mistake("", "", "[kana]\nサ = s a\n"), "line 2: there is no phoneme s");
}

TEST(WordClasses, MergeWithinTheirFamily)
{
    // Three verbs, the last quite unlike the others, and a noun that is like the first.
    const ConnectionTable connections = {{0, 0, 0, 0, 0}, {1, 5, 5, 5, 5}, {3, 5, 5, 5, 5}, {90, 90, 90, 90, 90}, {1, 5, 5, 5, 5}};
    const std::vector<WordClass> classes = {{1, 1, 10, 0}, {2, 2, 10, 0}, {3, 3, 10, 0}, {4, 4, 30, 1}};
    // The first two verbs cost 1 and 3 behind the beginning, and their mean is the 2 expected
    // below. The noun costs 1 like the first verb, but is of family 1 and stays apart.
    const MergedClasses merged = MergeClasses(classes, connections, 3);
    EXPECT_EQ(merged.merged, (std::vector<std::uint32_t>{0, 0, 2, 1}));
    EXPECT_EQ(merged.tags, (std::vector<std::uint8_t>{10, 30, 10}));
    EXPECT_EQ(merged.costs.back(), (std::vector<float>{2, 1, 90, 0})) << "behind the beginning: a mean of those merged";
    EXPECT_EQ(MergeClasses(classes, connections, 1).tags.size(), 2u) << "one for each family";
}
