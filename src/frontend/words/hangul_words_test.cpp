#include "frontend/words/hangul_words.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;

TEST(HangulWords, BecomePronunciations)
{
    constexpr HangulSound kInitials[] = {{U"ㄱㄲ", "g"}, {U"ㅅ", "s"}};
    constexpr HangulSound kVowels[] = {{U"ㅏ", "a"}, {U"ㅑ", "y a"}, {U"ㅗ", "o"}, {U"ㅣ", "i"}};
    constexpr HangulSound kFinals[] = {{U"ㄱ", "k"}, {U"ㅅ", "t", "s"}};
    const HangulSounds kSounds = {kInitials, kVowels, kFinals};

    struct Case { const char* why; const char* text; const char* names; };
    constexpr Case kCases[] = {
        {"no final consonant", "가", "g a "},
        {"a silent beginning, two names", "약", "y a k "},
        {"a final consonant at the end", "옷", "o t "},
        {"before a vowel", "옷이", "o s i "},
        {"before a consonant", "옷가", "o t g a "},
        {"letters without a sound here", "뭘", ""},
        {"other characters", "a가1", "g a "},
        {"nothing to read", "abc", ""},
        {"no text", "", ""},
    };
    for (const Case& c : kCases)
    {
        CUtterance utterance;
        for (const std::uint32_t type : {WORD_pattern, WORD_read})
        {
            CWord& word = utterance.m_words.Append();
            word.m_text = c.text;
            word.m_word_type = type;
        }
        ReadHangulWords(utterance, kSounds);
        EXPECT_EQ(utterance.m_words.m_first->m_text, c.names) << c.why;
        EXPECT_EQ(utterance.m_words.m_first->m_word_type, WORD_phonemes) << c.why;
        EXPECT_EQ(utterance.m_words.m_last->m_text, c.text) << "other words stay";
    }
}
