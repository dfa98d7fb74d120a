#include "frontend/utterance.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace qlv::frontend {
namespace {

std::string PhonemesOf(const CWord& word)
{
    std::string line;
    for (const CPhoneme* p = word.m_first_phoneme; p; p = p == word.m_last_phoneme ? nullptr : p->m_next)
        line += std::to_string(p->m_index_in_word) + ":" + std::to_string(p->m_id) + (p->m_flag ? ". " : " ");
    return line;
}

TEST(Utterance, TextBecomesSentences)
{
    struct Case { const char* why; std::string text; std::size_t skipped, length; std::uint32_t result; std::string sentence, rest; };
    const Case cases[] = {
        {"trailing blanks don't count", " \tOne. \r\n\tTwo", 2, 7, 0, "One.", "Two"},
        {"only blanks", " \t\r\n ", 0, 5, kUtteranceDone, "", ""},
        {"a byte-order mark is no text", "\xEF\xBB\xBFyes", 0, 3, 0, "yes", ""},
        {"letters written as entities", "cafe&#769; &#xFB01;n&#8203;o &#38; &lt;", 0, 99, 0, "café fino &#38; &lt;", ""},
        {"bytes that are no UTF-8 become blanks", "a\xFF" "b\x80\xC3", 0, 5, 0, "a b", ""},
        {"a 0 written in two bytes", "a\xC0\x80" "b", 0, 4, 0, "a b", ""},
        {"a 0 byte", std::string("a\0b", 3), 0, 3, 0, "a b", ""},
        {"more than there is", "abc", 1, 100, 0, "bc", ""},
        {"far behind the end", "abc", 100, 100, kUtteranceDone, "", ""},
    };
    for (const Case& c : cases)
    {
        CUtterance utterance;
        ASSERT_EQ(utterance.SetUtterance(c.text.data(), c.text.size()), 0u) << c.why;
        EXPECT_EQ(utterance.SetSentence(c.skipped, c.length), c.result) << c.why;
        EXPECT_EQ(utterance.GetSentence(), c.sentence) << c.why;
        EXPECT_EQ(utterance.GetCurrentText(), c.rest) << c.why;
    }

    CUtterance utterance;
    EXPECT_EQ(utterance.SetUtterance(nullptr, 3), kUtteranceNoText);
    EXPECT_EQ(utterance.SetUtterance("abc", 0), kUtteranceNoText);
}

TEST(Utterance, RewritesASentenceOrLeavesIt)
{
    CUtterance utterance;
    utterance.SetUtterance("some text", 9);
    utterance.SetSentence(0, 9);
    utterance.m_sentence_type = SENTENCE_question;

    EXPECT_EQ(utterance.RewriteSentence([](std::string& text) { return text = "lost", 15015u; }), 15015u);
    EXPECT_EQ(utterance.RewriteSentence([](std::string& text) { return text = " ", 0u; }), kUtteranceDone);
    EXPECT_EQ(utterance.GetSentence(), "some text");

    EXPECT_EQ(utterance.RewriteSentence([](std::string& text) { return text += ", longer \n", 0u; }), 0u);
    EXPECT_EQ(utterance.GetSentence(), "some text, longer");
    EXPECT_EQ(utterance.Pieces().front().m_text, "some text, longer");
    EXPECT_EQ(utterance.m_sentence_type, SENTENCE_question);

    // An alias around another one is read behind it: "ab" stands before the sentence.
    for (const std::string marked : {"<speak>-<emphasis>ab</emphasis>cd</speak>", R"(<speak><sub alias="ab"><sub alias="-">1</sub><lang/>2</sub>cd</speak>)"})
    {
        utterance.SetUtterance(marked.data(), marked.size());
        utterance.SetSsmlSentence({1, 0}, {utterance.Ssml().CountAll(), 0});
        EXPECT_EQ(utterance.RewriteSentence([](std::string& text) { return text += "!", 0u; }), 0u);
        ASSERT_EQ(utterance.Pieces().size(), 2u) << marked;
        for (const SentencePiece& piece : utterance.Pieces())
            EXPECT_EQ(utterance.GetSentence().substr(static_cast<std::size_t>(piece.m_offset), 3), piece.m_text);
    }
}

TEST(Utterance, WordsTakePhonemes)
{
    struct Case { const char* why; std::vector<std::uint16_t> ids; const char* phonemes; std::uint32_t state; };
    const Case cases[] = {
        {"nothing", {}, "", PRONUNCIATION_plain},
        {"a 0 ends the list", {5, 6, 0, 7}, "1:5 2:6 ", PRONUNCIATION_plain},
        {"marked syllables", {0x1000, 5, 0x1000, 6, 0}, "1:5. 2:6 ", PRONUNCIATION_syllables},
    };
    CUtterance utterance;
    for (const Case& c : cases)
    {
        CWord& word = utterance.m_words.Append();
        utterance.SetPhonemesToWord(word, c.ids);
        EXPECT_EQ(PhonemesOf(word), c.phonemes) << c.why;
        EXPECT_EQ(word.m_pronunciation_state, c.state) << c.why;
    }

    CWord& spelled = utterance.m_words.Append();
    spelled.m_pronunciation_state = PRONUNCIATION_spelled;
    utterance.SetPhonemesToWord(spelled, std::vector<std::uint16_t>{5, 0x1000, 6});
    EXPECT_EQ(spelled.m_pronunciation_state, PRONUNCIATION_spelled);
}

// Two words of two syllables: 1 2 . 3 and 4 . 5.
struct TwoWords
{
    TwoWords()
    {
        for (const std::vector<std::vector<std::uint16_t>>& syllables : {std::vector<std::vector<std::uint16_t>>{{1, 2}, {3}}, {{4}, {5}}})
        {
            CWord& word = utterance.m_words.Append();
            Adopt(phrase, word);
            for (const std::vector<std::uint16_t>& ids : syllables)
            {
                CSyllable& syllable = utterance.m_syllables.Append();
                Adopt(word, syllable);
                utterance.SetPhonemesToWord(word, ids);
                CPhoneme* phoneme = word.m_last_phoneme;
                for (std::size_t i = 1; i < ids.size(); ++i)
                    phoneme = phoneme->m_prev;
                for (; phoneme; phoneme = phoneme->m_next)
                    Adopt(syllable, *phoneme);
                syllable.m_nucleus = syllable.m_first_child;
            }
        }
    }

