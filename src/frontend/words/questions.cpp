#include "frontend/words/questions.h"

#include "frontend/language_data.h"

#include <string_view>

namespace qlv::frontend {

bool IsFallingQuestion(const CUtterance& utterance, const CLanguageData& data)
{
    constexpr std::size_t kQuestions = 6;  // Korean has another tree there, which doesn't know the key
    constexpr int kMostBefore = 2;         // words of a greeting or the like: "Excuse me, where is it?"

    const CDecisionTree& tree = data.m_trees[kQuestions];
    if (utterance.m_sentence_type != SENTENCE_question || !tree.IsLoaded())
        return false;
    const auto textOf = [](const CWord* word) { return word ? word->m_text.c_str() : ""; };
    int wordsBefore = 0;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next, ++wordsBefore)
    {
        const bool isBegin = wordsBefore == 0 || (wordsBefore <= kMostBefore && IsBeforePause(*word->m_prev));
        const CWord* const before = isBegin ? nullptr : word->m_prev;
        const CWord* const next = word->m_next;
        const TreeFeature features[] = {"falls", textOf(utterance.m_words.m_first), textOf(utterance.m_words.m_last), textOf(before),
                                        textOf(word), textOf(next), textOf(next ? next->m_next : nullptr)};
        std::string_view answer;
        if (tree.Do(answer, features) == 0 && answer.starts_with("yes"))
            return true;
    }
    return false;
}

}
