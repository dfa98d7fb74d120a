#include "frontend/words/breaths.h"

#include "langkit/source.h"
#include "langkit/trees.h"

#include <gtest/gtest.h>

#include <sstream>
#include <string>

using namespace qlv;
using namespace qlv::frontend;

// Each "a" is a word of nine letters; the voice may breathe before "i" and, a bit worse, "e", not
// behind "o". "a;" forbids a pause, "a+" belongs to a number with the word behind it, "a*" to a text without
// blanks, and "a-" is of another part of speech.
TEST(Breaths, ComeInLongStretchesWhereTheyCostLeast)
{
    const auto rules = langkit::ReadSource("[tree]\nfeatures = place 0 text, word 1 word, end3 2 text, end2 3 text, end1 4 text, tag 5 number\n"
                                           "place before, word i = 2\nplace before, word e = 1\nplace before = -1\nplace behind, word o = -9\n"
                                           "place next, end2 uh = 2\nplace tag, tag 9 = -9\n");
    CDecisionTree tree;
    ASSERT_TRUE(tree.Load(langkit::CompileTree(rules.at(0))));
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"short enough", "a a a a a i a a a a a", "a a a a a i a a a a a"},
        {"too long", "a a a a a i a a a a a a", "a a a a a, i a a a a a a"},
        {"the best place, not the middle", "a a a i a a e a a a a a a", "a a a, i a a e a a a a a a"},
        {"near the ends only where it costs less", "a i a a a a e a a a a a a a", "a i a a a a, e a a a a a a a"},
        {"nowhere", "a a a a a a a a a a a a a", "a a a a a a a a a a a a a"},
        {"not behind some words", "a a a a a o i a a a a a a", "a a a a a o i a a a a a a"},
        {"nor behind some parts of speech", "a a a a a- i a a a a a a", "a a a a a i a a a a a a"},
        {"by the ending of the second word", "a a a a a a ahuh a a a a a a", "a a a a a, a ahuh a a a a a a"},
        {"commas begin anew", "a a a a a a, a i a a a a a", "a a a a a a, a i a a a a a"},
        {"not where patterns forbid it", "a a a a a a; i a a a a a", "a a a a a a i a a a a a"},
        {"not in a number", "a a a a a a+ i a a a a a", "a a a a a a i a a a a a"},
        {"but in a text without blanks", "a* a* a* a* a* i* a* a* a* a* a* a*", "a a a a a, i a a a a a a"},
        {"unless it is far too long", "a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a+ a", "a a a a a a a a a a a a a a a a, a a a a a a a a a a a a a"},
        {"as few as will do", "a a a a a i a a a a a i a a a a a i a a a a a", "a a a a a i a a a a a, i a a a a a i a a a a a"},
        {"several", "a a a a a a i a a a a a a i a a a a a a i a a a a a a", "a a a a a a, i a a a a a a, i a a a a a a, i a a a a a a"},
    };
    for (const Case& c : kCases)
    {
        CUtterance utterance;
        std::istringstream words(c.text);
        for (std::string text; words >> text;)
        {
            const char mark = text.find_last_of(",;+*-") == text.npos ? ' ' : text.back();
            text.resize(text.size() - (mark != ' '));
            CWord& word = utterance.m_words.Append();
            word.m_text = text == "a" ? "aaaaaaaaaaa" : text;
            word.m_break = mark == ',' ? BREAK_minor : mark == ';' ? BREAK_none : BREAK_unset;
            word.m_pos = mark == '-' ? 9 : kAnyPartOfSpeech;
            const int begin = word.m_index * 12;
            word.m_source = {begin, begin + (mark == '+' ? 17 : 11)};
            if (mark == '*')
                word.m_source = {0, 1000};
        }
        AddBreaths(utterance, tree);
        std::string said;
        for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
            said.append(word->m_text[0] == 'a' && word->m_text[1] == 'a' ? "a" : word->m_text).append(word->m_break == BREAK_minor ? "," : "").append(word->m_next ? " " : "");
        EXPECT_EQ(said, c.said) << c.why;
    }
}
