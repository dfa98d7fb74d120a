#include "lang/european/danish.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Danish, ShortensSmallWordsAndCutsTheLongestOnset)
{
    analyzer::TestSpeaker speaker(LANGUAGE_da_DK, {
        {"phonemes.txt", "[phonemes]\nq = 000B\na = 8001\na1 = 9001 a\ne = 8002\ne1 = 9002 e\no = 8007\nu = 801A\nu1 = 901A u\ny = 800D\n"
                         "s = 4009\nt = 4003\nd = 4004\nr = 4010\nv = 4012\ng = 4006\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\nelsewhere = 2\nfirst = 3\nreduced = 4\nleaning = 5\n"},
        {"patterns.txt", "[words]\nLATIN - LATIN = {1} {tag leaning} {3}\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\na = a1\ne = e1\ni = e\no = o\nu = u1\ny = y\ns = s\nt = t\nd = d\nr = r\nv = v\ng = g\nx = q\n"},
        {"words.txt", "[words]\nsig first = s a\nsig elsewhere = s e\nfor reduced = t a\n"}});
    constexpr SyllableCase kCases[] = {
        {"three consonants begin a syllable", "astra", "'a.'stra"},
        {"others share them out", "atga", "'at.'ga"},
        {"no boundary inside a marked cluster", "asxtra", "'asq.'tra"},
        {"\"det er\" loses the verb", "det er sat", "det 'sat"},
        {"but not at the end", "sat det er", "'sat det er"},
        {"\"for at\" has a short form", "for at tat", "ta at 'tat"},
        {"\"sig\" has another one where a clause begins", "sig tat sig, sig", "sa 'tat se sa"},
        {"the first of two vowels melts", "suyt", "syt"},
        {"of weak pairs as well, if the second has no stress", "toyt toat", "tyt to.'at"},
        {"not across a pause", "to, yto", "to y.to"},
        {"not of words with one syllable", "tu yt", "'tu yt"},
        {"what patterns call leaning has no stress", "sat-tat sat", "'sat tat 'sat"},
    };
    ExpectSyllables(speaker, kCases);

    EXPECT_EQ(SyllablesOf(speaker, "det er, sat"), "det 'sat");
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_break, frontend::BREAK_minor) << "the pause stays";
}
