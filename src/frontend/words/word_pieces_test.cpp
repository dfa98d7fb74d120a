#include "frontend/words/word_pieces.h"

#include "datakit/automaton.h"
#include "frontend/data/automaton.h"

#include <gtest/gtest.h>

#include <string>

namespace qlv::frontend {
namespace {

// A word with "x" isn't readable from the beginning, one with "q" or an "é" isn't from the
// end.
CDFA Judge()
{
    const datakit::AutomatonState states[] = {
        {}, {},
        {.by_byte = {{0, 'w', 2}, {'x', 'x', 1}, {'y', 255, 2}}},
        {.by_byte = {{0, 'p', 3}, {'q', 'q', 1}, {'r', 0xA8, 3}, {0xA9, 0xA9, 1}, {0xAA, 255, 3}}},
    };
    CDFA automaton;
    automaton.Load(datakit::WriteAutomaton(states));
    return automaton;
}

// What is spelled stands in brackets.
std::string PiecesOf(const char* word, const SpellingRules& rules)
{
    std::string line;
    for (const WordPiece& piece : CutIntoPieces(Judge(), word, rules))
        line += (piece.is_readable ? " " : " (") + std::string(piece.text) + (piece.is_readable ? "" : ")");
    return line;
}

TEST(WordPieces, FollowTheRulesOfALanguage)
{
    constexpr SpellingRules kEnglish, kChinese = {.spells_single = true}, kJapanese = {.spells_what_was_read = true, .spells_single = true},
                            kKorean = {.spells_whole = false, .leaves_what_was_read = true, .spells_single = true};
    struct Case { const char* why; const char* word; const char* english; const char* chinese; const char* japanese; const char* korean; };
    constexpr Case kCases[] = {
        {"nothing", "", "", "", "", ""},
        {"readable", "abc", " abc", " abc", " abc", " abc"},
        {"one letter", "a", " a", " (a)", " (a)", " (a)"},
        {"rejected by the last letter", "abx", " (abx)", " (abx)", " (abx)", " (a) (b) (x)"},
        {"... by one within", "abxcd", " (a) (b) (x) cd", " (a) (b) (x) cd", " (abx) cd", " (a) (b) (x) cd"},
        {"rejected from the end, at once", "abq", " ab (q)", " ab (q)", " ab (q)", " ab (q)"},
        {"... by one within", "abqcd", " ab (qcd)", " ab (qcd)", " ab (qcd)", " ab (q) cd"},
        {"... by the first letter", "qab", " (qab)", " (qab)", " (qab)", " (q) ab"},
        {"letters of two bytes stay whole", "aéb", " a (é) b", " (a) (é) (b)", " (a) (é) (b)", " (a) (é) (b)"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(PiecesOf(c.word, kEnglish), c.english) << c.why;
        EXPECT_EQ(PiecesOf(c.word, kChinese), c.chinese) << c.why;
        EXPECT_EQ(PiecesOf(c.word, kJapanese), c.japanese) << c.why;
        EXPECT_EQ(PiecesOf(c.word, kKorean), c.korean) << c.why;
    }
}

}
}
