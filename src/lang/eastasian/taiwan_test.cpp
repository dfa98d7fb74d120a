/*
 * Checks tone changes on short sentences and the settling of weak breaks on words made by hand.
 * The first test builds a speaker from small tables and compares the phonemes of each sentence.
 * The second skips the analysis: it fills an utterance with words of given lengths, calls
 * Get_BreakType alone and reads back marks and phrases.
 */
#include "lang/eastasian/taiwan.h"

#include "frontend/test_front_end.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using namespace qlv::eastasian;
using analyzer::TestSpeaker;

TEST(Taiwan, ChangesTonesByPartsOfSpeech)
{
    // No table has 鱻, so 鱻去 tests a character without sounds: just D A4 comes out.
    TestSpeaker speaker(LANGUAGE_zh_TW, {
        {"phonemes.txt", "[phonemes]\nB = 4001\nD = 4002\nA1-5 = 8001 a1\nax = 8106\nk = 4004\n[pauses]\nsp = 0001\npau = 0002\n"},
        {"tags.txt", "[tags]\nlatin = 21\nn = 24\nd = 26\nq = 30\nm = 31\nr = 35\nv = 37\n"},
        {"patterns.txt", "[tokens]\nHANJA HANJA = HANJA {1}{2}\n[words]\nHANJA|LATIN = {1}\n, = ,\n"},
        {"words.txt", "[words 1 any case]\nok = ax k ax\nbob = ax\n"},
        {"dictionary.txt", "[words]\n一 m -1 = A1\n零 n -1 = B A2\n不 d -1 = B A4\n個 q -1 = D A4\n天 n -1 = D A1\n路 n -1 = D A4\n號 q -1 = B A4\n十 m -1 = D A2\n走 v -1 = B A3\n去 v -1 = D A4\n"
                           "幾 r -1 = D A3\n為何 d -1 = B A2 D A2\n為 v -1 = B A2\n他 r -1 = D A1\n他們 r -1 = D A1 B A5\n只 q -1 d -2 = B A3\n"},
        {"trees.txt", "[tree 1]\nfeatures = model 0 text\nmodel SPB = 0\n"},
    });
    struct Case { const char* text; const char* sounds; };
    // 一 turns to A2 before a fourth tone (一路) and to A4 before others (一天), but stays A1 before 號,
    // 十 and 零, behind 十, and before a comma.
    constexpr Case kCases[] = {
        {"一路", "A2, D A4"}, {"一天", "A4, D A1"}, {"一號", "A1, B A4"}, {"十一天", "D A2, A1, D A1"}, {"一去", "A2, D A4"}, {"一走", "A4, B A3"}, {"一十", "A1, D A2"}, {"一零", "A1, B A2"}, {"一，天", "A1, D A1"},
        {"不去", "B A2, D A4"}, {"不走", "B A4, B A3"}, {"不，去", "B A4, D A4"},
        {"幾個", "D A3, D A5"}, {"天個", "D A1, D A4"}, {"為何去", "B A4 D A2, D A4"}, {"他為何", "D A1, B A2 D A2"}, {"他為何去", "D A1, B A4 D A2, D A4"},
        {"為他們去", "B A4, D A1 B A5, D A4"}, {"為天", "B A2, D A1"}, {"十只", "D A2, B A1"}, {"他只去", "D A1, B A3, D A4"}, {"去ok", "D A4, ax k ax"}, {"去BobBob", "D A4, ax ax"}, {"鱻去", "D A4"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SoundsOf(speaker, c.text), c.sounds) << c.text;
    // This is still the sentence of the last case, 鱻去, so a case added behind it changes what is
    // read here. The stress holds the tone as a character, '4' and not 4.
    EXPECT_EQ(speaker.utterance.m_syllables.m_first->m_stress, '4');
    speaker.Analyse("ok");
    EXPECT_EQ(speaker.utterance.m_syllables.m_first->m_stress, '9');
}

TEST(Taiwan, SettlesWeakBreaks)
{
    constexpr std::uint8_t unset = BREAK_unset, weak = kWeakBreak;
    struct Case { const char* why; std::initializer_list<std::pair<std::uint32_t, std::uint8_t>> words; const char* second; const char* marks; };
    // A weak break with two syllables behind it is dropped, with five it becomes 1. Beside 的 or 而
    // it may move to the other side of that word.
    const Case kCases[] = {
        {"little behind", {{9, weak}, {2, unset}}, "", "0 0/1"},
        {"enough up to the pause", {{9, weak}, {2, weak}, {3, unset}}, "", "1 0 0/2"},
        {"nothing behind", {{13, weak}}, "", "0/1"},
        {"behind a small word", {{9, weak}, {1, unset}, {10, unset}}, "的", "0 1 0/2"},
        {"or not at all", {{9, weak}, {1, unset}, {2, weak}, {3, unset}}, "的", "0 0 0 0/1"},
        {"no break behind these", {{5, unset}, {1, weak}, {5, unset}}, "而", "1 0 0/2"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CTWChinese> front;
        AddWordsOfSyllables(front.utterance, c.words);
        // The helper's words have numbers as texts, so rules for certain words need a real one
        // here. The case of a single word must leave this empty: it has no second word.
        if (*c.second)
            front.utterance.m_words.m_first->m_next->m_text = c.second;
        front.language.Get_BreakType();
        EXPECT_EQ(MarksOf(front.utterance), c.marks) << c.why;
    }
}
