#include "lang/eastasian/chinese_sentence.h"

#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(ChineseSentence, SignsBecomePausesOrNothing)
{
    constexpr const char* kCases[][2] = {
        {"在《日报》上，《日报》说，后缀-an，/-an/，T-an", "在 日报 上，《日报》说，后缀an，/an/，T-an"},
        {"这个-这个人，周一 - 周五，来了--好", "这个，这个人，周一到周五，来了，好"},
        {"Li－Fi，f(x)－x", "Li-Fi，f(x)−x"},
        {"《呐喊》《彷徨》", "《呐喊》、《彷徨》"},
    };
    for (const auto& [text, result] : kCases)
        EXPECT_EQ(PrepareSentence(text, ChineseTables()), result);
}
