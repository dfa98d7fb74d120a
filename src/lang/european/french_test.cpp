#include "lang/european/french.h"

#include "analyzer/test_speaker.h"
#include "datakit/automaton.h"
#include "frontend/words/tree_models.h"
#include "lang/european/french_sandhi.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::european;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kFrance = {
    {"phonemes.txt", "[phonemes]\na = 8001\na1 = 9001\nax = 8003\ne = 8004\nE = 8005\nin = 8006\ni = 8007\no = 8008\nu = 800B\nue = 800F\nj = 2005\nw = 2006\n"
                     "t = 4415\nd = 4414\nz = 4210\ns = 420D\nn = 4109\nm = 4108\ng = 4416\nr = 4818\np = 4413\nk = 4417\nl = 4019\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nno = 0\nyes = 1\ncontent = 2\ndet = 3\npron = 5\nl'homme = 50 det-content\nadjective = 242\nnoun = 246\nverb = 252\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, second 1 text, before 2 text, word 3 text, next 4 text, end 8 text\n"
                  "given key PoS\nword les|l'|un = det\nword ils = pron\n"
                  "given key GPoS\nword premier|ancien|tit = adjective\nword ami|amis|homme|yeux|yo|oi|wa|eros = noun\nend ont = verb\n"
                  "given key HASP\nnext eros = yes\n"
                  "given key LSEX\nword un|rien = yes\nword et = no\n"},
    {"patterns.txt", "[words]\nLATIN - = {1}-\nLATIN ' LATIN = {1}'{3}\nLATIN = {1}\nHANGUL = {hangul 1}\n, = ,\n"},
    {"rules.txt", "[letters]\nil = i l\ner(_) = e\nien(_) = j in\n(_)oi = w a1\na = a\ne(_) = ax\ne = e\né = e\ni = i\no = o\nu = ue\ny = j\nt(_) =\nt = t\nd = d\ns(_) =\ns = s\nn = n\n"
                  "m = m\ng = g\nr = r\np = p\nc k = k\nl = l\nz = z\nw = w\n"},
    {"letters.txt", "[letters]\np P = p e\nf F = E\n"},
    {"words.txt", "[words]\nl' = l\nles = l e\narcs = a r\narcs- = a r\nsix = s i s\ndix- = d i s\nhuit = ue i t\nvingt- = t in\nquatre- = k a t r\nun = in\non = o\nen- = a\nen = a\nce = s ax\n"
                  "est- = e\nami = a m i\nyeux = j o\nyo = j o\ntit = t i\nont = o\nhomme = o m\n"},
};

TestSpeaker::Texts InCanada()
{
    TestSpeaker::Texts texts = kFrance;
    texts["phonemes.txt"] = "[phonemes]\na = 8008\na1 = 9001\nax = 8101\ne = 8007\nE = 800A\nin = 8202\ni = 8001\no = 8003\nu = 8004\nue = 8002\nj = 4401\nw = 4602\n"
                            "t = 4003\nd = 4004\nz = 4304\ns = 4303\nn = 4202\nm = 4201\ng = 4006\nr = 4307\np = 4001\nk = 4005\nl = 4501\n[pauses]\nsp = 0001\nlp = 0002\n";
    return texts;
}

}

TEST(French, FitsWordsToTheirNeighbours)
{
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"a determiner", "les amis", "l e | z a m i"},
        {"... before an h that parts", "les eros", "l e | e r o"},
        {"... across a pause", "les, amis", "l e | a m i"},
        {"... before a consonant", "les tamis", "l e | t a m i"},
        {"j, but not of \"yeux\"", "les yo les yeux", "l e | j o | l e | z j o"},
        {"w of \"oi\", but not any other", "les oi les wa", "l e | z w a1 | l e | w a"},
        {"an adjective opens its vowel", "premier ami", "p r e m i E | r a m i"},
        {"... or loses the nasal", "ancien ami", "a n k j E | n a m i"},
        {"... in compounds, too", "ancien-ami", "a n k j E | n a m i"},
        {"... which some keep", "un ami", "in | n a m i"},
        {"... also behind an apostrophe", "d'un ami", "d in | n a m i"},
        {"... and what is no adjective", "rien ami", "r j in | n a m i"},
        {"pairs that never bind", "et ami", "e | a m i"},
        {"a pronoun and its verb", "ils ont", "i l | z o"},
        {"the letter before a plural", "arcs-en-tit", "a r | k a | t i"},
        {"numbers, which count no others", "dix-huit vingt-huit quatre-vingt-huit", "d i | z ue i t | t in | t ue i t | k a t r | t in | ue i t"},
        {"six, at the end and before a word", "six six", "s i | s i s"},
        {"\"ce\" behind a vowel", "est-ce", "e | s"},
        {"a mute e", "dame tape", "d a m | t a p ax"},
        {"... sounds between two like it", "tite dame tite", "t i t ax | d a m | t i t"},
        {"in parts", "l'ami", "l a m i"},
        {"Hangul: ㅅ before a vowel and at the end", "옷이 옷", "o s i | o t"},
        {"no vowel letter", "pff ami", "p e E E | a m i"},
    };
    TestSpeaker france(LANGUAGE_fr_FR, kFrance), canada(LANGUAGE_fr_CA, InCanada());
    for (const Case& c : kCases)
    {
        EXPECT_EQ(france.Say(c.text), c.said) << c.why;
        EXPECT_EQ(canada.Say(c.text), c.said) << c.why << ", in Canada";
    }
}

