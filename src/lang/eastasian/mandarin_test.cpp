#include "lang/eastasian/mandarin.h"

#include "frontend/test_front_end.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/mandarin_tones.h"
#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using namespace qlv::eastasian;
using analyzer::TestSpeaker;

namespace {

constexpr const char* kPatterns =
    "[tokens]\nHANJA HANJA = HANJA {1}{2}\nNUMBER = HANJA 三\n[words]\nHANJA|LATIN = {1}\n, = ,\n。 = ;\n\"&\" = {1}\n";

// A sound for each initial, a vowel with six tones.
TestSpeaker::Texts Texts(const std::string& dictionary, const std::string& trees = "")
{
    std::string phonemes = "[phonemes]\nB = 4001\nD = 4002\nL = 4003\nRR = 8007\nax = 8106\nk = 4004\n";
    for (int tone = 1; tone <= 6; ++tone)
        phonemes += "A" + std::to_string(tone) + " = 800" + std::to_string(tone) + "\n";
    return {{"phonemes.txt", phonemes + "[pauses]\nsp = 0001\nlp = 0002\n"},
            {"tags.txt", "[tags]\na = 16\nd = 18\nx = 23\nm = 24\nn = 25\nnr = 26\nv = 35\n"},
            {"patterns.txt", kPatterns},
            {"letters.txt", "[letters]\na = ax\nk K = k ax\n龘 = D A2\n[vowels]\na e i o u\n"},
            {"words.txt", "[words]\nok = ax k ax\n"},
            {"dictionary.txt", "[words]\n" + dictionary},
            {"trees.txt", "[tree 1]\nfeatures = model 0 text\nmodel SPB = 0\n" + trees}};
}

}

TEST(Mandarin, WritesLabelsOfAQuestion)
{
    TestSpeaker::Texts texts = Texts("你好 v -1 = \"n i3 h ao3 \"\n");
    texts["phonemes.txt"] = "[phonemes]\nn = 4001\ni3 = 8003\ni6 = 8006\nh = 4002\nao3 = 8013\n";
    texts.erase("letters.txt");
    texts.erase("words.txt");
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, texts);
    const std::vector<std::string> labels = speaker.Speak("你好?");
    ASSERT_EQ(labels.size(), 6u);
    EXPECT_EQ(labels[1], "X^pau-n+i6=h@1_2/A:X_X_X/B:6-X-2@1-2&1-2#1-1$1-1!0-0;0-0|i6/C:3+X+2/D:X_X/E:v+2@1+1&1+1#0+0/F:X_X/G:X_X/H:2=1^1=1|Q/I:X=X/J:2+1-1");
}

TEST(Mandarin, CutsByScoresAndPartsOfSpeech)
{
    // Two words cost more than one, but here they are likelier.
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts("中国 a -2 = \"D A1 B A2 \"\n中 a -1 = \"D A1 \"\n国人 a -1.5 = \"B A2 L A2 \"\n人 a -1 = \"L A2 \"\n葡萄 n -1 = \"B A2 D A5 \"\n"));
    EXPECT_EQ(SoundsOf(speaker, "中国人"), "D A1, B A2 L A2");
    EXPECT_EQ(SoundsOf(speaker, "人龘"), "L A2, D A2") << "a character that no word has";
    EXPECT_EQ(SoundsOf(speaker, "鱻人鱻, 人鱻"), "L A2, L A2") << "nobody can read it";
    EXPECT_EQ(MarksOf(speaker.utterance), "1 2/2") << "but the pause stays";
    EXPECT_EQ(SoundsOf(speaker, "鱻"), "");
}

TEST(Mandarin, ReadsLatinWordsAsEnglish)
{
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts("人 a -1 = \"L A2 \"\n"));
    EXPECT_EQ(SoundsOf(speaker, "人ok人k人"), "L A2, ax k ax, L A2, k ax, L A2");
    const CWord& ok = *speaker.utterance.m_words.m_first->m_next;
    EXPECT_EQ(ok.m_first_child->m_stress, '8');
    EXPECT_EQ(ok.m_child_count, 2u);
}

