#include "lang/asian/indonesian.h"

#include "analyzer/test_speaker.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kIndonesian = {
    {"phonemes.txt", "[phonemes]\n. = 1000\nA0 = 8001\nA1 = 8101\nE0 = 8002\nE1 = 8102\nI0 = 8003\nI1 = 8103\n"
                     "k = 4001\nl = 4002\nm = 4003\ns = 4004\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 16\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, class 31 number\ngiven key PoS\nclass 0 = 1\n"
                  "[tree 1]\nfeatures = key 0 text, next 5 text, class 31 number\ngiven key SPB\nclass 0 = 1\nnext lima, class 1 = 2.5\nnext lama, class 1 = 3.5\ngiven key LPB\nclass 0 = 1\n"},
    {"patterns.txt", "[words]\n- LATIN = {spell 2}\n+ = {say k A0 . l E1 m}\nLATIN = {1}\n"},
    {"syllables.txt", "[syllables]\nV(V)\nV(CV)\n(V)C(CV)\n"},
    {"rules.txt", "[classes]\nV = a e i\nC = k l m s\n[stress]\nV(C*VC*_) = 1\n(_C*)V(C*_) = 1\n[letters]\na = A\ne = E\ni = I\nk = k\nl = l\nm = m\ns = s\n"},
    {"letters.txt", "[letters]\nk K = k A1\ns S = E1 s\n[vowels]\na e i\n[beginnings in capitals]\nk s\n[foreign letters]\n. = -10\nlis = 20\n"},
    {"tables.txt", "[foreign-letters 3]\ne = a\n_ke = ki\nis_ = i\n"},
    {"words.txt", "[words]\nSam = s E1 m l A0\n"},
};

}

TEST(Indonesian, ReadsAndCutsWords)
{
    TestSpeaker speaker(LANGUAGE_id_ID, kIndonesian);
    constexpr struct { const char* why; const char* text; const char* said; } kCases[] = {
        {"by letters; the digits 0 and 1 are both a mark", "kalima saas", "'kA0.'lI1.'mA0 'sA1.'A0s"},
        {"a word of the first lexicon has none", "Sam", "sE1m.lA0"},
        {"no vowel", "KS", "'kA0.'E1s"},
        {"begins as no word does", "KSAS ksas", "'kA0.'E0.'sE1s 'ksA1s"},
        {"spelled, though a lexicon has it", "-Ks", "'kA0.'E1s"},
        {"names of other languages are written as the language would", "Kelis kelis Melisa", "'kI1.'lI0 'kE1.'lI0s 'mA0.'lI1.'sA0"},
        {"a given pronunciation", "+", "'kA0.'lE1m"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said) << c.why;
    EXPECT_EQ(speaker.Analyse("kalima"), 0u);
    EXPECT_EQ(speaker.utterance.m_syllables.m_first->m_stress, '0');
}

TEST(Indonesian, PausesWhereThreeTimesAsMuchSpeaksForIt)
{
    TestSpeaker speaker(LANGUAGE_id_ID, kIndonesian);
    EXPECT_EQ(speaker.Analyse("sam lima sam lama"), 0u);
    std::string marks;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
        marks += std::to_string(word->m_break);
    EXPECT_EQ(marks, "0010");
}
