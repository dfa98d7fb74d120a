// Writes the automata that read a text byte by byte: what frontend::CDFA loads.
#pragma once

#include "datakit/byte_writer.h"

#include <compare>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::datakit {

struct AutomatonArc
{
    std::uint16_t low = 0, high = 0;  // the bytes, or numbers of bytes left, that take it
    std::uint16_t next = 0;
    std::string output = {};          // up to 255 bytes
    std::uint8_t copied = 0;          // without an output: writes the last 1 to 6 bytes read
    bool stays = false;               // by byte: `next` reads it, and only bytes before it are copied

    auto operator<=>(const AutomatonArc&) const = default;
};

constexpr std::uint16_t kAnyNumber = 0xFFFF;  // as `high` of an arc by bytes left: no limit

constexpr std::size_t kMostCopied = 6;

// The arcs of each kind in rising order.
struct AutomatonState
{
    std::vector<AutomatonArc> by_bytes_left = {};  // tried first; reads no byte
    std::vector<AutomatonArc> by_byte = {};

    auto operator<=>(const AutomatonState&) const = default;
};

// Adds what a byte above all others so far does; equal neighbours share an arc.
void AppendArc(AutomatonState& state, std::uint8_t byte, AutomatonArc arc);

// States that do the same become one, but the first ones, which keep their numbers.
void MergeEqualStates(std::vector<AutomatonState>& states, std::size_t kept);

// Throws std::length_error when there are more states, or longer outputs, than fit.
Bytes WriteAutomaton(std::span<const AutomatonState> states);

// The same in less than half the room.
Bytes PackAutomaton(std::span<const AutomatonState> states);

// The output of an arc that cuts tokens, see frontend::CLexer.
std::string LexerRecord(bool beginsToken, std::uint16_t type, std::uint32_t copied, std::string_view text = {});

}
