// How a voice's labels look, as a table: a row for each field, with the text in front of
// it, what it shows, and what stands there at a pause. To write a language's labels,
// write its table and hand it to WriteLabels of label_layout.h as kStored<kRows>. There are two kinds:
//
//     // Five phonemes, then fields of the layout's own:
//     constexpr auto kRows = ShortLabel({{"@", P6}, {"_", P7}, {"/A:", Or(A1, "0")}, {"/T:", IsQuestion}});
//
//     // The full layout, "p1^p2-p3+p4=p5@p6_p7/A:a1_a2_a3/B: ...", and what differs from the
//     // cursor's plain values:
//     constexpr auto kRows = FullLabel({{{A1, A3, C1, C3}, Or(Own, "0")}, {{B6, B7}, AtMost(Own + 1, 20)}, {{B16}, Or(Own, "novowel")}});
//
// What no field tells, a function of the cursor computes: {"|", LastStress}.
//
// A voice whose control file has a "label-format", as most sample voices, gets the labels of
// label_format.h instead.
#pragma once

#include "frontend/labels/label_line.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <iterator>
#include <limits>
#include <span>
#include <string_view>
#include <utility>

namespace qlv::frontend {

// What fills one place of a label: a field of the cursor, a function or a text.
struct LabelItem
{
    using Function = LabelValue (*)(const CLabelCursor& at);
    enum Kind : std::uint8_t { Unset, IsSame, IsField, IsFunction, IsText };
    static constexpr std::uint16_t kNoLimit = std::numeric_limits<std::uint16_t>::max();

    constexpr LabelItem() = default;
    explicit constexpr LabelItem(Kind k) : kind(k) {}
    constexpr LabelItem(LabelField f) : kind(IsField), field(f) {}
    constexpr LabelItem(Function f) : kind(IsFunction), function(f) {}
    constexpr LabelItem(const char* t) : kind(IsText), text(t) {}

