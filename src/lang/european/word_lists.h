// Lists of words that rules compare.
#pragma once

#include "frontend/records.h"
#include "util/unicode.h"

#include <algorithm>
#include <span>
#include <string_view>

namespace qlv::european {

// Without regard to case.
inline bool IsOneOf(const frontend::CWord& word, std::span<const char* const> texts)
{
    return std::ranges::any_of(texts, [&](const char* text) { return STRICMP(word.m_text.c_str(), text) == 0; });
}

inline bool EndsWithOneOf(const frontend::CWord& word, std::span<const char* const> endings)
{
    return std::ranges::any_of(endings, [&](std::string_view ending) { return word.m_text.ends_with(ending); });
}

}
