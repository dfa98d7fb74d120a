#include "lang/asian/turkish.h"

#include "analyzer/test_speaker.h"
#include "frontend/words/tree_models.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kTurkish = {
    {"phonemes.txt", "[phonemes]\n. = 1000\na0 = 8001\na1 = 8101\ne0 = 8002\ne1 = 8102\nI1 = 8103\ni1 = 8104\nE1 = 8105\n"
                     "k = 4001\nl = 4002\nm = 4003\ns = 4004\nS = 4005\nXX = 4006\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nname = 16\nnoun = 17\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, model 1 number, next 5 word, class 31 number\n"
                  "given key PoS, model 0\nclass 1 = 1\ngiven key SPB, model 0\nclass 0 = 1\nnext ama, class 1 = 4\nnext eli, class 1 = 3\ngiven key LPB, model 0\nclass 0 = 1\n"},
    {"tables.txt", "[stops 2 any case]\nörn\n"},
    {"patterns.txt", "[words]\n- LATIN = {spell 2}\n+ = {say k a0 . l e1 m}\nLATIN = {1}\n"},
    {"syllables.txt", "[syllables]\nV(V)\nV(CV)\n(V)C(CV)\n"},
    {"rules.txt", "[letters]\na = a\ne = e\nı = I1\ni = i1\nk = k\nl = l\nm = m\ns = s\nş = S\n"},
    {"letters.txt", "[letters]\nk K = k a1\ns S = s e1\n[vowels]\na e i\n[ends in capitals]\nk m s\n"},
    {"words.txt", "[words]\nSam = s E1 m\nKalma = k a1 XX l m a0\nmeme = k a1\nKale = E1 k . s a0\n[pieces]\nmeme = m e1 . m e0\n"},
};

}

TEST(Turkish, ReadsAndCutsWords)
{
    TestSpeaker speaker(LANGUAGE_tr_TR, kTurkish);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"by letters", "kalem seas amakla", "ka0.le0m se0.a0s a0.ma0k.la0"},
        {"the small I has no dot", "IŞIK İlk", "I1.SI1k i1lk"},
        {"the first lexicon knows it as it is written", "Sam sam", "sE1m sa0m"},
        {"the last one in small letters, and better", "MEME", "me1.me0"},
        {"a lexicon's mark between syllables", "Kalma kalma", "ka1.lma0 ka0l.ma0"},
        {"no vowel", "KS", "ka0.se1"},
        {"ends as no word does", "SAKS saks", "se0.ka0.se1 sa0ks"},
        {"spelled, though a lexicon has it", "-kss", "ka0.se0.se1"},
        {"a given pronunciation", "+", "ka0.le1m"},
        {"letters that nobody knows", "kqa", "ka0"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said) << c.why;

    EXPECT_EQ(speaker.Analyse("Kale kale"), 0u);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_pos, kFirstTag) << "foreign sounds make a name";
    EXPECT_EQ(speaker.utterance.m_words.m_last->m_pos, kFirstTag + 1);
    EXPECT_EQ(speaker.utterance.m_words.m_last->m_first_child->m_stress, 0) << "only names of vowels tell stress";
}

TEST(Turkish, StressesNamesAndInflectedWordsByTheirEndings)
{
    TestSpeaker::Texts texts = kTurkish;
    texts["endings.txt"] = "[vowels]\na = ı\n[behind nouns]\n_\nsa\n[names]\nkala = kıla\n[nouns]\nkama\nmas = mıs\n";
    TestSpeaker speaker(LANGUAGE_tr_TR, texts);
    struct Case { const char* text; const char* said; };
    constexpr Case kCases[] = {{"massa", "mI1s.sa0"}, {"Kala", "kI1.la0"}, {"Kalasa", "ka0.la0.sa0"}, {"kala", "ka0.la0"}};
    for (const Case& c : kCases)
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said);
}

TEST(Turkish, EndsSentencesAtStops)
{
    struct Case { const char* why; const char* text; const char* sentence; _eTypeSentence type; };
    constexpr Case kCases[] = {
        {"a title", "Dr. Kaya. Ama", "Dr. Kaya.", SENTENCE_statement},
        {"one of four letters", "Prof. Kaya. Ama", "Prof. Kaya.", SENTENCE_statement},
        {"no title", "Ali. Ama", "Ali.", SENTENCE_statement},
        {"a longer word", "Ahmet. Ama", "Ahmet.", SENTENCE_statement},
        {"letters of two bytes", "Çöğş. Ama", "Çöğş.", SENTENCE_statement},
        {"an abbreviation of the data", "Örn. elma. Ama", "Örn. elma.", SENTENCE_statement},
        {"an ordinal number", "Bu 5. kat. Ama", "Bu 5. kat.", SENTENCE_statement},
        {"one before a name", "2. Dünya Savaşı. Ama", "2. Dünya Savaşı.", SENTENCE_statement},
        {"a question", "Geldin mi? Evet", "Geldin mi?", SENTENCE_question},
        {"the last mark counts", "Dr. mi! Evet", "Dr. mi!", SENTENCE_exclamation},
    };
    for (const Case& c : kCases)
    {
        TestSpeaker speaker(LANGUAGE_tr_TR, kTurkish);
        EXPECT_EQ(speaker.Analyse(c.text), 0u);
        EXPECT_EQ(speaker.utterance.GetSentence(), c.sentence) << c.why;
        EXPECT_EQ(speaker.utterance.m_sentence_type, c.type) << c.why;
    }
}

TEST(Turkish, PausesWhereThreeTimesAsMuchSpeaksForIt)
{
    TestSpeaker speaker(LANGUAGE_tr_TR, kTurkish);
    EXPECT_EQ(speaker.Analyse("sam ama sam eli sam"), 0u);
    std::string marks;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
        marks += std::to_string(word->m_break);
    EXPECT_EQ(marks, "10000");
}
