#include "lang/european/rule_phonology.h"

#include "analyzer/test_speaker.h"
#include "datakit/language.h"
#include "frontend/test_front_end.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::european;
using namespace qlv::frontend;

namespace {

constexpr std::uint16_t a = 0x8001, t = 0x4001, j = 0x4002, r = 0x2003;

constexpr RulePhonology kSmallLanguage = {
    .phonemes = {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000, .stress2 = 0x0200, .syllabic_sonorant = 0x2000},
    .sounds = "j",
    .yod = 0,
    .vowel_letters = U"aeë",
};

class CSmallLanguage : public CLanguageDependent_1
{
public:
    explicit CSmallLanguage(Context& context) : CLanguageDependent_1(context, kSmallLanguage)
    {
        CPhonemeSet phonemes;
        phonemes.Load(datakit::WritePhonemes({{"j", j}}));
        m_sounds.Find(phonemes);
    }
};

// Syllables as "ta.tja", those with a stress before a digit.
std::string SyllablesOf(const CWord& word)
{
    std::string text;
    for (const CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
    {
        text += syllable == word.m_first_child ? "" : ".";
        for (const CPhoneme* phoneme = syllable->m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
            text += phoneme->m_id == a ? 'a' : phoneme->m_id == t ? 't' : phoneme->m_id == j ? 'j' : phoneme->m_id == r ? 'r' : '?';
        text += syllable->m_stress ? std::to_string(syllable->m_stress) : "";
    }
    return text;
}

}

TEST(RulePhonology, CutsSyllables)
{
    struct Case { const char* why; std::initializer_list<std::uint16_t> phonemes; const char* syllables; };
    const Case kCases[] = {
        {"one consonant begins a syllable", {a, t, a}, "a.ta"},
        {"the first of two stays behind", {t, a, t, t, a}, "tat.ta"},
        {"unless the second is a yod", {a, t, j, a}, "a.tja"},
        {"vowels part", {a, a, t, t}, "a.att"},
        {"no vowel", {t, t}, "tt"},
        {"nothing", {}, ""},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CSmallLanguage> front;
        const CWord& word = front.AddWord("word", c.phonemes);
        front.language.Syllabify();
        EXPECT_EQ(SyllablesOf(word), c.syllables) << c.why;
    }
}

TEST(RulePhonology, TakesStressFromThePhonemes)
{
    TestFrontEnd<CSmallLanguage> front;
    const CWord& word = front.AddWord("word", {a | 0x1000, t | 0x1000, r | 0x1000, a | 0x1200, a | 0x200});
    front.language.Syllabify();
    front.language.PostSyllabify();
    EXPECT_EQ(SyllablesOf(word), "a?1.ra2.a2") << "consonants keep their ids";
    EXPECT_EQ(word.m_first_phoneme->m_next->m_next->m_stress, 1);
}

TEST(RulePhonology, SpellsWordsWithoutVowels)
{
    TestFrontEnd<CSmallLanguage> front;
    const analyzer::TestSpeaker speaker(LANGUAGE_ro_RO, {
        {"phonemes.txt", "[phonemes]\na = 8001\nt = 4001\n[pauses]\nsp = 0001\n"}, {"tags.txt", "[tags]\nany = 1\n"},
        {"words.txt", "[words]\nxyz = t a\nletter = t a\n"}});
    front.context.data = std::shared_ptr<const CLanguageData>(std::shared_ptr<void>(), &speaker.front.GetLanguageData());

    struct Case { const char* text; std::uint32_t before, after; };
    constexpr Case kCases[] = {
        {"brt", WORD_read, WORD_spelled}, {"TËT", WORD_read, WORD_read}, {"tàt", WORD_read, WORD_read}, {"tot", WORD_pattern, WORD_spelled}, {"", WORD_read, WORD_spelled},
        {"xyz", WORD_spelled, WORD_read}, {"tat", WORD_spelled, WORD_spelled}, {"brt", WORD_phonemes, WORD_phonemes}, {"", WORD_break, WORD_break},
    };
    for (const Case& c : kCases)
    {
        CWord& word = front.AddWord(c.text);
        word.m_word_type = c.before;
        front.language.PreG2P();
        EXPECT_EQ(word.m_word_type, c.after) << c.text;
    }
}

TEST(RulePhonology, RemovesVowelsWithinTheirWord)
{
    struct Case { const char* why; std::initializer_list<std::uint16_t> phonemes; int vowel; const char* syllables; };
    const Case kCases[] = {
        {"the first syllable", {t, a, a, t}, 1, "tat"},
        {"one in the middle", {a, t, a, t, t, a}, 2, "at.tta"},
        {"the last one", {a, t, a, t}, 2, "att"},
        {"the only one", {t, a, t}, 1, "tt"},
        {"nothing is left", {a}, 0, ""},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd<CSmallLanguage> front;
        const CWord& before = front.AddWord("before", {t, a});
        CWord& word = front.AddWord("word", c.phonemes);
        const CWord& behind = front.AddWord("behind", {a, t});
        front.language.Syllabify();
        CPhoneme* vowel = word.m_first_phoneme;
        for (int i = 0; i < c.vowel; ++i)
            vowel = vowel->m_next;
        front.utterance.RemoveSyllableNucleus(*vowel);

        EXPECT_EQ(SyllablesOf(word), c.syllables) << c.why;
        EXPECT_EQ(SyllablesOf(before) + SyllablesOf(behind), "taat") << c.why;
        EXPECT_EQ(word.m_phoneme_count, c.phonemes.size() - 1) << c.why;
        std::uint32_t phonemes = 0, syllables = 0;
        for (const CPhoneme* phoneme = front.utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
            EXPECT_EQ(phoneme->m_index, static_cast<std::int32_t>(phonemes++)) << c.why;
        for (const CSyllable* syllable = front.utterance.m_syllables.m_first; syllable; syllable = syllable->m_next)
            ++syllables;
        EXPECT_EQ(phonemes, front.utterance.m_phonemes.m_count) << c.why;
        EXPECT_EQ(syllables, front.utterance.m_syllables.m_count) << c.why;
    }
}

TEST(RulePhonology, AddsPhonemesToAnyWord)
{
    TestFrontEnd<CSmallLanguage> front;
    CWord& first = front.AddWord("");
    CWord& second = front.AddWord("word", {t, a});
    CWord& last = front.AddWord("word", {a});
    front.utterance.AddPhone(first, j);
    front.utterance.AddPhone(last, t);
    front.language.Syllabify();
    front.utterance.AddPhone(second, r);
    EXPECT_EQ(SyllablesOf(first) + " " + SyllablesOf(second) + " " + SyllablesOf(last), "j tar at");
    EXPECT_EQ(front.utterance.m_phonemes.m_count, 6u);
    EXPECT_EQ(front.utterance.m_phonemes.m_first, first.m_first_phoneme);
    EXPECT_EQ(front.utterance.m_phonemes.m_last, last.m_last_phoneme);
}
