/*
 * Checks sentence ends and sentence types with short texts, most of which hold a mark that a
 * quotation, a name or a title makes harmless.
 */
#include "lang/eastasian/japanese_sentences.h"

#include <gtest/gtest.h>

#include <string>
#include <string_view>

using namespace qlv::eastasian;

// "/" shows where the sentence ends.
TEST(JapaneseSentences, EndAtMarksThatNothingLeansOn)
{
    struct Case { const char* why; std::string_view text; };
    constexpr Case kCases[] = {
        {"two sentences", "寒い/。のんびりする。"},
        {"full-width marks", "寒い！/次は"},
        {"somebody said it", "「寒い！」と言った/。"},
        {"... or asked", "「行くの！？」って/。"},
        {"somebody else answers", "「寒い！/」「そう」"},
        {"names", "モーニング娘。の歌とけいおん！の歌/。"},
        {"... of two parts", "Yahoo! JAPANとラブライブ！サンシャイン！/！ 次は"},
        {"a sentence that begins like a particle", "就任/。が、辞めた。"},
        {"titles", "映画『君の名は。』主題歌/。"},
        {"which end", "『君の名は/。\n次の』"},
        {"no end", "寒い/"},
    };
    for (const Case& c : kCases)
    {
        // The slash is cut out again, so its place in bytes is the length expected. Each text
        // needs one: without it npos + 1 would be 0 and the text would be doubled.
        const std::size_t end = c.text.find('/');
        const std::string text = std::string(c.text.substr(0, end)) + std::string(c.text.substr(end + 1));
        EXPECT_EQ(FindJapaneseSentenceEnd(text), end) << c.why;
    }
}

TEST(JapaneseSentences, AskAtTheirEnd)
{
    using namespace qlv::frontend;
    // The search from the end stops at た and never reaches the question mark in the brackets.
    EXPECT_EQ(TypeOfJapaneseSentence("「行くの？」と聞いた"), SENTENCE_statement);
    EXPECT_EQ(TypeOfJapaneseSentence("「行くの？！」"), SENTENCE_question);
    EXPECT_EQ(TypeOfJapaneseSentence("行け！"), SENTENCE_exclamation);
}
