#include "lang/european/czech.h"

#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

// Each letter is a phoneme; rr and ll are syllables.
const TestSpeaker::Texts kLetters = {
    {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\nu = 8005\na1 = 9001\nrr = 2000\nll = 2001\np = 4000\nb = 4001\nt = 4002\nd = 4003\n"
                     "k = 4006\ng = 4007\nf = 400C\nv = 400D\ns = 400E\nz = 400F\nch = 4012\nh = 4013\nm = 4014\nn = 4015\nr = 4018\nl = 4019\nj = 401B\n"
                     "[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\n"},
    {"patterns.txt", "[words]\nLATIN = {1}\n, = ,\n"},
    {"rules.txt", "[letters]\na á = a\ne é = e\ni = i\no = o\nu = u\np = p\nb = b\nt = t\nd = d\nk = k\ng = g\nf = f\nv = v\ns = s\nz = z\nch = ch\nh = h\nm = m\nn = n\n"
                  "r = r\nl = l\nj = j\n"},
    {"letters.txt", "[letters]\nv V = v e\nl L = e l\nk K = k a\nc C = s e\n"},
    {"words.txt", "[words]\nled = l e d\nten = t e n\n[pieces]\nvlk = v ll k\nkra = k rr a\nakra = a k rr a\nark = a rr k\nradost = r a1 d o s t\n"},
};

}

TEST(Czech, StressesTheFirstSyllable)
{
    TestSpeaker speaker(LANGUAGE_cs_CZ, kLetters);
    constexpr SyllableCase kCases[] = {
        {"a preposition takes it from a short word", "do lesa", "'do le.sa"},
        {"but not from a long one", "do republika", "do 're.pub.li.ka"},
        {"clitics lean", "dala se mi", "'da.la se mi"},
        {"a demonstrative leans before a pause", "to dala to, dala", "'to 'da.la to 'da.la"},
        {"the lexicon knows the stress", "radost ten", "'ra.dost ten"},
        {"consonants without a vowel", "vlk VLK", "'vllk 've.el.ka"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Czech, JoinsLiquidsToVowels)
{
    TestSpeaker speaker(LANGUAGE_cs_CZ, kLetters);
    EXPECT_EQ(SyllablesOf(speaker, "kra"), "'kra");
    EXPECT_EQ(SyllablesOf(speaker, "akra"), "'ak.ra");
    EXPECT_EQ(SyllablesOf(speaker, "ark vlk"), "'ark 'vllk");
}

TEST(Czech, FitsTheEndsOfWordsToTheNext)
{
    TestSpeaker speaker(LANGUAGE_cs_CZ, kLetters);
    constexpr SyllableCase kCases[] = {
        {"at the end", "hrad", "'hrat"},
        {"before a voiced consonant", "les bobr", "'lez 'bobr"},
        {"v gives no voice", "les vata", "'les 'va.ta"},
        {"nor does a vowel", "hrad osa", "'hrat 'o.sa"},
        {"sonorants change nothing", "hrad mapa", "'hrad 'ma.pa"},
        {"behind a pause", "hrad, bota", "'hrat 'bo.ta"},
        {"the consonant before changes, too", "hvozd", "'hvost"},
        {"words of the first lexicon stay", "led", "led"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Slovak, StressesTheFirstSyllable)
{
    TestSpeaker speaker(LANGUAGE_sk_SK, kLetters);
    constexpr SyllableCase kCases[] = {
        {"the first preposition of a sentence leans", "do lesa", "do 'le.sa"},
        {"others take the stress from short words", "ide do lesa", "'i.de 'do le.sa"},
        {"but not from long ones", "ide do republika", "'i.de do 're.pub.li.ka"},
        {"consonants without a vowel", "vlk VLK", "'vllk 've.el.ka"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Slovak, FitsTheEndsOfWordsToTheNext)
{
    TestSpeaker speaker(LANGUAGE_sk_SK, kLetters);
    constexpr SyllableCase kCases[] = {
        {"at the end", "hrad", "'hrat"},
        {"before sonorants as well", "les mapa", "'lez 'ma.pa"},
        {"before a vowel", "hrad osa", "'hrat 'o.sa"},
        {"but not across a pause", "les, mapa", "'les 'ma.pa"},
        {"the consonant before changes, too", "hvozd", "'hvost"},
        {"one exception", "so mnou", "'so 'mno.u"},
    };
    ExpectSyllables(speaker, kCases);
}
