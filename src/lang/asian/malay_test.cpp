#include "lang/asian/malay.h"

#include "analyzer/test_speaker.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kMalay = {
    {"phonemes.txt", "[phonemes]\n. = 1000\na0 = 1101\na1 = 1102\ne0 = 1103\ne1 = 1104\nO1 = 1105\nE0 = 8001\nE1 = 8101\n"
                     "k = 4001\nl = 4002\nm = 4003\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 16\nname = 17\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, word 4 text, capital 20 number, class 31 number\ngiven key PoS\nclass 0 = 1\nword mak, class 1 = 2\nword lam, capital 1, class 1 = 2\n"
                  "[tree 1]\nfeatures = key 0 text, next 5 text, vowels 22 number, class 31 number\ngiven key SPB\nclass 0 = 1\nnext lima, class 1 = 2.5\nvowels 4, class 1 = 2\ngiven key LPB\nclass 0 = 1\n"},
    {"patterns.txt", "[words]\n- LATIN = {spell 2}\n+ = {say k a0 . l e1 m}\nLATIN = {1}\n"},
    {"syllables.txt", "[syllables]\nV(V)\nV(CV)\n(V)C(CV)\n"},
    {"rules.txt", "[classes]\nV = a e o\nC = k l m\n[stress]\nV(C*VC*_) = 1\n(_C*)V(C*_) = 1\n[letters]\na = a\ne = e\no = O1\nk = k\nl = l\nm = m\n"},
    {"letters.txt", "[letters]\nk K = k E1\nl L = E1 l\na A = E1\n[vowels]\na e o\n[ends in capitals]\nk l\n"},
    {"words.txt", "[words any case]\nkale = k E1 l m E0\nmak = k\n[pieces]\nmala = l a1 m\nkale = k\n"},
};

}

TEST(Malay, ReadsAndCutsWords)
{
    TestSpeaker speaker(LANGUAGE_ms_MY, kMalay);
    constexpr struct { const char* why; const char* text; const char* said; } kCases[] = {
        {"by letters; the digits 0 and 1 are both a mark", "kamela mo", "'ka0.'me1.'la0 'mO1"},
        {"English comes before exceptions", "Kale", "'kE1l.mE0"},
        {"an exception", "mala", "'la1m"},
        {"spelled", "KL KLL", "kE0.'E1l kE0.E0.'lE1l"},
        {"a vowel among them", "KLA", "'kla1"},
        {"ends as no word does", "ALK alk", "E0.E0l.'kE1 'a1lk"},
        {"spelled as wished", "-kla", "kE0.E0.'lE1"},
        {"a given pronunciation", "+", "'ka0.'le1m"},
        {"typed longer", "malaaa keeelmo", "'la1m 'ke1l.'mO1"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said) << c.why;

    EXPECT_EQ(speaker.Analyse("mo ma"), 0u);
    EXPECT_EQ(speaker.utterance.m_syllables.m_first->m_nucleus->m_long, '1');
    EXPECT_EQ(speaker.utterance.m_syllables.m_last->m_nucleus->m_long, '0');
}

TEST(Malay, TagsAndPauses)
{
    TestSpeaker speaker(LANGUAGE_ms_MY, kMalay);
    EXPECT_EQ(speaker.Analyse("MAK lam Lam lima kamelama lama"), 0u);
    std::string tags, marks;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        tags += std::to_string(word->m_pos) + " ";
        marks += std::to_string(word->m_break);
    }
    EXPECT_EQ(tags, "17 16 17 16 16 16 ") << "trees see small letters, and whether the word begins with a big one";
    EXPECT_EQ(marks, "001010") << "more for a pause than against it is enough; words count by their vowels";
}

TEST(Malay, RewritesNumbers)
{
    constexpr struct { const char* text; const char* rewritten; } kCases[] = {
        {"", ""},
        {"Sila hubungi nombor 012-3456 sekarang.", "Sila hubungi nombor  kosong  satu  dua - tiga  empat  lima  enam  sekarang."},
        {"Telefon 5 kali, nombor 12", "Telefon 5 kali, nombor 12"},
        {"Telefon NOMBOR 5", "Telefon NOMBOR 5"},
        {"Taip .com lalu 5-6? Ok.", "Taip   dot   com lalu 5-6? Ok."},
        {"Kod .com 1? Ya?", "Kod   dot   com 1? Ya?"},
        {"nombor di x.com?", "nombor di x.com?"},
        {"No. 7, RM48213, 48213!", "No. 7, RM48213,  empat  lapan  dua  satu  tiga !"},
        {"nombor 012-345 6789, 12000 orang", "nombor 012-345 6789, 12000 orang"},
        {"Tel: 03-7803 0611", "Tel: 03-7803 0611"},
        {"Telefon ini RM 12990, bukan nombor kepada 15250.", "Telefon ini RM 12990, bukan nombor kepada 15250."},
        {"Lihat http://a.my/b-1?c=2. Harga RM2.50", "Lihat http://a  dot   my  garis miring   b  tanda sempang    satu   tanda tanya   c= dua . Harga RM2.50"},
        {"no. 7", "no. 7"},
        {"Kedai telefon ada 12500 pelanggan, No. 12500.", "Kedai telefon ada 12500 pelanggan, No.  satu  dua  lima  kosong  kosong ."},
        {"25/12/2019 dan 5/1/99.", "25/12tahun2019 dan 5/1tahun99."},
        {"25/05/2019", "25/05tahun2019"},
        {"05/12/2019", "05/12/2019"},
        {"32/12/2019, 25/13/2019, 0/5/2019, 125/12/2019, 12/2019", "32/12/2019, 25/13/2019, 0/5/2019, 125/12/2019, 12/2019"},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(RewriteMalay(c.text, c.text), c.rewritten);
    const std::string digits(100'000, '7');
    EXPECT_EQ(RewriteMalay("No. " + digits, "No. ").size(), 4 + 7 * digits.size());
    EXPECT_EQ(RewriteMalay(digits + "/", "").size(), digits.size() + 1);
}
