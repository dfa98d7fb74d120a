#include "frontend/text/patterns.h"

#include "util/bisect.h"
#include "util/byte_reader.h"
#include "util/characters.h"
#include "util/strings.h"
#include "util/unicode.h"

#include <algorithm>
#include <bit>
#include <cstring>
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

std::uint16_t TypeOf(const PatternEntry& entry) { return entry.type; }

// The rest is looked at when it is needed: most patterns never are.
bool IsSound(const StoredPatterns& t, std::span<const PatternEntry> entries)
{
    return std::ranges::is_sorted(entries, std::less_equal<>{}, TypeOf) && std::ranges::all_of(entries, [&](const PatternEntry& e) {
        return e.count == StoredPatterns::Part(t.patterns, e.first, e.count).size();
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

bool MatchesDecimal(std::span<const DecimalCondition> numbers, const StoredPatterns& tables, const std::string& text)
{
    if (numbers.empty())
        return false;
    const auto compare = [&](std::size_t offset, std::uint8_t length) {
        const std::string_view number = tables.Piece(offset, length);
        return NSTRCMP(text.c_str(), static_cast<std::uint32_t>(text.size()), number.data(), static_cast<std::uint32_t>(number.size()));
    };
    const bool isRange = numbers.front().last_length != 0;
    const bool isAtLeast = numbers.front().at_least != 0;
    return Matches(numbers, [&](const DecimalCondition& number) {
        const int order = compare(number.offset, number.length);
        if (order < 0 || (!isAtLeast && !isRange))
            return order;
        return isAtLeast ? 0 : std::max(0, compare(std::size_t{number.offset} + number.length + 1, number.last_length));
    });
}

}

std::uint32_t CTokenPattern::Load(CBlock block, const CBlock& index)
{
    enum Count { TokenEntries, WordEntries, Patterns, Types, Conditions, Lengths, Texts, TextsAnyCase, Decimals, Actions, Unused, Counts };
    std::array<std::uint64_t, Counts> counts{};
    util::CByteReader in(block.Bytes());
    for (std::uint64_t& count : counts)
        if (!in.Read(count))
            return kDataDamaged;
    const auto count = [&](Count which) { return static_cast<std::uint32_t>(counts[which]); };

    StoredPatterns t;
    if (!in.Take(count(TokenEntries), t.token_entries) || !in.Take(count(WordEntries), t.word_entries) ||
        !in.Take(count(Patterns), t.patterns) || !in.Take(count(Actions), t.actions) ||
        !in.Take(count(Conditions), t.conditions) || !in.Take(count(Decimals), t.decimals) ||
        !in.Take(count(TextsAnyCase), t.texts_any_case) || !in.Take(count(Texts), t.texts) ||
        !in.Take(count(Lengths), t.lengths) || !in.Take(count(Types), t.types))
        return kDataDamaged;
    t.pool = block.Text().substr(block.size() - in.Remaining());
    if (!IsSound(t, t.token_entries) || !IsSound(t, t.word_entries))
        return kDataDamaged;

    m_index = CPatternIndex(index, t);
    m_tables = t;
    m_block = std::move(block);
    return 0;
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
    const auto length = static_cast<std::uint8_t>(*m_tables.TextAt(action.operand));
    return m_tables.Piece(std::size_t{action.operand} + 1, length);
}

const TokenPattern* CTokenPattern::SearchTokenPattern(std::span<const PatternEntry> entries, Tokens tokens, std::uint16_t turn) const
{
    const std::uint16_t type = TypeInTurn(tokens.front()->m_type, turn);
    const auto entry = std::ranges::lower_bound(entries, type, {}, TypeOf);
    if (entry == entries.end() || entry->type != type)
        return nullptr;

    // The innermost wish of the markup comes first, patterns for no wish last. A blank
    // belongs to what follows it.
    const CPatternIndex::Rows rows = m_index.RowsOf(tokens);
    const CToken* wisher = tokens.size() > 1 && tokens.front()->m_type == T_WHITESPACE ? tokens[1] : tokens.front();
    if (wisher->m_ssml)
        for (const std::uint8_t context : wisher->m_ssml->m_contexts)
            if (context != CONTEXT_none)
                if (const TokenPattern* pattern = SearchContext(*entry, context, tokens, rows))
                    return pattern;
    return SearchContext(*entry, CONTEXT_none, tokens, rows);
}

const TokenPattern* CTokenPattern::SearchContext(const PatternEntry& entry, std::uint8_t context, Tokens tokens, const CPatternIndex::Rows& rows) const
{
    const std::size_t begin = entry.first, end = begin + entry.count;
    const TokenCondition* failed = nullptr;  // by the first token; many patterns in a row ask the same of it
    for (std::size_t group = begin / 64; group * 64 < end; ++group)
        for (std::uint64_t left = CPatternIndex::MayFit(rows, group); left != 0; left &= left - 1)
        {
            const std::size_t i = group * 64 + static_cast<std::size_t>(std::countr_zero(left));
            if (i >= begin && i < end && m_tables.patterns[i].context == context && Fits(m_tables.patterns[i], tokens, failed))
                return &m_tables.patterns[i];
        }
    return nullptr;
}

bool CTokenPattern::Fits(const TokenPattern& pattern, Tokens tokens, const TokenCondition*& failed) const
{
    if (pattern.tokens > tokens.size())
        return false;
    const auto types = StoredPatterns::Part(m_tables.types, pattern.first_type, pattern.tokens);
    const auto conditions = StoredPatterns::Part(m_tables.conditions, pattern.first_condition, pattern.tokens);
    if (types.size() != pattern.tokens || conditions.size() != pattern.tokens)
        return false;
    if (failed && !conditions.empty() && conditions.front() == *failed)
        return false;
    for (std::size_t i = 0; i < types.size(); ++i)
        if (tokens[i]->m_type != types[i].type)
            return false;
    for (std::size_t i = 0; i < conditions.size(); ++i)
        if (!Meets(conditions[i], tokens[i]))
        {
            if (i == 0)
                failed = &conditions[i];
            return false;
        }
    return true;
}

bool CTokenPattern::Meets(const TokenCondition& c, const CIndexedToken& token) const
{
    using Condition = TokenCondition;
    const std::string& text = token->m_text;
    const auto part = [&](const auto& all, Condition::Kind kind) { return StoredPatterns::Part(all, c.first[kind], c.count[kind]); };
    if (c.count[Condition::Length] && !MatchesLength(part(m_tables.lengths, Condition::Length), text.size()))
        return false;
    if (c.count[Condition::Decimal] && !MatchesDecimal(part(m_tables.decimals, Condition::Decimal), m_tables, text))
        return false;
    const auto isIn = [&](const auto& all, Condition::Kind kind) {
        return c.count[kind] > 0 && m_index.MayBeIn(kind, c.first[kind], token) && CheckTexts(part(all, kind), kind == Condition::TextAnyCase, text);
    };
    return c.count[Condition::Text] + c.count[Condition::TextAnyCase] == 0 || isIn(m_tables.texts, Condition::Text) || isIn(m_tables.texts_any_case, Condition::TextAnyCase);
}

bool CTokenPattern::CheckTexts(std::span<const TextCondition> texts, bool anyCase, const std::string& text) const
{
    if (texts.empty())
        return false;

    const auto compare = [&](const char* a, const char* b) { return anyCase ? util::CompareInList(a, b) : std::strcmp(a, b); };
    const auto comparePrefix = [&](const char* a, const char* b, std::uint8_t length) {
        return anyCase ? STRNICMP(a, b, length) : std::strncmp(a, b, length);
    };
    if (texts.front().match == TextCondition::Whole)
        return Matches(texts, [&](const TextCondition& entry) {
            const int order = compare(text.c_str(), m_tables.TextAt(entry.offset));
            return entry.is_range && order > 0 ? std::max(0, compare(text.c_str(), m_tables.TextAt(std::size_t{entry.offset} + entry.length + 1))) : order;
        });

    // A suffix is the prefix of the reversed text.
    std::string reversed;
    if (texts.front().match == TextCondition::Suffix)
        reversed.assign(text.rbegin(), text.rbegin() + static_cast<std::ptrdiff_t>(std::min<std::size_t>(text.size(), 255)));
    const std::string& begin = texts.front().match == TextCondition::Suffix ? reversed : text;
    return Matches(texts, [&](const TextCondition& entry) {
        return entry.length <= begin.size() ? comparePrefix(begin.c_str(), m_tables.TextAt(entry.offset), entry.length)
                                            : compare(begin.c_str(), m_tables.TextAt(entry.offset));
    });
}

}
