// Cuts a text into sentences and tells questions and exclamations from statements.
#include "frontend/language.h"

#include <algorithm>
#include <cstring>

namespace qlv::frontend {
namespace {

// The mark nearest the end decides, wherever it stands.
_eTypeSentence TypeOf(std::string_view sentence)
{
    struct Mark { std::string_view text; _eTypeSentence type; };
    constexpr Mark kMarks[] = {
        {"?", SENTENCE_question},
        {"!", SENTENCE_exclamation},
        {"\u00BF", SENTENCE_question},     // inverted marks
        {"\u00A1", SENTENCE_exclamation},
        {"\uFF1F", SENTENCE_question},     // full-width marks
        {"\uFF01", SENTENCE_exclamation},
        {"\u3002", SENTENCE_statement},    // ideographic full stop
    };
    for (; !sentence.empty(); sentence.remove_suffix(1))
        for (const Mark& mark : kMarks)
            if (sentence.ends_with(mark.text))
                return mark.type;
    return SENTENCE_statement;
}

}

std::uint32_t ILanguage::SentenceBreak()
{
    const char* const text = m_utterance.GetCurrentText();
    const std::size_t skipped = std::strspn(text, "\r\n\t ");
    const std::size_t length = std::strcspn(text + skipped, "\r\n");
    if (const std::uint32_t result = m_utterance.SetSentence(skipped, length))
        return result;
    Sentence_Type();
    return 0;
}

void ILanguage::Sentence_Type()
{
    std::string text;
    for (const SentencePiece& piece : m_utterance.Pieces())
        text += piece.m_text;
    if (!m_object || m_object->Sentence_Type(m_utterance.m_sentence_type, text) == kStepNotHandled)
        m_utterance.m_sentence_type = TypeOf(text);
}

}
