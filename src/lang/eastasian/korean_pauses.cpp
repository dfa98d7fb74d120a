// Where Korean sentences pause, beside their marks, and which words make a phrase.
#include "frontend/language_data.h"
#include "frontend/words/phrase_builder.h"
#include "lang/eastasian/korean.h"

#include <array>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::size_t kBreaksTree = 1;

}

// Where a long sentence pauses for sure; what else it needs to breathe comes next.
std::uint32_t CKorean::PostPoSTag()
{
    constexpr std::uint32_t kShortSentence = 6;

    if (m_context.options.predicts_phrase_breaks && m_utterance.m_words.m_count > kShortSentence && m_models->has_phrasing)
        PredictBreaks();
    return kStepNotHandled;
}

// Where a long sentence needs more pauses than its marks ask for. None stands near another one,
// nor near the sentence's ends.
void CKorean::PredictBreaks()
{
    std::vector<TPhrasingData> morphemes;
    std::vector<CWord*> ended;  // null within a word
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        for (const CMorpheme& morpheme : word->m_morphemes)
        {
            const char* const tag = Data().m_pos_tags.Find(morpheme.m_tag);
            const bool endsWord = &morpheme == &word->m_morphemes.back();
            morphemes.push_back({.m_text = morpheme.m_text, .m_tag = tag ? tag : "", .m_may_break = endsWord && word->m_break == BREAK_unset});
            ended.push_back(endsWord ? word : nullptr);
        }
    m_models->phrasing.predict(morphemes);

    for (std::size_t i = 0; i < morphemes.size(); ++i)
    {
        CWord* const word = ended[i];
        if (!word || morphemes[i].m_break != ',' || word->m_break != BREAK_unset)
            continue;
        const CWord* const before = word->m_prev;
        const CWord* const behind = word->m_next;
        if (!before || !before->m_prev || !behind || !behind->m_next)
            continue;
        if (!IsBeforePause(*before) && !IsBeforePause(*before->m_prev) && !IsBeforePause(*behind) && !IsBeforePause(*behind->m_next))
            word->m_break = BREAK_major;
    }
}

std::uint32_t CKorean::PhraseBreak()
{
    constexpr std::uint16_t kVoiced = 0x1000;

    BuildPhrases(m_utterance, PhraseEnd::AtPause);
    for (CAP* phrase = m_utterance.m_aps.m_first; phrase; phrase = phrase->m_next)
        if (CPhoneme* const first = phrase->m_first_child->m_first_phoneme)
            first->m_id &= static_cast<std::uint16_t>(~kVoiced);
    return 0;
}

// The tree sees the last ten morphemes of a word and of the next two. It answers a digit for the
// first of them, and perhaps another for the second; "X" is for neither.
std::uint32_t CKorean::PhraseBreakException(const CDecisionTree& tree)
{
    constexpr std::size_t kWords = 3, kMorphemes = 10;

    const auto mark = [](CWord* word, char digit) {
        if (word && word->m_break == BREAK_unset && digit >= '0' && digit <= '2')
            word->m_break = static_cast<std::uint8_t>(digit - '0');
    };
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        std::array<TreeFeature, kWords * kMorphemes * 2> features;
        const CWord* seen = word;
        for (std::size_t w = 0; w < kWords; ++w, seen = seen ? seen->m_next : nullptr)
            for (std::size_t m = 0; m < kMorphemes; ++m)
            {
                const std::size_t slot = (w * kMorphemes + kMorphemes - 1 - m) * 2;
                const bool isThere = seen && m < seen->m_morphemes.size();
                const CMorpheme* const morpheme = isThere ? &seen->m_morphemes[seen->m_morphemes.size() - 1 - m] : nullptr;
                features[slot] = morpheme ? morpheme->m_text.c_str() : "";
                features[slot + 1] = std::uint32_t{morpheme ? morpheme->m_tag : std::uint8_t{0}};
            }
        std::string_view answer;
        if (const std::uint32_t result = tree.Do(answer, features))
            return result;
        if (answer.size() < 2 || answer[0] == 'X')
            continue;
        mark(word, answer[0]);
        if (answer.size() != 2)
            mark(word->m_next, answer[1]);
    }
    return 0;
}

std::uint32_t CKorean::PhraseBreakCRF()
{
    if (const CDecisionTree& tree = Data().m_trees[kBreaksTree]; tree.IsLoaded())
        if (const std::uint32_t result = PhraseBreakException(tree))
            return result;
    if (Data().m_phrase_break_model.empty())
        return kNoBreakModel;
    if (m_models->breaks_result != 0)
        return m_models->breaks_result;
    m_models->breaks.Evaluate(m_utterance);
    return 0;
}

}
