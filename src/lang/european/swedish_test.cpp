/*
 * Runs Swedish sentences through a speaker built from a few small rule and word tables, and
 * compares the syllables and stress marks that come out.
 */
#include "lang/european/swedish.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Swedish, FitsSmallWordsAndEndings)
{
    analyzer::TestSpeaker speaker(LANGUAGE_sv_SE, {
        {"phonemes.txt", "[phonemes]\na = 8001\na1 = 9001 a\no1 = 9004 o\no2 = A004 o\no = 8004\ni = 8009\ni1 = 9009 i\nt = 4001\nk = 4007\ns = 4008\nh = 4009\nn = 400A\n"
                         "[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\nweak = 17\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\na = a1\no = o2\ni = i\nt = t\nk = k\ng = k\ns = s\nh = h\nn = n\n"},
        {"words.txt", "[words]\noch = o1 k\noch weak = o\n"}});
    // These tables give g and k the same sound, so the last two cases differ only in the letter:
    // "tasigt" loses the sound, "tasikt" keeps it.
    constexpr SyllableCase kCases[] = {
        {"small words lean, some in a short form", "han och tok", "han o 'tok"},
        {"a k is lost", "tasigt", "'ta.sit"},
        {"where none was written", "tasikt", "'ta.sikt"},
    };
    ExpectSyllables(speaker, kCases);
}