    std::string All() const
    {
        std::string line;
        for (const CPhoneme* p = utterance.m_phonemes.m_first; p; p = p->m_next)
            line += std::to_string(p->m_id) + "@" + std::to_string(p->m_index) + "/" + std::to_string(p->m_position) + " ";
        return line;
    }

    CUtterance utterance;
    CAP& phrase = utterance.m_aps.Append();
};

TEST(Utterance, RemovesRecordsWithAllLinks)
{
    TwoWords two;
    CWord& first = *two.utterance.m_words.m_first;
    CWord& second = *two.utterance.m_words.m_last;
    EXPECT_EQ(two.All(), "1@0/1 2@1/2 3@2/1 4@3/1 5@4/1 ");

    two.utterance.RemovePhoneme(first, *first.m_first_phoneme);
    EXPECT_EQ(two.All(), "2@0/1 3@1/1 4@2/1 5@3/1 ");
    EXPECT_EQ(PhonemesOf(first), "1:2 2:3 ");
    EXPECT_EQ(first.m_first_child->m_nucleus, nullptr);

    two.utterance.DeleteSyllable(*second.m_last_child);
    EXPECT_EQ(PhonemesOf(second), "1:4 ");
    EXPECT_EQ(second.m_child_count, 1u);
    EXPECT_EQ(two.utterance.m_syllables.m_count, 3u);

    two.utterance.DeleteWord(first);
    EXPECT_EQ(two.All(), "4@0/1 ");
    EXPECT_EQ(two.utterance.m_words.m_first, &second);
    EXPECT_EQ(second.m_index, 0);
    EXPECT_EQ(second.m_position, 1u);
    EXPECT_EQ(two.phrase.m_child_count, 1u);

    // The next sentence starts from nothing, in the same memory.
    two.utterance.CleanSentence();
    EXPECT_EQ(&two.utterance.m_words.Append(), &first);
    EXPECT_EQ(first.m_phoneme_count, 0u);
    EXPECT_EQ(first.m_parent, nullptr);
}

}
}
