#include "lang/eastasian/chinese_dashes.h"

#include "datakit/lexicon.h"
#include "langkit/lexicon.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(ChineseDashes, PauseBetweenClauses)
{
    frontend::CLexicon tables;
    ASSERT_TRUE(tables.Load(datakit::WriteLexicon(langkit::CompileLexicon(langkit::ReadSource(
        "[beginnings 3]\n他 因为\n[ends 4]\n吗\n[names 5]\n学 斯\n")).tables)));
    struct Case { const char* why; const char* text; const char* result; };
    constexpr Case kCases[] = {
        {"a clause begins", "并无兴趣-他们，没有来–因为病了", "并无兴趣，他们，没有来，因为病了"},
        {"a short name", "张三-他", "张三-他"},
        {"a clause ends", "是吗-好", "是吗，好"},
        {"said again", "这个-这个人", "这个，这个人"},
        {"somebody hesitates", "我-刚才说了", "我，刚才说了"},
        {"both are long", "昨天下午就到了-今天早上又走了", "昨天下午就到了，今天早上又走了"},
        {"a long name before it", "北京师范大学-香港浸会大学，勒布朗-詹姆斯", "北京师范大学-香港浸会大学，勒布朗-詹姆斯"},
        {"a title", "故事片-《祝福》", "故事片，《祝福》"},
        {"no characters", "-他，10-20，a-他，周一-", "-他，10-20，a-他，周一-"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(eastasian::PauseAtDashes(c.text, tables), c.result) << c.why;
}
