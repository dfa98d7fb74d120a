#include "lang/eastasian/chinese_gaps.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(ChineseGaps, PartPhrases)
{
    struct Case { const char* why; const char* text; const char* result; };
    constexpr Case kCases[] = {
        {"a blank", "早安 今天也要加油", "早安，今天也要加油"},
        {"a wide one", "在吗　有事找你", "在吗，有事找你"},
        {"short words are one phrase", "张三 先生，营业 时间，通 知", "张三 先生，营业 时间，通 知"},
        {"... unless people say one alone", "好的 谢谢，收到 马上", "好的，谢谢，收到，马上"},
        {"so are titles", "王小明 先生", "王小明 先生"},
        {"figures and Latin words have blanks around them", "用了 100 元买 iPhone 手机", "用了 100 元买 iPhone 手机"},
        {"what figures name doesn't go on", "6车8E 北京，0912-345-678 陳先生", "6车8E，北京，0912-345-678，陳先生"},
        {"... before another figure", "高铁0633次 6车 15号 自由座，5月 3日", "高铁0633次，6车，15号，自由座，5月 3日"},
        {"... but 3D does", "支持3D 打印", "支持3D 打印"},
        {"two numbers", "iPhone 15 128G，1 234 567", "iPhone 15，128G，1 234 567"},
        {"an emoji", "生日快乐🎂 记得许愿，早☀️25度", "生日快乐，记得许愿，早，25度"},
        {"... but not beside a mark", "好吃😋！真的🤔", "好吃😋！真的🤔"},
        {"a last word drawn out", "谢谢~路上小心，周一～周五", "谢谢，路上小心，周一～周五"},
        {"the sender of a message", "【京东】您的订单", "【京东】，您的订单"},
        {"... with a Latin name", "【momo購物】您的", "【momo購物】，您的"},
        {"... in other brackets", "[美团]您的外卖", "[美团]，您的外卖"},
        {"other brackets", "在【京东】买，[b]粗", "在【京东】买，[b]粗"},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(PauseAtGaps(c.text), c.result) << c.why;
}
