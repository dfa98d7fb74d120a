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

// Whether a table of the language says something for the text, and lacks `other`.
bool IsInTables(const CLanguageData& data, const std::string& text, const std::string& other = {})
{
    for (std::uint32_t table = 0; table < data.m_lexicon.GetNumberOfTables(); ++table)
        if (const auto said = data.m_lexicon.Find(table, text); said && !said->empty() && !data.m_lexicon.Find(table, other))
            return true;
    return false;
}

// Looks over a blank.
template<class Condition>
bool IsBeside(const CToken& token, Condition condition)
{
    const CToken *before = token.m_prev, *behind = token.m_next;
    if (before && before->m_type == T_WHITESPACE)
        before = before->m_prev;
    if (behind && behind->m_type == T_WHITESPACE)
        behind = behind->m_next;
    return (before && condition(*before)) || (behind && condition(*behind));
}

// Money, units and days look as the tables have them: "300 SEK" are no seconds, "50 KM", "5 MW", "MO-FR 9-18".
// Empty for others.
std::string FormBesideNumber(const CLanguageData& data, const CToken& token, const std::string& small, const std::string& name)
{
    constexpr std::size_t kCodeOfMoney = 3;  // letters, and those of days
    const bool isBesideNumber = IsBeside(token, [](const CToken& neighbour) { return neighbour.m_type == T_NUMBER; });
    const bool isBesideDash = IsBeside(token, [](const CToken& neighbour) { return neighbour.m_text == "-" || neighbour.m_text == "–"; });
    if ((!isBesideNumber && !isBesideDash) || util::FirstBytes(token.m_text).size() == token.m_text.size())
        return {};
    if (IsInTables(data, token.m_text, small) && (token.m_text.size() == kCodeOfMoney || (isBesideNumber && !IsKnownWord(data, small, kAnyPartOfSpeech))))
        return token.m_text;
    if (isBesideDash && IsInTables(data, name, small) && !IsInTables(data, small, name))
        return name;
    if (!isBesideNumber)
        return {};
    if (IsInTables(data, small))
        return small;
    const bool isEnding = token.m_prev && token.m_prev->m_type == T_NUMBER;  // "26TH"
    return !isEnding && IsInTables(data, name) ? name : std::string();
}

// "II" and "XIV", but "VI" is a word of many languages.
bool IsRomanNumber(const std::string& text) { return text != "VI" && text.find_first_not_of("IVX") == text.npos; }

// Names that no list has keep their first capital.
std::string Softened(const CLanguageData& data, const CToken& token)
{
    constexpr std::size_t kLongestAbbreviation = 3;
    const std::string& text = token.m_text;
    const std::string small = util::SmallLetters(text);
    if (small.size() < 2)
        return text;
    const std::string_view first = util::FirstBytes(text);
    const std::string name = std::string(first) + util::SmallLetters(text.substr(first.size()));
    if (const std::string form = FormBesideNumber(data, token, small, name); !form.empty())
        return form;
    const CToken* const before = token.m_prev ? token.m_prev->m_prev : nullptr;
    if (before && before->m_text == "the" && data.m_lexicon.Find(kSpelledTable, text))
        return text;  // "THE US", but "CALL US"
    if (IsKnownWord(data, small, kAnyPartOfSpeech))
        return small;
    // Short capitals are spelled in any case. Written twice, they are judged by their letters.
    if (IsRomanNumber(text) || data.m_lexicon.Find(kSpelledTable, text) || IsUnreadable(data, text + text))
        return text;
    return small.size() > kLongestAbbreviation ? name : small;
}

}

void SoftenShouting(CUtterance& utterance, const CLanguageData& data)
{
    if (!IsShouted(utterance, data))
        return;
    for (CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        if (IsWord(*token))
            token->m_text = Softened(data, *token);
}

}
