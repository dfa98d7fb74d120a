#include "lang/european/italian.h"

#include "analyzer/test_speaker.h"
#include "config/switches.h"
#include "frontend/words/syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kItalian = {
    {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\nO = 8007\np = 4001\ns = 400D\nt = 4003\nk = 4005\nr = 4103\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 16\n"},
    {"patterns.txt", "[words]\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
    {"rules.txt", "[letters]\na à = a\ne é = e\ni = i\no = o\nch = k\np = p\ns = s\nt = t\nr = r\n"},
    {"letters.txt", "[letters]\np P = p i\ns S = e s\nt T = t i\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 word, class 31 number\n"
                  "given key SPB, model 0\nword tre, class 1 = 1\ngiven key PoS, model 0\nword tre, class 0 = 1\n"},
};

// The words' phonemes, and a comma for each pause.
std::string Say(TestSpeaker& speaker, const char* text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string said;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        for (const CPhoneme* phoneme = word->m_first_phoneme; phoneme; phoneme = NextInWord(*word, phoneme))
            said += speaker.front.GetLanguageData().m_phonemes.FindName(phoneme->m_id);
        if (word->m_next)
            said += word->m_break != BREAK_none ? ", " : " ";
    }
    return said;
}

}

TEST(Italian, ReadsAndSpells)
{
    TestSpeaker speaker(LANGUAGE_it_IT, kItalian);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"no vowel letter", "psst", "piesesti"},
        {"an accent is a vowel letter", "tà pé", "ta pe"},
        {"Hangul", "아토", "atO"},
        {"pauses only where they are written", "tre ore, tre ore", "tre ore, tre ore"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Italian, PausesBetweenMarksOnlyIfAsked)
{
    gCtrl_bEnabled_PhraseBreak = 0;
    {
        TestSpeaker speaker(LANGUAGE_it_IT, kItalian);
        EXPECT_EQ(Say(speaker, "tre ore"), "tre, ore");
    }
    gCtrl_bEnabled_PhraseBreak = 1;
}