TEST(French, KnowsWordsByTheirEnds)
{
    // "e" at the end of nouns, "é" of nouns that are verbs, too.
    datakit::AutomatonState begin, letter;
    begin.by_byte = {{.low = 'e', .high = 'e', .next = 1, .output = "\2"}, {.low = 0xC3, .high = 0xC3, .next = 2}};
    letter.by_byte = {{.low = 0xA9, .high = 0xA9, .next = 1, .output = "\6"}};
    const datakit::AutomatonState states[] = {begin, {.by_byte = {{.low = 0, .high = 255, .next = 1}}}, letter};
    const datakit::Bytes table = datakit::WriteAutomaton(states);

    TestSpeaker::Texts texts = kFrance;
    texts["01000001.chunk"] = std::string(reinterpret_cast<const char*>(table.data()), table.size());
    TestSpeaker speaker(LANGUAGE_fr_FR, texts);
    EXPECT_EQ(speaker.Say("les actes les anis"), "l e | a k t e | l e | a n i") << "an s stands behind the e";
    EXPECT_EQ(speaker.Say("les acte"), "l e | z a k t ax");
    EXPECT_EQ(speaker.Say("ils adoré les adoré"), "i l | z a d o r e | l e | z a d o r e");
}

TEST(French, TagsPartsAndContexts)
{
    TestSpeaker speaker(LANGUAGE_fr_FR, kFrance);
    EXPECT_EQ(speaker.Analyse("l'homme diront"), 0u);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_pos, 0x32);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_g2p_pos, FRENCH_noun);
    EXPECT_EQ(speaker.utterance.m_words.m_last->m_pos, 2);
    EXPECT_EQ(speaker.utterance.m_words.m_last->m_g2p_pos, FRENCH_verb);

    TestSpeaker::Texts texts = kFrance;
    texts["trees.txt"] = "[tree 0]\nfeatures = key 0 text\nkey PoS = 1.5\n";
    EXPECT_EQ(TestSpeaker(LANGUAGE_fr_FR, texts).Analyse("ami"), kTaggerBadAnswer);
    texts.erase("trees.txt");
    EXPECT_EQ(TestSpeaker(LANGUAGE_fr_CA, texts).Analyse("ami"), kTaggerNoTree);
}

TEST(French, KeepsWordsWholeForUnitVoices)
{
    TestSpeaker::Texts texts = kFrance;
    texts["words.txt"] += "[pieces]\nl'air = l e r\nlair = l a r\ntotit = t o\nto-tit = o t\n";
    EXPECT_EQ(TestSpeaker(LANGUAGE_fr_FR, texts).Say("l'air"), "l a i r");
    EXPECT_EQ(TestSpeaker(LANGUAGE_fr_FR, texts, TestSpeaker::Texts{{"_synthesis_type", "UC_T"}}).Say("l'air"), "l e r");
    EXPECT_EQ(TestSpeaker(LANGUAGE_fr_CA, texts, TestSpeaker::Texts{{"_synthesis_type", "UC_T"}}).Say("l'air"), "l a i r");
}

TEST(French, CutsAndStresses)
{
    TestSpeaker france(LANGUAGE_fr_FR, kFrance), canada(LANGUAGE_fr_CA, InCanada());
    constexpr SyllableCase kCases[] = {
        {"an s closes the syllable", "pasta", "pas.'ta"},
        {"p and l begin one", "apla", "a.'pla"},
        {"d and r, too", "adra", "a.'dra"},
        {"r and t don't", "arta", "ar.'ta"},
        {"n and j", "anya", "a.'nja"},
        {"two vowels", "tao", "ta.'o"},
        {"a small word leans on the next", "ils dorme", "il 'dor.max"},
        {"... but not on the next phrase", "ils, ami", "'il a.'mi"},
        {"an e isn't stressed", "acte", "'ak.tax"},
    };
    ExpectSyllables(france, kCases);
    ExpectSyllables(canada, kCases);
}
