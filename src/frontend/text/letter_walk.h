// The letters of a text with their types and neighbours, for rules about where sentences
// begin and end.
#pragma once

#include "frontend/text/token_types.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>

namespace qlv::frontend {

// Types of characters that are no types of tokens.
inline constexpr std::uint32_t kFirstLatin = 514;
inline constexpr std::uint32_t kLastLatin = 521;
inline constexpr std::uint32_t kControl = 532;
inline constexpr std::uint32_t kUpperControl = 533;
inline constexpr std::uint32_t kEllipsis = 632;

struct Letter
{
    std::uint32_t code = 0;  // in its ordinary form
    std::uint32_t type = 0;
    std::size_t size = 0;    // 0 at the end of the text

    bool IsStop() const { return type == T_DOT; }
    bool IsTab() const { return code == '\t'; }
    bool IsGap() const { return type == T_WHITESPACE || IsTab(); }
    bool IsCloser() const
    {
        return type == T_APOSTROPHE || type == T_DOUBLEQUOTATION_MARK || type == T_DOUBLEQUOTATION_MARK_RIGHT ||
               type == T_ROUND_BRACKET_RIGHT || type == T_BRACKET_RIGHT || type == T_BRACE_RIGHT;
    }
};

inline Letter ReadLetter(const char* text)
{
    Letter letter;
    if (*text == 0)
        return letter;
    letter.size = static_cast<std::size_t>(std::max(UTF8_to_UNICODE(&letter.code, text), 1));
    letter.type = UNICODE_GetType(&letter.code, 1);
    return letter;
}

// Walks through a text and sees the neighbours of each letter.
class CLetterWalk
{
public:
    explicit CLetterWalk(const char* text) : m_unread(text)
    {
        Step();
        Step();
        Step();
    }

    void Step()
    {
        before = current;
        current = next;
        next = second;
        second = ReadLetter(m_unread);
        m_unread += second.size;
    }

    Letter before, current, next, second;

private:
    const char* m_unread;
};

}
