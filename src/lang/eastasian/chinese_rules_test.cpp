#include "lang/eastasian/chinese_rules.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(ChineseNumber, IsReadByPlaces)
{
    struct Case { int number; const char* plain; const char* counted; };
    constexpr Case kCases[] = {
        {0, "零", "零"}, {2, "二", "两"}, {10, "十", "十"}, {12, "十二", "十二"}, {20, "二十", "二十"}, {22, "二十二", "二十二"},
        {105, "一百零五", "一百零五"}, {110, "一百一十", "一百一十"}, {200, "二百", "两百"}, {1005, "一千零五", "一千零五"},
        {1011, "一千零一十一", "一千零一十一"}, {1050, "一千零五十", "一千零五十"}, {2002, "二千零二", "两千零二"}, {9999, "九千九百九十九", "九千九百九十九"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(ChineseNumber(c.number, false), c.plain);
        EXPECT_EQ(ChineseNumber(c.number, true), c.counted);
    }
}

TEST(ChineseRules, KnowNumbersByWhatStandsAround)
{
    struct Case { const char* text; const char* result; };
    constexpr Case kCases[] = {
        {"活动3.15-4.20，满200-30", "活动三月十五日至四月二十日，满两百减三十"},
        {"13.15-4.20", "13.15-4.20"},  // no month; what was rejected isn't searched from inside
        {"3.5-6日", "三月五日至六日"},
        {"3.15-4.20日", "三月十五日至四月二十日"},
        {"2-3个", "两至三个"},
        {"1-2-3个", "1-2-3个"},
        {"1.5-2倍，1.5-2.5米", "1.5-2倍，1.5-2.5米"},
        {"010-12345678", "010-12345678"},
        {"10:00-12:30", "10:00至12:30"},
        {"9:30 ~ 11:00", "9:30至11:00"},
        {"3.15前", "三月十五日前"},
        {"3.15", "3.15"},
        {"3.05前", "3.05前"},
        {"送2", "送2"},
        {"送3", "送三"},
        {"返10:30", "返10:30"},
        {"送2002", "送两千零二"},
        {"送4294967299", "送4294967299"},
        {"满0000000012345", "满0000000012345"},
        {"发送3", "发送3"},
        {"减5%", "减5%"},
        {"100MB流量", "100兆流量"},
        {"流量有1.5M", "流量有1.5兆"},
        {"100MBps流量", "100MBps流量"},
        {"100MB", "100MB"},
        {"5/次", "五每次"},
        {"2/个", "两每个"},
        {"好[微笑]", "好,微笑]"},
        {"好[微笑]，再见了", "好[微笑]，再见了"},
        {"看《论语》（全）", "看,论语,,全,"},
        {"12 个", "12个"},
        {"12 abc", "12 abc"},
        {"用了 两 小时", "用了 两小时"},
        {"www.qlv.de", "w w w 点 q l v 点 d e "},
        {"去a-b.com/x?好", "去a 杠 b 点 c o m / x 问号 好"},
        {"20年", "二十年"},
        {"2年", "2年"},
        {"2019年", "2019年"},
        {"12年3月", "12年3月"},
        {"没有数字。", "没有数字。"},
        {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(RewriteChinese(c.text), c.result);
}
