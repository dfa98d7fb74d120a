#include "lang/european/romanian.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Romanian, StressAndWeakVowels)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ro_RO, {
        {"phonemes.txt", "[phonemes]\na = 8001\new = 8002\ne = 8003\no = 8004\now = 8005\ni = 8006\na1 = 9001\ni1 = 9006\np = 4000\nt = 4002\ns = 400E\nS = 4010\n"
                         "r = 4016\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\noa = ow a1\nea = ew a1\na = a\ne = e\no = o\ni = i1\np = p\nt = t\ns = s\nș ş = S\nr = r\n"}});
    constexpr SyllableCase kCases[] = {
        {"weak vowels are no syllables", "poate seara", "'powa.te 'sewa.ra"},
        {"small words lose their stress, with either letter", "și şi", "Si Si"},
    };
    ExpectSyllables(speaker, kCases);
}