    Kind kind = Unset;
    LabelField field = kLabelPlaces;
    LabelLasts lasts = {};              // how long the function answers the same
    std::int8_t plus = 0;               // added to a number,
    std::uint16_t most = kNoLimit;      // which then shows as `instead` if it is greater than this
    std::uint16_t instead = kNoLimit;
    Function function = nullptr;
    std::string_view text = "x";        // the text, or what shows for nothing
};

// The plain value of the place that the item stands in.
constexpr LabelItem Own = kLabelPlaces;

// For pauses: what stands there elsewhere.
constexpr LabelItem Same = LabelItem(LabelItem::IsSame);

constexpr LabelItem operator+(LabelItem item, int number)
{
    item.plus = static_cast<std::int8_t>(item.plus + number);
    return item;
}
constexpr LabelItem operator+(LabelField field, int number) { return LabelItem(field) + number; }
constexpr LabelItem operator-(LabelItem item, int number) { return item + -number; }

// Greater numbers show as `most`, or as another one.
constexpr LabelItem AtMost(LabelItem item, std::uint16_t most, std::uint16_t instead)
{
    item.most = most;
    item.instead = instead;
    return item;
}
constexpr LabelItem AtMost(LabelItem item, std::uint16_t most) { return AtMost(item, most, most); }

// Where the field has no value. Without this it shows as "x".
constexpr LabelItem Or(LabelItem item, std::string_view text)
{
    item.text = text;
    return item;
}

// A function that doesn't look at single phonemes is asked once for a syllable, a word or a phrase.
constexpr LabelItem Lasting(LabelLasts lasts, LabelItem::Function function)
{
    LabelItem item = function;
    item.lasts = lasts;
    return item;
}
constexpr LabelItem OfSyllable(LabelItem::Function function) { return Lasting(LabelLasts::Syllable, function); }
constexpr LabelItem OfWord(LabelItem::Function function) { return Lasting(LabelLasts::Word, function); }
constexpr LabelItem OfPhrase(LabelItem::Function function) { return Lasting(LabelLasts::Phrase, function); }

struct LabelRow
{
    std::string_view before;    // the text in front
    LabelItem item;
    LabelItem pause = "x";      // what stands there at a pause
    LabelItem end = {};         // ... at the pauses around the sentence, if that differs
};

// Changes some places of the full layout; what isn't given stays.
struct LabelChange
{
    std::initializer_list<LabelField> places;
    LabelItem item = {};
    LabelItem pause = {};
    LabelItem end = {};
    std::string_view before = {};
};

namespace label_table {

// In the order of LabelField.
inline constexpr std::array<std::string_view, kLabelPlaces> kTextsBefore = {
    "", "^", "-", "+", "=", "@", "_",
    "/A:", "_", "_",
    "/B:", "-", "-", "@", "-", "&", "-", "#", "-", "$", "-", "!", "-", ";", "-", "|",
    "/C:", "+", "+",
    "/D:", "_",
    "/E:", "+", "@", "+", "&", "+", "#", "+",
    "/F:", "_",
    "/G:", "_",
    "/H:", "=", "@", "=", "|",
    "/I:", "=",
    "/J:", "+", "-"};
inline constexpr std::size_t kNames = 5;  // P1 to P5, which pauses have as well

constexpr LabelRow PlainRow(std::size_t place)
{
    const auto field = static_cast<LabelField>(place);
    return {kTextsBefore[place], field, place < kNames ? LabelItem(field) : LabelItem("x")};
}

constexpr LabelItem Resolve(LabelItem item, LabelField own, const LabelItem& elsewhere = {})
{
    if (item.kind == LabelItem::IsSame)
        return elsewhere;
    if (item.kind == LabelItem::IsField && item.field == kLabelPlaces)
        item.field = own;
    return item;
}

}

template<std::size_t N>
consteval std::array<LabelRow, N + label_table::kNames> ShortLabel(const LabelRow (&rows)[N])
{
    std::array<LabelRow, N + label_table::kNames> label;
    for (std::size_t place = 0; place < label_table::kNames; ++place)
        label[place] = label_table::PlainRow(place);
    std::ranges::transform(rows, label.begin() + label_table::kNames, [](LabelRow row) {
        row.pause = label_table::Resolve(row.pause, kLabelPlaces, row.item);
        row.end = label_table::Resolve(row.end, kLabelPlaces, row.item);
        return row;
    });
    return label;
}

using FullLabelRows = std::array<LabelRow, kLabelPlaces>;

// Starts from another full layout. `pause` is what shall stand at pauses from now on, but
// for the names; changes may tell otherwise.
consteval FullLabelRows Changed(FullLabelRows label, std::initializer_list<LabelChange> changes, LabelItem pause = {})
{
    if (pause.kind != LabelItem::Unset)
        for (LabelRow& row : std::span(label).subspan(label_table::kNames))
            row.pause = pause;
    for (const LabelChange& change : changes)
        for (const LabelField place : change.places)
        {
            LabelRow& row = label[place];
            if (change.item.kind != LabelItem::Unset)
                row.item = label_table::Resolve(change.item, place);
            if (change.pause.kind != LabelItem::Unset)
                row.pause = label_table::Resolve(change.pause, place, row.item);
            if (change.end.kind != LabelItem::Unset)
                row.end = label_table::Resolve(change.end, place, row.item);
            if (!change.before.empty())
                row.before = change.before;
        }
    return label;
}

consteval FullLabelRows FullLabel(std::initializer_list<LabelChange> changes, LabelItem pause = "x")
{
    FullLabelRows label;
    for (std::size_t place = 0; place < label.size(); ++place)
        label[place] = label_table::PlainRow(place);
    return Changed(label, changes, pause);
}

// What voices have that describe no layout of their own.
inline constexpr FullLabelRows kStandardLabel = FullLabel({
    {{A1, A2, A3, C1, C2, C3}, Or(Own, "0")},
    {{B4}, AtMost(Own, 20)},
    {{B5, E2, E4, H1, H2, J1, J2}, AtMost(Own, 19)},
    {{B6, B7, B8, B9, E3}, AtMost(Own + 1, 20)},
    {{B10, B11, E5, E6, H4}, Own + 1},
    {{B16}, Or(Own, "novowel"), VowelOfPause},
    {{D1}, Or(PartBefore, "0")},
    {{E1}, Part},
    {{F1}, Or(PartAfter, "0")},
    {{D2, F2, G1, G2, I1, I2}, Or(AtMost(Own, 19), "0")},
    {{H5}, Ending},
});

// Puts another row behind a place of a full layout.
consteval std::array<LabelRow, std::size_t{kLabelPlaces} + 1> WithRowBehind(const FullLabelRows& label, LabelField place, const LabelRow& row)
{
    std::array<LabelRow, std::size_t{kLabelPlaces} + 1> longer;
    const auto behind = label.begin() + place;
    *std::copy(label.begin(), std::next(behind), longer.begin()) = row;
    std::copy_backward(std::next(behind), label.end(), longer.end());
    return longer;
}

}
