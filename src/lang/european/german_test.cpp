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
        {"rules.txt", "[letters]\nä = e\na = a\ne = e\nu = u\nt = t\ng = g\nd = d\ns = s\nn = n\nl = l\n"},
        {"words.txt", "[words any case]\ntag = t a1 k\nland = l a1 n t\nteufel = t u1 f ax l\nländ = l e1 n t\nladung = l a1 d u ng\nstag = s t a1 g\nlad = l a1 t\ndas = d a1 s\n"
                      "[pieces]\nge- = g ax\nun- = u n\nun'- = u1 n\n-s- = s\n-e = ax\n-t = t\n-ei = e1\n-ung-s = s\n_das_ =\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 1 word\ngiven key PoS\nword das = word\n"}});
    constexpr SyllableCase kCases[] = {
        {"the first word is stressed", "Landtag", "'la1n.ttak"},
        {"a beginning isn't, and t stands once", "gelad geladt", "gax.'la1t gax.'la1t"},
        {"an s between words", "Tagsladung", "'ta1k.sla.dung"},
        {"a voice comes back before a vowel", "Tage", "'ta1.gax"},
        {"an ending takes the stress of its word", "Teufelei Landteufelei", "tu.fax.'le1 'la1n.ttu.fax.le"},
        {"beginnings are stressed in nouns and before \"ge\"", "Unland unland ungelad", "'u1n.lant un.'la1nt 'u1n.gax.lat"},
        {"no words that only stand alone", "dasland", "da.sland"},
        {"words that need an s between them", "Ladungstag", "'la1.dungs.tak"},
        {"umlauts in two letters", "Laendtag laendt", "'le1n.ttak 'le1nt"},
        {"no ending with a vowel behind e", "Ladeei", "la.de.e"},
        {"nothing known", "tun", "tun"},
    };
    ExpectSyllables(speaker, kCases);
}
