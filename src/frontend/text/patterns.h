// The rules by which a language turns tokens into words: "$ 5" into "five dollars".
// A pattern names the types of some tokens in a row, what their texts must be like, and
// the actions that write the result. People write them as text, see data/README.md.
//
// Patterns apply in two phases. First they replace tokens by others, again and again
// until nothing changes; then they write words.
#pragma once

#include "frontend/data/codes.h"
#include "frontend/records.h"
#include "frontend/text/ssml.h"
#include "frontend/text/token_types.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CDFA;
class CLexicon;
class CNumberForms;
class CUtterance;
class ILanguageDependent;
struct _sTypeParameterForAddNewWords;

constexpr std::uint32_t kNormalizerBadByte = 15015;    // the number reader has no arc for it
constexpr std::uint32_t kPatternNoTokenAction = 15036;
constexpr std::uint32_t kPatternNoWordAction = 15038;
constexpr std::uint32_t kPatternNoTable = 15040;       // a lookup in a table that the lexicon lacks

// ---- The patterns as they are stored ----

struct PatternEntry  // all patterns that begin with one type of token
{
    std::uint32_t first = 0;  // in the patterns, the highest context first
    std::uint16_t count = 0;
    std::uint16_t type = 0;
};

struct TokenPattern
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
struct TokenCondition
{
    enum Kind { Length, Text, TextAnyCase, Decimal, Kinds };
    std::array<std::uint32_t, Kinds> first{};
    std::array<std::uint16_t, Kinds> count{};
    bool operator==(const TokenCondition&) const = default;
};

struct LengthRange  // in bytes
{
    std::uint8_t low = 0, high = 0;
};

struct TextCondition
{
    enum Match : std::uint8_t { Whole, Prefix, Suffix };  // the first of a list decides for all
    std::uint32_t offset = 0;    // in the pool, with a 0 byte behind; suffixes stand there reversed
    std::uint8_t length = 0;
    std::uint8_t is_range = 0;   // a last text follows the first
    std::uint8_t match = Whole;
    std::uint8_t unused = 0;
};

struct DecimalCondition
{
    std::uint32_t offset = 0;       // in the pool, with a 0 byte behind
    std::uint8_t length = 0;
    std::uint8_t last_length = 0;   // not 0 in the first of a list: all are ranges, the last number follows
    std::uint8_t at_least = 0;      // in the first of a list: any number from there on
    std::uint8_t unused = 0;
};

struct PatternAction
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

// ---- Their use ----

using Tokens = std::span<const CToken* const>;

class CTokenPattern
{
public:
    // Answers 0 or kDataDamaged; then it stays as it was.
    std::uint32_t Load(std::span<const std::byte> block);
    bool IsLoaded() const { return !m_tables.patterns.empty(); }

    // Makes the words of the sentence from its tokens. The reader of numbers and the
    // lexicon may be empty: their actions then write nothing.
    std::uint32_t Process(ILanguageDependent& language, CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon,
                          const CNumberForms& forms) const;

    // Only the first phase, for front ends that cut words by themselves: answers what the sentence
    // says then. A pause of the markup becomes a comma.
    std::uint32_t Rewrite(CUtterance& utterance, const CDFA& reader, const CLexicon& lexicon, std::string& text) const;

    // Makes words of a text that a pattern wrote, for languages that have no way of
    // their own.
    static void Normalize_AddNewWords(CUtterance& utterance, const _sTypeParameterForAddNewWords& parameter);

    // The names under which patterns know the contexts, as "SSML.DATE.DMY". Null, or 0,
    // for unknown ones; letters may have any case.
    static const char* GetContext(std::uint8_t id);
    static std::uint8_t GetContextID(std::string_view name);

    // The pattern that applies to the first of the tokens, or null.
    const TokenPattern* SearchTokenPattern(std::span<const PatternEntry> entries, Tokens tokens) const;

    const PatternTables& Tables() const { return m_tables; }
    std::string_view Literal(const PatternAction& action) const;

private:
    // Most patterns can't fit by the types and the first letters of the first few tokens, nor by the last letter of the
    // first one. For each of these there is a row with one bit for each pattern, so that 64 of them are passed over at
    // a time.
    static constexpr std::size_t kPlaces = 3;
    static constexpr std::size_t kTypeRows = 67;  // a prime: few of the usual types share a row
    static constexpr std::size_t kTextRows = 64;
    using Rows = std::array<const std::uint64_t*, 2 * kPlaces + 1>;

    void FillRows();
    std::size_t PlaceOfRow(std::size_t place, std::size_t row) const { return (place * (kTypeRows + kTextRows) + row) * m_row_size; }
    Rows RowsOf(Tokens tokens) const;

    const TokenPattern* SearchContext(const PatternEntry& entry, std::uint8_t context, Tokens tokens, const Rows& rows) const;
    bool Fits(const TokenPattern& pattern, Tokens tokens) const;
    bool CheckTexts(const TokenCondition& condition, TokenCondition::Kind kind, const std::string& text) const;

    PatternTables m_tables;
    std::vector<std::uint64_t> m_rows;
    std::size_t m_row_size = 0;
};

}
