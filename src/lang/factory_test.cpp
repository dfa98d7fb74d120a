#include "lang/factory.h"

#include <gtest/gtest.h>

using namespace qlv;

TEST(Factory, KnowsTheLocales)
{
    struct Case { _eTypeLanguage id; std::uint32_t result, lexerMode; };
    constexpr Case kCases[] = {
        {LANGUAGE_en_US, 0, 1},
        {LANGUAGE_ko_KR, 0, 0x40000001},
        {LANGUAGE_el_GR, 0, 0x80000001},
        {LANGUAGE_ro_RO, 0, 0},
        {LANGUAGE_zh_CN_classes, 0, 1},
        {LANGUAGE_zh_CN, frontend::kLanguageUnknown, 0},
        {LANGUAGE_none, frontend::kLanguageUnknown, 0},
    };
    frontend::Context context;
    for (const Case& c : kCases)
    {
        std::unique_ptr<frontend::ILanguageDependent> object;
        EXPECT_EQ(lang::Create(object, context, c.id), c.result) << c.id;
        EXPECT_EQ(object != nullptr, c.result == 0) << c.id;
        EXPECT_EQ(object ? object->GetLexerMode() : 0, c.lexerMode) << c.id;
    }
}
