/*
 * Cuts a line of KS text into syllables and runs of other text, then decides behind each piece
 * whether a blank belongs there. ReadSpacingTokens makes the pieces, CSpacer searches for the
 * likeliest course of borders with the probabilities that CContexts holds under PackContext's
 * keys, and RunFixSpace writes the pieces out with the chosen blanks. The model is one object for
 * the process, so LoadFixSpace must succeed before RunFixSpace can answer anything but Failed.
 */
#include "korean/text/normalise/word_spacing.h"

#include "korean/text/codes/ks_text.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>

namespace qlv::korean {

namespace {

// The longest context is syllable, border, syllable, border, syllable; PackContext gives two bytes
// to each pair and to the last syllable, 2 + 2 + 2 = 6.
constexpr std::size_t kLongestKey = 6;
constexpr double kSmoothingFactor = 0.95;
constexpr double kSyllables = 2355;

// How likely an item is behind others, by their packed key.
class CContexts
{
public:
    bool Load(const DataFiles& files)
    {
        const std::optional<CFileBytes> bytes = files("smsdb.dat");
        if (!bytes)
            return false;
        util::CByteReader in(*bytes);
        std::uint32_t sizes[kLongestKey][2];
        for (auto& [probabilities, keys] : sizes)
            if (!in.Read(probabilities) || !in.Read(keys))
                return false;
        for (std::size_t i = 0; i < kLongestKey; ++i)
        {
            Table& table = m_tables[i];
            const std::uint32_t count = sizes[i][0] / sizeof(float);
            std::span<const std::byte> keys;
            // Table i has keys of i + 1 bytes: 8 bytes of floats are 2 entries, which need exactly
            // 6 bytes of keys in the third table. The product is taken in 64 bits so that a huge
            // count can't wrap round to a matching size.
            if (sizes[i][0] % sizeof(float) != 0 || std::uint64_t{count} * (i + 1) != sizes[i][1] ||
                !in.Read(count, table.probabilities) || !in.Take(sizes[i][1], keys))
                return false;
            table.keys.resize(count);
            for (std::uint32_t k = 0; k < count; ++k)
                table.keys[k] = Number({reinterpret_cast<const char*>(keys.data()) + k * (i + 1), i + 1});
            // Find halves its way through the keys, which needs them ascending; duplicates pass.
            if (!std::ranges::is_sorted(table.keys))
                return false;
            // starts[x] is where keys whose first two bytes are x or more begin. The extra entry
            // 0x10000 lies above any key and holds the count, so Find can read the start behind
            // 0xFFFF too.
            for (std::size_t first = 0; first < table.starts.size(); ++first)
                table.starts[first] = static_cast<std::uint32_t>(
                    std::ranges::lower_bound(table.keys, std::uint64_t{first} << kRest) - table.keys.begin());
            // A NaN fails these comparisons and is refused as well.
            const auto isProbability = [](float p) { return p >= 0 && p <= 1; };
            if (!std::ranges::all_of(table.probabilities, isProbability))
                return false;
        }
        return true;
    }

    // Answers 0 for an unknown, empty or too long key. For C0 19 C4 A4 it searches the four-byte
    // keys from starts[0xC019] up to starts[0xC01A].
    double Find(std::string_view key) const
    {
        if (key.empty() || key.size() > kLongestKey)
            return 0;
        const Table& table = m_tables[key.size() - 1];
        const std::uint64_t number = Number(key);
        const auto begin = table.keys.begin() + table.starts[number >> kRest], end = table.keys.begin() + table.starts[(number >> kRest) + 1];
        const auto found = std::lower_bound(begin, end, number);
        return found != end && *found == number ? table.probabilities[static_cast<std::size_t>(found - table.keys.begin())] : 0;
    }

private:
    static constexpr int kRest = 32;  // bits behind the first two bytes

    // The key's bytes from the first on, in order like the keys; zeros behind them.
    static std::uint64_t Number(std::string_view key)
    {
        // The one-byte key 80 becomes 0x800000000000. The zeros can't mix it up with the key 80
        // 00, since each length has its own table.
        std::uint64_t number = 0;
        for (std::size_t i = 0; i < kLongestKey; ++i)
            number = number << 8 | (i < key.size() ? static_cast<std::uint8_t>(key[i]) : 0);
        return number;
    }

