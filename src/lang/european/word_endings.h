// Endings that patterns write behind a word of their own, such as the "n" of "EU:n". They
// begin with "_" and become words, until they join the one before.
#pragma once

#include "frontend/language_dependent.h"
#include "frontend/text/word_maker.h"
#include "frontend/utterance.h"

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::european {

// Makes the words of a text that ends in " _n" for the ending "_n", which word makers take
// for a mark otherwise; kStepNotHandled for other texts.
inline std::uint32_t AddWordsWithEnding(frontend::CUtterance& utterance, const frontend::_sTypeParameterForAddNewWords& parameter, std::string_view ending)
{
    const std::string_view text = parameter.m_run_text;
    if (!text.ends_with(ending))
        return frontend::kStepNotHandled;
    const std::size_t begin = text.size() - ending.size();
    if (begin > 0 && text[begin - 1] != ' ')
        return frontend::kStepNotHandled;

    if (text.find_first_not_of(' ') < begin)
    {
        frontend::_sTypeParameterForAddNewWords words = parameter;
        words.m_run_text = text.substr(0, begin);
        words.m_run_break = frontend::BREAK_unset;
        frontend::CTokenPattern::Normalize_AddNewWords(utterance, words);
    }
    frontend::CWord& word = frontend::AddNewWord(utterance, parameter, begin, text.size());
    word.m_word_type = frontend::WORD_read;
    word.m_break = parameter.m_run_break;
    return 0;
}

// Takes away the ending's words. Each gives its pause to the word before, which `join`
// then changes.
template<class Join>
void JoinEndings(frontend::CUtterance& utterance, std::string_view ending, Join join)
{
    for (frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        if (frontend::CWord* const next = word->m_next; next && next->m_text == ending)
        {
            word->m_break = next->m_break;
            utterance.DeleteWord(*next);
            join(*word);
        }
}

}
