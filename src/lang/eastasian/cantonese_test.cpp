#include "lang/eastasian/cantonese.h"

#include "frontend/test_front_end.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using namespace qlv::eastasian;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kTexts = {
    {"phonemes.txt", "[phonemes]\nH = 0401\nD = 0402\nN = 0403\nE1 = 1202 e1\nI1 = 1207 i1\nA4 = 1204 a4\nO4 = 120A o4\nI6 = 1206 i6\nNG_C = 1301 ng\nM4 = 11C4 m4\nax = 8106\nk = 4004\n"},
    {"tags.txt", "[tags]\nlatin = 18\nn = 30\nv = 37\n"},
    {"patterns.txt", "[tokens]\nHANJA HANJA = HANJA {1}{2}\n[words]\nHANJA ° HANJA = {1}{3}\nHANJA|LATIN = {1}\n, = ,\n"},
    {"words.txt", "[words]\nok = ax k ax\n"},
    {"dictionary.txt", "[words]\n行 v -1 = \"D I6 \"\n行 = \"D I6 \"\n一行 n -1 = \"D I6 H A4 NG_C \"\n步行 v -1 = \"D I6 H A4 NG_C \"\n銀行 n -1 = \"D A4 H A4 NG_C \"\n"
                       "唔 n -1 = \"M4 \"\n呢 n -1 = \"N E1 \"\n地 n -1 = \"D I6 \"\n"},
    {"trees.txt", "[tree 1]\nfeatures = model 0 text\nmodel SPB = 0\n"},
};

}

