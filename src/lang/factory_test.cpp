/*
 * Asks the factory for a few languages, known and unknown, and checks the code, whether an object
 * came out, and its lexer mode.
 */
#include "lang/factory.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;

TEST(Factory, KnowsTheLocales)
{
    struct Case { _eTypeLanguage id; std::uint32_t result, lexerMode; };
    constexpr Case kCases[] = {
        {LANGUAGE_en_US, 0, LEXER_plain},
        {LANGUAGE_ko_KR, 0, 0x40000001},
        {LANGUAGE_el_GR, 0, 0x80000001},
        {LANGUAGE_ro_RO, 0, LEXER_all},
        {LANGUAGE_vi_VN, 0, 18},
        {LANGUAGE_zh_CN_classes, 0, LEXER_plain},
        {LANGUAGE_zh_CN, kLanguageUnknown, 0},
        {LANGUAGE_none, kLanguageUnknown, 0},
    };
    Context context;
    for (const Case& c : kCases)
    {
        std::unique_ptr<ILanguageDependent> object;
        EXPECT_EQ(lang::Create(object, context, c.id), c.result) << c.id;
        EXPECT_EQ(object != nullptr, c.result == 0) << c.id;
        // Without an object the mode counts as 0, which is why the rows for unknown languages end
        // in 0.
        EXPECT_EQ(object ? object->GetLexerMode() : 0, c.lexerMode) << c.id;
    }
}
