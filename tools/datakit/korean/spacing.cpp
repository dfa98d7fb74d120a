#include "datakit/korean/spacing.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/normalise/word_spacing.h"

#include <algorithm>
#include <array>
#include <map>
#include <span>
#include <string_view>
#include <unordered_map>

namespace qlv::datakit {

namespace {

using korean::SpacingItem;
namespace spacing = korean::spacing;

constexpr std::size_t kLongest = 5;    // items in a sequence
constexpr std::size_t kKeySizes = 6;
constexpr double kOften = 1.5;         // most syllables come once behind others, and tell little
constexpr double kSmoothing = 0.95;    // the engine's: the rest comes from the shorter sequence

struct Sequence
{
    std::array<SpacingItem, kLongest> items;
    double count = 0;

    // What the engine is to find likely, and what must be stored for that.
    double expected = 0, stored = 0;
};

class CSpacingModel
{
public:
    void Count(std::string_view line, double weight)
    {
        std::vector<SpacingItem> items = {{true, spacing::Blank}};  // before the line
        for (const korean::SpacingToken& token : korean::ReadSpacingTokens(korean::Ks(line)))
        {
            items.push_back({false, token.code});
            items.push_back({true, token.hasBlank ? spacing::Blank : spacing::Joined});
        }
        items.back().code = spacing::Blank;  // the line's end
        for (std::size_t end = 2; end <= items.size(); ++end)
            for (std::size_t size = 1; size <= std::min(end, kLongest); ++size)
                Find(std::span(items).subspan(end - size, size)).count += weight;
    }

    void Finish()
    {
        for (std::size_t size = 1; size <= kLongest; ++size)
        {
            // All that follow the same items, together.
            std::unordered_map<std::string, std::pair<double, int>> behind;
            for (const auto& [key, sequence] : m_sequences[size - 1])
            {
                auto& [count, kinds] = behind[ContextOf(sequence, size)];
                count += sequence.count;
                kinds += sequence.count > 0;
            }
            for (auto& [key, sequence] : m_sequences[size - 1])
            {
                const auto [all, kinds] = behind[ContextOf(sequence, size)];
                const double shorter = size > 1 ? Find(std::span(sequence.items).subspan(1, size - 1)).expected
                                     : sequence.items[0].isBorder ? 0.5 : 1.0 / 2355;
                sequence.expected = (sequence.count + kinds * shorter) / (all + kinds);
                sequence.stored = std::clamp((sequence.expected - (1 - kSmoothing) * shorter) / kSmoothing, 0.0, 1.0);
            }
        }
    }

    Bytes Write() const
    {
        std::array<std::map<std::string, float>, kKeySizes> tables;
        for (std::size_t size = 1; size <= kLongest; ++size)
            for (const auto& [key, sequence] : m_sequences[size - 1])
                if (sequence.items[size - 1].isBorder || sequence.count >= kOften)
                    tables[key.size() - 1][key] = static_cast<float>(sequence.stored);
        CByteWriter sizes, blocks;
        for (const auto& table : tables)
        {
            CByteWriter keys;
            for (const auto& [key, probability] : table)
            {
                blocks.F32(probability);
                keys.Text(key);
            }
            sizes.U32(static_cast<std::uint32_t>(table.size() * sizeof(float)));
            sizes.U32(static_cast<std::uint32_t>(keys.Size()));
            blocks.Append(keys.Get());
        }
        sizes.Append(blocks.Get());
        return sizes.Take();
    }

private:
    Sequence& Find(std::span<const SpacingItem> items)
    {
        Sequence& sequence = m_sequences[items.size() - 1][korean::PackContext(items)];
        std::ranges::copy(items, sequence.items.begin());
        return sequence;
    }

    static std::string ContextOf(const Sequence& sequence, std::size_t size)
    {
        return korean::PackContext(std::span(sequence.items).first(size - 1)) + (size == 1 && sequence.items[0].isBorder ? "b" : "");
    }

    std::array<std::unordered_map<std::string, Sequence>, kLongest> m_sequences;
};

}

Bytes CountSpacing(const std::vector<SpacedLine>& lines)
{
    CSpacingModel model;
    for (const SpacedLine& line : lines)
        model.Count(line.text, line.weight);
    model.Finish();
    return model.Write();
}

}