TEST(Mandarin, ChangesTonesBesideOthers)
{
    const char* const kDictionary =
        "一 m -1 = \"L A1 \"\n不 d -1 = \"B A4 \"\n半 n -1 = \"B A4 \"\n天 n -1 = \"D A1 \"\n第 n -1 = \"D A4 \"\n看 v -1 = \"L A4 \"\n好 a -1 = \"B A3 \"\n"
        "十 m -1 = \"D A2 \"\n千 m -1 = \"L A1 \"\n十一 nr -1 = \"D A2 L A4 \"\n三 m -1 = \"B A1 \"\n到 v -1 = \"D A4 \"\n是 v -1 = \"D A4 \"\n好好好 a -1 = \"B A3 B A3 B A3 \"\n"
        "只 d -1 = \"D A3 \"\n味 n -1 = \"B A4 \"\n儿 n -1 = \"L A2 \"\n女 n -1 = \"B A3 \"\n少君 nr -1 = \"D A3 L A1 \"\n教人 nr -1 = \"L A1 B A2 \"\n冰冰 nr -1 = \"B A1 B A1 \"\n"
        "我 n -1 = \"D A3 \"\n为什么 n -1 = \"D A4 B A2 L A5 \"\n改 v -1 = \"L A3 \"\n";
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts(kDictionary));
    struct Case { const char* text; const char* sounds; };
    constexpr Case kCases[] = {
        {"我一半", "D A3, L A2, B A4"},          // 一 before a fourth tone
        {"我一天", "D A3, L A4, D A1"},          // and before others
        {"第一天", "D A4, L A1, D A1"},
        {"看一看", "L A4, L A5, L A4"},
        {"十一天", "D A2 L A1, D A1"},           // the name or word with 一
        {"三一天", "B A1, L A1, D A1"},
        {"我一千", "D A3, L A4, L A1"},
        {"天一到三", "D A1, L A1, D A4, B A1"},  // from one to three
        {"一天", "L A4, D A1"},                  // at the beginning, too
        {"天，一半", "D A1, L A2, B A4"},
        {"不半", "B A2, B A4"},
        {"不天", "B A4, D A1"},
        {"是不是", "D A4, B A5, D A4"},
        {"我不", "D A3, B A4"},
        {"好好好", "B A6 B A6 B A3"},
        {"我好", "D A6, B A3"},
        {"我，好", "D A3, B A3"},                // but not before a pause
        {"不，半", "B A4, B A4"},
        {"我。好", "D A3"},
        {"我只", "D A3, D A3"},
        {"味儿", "B A4, RR"},
        {"女儿", "B A3, L A2"},
        {"少君教人", "D A4 L A1, L A4 B A2"},
        {"冰冰", "B A1 B A5"},
        {"改为什么", "L A3, D A2 B A2 L A5"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SoundsOf(speaker, c.text), c.sounds) << c.text;
}

TEST(Mandarin, TreesKnowWordsOfSeveralReadings)
{
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts("长 n -1 = \"D A2 \"\n很 d -1 = \"B A3 \"\n大 a -1 = \"D A4 \"\n不 d -1 = \"B A4 \"\n",
        "[tree 4]\nfeatures = model 0 text, word 4 text, tag 12 tag\nword 长, tag v = \"l a3\"\nword 长, tag a = \"l a2\"\nword 不 = \"b a1\"\nword 很 = \"typo\"\n"));
    EXPECT_EQ(SoundsOf(speaker, "很长"), "B A3, L A2");
    EXPECT_EQ(SoundsOf(speaker, "长大"), "L A3, D A4");
    EXPECT_EQ(SoundsOf(speaker, "不大"), "B A1, D A4") << "what a tree has chosen stays";
}

