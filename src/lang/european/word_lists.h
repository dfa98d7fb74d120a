// Lists of words that rules compare.
#pragma once

#include "frontend/language_data.h"
#include "frontend/utterance.h"
#include "frontend/words/word_pieces.h"
#include "util/ascii.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

namespace qlv::european {

// Without regard to case.
inline bool IsOneOf(const frontend::CWord& word, std::span<const char* const> texts)
{
    const char* const own = word.m_text.c_str();
    const auto mayBeginAs = [own](const char* text) {  // nearly always false
        constexpr int kNotAscii = 0x80;  // a bit, as characters are negative on some machines only
        return ((*own | *text) & kNotAscii) != 0 || util::AsciiSmall(*own) == util::AsciiSmall(*text);
    };
    return std::ranges::any_of(texts, [&](const char* text) { return mayBeginAs(text) && STRICMP(own, text) == 0; });
}

inline bool EndsWithOneOf(const frontend::CWord& word, std::span<const char* const> endings)
{
    return std::ranges::any_of(endings, [&](std::string_view ending) { return word.m_text.ends_with(ending); });
}

// Words without any of the vowels, in lower case, are to be spelled: "psst".
inline void SpellWordsWithout(std::u32string_view vowels, frontend::CUtterance& utterance)
{
    for (frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_word_type == frontend::WORD_read && !frontend::HasLetterOf(vowels, word->m_text))
            word->m_word_type = frontend::WORD_spelled;
}

inline bool BeginsWithOneOf(std::string_view text, std::initializer_list<std::string_view> beginnings)
{
    return std::ranges::any_of(beginnings, [&](std::string_view beginning) { return text.starts_with(beginning); });
}

// By its name in the language's data, whatever the case.
inline bool IsNamedOneOf(const frontend::CLanguageData& data, std::uint16_t phoneme, std::span<const char* const> names)
{
    const char* const own = data.m_phonemes.FindName(phoneme);
    return own && std::ranges::any_of(names, [&](const char* name) { return STRICMP(own, name) == 0; });
}

// Words for numbers that Portuguese and Russian trees know, in the order of STRICMP.
inline constexpr const char* kPortugueseNumbers[] = {
    "adiante", "catorze", "cem", "cinco", "cinqüenta", "com sede", "dez", "dezenove", "dezesseis", "dezessete", "dezoito", "dois",
    "doze", "duodécimo", "décimo", "mil", "nonagésimo", "nono", "nove", "noventa", "octogésimo", "oitavo", "oitenta", "oito", "onze",
    "primeiro", "quadragésimo", "quarenta", "quarto", "quatro", "quinquagésimo", "quinto", "quinze", "segundo", "seis",
    "septuagésimo", "sessenta", "sete", "setenta", "sexagésimo", "sexto", "sétimo", "terceiro", "treze", "trigésimo", "três",
    "vigésimo", "vinte", "zero"};

}
