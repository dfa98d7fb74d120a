#include "korean/text/sentence/test_sentences.h"

#include <gtest/gtest.h>

namespace qlv::korean {

TEST(Sentences, EndAtMarks)
{
    struct Case { const char* text; const char* sentences; };
    const Case kCases[] = {
        {"안녕", "G안녕."},
        {"비가 온다. 눈도 온다! 정말?", "G비가 온다.|G눈도 온다!|G정말?"},
        {"끝났다.다음", "G끝났다.|G다음."},
        {"바다.그리고 간다.", "G바다·그리고 간다."},
        {"사이다.그리고 간다.", "G사이다·그리고 간다."},
        {"값은 3.14 정도다.", "G값은 3.14 정도다."},
        {"2025. 1. 3. 공고", "G2025. 1. 3.|G공고."},
        {"2025. 13. 3. 공고", "G2025.|X13.|X3.|G공고."},
        {"2025. 1. 계획", "G2025.|X1.|G계획."},
        {"U.S. 군대가 왔다.", "GU.S.|G군대가 왔다."},
        {"No. 5와 Mr. Kim이 왔다.", "GNo. 5와 Mr. Kim이 왔다."},
        {"Yes or no. 갔다.", "GYes or no.|G갔다."},
        {"이력서.pdf를 보냈다.", "G이력서.pdf를 보냈다."},
        {"주소는 example.com 이다.", "G주소는 example.com 이다."},
        {"(가자.그리고 오자.) 끝.", "G(가자.그리고 오자.) 끝."},
        {"“정말 갔어?” 그가 물었다.", "G“정말 갔어?”|G그가 물었다."},
        {"“정말 갔어?”라고 물었다.", "G“정말 갔어?”라고 물었다."},
        {"- 항목이다.", "G항목이다."},
        {"가 #ENDTEXT(1)# 나 # 다", "G가 #ENDTEXT(1)# 나 # 다."},
        {"◎ 알림", "G◎|G알림."},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SentencesOf(c.text), c.sentences) << c.text;
}

// 20 bytes make a line that stands alone, 40 one that can go on.
TEST(Sentences, FollowTheLines)
{
    const std::string wrapped = "바람이 불어서 창문을 모두 닫았는데도 소리가 계속 들리고";
    struct Case { const char* why; std::string text; std::string sentences; };
    const Case kCases[] = {
        {"title and body", "제목\n\n본문이 시작됩니다.", "T제목|G본문이 시작됩니다."},
        {"wrapped paragraph", wrapped + "\n비도 온다.", "G" + wrapped + " 비도 온다."},
        {"empty line ends it", wrapped + "\n\n비도 온다.", "T" + wrapped + "|G비도 온다."},
        {"item begins", wrapped + "\n1. 개요", "T" + wrapped + "|X1.|G개요."},
        {"colon in the next line", wrapped + "\n날짜: 오늘", "T" + wrapped + "|G날짜: 오늘."},
        {"a drawn line", wrapped + "\n" + std::string(30, '-') + "\n비도 온다.",
         "G" + wrapped + " " + std::string(30, '-') + "|G비도 온다."},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SentencesOf(c.text), c.sentences) << c.why;
}

TEST(Sentences, GoOnBehindANul)
{
    using namespace std::string_view_literals;
    EXPECT_EQ(SentencesOf("\0가자.\0오자\0마"sv), "G가자.|G오자 마.");
}

TEST(Sentences, HaveAClass)
{
    struct Case { const char* text; const char* sentences; };
    const Case kCases[] = {
        {"3.", "X3."}, {"31.", "G31."}, {"03.", "G03."}, {"칠.", "X칠."},
        {"A.", "YA."}, {"AB.", "GAB."},
        {"가.", "Z가."}, {"강.", "G강."},
        {"가 나 다\n\n끝.", "L가 나 다|G끝."},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SentencesOf(c.text), c.sentences) << c.text;
}

// Nothing gets lost, however long the text goes on without a mark.
TEST(Sentences, AreCutWhenTheyAreTooLong)
{
    const auto repeat = [](std::string_view text, int count) {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += text;
        return all;
    };
    struct Case { const char* why; std::string text; };
    const Case kCases[] = {
        {"many words", repeat("나무 ", 500)},
        {"clauses", repeat("비가 오며 ", 100) + repeat("바람이 불고 ", 100)},
        {"one long word", repeat("가", 3000)},
        {"many lines", repeat("바람이 불어서 창문을 모두 닫았는데도 소리가 계속 들리고\n", 30)},
        {"blanks before the first word", "제목\n" + std::string(515, ' ') + "본문입니다."},
        {"signs", repeat("-=", 1000)},
    };
    for (const Case& c : kCases)
    {
        const auto withoutBlanks = [](std::string text) {
            std::erase_if(text, [](char byte) { return std::string_view(" \n|").find(byte) != std::string_view::npos; });
            return text;
        };
        TTSThread engine;
        InitTextData(engine, Ks(c.text), 0, true);
        std::string all;
        for (TokenList sentence; GetSentence(engine, sentence) != SentenceKind::None;)
        {
            const std::string text = TextOf(sentence);
            EXPECT_LE(Ks(text).size(), 700u) << c.why;
            all += text;
        }
        EXPECT_EQ(withoutBlanks(all), withoutBlanks(c.text) + (c.text.ends_with('.') ? "" : ".")) << c.why;
    }
}

}
