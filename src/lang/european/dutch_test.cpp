#include "lang/european/dutch.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Dutch, StressHetAndPlurals)
{
    analyzer::TestSpeaker speaker(LANGUAGE_nl_NL, {
        {"phonemes.txt", "[phonemes]\nax = 8000\na = 8001\ne = 8002\no = 8004\na1 = 9001 a\no1 = 9004 o\nf = 4006\ns = 4008\nh = 4009\nt = 4002\nd = 4003\nm = 400C\nk = 4004\n"
                         "[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN ' \"s\" = {1} _s\nLATIN = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\naa = a1\noo = o1\na = a\ne = e\no = o\nf = f\ns = s\nh = h\nt = t\nd = d\nm = m\nk = k\n"},
        {"letters.txt", "[letters]\nt T = t e\nk K = k a\n"}});
    constexpr SyllableCase kCases[] = {
        {"the last but one, or the first marked one", "domato damoot taakmoot", "do.'ma.to da.'mot 'tak.mot"},
        {"the last letter of those that are spelled", "TK", "te.'ka"},
        {"\"het\" is short within a phrase", "het foto het foto, het", "het 'fo.to axt 'fo.to het"},
        {"an ending joins its word", "foto's", "'fo.tos"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Dutch, ReadsUnknownWordsByTheirParts)
{
    analyzer::TestSpeaker speaker(LANGUAGE_nl_NL, {
        {"phonemes.txt", "[phonemes]\nax = 8000\na = 8001\na1 = 9001 a\noo = 8002\noo1 = 9002 oo\nie = 8003\nie1 = 9003 ie\n"
                         "p = 4000\nb = 4001\nt = 4002\nd = 4003\nk = 4004\ng = 4005\nf = 4006\nv = 4007\ns = 4008\nz = 4009\nm = 400D\nn = 400E\n"
                         "l = 4010\nr = 4011\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n"},
        {"rules.txt", "[letters]\naa = oo\na = a\ne = ie\nt = t\n"},
        {"words.txt", "[words]\nboot = b oo1 t\nbrief = b r ie1 f\nkat = k a1 t\nlopen = l oo1 p ax\nvat = v a1 t\npatat = p a t a1 t\ntabak = t oo b a1 k\nboter = b oo1 t ax r\nvakman = v a1 k m a n\n"},
        {"parts.txt", "[endings]\nen = ax\nd = t\ns = s\n[last part]\n1 =\n[before vowels]\nv f = v\n[before consonants]\nen ax = ax n\n"
                      "[spelled before vowels]\na = aa\no = oo\nv = f\n"}});
    constexpr SyllableCase kCases[] = {
        {"a vowel that is written once or a doubled consonant", "boten katten", "'boo.tax 'ka.tax"},
        {"f and v", "brieven", "'brie.vax"},
        {"the n is only heard before an ending", "lopend lopenvakman", "'loo.paxnt 'loo.pax.vak.man"},
        {"sounds beside others", "patatboter patatvakman", "pa.'tad.boo.taxr pa.'tat.fak.man"},
        {"names keep an older spelling", "Taet taet", "'toot 'ta.iet"},
        {"twice the same consonant", "patattabak", "pa.'ta.too.bak"},
    };
    ExpectSyllables(speaker, kCases);
}
