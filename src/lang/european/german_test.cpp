#include "lang/european/german.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(German, ReadsAndCuts)
{
    analyzer::TestSpeaker speaker(LANGUAGE_de_DE, {
        {"phonemes.txt", "[phonemes]\na = 8001\na1 = 9001 a\ne = 8002\no = 8004\ns = 4101\nt = 4401\np = 4402\nm = 4201\nr = 4801\nl = 4002\nh = 4102\n"
                         "[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\nword = 17\nin = 18\n"},
        {"patterns.txt", "[words]\n\"tp\" - = {spell 1}\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
        {"rules.txt", "[letters]\na' = a\na = a\ne = e\no = o\nss = s\ns = s\nt = t\np = p\nm = m\nr = r\nl = l\n[stress]\na = 1\n"},
        {"letters.txt", "[letters]\nt T = t e\np P = p e\n"},
        {"words.txt", "[words]\npst = p s t\ntp = t a p\nam = p a\nam in = t a\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 1 word\ngiven key PoS\nword am = in\n"}});
    constexpr SyllableCase kCases[] = {
        {"ß is ss", "Straße", "'stra1.se"},
        {"clusters begin a syllable together", "opera aplo", "o.pe.'ra1 'a1.plo"},
        {"no vowel letter, but the lexicon knows one", "TP pst", "te.pe pst"},
        {"spelled by wish", "tp tp-", "tap te.pe"},
        {"of two readings, that of the part of speech", "am", "ta"},
        {"Hangul", "모토", "mo.to"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(German, ReadsUnknownWordsByTheirParts)
{
    analyzer::TestSpeaker speaker(LANGUAGE_de_DE, {
        {"phonemes.txt", "[phonemes]\na = 8001\na1 = 9001 a\ne = 8002\ne1 = 9002 e\nu = 8003\nu1 = 9003 u\nax = 8004\n"
                         "t = 4401\nk = 4402\ng = 4403\nd = 4404\ns = 4101\nz = 4102\nf = 4103\nn = 4201\nng = 4202\nl = 4001\n"
                         "[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\nword = 17\n"},
        {"patterns.txt", "[words]\nLATIN = {1}\n"},
        {"rules.txt", "[letters]\nä = e\na = a\ne = e\nu = u\nt = t\nk = k\ng = g\nd = d\ns = s\nf = f\nn = n\nl = l\n"},
        {"words.txt", "[words any case]\ntag = t a1 k\nland = l a1 n t\nkugel = k u1 g ax l\nteufel = t u1 f ax l\nländ = l e1 n t\nladung = l a1 d u ng\nstag = s t a1 g\nlad = l a1 t\ndas = d a1 s\n"},
        {"parts.txt", "[beginnings]\nge = g ax\nun = u n\nun' = u1 n\n[before verbs]\nge\n[between]\ns = s\n[linked]\nung\n[suffixes]\ne = ax\nt = t\nei = e1\n"
                      "[before vowels]\ng k = g\nd t = d\n[last part]\n1 =\n[no parts]\ndas\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 1 word\ngiven key PoS\nword das = word\n"}});
    constexpr SyllableCase kCases[] = {
        {"the first word is stressed", "Landteufel", "'la1n.ttu.faxl"},
        {"a beginning isn't, and t stands once", "gekugel gelandt", "gax.'ku1.gaxl gax.'la1nt"},
        {"an s between words", "Landsladung", "'la1n.tsla.dung"},
        {"a voice comes back before a vowel", "Tage", "'ta1.gax"},
        {"an ending takes the stress of its word", "Teufelei Unteufelei", "tu.fax.'le1 'u1n.tu.fax.le"},
        {"beginnings are stressed in nouns and before \"ge\"", "Unland unland ungekugel", "'u1n.lant un.'la1nt 'u1n.gax.ku.gaxl"},
        {"no words that only stand alone", "daskugel", "'da1s.ku.gel"},
        {"words that need an s between them", "Ladungskugel", "'la1.dungs.ku.gaxl"},
        {"umlauts in two letters", "Laendteufel laendt", "'le1n.ttu.faxl 'le1nt"},
        {"no ending with a vowel behind e", "Ladeei", "'la1.de.e"},
        {"nothing known", "tun", "'tu1n"},
    };
    ExpectSyllables(speaker, kCases);
}
