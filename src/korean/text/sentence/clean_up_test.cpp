/*
 * Runs the clean-up steps on sentences that GetSentence has cut from real text, so that tokens,
 * blanks and tags are those the reader makes. Most cases compare the text of the first sentence
 * with the expected one; quotes are also followed across sentences.
 */
#include "korean/text/sentence/clean_up.h"

#include "korean/text/ktagger/test_dictionary.h"
#include "korean/text/sentence/test_sentences.h"

#include <gtest/gtest.h>

namespace qlv::korean {

namespace {

// The first sentence of the engine's text, cleaned up.
template<class CleanUp>
std::string FirstSentence(std::string_view text, CleanUp cleanUp)
{
    TTSThread engine;
    InitTextData(engine, Ks(text), 0, true);
    TokenList sentence;
    GetSentence(engine, sentence);
    cleanUp(engine, sentence);
    return TextOf(sentence);
}

}

TEST(CleanUp, TakesBracketsAway)
{
    struct Case { const char* text; const char* cleaned; };
    // Covers blanks around a deleted bracket, area codes against other numbers, and empty or
    // unclosed brackets, which stay. Expected texts end with a full stop even where the input has
    // none.
    constexpr Case kCases[] = {
        {"서울(수도)에 간다.", "서울에 간다."}, {"서울 (수도) 안.", "서울 안."}, {"서울(수도)2.", "서울 2."},
        {"전화 (02)123-4567", "전화 (02)123-4567."}, {"전화 (82)123", "전화 123."}, {"빈 () 괄호.", "빈 () 괄호."},
        {"안 (닫힌 괄호.", "안 (닫힌 괄호."}, {"(모두)", "."},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(FirstSentence(c.text, DeleteGwalho), c.cleaned);
    // A Korean word in brackets is no gloss and stays.
    EXPECT_EQ(FirstSentence("한국(韓國)은 서울(수도)에 간다.", DeleteHanjaGlosses), "한국은 서울(수도)에 간다.");
}

TEST(CleanUp, DirectsQuotes)
{
    struct Case { const char* text; const char* cleaned; };
    constexpr Case kCases[] = {
        {"\"가\" 하고 \"나\" 한다.", "“가” 하고 “나” 한다."}, {"'가' 한다.", "‘가’ 한다."}, {"Don't 한다.", "Don't 한다."},
        {"”가” 한다.", "“가” 한다."}, {"그는 “가\" 한다.", "그는 “가” 한다."},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(FirstSentence(c.text, [](TTSThread& engine, TokenList& sentence) { ConvertQuotation(*engine.textData, sentence); }), c.cleaned);

    // A quote may end in another sentence.
    TTSThread engine;
    // The sentences share one TextData. The second quote closes only because the flag flipped in
    // the first sentence is still set.
    InitTextData(engine, Ks("\"가자. 나가자.\" 그랬다."), 0, true);
    std::string all;
    for (TokenList sentence; GetSentence(engine, sentence) != SentenceKind::None; all += TextOf(sentence) + "|")
        ConvertQuotation(*engine.textData, sentence);
    EXPECT_EQ(all, "“가자.|나가자.”|그랬다.|");
}

TEST(CleanUp, JoinsWordsThatALineCutInTwo)
{
    // 운동장 is listed but 운동 is not, which makes the first case a word cut in two. 창문 and 나무 are
    // both listed and stay apart.
    datakit::Morphology words;
    for (const char* noun : {"나무", "학교", "바람", "창문", "운동장"})
        words.morphemes[noun] = {p_ncn};
    words.morphemes["에서"] = {p_jcd, f_p_pc};
    ConnectAll(words);
    CLoadedMorphology loaded(words);
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    const std::string before = "나무 학교 바람 창문 나무 학교 바람 ";
    struct Case { const char* first; const char* second; const char* cleaned; };
    // In the last case the tag on the second part forbids the merge that the first case allows.
    constexpr Case kCases[] = {
        {"운동", "장에서", "운동장에서"}, {"운동장", "에서", "운동장에서"}, {"창문", "나무", "창문 나무"}, {"운동", "<speed=\"fast\">장에서", "운동 장에서"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(FirstSentence(before + c.first + "\n" + c.second + ".",
                                [&](TTSThread& engine, TokenList& sentence) { ProcLFbtnKorean(engine, *tagger, sentence); }),
                  before + c.cleaned + ".");
}

}
