#include "lang/eastasian/chinese_rules.h"

#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(ChineseRules, ReplaceBracketsAndSpellAddresses)
{
    struct Case { const char* text; const char* result; };
    constexpr Case kCases[] = {
        {"好[微笑]", "好,微笑]"},
        {"好[微笑]，再见了", "好[微笑]，再见了"},
        {"看《论语》（全）", "看,论语,,全,"},
        {"www.qlv.de", "w w w 点 q l v 点 d e "},
        {"去a-b.com/x?好", "去a 杠 b 点 c o m / x 问号 好"},
        {"没有数字。", "没有数字。"},
        {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(RewriteChinese(c.text, ChineseTables()), c.result);
}
