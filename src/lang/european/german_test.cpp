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
        {"patterns.txt", "[words]\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
        {"rules.txt", "[letters]\na' = a\na = a\ne = e\no = o\nss = s\ns = s\nt = t\np = p\nm = m\nr = r\nl = l\n[stress]\na = 1\n"},
        {"letters.txt", "[letters]\nt T = t e\np P = p e\n"},
        {"words.txt", "[words]\npst = p s t\nam = p a\nam in = t a\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 1 word\ngiven key PoS\nword am = in\n"}});
    constexpr SyllableCase kCases[] = {
        {"ß is ss", "Straße", "'stra1.se"},
        {"clusters begin a syllable together", "opera aplo", "o.pe.'ra1 'a1.plo"},
        {"no vowel letter, but the lexicon knows one", "TP pst", "te.pe pst"},
        {"of two readings, that of the part of speech", "am", "ta"},
        {"Hangul", "모토", "mo.to"},
    };
    ExpectSyllables(speaker, kCases);
}
