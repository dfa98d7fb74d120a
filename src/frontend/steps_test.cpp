#include "frontend/test_front_end.h"

#include <gtest/gtest.h>

#include <map>
#include <string>

namespace qlv::frontend {
namespace {

// Phonemes of the default classes: vowels "a", "A" (stressed), "o" (long); "t", "r",
// "s"; "w" a semivowel; "g" the NG that ends syllables.
const std::map<char, std::uint16_t> kPhonemes = {
    {'a', 0x8001}, {'A', 0x8101}, {'o', 0x9002}, {'t', 0x4001}, {'r', 0x4002}, {'s', 0x4003}, {'w', 0x2001}, {'g', 0x4114},
    {'.', kSyllableEnd}};

// Reads "t|.": the ids of a word.
std::vector<std::uint16_t> IdsOf(const std::string& letters)
{
    std::vector<std::uint16_t> ids;
    for (const char letter : letters)
        ids.push_back(kPhonemes.at(letter));
    return ids;
}

std::string LetterOf(std::uint16_t id)
{
    for (const auto& [letter, phoneme] : kPhonemes)
        if (phoneme == id)
            return {letter};
    return std::to_string(id);
}

TEST(LanguageDependent, AsksForTheClassesOfPhonemes)
{
    TestFrontEnd front;
    const CLanguageDependent unset(front.context);
    const CLanguageDependent& language = front.language;
    EXPECT_FALSE(unset.bVowel(0x8000));
    EXPECT_FALSE(unset.bR(0));

    EXPECT_TRUE(language.bVowel(0x9000) && language.bLongVowel(0x9000));
    EXPECT_FALSE(language.bLongVowel(0x8000));
    EXPECT_TRUE(language.bCoda(0x4100) && language.bConsonant(0x4100));
    EXPECT_FALSE(language.bConsonantNotCoda(0x4100));
    EXPECT_TRUE(language.bR(0x410C) && language.bNG(0x4114));
    EXPECT_FALSE(language.bNF(0) || language.bSchwa(0xFFFF));
    EXPECT_EQ(language.GetVowel_Stress(0x8300), 1);
    EXPECT_EQ(language.GetVowel_Stress(0x8200), 2);
    EXPECT_EQ(language.GetVowel_Stress(0x8000), 0);
}

TEST(Syllabify, FollowsTheClassesOrTheDictionary)
{
    struct Case { const char* why; const char* phonemes; const char* syllables; };
    constexpr Case kCases[] = {
        {"no phonemes", "", ""},
        {"a consonant begins a syllable", "ata", "(a)(ta)"},
        {"only the last one does", "astra", "(ast)(ra)"},
        {"vowels in a row", "aa", "(a)(a)"},
        {"NG stays behind", "aga", "(ag)(a)"},
        {"NG before a consonant", "agta", "(ag)(ta)"},
        {"no second vowel", "trat", "(trat)"},
        {"no vowel at all", "str", "(str)"},
        {"a semivowel before a vowel", "awa", "(a)(wa)"},
        {"a consonant takes its semivowel along", "atwa", "(a)(twa)"},
        {"consonants gather before the first vowel", "stwa", "(stwa)"},
        {"one semivowel alone ends the syllable before a consonant", "awta", "(aw)(ta)"},
        {"two of them begin one", "atwwa", "(at)(wwa)"},
        {"NG twice", "agga", "(ag)(g)(a)"},
        {"NG at the beginning", "ga", "(ga)"},
        {"marks of the dictionary hold", "at.a.sa", "(at)(a)(sa)"},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd front;
        CWord& word = front.AddWord("word");
        front.utterance.SetPhonemesToWord(word, IdsOf(c.phonemes));
        ASSERT_EQ(front.steps.Syllabify(), 0u);

        std::string syllables;
        for (const CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
        {
            syllables += '(';
            for (const CPhoneme* phoneme = syllable->m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
                syllables += LetterOf(phoneme->m_id);
            syllables += ')';
        }
        EXPECT_EQ(syllables, c.syllables) << c.why;
    }
}

TEST(Syllabify, StressComesFromTheVowel)
{
    TestFrontEnd front;
    CWord& word = front.AddWord("word");
    front.utterance.SetPhonemesToWord(word, IdsOf("tAto"));
    front.steps.Syllabify();

    EXPECT_EQ(word.m_first_child->m_stress, 1);
    EXPECT_EQ(word.m_first_child->m_nucleus->m_id, kPhonemes.at('A'));
    EXPECT_EQ(word.m_last_child->m_stress, 0);
    EXPECT_EQ(word.m_last_child->m_nucleus->m_long, 1);
}

// Words of one phoneme each; the line shows "|" between accentual phrases and the ids
// of the pauses.
TEST(PhraseBreak, MarksEndPhrases)
{
    struct Case { const char* why; std::vector<std::uint8_t> marks; const char* line; };
    const Case cases[] = {
        {"no words", {}, ""},
        {"no marks", {BREAK_unset, BREAK_none}, "w w "},
        {"a minor break", {BREAK_unset, BREAK_minor, BREAK_unset}, "w w 1 |w "},
        {"a major break; none behind the last word", {BREAK_major, BREAK_major}, "w 2 |w "},
        {"a pause of the markup is no phrase end", {BREAK_markup, BREAK_none}, "w w "},
    };
    for (const Case& c : cases)
    {
        TestFrontEnd front;
        for (const std::uint8_t mark : c.marks)
            front.AddWord("w", {0x8001}, mark);
        ASSERT_EQ(front.steps.PhraseBreak(), 0u);

        std::string line;
        for (const CWord* word = front.utterance.m_words.m_first; word; word = word->m_next)
        {
            EXPECT_NE(word->m_break, BREAK_unset) << c.why;
            line += word->m_position == 1 && word->m_prev ? "|w " : "w ";
            if (const CPhoneme* next = word->m_last_phoneme->m_next; next && IsPause(next->m_id))
                line += std::to_string(next->m_id) + " ";
        }
        EXPECT_EQ(line, c.line) << c.why;
        EXPECT_EQ(front.utterance.m_ips.m_count, c.marks.empty() ? 0u : 1u) << c.why;
        EXPECT_EQ(front.utterance.m_phonemes.m_count, c.marks.size()) << c.why;
    }

    TestFrontEnd silent;
    silent.AddWord("mute", {}, BREAK_major);
    silent.AddWord("w", {0x8001});
    silent.steps.PhraseBreak();
    EXPECT_EQ(silent.utterance.m_aps.m_count, 2u);
    EXPECT_EQ(silent.utterance.m_phonemes.m_first->m_next, nullptr);
}

}
}
