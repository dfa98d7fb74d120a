// Patterns for rewrite_rules.h, over bytes: a Chinese character is a run of three.
//
//     ( ) | ? * +     groups, alternatives, as many as possible
//     .  \d  \s       any byte, a digit, a blank or tab
//     [a-z_]          one of these
//     \.              the sign itself
//
// Between square brackets, signs of the first two rows need the backslash, too.
#pragma once

#include <array>
#include <bitset>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::frontend::tn {

// Where the groups of a match begin and end. Group 0 is the match; the others count by their
// opening brackets.
struct SubTracker
{
    static constexpr std::size_t kGroups = 32;
    static constexpr std::size_t kNowhere = std::string_view::npos;

    std::array<std::size_t, 2 * kGroups> places;  // begin and end of each; kNowhere if it took no part
    std::size_t groups = 0;                       // those that the search came to, even in vain
};

// Compiled once, for any number of texts and threads.
class regex
{
public:
    // The pattern is our own, not outside input: it must be well-formed.
    explicit regex(std::string_view pattern);

    // Finds the leftmost match at or behind `from`; there, earlier alternatives go first. Takes time
    // in proportion to the text, whatever it holds.
    bool Search(std::string_view text, std::size_t from, SubTracker& found) const;

private:
    using Bytes = std::bitset<256>;

    struct Instruction
    {
        enum Kind { Byte, Split, Jump, Save, Match } kind = Match;
        std::int32_t first = 0, second = 0;  // Split, Jump: how far to go on; Save: the place
        std::size_t number = 0;              // Byte: in m_bytes; Split: among all of them
    };
    using Program = std::vector<Instruction>;

    struct Parser;

    Program m_program;
    std::vector<Bytes> m_bytes;
    Bytes m_first;            // what a match can begin with
    std::size_t m_splits = 0;
};

}
