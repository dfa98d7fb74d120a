// How the tables of label_table.h are stored, and how labels are written by them.
#pragma once

#include "frontend/context.h"
#include "frontend/labels/label_table.h"
#include "util/table_text.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <span>

namespace qlv::frontend {

// A table as it lies in the library: without pointers but for its functions, which have numbers (see util/table_text.h).
struct StoredLabel
{
    struct Item  // as LabelItem
    {
        LabelItem::Kind kind;
        std::uint8_t which;  // the field, or the function's number
        LabelLasts lasts;
        std::int8_t plus;
        std::uint16_t most, instead;
        util::CTableText text;
    };
    struct Row  // as LabelRow
    {
        util::CTableText before;
        Item item, pause, end;
    };

    std::span<const Row> rows;
    const LabelItem::Function* functions;
};

namespace label_layout {

constexpr bool HasFunction(const LabelItem& item) { return item.kind == LabelItem::IsFunction; }

// Of all items, in their order. With sanitizers no constant may compare functions, so the same one stands here often.
template<const auto& kRows>
constexpr auto kFunctions = [] {
    constexpr std::size_t kCount = [] {
        std::size_t count = 0;
        for (const LabelRow& row : kRows)
            count += std::size_t{HasFunction(row.item)} + HasFunction(row.pause) + HasFunction(row.end);
        return count;
    }();
    std::array<LabelItem::Function, kCount + 1> functions{};
    std::size_t next = 0;
    for (const LabelRow& row : kRows)
        for (const LabelItem* item : {&row.item, &row.pause, &row.end})
            if (HasFunction(*item))
                functions[next++] = item->function;
    return functions;
}();

template<const auto& kRows>
constexpr auto kStoredRows = [] {
    std::uint8_t next = 0;
    const auto store = [&next](const LabelItem& item) {
        return StoredLabel::Item{item.kind, HasFunction(item) ? next++ : std::uint8_t{item.field}, item.lasts, item.plus, item.most, item.instead, item.text};
    };
    std::array<StoredLabel::Row, kRows.size()> rows{};
    std::ranges::transform(kRows, rows.begin(), [&](const LabelRow& row) {
        return StoredLabel::Row{row.before, store(row.item), store(row.pause), store(row.end)};
    });
    return rows;
}();

}

template<const auto& kRows>
constexpr StoredLabel kStored = {label_layout::kStoredRows<kRows>, label_layout::kFunctions<kRows>.data()};

struct LabelLayout
{
    StoredLabel rows;
    LabelSettings settings = {};
    bool is_strict = false;         // fails on a store in use, and on phonemes outside of phrases
    bool has_one_error = false;     // ... always with kLabelNoSyllable, whatever they lack
    bool labels_silence = false;    // a sentence without phonemes has its two pauses, else no label
};

constexpr std::uint32_t kLabelNoSyllable = 12113;
constexpr std::uint32_t kLabelNoWord = 12114;
constexpr std::uint32_t kLabelNoAccentualPhrase = 12115;
constexpr std::uint32_t kLabelNoIntonationalPhrase = 12116;

// Writes a label for each place of the analysed sentence. Answers 0, a code of the label
// store or one of the above; the labels before an error stay.
std::uint32_t WriteLabels(const Context& context, const LabelLayout& layout);

}
