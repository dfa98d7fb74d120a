// The letters of a text with their types and neighbours, for rules about where sentences
// begin and end.
#pragma once

#include "frontend/text/token_types.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::frontend {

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

// A damaged byte is a letter without code or type.
inline Letter ReadLetter(std::string_view text)
{
    Letter letter;
    if (text.empty())
        return letter;
    const util::Character character = util::FirstCharacter(text);
    letter.code = character.m_code;
    letter.size = std::max<std::size_t>(character.m_text.size(), 1);
    letter.type = UNICODE_GetType(&letter.code, 1);
    return letter;
}

// Walks through a text and sees the neighbours of each letter.
class CLetterWalk
{
public:
    explicit CLetterWalk(std::string_view text) : m_unread(text)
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
        m_unread.remove_prefix(second.size);
    }

    Letter before, current, next, second;

private:
    std::string_view m_unread;
};

}
