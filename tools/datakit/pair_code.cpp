#include "datakit/pair_code.h"

#include "frontend/data/pair_code.h"

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

namespace qlv::datakit {

PairCodes EncodePairs(std::span<const std::vector<std::uint16_t>> rows)
{
    constexpr std::size_t kMostCodes = 255;
    constexpr std::uint8_t kEnd = 1;  // of a row
    constexpr std::uint32_t kRare = 3;  // a pair must save more than its place in the table

    // All rows in codes, one after the other.
    std::map<std::uint16_t, std::uint8_t> codeOf = {{std::uint16_t{0}, kEnd}};
    std::vector<std::uint16_t> table(1);
    std::string text;
    for (const std::vector<std::uint16_t>& row : rows)
    {
        for (const std::uint16_t number : row)
        {
            if (codeOf.try_emplace(number, static_cast<std::uint8_t>(table.size() + 1)).second)
                table.push_back(number);
            text += static_cast<char>(codeOf.at(number));
        }
        text += static_cast<char>(kEnd);
    }
    if (table.size() > kMostCodes)
        throw std::length_error("rows of " + std::to_string(table.size() - 1) + " different numbers have no codes of a byte");

    const std::size_t singles = table.size();
    std::array<std::size_t, kMostCodes + 1> lengths{};
    std::fill_n(lengths.begin() + 1, singles, std::size_t{1});
    std::array<bool, kMostCodes + 1> endsRow{};
    endsRow[kEnd] = true;
    while (table.size() < kMostCodes)
    {
        std::vector<std::uint32_t> counts(0x10000);  // by both codes, the second in the upper half
        const auto codeAt = [&](std::size_t i) { return std::size_t{static_cast<std::uint8_t>(text[i])}; };
        const auto pairAt = [&](std::size_t i) { return codeAt(i) | codeAt(i + 1) << 8; };
        for (std::size_t i = 0; i + 1 < text.size(); ++i)
            if (!endsRow[codeAt(i)] && lengths[codeAt(i)] + lengths[codeAt(i + 1)] <= frontend::CPairCode::kLongest)
                ++counts[pairAt(i)];
        const auto best = std::ranges::max_element(counts);
        if (*best <= kRare)
            break;
        const auto pair = static_cast<std::size_t>(best - counts.begin());
        table.push_back(static_cast<std::uint16_t>(pair));
        lengths[table.size()] = lengths[pair & 0xFF] + lengths[pair >> 8];
        endsRow[table.size()] = endsRow[pair >> 8];

        std::size_t end = 0;
        for (std::size_t i = 0; i < text.size(); ++i)
        {
            const bool isPair = i + 1 < text.size() && pairAt(i) == pair;
            text[end++] = isPair ? static_cast<char>(table.size()) : text[i];
            i += isPair;
        }
        text.resize(end);
    }

    PairCodes codes;
    CByteWriter out;
    out.U8(static_cast<std::uint8_t>(singles));
    out.U8(static_cast<std::uint8_t>(table.size()));
    out.Append(ToBytes(table));
    codes.table = out.Take();
    codes.rows.resize(rows.size());
    for (std::size_t row = 0; const char code : text)
    {
        codes.rows[row] += code;
        row += endsRow[static_cast<std::uint8_t>(code)];
    }
    if (std::ranges::any_of(codes.rows, [](const std::string& row) { return row.size() > frontend::CPairCode::kLongestRow; }))
        throw std::length_error("a row is too long for codes of pairs");
    return codes;
}

}
