#include "frontend/data/automaton.h"

#include "datakit/automaton.h"
#include "datakit/hostile.h"

#include <gtest/gtest.h>

using namespace qlv;

namespace {

std::string Rewrite(const frontend::CDFA& automaton, std::string_view text)
{
    std::uint16_t state = 0;
    std::string output;
    return automaton.Rewrite(text, state, output) ? output : "no arc";
}

}

TEST(Automaton, Rewrites)
{
    // Doubles a last "a", turns "b" to "f" into a text and copies "x" with the byte before. Holds "h" back, and writes
    // it only if no "i" follows.
    const datakit::AutomatonState states[] = {
        {.by_bytes_left = {{1, 1, 1}},
         .by_byte = {{'a', 'a', 0, "", 1}, {'b', 'f', 0, "-to-"}, {'h', 'h', 2}, {'x', 'x', 0, "", 2}}},
        {.by_byte = {{'a', 'a', 0, "aa"}}},
        {.by_byte = {{0, 'h', 0, "", 1, true}, {'i', 'i', 0, "hi!"}, {'j', 0xFF, 0, "", 1, true}}},
    };
    struct Case { const char* why; const char* text; const char* output; };
    constexpr Case kCases[] = {
        {"nothing", "", ""},
        {"bytes left come first and read nothing", "aa", "aaa"},
        {"ranges", "bfa", "-to--to-aa"},
        {"no more bytes than there are", "xxa", "xxxaa"},
        {"no arc for the last byte", "ab", "no arc"},
        {"no arc for a byte", "aza", "no arc"},
        {"a byte that another state reads", "hihba", "hi!h-to-aa"},
        {"the same as the last one", "ha", "haa"},
    };
    for (const datakit::Bytes& file : {datakit::WriteAutomaton(states), datakit::PackAutomaton(states)})
    {
        frontend::CDFA automaton;
        automaton.Load(file);
        for (const Case& c : kCases)
            EXPECT_EQ(Rewrite(automaton, c.text), c.output) << c.why;
    }
}

TEST(Automaton, SurvivesCirclesAndDamage)
{
    const datakit::AutomatonState circle[] = {{.by_bytes_left = {{1, datakit::kAnyNumber, 0, "more"}}}};
    frontend::CDFA automaton;
    automaton.Load(datakit::WriteAutomaton(circle));
    EXPECT_EQ(Rewrite(automaton, "a"), "no arc");
    const datakit::AutomatonState waiting[] = {{.by_byte = {{'a', 'a', 0, "", 0, true}}}};
    automaton.Load(datakit::PackAutomaton(waiting));
    EXPECT_EQ(Rewrite(automaton, "a"), "no arc");

    const datakit::AutomatonState endless[] = {{.by_byte = {{'a', 'a', 0, std::string(255, 'b')}}}};
    automaton.Load(datakit::WriteAutomaton(endless));
    EXPECT_EQ(Rewrite(automaton, std::string(1'000, 'a')), "no arc");

    const datakit::AutomatonState states[] = {{.by_bytes_left = {{2, 3, 1}}, .by_byte = {{'a', 'z', 0, "text"}}}, {.by_byte = {{'a', 'a', 0}}}};
    for (const datakit::Bytes& file : {datakit::WriteAutomaton(states), datakit::PackAutomaton(states)})
        datakit::AttackLoader(file, [](std::span<const std::byte> block) {
            frontend::CDFA damaged;
            damaged.Load(block);
            Rewrite(damaged, "abcd");
        });
}
