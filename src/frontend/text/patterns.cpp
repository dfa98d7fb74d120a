#include "frontend/text/patterns.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/characters.h"
#include "util/strings.h"
#include "util/unicode.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <optional>
#include <ranges>
#include <utility>

namespace qlv::frontend {

namespace {

constexpr auto kContexts = std::to_array<const char*>({
    "O", "SSML.CARDINAL", "SSML.ORDINAL", "SSML.DIGITS", "SSML.SPELL-OUT", "SSML.FRACTION", "SSML.TIME",
    "SSML.DATE.D", "SSML.DATE.DM", "SSML.DATE.DMY", "SSML.DATE.M", "SSML.DATE.MD", "SSML.DATE.MDY",
    "SSML.DATE.MY", "SSML.DATE.Y", "SSML.DATE.YM", "SSML.DATE.YMD",
});
static_assert(kContexts.size() == CONTEXT_date_ymd + 1);

// ---- Loading ----

static_assert(sizeof(PatternEntry) == 8 && sizeof(TokenPattern) == 16 && sizeof(TokenCondition) == 24 &&
              sizeof(LengthRange) == 2 && sizeof(TextCondition) == 8 && sizeof(DecimalCondition) == 8 &&
              sizeof(PatternAction) == 12, "records lie in memory as they are stored");

template<class T>
bool Holds(const std::vector<T>& records, std::uint32_t first, std::uint32_t count)
{
    return first <= records.size() && count <= records.size() - first;
}

bool HoldsText(const std::string& pool, std::uint64_t offset, std::uint32_t length)
{
    return offset + length < pool.size() && pool[offset + length] == 0;
}

bool IsSound(const PatternTables& t, const std::vector<PatternEntry>& entries)
{
    return std::ranges::is_sorted(entries, std::less_equal<>{}, &PatternEntry::type) &&
           std::ranges::all_of(entries, [&](const PatternEntry& e) {
               return Holds(t.patterns, e.first, e.count) &&
                      std::ranges::is_sorted(t.patterns.begin() + e.first, t.patterns.begin() + e.first + e.count,
                                             std::greater<>{}, &TokenPattern::context);
           });
}

bool IsSound(const PatternTables& t, const std::vector<TextCondition>& texts)
{
    return std::ranges::all_of(texts, [&](const TextCondition& text) {
        return HoldsText(t.pool, text.offset, text.length) &&
               (!text.is_range || std::uint64_t{text.offset} + text.length + 1 <= t.pool.size());
    });
}

// Records may be shared, but damaged ones may all claim the same many others, and checking
// them would never end.
template<class T, class Count>
bool ClaimsFew(const std::vector<T>& records, Count count)
{
    std::uint64_t claimed = 0;
    for (const T& record : records)
        claimed += count(record);
    return claimed <= 1'000'000;
}

bool IsSound(const PatternTables& t)
{
    using Condition = TokenCondition;
    const auto patternsOf = [](const PatternEntry& e) { return e.count; };
    const auto textsOf = [](const Condition& c) { return c.count[Condition::Text] + c.count[Condition::TextAnyCase]; };
    return ClaimsFew(t.token_entries, patternsOf) && ClaimsFew(t.word_entries, patternsOf) && ClaimsFew(t.conditions, textsOf) &&
           IsSound(t, t.token_entries) && IsSound(t, t.word_entries) && IsSound(t, t.texts) && IsSound(t, t.texts_any_case) &&
           std::ranges::all_of(t.patterns, [&](const TokenPattern& p) {
               return Holds(t.types, p.first_type, p.tokens) && Holds(t.conditions, p.first_condition, p.tokens) &&
                      Holds(t.actions, p.first_action, p.actions);
           }) &&
           std::ranges::all_of(t.conditions, [&](const Condition& c) {
               return Holds(t.lengths, c.first[Condition::Length], c.count[Condition::Length]) &&
                      Holds(t.texts, c.first[Condition::Text], c.count[Condition::Text]) &&
                      Holds(t.texts_any_case, c.first[Condition::TextAnyCase], c.count[Condition::TextAnyCase]) &&
                      Holds(t.decimals, c.first[Condition::Decimal], c.count[Condition::Decimal]);
           }) &&
           std::ranges::all_of(t.decimals, [&](const DecimalCondition& d) {
               return HoldsText(t.pool, d.offset, d.length) &&
                      HoldsText(t.pool, std::uint64_t{d.offset} + d.length + 1, d.last_length);
           }) &&
           std::ranges::all_of(t.actions, [&](const PatternAction& a) {
               switch (a.opcode)
               {
               case PatternAction::Literal: case PatternAction::LiteralSpelled: case PatternAction::LiteralPhonemes:
               case PatternAction::TokenLiteral:
                   return a.operand < t.pool.size() &&
                          static_cast<std::uint8_t>(t.pool[a.operand]) < t.pool.size() - a.operand;
               default:
                   return true;
               }
           });
}

// ---- Conditions ----

// Whether an entry matches: `compare` answers where the text stands to one.
template<class T, class Compare>
bool Matches(std::span<const T> entries, Compare compare)
{
    return util::Bisect(static_cast<std::uint32_t>(entries.size()), [&](std::uint32_t i) { return compare(entries[i]); }).has_value();
}

bool MatchesLength(std::span<const LengthRange> ranges, std::size_t length)
{
    return Matches(ranges, [&](const LengthRange& range) { return length < range.low ? -1 : length > range.high ? 1 : 0; });
}

bool MatchesDecimal(std::span<const DecimalCondition> numbers, const std::string& pool, const std::string& text)
{
    const auto compare = [&](std::uint32_t offset, std::uint8_t length) {
        return NSTRCMP(text.c_str(), static_cast<std::uint32_t>(text.size()), pool.c_str() + offset, length);
    };
    const bool isRange = numbers.front().last_length != 0;
    const bool isAtLeast = numbers.front().at_least != 0;
    return Matches(numbers, [&](const DecimalCondition& number) {
        const int order = compare(number.offset, number.length);
        if (order < 0 || (!isAtLeast && !isRange))
            return order;
        return isAtLeast ? 0 : std::max(0, compare(number.offset + number.length + 1, number.last_length));
    });
}

// ---- Which patterns may fit ----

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
        end += util::FirstBytes(text.substr(end)).size();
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
            return sum % 64;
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
    constexpr std::size_t kMost = 32;  // more texts leave few rows out

