// Puts blanks into Korean text typed without them, as in short messages: a model of
// syllables and blanks, counted from spaced text, tells where a word is likely to end.
#pragma once

#include "korean/text/codes/data_files.h"

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// The model is shared by the whole process. 1 for success; a failed load leaves none.
int LoadFixSpace(const DataFiles& files);
void UnLoadFixSpace();

enum class Spacing
{
    Failed = 0,  // no model is loaded
    Spaced = 1,
    Short = 2,   // the line had less than ten syllables and other pieces
};

// `output` becomes the line (KS text) with new blanks between its syllables. Blanks beside
// other characters stay.
Spacing RunFixSpace(std::string_view line, std::string& output);

// --- The model's view of a text, also for those who count one ---

namespace spacing {
enum Code : std::uint16_t
{
    // Borders behind a syllable or other text
    Joined = 1, Blank = 2,
    // Text that is no syllable, by what it begins and ends with: signs or blanks
    Signs = 1, SignsToBlank = 2, BlankToSigns = 4, Blanks = 5,
    RareSyllable = 3,   // not in KS X 1001
    FirstSyllable = 6,  // 가; the others follow
};
}

struct SpacingItem
{
    bool isBorder;
    std::uint16_t code;  // of spacing::Code
};

// A piece of a line that is decided as a whole.
struct SpacingToken
{
    std::string text;
    std::uint16_t code = 0;
    bool isSyllable = false;
    bool hasBlank = false;  // was there one behind it, before a syllable?
};
std::vector<SpacingToken> ReadSpacingTokens(std::string_view line);

// The stored key of items in turn, at most five of them.
std::string PackContext(std::span<const SpacingItem> items);

}
