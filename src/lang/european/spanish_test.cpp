#include "lang/european/spanish.h"

#include "analyzer/test_speaker.h"
#include "frontend/words/tree_models.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::european;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kCastilian = {
    {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\ni = 8003\no = 8004\nu = 8005\na1 = 9001\nj = 2006\n"
                     "p = 4408\nt = 4409\nk = 440A\ntS = 440B\nb = 540C\nd = 540D\ng = 540E\nbh = 510F\ndh = 5110\ngh = 5111\n"
                     "f = 4112\nh = 4113\ns = 4114\nz = 5115\nm = 5216\nn = 5217\nng = 5218\nl = 5019\nr = 501A\nrr = 581B\n"
                     "[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nword = 17\nquestion = 19\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 1 text\ngiven key PoS\nword que = question\n"},
    {"patterns.txt", "[words]\n- LATIN = {say b a}\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
    {"rules.txt", "[letters]\na á = a\ne = e\ni y = i\no = o\nu = u\np = p\nt = t\nqu = k\nk = k\nb = b\nd = d\ng = g\nf = f\nj = h\ns = s\nm = m\nn = n\nl = l\nr = r\n"},
    {"letters.txt", "[letters]\ns S = e s e\np P = p e\nt T = t e\n"},
};

}

TEST(Spanish, FitsTheEdgesOfWordsToEachOther)
{
    TestSpeaker speaker(LANGUAGE_es_ES, kCastilian);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"n before b, which is soft all the same", "en barko a", "e m | bh a r k o | a"},
        {"... and before g", "en gato a", "e ng | gh a t o | a"},
        {"... and before k", "en kasa", "e ng | k a s a"},
        {"m before t", "tam tu", "t a n | t u"},
        {"not across a pause", "en, barko a", "e n | b a r k o | a"},
        {"soft behind a vowel", "la boka la data la gata", "l a | bh o k a | l a | dh a t a | l a | gh a t a"},
        {"d stays behind n and l", "en dos el dos", "e n | d o s | e l | d o s"},
        {"s before a voiced sound", "dos dedos los patos", "d o z | dh e d o z | l o s | p a t o s"},
        {"\"y\" before a vowel", "tu y otro y tu", "t u | j | o t r o | i | t u"},
        {"... but i", "tu Y il", "t u | i | i l"},
        {"no vowel letter", "psst tu", "p e e s e e s e t e | t u"},
        {"a given pronunciation is no word to spell", "tu -psst", "t u | bh a"},
        {"Hangul: ㅆ before a vowel and at the end", "았아 았", "a s a | a t"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.why;

    TestSpeaker::Texts few = kCastilian;
    few["phonemes.txt"] = "[phonemes]\na = 8001\ne = 8002\nn = 5217\nb = 540C\n[pauses]\nsp = 0001\n";
    few["rules.txt"] = "[letters]\na = a\ne = e\nn = n\nb = b\n";
    few.erase("letters.txt");
    TestSpeaker lacking(LANGUAGE_es_ES, few);
    EXPECT_EQ(lacking.Say("en ba a"), "e n | b a | a") << "names that the data lack change nothing";
}

TEST(Spanish, TagsByDictionary)
{
    TestSpeaker speaker(LANGUAGE_es_ES, kCastilian);
    EXPECT_EQ(speaker.Analyse("que pasa"), 0u);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_pos, 19);
    EXPECT_EQ(speaker.utterance.m_words.m_last->m_g2p_pos, 17);

    TestSpeaker::Texts texts = kCastilian;
    texts["trees.txt"] = "[tree 0]\nfeatures = key 0 text, word 1 text\ngiven key PoS\nword que = 1.5\n";
    EXPECT_EQ(TestSpeaker(LANGUAGE_es_ES, texts).Analyse("que pasa"), kTaggerBadAnswer);
    texts.erase("trees.txt");
    EXPECT_EQ(TestSpeaker(LANGUAGE_es_ES, texts).Analyse("que pasa"), kTaggerNoTree);
    EXPECT_EQ(TestSpeaker(LANGUAGE_es_MX, texts).Analyse("que pasa"), kTaggerNoTree);
}

TEST(Spanish, CutsClustersByTheirConsonants)
{
    constexpr std::uint16_t a = 0x8001, A = 0x9101, p = 0x4408, l = 0x5019, f = 0x4112, s = 0x4114, z = 0x5115, n = 0x5217, j = 0x2006, tS = 0x440B, rr = 0x581B;
    struct Case { std::initializer_list<std::uint16_t> phonemes; const char* spain; const char* mexico; };
    const Case kCases[] = {
        {{a, a, A}, "1 1 1'", "1 1 1'"},
        {{a, p, a}, "1 2", "1 2"},
        {{a, p, l, a}, "1 3", "1 3"},
        {{a, f, l, a}, "1 3", "1 3"},
        {{a, z, l, a}, "2 2", "2 2"},
        {{a, s, p, a}, "2 2", "2 2"},
        {{a, n, s, p, a}, "3 2", "3 2"},
        {{a, n, j, a}, "1 3", "1 3"},
        {{a, j, n, s, a}, "2 3", "2 3"},
        {{a, tS, a}, "1 2", "2 1"},
        {{a, rr, a}, "1 2", "2 1"},
        {{p, a, s, p}, "4", "4"},
        {{n, j}, "2", "2"},
    };
    TestSpeaker spain(LANGUAGE_es_ES, kCastilian);
    for (const Case& c : kCases)
    {
        EXPECT_EQ(SyllableSizes<CSpanish>(spain.front.GetLanguageData(), c.phonemes), c.spain);
        EXPECT_EQ(SyllableSizes<CMXSpanish>(spain.front.GetLanguageData(), c.phonemes), c.mexico);
    }
}

TEST(AmericanSpanish, EndsSentencesAtFullStops)
{
    TestSpeaker::Texts texts = kCastilian;
    texts["tags.txt"] = "[tags]\nany = 1\n";
    texts["trees.txt"] = "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 text, class 31 number\n"
                         "given key PoS, model 19\nword la, class 11 = 1\ngiven key SPB, model 0\nword boka, class 1 = 1\n";
    texts["tables.txt"] = "[stops 2]\nDr = \"\"\nEE = \"\"\n";
    for (const _eTypeLanguage country : {LANGUAGE_es_MX, LANGUAGE_es_US})
    {
        TestSpeaker speaker(country, texts);
        EXPECT_EQ(speaker.Say("la EE. data"), "l a | e e | d a t a") << "but not at those of abbreviations";
        EXPECT_EQ(speaker.Say("la boka de la gata. la data"), "l a | b o k a | d e | l a | g a t a");
        EXPECT_EQ(speaker.utterance.m_words.m_first->m_pos, 27);
        EXPECT_EQ(speaker.utterance.m_words.m_first->m_next->m_break, BREAK_minor);
    }
    TestSpeaker spain(LANGUAGE_es_ES, kCastilian);
    EXPECT_EQ(spain.Say("la gata. la data"), "l a | gh a t a | l a | dh a t a");
}
