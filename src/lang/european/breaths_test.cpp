/*
 * Sends sentences of one-letter words through a Romanian speaker with tiny tables and compares the
 * words, with a comma behind each one that has a short pause. The cases cover the limits of a
 * stretch, the choice of the place and the marks that prevent a pause.
 */
#include "lang/european/breaths.h"

#include "analyzer/test_speaker.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv;
using namespace qlv::frontend;

// Each "a" is a word, "i" and "o" are small ones; none begins behind or with an "o".
TEST(Breaths, ComeInLongStretchesBeforeSmallWords)
{
    // In the breath table "i" has an empty text and may begin a phrase, while "o" has one and
    // keeps the next word from it.
    analyzer::TestSpeaker speaker(LANGUAGE_ro_RO, {
        {"phonemes.txt", "[phonemes]\na = 8001\ni = 8003\no = 8004\n[pauses]\nsp = 0001\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n; = _\n"},
        {"rules.txt", "[letters]\na = a\ni = i\no = o\n"},
        {"tables.txt", "[breaths 90]\ni\no = no\n"}});
    // Twelve words stay whole, and four must remain on each side of a pause. In "several", 25
    // words are cut at their middle, before word 13. The first 12 are then short enough, so their
    // "i" gets none; the other 13 are cut once more, before their eighth word.
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"short enough", "a a a a a a i a a a a a", "a a a a a a i a a a a a"},
        {"nearest to the middle", "a a a a i a a a i a a a a a", "a a a a i a a a, i a a a a a"},
        {"not beside the ends", "a a a i a a a a a a a a i a a", "a a a i a a a a a a a a i a a"},
        {"before the first of several", "a a a a a a i i a a a a a a", "a a a a a a, i i a a a a a a"},
        {"not behind \"and\"", "a a a a a a o i a a a a a a", "a a a a a a o i a a a a a a"},
        {"commas begin anew", "a a a a a a, i a a a a a a a", "a a a a a a, i a a a a a a a"},
        {"not where patterns forbid it", "a a a a a a a; i a a a a a a", "a a a a a a a i a a a a a a"},
        {"several", "a a a a a i a a a a a a i a a a a a a i a a a a a", "a a a a a i a a a a a a, i a a a a a a, i a a a a a"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u) << c.why;
        std::string said;
        // A comma from the text and an added pause look the same here, as both are BREAK_minor.
        for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
            said.append(word->m_text).append(word->m_break == BREAK_minor ? "," : "").append(word->m_next ? " " : "");
        EXPECT_EQ(said, c.said) << c.why;
    }
}
