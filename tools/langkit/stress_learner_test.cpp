/*
 * Trains CWordStress on small made-up vocabularies and checks what Mark does with words that were
 * not in them. The first test expects a mark in front of the stressed vowel, the second expects
 * Greek vowels that carry the accent themselves. In both, LearnStress makes the bytes, Load has to
 * accept them, and Mark is asked afterwards. Changed copies of the same bytes then show what Load
 * refuses and what Mark has to withstand.
 */
#include "langkit/stress_learner.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace qlv;
using frontend::CWordStress;

namespace {

constexpr const char* kConsonants[] = {"b", "d", "f", "k", "l", "m", "n", "p", "s", "t"};

// Words such as "bado", with the first accent at the beginning, "badeer", stressed on the end, and "badig" with the second accent.
datakit::Bytes Learn()
{
    std::vector<langkit::StressedWord> words;
    for (const std::string first : kConsonants)
        for (const std::string second : kConsonants)
            for (const std::string& begin : {first + "a" + second, "be" + first + "a" + second})
            {
                // The place of the stress is a byte offset in begin, which equals the place of the
                // letter because these words are ASCII: "bado" gives 1, "bebado" gives 3.
                words.push_back({CWordStress::LettersOf(begin + "o"), begin.find('a'), 0});
                // The ending starts where begin stops, so "badeer" is stressed at 3, on its first
                // e.
                words.push_back({CWordStress::LettersOf(begin + "eer"), begin.size(), 0});
                words.push_back({CWordStress::LettersOf(begin + "ig"), begin.find('a'), 1});
            }
    return langkit::LearnStress(words);
}

}

TEST(WordStress, IsLearntFromOtherWords)
{
    CWordStress stress;
    EXPECT_EQ(stress.Mark("rado"), "rado") << "nobody told";
    const datakit::Bytes model = Learn();
    ASSERT_TRUE(stress.Load(model));
    struct Case { const char* why; const char* word; const char* marked; };
    constexpr Case kCases[] = {
        {"the beginning", "rago", "rˈago"},
        {"an ending, in any case", "RAGEER", "RAGˈEER"},
        {"a light prefix", "berago", "berˈago"},
        {"the second accent", "ragig", "rˊagig"},
        {"places count in bytes", "éérago", "éérˈago"},
        {"no vowel", "brr", "brr"},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(stress.Mark(c.word), c.marked) << c.why;

    for (const std::size_t size : {std::size_t{0}, std::size_t{1}, std::size_t{4}, model.size() - 1})
        EXPECT_FALSE(CWordStress().Load(datakit::Bytes(model.begin(), model.begin() + static_cast<std::ptrdiff_t>(size)))) << size;
    datakit::Bytes unsorted = model;
    // The length stays right here, so Load has to look at the contents to refuse the model.
    unsorted[unsorted.size() - 3] = unsorted[unsorted.size() - 4] = unsorted[unsorted.size() - 5] = unsorted[unsorted.size() - 6] = std::byte{0};
    EXPECT_FALSE(CWordStress().Load(unsorted));
}

TEST(WordStress, GivesGreekWordsTheirAccents)
{
    std::vector<langkit::StressedWord> words;
    for (const std::string first : {"β", "δ", "κ", "λ", "μ", "π", "τ"})
        for (const std::string second : {"β", "δ", "κ", "λ", "μ", "π", "τ"})
        {
            words.push_back({CWordStress::LettersOf(first + "α" + second + "ης"), 1, 0});
            // The stress sits on the second η: in "βαβητης" the letters count β 0, α 1, β 2, η 3,
            // τ 4, η 5.
            words.push_back({CWordStress::LettersOf(first + "α" + second + "ητης"), 5, 0});
        }
    CWordStress stress;
    const datakit::Bytes model = langkit::LearnStress(words);
    ASSERT_TRUE(stress.Load(model));
    struct Case { const char* why; const char* word; const char* accented; };
    constexpr Case kCases[] = {
        {"left out", "ναδης", "νάδης"},
        {"in capitals", "ΝΑΔΗΤΗΣ", "ΝΑΔΗΤήΣ"},
        {"written", "ναδής", "ναδής"},
        {"one syllable", "στους", "στους"},
        {"perhaps initials", "ΝΑΔΗ", "ΝΑΔΗ"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(stress.Mark(c.word), c.accented) << c.why;

    datakit::Bytes damaged = model;
    damaged[2] = std::byte{0xB8};  // θ, which is no vowel, in place of η
    // This model still loads, so it is up to Mark to leave the word unchanged when a rule points
    // at a consonant.
    ASSERT_TRUE(stress.Load(damaged));
    EXPECT_EQ(stress.Mark("θνθνν"), "θνθνν");
}