    struct Table
    {
        std::vector<std::uint64_t> keys;
        std::vector<float> probabilities;
        std::array<std::uint32_t, 0x10001> starts;  // of the keys that begin with these two bytes
    };
    std::array<Table, kLongestKey> m_tables;
};

std::unique_ptr<const CContexts> g_contexts;

// How likely the last item is behind the others, mixed with what fewer of them tell.
double GetInterpolationProb(const CContexts& contexts, std::span<const SpacingItem> items)
{
    // Each step drops the oldest item and gives the shorter context a twentieth of the weight. If
    // no key is found, a lone border still gets 0.05 * 0.5 = 0.025, so the result stays above 0
    // and its logarithm finite. `items` must not be empty.
    const double rest = items.size() > 1 ? GetInterpolationProb(contexts, items.subspan(1))
                      : items[0].isBorder ? 0.5 : 1 / kSyllables;
    return kSmoothingFactor * contexts.Find(PackContext(items)) + (1 - kSmoothingFactor) * rest;
}

// A state holds the borders behind the last three tokens: bit 0 that of the token at hand.
constexpr std::size_t kStates = 8;
constexpr double kImpossible = -std::numeric_limits<double>::infinity();

class CSpacer
{
public:
    CSpacer(const CContexts& contexts, std::span<const SpacingToken> tokens) : m_contexts(contexts), m_tokens(tokens) {}

    // Whether a blank follows each token.
    std::vector<bool> Decide()
    {
        std::array<double, kStates> scores;
        for (std::size_t s = 0; s < kStates; ++s)
            scores[s] = s & 1 ? 0 : kImpossible;  // the line's start counts as a blank
        std::vector<std::uint8_t> choices;        // bit j: states 2j and 2j + 1 come from j + 4
        choices.reserve(m_tokens.size());
        for (std::size_t i = 0; i < m_tokens.size(); ++i)
        {
            std::array<double, kStates> next;
            std::uint8_t choice = 0;
            for (std::size_t j = 0; j < kStates / 2; ++j)
            {
                // A new state is the old one shifted by a border, so 2j and 2j + 1 come from j or
                // j + 4, which differ only in the border three tokens back. No context reaches
                // that far, so keeping the better of the two is enough. On a tie j + 4 wins.
                const bool isLater = scores[j] <= scores[j + 4];
                choice = static_cast<std::uint8_t>(choice | isLater << j);
                const double score = scores[isLater ? j + 4 : j] + SyllableScore(i, 2 * j);
                for (std::size_t border = 0; border < 2; ++border)
                    next[2 * j + border] = score + BorderScore(i, 2 * j + border);
            }
            scores = next;
            choices.push_back(choice);
        }
        std::size_t state = static_cast<std::size_t>(std::ranges::max_element(scores) - scores.begin());
        std::vector<bool> blanks(m_tokens.size());
        // Walks back from the best last state. The stored bit restores the border that was shifted
        // out: state 5 comes from 2, or from 6 if bit 2 of the choice is set.
        for (std::size_t i = m_tokens.size(); i-- > 0;)
        {
            blanks[i] = state & 1;
            state = state / 2 + (choices[i] >> (state / 2) & 1) * 4;
        }
        return blanks;
    }

private:
    // Three tokens with their borders, less at the line's start.
    struct Context
    {
        std::array<SpacingItem, 6> items;
        std::size_t first;
    };
    // Fills from the right, so token i is item 4 and its border item 5 wherever the line begins.
    // `first` is 4 for the first token, 2 for the second and 0 from the third on; callers must
    // leave out the items before it.
    Context ContextOf(std::size_t i, std::size_t state) const
    {
        const std::size_t known = std::min<std::size_t>(i, 2);
        Context context{{}, 2 * (2 - known)};
        for (std::size_t back = 0; back <= known; ++back)
        {
            context.items[2 * (2 - back)] = {false, m_tokens[i - back].code};
            context.items[2 * (2 - back) + 1] = {true, state >> back & 1 ? spacing::Blank : spacing::Joined};
        }
        return context;
    }

    double SyllableScore(std::size_t i, std::size_t state) const
    {
        const Context context = ContextOf(i, state);
        return std::log(GetInterpolationProb(m_contexts, std::span(context.items).subspan(context.first, 5 - context.first)));
    }

    double BorderScore(std::size_t i, std::size_t state) const
    {
        // Other text keeps its own blanks.
        const bool isBeforeOther = i + 1 < m_tokens.size() && !m_tokens[i + 1].isSyllable;
        // Joined stays possible everywhere, so some path is left. The line's last syllable may get
        // a blank, as nothing follows it.
        if ((state & 1) && (!m_tokens[i].isSyllable || isBeforeOther))
            return kImpossible;
        const Context context = ContextOf(i, state);
        // Drops the oldest token as well, which keeps the context to five items.
        return std::log(GetInterpolationProb(m_contexts, std::span(context.items).subspan(std::max<std::size_t>(context.first, 1))));
    }

