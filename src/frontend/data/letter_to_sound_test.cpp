#include "frontend/data/letter_to_sound.h"

#include "datakit/hostile.h"
#include "datakit/letter_to_sound.h"
#include "util/language_id.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using datakit::LetterTrees;
using datakit::WindowTrees;

namespace {

constexpr std::uint8_t kA = 1, kB = 2, kOutside = 6;  // letters
constexpr std::uint8_t kNo = 3, kYes = 4, kNone = 5;  // phonemes

// Reads "h" as silence and "x" as two phonemes; the others tell what a question
// answers for them.
LetterTrees TreesThatAsk(char letter, int distance, std::span<const std::uint8_t> argument)
{
    LetterTrees trees{.letters = {"a", "b", "h", "x", "é"}, .phonemes = {"-", "k+s", "no", "yes", "~"}, .roots = {0, 0, 3, 4, 0}};
    LetterTrees::Question question{letter, static_cast<std::int8_t>(distance)};
    if (letter == 'N' || letter == 'J')
        std::ranges::copy(argument, question.argument.begin());
    else
        for (const std::uint8_t index : argument)
            question.Include(index);
    trees.questions = {question};
    trees.nodes = {{0, 1, 2}, {.phoneme = kYes}, {.phoneme = kNo}, {.phoneme = 1}, {.phoneme = 2}};
    return trees;
}

CCART Load(std::uint32_t kind, std::span<const std::byte> model)
{
    CCART cart;
    EXPECT_EQ(cart.Load(kind, model), 0u);
    return cart;
}

}

TEST(LetterToSound, AsksAboutLettersAndPhonemes)
{
    struct Case { const char* why; char letter; int distance; std::vector<std::uint8_t> argument; const char* word; const char* phonemes; };
    const Case cases[] = {
        {"the next letter", 'G', 1, {kB}, "abAB", "yes no yes no"},
        {"behind the word", 'G', 1, {kOutside}, "aé", "no yes"},
        {"before the word", 'G', -1, {kOutside}, "ab", "yes no"},
        {"no phoneme before", 'P', -1, {kNone}, "haha", "yes no"},
        {"silence doesn't count", 'P', -2, {kYes}, "ahba", "no no no"},
        {"the phoneme before", 'P', -1, {kNo, kNone}, "ahba", "yes no yes"},
        {"letter and phoneme", 'J', -1, {kB, kNo}, "abab", "no no yes no"},
        {"letters before", 'N', 2, {kA, kB}, "abab", "no no yes no"},
        {"letters behind", 'N', -2, {kB, kOutside}, "abab", "no no yes no"},
        {"no letters in particular", 'N', 2, {}, "ab", "yes yes"},
        {"the letter itself", 'N', 0, {kB}, "ab", "no yes"},
        {"the beginning", 'S', 2, {kA}, "aab", "yes yes yes"},
        {"another beginning", 'S', 2, {kA}, "aba", "no no no"},
        {"any beginning", 'S', 0, {}, "ab", "yes yes"},
        {"an end longer than the word", 'E', 2, {kA, kOutside}, "a", "yes"},
        {"another end", 'E', 2, {kA, kOutside}, "ba", "no no"},
        {"no such question", 'Q', 0, {kA}, "a", "no"},
        {"two phonemes for a letter", 'S', 0, {}, "axa", "yes k s yes"},
        {"silent", 'S', 0, {}, "h", ""},
        {"unknown letters", 'S', 0, {}, "?7\xFF~", ""},
        {"an accent that the language lacks", 'N', 2, {}, "Äb", "yes yes"},
    };
    for (const Case& c : cases)
    {
        const LetterTrees trees = TreesThatAsk(c.letter, c.distance, c.argument);
        EXPECT_EQ(Load(0xAB000401, datakit::WriteLetterTrees(trees, false)).Process(c.word, 0), c.phonemes) << c.why;
        EXPECT_EQ(Load(0xAB000405, datakit::WriteLetterTrees(trees)).Process(c.word, 0), c.phonemes) << c.why << ", wide";
    }
}

TEST(LetterToSound, CutsPhonemesIntoSyllables)
{
    const LetterTrees letters = TreesThatAsk('P', 1, std::vector{kB});
    const LetterTrees phonemes = TreesThatAsk('S', -1, std::vector{kNone});
    EXPECT_EQ(Load(0xAB000406, datakit::WriteLetterTrees(letters)).Syllabify(" a  b A a b"), "yes no yes no");
    EXPECT_EQ(Load(0xAB000406, datakit::WriteLetterTrees(phonemes)).Syllabify("a abcdefgha b"), "yes no no") << "eight letters are cut off";
    EXPECT_EQ(Load(0xAB000401, datakit::WriteLetterTrees(letters, false)).Syllabify("a b"), "");
}

TEST(LetterToSound, SeesLettersThroughAWindow)
{
    // "a" before the word's end is "ei", before "b" silent, else "a".
    WindowTrees trees{.context = 2, .roots = {0, 5}};
    trees.nodes = {{2, '#', 1, 2}, {.position = 255, .sound = 2}, {2, 'b', 3, 4}, {.position = 255}, {.position = 255, .sound = 1}, {.position = 255, .sound = 3}};
    trees.sounds = {"a", "ei", "b"};
    const CCART plain = Load(0xAB000402, datakit::WriteWindowTrees(trees));
    EXPECT_EQ(plain.Process("ABaA", LANGUAGE_en_US), "b a ei");
    EXPECT_EQ(plain.Process("a7a", LANGUAGE_en_US), "a ei") << "only letters";
    EXPECT_EQ(plain.Process(std::string(40, 'b') + "a", LANGUAGE_en_US).size(), 40 * 2 + 2);

    trees.letters = "ab";
    const datakit::Bytes file = datakit::WriteWindowTrees(trees);
    EXPECT_EQ(Load(0xAB000404, file).Process("ba7", LANGUAGE_en_US), "b a ei") << "an unknown letter is read as the first";
    datakit::AttackLoader(file, [](std::span<const std::byte> bytes) {
        CCART cart;
        if (cart.Load(0xAB000402, bytes) == 0)
            cart.Process("abba", LANGUAGE_en_US);
    });
}

TEST(LetterToSound, RefusesDamagedModels)
{
    const datakit::Bytes model = datakit::WriteLetterTrees(TreesThatAsk('G', 1, std::vector{kB}));
    CCART cart = Load(0xAB000405, model);
    EXPECT_EQ(cart.Load(0xAB000405, std::span(model).first(6)), 15045u);
    EXPECT_EQ(cart.Load(0xAB000405, std::span(model).first(8)), 15008u);
    EXPECT_EQ(cart.Load(0xAB000407, model), 15010u);
    EXPECT_EQ(cart.Process("ab", 0), "yes no") << "what was loaded stays";
    EXPECT_FALSE(CCART().IsValid());
    EXPECT_EQ(CCART().Process("ab", 0), "");

    datakit::AttackLoader(model, [](std::span<const std::byte> bytes) {
        CCART damaged;
        if (damaged.Load(0xAB000405, bytes) == 0)
        {
            damaged.Process("abxhé", 0);
            damaged.Syllabify("a b x");
        }
    });
}
