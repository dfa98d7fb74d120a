#include "lang/european/portuguese.h"

#include "analyzer/test_speaker.h"
#include "frontend/words/tree_models.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::european;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kPortuguese = {
    {"phonemes.txt", "[phonemes]\na = 8001\ne = 8002\nE = 8003\ni = 8004\no = 8005\nO = 8006\nu = 8007\na1 = 8101 a\n"
                     "p = 4001\nk = 4002\nz = 4003\nf = 4005\nS = 4006\nt = 4007\ns = 4008\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 16 NOUN\nlast = 39 LAST\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 text, number 22 number, class 31 number\n"
                  "given key PoS, model 0\nnumber 1, class 17 = 1\n"
                  "given key PoS, model 17\nword kaza, class 23 = 2\n"
                  "given key LPB, model 41\nword pa, class 1 = 1\n"},
    {"patterns.txt", "[words]\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n+ = p&a\n"},
    {"rules.txt", "[letters]\na = a\ne ê = e\ni = i\no = o\nu = u\np = p\nk = k\nz = z\nt = t\ns = s\n"},
    {"words.txt", "[words]\nkaza = k a1 z a\n"},
};

}

TEST(Portuguese, TagsAndPauses)
{
    for (const _eTypeLanguage country : {LANGUAGE_pt_PT, LANGUAGE_pt_BR})
    {
        TestSpeaker speaker(country, kPortuguese);
        EXPECT_EQ(speaker.Analyse("três pa kaza 파 앞. pa"), 0u);
        EXPECT_EQ(speaker.Phonemes(), (std::vector<std::string>{"t e s", "p a", "k a1 z a", "f a", "a p"})) << "the full stop ends the sentence";
        const CWord* word = speaker.utterance.m_words.m_first;
        EXPECT_EQ(word->m_pos, 33) << "a number";
        word = word->m_next;
        EXPECT_EQ(word->m_break, BREAK_major);
        EXPECT_EQ(word->m_next->m_pos, country == LANGUAGE_pt_BR ? 39 : 16) << "only Brazil has so many models and tags";
    }
    TestSpeaker::Texts texts = kPortuguese;
    texts.erase("trees.txt");
    EXPECT_EQ(TestSpeaker(LANGUAGE_pt_BR, texts).Analyse("pa"), kTaggerNoTree);
}

TEST(Portuguese, VoicesTheEndOfAWordBeforeTheNext)
{
    TestSpeaker::Texts texts = kPortuguese;
    texts["phonemes.txt"] = "[phonemes]\na = 8001\nS = 4001\ns = 4002\nZ = 4003\nz = 4004\np = 4005\nd = 4006\nk = 4007\n[pauses]\nsp = 0001\nlp = 0002\n";
    texts["rules.txt"] = "[letters]\na = a\np = p\nd = d\nk = k\nx = S\ns = s\n";
    texts["words.txt"] = "[words]\n";
    texts["trees.txt"] = "[tree 0]\nfeatures = key 0 text, model 1 number, word 4 text, class 31 number\ngiven key PoS, model 0\nclass 2 = 1\n";
    TestSpeaker speaker(LANGUAGE_pt_PT, texts);
    struct Case { const char* text; std::vector<std::string> sounds; };
    const Case kCases[] = {
        {"ax ax da as da", {"a z", "a Z", "d a", "a z", "d a"}},
        {"ax pa, ax, ad", {"a S", "p a", "a S", "a d"}},
        {"aks a", {"a k s", "a"}},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u);
        EXPECT_EQ(speaker.Phonemes(), c.sounds) << c.text;
    }
}

TEST(BrazilianPortuguese, LeavesTheFirstConsonantBehind)
{
    constexpr std::uint16_t a = 0x8001, A = 0x8101, p = 0x4001, s = 0x4008;
    TestSpeaker speaker(LANGUAGE_pt_BR, kPortuguese);
    struct Case { std::initializer_list<std::uint16_t> phonemes; const char* sizes; };
    const Case kCases[] = {
        {{a, a}, "1 1"}, {{p, a, p, A}, "2 2'"}, {{a, s, p, a}, "2 2"}, {{a, s, p, p, a}, "2 3"}, {{a, p, s}, "3"}, {{s, p}, "2"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SyllableSizes<CBRPortuguese>(speaker.front.GetLanguageData(), c.phonemes), c.sizes);
}

TEST(BrazilianPortuguese, WritesADocument)
{
    TestSpeaker speaker(LANGUAGE_pt_BR, kPortuguese, {{"_synthesis_type", "UC_T"}});
    EXPECT_EQ(speaker.Speak("kaza, + kaza?"), (std::vector<std::string>{
        "<s>\n <div text=\"kaza\" POS=\"LAST\">\n  <phoneme alias=\"k|a|.z|a|,\" alphabet=\"custom\">kaza</phoneme>\n </div>\n"
        " <div text=\"p&amp;a\" POS=\"NOUN\">\n  <phoneme alias=\"p|a|\" alphabet=\"custom\">p&amp;a</phoneme>\n </div>\n"
        " <div text=\"kaza\" POS=\"LAST\">\n  <phoneme alias=\"k|a|.z|a|?\" alphabet=\"custom\">kaza</phoneme>\n </div>\n</s>\n"}));
}