    const CContexts& m_contexts;
    std::span<const SpacingToken> m_tokens;
};

bool IsBlank(KsChar c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

}

int LoadFixSpace(const DataFiles& files)
{
    g_contexts.reset();
    // Built apart and handed over only when complete, so a half-read model is never used. It lives
    // on the heap, for the six `starts` alone take about 1.5 MB.
    auto contexts = std::make_unique<CContexts>();
    if (!contexts->Load(files))
        return 0;
    g_contexts = std::move(contexts);
    return 1;
}

void UnLoadFixSpace() { g_contexts.reset(); }

std::vector<SpacingToken> ReadSpacingTokens(std::string_view line)
{
    std::vector<SpacingToken> tokens;
    std::string other;
    // A single blank between syllables isn't text: the model decides on it.
    const auto closeOther = [&](bool isEnd) {
        // A lone space at the line's start or end is dropped. Between syllables it is noted in
        // hasBlank, which CSpacer doesn't look at.
        if (other == " ")
        {
            if (!tokens.empty() && !isEnd)
                tokens.back().hasBlank = true;
        }
        else if (!other.empty())
        {
            const bool beginsBlank = other.front() == ' ', endsBlank = other.back() == ' ';
            tokens.push_back({other, beginsBlank ? (endsBlank ? spacing::Blanks : spacing::BlankToSigns)
                                                 : (endsBlank ? spacing::SignsToBlank : spacing::Signs), false, false});
        }
        other.clear();
    };
    for (std::size_t at = 0; at < line.size(); at += CharSize(line, at))
    {
        const KsChar c = CharAt(line, at);
        const std::string_view text = line.substr(at, CharSize(line, at));
        if (IsHangulSyllable(c))
        {
            closeOther(/*isEnd=*/false);
            // A row has 94 syllables. 0xB0A1 has place 0 and code 6; 0xB3AA has place 3 * 94 + 9 =
            // 291 and code 297.
            const int place = ((c >> 8) - 0xB0) * 94 + (c & 0xFF) - 0xA1;
            const int code = IsKsc(c) ? spacing::FirstSyllable + place : +spacing::RareSyllable;
            tokens.push_back({std::string(text), static_cast<std::uint16_t>(code), true, false});
        }
        else if (!IsBlank(c))
            other += text;
        else if (!other.ends_with(' '))
            other += ' ';
    }
    closeOther(/*isEnd=*/true);
    return tokens;
}

// The top bits of the first byte tell what leads a pair: 0x00 a joined border, 0x80 a blank, 0x40
// other text or a rare syllable, 0xC0 a syllable of KS X 1001. The model's keys must be packed the
// same way to be found.
std::string PackContext(std::span<const SpacingItem> items)
{
    std::string key;
    const auto add = [&key](int byte) { key += static_cast<char>(byte); };
    for (std::size_t i = 0; i < items.size(); i += 2)
    {
        const SpacingItem first = items[i];
        const bool hasSecond = i + 1 < items.size();
        const int second = hasSecond ? items[i + 1].code : 0;
        if (first.isBorder)
        {
            const int blank = first.code == spacing::Blank ? 0x80 : 0;
            add(blank + (second >> 8));
            if (hasSecond)
                add(second);
        }
        else
        {
            add((first.code >= spacing::FirstSyllable ? 0xC0 : 0x40) + (first.code >> 6));
            // The shift leaves two low bits for the border. Code 297 gives C4 A4 alone and C4 A5
            // with a joined border behind it; the cast in `add` cuts off the higher bits.
            add((first.code << 2) + second);
        }
    }
    return key;
}

Spacing RunFixSpace(std::string_view line, std::string& output)
{
    if (!g_contexts)
        return Spacing::Failed;
    const std::vector<SpacingToken> tokens = ReadSpacingTokens(line);
    const std::vector<bool> blanks = CSpacer(*g_contexts, tokens).Decide();
    // The tokens own their text, so `line` is no longer needed here. Without a model `output` is
    // left as it was.
    output.clear();
    for (std::size_t i = 0; i < tokens.size(); ++i)
    {
        output += tokens[i].text;
        if (blanks[i])
            output += ' ';
    }
    constexpr std::size_t kShortLine = 10;
    // Pieces are counted, not bytes. A Short line has been spaced all the same.
    return tokens.size() < kShortLine ? Spacing::Short : Spacing::Spaced;
}

}
