// Puts blanks into Korean text typed without them, as in short messages: a model of
// syllables and blanks, counted from spaced text, tells where a word is likely to end.
#pragma once

#include "korean/text/codes/data_files.h"

#include <span>
#include <string>
#include <string_view>

namespace qlv::korean {

// The model is shared by the whole process. 1 for success; a failed load leaves none.
int LoadFixSpace(const DataFiles& files);
void UnLoadFixSpace();

enum class Spacing
{
    Failed = 0,  // no model is loaded
    Spaced = 1,
    Short = 2,   // the line had only a few syllables
};

// `output` becomes the line (KS text) with new blanks between its syllables. Blanks beside
// other characters stay.
Spacing RunFixSpace(std::string_view line, std::string& output);

// --- What the model counts: syllables (or what stands for them) and the borders between ---

struct SpacingItem
{
    enum Kind : std::uint8_t { Syllable, Other, Joined, Blank } kind;
    std::uint16_t code = 0;  // of the first two kinds: 6 and more for the syllables of KS X 1001

    bool operator==(const SpacingItem&) const = default;
};
constexpr std::size_t kSpacingContext = 5;  // items that are looked up together

// Syllables and other items of a line in turn, each with the border behind it: the way to
// count how text is spaced.
std::vector<SpacingItem> SpacingItemsOf(std::string_view line);

// The stored key of some items.
std::string PackContext(std::span<const SpacingItem> items);

}