TEST(Mandarin, SettlesWeakBreaks)
{
    constexpr std::uint8_t unset = BREAK_unset, weak = kWeakBreak;
    struct Case { const char* why; std::initializer_list<std::pair<std::uint32_t, std::uint8_t>> words; const char* marks; };
    const Case kCases[] = {
        {"little before and behind", {{3, weak}, {9, unset}}, "0 0/1"},
        {"enough on both sides", {{5, weak}, {5, unset}, {3, unset}, {3, unset}}, "1 0 0 0/2"},
        {"much before", {{9, weak}, {2, weak}, {3, unset}}, "1 0 0/2"},
        {"the last word alone is no phrase", {{9, weak}, {2, unset}}, "0 0/1"},
        {"nothing behind", {{9, weak}}, "0/1"},
        {"other marks stay", {{2, BREAK_minor}, {2, BREAK_markup}, {2, BREAK_major}}, "1 3 2/3"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CCNChinese> front;
        AddWordsOfSyllables(front.utterance, c.words);
        EXPECT_EQ(front.language.PostPhraseBreak(), 0u);
        EXPECT_EQ(MarksOf(front.utterance), c.marks) << c.why;
    }
}

TEST(Mandarin, MovesBreaksBehindSmallWords)
{
    struct Case { const char* why; const char* next; std::uint8_t tag; std::uint8_t mark; const char* marks; };
    constexpr Case kCases[] = {
        {"a number leans on what follows", "个", TAG_numeral, BREAK_unset, "0 0 0/1"},
        {"unless that leans on it", "是", TAG_numeral, BREAK_unset, "0 1 0/2"},
        {"others break here", "是", TAG_noun, BREAK_unset, "1 0 0/2"},
        {"no break behind these", "而", TAG_noun, kWeakBreak, "1 0 0/2"},
        {"Latin words end a phrase without a pause", "a", TAG_latin, BREAK_unset, "4 0 0/2"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CCNChinese> front;
        AddWordsOfSyllables(front.utterance, {{9, kWeakBreak}, {1, c.mark}, {8, BREAK_unset}});
        front.utterance.m_words.m_first->m_pos = c.tag;
        front.utterance.m_words.m_first->m_next->m_text = c.next;
        front.language.PostPhraseBreak();
        EXPECT_EQ(MarksOf(front.utterance), c.marks) << c.why;
    }
}

TEST(Mandarin, PausesBesideRowsOfLatinWords)
{
    // "a" is a Latin word, "b" another one, "0" a number, and Chinese ones stand for themselves.
    struct Case { const char* words[8]; const char* marks; };
    constexpr Case kCases[] = {
        {{"b", "b", "b", "b", "a", "a", "a", "b"}, "0 0 0 1 0 0 0 0/2"},
        {{"b", "b", "b", "b", "a", "点", "b", "b"}, "0 0 0 1 0 0 0 0/2"},
        {{"b", "b", "b", "b", "a", "b", "b", "b"}, "0 0 0 0 0 0 0 0/1"},
        {{"a", "a", "a", "a", "b", "b", "b", "b"}, "0 0 0 1 0 0 0 0/2"},
        {{"a", "a", "a", "a", "冒号", "b", "b", "b"}, "0 0 0 0 0 0 0 0/1"},
        {{"a", "a", "a", "a", "0", "b", "b", "b"}, "0 0 0 0 0 0 0 0/1"},
        {{"a", "a", "a", "a", "回", "a", "a", "a"}, "0 0 0 1 0 0 0 0/2"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CCNChinese> front;
        for (const char* const text : c.words)
        {
            AddWordsOfSyllables(front.utterance, {{1, BREAK_unset}});
            CWord& word = *front.utterance.m_words.m_last;
            word.m_text = text;
            word.m_pos = word.m_text == "a" ? TAG_latin : word.m_text == "0" ? TAG_numeral : TAG_noun;
        }
        front.language.PostPhraseBreak();
        EXPECT_EQ(MarksOf(front.utterance), c.marks) << c.words[4];
    }
}

TEST(Mandarin, GroupsSyllablesByTrees)
{
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts("中国 n -1 = \"D A1 B A2 \"\n人 n -1 = \"L A2 \"\n大 a -1 = \"D A4 \"\n",
        "[tree 2]\nfeatures = model 0 text, word 5 text, class 32 number\nword 人, class 1 = 1\nclass 0 = 0.5\n"));
    const auto places = [&](const char* text) {
        speaker.Analyse(text);
        std::string all;
        for (const CSyllable* s = speaker.utterance.m_syllables.m_first; s; s = s->m_next)
            all += std::to_string(s->m_rhythm_place) + "-" + std::to_string(s->m_rhythm_place_from_end) + " ";
        return all;
    };
    EXPECT_EQ(places("中国人大中国"), "1-3 2-2 3-1 1-3 2-2 3-1 ");
    EXPECT_EQ(places("人大ok大人"), "1-1 1-5 0-0 0-0 0-0 0-0 ");
}

TEST(Mandarin, EndsSentences)
{
    struct Case { const char* text; const char* sentence; };
    constexpr Case kCases[] = {
        {"。。…, 你好", "你好"},     {"你好。再见", "你好"},   {"What? 好", "What?"}, {"What?好", "What?"}, {"What?x。", "What?x"},
        {"好！好", "好！"},         {"3. 5。", "3. 5"},       {"3. x", "3."},        {"Mr. Li。", "Mr. Li"}, {"好¿好", "好"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TestFrontEnd<CCNChinese>(c.text).utterance.GetSentence(), c.sentence) << c.text;

    std::string longText;
    for (int i = 0; i < 300; ++i)
        longText += "好";
    EXPECT_EQ(TestFrontEnd<CCNChinese>(longText).utterance.GetSentence().size(), 256u * 3);
    EXPECT_LE(TestFrontEnd<CCNChinese>(std::string(20'000, '!') + "x").utterance.GetSentence().size(), 8000u);
}

TEST(Mandarin, RewritesMarkupPieceByPiece)
{
    TestSpeaker speaker(LANGUAGE_zh_CN_classes, Texts("人 n -1 = \"L A2 \"\n三 m -1 = \"B A1 \"\n个 n -1 = \"D A5 \"\n满 v -1 = \"B A4 \"\n"));
    EXPECT_EQ(SoundsOf(speaker, "<speak>滿三<prosody rate=\"slow\">个</prosody> 人!</speak>"), "B A4, B A1, D A5, L A2");
    EXPECT_EQ(speaker.utterance.m_sentence_type, SENTENCE_exclamation);
    EXPECT_TRUE(speaker.utterance.m_words.m_first->m_next->m_next->m_has_prosody);
    EXPECT_FALSE(speaker.utterance.m_words.m_last->m_has_prosody);
}
