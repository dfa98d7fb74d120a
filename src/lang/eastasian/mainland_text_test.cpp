#include "lang/eastasian/mainland_text.h"

#include "lang/eastasian/test_chinese.h"

#include <gtest/gtest.h>

using namespace qlv::eastasian;

TEST(MainlandText, IsSimplified)
{
    EXPECT_EQ(MainlandText("圍著他，著名的著作，祇有甚麼", ChineseTables()), "围着他，著名的著作，只有什么");
    EXPECT_EQ(MainlandText("鲁迅著，他看著我，随著2016年，帖子上写著", ChineseTables()), "鲁迅著，他看着我，随着2016年，帖子上写着");
    EXPECT_EQ(MainlandText("瞭解……沈重，神祗，一目瞭然，瞭望", ChineseTables()), "了解，沉重，神祇，一目了然，瞭望");
    EXPECT_EQ(MainlandText("乾隆穿著乾淨的衣服", ChineseTables()), "乾隆穿着干净的衣服");
}
