#include "korean/text/ktagger/segmentation.h"

#include "korean/text/codes/hangul_codes.h"

#include <gtest/gtest.h>

using namespace qlv::korean;

namespace {

// "10/NN km/SU", a Hangul run without a tag.
std::string WordsOf(std::string_view text)
{
    const std::unique_ptr<KomaInstance> koma = Koma_Create();
    SplitHangulSymbol(*koma, ks2tg(Ks(text)));
    std::string words;
    for (const WordEntry& word : koma->words)
    {
        words += (words.empty() ? "" : " ") + tg2ks(word.text);
        if (word.kind != tag::NounGuess)
            words += std::string("/") + TagName[word.kind];
    }
    return words;
}

}

TEST(Segmentation, CutsAnEojeolIntoWords)
{
    struct Case { const char* text; const char* words; };
    constexpr Case kCases[] = {
        {"학교에", "학교에"},
        {"학교,", "학교 ,/SP"},
        {"\"가나\"?", "\"/SR 가나 \"/SR ?/SF"},
        {"“가나”。", "“/SL 가나 ”/SR 。/SF"},
        {"A급", "A/F 급"},
        {"ㅋㅋ하하", "ㅋ/SY ㅋ/SY 하하"},
        {"漢字와かなＡＢ１２Ⅳ★", "漢字/F 와 かな/F ＡＢ/F １２/NN Ⅳ/F ★/SY"},
        {"3kg", "3/NN kg/SU"},
        {"3k", "3/NN k/F"},
        {"5m", "5/NN m/SU"},
        {"am", "am/F"},
        {"m", "m/F"},
        {"10여m", "10/NN 여 m/SU"},
        {"30℃", "30/NN ℃/SU"},
        {"$5~6%", "$/SC 5/NN ~/SD 6/NN %/SU"},
        {"1,234,567", "1,234,567/NN"},
        {"1234,567", "1234/NN ,/SP 567/NN"},
        {"1,23", "1/NN ,/SP 23/NN"},
        {"1,2345", "1/NN ,/SP 2345/NN"},
        {"1,234.5", "1,234.5/NN"},
        {"3.14", "3.14/NN"},
        {"1.2.3", "1/NN ./SY 2/NN ./SY 3/NN"},
        {"3.", "3/NN ./SF"},
        {"3만5천원", "3/NN 만/NN 5/NN 천/NN 원"},
        {"1.5조억", "1.5/NN 조/NN 억/NN"},
        {"만원", "만원"},
        {"3조각을", "3/NN 조각을"},
        {"12345678901234567890", "1234567890123456/NN 7890/NN"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(WordsOf(c.text), Ks(c.words)) << c.text;
}

TEST(Segmentation, LosesNothingOfALongText)
{
    std::string mixed, run;
    for (int i = 0; i < 100; ++i)
        mixed += Ks("1가"), run += Ks("나");
    for (const std::string& text : {mixed, run})
    {
        const std::unique_ptr<KomaInstance> koma = Koma_Create();
        EXPECT_TRUE(SplitHangulSymbol(*koma, ks2tg(text)));
        std::string joined;
        for (const WordEntry& word : koma->words)
            joined += tg2ks(word.text);
        EXPECT_EQ(joined, text);
    }
    EXPECT_FALSE(SplitHangulSymbol(*Koma_Create(), ""));
}
