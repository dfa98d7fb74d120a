#include "lang/european/russian.h"

#include "lang/test_syllables.h"

using namespace qlv;
using namespace qlv::european;

TEST(Russian, ReadsEnglishWithItsSounds)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ru_RU, {
        {"phonemes.txt", "[phonemes]\na0 = 8001\ne0 = 8002\ni0 = 8003\no0 = 8004\nu0 = 8005\na1 = 8101\ne1 = 8102\ni1 = 8103\no1 = 8104\nu1 = 8105\n"
                         "t = 4012\nd = 4018\nn = 4013\nm = 4014\nts = 4015\nAI1 = A10F\nS = 4017\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nCYRILLIC = {1}\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
        {"rules.txt", "[letters]\nа = a1\nт = t\nн = n\nм = m\n"},
        {"letters.txt", "[letters]\nт Т = t u1\nн Н = n u1\n"},
        {"words.txt", "[words any case]\nshy = S AI1\nshade = S AI1 d\nнт = t a1\n[words 1 any case]\nanton = a0 n t o1 n\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 word, class 33 number\ngiven key LPB, model 0\nclass 0 = 1\n"}});
    constexpr SyllableCase kCases[] = {
        {"Russian", "там", "'ta1m"},
        {"letters in capitals that have no vowel", "ТН", "tu0.'nu1"},
        {"but none that are known", "НТ", "'ta1"},
        {"by the English sounds of the lexicon", "shy", "Sa0.'i1"},
        {"... whose last consonant has no voice", "shade", "Sa0.'i1t"},
        {"a Russian name in Latin letters", "Anton", "a0n.'to1n"},
        {"letters, when the lexicon lacks the word", "TnT", "ti0.e0n.'ti1"},
        {"... and of short capitals", "EMI", "i0.e0.'ma1"},
        {"Hangul", "나", "'na1"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Russian, FitsWordsToTheNextOne)
{
    analyzer::TestSpeaker speaker(LANGUAGE_ru_RU, {
        {"phonemes.txt", "[phonemes]\na = 8101\nb = 4002\nt = 4003\nd = 4004\nd' = 5017\nk = 4005\ng = 4006\nf = 4021\nv = 4022\ns = 4023\nz = 4024\nm = 4031\nx = 5005\n"
                         "[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"patterns.txt", "[words]\nCYRILLIC = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\nа = a\nт = t\nде = d'\nд = d\nк = k\nг = g\nв = v\nс = s\nм = m\nх = x\n"},
        {"words.txt", "[pieces any case]\nиз = a z\nбы = b a\n"},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 word, class 33 number\ngiven key LPB, model 0\nclass 0 = 1\n"}});
    constexpr SyllableCase kCases[] = {
        {"the voice", "С дам к деа", "z 'dam g 'd'a"},
        {"... or none", "из там в ха", "'as 'tam f 'xa"},
        {"other sounds change nothing", "из ам с мам", "'az 'am s 'mam"},
        {"nor does v ...", "с вам из вам", "s 'vam 'az 'vam"},
        {"... which lets the next sound through", "к вда", "g 'vda"},
        {"at a pause", "из, да", "'as 'da"},
        {"other words keep their last sound ...", "мак да", "'mak 'da"},
        {"... but before particles", "мак бы, мак, бы", "'mag 'ba 'mak 'ba"},
    };
    ExpectSyllables(speaker, kCases);
}

TEST(Russian, StressesWordsWhereTheTextMarksIt)
{
    // The first syllable tells which one is stressed.
    std::string words = "[words]\nмана = м a1 н a0\n[words 1]\n";
    for (const char* const begin : {"т", "к", "н", "м"})
        for (const char* const end : {"т", "к", "н", "м"})
        {
            const bool isLast = std::string_view("мн").find(begin) != std::string_view::npos;
            words += std::string(begin) + "а" + end + "ат = " + begin + (isLast ? " a0 " : " a1 ") + end + (isLast ? " a1 т\n" : " a0 т\n");
        }
    analyzer::TestSpeaker speaker(LANGUAGE_ru_RU, {
        {"phonemes.txt", "[phonemes]\na0 = 8001\na1 = 8101\nт = 4003\nк = 4005\nм = 4031\nн = 4032\n[pauses]\nsp = 0001\nlp = 0002\n"},
        {"tags.txt", "[tags]\nany = 1\n"},
        {"spelling.txt", "[spelling]\nа\u0301 = а\n"},
        {"patterns.txt", "[words]\nCYRILLIC = {1}\n, = ,\n"},
        {"rules.txt", "[letters]\nа = a\n"},
        {"letters.txt", "[letters]\nт Т = т a1\n[vowels]\nа\n[unknown words]\nwords 1 = by stress\n"},
        {"words.txt", words},
        {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 word, class 33 number\ngiven key LPB, model 0\nclass 0 = 1\n"}});
    constexpr SyllableCase kCases[] = {
        {"an unknown word, without a mark", "такак", "'тa1.кa0к"},
        {"... and with one", "така\u0301к", "тa0.'кa1к"},
        {"a known one", "мана мана\u0301 мана", "'мa1.нa0 мa0.'нa1 'мa1.нa0"},
    };
    ExpectSyllables(speaker, kCases);
}