TEST(Cantonese, ReadsRowsAndWalks)
{
    TestSpeaker speaker(LANGUAGE_zh_HK, kTexts);
    struct Case { const char* text; const char* sounds; };
    constexpr Case kCases[] = {
        {"行", "H A4 NG_C"}, {"一行", "D I6 H O4 NG_C"}, {"步行", "D I6 H A4 NG_C"}, {"银行", "D A4 H A4 NG_C"}, {"鱻", ""}, {"鱻，地ok", "D I6, ax k ax"},
        {"銀°行", "D A4 H A4 NG_C"}, {"呢一行", "N I1, D I6 H O4 NG_C"}, {"呢地", "N E1, D I6"}, {"呢，一行", "N E1, D I6 H O4 NG_C"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SoundsOf(speaker, c.text), c.sounds) << c.text;

    TestSpeaker::Texts untagged = kTexts;
    untagged["dictionary.txt"] = "[words]\n行 = \"D I6 \"\n";
    TestSpeaker other(LANGUAGE_zh_HK, untagged);
    EXPECT_EQ(SoundsOf(other, "行"), "H O4 NG_C");
    EXPECT_EQ(other.utterance.m_words.m_first->m_pos, 19);
}

TEST(Cantonese, DoesForSomebodyOrIs)
{
    TestSpeaker::Texts texts = kTexts;
    texts["phonemes.txt"] += "I4 = 1208 i4\n";
    texts["tags.txt"] += "r = 34\n";
    texts["dictionary.txt"] += "為 v -1 = \"D I6 \"\n佢 r -1 = \"D A4 \"\n咗 n -1 = \"M4 \"\n";
    TestSpeaker speaker(LANGUAGE_zh_HK, texts);
    EXPECT_EQ(SoundsOf(speaker, "地為地"), "D I6, D I4, D I6");
    EXPECT_EQ(SoundsOf(speaker, "地為佢行"), "D I6, D I6, D A4, H A4 NG_C");
    EXPECT_EQ(SoundsOf(speaker, "為咗地"), "D I6, M4, D I6");
}

TEST(Cantonese, IsOrIsSomewhere)
{
    TestSpeaker::Texts texts = kTexts;
    texts["phonemes.txt"] += "AI2 = 1205 ai2\nAI6 = 1209 ai6\n";
    texts["tags.txt"] += "r = 34\nu = 27\nf = 36\n";
    texts["tables.txt"] = "[places 6]\n公司\n[subjects 53]\n佢\n[staying 54]\n住\n[between 55]\n唔\n[making 56]\n製造\n";
    texts["dictionary.txt"] += "係 v -1 = \"H AI6 \"\n佢 r -1 = \"D A4 \"\n公司 n -1 = \"D I6 \"\n老闆 n -1 = \"D I6 \"\n食 v -1 = \"D O4 \"\n製造 v -1 = \"D O4 \"\n嘅 u -1 = \"D A4 \"\n上面 f -1 = \"D I6 \"\n住 v -1 = \"D O4 \"\n";
    TestSpeaker speaker(LANGUAGE_zh_HK, texts);
    for (const char* at : {"佢係公司", "佢係公司食", "佢係公司上面食", "佢係佢公司唔食", "地住係公司"})
        EXPECT_NE(SoundsOf(speaker, at).find("H AI2"), std::string::npos) << at;
    for (const char* is : {"佢係老闆", "佢係公司老闆", "地係公司", "佢係公司製造", "佢係公司食嘅老闆", "佢係，公司食", "佢係"})
        EXPECT_EQ(SoundsOf(speaker, is).find("H AI2"), std::string::npos) << is;
}

TEST(Cantonese, SoundsAsInBooks)
{
    TestSpeaker::Texts texts = kTexts;
    texts["dictionary.txt"] += "佢 n -1 = \"D A4 \"\n的 n -1 = \"D O4 \"\n";
    texts["trees.txt"] += "[tree 4]\nfeatures = model 0 text, style 30 text, word 4 text\nword 地 = \"N I1\"\nstyle written, word 地 = \"N E1\"\n";
    TestSpeaker speaker(LANGUAGE_zh_HK, texts);
    EXPECT_EQ(SoundsOf(speaker, "地"), "N I1");
    EXPECT_EQ(SoundsOf(speaker, "地的"), "N E1, D O4");
    EXPECT_EQ(SoundsOf(speaker, "佢地的"), "D A4, N I1, D O4");
}

TEST(Cantonese, LowersParticlesOfDoubt)
{
    TestSpeaker::Texts texts = kTexts;
    texts["phonemes.txt"] += "A3 = 1203 a3\n";
    texts["patterns.txt"] += "\"?\" = ;\n";
    texts["dictionary.txt"] += "呀 n -1 = \"A3 \"\n";
    texts["questions.txt"] = "[tree 6]\nfeatures = key 0 text, first 1 word, last 2 word, before 3 word, word 4 word, next 5 word, next2 6 word\ngiven key falls\nword 呢 = \"yes\"\n";
    TestSpeaker speaker(LANGUAGE_zh_HK, texts);
    struct Case { const char* text; const char* sounds; };
    constexpr Case kCases[] = {
        {"地呀?", "D I6, A4"}, {"地呀", "D I6, A3"}, {"呀地?", "A3, D I6"}, {"呢地呀?", "N E1, D I6, A3"}, {"地唔地呀?", "D I6, M4, D I6, A3"}, {"地唔呀?", "D I6, M4, A4"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SoundsOf(speaker, c.text), c.sounds) << c.text;
}

TEST(Cantonese, CutsSyllablesByTheirSounds)
{
    TestSpeaker speaker(LANGUAGE_zh_HK, kTexts);
    const auto sizes = [&](const char* text) {
        speaker.Analyse(text);
        std::string all;
        for (const CSyllable* s = speaker.utterance.m_syllables.m_first; s; s = s->m_next)
            all += std::to_string(s->m_child_count) + (s->m_nucleus ? "" : "?") + (s->m_stress ? "'" : "") + " ";
        return all;
    };
    EXPECT_EQ(sizes("一行"), "2 3 ");
    EXPECT_EQ(sizes("唔地"), "1 2 ");
    EXPECT_EQ(sizes("ok"), "1' 2' ");

    TestFrontEnd<CHKCantonese> front;
    front.AddWord("x", {0x1301, 0x0401, 0x1201, 0x1301});
    front.language.Syllabify();
    const CSyllable& first = *front.utterance.m_syllables.m_first;
    EXPECT_EQ(first.m_nucleus, nullptr) << "a coda alone";
    EXPECT_EQ(first.m_next->m_child_count, 3u);
}

TEST(Cantonese, SettlesWeakBreaks)
{
    constexpr std::uint8_t unset = BREAK_unset, weak = kWeakBreak;
    struct Case { const char* why; std::initializer_list<std::pair<std::uint32_t, std::uint8_t>> words; const char* second; const char* marks; };
    const Case kCases[] = {
        {"much before, little behind", {{9, weak}, {2, weak}, {3, unset}}, "", "1 0 0/2"},
        {"even the last word", {{5, unset}, {4, weak}}, "", "0 1/1"},
        {"but not a short phrase", {{8, weak}}, "", "0/1"},
        {"little on both sides", {{5, weak}, {4, unset}}, "", "0 0/1"},
        {"behind a small word", {{5, weak}, {1, unset}, {10, unset}}, "是", "0 1 0/2"},
        {"or not at all", {{9, weak}, {1, unset}, {2, unset}}, "是", "0 0 0/1"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CHKCantonese> front;
        AddWordsOfSyllables(front.utterance, c.words);
        if (*c.second)
            front.utterance.m_words.m_first->m_next->m_text = c.second;
        front.language.Get_BreakType();
        EXPECT_EQ(MarksOf(front.utterance), c.marks) << c.why;
    }
}
