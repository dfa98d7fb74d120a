#include "frontend/words/phrase_builder.h"

namespace qlv::frontend {

namespace {

bool IsBeforeLongPause(const CWord& word)
{
    constexpr std::uint32_t kLongMs = 300;
    return word.m_break == BREAK_major || (word.m_break == BREAK_markup && word.m_break_ms >= kLongMs);
}

}

void BuildPhrases(CUtterance& utterance, PhraseEnd end, CIP* sentence, CAP* phrase)
{
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!sentence)
            sentence = &utterance.m_ips.Append();
        if (!phrase)
            Adopt(*sentence, *(phrase = &utterance.m_aps.Append()));
        Adopt(*phrase, *word);

        if (word->m_break == BREAK_unset)
            word->m_break = BREAK_none;
        const bool isPause = IsBeforePause(*word);
        if (isPause || (end == PhraseEnd::AtAnyMark && word->m_break != BREAK_none))
            phrase = nullptr;
        if (end == PhraseEnd::AtPauseOfItsKind && IsBeforeLongPause(*word))
            sentence = nullptr;
        if (CPhoneme* const last = word->m_last_phoneme; isPause && last && last->m_next)
            utterance.m_phonemes.InsertAfter(*last).m_id = IsBeforeLongPause(*word) ? kPauseMajor : kPauseMinor;
    }
}

}
