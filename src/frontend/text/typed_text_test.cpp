#include "frontend/text/typed_text.h"

#include <gtest/gtest.h>

#include <string>

namespace qlv::frontend {
namespace {

TEST(TypedText, GetsBlanksBetweenSentences)
{
    struct Case { const char* why; std::string text; const char* mended; };
    const Case cases[] = {
        {"stops", "Přijdu zítra.Můžeš?Ahoj!Bis Montag.Danke", "Přijdu zítra. Můžeš? Ahoj! Bis Montag. Danke"},
        {"other scripts, one letter", "Буду завтра.Ты где? Έρχομαι.Πού; Ok dnes.V pátek", "Буду завтра. Ты где? Έρχομαι. Πού; Ok dnes. V pátek"},
        {"abbreviations", "um 5 p.m.He left, т.д.Потом", "um 5 p.m. He left, т.д. Потом"},
        {"initials and titles", "J.K.Rowling, B.Sc., Dr.Weber, z.B. e.V. Ph.D. 200 v.Chr. f.Kr.", nullptr},
        {"addresses", "www.Shop.de/Hilfe Anna.Weber@web.de Booking.Com https://a.de?Id=5", nullptr},
        {"names of files, versions", "bericht.PDF report_neu.Final config.Name=5 2.Mai v2.Beta", nullptr},
        {"names in code", "config.Json Console.WriteLine java.util.List", nullptr},
        {"Korean", "좋아요.JPG로 갔다.나는 보고서.PDF 가.나.다.라", "좋아요. JPG로 갔다. 나는 보고서.PDF 가.나.다.라"},
        {"markup", "<say-as interpret-as=\"a.B.Cd.Ef\">a</say-as>", nullptr},
    };
    for (const Case& c : cases)
    {
        std::string text = c.text;
        MendTyping(text);
        EXPECT_EQ(text, c.mended ? c.mended : c.text) << c.why;
    }
}

TEST(TypedText, TellsInchesFromQuotationMarks)
{
    struct Case { const char* why; std::string text; const char* mended; };
    const Case cases[] = {
        {"no quotation is open", "Ein 55\" TV und ein 6.1\" Display", "Ein 55\u2033 TV und ein 6.1\u2033 Display"},
        {"one is", "\"Ich bin 55\", sagt er. „Zimmer 12\" ist frei, \"1984\" auch.", nullptr},
        {"one that began a sentence before", "\"Wir gehen. Es ist 8\" und ein 5\" Rohr", "\"Wir gehen. Es ist 8\" und ein 5\u2033 Rohr"},
        {"entities", "Ein 5&quot; Rohr, &#34;um 8&quot;", "Ein 5\u2033 Rohr, &#34;um 8&quot;"},
        {"markup", "Ein 5\" Rohr <break time=\"300\"/> \"Um 8\"", "Ein 5\u2033 Rohr <break time=\"300\"/> \"Um 8\""},
    };
    for (const Case& c : cases)
    {
        std::string text = c.text;
        MendTyping(text);
        EXPECT_EQ(text, c.mended ? c.mended : c.text) << c.why;
    }
}

}
}
