#include "frontend/text/shouting.h"

#include "frontend/language_data.h"
#include "frontend/text/token_types.h"
#include "frontend/utterance.h"
#include "frontend/words/pronunciation.h"
#include "util/characters.h"

#include <algorithm>
#include <string>

namespace qlv::frontend {

namespace {

constexpr std::uint32_t kSpelledTable = 9;

constexpr TokenType kWithoutCapitals[] = {T_HANGUL, T_HANJA, T_HIRAGANA, T_KATAKANA, T_GANA, T_THAI, T_DEVANAGARI, T_IT3, T_ARABIC};

bool IsWord(const CToken& token) { return token.m_type == T_LATIN || token.m_type == T_CYRILLIC || token.m_type == T_GREEK; }

// Short words in capitals are spelled, but for the commonest ones.
bool IsCommon(const CLanguageData& data, const std::string& text)
{
    return !data.m_lexicon.Find(kSpelledTable, text) && !IsUnreadable(data, text);
}

// Several words, more, longer or commoner ones than abbreviations are, and no small letter. Where numbers prevail, it is a code.
bool IsShouted(const CUtterance& utterance, const CLanguageData& data)
{
    constexpr std::size_t kFewest = 2, kMany = 3, kLong = 4;
    std::size_t words = 0, numbers = 0, longest = 0;
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
    {
        numbers += token->m_type == T_NUMBER;
        if (std::ranges::find(kWithoutCapitals, token->m_type) != std::end(kWithoutCapitals))
            return false;
        if (!IsWord(*token))
            continue;
        const auto letters = util::CharactersOf(token->m_text);
        if (std::ranges::any_of(letters, [](const Character& letter) { return util::SmallLetters(letter.m_text) == letter.m_text; }))
            return false;
        words += letters.size() > 1;
        longest = std::max(longest, letters.size());
    }
    if (words <= numbers || words < kFewest)
        return false;
    if (words >= kMany || longest >= kLong)
        return true;
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        if (IsWord(*token) && token->m_text.size() > 1 && IsCommon(data, token->m_text))
            return true;    // "TI AMO"
    return false;
}

// "II" and "XIV", but "VI" is a word of many languages.
bool IsRomanNumber(const std::string& text) { return text != "VI" && text.find_first_not_of("IVX") == text.npos; }

// Names that no list has keep their first capital.
std::string Softened(const CLanguageData& data, const std::string& text)
{
    constexpr std::size_t kLongestAbbreviation = 3;
    const std::string small = util::SmallLetters(text);
    if (small.size() < 2)
        return text;
    if (IsKnownWord(data, small, kAnyPartOfSpeech))
        return small;
    // Short capitals are spelled in any case. Written twice, they are judged by their letters.
    if (IsRomanNumber(text) || data.m_lexicon.Find(kSpelledTable, text) || IsUnreadable(data, text + text))
        return text;
    const std::string_view first = util::FirstBytes(text);
    return small.size() > kLongestAbbreviation ? std::string(first) + util::SmallLetters(text.substr(first.size())) : small;
}

}

void SoftenShouting(CUtterance& utterance, const CLanguageData& data)
{
    if (!IsShouted(utterance, data))
        return;
    for (CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        if (IsWord(*token))
            token->m_text = Softened(data, token->m_text);
}

}
