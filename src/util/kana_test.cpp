#include "util/kana.h"

#include <gtest/gtest.h>

using namespace qlv::util;

TEST(Kana, ComposesMarks)
{
    EXPECT_EQ(ComposeKana("は\u309Aん か\u3099 ウ\u3099 ヰ\u3099 ほ\u3099"), "ぱん が ヴ ヸ ぼ");
    EXPECT_EQ(ComposeKana("ゝ\u3099 あ\u3099 か\u309A \u3099 が\u3099"), "ゝ\u3099 あ\u3099 か\u309A \u3099 が\u3099") << "no such letters";
    EXPECT_EQ(ComposeKana("\xE3\x81"), "\xE3\x81") << "half a letter";
}

TEST(Kana, BecomesKatakana)
{
    EXPECT_EQ(HiraganaToKatakana("さくらゔゖー日本A"), "サクラヴヶー日本A");
    EXPECT_TRUE(IsAllKana("さくらサクラー"));
    EXPECT_FALSE(IsAllKana("お茶"));
}

TEST(Kana, RepeatsWhatMarksStandFor)
{
    constexpr struct { const char *text, *repeated; } kCases[] = {
        {"かゝ", "かか"}, {"かゞ", "かが"}, {"いすゞ", "いすず"}, {"人々", "人人"}, {"バナヽ", "バナナ"},
        {"ことゝゝ", "ことこと"}, {"かゝゝ", "かかか"}, {"いうゝゝゝ", "いういうう"}, {"ゝか", "か"},
        {"かきゞゞゝゝ", "かきがぎがぎ"}, {"かきくゞゞゞゝゝゝ", "かきくがぎぐかきく"}, {"かゞゝ", "かがが"}, {"かきゞゞゞゝゝ", "かきがぎぎがぎ"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(RepeatMarked(c.text), c.repeated) << c.text;
}
