/*
 * Checks the conversion between KS and TG codes on single codes, whole strings and C file streams.
 * Single codes are compared as numbers, first over the whole KS range and then by picked values;
 * strings are compared as bytes built with Code or Ks. The stream test writes to a temporary file
 * and reads it back. A lone consonant becomes a final in a string but an initial in a stream, and
 * both results are pinned here.
 */
#include "korean/text/codes/hangul_codes.h"

#include "datakit/stream.h"

#include <gtest/gtest.h>

#include <algorithm>

using namespace qlv;
using namespace qlv::korean;

namespace {

std::string Code(std::uint32_t code) { return {static_cast<char>(code >> 8), static_cast<char>(code)}; }

}

TEST(HangulCodes, AllSyllablesGoThereAndBack)
{
    const SyllableTables& tables = Syllables();
    EXPECT_TRUE(std::is_sorted(std::begin(tables.KscSyll2TG), std::end(tables.KscSyll2TG)));
    EXPECT_TRUE(std::is_sorted(std::begin(tables.ExtSyll2TG), std::end(tables.ExtSyll2TG)));
    int syllables = 0, others = 0;
    // The range also holds byte pairs that are no character; those have to answer kNoCode, and the
    // counts below catch one that doesn't.
    for (std::uint32_t ks = 0x8141; ks <= 0xFDFE; ++ks)
    {
        const std::uint32_t tg = new_word_ks2tg(ks);
        if (tg == kNoCode)
            continue;
        // Two KS codes sharing a TG code would fail here, since the way back gives just one of
        // them.
        EXPECT_EQ(new_word_tg2ks(tg), kKsValue + ks) << std::hex << ks;
        // Letters lie below 0xD400 too, so their KS range is taken out: 0xA4A1 gives 0x8841 but
        // counts among the others.
        ++(tg < 0xD400 && (ks < 0xA4A1 || ks > 0xA4D3) ? syllables : others);
    }
    EXPECT_EQ(syllables, 11172);
    // The private row has 94 codes from 0xADA1 and 33 from 0xAEA1 to 0xAEC1, together 127.
    EXPECT_EQ(others, 94 * 12 + 127 + 94 * 52 - 1);  // signs and letters, the private row, Hanja; no filler
}

TEST(HangulCodes, SingleCodes)
{
    struct Case { const char* why; std::uint32_t ks, tg; };
    constexpr Case kCases[] = {
        {"가", 0xB0A1, 0x8861},
        {"힣, the last", 0xC652, 0xD3BD},
        {"똠, one of the added", 0x8C63, 0x99B1},
        {"갂, the first of them", 0x8141, 0x8863},
        {"no trail byte of theirs", 0x815B, kNoCode},
        {"letters", 0xA4A1, 0x8841},
        {"a cluster", 0xA4A3, 0x8444},
        {"a vowel", 0xA4BF, 0x8461},
        {"the filler", 0xA4D4, kNoCode},
        {"signs", 0xA1A1, 0xD931},
        {"Hanja", 0xCAA1, 0xE031},
        {"Hanja in the private row's place", 0xD4A1, 0xE531},
        {"private", 0xADA1, 0xD480},
        {"its end", 0xAEC1, 0xD4FE},
        {"behind it", 0xAEC2, kNoCode},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(new_word_ks2tg(c.ks), c.tg) << c.why;
    EXPECT_EQ(word_ks2tg(0x8C63), kNoCode);
    EXPECT_EQ(word_tg2ks(0x99B1), kNoCode);
}

TEST(HangulCodes, Texts)
{
    struct Case { const char* why; std::string ks, tg, back; };
    const Case cases[] = {
        {"words", Ks("가 a"), Code(0x8861) + " a", Ks("가 a")},
        {"a lone consonant is a final", Ks("ㄱ"), Code(0x8442), Ks("ㄱ")},
        {"unless it can't be one", Ks("ㄸ"), Code(0x9841), Ks("ㄸ")},
        {"no code", Code(0x815B), Code(0xA3BF), Code(0xA4D4)},
        {"a lead byte of nothing", Code(0x8F20), Code(0xA3BF), Code(0xA4D4)},
        {"half a character at the end", Ks("가") + '\xB0', Code(0x8861), Ks("가")},
    };
    for (const Case& c : cases)
    {
        EXPECT_EQ(ks2tg(c.ks), c.tg) << c.why;
        EXPECT_EQ(tg2ks(c.tg), c.back) << c.why;
    }
    EXPECT_EQ(Ks("똠방각하 “漢字”"), "\x8C\x63\xB9\xE6\xB0\xA2\xC7\xCF \xA1\xB0\xF9\xD3\xED\xAE\xA1\xB1");
    EXPECT_EQ(Ks("\xE2\x82!"), Code(0xA3BF) + Code(0xA3BF) + "!");
    EXPECT_EQ(KsOfHost("\u1112\u1161\u11AB글은(는)"), Ks("한글은"));
    EXPECT_EQ(KsOfHost("잘됬다! 똠얌꿍 caf\u00E9 \u20A93😀 토지•건물\xEA"), Ks("잘됬다! 똠얌꿍 cafe ￦3 토지·건물"));

    // A whole sentence of letters and other text: longer than any fixed buffer.
    std::string letters, finals;
    for (int i = 0; i < 200; ++i)
        letters += Ks("ㅋ"), finals += Code(0x845A);
    EXPECT_EQ(ks2tg(letters), finals);
}

TEST(HangulCodes, Streams)
{
    struct Case { const char* why; std::string ks, tg; };
    // The filler 0xA4D4 and three letters make one syllable: numbers 2, 3 and 5 give 0x8000 | 2 <<
    // 10 | 3 << 5 | 5 = 0x8865.
    const Case cases[] = {
        {"a lone consonant is an initial", Ks("ㄱ"), Code(0x8841)},
        {"a syllable spelled out", Code(0xA4D4) + Ks("ㄱㅏㄴ") + "!", Code(0x8865) + "!"},
        {"with an old letter", Code(0xA4D4) + Ks("ㄱㅏ") + Code(0xA4D5), Code(0xA3BF)},
        {"up to the mark", "a\xFF" "b", "a"},
    };
    for (const Case& c : cases)
    {
        const datakit::Stream input = datakit::OpenBytes(std::as_bytes(std::span(c.ks)));
        const datakit::Stream output{std::tmpfile(), std::fclose};
        stream_ks2tg(input.get(), output.get());
        // C demands a repositioning or flush between writing a stream and reading it.
        std::rewind(output.get());
        // The zeros behind the bytes read end the text for the comparison below.
        char text[100] = {};
        EXPECT_EQ(std::fread(text, 1, sizeof text, output.get()), c.tg.size()) << c.why;
        EXPECT_EQ(text, c.tg) << c.why;
    }
}
