// The patterns of text/patterns.h as a language's file holds them, at any byte.
#pragma once

#include "frontend/records.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// Patterns that replace tokens may have a turn, from 1 on: each goes on until nothing changes, and those without one come last.
constexpr std::uint16_t kTurns = 3;
constexpr std::uint16_t TypeInTurn(std::uint16_t type, std::uint16_t turn) { return static_cast<std::uint16_t>(type | turn << 12); }

struct [[gnu::packed]] PatternEntry  // all patterns of a turn that begin with one type of token
{
    std::uint32_t first = 0;  // in the patterns, the highest context first
    std::uint16_t count = 0;
    std::uint16_t type = 0;   // see TypeInTurn
};

struct [[gnu::packed]] PatternType  // of a token
{
    std::uint16_t type = 0;
};

struct [[gnu::packed]] TokenPattern
{
    std::uint32_t first_type = 0;       // one for each token
    std::uint32_t first_condition = 0;  // one for each token
    std::uint32_t first_action = 0;
    std::uint8_t tokens = 0;
    std::uint8_t actions = 0;
    std::uint8_t advance = 0;           // tokens that are used up
    std::uint8_t context = 0;           // a ReadingContext
};

// What the text of a token must be like. Each kind of condition that is there must
// hold, but of the two lists of texts one is enough.
struct [[gnu::packed]] TokenCondition
{
    enum Kind { Length, Text, TextAnyCase, Decimal, Kinds };
    std::uint32_t first[Kinds] = {};
    std::uint16_t count[Kinds] = {};
    bool operator==(const TokenCondition&) const = default;
};

struct LengthRange  // in bytes
{
    std::uint8_t low = 0, high = 0;
};

struct [[gnu::packed]] TextCondition
{
    enum Match : std::uint8_t { Whole, Prefix, Suffix };  // the first of a list decides for all
    std::uint32_t offset = 0;    // in the pool, with a 0 byte behind; suffixes stand there reversed
    std::uint8_t length = 0;
    std::uint8_t is_range = 0;   // a last text follows the first
    std::uint8_t match = Whole;
    std::uint8_t unused = 0;
};

struct [[gnu::packed]] DecimalCondition
{
    std::uint32_t offset = 0;       // in the pool, with a 0 byte behind
    std::uint8_t length = 0;
    std::uint8_t last_length = 0;   // not 0 in the first of a list: all are ranges, the last number follows
    std::uint8_t at_least = 0;      // in the first of a list: any number from there on
    std::uint8_t unused = 0;
};

struct [[gnu::packed]] PatternAction
{
    enum Opcode : std::uint8_t
    {
        // Write words.
        Literal = 0,
        LiteralSpelled = 1,
        LiteralPhonemes = 2,  // a pronunciation: a word by itself
        Copy = 11,
        CopySpelled = 12,
        CopyMarked = 13,      // makes words of the kind WORD_pattern
        CopyPart = 21,
        Read = 101,           // with the number reader
        LookUp = 102,
        Pause = 201,          // after the last word so far
        // Write tokens.
        TokenNothing = 150,
        TokenLiteral = 151,
        TokenCopy = 152,
        TokenRead = 153,
        TokenLookUp = 154,
    };
    static constexpr std::uint8_t kHold = 0x20;  // the next action goes on with the same text

    // Literals: an offset in the pool, to a length byte and the text. LookUp: a table.
    // Read: a state in the low half and above it not 0 to go on where the last reading
    // ended. CopyPart: begin and end, each negative from the text's end.
    std::uint32_t operand = 0;
    std::uint16_t type = 0;       // of the token written
    std::uint8_t token = 0;       // that the action reads, from 0
    std::uint8_t opcode = 0;
    std::uint8_t flags = 0;
    std::uint8_t mark = BREAK_unset;  // a BreakMark for the last word
    std::uint8_t pos = 0;         // part of speech of the words, 0 for none
    std::uint8_t unused = 0;
    bool operator==(const PatternAction&) const = default;
};

// For writers. They lie in a file in another order, see datakit/patterns.cpp.
struct PatternTables
{
    std::vector<PatternEntry> token_entries, word_entries;  // each by type
    std::vector<TokenPattern> patterns;
    std::vector<PatternAction> actions;
    std::vector<TokenCondition> conditions;
    std::vector<DecimalCondition> decimals;
    std::vector<TextCondition> texts_any_case, texts;
    std::vector<LengthRange> lengths;
    std::vector<std::uint16_t> types;
    std::string pool;
};

// The same where it lies, in a file that may be damaged: what claims more than there is has nothing.
struct StoredPatterns
{
    std::span<const PatternEntry> token_entries, word_entries;
    std::span<const TokenPattern> patterns;
    std::span<const PatternAction> actions;
    std::span<const TokenCondition> conditions;
    std::span<const DecimalCondition> decimals;
    std::span<const TextCondition> texts_any_case, texts;
    std::span<const LengthRange> lengths;
    std::span<const PatternType> types;
    std::string_view pool;  // what begins in it ends: see CBlock

    template<class T>
    static std::span<const T> Part(std::span<const T> records, std::uint32_t first, std::uint32_t count)
    {
        return first <= records.size() && count <= records.size() - first ? records.subspan(first, count) : std::span<const T>();
    }
    const char* TextAt(std::size_t offset) const { return offset < pool.size() ? &pool[offset] : ""; }
    std::string_view Piece(std::size_t offset, std::size_t length) const { return pool.substr(std::min(offset, pool.size()), length); }
};

}
