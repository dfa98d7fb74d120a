// Automata that read a text byte by byte: they rewrite it, as numbers into words, cut
// it, or judge it. Several threads may walk one automaton.
#pragma once

#include "frontend/data/block.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CDFA
{
public:
    struct Arc
    {
        std::uint32_t action = 0;  // see Output; the lexer has records of its own there
        std::uint16_t next = 0;
        std::uint8_t length = 0;
        bool stays = false;        // leaves the byte for `next` to read, and copies only what was read before
    };

    // The number of states has this flag if their arcs are packed: the number of steps follows, each as a PackedStep,
    // and for each state the places of its arcs by bytes left, by byte and by range, 0 for none. There stand how many
    // there are, and for each its keys and the number of its step.
    static constexpr std::uint32_t kPacked = 0x80000000;
    struct [[gnu::packed]] PackedStep
    {
        std::uint32_t action;
        std::uint16_t next;
        std::uint8_t length, stays;
    };

    // Damage shows when a walk meets it: it finds no arc.
    void Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // The two ways to go on from a state. The first looks at how many bytes are left,
    // with the current one, and stays there; a walk prefers it.
    std::optional<Arc> FindArcByBytesLeft(std::uint16_t state, std::size_t left) const
    {
        return state < m_quick.size() && left > m_quick[state].most_left ? std::nullopt : SearchByBytesLeft(state, left);
    }
    std::optional<Arc> FindArcByByte(std::uint16_t state, std::uint8_t byte) const;

    // What an arc writes, taken when `read` has been read with the current byte: some of
    // its last bytes, or a text of its own.
    std::string_view Output(const Arc& arc, std::string_view read) const;

    // Bytes stored at the place of an action; empty if they aren't there.
    std::string_view Stored(std::uint32_t action, std::size_t length) const;

    // Appends the rewritten text to the output. The walk begins in `state` and leaves
    // there where it ended. False when it finds no arc.
    bool Rewrite(std::string_view text, std::uint16_t& state, std::string& output) const;

private:
    // What a state does, so that no search is needed: nearly all bytes are read in the first ones.
    struct QuickState
    {
        std::size_t most_left = 0;             // with more bytes left it has no arc for their number
        std::array<std::uint16_t, 256> steps;  // their numbers, by byte
    };

    std::optional<Arc> SearchByBytesLeft(std::uint16_t state, std::size_t left) const;
    std::optional<Arc> StepAt(std::uint32_t number) const;

    CBlock m_block;
    std::vector<QuickState> m_quick;  // of a packed automaton
};

}
