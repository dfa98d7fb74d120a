#include "lang/european/hungarian.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Hungarian, StressesAndFitsVoice)
{
    analyzer::TestSpeaker speaker(LANGUAGE_hu_HU, {
        {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\np = 4000\nb = 4001\nt = 4002\nd = 4003\nk = 4006\ng = 4007\n"
                         "s = 400E\nz = 400F\nh = 4012\nm = 4013\nn = 4014\nr = 4017\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\na = a\ne = e\ni = i\no = o\np = p\nb = b\nt = t\nd = d\nk = k\ng = g\ns = s\nz = z\nh = h\nm = m\nn = n\nr = r\n"},
        {"letters.txt", "[letters]\nk K = k a\ns S = e s\n"},
        {"words.txt", "[words]\nrab = r a b\n"}});
    constexpr SyllableCase kCases[] = {
        {"the first vowel, but not of small words", "stadion hogy egy", "'sta.di.on hog eg"},
        {"voiceless before voiceless, and on through the word", "had kap azt dob", "'hat 'kap 'azd 'dob"},
        {"not across a pause", "had, kap", "'had 'kap"},
        {"nor in words of the lexicon", "rab kap", "rab 'kap"},
        {"s is a word", "s KK", "s 'ka.ka"},
    };
    ExpectSyllables(speaker, kCases);
}
