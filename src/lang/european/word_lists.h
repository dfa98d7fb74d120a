// Lists of words that rules compare.
#pragma once

#include "frontend/utterance.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstdint>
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

// Words without any of the vowels, in lower case, are to be spelled: "psst".
inline void SpellWordsWithout(std::u32string_view vowels, frontend::CUtterance& utterance)
{
    const auto hasVowel = [&](std::string_view text) {
        return std::ranges::any_of(util::CharactersOf(text), [&](const util::Character& letter) {
            return vowels.find(static_cast<char32_t>(UNICODE_GetLowerCase(letter.m_code))) != vowels.npos;
        });
    };
    for (frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == frontend::WORD_read && !hasVowel(word->m_text))
            word->m_word_type = frontend::WORD_spelled;
}

}
