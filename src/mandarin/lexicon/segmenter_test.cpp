/*
 * Checks the lexicon's tags and the cutting of sentences against tables of cases. The cases go
 * through Gbk on the way in, and the words through Utf8 on the way out, so expectations stay
 * readable here. The second test writes each record as its text, its source behind = where that
 * differs, and its part of speech behind a slash; the third compares the words alone.
 */
#include "mandarin/lexicon/segmenter.h"

#include "mandarin/lexicon/lexicon.h"
#include "mandarin/gbk.h"

#include <gtest/gtest.h>

using namespace qlv::mandarin;

TEST(MandarinLexicon, KnowsWordsAndTheirPartsOfSpeech)
{
    struct Case { char tag; const char* words; };
    // The row with tag 0 holds texts that the lookup must not find, such as 研究所长, although 研究所 is
    // a word.
    constexpr Case kCases[] = {
        {'n', "妈妈 研究所 研究生 研究生院 板 版 维生素Ｃ 维生素Ｄ 参谋长联席会议主席"},
        {'v', "研究 整理 看 看看"},
        {'a', "矮 宽松 干净"},
        {'z', "干干净净 深深的"},
        {'d', "又 常常 深深地"},
        {'i', "不折不扣 功夫不负有心人"},
        {'l', "售后服务 卡拉ＯＫ"},
        {'t', "今晚 二○○○年"},
        {'m', "一 一百 一百二十 一阵 第１ 第１０"},
        {'q', "句 元／公斤"},
        {'u', "的"},
        {'_', "啊 们 而已"},
        {0, "研究所长 研究人员 维生素Ａ 维生素C 二零零零年 第６ Ａ １ ○ · 一百二十三 三点五 弗拉基米尔·伊里奇·列宁人"},
    };
    for (const Case& c : kCases)
        for (std::string_view rest = c.words; !rest.empty();)
        {
            const std::string word(rest.substr(0, rest.find(' ')));
            rest.remove_prefix(std::min(word.size() + 1, rest.size()));
            EXPECT_EQ(CHINESE_LookupLexicon(Gbk(word)), c.tag) << word;
        }
    EXPECT_EQ(CHINESE_LookupLexicon(""), 0);
    // One byte and three bytes end in the middle of a character, which must count as unknown.
    EXPECT_EQ(CHINESE_LookupLexicon(Gbk("看").substr(0, 1)), 0);
    EXPECT_EQ(CHINESE_LookupLexicon(Gbk("看看").substr(0, 3)), 0);
}

TEST(MandarinSegmenter, KeepsWhatStandsBetweenMarkers)
{
    struct Case { const char* why; const char* normalised; const char* marked; const char* words; };
    constexpr Case kCases[] = {
        {"characters of no word", "燚研究|", "燚研究|", "燚/ 研究/v "},
        {"numbers keep what was written", "有|一百二十三|个|", "有|１２３|个|", "有/v 一百二十三=１２３/ 个/q "},
        {"a number that is a word", "|一百|", "|１００|", "一百=１００/m "},
        {"empty runs", "||好||||的|", "||好||||的|", "好/a 的/u "},
        {"particles and affixes", "们|", "们|", "们/etc "},
        {"nothing", "", "", ""},
    };
    for (const Case& c : kCases)
    {
        // Starts with three empty records, which CHINESE_FillSent has to remove; each one left
        // would add "/ " to the text.
        MyVector<CHINESE_WordRecord> words(3);
        CHINESE_FillSent(words, Gbk(c.normalised), Gbk(c.marked));
        std::string text;
        for (const CHINESE_WordRecord& word : words)
            text += Utf8(word.text) + (word.sourceText == word.text ? "" : "=" + Utf8(word.sourceText)) + "/" + word.pos + " ";
        EXPECT_EQ(text, c.words) << c.why;
    }
}

TEST(MandarinSegmenter, PrefersWordsThatAreUsedMore)
{
    struct Case { const char* text; const char* words; };
    // In 高三百米 both 高三 and 百米 would tear 三百, so neither may appear, while 高三 stays whole before 学生.
    constexpr Case kCases[] = {
        {"银行为客户", "银行 为 客户 "}, {"成分为水", "成分 为 水 "}, {"又更名为", "又 更名 为 "}, {"研究生命的起源", "研究 生命 的 起源 "}, {"燚研究", "燚 研究 "}, {"", ""},
        {"六十分钟", "六十分钟 "}, {"二十分开会", "二十分 开会 "}, {"十分好", "十分 好 "}, {"高三百米", "高 三 百 米 "}, {"高三学生", "高三 学生 "},
        {"李明正要出门", "李明 正要 出门 "}, {"曾昭抡是曾国藩的曾孙", "曾昭抡 是 曾国藩 的 曾孙 "},   // names of no list
        {"埃尔南德斯出生", "埃尔南德斯 出生 "}, {"马丁因伤", "马丁 因 伤 "},
    };
    for (const Case& c : kCases)
    {
        MyVector<CHINESE_WordRecord> words;
        // Without markers the whole text is one run, so the same text can serve as both arguments.
        CHINESE_FillSent(words, Gbk(c.text), Gbk(c.text));
        std::string text;
        for (const CHINESE_WordRecord& word : words)
            text += Utf8(word.text) + " ";
        EXPECT_EQ(text, c.words);
    }
}
