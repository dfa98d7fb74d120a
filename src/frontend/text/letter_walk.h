// The letters of a text with their types and neighbours, for rules about where sentences
// begin and end.
#pragma once

#include "frontend/text/token_types.h"
#include "util/characters.h"
#include "util/emoji.h"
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
    bool IsMark() const { return type == T_QUESTION_MARK || type == T_EXCLAMATION_MARK; }
    bool IsEmoji() const { return util::IsEmoji(code); }
    bool OpensMark() const { return type == T_QUESTION_MARK_INVERTED || type == T_EXCLAMATION_MARK_INVERTED; }
    bool IsLetter() const  // of a script with capitals
    {
        return util::IsAnyLatin(type) || type == T_CYRILLIC || util::IsAnyGreek(type);
    }
    bool IsSmall() const { return IsLetter() && UNICODE_GetLowerCase(code) == code; }
    bool IsCapital() const { return IsLetter() && UNICODE_GetLowerCase(code) != code; }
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
    explicit CLetterWalk(std::string_view text) : m_text(text), m_unread(text)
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
        if (current.type == T_ROUND_BRACKET_LEFT || current.type == T_ROUND_BRACKET_RIGHT)
            is_in_brackets = current.type == T_ROUND_BRACKET_LEFT && before.size > 0 && !IsOfFace(before);
    }

    // Whether the next letter closes what stands before it. Some quotation marks do so in one language and open in
    // another: then a word follows.
    bool ClosesBehind() const
    {
        constexpr std::u32string_view kQuotationMarks = U"\u00AB\u00BB\u2018\u201C\u2039\u203A";
        return next.IsCloser() || (kQuotationMarks.find(next.code) != kQuotationMarks.npos && (second.IsGap() || second.type == T_COMMA || second.size == 0));
    }

    std::size_t Offset() const { return m_text.size() - m_unread.size() - second.size - next.size - current.size; }
    std::string_view BehindNext() const { return m_text.substr(m_text.size() - m_unread.size() - second.size); }

    Letter before, current, next, second;
    bool is_in_brackets = false;  // that opened behind other letters

private:
    // ":(" and ":-(" are faces.
    static bool IsOfFace(const Letter& letter) { return std::u32string_view(U":;=-'").find(letter.code) != std::u32string_view::npos; }

    std::string_view m_text, m_unread;
};

}
