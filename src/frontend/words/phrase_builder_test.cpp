#include "frontend/words/phrase_builder.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv::frontend;

namespace {

// The words' places in brackets for each phrase, with the pauses between them.
std::string PhrasesOf(std::initializer_list<std::uint8_t> marks, PhraseEnd end)
{
    CUtterance utterance;
    for (const std::uint8_t mark : marks)
    {
        CWord& word = utterance.m_words.Append();
        word.m_break = mark;
        utterance.SetPhonemesToWord(word, std::initializer_list<std::uint16_t>{100});
    }
    BuildPhrases(utterance, end);

    std::string phrases;
    for (const CAP* phrase = utterance.m_aps.m_first; phrase; phrase = phrase->m_next)
    {
        EXPECT_EQ(phrase->m_parent, utterance.m_ips.m_first);
        phrases += '(';
        for (const CWord* word = phrase->m_first_child; word; word = word->m_next_sibling)
        {
            phrases += std::to_string(word->m_position);
            if (const CPhoneme* const next = word->m_last_phoneme->m_next; next && IsPause(next->m_id))
                phrases += next->m_id == kPauseMinor ? ',' : ';';
        }
        phrases += ')';
    }
    EXPECT_EQ(utterance.m_phonemes.m_count, marks.size()) << "pauses aren't counted";
    EXPECT_LE(utterance.m_ips.m_count, 1u);
    return phrases;
}

}

TEST(PhraseBuilder, CutsAtMarks)
{
    struct Case { const char* why; std::initializer_list<std::uint8_t> marks; const char* atAnyMark; const char* atPause; };
    const Case kCases[] = {
        {"no words", {}, "", ""},
        {"no marks", {0, BREAK_unset, 0}, "(123)", "(123)"},
        {"pauses", {1, 0, 2, 0}, "(1,)(12;)(1)", "(1,)(12;)(1)"},
        {"no pause at the end", {0, 2}, "(12)", "(12)"},
        {"an end without a pause", {0, 3, 0}, "(12)(1)", "(123)"},
        {"markers beyond the known ones", {254, 0}, "(1)(1)", "(12)"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(PhrasesOf(c.marks, PhraseEnd::AtAnyMark), c.atAnyMark) << c.why;
        EXPECT_EQ(PhrasesOf(c.marks, PhraseEnd::AtPause), c.atPause) << c.why;
    }
}

TEST(PhraseBuilder, HearsPausesOfTheMarkup)
{
    for (const auto& [ms, pause] : {std::pair{0, 100}, std::pair{110, int{kPauseMinor}}, std::pair{500, int{kPauseMajor}}})
    {
        CUtterance utterance;
        for (int i = 0; i < 2; ++i)
            utterance.SetPhonemesToWord(utterance.m_words.Append(), std::initializer_list<std::uint16_t>{100});
        utterance.m_words.m_first->m_break = BREAK_markup;
        utterance.m_words.m_first->m_break_ms = static_cast<std::uint32_t>(ms);
        BuildPhrases(utterance, PhraseEnd::AtPause);
        EXPECT_EQ(utterance.m_phonemes.m_first->m_next->m_id, pause) << ms;
    }
}

TEST(PhraseBuilder, MayEndBothPhrases)
{
    CUtterance utterance;
    for (const std::uint8_t mark : {BREAK_minor, BREAK_markup, BREAK_major, BREAK_none})
        utterance.m_words.Append().m_break = mark;
    BuildPhrases(utterance, PhraseEnd::AtPauseOfItsKind);
    EXPECT_EQ(utterance.m_ips.m_count, 2u);
    EXPECT_EQ(utterance.m_ips.m_first->m_child_count, 2u);
    EXPECT_EQ(utterance.m_aps.m_last->m_parent, utterance.m_ips.m_last);
}

TEST(PhraseBuilder, GoesOnWithAPhrase)
{
    CUtterance utterance;
    CIP& sentence = utterance.m_ips.Append();
    CAP& phrase = utterance.m_aps.Append();
    Adopt(sentence, phrase);
    utterance.m_words.Append().m_break = 3;
    utterance.m_words.Append();
    BuildPhrases(utterance, PhraseEnd::AtAnyMark, &sentence, &phrase);
    EXPECT_EQ(utterance.m_words.m_first->m_parent, &phrase);
    EXPECT_EQ(utterance.m_words.m_last->m_parent, phrase.m_next);
    EXPECT_EQ(sentence.m_child_count, 2u);
}
