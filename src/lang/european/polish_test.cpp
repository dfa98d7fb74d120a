#include "lang/european/polish.h"

#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kLetters = {
    {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\nu = 8005\na1 = 9001\np = 4000\nb = 4001\nt = 4002\nd = 4003\n"
                     "k = 4006\ng = 4007\nf = 400C\nv = 400D\ns = 400E\nz = 400F\nx = 4014\nm = 4015\nn = 4016\nj = 4019\nr = 401A\nl = 401B\n"
                     "[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\n"},
    {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
    {"rules.txt", "[letters]\na ą = a\ne ę = e\ni y = i\no = o\nu ó = u\np = p\nb = b\nt = t\nd = d\nk = k\ng = g\nf = f\nv w = v\ns ś = s\nz = z\nch h = x\nm = m\nn = n\n"
                  "r = r\nl ł = l\nj = j\n"},
    {"letters.txt", "[letters]\na A = a\nę Ę = e\nw W = v u\ng G = g e\nh H = x a\nd D = d e\n"},
    {"words.txt", "[words]\nsad = s a d\n[pieces]\nnauka = n a1 u k a\n"},
};

// The words of a sentence, each with a sign before its stressed syllable.
std::string Say(TestSpeaker& speaker, const char* text)
{
    std::string said = SyllablesOf(speaker, text);
    std::erase(said, '.');
    return said;
}

struct Case { const char* why; const char* text; const char* said; };

}

TEST(Polish, StressesTheLastSyllableButOne)
{
    TestSpeaker speaker(LANGUAGE_pl_PL, kLetters);
    constexpr Case kCases[] = {
        {"as a rule", "dobra kot", "'dobra 'kot"},
        {"a foreign word", "uniwersytet", "uni'versitet"},
        {"endings that don't count", "robilibyśmy robili", "ro'bilibismi ro'bili"},
        {"spelled words stress the last letter", "HDG", "xade'ge"},
        {"the dictionary knows better", "nauka", "'nauka"},
        {"\"nie\" takes the stress of a short word", "nie ma nie dobra", "'nie ma nie 'dobra"},
        {"prepositions take that of pronouns", "do mnie na dwór na dobra", "'do mnie 'na dvur na 'dobra"},
        {"a demonstrative before a pause", "to to, to dobra", "to 'to to 'dobra"},
        {"a preposition at the end", "dobra na", "'dobra 'na"},
        {"one letter", "w dobra ę", "'v 'dobra 'e"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Polish, FitsTheEndsOfWordsToTheNext)
{
    TestSpeaker speaker(LANGUAGE_pl_PL, kLetters);
    constexpr Case kCases[] = {
        {"at the end", "kod", "'kot"},
        {"before a vowel", "kod oko", "'kot 'oko"},
        {"but prepositions keep their voice", "od oka w oko", "od 'oka 'v 'oko"},
        {"before a voiced consonant", "kot dobra", "'kod 'dobra"},
        {"through a sonorant", "kot mdobra", "'kod 'mdobra"},
        {"the consonant before changes, too", "gwizd", "'gvist"},
        {"words of the first lexicon stay", "sad", "sad"},
        {"before a consonant without a partner", "kod hak", "'kot 'xak"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}
