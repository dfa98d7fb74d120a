#include "mandarin/analysis/number_context.h"

#include "datakit/patterns.h"
#include "langkit/patterns.h"

#include <gtest/gtest.h>

#include <string_view>

using namespace qlv;

// What data/chinese says for numbers is tested there.
TEST(MandarinNumberContext, LeavesPatternsToTheLanguageData)
{
    frontend::CLanguageData data;
    const auto settle = [&](std::string_view text) {
        frontend::CUtterance utterance;
        utterance.SetUtterance(text.data(), text.size());
        utterance.SetSentence(0, text.size());
        return mandarin::SettleNumbers(utterance, data);
    };
    EXPECT_EQ(settle("有 2 个，好。"), "有2个,好。") << "without any";

    const datakit::Bytes patterns = datakit::WritePatterns(langkit::CompilePatterns(langkit::ReadSource(
        "[tokens]\n\"2\" before \"个\" = HANJA 两\nNUMBER = HANJA 数\n@ = LATIN at\n\"#\" =\n"), {}));
    ASSERT_EQ(data.m_patterns.Load(patterns), 0u);
    struct Case { const char* why; const char* text; const char* settled; };
    constexpr Case kCases[] = {
        {"what stands around counts", "有2个，5", "有两个,数"},
        {"traditional characters", "有2個", "有两个"},
        {"digits between tags are read later", "2[DG_#]110[/DG_#]2，[Ph_#]5", "数[DG_#]110[/DG_#]数,[Ph_#]5"},
        {"full-width tags", "［ＤＧ＿＃］１１０［／ＤＧ＿＃］2", "[DG_#]110[/DG_#]数"},
        {"words stay apart", "a@b", "a at b"},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(settle(c.text), c.settled) << c.why;
}
