#include "frontend/text/pattern_index.h"

#include "util/byte_reader.h"
#include "util/characters.h"

#include <algorithm>
#include <bit>
#include <optional>
#include <ranges>

namespace qlv::frontend {

namespace {

// Stands first. Rises whenever other patterns share a row, or rows stand elsewhere: older files are then read without.
constexpr std::uint32_t kVersion = 1;

// Patterns are sorted by the type of their first token: that needs no row.
constexpr std::size_t kPlaces = 3;       // tokens whose first letters have rows
constexpr std::size_t kTypeRows = 67;    // of the second and the third token; a prime: few of the usual types share one
constexpr std::size_t kTextRows = 64;
constexpr std::size_t kFirstEndRow = kPlaces * kTextRows, kFirstTypeRow = kFirstEndRow + kTextRows, kRows = kFirstTypeRow + (kPlaces - 1) * kTypeRows;

std::size_t TypeRow(std::size_t place, std::uint16_t type) { return kFirstTypeRow + (place - 1) * kTypeRows + type % kTypeRows; }
std::size_t RowBytes(std::size_t patterns) { return (patterns / 64 + 1) * sizeof(std::uint64_t); }

constexpr std::uint64_t kAnyText = ~std::uint64_t{0};

// Texts that are equal but for their case share a row, and so do those with the same first letters. Nothing for a
// beginning that is too short to tell.
std::optional<std::size_t> TextRowOf(std::string_view text, bool isBeginning = false)
{
    constexpr int kTellingLetters = 3;

    std::size_t end = 0;
    for (int i = 0; i < kTellingLetters; ++i)
    {
        if (end == text.size() && isBeginning)
            return {};
        end = std::min(end + 1, text.size());
        while (end < text.size() && util::IsInsideCharacter(text[end]))
            ++end;
    }
    return util::HashInAnyCase(text.substr(0, end)) >> 26;
}

// Texts that end with the same letter share a row. Takes their bytes from the last one on; nothing if no letter is whole.
std::optional<std::size_t> EndRowOf(const auto& bytesFromEnd)
{
    std::size_t sum = 0;
    for (const char byte : bytesFromEnd)
    {
        sum = 7 * sum + static_cast<std::uint8_t>(byte);
        if (!util::IsInsideCharacter(byte))
            return sum % kTextRows;
    }
    return {};
}

// As TextRowsOf, by how texts end. Where case doesn't matter, few patterns ask for ends.
std::uint64_t EndRowsOf(const PatternTables& t, const TokenCondition& condition)
{
    const auto texts = std::span(t.texts).subspan(condition.first[TokenCondition::Text], condition.count[TokenCondition::Text]);
    if (condition.count[TokenCondition::TextAnyCase] > 0 || texts.empty() || texts.front().match == TextCondition::Prefix)
        return kAnyText;
    std::uint64_t rows = 0;
    for (const TextCondition& text : texts)
    {
        const std::string_view written(t.pool.c_str() + text.offset);
        const auto row = text.is_range ? std::nullopt : texts.front().match == TextCondition::Suffix ? EndRowOf(written) : EndRowOf(std::views::reverse(written));
        if (!row)
            return kAnyText;
        rows |= std::uint64_t{1} << *row;
    }
    return rows;
}

// The rows of all texts that may fulfil a condition, a bit for each.
std::uint64_t TextRowsOf(const PatternTables& t, const TokenCondition& condition)
{
    std::uint64_t rows = 0;
    for (const auto& [all, kind] : {std::pair(&t.texts, TokenCondition::Text), std::pair(&t.texts_any_case, TokenCondition::TextAnyCase)})
    {
        const auto texts = std::span(*all).subspan(condition.first[kind], condition.count[kind]);
        for (const TextCondition& text : texts)
        {
            // A 0 byte ends a whole word among beginnings.
            const auto match = texts.front().match;
            const std::string_view written(t.pool.c_str() + text.offset);
            const bool isBeginning = match == TextCondition::Prefix && written.size() == text.length;
            const auto row = text.is_range || match == TextCondition::Suffix ? std::nullopt : TextRowOf(written, isBeginning);
            if (!row)
                return kAnyText;
            rows |= std::uint64_t{1} << *row;
        }
    }
    return rows == 0 ? kAnyText : rows;
}

}

CIndexedToken::CIndexedToken(const CToken* token)
    : m_token(token), m_text_row(static_cast<std::uint8_t>(TextRowOf(token->m_text).value_or(0))),
      m_end_row(static_cast<std::uint8_t>(EndRowOf(std::views::reverse(token->m_text)).value_or(0)))
{
}

std::vector<std::byte> CPatternIndex::Make(const PatternTables& t)
{
    const std::size_t rowBytes = RowBytes(t.patterns.size());
    std::vector<std::byte> block(sizeof kVersion + kRows * rowBytes);
    std::ranges::copy(std::as_bytes(std::span(&kVersion, 1)), block.begin());
    for (std::size_t i = 0; i < t.patterns.size(); ++i)
    {
        const TokenPattern& pattern = t.patterns[i];
        const auto add = [&](std::size_t row) { block[sizeof kVersion + row * rowBytes + i / 8] |= std::byte{1} << i % 8; };
        const auto addAll = [&](std::size_t first, std::uint64_t rows) {
            for (; rows != 0; rows &= rows - 1)
                add(first + static_cast<std::size_t>(std::countr_zero(rows)));
        };
        const auto conditionAt = [&](std::size_t place) { return t.conditions[pattern.first_condition + place]; };
        addAll(kFirstEndRow, pattern.tokens > 0 ? EndRowsOf(t, conditionAt(0)) : kAnyText);
        for (std::size_t place = 0; place < kPlaces; ++place)
        {
            const bool isFree = place >= pattern.tokens;
            addAll(place * kTextRows, isFree ? kAnyText : TextRowsOf(t, conditionAt(place)));
            if (place > 0 && !isFree)
                add(TypeRow(place, t.types[pattern.first_type + place]));
            for (std::size_t type = 0; place > 0 && isFree && type < kTypeRows; ++type)
                add(TypeRow(place, static_cast<std::uint16_t>(type)));
        }
    }
    return block;
}

CPatternIndex::CPatternIndex(const CBlock& block, std::size_t patterns)
{
    if (block.size() != sizeof kVersion + kRows * RowBytes(patterns) || util::Load<std::uint32_t>(&block[0]) != kVersion)
        return;
    m_block = block;
    m_row_bytes = RowBytes(patterns);
}

CPatternIndex::Rows CPatternIndex::RowsOf(Tokens tokens) const
{
    static const CToken kNoToken;
    static const CIndexedToken kNothing(&kNoToken);
    Rows rows{};
    if (m_block.empty())
        return rows;
    const auto row = [&](std::size_t number) { return &m_block[sizeof kVersion + number * m_row_bytes]; };
    for (std::size_t place = 0; place < kPlaces; ++place)
    {
        const CIndexedToken& token = place < tokens.size() ? tokens[place] : kNothing;
        rows[place] = row(place * kTextRows + token.TextRow());
        if (place > 0)
            rows[kPlaces + place - 1] = row(TypeRow(place, token->m_type));
    }
    rows.back() = row(kFirstEndRow + tokens.front().EndRow());
    return rows;
}

std::uint64_t CPatternIndex::MayFit(const Rows& rows, std::size_t group)
{
    if (!rows.front())
        return ~std::uint64_t{0};
    std::uint64_t patterns = ~std::uint64_t{0};
    for (const char* row : rows)
        patterns &= util::Load<std::uint64_t>(row + group * sizeof patterns);
    return patterns;
}

}
