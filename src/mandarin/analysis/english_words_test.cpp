/*
 * Tests the reading of English words in Chinese sounds. The readers get letter trees but no
 * language data, so each word passes the tables, then the trees or the spelling. The last test
 * feeds the trees damaged files.
 */
#include "mandarin/analysis/english_words.h"

#include "datakit/hostile.h"
#include "datakit/letter_to_sound.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

// Speaks letters as phonemes, "e" silently and "x" as two.
datakit::LetterTrees Trees()
{
    // Roots count nodes from 0, but nodes count phonemes from 1. So "a" has root 1, whose phoneme
    // 2 is "aa", and "e" has root 0, whose phoneme 1 is the silent "-".
    return {.letters = {"a", "e", "n", "s", "t", "w", "x"}, .phonemes = {"-", "aa", "k+s", "ng", "s", "t", "w", "~"},
            .roots = {1, 0, 3, 4, 5, 6, 2},
            .nodes = {{.phoneme = 1}, {.phoneme = 2}, {.phoneme = 3}, {.phoneme = 4}, {.phoneme = 5}, {.phoneme = 6}, {.phoneme = 7}}};
}

}

TEST(MandarinEnglishWords, SoundChineseWithoutEnglishSounds)
{
    EnglishReaders readers;
    ASSERT_TRUE(readers.letters.Load(datakit::WriteCart(Trees())));
    struct Case { const char* why; const char* word; const char* syllables; };
    constexpr Case kCases[] = {
        {"everybody knows it", "HeLLo", "haa1 lou5 "},
        {"a common word", "About", "ee1 b aa1 uu1 t "},
        {"a firm", "FBI", "ee1 f b ii1 ai1 "},
        {"a letter", "Q", "k iu1 "},
        {"no vowel", "stn", "ai2 s iz3 t ii1 en1 "},
        {"too many consonants", "astnsa", "ei1 ai2 s iz3 t ii1 en1 ai2 s iz3 ei1 "},
        {"letters read", "STAXS", "s t aa1 k s siz5 "},
        {"a glide comes first", "wan", "ua1 uf "},
        {"signs are dropped", "a[e", "aa1 "},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(CHINESE_ReadEnglishWord(readers, c.word), c.syllables) << c.why;
    const std::string longWord(200, 'a');
    // Too long for the trees, so each letter is spelled as "ei1 ", which is four characters.
    EXPECT_EQ(CHINESE_ReadEnglishWord(readers, longWord).size(), 200 * 4u) << "spelled";
}

TEST(MandarinEnglishWords, RefuseDamagedTrees)
{
    datakit::AttackLoader(datakit::WriteCart(Trees()), [](std::span<const std::byte> file) {
        CART_Model model;
        if (model.Load(file))
            model.Process("taxes");
    });
    EXPECT_FALSE(CART_Model().Load({}));
}
