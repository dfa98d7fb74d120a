#include "lang/european/greek.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Greek, StressesShortWordsAndFitsN)
{
    analyzer::TestSpeaker speaker(LANGUAGE_el_GR, {
        {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\na1 = 9001\no1 = 9004\np = 4000\nb = 4001\nt = 4002\nd = 4003\nk = 4006\n"
                         "g = 4007\nm = 4012\nn = 4013\nng = 4015\nr = 4016\ns = 400E\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nGREEK = {1}\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\nμπ = b\nγκ = g\nα = a\nά = a1\nε = e\nι η = i\nο ω = o\nό = o1\nπ = p\nτ = t\nκ = k\nμ = m\nν = n\nρ = r\nσ ς = s\n"
                      "a = a\nb = b\nt = t\n"},
        {"letters.txt", "[letters]\nά = a\nA = e\nB = b i\nT = t i\n"},
        {"words.txt", "[words]\nνα = n a\n"}});
    constexpr SyllableCase kCases[] = {
        {"accents tell", "κατά νόμο", "ka.'ta 'no.mo"},
        {"short words lean, or don't", "το πας", "to 'pas"},
        {"the n of \"τον\" follows the next word", "τον μπαρ τον γκρι τον ναό", "tom 'bar tong 'gri ton na.'o"},
        {"which it voices", "τον παρ την καπ νόμο παρ", "tom 'bar ting 'gap 'no.mo 'par"},
        {"but not before t and s", "την πτα", "tim 'pta"},
        {"nor across a pause", "τον, παρ", "ton 'par"},
        {"Latin words are read", "tab", "'tab"},
        {"but not initials", "TAB", "ti.e.bi"},
    };
    ExpectSyllables(speaker, kCases);
}
