#include "lang/eastasian/chinese_gaps.h"

#include "lang/eastasian/test_chinese.h"
#include "util/characters.h"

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
        {"a number that ends a phrase", "月租12,000 含水不含電，月薪4000 包吃住，蛋餅45 奶茶30，二手 Switch 9成新 5500 可面交", "月租12,000，含水不含電，月薪4000，包吃住，蛋餅45，奶茶30，二手 Switch，9成新，5500，可面交"},
        {"... but not what it counts, or a name", "共3 棟大樓，第3 屆，iPhone15 手機殼，2024 台北馬拉松", "共3 棟大樓，第3 屆，iPhone15 手機殼，2024 台北馬拉松"},
        {"times", "09:00~18:00 三重、蘆洲停水，南08:00开 上海12:29到 06车", "09:00~18:00，三重、蘆洲停水，南08:00开，上海12:29到，06车"},
        {"... but not what belongs to them", "18:00 開始，13:00到 15:00，18:00 下班，9:30 AM開會", "18:00 開始，13:00到 15:00，18:00 下班，9:30 AM開會"},
        {"days", "李主任 1月20日上午，約在 3/15", "李主任，1月20日上午，約在 3/15"},
        {"entries of a list", "1.听写 2.造句，1)开门 2)关灯，苹果 2.5元", "1.听写，2.造句，1)开门，2)关灯，苹果 2.5元"},
        {"labels", "週四下午2點 地點：內湖路", "週四下午2點，地點：內湖路"},
        {"what is done", "班機延誤 改19:40起飛，1月5日 到8日", "班機延誤，改19:40起飛，1月5日 到8日"},
        {"prices", "連兩個手掣 $2,300 旺角站交收", "連兩個手掣，$2,300，旺角站交收"},
        {"amounts and prices in a row", "面粉500g 盐3g 鸡蛋一个，每小時30元 當日最高150元，時租$28 日租$180，草莓3斤装 59元", "面粉500g，盐3g，鸡蛋一个，每小時30元，當日最高150元，時租$28，日租$180，草莓3斤装，59元"},
        {"... but not what is paid or added", "加入200g 面粉，50元 優惠券，$50 以上，1月5日 下午3點，5人 到8人", "加入200g 面粉，50元 優惠券，$50 以上，1月5日 下午3點，5人 到8人"},
        {"... but not with their verbs", "我今日花了 $300 買嘢，牛肉麵 $180", "我今日花了 $300 買嘢，牛肉麵 $180"},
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
        EXPECT_EQ(PauseAtGaps(util::SimplifiedText(c.text), ChineseTables()), util::SimplifiedText(c.result)) << c.why;
}

TEST(ChineseGaps, NeedNoTables)
{
    EXPECT_EQ(PauseAtGaps("【京东】早安 今天也要加油~生日快乐🎂 记得许愿", {}), "【京东】，早安 今天也要加油~生日快乐，记得许愿");
}
