#include "lang/european/norwegian.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Norwegian, MeltsRAndS)
{
    analyzer::TestSpeaker speaker(LANGUAGE_nb_NO, {
        {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\no = 8004\na1 = 9001 a\nh = 4009\ns = 400A\nrs = 400B\nm = 400C\ng = 4007\nr = 4013\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\na = a1\ne = e\no å = o\nh = h\ns = s\nm = m\ng = g\nr = r\n"}});
    constexpr SyllableCase kCases[] = {
        {"listed words", "har så mar så", "'ha rso 'mar so"},
        {"\"seg\" with any word", "mar seg", "'ma rseg"},
        {"not across a pause", "har, så", "'har so"},
    };
    ExpectSyllables(speaker, kCases);
}
