/*
 * Checks the patterns on whole sentences. PatternsOf reads the first sentence of a text, runs
 * ProcSpecialPattern over it and writes the token list back as one string, with the reading modes
 * of a word behind a slash. The tables compare that string, or the sentence class that the same
 * run leaves in the engine. Each case gets an engine of its own, so no text or class is carried
 * into the next.
 */
#include "korean/text/normalise/special_patterns.h"

#include "korean/text/sentence/test_sentences.h"
#include "korean/text/types/reading_modes.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

// The first sentence after the patterns were sought: words with their tokens' modes, if
// there are any but the general one.
std::string PatternsOf(TTSThread& engine, std::string_view utf8)
{
    InitTextData(engine, Ks(utf8), 0, true);
    TokenList sentence;
    GetSentence(engine, sentence);
    ProcSpecialPattern(engine, sentence);
    std::string text, modes;
    for (const TokenNode* t = sentence.head(); t; t = t->next)
    {
        text += datakit::Utf8(t->text);
        if (t->mode != mode::General && modes.find(t->mode) == modes.npos)
            modes += t->mode;
        // Tokens without a blank between them count as one word, so the modes gathered so far are
        // written only here. "12가3456" comes out as three words because the patterns set blanks
        // between its tokens.
        if (t->blankSize != 0 || !t->next)
        {
            text += modes.empty() ? "" : "/" + modes;
            text += t->next ? " " : "";
            modes.clear();
        }
    }
    return text;
}

}

TEST(SpecialPatterns, AreMarkedAndCut)
{
    struct Case { const char* text; const char* words; };
    const Case kCases[] = {
        // a formula needs two numbers and a sign of multiplication, or numbers around "="
        {"값은 3 x 4 정도", "값은 3/M x/M 4/M 정도."},
        {"1+2=3 이다", "1+2=3/M 이다."},
        {"1+2 이다", "1+2 이다."},
        {"C++로 만든 1++", "C++로 만든 1++."},
        {"1++2=3 이다", "1 2=3 이다."},
        {"12가3456 차량", "12/C 가/C 3456/C 차량."},
        {"12갈3456 차량", "12갈3456 차량."},
        {"123가4567 차량", "123/C 가/C 4567/C 차량."},
        {"9:00 - 오후 5:00 까지", "9:00~오후 5:00 까지."},
        {"3월 5일 - 9일 까지", "3월 5일~9일 까지."},
        {"기온 3도 - 5도 사이", "기온 3도 - 5도 사이."},
        {"번호 3 1 4 끝", "번호 3/D 1/D 4/D 끝."},
        {"번호 3 1,4 끝", "번호 3 1,4 끝."},
        {"번호 010 2345 6789 끝", "번호 010/D 2345/D 6789/D 끝."},
        {"메일 ab.c@example.com 으로", "메일 ab./W c@/W example./W com/W 으로."},
        {"주소 http://www.example.com/a/b 참고", "주소 http:///W www./W example./W com//W a//W b/W 참고."},
        {"파일 readme.txt 참고", "파일 readme./E txt/E 참고."},
        {"파일 song.mp3 참고", "파일 song./E mp3/E 참고."},
        {"파일 a/readme.txt 참고", "파일 a/readme.txt 참고."},
        {"전화 (02)123-4567 번", "전화 (02)123-4567/P 번."},
        {"전화 (02) 123-4567, 3 번", "전화 (02)123-4567,/P 3 번."},
        {"번호 800101-1234567 이다", "번호 800101-1234567/J 이다."},
        {"번호 801301-1234567 이다", "번호 801301-1234567 이다."},
        {"번호 800101-1****** 이다", "번호 800101-1xxxxxx/J 이다."},
        {"번호 800101-1", "번호 800101-1."},
        {"범위 3 ~ 5 개", "범위 3~5 개."},
        {"네~ 알겠습니다", "네~ 알겠습니다."},
        {"2025. 1. 3.까지", "2025.1.3.까지."},
        {"앞 ==== 뒤", "앞  뒤."},
        {"a--b 와 a---b 까지", "a--b 와 a b 까지."},
        {"금액 1,234,567 원", "금액 1,234,567 원."},
        {"<digit/>119 와 <kornum>12</kornum> 와 3", "119/D 와 12/K 와 3."},
    };
    for (const Case& c : kCases)
    {
        TTSThread engine;
        EXPECT_EQ(PatternsOf(engine, c.text), c.words) << c.text;
    }
}

TEST(SpecialPatterns, TellEnglishSentences)
{
    struct Case { const char* text; char sentenceClass; };
    // One Korean word is enough for class G, and so is a formula whose only letter is the "x".
    const Case kCases[] = {{"Good morning to you", 'F'}, {"Good 아침", 'G'}, {"3 x 4", 'G'}, {"123 456", 'G'}};
    for (const Case& c : kCases)
    {
        TTSThread engine;
        // The string is dropped; the call is made for the class it leaves in the engine.
        PatternsOf(engine, c.text);
        EXPECT_EQ(engine.sentenceClass, c.sentenceClass) << c.text;
    }
}

}
