/*
 * Tests the cutting of words into syllables, first with a rule handed to CutWord, then with the
 * classes that CutLatinWord uses, and last by recording what a rule gets to see. SyllablesOf turns
 * the result into a short string, so that a case is one line of phonemes and one of syllables.
 */
#include "frontend/words/syllables.h"

#include "frontend/test_front_end.h"

#include <gtest/gtest.h>

#include <string>

namespace qlv::frontend {
namespace {

constexpr std::uint16_t a = 0x8001, A = 0x8101, E = 0x9201, t = 0x4001;  // vowels of no, the first and the second stress

std::string SyllablesOf(const CWord& word)
{
    std::string sizes;
    // Each syllable gives its number of phonemes and its mark, or - without a vowel: "37 " is
    // three phonemes with the mark 7. The cast to char works because the tests pass characters as
    // marks.
    for (const CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
        sizes += std::to_string(syllable->m_child_count) + (syllable->m_nucleus ? static_cast<char>(syllable->m_stress) : '-') + ' ';
    return sizes;
}

// The vowel ends the syllable, unless it is the word's last; then all the rest belongs to it.
TEST(Syllables, FollowRulesOfALanguage)
{
    struct Case { const char* why; std::initializer_list<std::uint16_t> phonemes; const char* syllables; };
    // In t t a t A t t one vowel is left behind a, so the syllable ends there with 3 phonemes;
    // behind A none is left, and the last 4 stay together.
    const Case kCases[] = {
        {"none", {}, ""},
        {"no vowel", {t, t}, "2- "},
        {"the rest joins the last vowel", {t, t, a, t, A, t, t}, "37 48 "},
        {"vowels in a row", {a, E}, "17 19 "},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd front;
        CWord& word = front.AddWord("word", c.phonemes);
        // The vowels of this second word must not count among those left in the first.
        front.AddWord("next", {a, a});
        const auto isVowel = [&](std::uint16_t id) { return front.language.bVowel(id); };
        MarkVowels(front.language, word, {'7', '8', '9'});
        CutWord(front.utterance, word, isVowel, [](const SyllablePlace& at) { return at.has_vowel && at.vowels_left > 0; });
        EXPECT_EQ(SyllablesOf(word), c.syllables) << c.why;
    }
}

// Malay and Thai have vowels that the classes don't know: words of these stay whole.
TEST(Syllables, OfLatinWordsCarryMarksOfTheLanguage)
{
    constexpr std::uint16_t g = 0x4114, w = 0x2001, other = 0x1101;
    struct Case { const char* why; std::initializer_list<std::uint16_t> phonemes; const char* syllables; };
    // In a g g a the first g ends a syllable, as a consonant and a vowel follow. The second g ends
    // one too, since the word has had a vowel, and so stands alone as "1-".
    const Case kCases[] = {
        {"a semivowel joins its consonant", {a, t, t, w, A}, "27 38 "},
        {"NG stays behind, with what is before it", {a, g, t, a, t, g, E}, "27 47 19 "},
        {"NG twice", {a, g, g, a}, "27 1- 17 "},
        {"vowels of another kind", {t, other, t, other}, "4- "},
    };
    for (const Case& c : kCases)
    {
        TestFrontEnd front;
        CWord& word = front.AddWord("word", c.phonemes);
        CutLatinWord(front.utterance, front.language, word, {'7', '8', '9'});
        EXPECT_EQ(SyllablesOf(word), c.syllables) << c.why;
    }
}

TEST(Syllables, KnowWhatFollowsInTheWord)
{
    TestFrontEnd front;
    CWord& word = front.AddWord("word", {t, a, t});
    front.AddWord("next", {A, A});
    std::string seen;
    CutWord(front.utterance, word, [](std::uint16_t id) { return id == a; }, [&](const SyllablePlace& at) {
        for (const std::uint16_t id : at.next)
            seen += id == a ? 'a' : id == t ? 't' : id == 0 ? '.' : '?';
        seen += at.had_vowel ? "+ " : "- ";
        return false;
    });
    // The vowel itself already counts for had_vowel, hence the + at a. A phoneme of the next word
    // would show as ?.
    EXPECT_EQ(seen, "at.- t..+ ...+ ");
}

}
}
