// Rules that rewrite what the tagger chose, "text_TAG+text_TAG" in KS code: for single words
// that no probability gets right.
#pragma once

#include "korean/text/codes/data_files.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace qlv::korean {

// An eojeol beside the one at hand; there may be none.
struct Neighbour
{
    bool exists = false;
    std::string_view text;
    std::string_view result;  // its analysis
};

class CPostRules
{
public:
    // False, and no change, for bytes that are no sound file.
    bool Load(CFileBytes file);

    // Rewrites the analysis of an eojeol by the first rule that fits, if any does. Rules are
    // found by the eojeol's text, then by its first morpheme, then by its last tag.
    void Apply(std::string_view text, std::string& result, const Neighbour& previous, const Neighbour& next) const;

private:
    struct Key
    {
        std::uint32_t text;
        std::int16_t first, last;  // of its rules
    };
    struct Rule
    {
        char kind;  // 'a' the whole analysis, 's' its beginning, 'e' its end
        char isNotPrevious, previousTest, previousOperand;
        char isNotNext, nextTest, nextOperand;
        char unused;
        std::uint32_t match, previous, next, replacement;
    };

    const char* Text(std::uint32_t offset) const { return m_strings.data() + offset; }
    bool PreviousFits(const Rule& rule, const Neighbour& previous) const;
    bool NextFits(const Rule& rule, const Neighbour& next) const;
    bool Rewrite(const Rule& rule, std::string& result) const;

    CFileBytes m_file;                           // holds all that follows
    std::array<std::uint32_t, 3> m_groupEnds{};  // of the keys of each kind
    std::span<const Key> m_keys;
    std::span<const Rule> m_rules;
    std::span<const char> m_strings;
};

}
