#include "frontend/words/inflection.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv::frontend;

namespace {

constexpr const char* kLines =
    "[classes]\nA = a e\nI = ı i\nV = a e ı i\nS = d l m n r s t\n[vowels]\na = á â ā\ne = é\nı = ý\ni = í\n[before vowels]\np = b\n"
    "[behind verbs]\n(S)'In\n'mA = negation\nmA = nouns\ndI\nIn = verbs\ny?An = nouns\n_\n[behind negation]\ndI\nyAn = nouns\n"
    "[behind nouns]\n_\nI dA lAr = nouns\n_ = copula\n[behind copula]\n(S)'lA = copula\n(V)'ylA\n'dIr\n[behind others]\n_ = copula\n_\n"
    "[verbs]\ngel\nal\nbaşla\n[names]\nadam = ádam\n[nouns]\nmása kitâp adam\nvals = váls\nelma = élma\n";

}

TEST(Inflection, FindsTheStressByStemAndEndings)
{
    CInflection written, inflection;
    ASSERT_EQ(written.Load(kLines), 0u);
    const std::string sorted = written.WithSortedStems(kLines);
    ASSERT_EQ(inflection.Load(sorted), 0u);
    struct Case { const char* why; const char* word; const char* respelled; };
    constexpr Case kCases[] = {
        {"no ending moves it", "geldi", "geldi"},
        {"before an ending", "gelmedi", "gélmedi"},
        {"other endings follow", "gelmeyenler", "gélmeyenler"},
        {"the same letters as another ending", "gelmede", "gelmede"},
        {"the first way counts", "alın", "álın"},
        {"it ends otherwise", "alındı", "alındı"},
        {"a longer stem counts more", "başla", "başla"},
        {"the first of two", "adamladır", "adámladır"},
        {"a stem that keeps its stress", "masadadır", "másadadır"},
        {"a long vowel, and another last letter", "kitabıdır", "kitâbýdır"},
        {"an ending needs a letter before it", "kitapyla", "kitapyla"},
        {"a stem that nobody listed", "tirendir", "tiréndir"},
        {"an apostrophe tells where endings begin", "elma'dır", "élmadır"},
        {"a stem with endings before it", "masada'dır", "másadadır"},
        {"one that nobody listed", "iz'dır", "ízdır"},
        {"nothing", "", ""},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(inflection.Respell(c.word), c.respelled) << c.why;
        EXPECT_EQ(written.Respell(c.word), c.respelled) << c.why;
    }

    EXPECT_EQ(inflection.Respell("adam'da", true), "ádamda") << "a name";
    EXPECT_EQ(inflection.Respell("adamda", true), "adamda") << "names have an apostrophe before their endings";

    EXPECT_TRUE(inflection.Knows("masada"));
    EXPECT_FALSE(inflection.Knows("tirende")) << "nobody listed it";

    std::string endless;
    for (int i = 0; i < 5000; ++i)
        endless += "la";
    EXPECT_EQ(inflection.Respell(endless), endless);
}

TEST(Inflection, TellsWhichLineMakesNoSense)
{
    CInflection inflection;
    EXPECT_EQ(inflection.Load("[classes]\nAB = a\n"), 2u);
    EXPECT_EQ(inflection.Load("[vowels]\na = á â\n"), 2u);
    EXPECT_EQ(inflection.Load("[behind nouns]\nlA\n(C'lA\n"), 3u);
    EXPECT_FALSE(inflection.IsLoaded());

    // Stems in order are only read when a word may have them.
    ASSERT_EQ(inflection.Load("[vowels]\na = á\n[behind nouns]\n_\n[sorted stems]\nal=ál:nouns\nda=\nga\n"), 0u);
    EXPECT_EQ(inflection.Respell("al"), "ál");
    EXPECT_EQ(inflection.Respell("da"), "da");
    EXPECT_EQ(inflection.Respell("ga"), "ga");
    EXPECT_EQ(inflection.Respell("za"), "za");

    // States that lead to each other without a letter end nowhere.
    ASSERT_EQ(inflection.Load("[vowels]\na = á\n[behind nouns]\n_ = others\n[behind others]\n_ = nouns\n[nouns]\nal\n"), 0u);
    EXPECT_EQ(inflection.Respell("ala"), "ala");

    // Nor may so many states in a row use up the stack.
    std::string chain = "[vowels]\na = á\n[nouns]\nal\n[behind nouns]\n_ = 0\n";
    for (int i = 0; i < 200'000; ++i)
        chain += "[behind " + std::to_string(i) + "]\n_ = " + std::to_string(i + 1) + "\n";
    ASSERT_EQ(inflection.Load(chain), 0u);
    EXPECT_EQ(inflection.Respell("al"), "al");
}
