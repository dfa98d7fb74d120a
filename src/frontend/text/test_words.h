// For tests: the words that token patterns make of a text.
#pragma once

#include "frontend/data/automaton.h"
#include "frontend/data/lexicon.h"
#include "frontend/language_dependent.h"
#include "frontend/text/lexer.h"
#include "frontend/text/number_forms.h"
#include "frontend/text/patterns.h"

#include <string>
#include <string_view>

namespace qlv::frontend {

// A language that leaves everything to the generic steps.
class PlainLanguage : public ILanguageDependent
{
public:
    std::uint32_t GetLexerMode() const override { return 1; }
    bool bR(std::uint16_t) const override { return false; }
    bool bNG(std::uint16_t) const override { return false; }
    bool bNF(std::uint16_t) const override { return false; }
    bool bSemiVowel(std::uint16_t) const override { return false; }
    bool bVowel(std::uint16_t) const override { return false; }
    bool bConsonant(std::uint16_t) const override { return false; }
    bool bCoda(std::uint16_t) const override { return false; }
    bool bLongVowel(std::uint16_t) const override { return false; }
    bool bVowelStress1(std::uint16_t) const override { return false; }
    bool bVowelStress2(std::uint16_t) const override { return false; }
    void _SetPhonemeInfo() override {}
};

// The whole text, which the utterance must have got, as one sentence.
inline void SetWholeSentence(CUtterance& utterance)
{
    if (utterance.Ssml().IsSet())
        utterance.SetSsmlSentence({}, {utterance.Ssml().CountAll(), 0});
    else
        utterance.SetSentence(0, utterance.GetCurrentTextLength());
}

inline std::uint32_t MakeWords(CUtterance& utterance, std::string_view text, const CTokenPattern& patterns, const CDFA& reader,
                               const CLexicon& lexicon, const CNumberForms& forms = {})
{
    utterance.SetUtterance(text.data(), text.size());
    SetWholeSentence(utterance);
    PlainLanguage language;
    CLexer_1(utterance, language.GetLexerMode()).Process();
    return patterns.Process(language, utterance, reader, lexicon, forms);
}

// The words, each with its pause (_ , ; or ! for one of the markup) and its kind.
inline std::string WordsIn(const CUtterance& utterance)
{
    std::string words;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        words += (words.empty() ? "" : " ") + word->m_text;
        if (word->m_word_type != WORD_read)
            words += "/" + std::to_string(word->m_word_type);
        if (word->m_break != BREAK_unset)
            words += "_,;!"[word->m_break];
    }
    return words;
}

inline std::string WordsOf(std::string_view text, const CTokenPattern& patterns, const CDFA& reader, const CLexicon& lexicon,
                           const CNumberForms& forms = {})
{
    CUtterance utterance;
    const std::uint32_t result = MakeWords(utterance, text, patterns, reader, lexicon, forms);
    return result == 0 ? WordsIn(utterance) : "error " + std::to_string(result);
}

}
