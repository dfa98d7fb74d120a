#include "frontend/text/pattern_index.h"

#include "util/byte_reader.h"
#include "util/characters.h"

#include <algorithm>
#include <bit>
#include <map>
#include <optional>
#include <ranges>

namespace qlv::frontend {

namespace {

// Stands first. Rises whenever other patterns share a row, or rows stand elsewhere: older files are then read without.
constexpr std::uint32_t kVersion = 2;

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

// Texts that end with the same letter share a row. Plain small letters have rows of their own, as many patterns ask for
// capitals. Takes the bytes from the last one on; nothing if no letter is whole.
std::optional<std::size_t> EndRowOf(const auto& bytesFromEnd)
{
    constexpr std::size_t kOtherRows = kTextRows / 2;

    std::size_t sum = 0;
    for (const char byte : bytesFromEnd)
    {
        const bool isPlain = sum == 0 && static_cast<std::uint8_t>(byte) < 0x80;
        sum = 7 * sum + static_cast<std::uint8_t>(byte);
        if (!util::IsInsideCharacter(byte))
            return sum % (isPlain ? kTextRows : kOtherRows);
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

// ---- The filter of long lists ----

using Bits = std::vector<std::byte>;
std::size_t BytesFor(std::size_t bits) { return bits / 8 + 1; }
void SetBit(Bits& bits, std::size_t at) { bits[at / 8] |= std::byte{1} << at % 8; }
bool HasBit(std::span<const std::byte> bits, std::size_t at) { return at / 8 < bits.size() && (bits[at / 8] >> at % 8 & std::byte{1}) != std::byte{0}; }

constexpr std::array kTextKinds = {TokenCondition::Text, TokenCondition::TextAnyCase};
constexpr std::size_t PlaceOf(TokenCondition::Kind kind) { return kind == TokenCondition::Text ? 0 : 1; }
std::span<const TextCondition> TextsOf(const PatternTables& t, TokenCondition::Kind kind, std::uint32_t first, std::uint16_t count)
{
    return std::span(kind == TokenCondition::Text ? t.texts : t.texts_any_case).subspan(first, count);
}

// Where a text of a list stands in a filter of so many bytes, which are a power of two.
std::size_t PlaceInFilter(std::uint32_t hash, TokenCondition::Kind kind, std::uint32_t first, std::size_t bytes)
{
    constexpr std::uint32_t kPrime = 0x9E3779B1;
    const std::uint32_t mixed = (hash ^ (2 * first + static_cast<std::uint32_t>(PlaceOf(kind))) * kPrime) * kPrime;
    return (mixed ^ mixed >> 15) & (8 * bytes - 1);
}

struct Filter
{
    std::array<Bits, 2> lists;  // a bit for each text that begins one of them, by kind
    Bits texts;
};

Filter MakeFilter(const PatternTables& t)
{
    constexpr std::size_t kLong = 8, kBitsPerText = 16;

    struct List
    {
        std::uint16_t count = 0;
        bool is_sound = true;
    };
    std::map<std::pair<TokenCondition::Kind, std::uint32_t>, List> lists;  // by the first text
    for (const TokenCondition& condition : t.conditions)
        for (const TokenCondition::Kind kind : kTextKinds)
        {
            const auto texts = TextsOf(t, kind, condition.first[kind], condition.count[kind]);
            if (texts.empty())
                continue;
            List& list = lists[{kind, condition.first[kind]}];
            list.count = std::max(list.count, condition.count[kind]);
            list.is_sound &= texts.size() >= kLong && texts.front().match == TextCondition::Whole && std::ranges::none_of(texts, &TextCondition::is_range);
        }
    std::erase_if(lists, [](const auto& list) { return !list.second.is_sound; });

    std::size_t size = 0;
    for (const auto& [key, list] : lists)
        size += list.count;
    Filter filter = {{Bits(BytesFor(t.texts.size())), Bits(BytesFor(t.texts_any_case.size()))}, Bits(std::bit_ceil(BytesFor(size * kBitsPerText)))};
    for (const auto& [key, list] : lists)
    {
        const auto& [kind, first] = key;
        SetBit(filter.lists[PlaceOf(kind)], first);
        for (const TextCondition& text : TextsOf(t, kind, first, list.count))
            SetBit(filter.texts, PlaceInFilter(util::HashInAnyCase(t.pool.c_str() + text.offset), kind, first, filter.texts.size()));
    }
    return filter;
}

}

std::uint32_t CIndexedToken::Hash() const
{
    if (m_hash == 0)
        m_hash = util::HashInAnyCase(m_token->m_text);
    return m_hash;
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
    const Filter filter = MakeFilter(t);
    for (const Bits* bits : {&filter.lists[0], &filter.lists[1], &filter.texts})
        block.insert(block.end(), bits->begin(), bits->end());
    return block;
}

CPatternIndex::CPatternIndex(const CBlock& block, const StoredPatterns& patterns)
{
    util::CByteReader in(block.Bytes());
    const std::size_t rowBytes = RowBytes(patterns.patterns.size());
    std::uint32_t version = 0;
    std::span<const std::byte> rows, filter;
    std::array<std::span<const std::byte>, 2> lists;
    if (!in.Read(version) || version != kVersion || !in.Take(kRows * rowBytes, rows) || !in.Take(BytesFor(patterns.texts.size()), lists[0]) ||
        !in.Take(BytesFor(patterns.texts_any_case.size()), lists[1]) || !in.Take(in.Remaining(), filter) || !std::has_single_bit(filter.size()))
        return;
    m_block = block;
    m_row_bytes = rowBytes;
    m_lists = lists;
    m_filter = filter;
}

bool CPatternIndex::MayBeIn(TokenCondition::Kind kind, std::uint32_t first, const CIndexedToken& token) const
{
    return !HasBit(m_lists[PlaceOf(kind)], first) || HasBit(m_filter, PlaceInFilter(token.Hash(), kind, first, m_filter.size()));
}

CPatternIndex::Rows CPatternIndex::RowsOf(Tokens tokens) const
{
    static const CToken kNoToken;
    static const CIndexedToken kNothing(&kNoToken);
    if (m_block.empty())
        return {};
    const char* const begin = &m_block[sizeof kVersion];
    const auto row = [&](std::size_t number) { return begin + number * m_row_bytes; };
    const CIndexedToken &first = tokens.front(), &second = tokens.size() > 1 ? tokens[1] : kNothing, &third = tokens.size() > 2 ? tokens[2] : kNothing;
    static_assert(kPlaces == 3);
    return {row(first.TextRow()), row(kFirstEndRow + first.EndRow()), row(TypeRow(2, third->m_type)), row(TypeRow(1, second->m_type)),
            row(2 * kTextRows + third.TextRow()), row(kTextRows + second.TextRow())};
}

std::uint64_t CPatternIndex::MayFit(const Rows& rows, std::size_t group)
{
    if (!rows.front())
        return ~std::uint64_t{0};
    const auto load = [&](std::size_t row) { return util::Load<std::uint64_t>(rows[row] + group * sizeof(std::uint64_t)); };
    const std::uint64_t patterns = load(0) & load(1) & load(2);
    return patterns == 0 ? 0 : patterns & load(3) & load(4) & load(5);
}

}
