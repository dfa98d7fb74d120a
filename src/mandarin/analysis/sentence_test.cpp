#include "mandarin/analysis/sentence.h"

#include "datakit/mandarin/crf.h"
#include "mandarin/analysis/labels.h"
#include "mandarin/analysis/phrase_breaks.h"
#include "mandarin/analysis/pinyin.h"
#include "mandarin/analysis/syllables.h"
#include "mandarin/gbk.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

using namespace qlv;
using namespace qlv::mandarin;

namespace {

std::string PhonesOf(const char* sentence)
{
    CHINESE_Context context;
    CHINESE_InfoLab table;
    CHINESE_ProcessLingAnal(context, Gbk(sentence), table);
    std::string text;
    for (const CHINESE_PhoneRecord& record : table)
        text += (text.empty() ? "" : " ") + record.phone;
    return text;
}

}

TEST(MandarinSyllables, ChoosesReadingsByWordAndPartOfSpeech)
{
    struct Case { const char* character; const char* pos; const char* syllable; };
    constexpr Case kCases[] = {
        {"长", "a", "aab2"}, {"长", "v", "uab3"}, {"长", "etc", "aab2"}, {"长", "", "aab2"}, {"长", "etcx", "aab2"},
        {"行", "n", "hab2"}, {"行", "v", "xig2"}, {"行", "nx", "xig2"},
        {"重", "b", "aob2"}, {"重", "a", "uob4"},
        {"了", "u", "lee5"}, {"了", "a", "lib3"}, {"着", "v", "uee5"}, {"着", "l", "uao2"}, {"着", "", "uuo2"},
        {"还", "d", "hai2"}, {"还", "", "huc2"}, {"为", "p", "ui4"}, {"为", "v", "ui2"}, {"乐", "n", "ve4"}, {"乐", "a", "lee4"},
        {"地", "u", "dee5"}, {"地", "n", "dii4"}, {"一", "d", "ii2"}, {"一", "l", "ii4"}, {"一", "m", "ii1"}, {"啊", "etc", "aa5"}, {"啊", "v", "aa1"},
        {"齉", "n", "nab4"}, {"堃", "n", "kun1"}, {"，", "etc", ""}, {"好好", "a", ""}, {"", "a", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(CHINESE__Predictg2p(Gbk(c.character), c.pos), c.syllable) << c.character << " " << c.pos;
    EXPECT_EQ(Gbk("磡|"), "\xB4\x7C\xFF") << "its second byte is no marker";

    struct Number { std::uint16_t number; const char* text; };
    for (const Number& n : {Number{1, "aa1"}, {6, "aaa1"}, {1162, "r1"}, {1166, "r5"}, {1619, "zuu3"}, {1620, "nab4"}})
        EXPECT_STREQ(CHINESE_GetPszPhoneme(n.number), n.text);
    EXPECT_EQ(CHINESE_GetPszPhoneme(0), nullptr);
    EXPECT_EQ(CHINESE_GetPszPhoneme(1621), nullptr);
}

TEST(MandarinSentence, BecomesPhones)
{
    struct Case { const char* sentence; const char* phones; };
    constexpr Case kCases[] = {
        {"谢谢", "pau3 x ie4 x ie5 pau3"},
        {"你好！", "pau3 n ii3 h ao3 pau3"},
        {"2021年", "pau3 er4 l ig2 er4 ii1 n ic2 pau3"},
        {"陈玥邨", "pau3 a en2 ve4 c un1 pau3"},
        {"国旗", "pau3 g uo2 q ii2 pau3"},
        {"长度", "pau3 a ab2 d uu4 pau3"},
        {"你好，世界。", "pau3 n ii3 h ao3 pau2 o ih4 j ie4 pau3"},
        {"他（我）走——来", "pau3 t aa1 pau2 uo3 pau2 z ou3 pau2 l ai2 pau3"},
        {"他就得走，长得高，还了钱", "pau3 t aa1 j iu4 d ei3 z ou3 pau2 u ab3 d ee5 g ao1 pau2 h uc2 l ee5 q ic2 pau3"},
        {"我是，真的", "pau3 uo3 o ih4 pau2 u en1 d ee5 pau3"},
        {"3个", "pau3 s an1 g ee4 pau3"},
        {"他只有三只猫", "pau3 t aa1 u ih3 iu3 s an1 u ih1 m ao1 pau3"},
        {"他应走", "pau3 t aa1 ig1 z ou3 pau3"},
        {"十一个，他为我写", "pau3 o ih2 ii1 g ee5 pau2 t aa1 ui4 uo3 x ie3 pau3"},
        {"旁边儿", "pau3 p ab2 b ic1 er5 pau3"},
        {"把水倒了出来", "pau3 b aa3 o ui3 d ao4 l ee5 a uu1 l ai2 pau3"},  // as the second word behind tells
        {"没找着书，找着书", "pau3 m ei2 u ao3 u ao2 o uu1 pau2 u ao3 u ee5 o uu1 pau3"},  // as the second word before tells
        {"升级为骑手", "pau3 o eb1 j ii2 ui2 q ii2 o ou3 pau3"},  // rules settle 为 before what stands further away does
        {"为人民服务", "pau3 ui4 r en2 m in2 f uu2 uu4 pau3"},  // no word stands before: no rule that asks for one fits
        {"倒Ｔ形", "pau3 d ao4 t ii1 x ig2 pau3"},  // letters are neighbours
        {"肉得切，车开得稳", "pau3 r ou4 d ei3 q ie1 pau2 a ee1 k ai1 d ee5 un3 pau3"},
        {"乾隆", "pau3 q ic2 l ob2 pau3"},
        {"一楼，一年，一次，不去", "pau3 ii1 l ou2 pau2 ii4 n ic2 pau2 ii2 c iz4 pau2 b uu2 q vv4 pau3"},
        {"。，", ""},
        {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PhonesOf(c.sentence), c.phones) << c.sentence;
}

TEST(MandarinSentence, BecomesPinyin)
{
    struct Case { const char* sentence; const char* last; const char* pinyin; };
    constexpr Case kCases[] = {
        {"你好。", "。", "nǐhǎo。"},
        {"你好", "好", "nǐhǎo\r\n"},
        {"你好，世界！", "！", "nǐhǎo, shìjiè！"},
        {"去", "", "qù\r\n"},       // u behind q
        {"局", "", "jǘ\r\n"},       // but not behind j
        {"女", "", "nǚ\r\n"},
        {"雨", "", "yǔ\r\n"},
        {"学月略", "", "xué yuè lüè\r\n"},
        {"军云圈元", "", "jūn yún quān yuán\r\n"},
        {"也外瓦翁", "", "yě wài wǎ wēng\r\n"},
        {"六回走国", "", "liù huí zǒu guó\r\n"},
        {"知吃是日字", "", "zhī chī shì rì zì\r\n"},
        {"闷热恶心", "", "mēnrè ěxīn\r\n"},  // syllables behind the numbered ones
    };
    for (const Case& c : kCases)
    {
        CHINESE_Context context;
        CHINESE_InfoLab table;
        CHINESE_ProcessLingAnal(context, Gbk(c.sentence), table);
        EXPECT_EQ(GetPhoneticString(context.words, c.last), c.pinyin) << c.sentence;
    }

    MyVector<CHINESE_WordRecord> words(1);
    words[0].phones = "pau3 h ua1 r5 EAA EB pau3 ";
    EXPECT_EQ(GetPhoneticString(words, ""), "huā--- EAA  EB \r\n");
}

TEST(MandarinLabels, TellNeighboursAndPositions)
{
    CHINESE_Context context;
    CHINESE_InfoLab table;
    const auto labels = [&](const char* sentence) {
        EXPECT_EQ(CHINESE_ProcessLingAnal(context, Gbk(sentence), table), 0);
        std::vector<std::string> texts;
        for (std::size_t i = 0; i < table.size(); ++i)
            texts.push_back(WriteLabel(table, i, true));
        return texts;
    };
    EXPECT_EQ(labels("你好。"), (std::vector<std::string>{
        "x^x-sp+n=ii/x_x/S:x@x_x/U:x=x_x/T:x",
        "x^sp-n+ii=h/x_0/S:1@2_2/U:1=1_1/T:1",
        "sp^n-ii+h=ao/3_0/S:1@2_2/U:1=1_1/T:1",
        "n^ii-h+ao=sp/x_0/S:2@1_2/U:1=1_1/T:1",
        "ii^h-ao+sp=x/3_0/S:2@1_2/U:1=1_1/T:1",
        "h^ao-sp+x=x/x_x/S:x@x_x/U:x=x_x/T:x",
    }));

    // Three words in two phrases; before the pause in the middle stands its other name.
    const std::vector<std::string> phrases = labels("我们看，你");
    EXPECT_EQ(phrases[1], "x^sp-uo+m=en/3_0/S:1@2_2/U:1=2_2/T:0");
    EXPECT_EQ(phrases[5], "en^k-an+t=n/4_0/S:1@1_1/U:2=1_2/T:0");
    EXPECT_EQ(phrases[4], "m^en-k+an=p/x_0/S:1@1_1/U:2=1_2/T:0");
    EXPECT_EQ(phrases[6], "k^an-sp+n=ii/x_x/S:x@x_x/U:x=x_x/T:x");
    EXPECT_EQ(phrases[7], "an^sp-n+ii=sp/x_0/S:1@1_1/U:1=1_1/T:1");

    std::string many;
    for (int i = 0; i < 25; ++i)
        many += "我";
    EXPECT_EQ(labels(many.c_str()).at(1), "x^sp-uo+uo=uo/2_0/S:1@1_1/U:1=25_18/T:0") << "a third tone rises before another";

    context.as_spoken = true;
    EXPECT_EQ(labels("你好。")[2], "sp^n-ii+h=ao/2_0/S:1@2_2/U:1=1_1/T:1") << "inside words, if asked to";
    context.as_spoken = false;

    // Names without a tone, and names that stay whole.
    table = {{.phone = "h"}, {.phone = "r5", .tone = '5'}, {.phone = "ENG"}, {.phone = "pau3"}};
    EXPECT_EQ(WriteLabel(table, 1, true).substr(0, 18), "x^h-rr+ENG=sp/x_0/");
    EXPECT_EQ(WriteLabel(table, 1, false).substr(0, 18), "x^h-r5+ENG=sp/5_0/");
    EXPECT_EQ(WriteLabel(table, 2, true), "h^rr-ENG+sp=x/x_x/S:0@0_0/U:0=0_0/T:0");
}

TEST(MandarinPhraseBreaks, FollowPunctuationWordsAndTheModel)
{
    CRF_Model pauses;  // after every noun
    ASSERT_EQ(LoadCRF(pauses, datakit::WriteCrf({"1", "3", "O"}, {{"cn", {{"3", 1}}}, {"x", {}}})), 0);
    struct Case { const char* why; const CRF_Model* model; const char* words; const char* levels; bool joins_short = false; };
    const Case cases[] = {
        {"a comma", nullptr, "我/r ，/etc 你/r", "331"},
        {"a comma behind another mark", nullptr, "我/r 」，/etc 你/r", "331"},
        {"no model", nullptr, "人/n 去/v", "11"},
        {"a noun", &pauses, "人/n 去/v", "31"},
        {"a particle follows", &pauses, "人/n 吗/etc", "11"},
        {"a conjunction follows", nullptr, "去/v 但是/c 来/v", "311"},
        {"two of them", nullptr, "去/v 但是/c 如果/c 来/v", "3111"},
        {"and", nullptr, "水/n 与/c 火/n", "311"},
        {"short phrases are joined", nullptr, "水/n 与/c 火/n ，/etc 来/v", "11331", true},
        {"the same word as an adverb", nullptr, "去/v 但是/d 来/v", "111"},
        {"not that but this", nullptr, "不是/v 你/r 就是/d", "131"},
        {"been there", nullptr, "去过/v 这么/r", "31"},
        {"somebody has been there", nullptr, "我/r 去过/v 这么/r", "111"},
        {"the last word", &pauses, "去/v 人/n", "13"},
    };
    for (const Case& c : cases)
    {
        MyVector<CHINESE_WordRecord> words;
        for (std::string_view rest = c.words; !rest.empty();)
        {
            const std::string_view word = rest.substr(0, rest.find(' '));
            rest.remove_prefix(std::min(word.size() + 1, rest.size()));
            const std::string text = Gbk(word.substr(0, word.find('/')));
            words.push_back({.sourceText = text, .text = text, .phones = IsSymbol(CodeAt(text, 0)) ? "" : "aa1 ",
                             .pos = std::string(word.substr(word.find('/') + 1))});
        }
        CHINESE_PredictPhraseBreak(c.model ? *c.model : CRF_Model(), words);
        if (c.joins_short)
            JoinShortPhrases(words);
        std::string levels;
        for (const CHINESE_WordRecord& word : words)
            levels += std::to_string(word.breakLevel);
        EXPECT_EQ(levels, c.levels) << c.why;
    }

    struct Tag { const char* word; const char* pos; };
    for (const Tag& t : {Tag{"的", "u"}, {"，", "etc"}, {"研究生", "n"}, {"Ａ", "nx"}, {"", "n"}, {"燚", "n"}})
        EXPECT_EQ(CHINESE__PredictPosTag(Gbk(t.word)), t.pos) << t.word;
}

TEST(MandarinSentence, TakesAnyBytes)
{
    std::mt19937 random(1);
    CHINESE_Context context;
    CHINESE_InfoLab table;
    for (int round = 0; round < 5000; ++round)
    {
        std::string sentence;
        for (auto count = random() % 40; count > 0; --count)
            sentence += static_cast<char>(random() % 3 == 0 ? 1 + random() % 255 : 0xB0 + random() % 0x40);
        if (CHINESE_ProcessLingAnal(context, sentence, table) != 0)
            continue;
        for (std::size_t i = 0; i < table.size(); ++i)
            ASSERT_EQ(std::ranges::count(WriteLabel(table, i, true), '/'), 4);
        ASSERT_TRUE(GetPhoneticString(context.words, "").ends_with("\r\n"));
    }
}
