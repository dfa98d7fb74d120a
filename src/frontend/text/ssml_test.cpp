#include "frontend/text/ssml.h"

#include <gtest/gtest.h>

#include <string>

namespace qlv::frontend {
namespace {

// What the elements ask for around the text "x": rate, pitch, volume and ways of reading.
std::string WishesFor(const std::string& markup)
{
    const std::string document = "<speak>" + markup + "</speak>";
    CSSML ssml;
    EXPECT_TRUE(ssml.Process(document));
    std::size_t next = 0;
    while (const CSSMLToken* const token = ssml.Token(next++))
        if (token->m_text == "x")
        {
            std::string all = token->m_has_prosody ? std::to_string(token->m_rate) + " " + std::to_string(token->m_pitch) + " " + std::to_string(token->m_volume) : "-";
            for (const std::uint8_t context : token->m_contexts)
                all += " " + std::to_string(context);
            return all;
        }
    return "no text";
}

TEST(Ssml, InnerElementsDecideFirst)
{
    struct Case { const char* why; const char* markup; const char* wishes; };
    constexpr Case kCases[] = {
        {"nothing", "x", "-"},
        {"names and limits", R"(<prosody rate="x-fast" pitch="+60%" volume="silent">x</prosody>)", "150 50 5"},
        {"less than the least", R"(<prosody rate="-50%" pitch="-99999999999%">x</prosody>)", "20 -33 100"},
        {"values that are none", R"(<prosody rate="quick" pitch="1.5%" volume>x</prosody>)", "-"},
        {"what the inner one leaves open", R"(<prosody rate="slow" volume="soft"><prosody rate="fast">x</prosody></prosody>)", "125 0 75"},
        {"emphasis settles all", R"(<prosody rate="x-slow" pitch="high"><emphasis>x</emphasis></prosody>)", "100 0 100"},
        {"prosody within emphasis", R"(<emphasis level="strong"><prosody rate="x-slow">x</prosody></emphasis>)", "50 0 150"},
        {"closed", R"(<prosody rate="slow">a</prosody>x)", "-"},
        {"closed in the wrong order", R"(<prosody rate="slow"><emphasis level="reduced"></prosody>x</emphasis>)", "125 0 75"},
        {"closed but never opened", R"(<prosody rate="slow"></emphasis>x</prosody>)", "75 0 100"},
        {"ways of reading, innermost first", R"(<say-as interpret-as="cardinal"><say-as interpret-as="date" format="dmy">x</say-as></say-as>)", "- 9 1"},
        {"an inner way that nobody knows", R"(<say-as interpret-as="ordinal"><say-as interpret-as="unit">x</say-as></say-as>)", "-"},
        {"with something between", R"(<say-as interpret-as="ordinal"><prosody rate="fast">x</prosody></say-as>)", "125 0 100 2"},
        {"a date of no known kind", R"(<say-as interpret-as="date">x</say-as>)", "-"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(WishesFor(c.markup), c.wishes) << c.why;
}

TEST(Ssml, KnowsHowLongToPause)
{
    struct Case { const char* attributes; std::uint32_t ms; };
    constexpr Case kCases[] = {
        {"", 0}, {"time=\"1500ms\"", 1500}, {"time=\"20s\"", 10000}, {"time=\"99999999999999999999ms\"", 10000},
        {"time=\"soon\"", 0}, {"strength=\"weak\"", 0}, {"strength=\"strong\"", 500}, {"strength=\"strong\" time=\"2s\"", 2000},
    };
    for (const Case& c : kCases)
    {
        const std::string document = "<speak><break " + std::string(c.attributes) + "/></speak>";
        CSSML ssml;
        ASSERT_TRUE(ssml.Process(document)) << c.attributes;
        EXPECT_EQ(ssml.Token(0)->m_break_ms, c.ms) << c.attributes;
    }
}

}
}