    std::uint64_t rows = 0;
    for (const auto& [all, kind] : {std::pair(&t.texts, TokenCondition::Text), std::pair(&t.texts_any_case, TokenCondition::TextAnyCase)})
    {
        const auto texts = std::span(*all).subspan(condition.first[kind], condition.count[kind]);
        if (texts.size() > kMost)
            return kAnyText;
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

std::uint32_t CTokenPattern::Load(std::span<const std::byte> block)
{
    enum Count { TokenEntries, WordEntries, Patterns, Types, Conditions, Lengths, Texts, TextsAnyCase, Decimals, Actions, Unused, Counts };
    std::array<std::uint64_t, Counts> counts{};
    util::CByteReader in(block);
    for (std::uint64_t& count : counts)
        if (!in.Read(count))
            return kDataDamaged;
    const auto count = [&](Count which) { return static_cast<std::uint32_t>(counts[which]); };

    PatternTables t;
    std::span<const std::byte> pool;
    if (!in.Read(count(TokenEntries), t.token_entries) || !in.Read(count(WordEntries), t.word_entries) ||
        !in.Read(count(Patterns), t.patterns) || !in.Read(count(Actions), t.actions) ||
        !in.Read(count(Conditions), t.conditions) || !in.Read(count(Decimals), t.decimals) ||
        !in.Read(count(TextsAnyCase), t.texts_any_case) || !in.Read(count(Texts), t.texts) ||
        !in.Read(count(Lengths), t.lengths) || !in.Read(count(Types), t.types) ||
        !in.Take(in.Remaining(), pool))
        return kDataDamaged;
    t.pool.assign(reinterpret_cast<const char*>(pool.data()), pool.size());
    if (!IsSound(t))
        return kDataDamaged;
    for (PatternAction& action : t.actions)
        if (action.mark > BREAK_markup)
            action.mark = BREAK_unset;

    m_tables = std::move(t);
    FillRows();
    return 0;
}

void CTokenPattern::FillRows()
{
    const PatternTables& t = m_tables;
    m_row_size = t.patterns.size() / 64 + 1;
    m_rows.assign(PlaceOfRow(kPlaces, kTextRows), 0);
    for (std::size_t i = 0; i < t.patterns.size(); ++i)
    {
        std::uint64_t ends = t.patterns[i].tokens > 0 ? EndRowsOf(t, t.conditions[t.patterns[i].first_condition]) : kAnyText;
        for (; ends != 0; ends &= ends - 1)
            m_rows[PlaceOfRow(kPlaces, static_cast<std::size_t>(std::countr_zero(ends))) + i / 64] |= std::uint64_t{1} << i % 64;
    }
    for (std::size_t place = 0; place < kPlaces; ++place)
        for (std::size_t word = 0; word < m_row_size; ++word)
        {
            const auto bitsOf = [&](std::size_t row) -> std::uint64_t& { return m_rows[PlaceOfRow(place, row) + word]; };
            std::uint64_t anyType = 0, anyText = 0;  // patterns that stand in all rows
            for (std::size_t i = word * 64; i < std::min(word * 64 + 64, t.patterns.size()); ++i)
            {
                const TokenPattern& pattern = t.patterns[i];
                const std::uint64_t bit = std::uint64_t{1} << i % 64;
                const bool isFree = place >= pattern.tokens;
                (isFree ? anyType : bitsOf(t.types[pattern.first_type + place] % kTypeRows)) |= bit;
                std::uint64_t texts = isFree ? kAnyText : TextRowsOf(t, t.conditions[pattern.first_condition + place]);
                if (texts == kAnyText)
                    anyText |= bit;
                else
                    for (; texts != 0; texts &= texts - 1)
                        bitsOf(kTypeRows + static_cast<std::size_t>(std::countr_zero(texts))) |= bit;
            }
            for (std::size_t row = 0; row < kTypeRows + kTextRows; ++row)
                bitsOf(row) |= row < kTypeRows ? anyType : anyText;
        }
}

CTokenPattern::Rows CTokenPattern::RowsOf(Tokens tokens) const
{
    static const CToken kNoToken;
    Rows rows{};
    for (std::size_t place = 0; place < kPlaces; ++place)
    {
        const CToken& token = place < tokens.size() ? *tokens[place] : kNoToken;
        rows[2 * place] = &m_rows[PlaceOfRow(place, token.m_type % kTypeRows)];
        rows[2 * place + 1] = &m_rows[PlaceOfRow(place, kTypeRows + TextRowOf(token.m_text).value_or(0))];
    }
    rows.back() = &m_rows[PlaceOfRow(kPlaces, EndRowOf(std::views::reverse(tokens.front()->m_text)).value_or(0))];
    return rows;
}

const char* CTokenPattern::GetContext(std::uint8_t id)
{
    return id < kContexts.size() ? kContexts[id] : nullptr;
}

std::uint8_t CTokenPattern::GetContextID(std::string_view name)
{
    const std::string wanted(name);
    const auto context = std::ranges::find_if(kContexts, [&](const char* known) { return STRICMP(known, wanted.c_str()) == 0; });
    return static_cast<std::uint8_t>(context == kContexts.end() ? 0 : context - kContexts.begin());
}

std::string_view CTokenPattern::Literal(const PatternAction& action) const
{
    const auto length = static_cast<std::uint8_t>(m_tables.pool[action.operand]);
    return std::string_view(m_tables.pool).substr(action.operand + 1, length);
}

const TokenPattern* CTokenPattern::SearchTokenPattern(std::span<const PatternEntry> entries, Tokens tokens) const
{
    const auto entry = std::ranges::lower_bound(entries, tokens.front()->m_type, {}, &PatternEntry::type);
    if (entry == entries.end() || entry->type != tokens.front()->m_type)
        return nullptr;

    // The innermost wish of the markup comes first, patterns for no wish last. A blank
    // belongs to what follows it.
    const Rows rows = RowsOf(tokens);
    const CToken* wisher = tokens.size() > 1 && tokens.front()->m_type == T_WHITESPACE ? tokens[1] : tokens.front();
    if (wisher->m_ssml)
        for (const std::uint8_t context : wisher->m_ssml->m_contexts)
            if (context != CONTEXT_none)
                if (const TokenPattern* pattern = SearchContext(*entry, context, tokens, rows))
                    return pattern;
    return SearchContext(*entry, CONTEXT_none, tokens, rows);
}

const TokenPattern* CTokenPattern::SearchContext(const PatternEntry& entry, std::uint8_t context, Tokens tokens, const Rows& rows) const
{
    const std::vector<TokenPattern>& patterns = m_tables.patterns;
    const auto wished = std::ranges::equal_range(std::span(patterns).subspan(entry.first, entry.count), context, std::greater<>{}, &TokenPattern::context);
    const auto begin = static_cast<std::size_t>(wished.data() - patterns.data()), end = begin + wished.size();
    for (std::size_t word = begin / 64; word * 64 < end; ++word)
        for (std::uint64_t left = rows[0][word] & rows[1][word] & rows[2][word] & rows[3][word] & rows[4][word] & rows[5][word] & rows[6][word]; left != 0; left &= left - 1)
        {
            const std::size_t i = word * 64 + static_cast<std::size_t>(std::countr_zero(left));
            if (i >= begin && i < end && Fits(patterns[i], tokens))
                return &patterns[i];
        }
    return nullptr;
}

bool CTokenPattern::Fits(const TokenPattern& pattern, Tokens tokens) const
{
    using Condition = TokenCondition;
    if (pattern.tokens > tokens.size())
        return false;
    for (std::size_t i = 0; i < pattern.tokens; ++i)
        if (tokens[i]->m_type != m_tables.types[pattern.first_type + i])
            return false;
    for (std::size_t i = 0; i < pattern.tokens; ++i)
    {
        const std::string& text = tokens[i]->m_text;
        const Condition& c = m_tables.conditions[pattern.first_condition + i];
        const auto part = [&](const auto& all, Condition::Kind kind) { return std::span(all).subspan(c.first[kind], c.count[kind]); };
        if (c.count[Condition::Length] && !MatchesLength(part(m_tables.lengths, Condition::Length), text.size()))
            return false;
        if (c.count[Condition::Decimal] && !MatchesDecimal(part(m_tables.decimals, Condition::Decimal), m_tables.pool, text))
            return false;
        if (c.count[Condition::Text] + c.count[Condition::TextAnyCase] > 0 &&
            !CheckTexts(c, Condition::Text, text) && !CheckTexts(c, Condition::TextAnyCase, text))
            return false;
    }
    return true;
}

bool CTokenPattern::CheckTexts(const TokenCondition& condition, TokenCondition::Kind kind, const std::string& text) const
{
    const bool anyCase = kind == TokenCondition::TextAnyCase;
    const auto texts = std::span(anyCase ? m_tables.texts_any_case : m_tables.texts).subspan(condition.first[kind], condition.count[kind]);
    if (texts.empty())
        return false;

    const auto compare = [&](const char* a, const char* b) { return anyCase ? util::CompareInList(a, b) : std::strcmp(a, b); };
    const auto comparePrefix = [&](const char* a, const char* b, std::uint8_t length) {
        return anyCase ? STRNICMP(a, b, length) : std::strncmp(a, b, length);
    };
    const char* pool = m_tables.pool.c_str();
    if (texts.front().match == TextCondition::Whole)
        return Matches(texts, [&](const TextCondition& entry) {
            const char* first = pool + entry.offset;
            const int order = compare(text.c_str(), first);
            return entry.is_range && order > 0 ? std::max(0, compare(text.c_str(), first + entry.length + 1)) : order;
        });

    // A suffix is the prefix of the reversed text.
    std::string reversed;
    if (texts.front().match == TextCondition::Suffix)
        reversed.assign(text.rbegin(), text.rbegin() + static_cast<std::ptrdiff_t>(std::min<std::size_t>(text.size(), 255)));
    const std::string& begin = texts.front().match == TextCondition::Suffix ? reversed : text;
    return Matches(texts, [&](const TextCondition& entry) {
        return entry.length <= begin.size() ? comparePrefix(begin.c_str(), pool + entry.offset, entry.length)
                                            : compare(begin.c_str(), pool + entry.offset);
    });
}

}
