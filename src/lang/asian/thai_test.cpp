#include "lang/asian/thai.h"

#include "analyzer/test_speaker.h"
#include "frontend/test_front_end.h"
#include "frontend/words/tree_models.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

// Two tones, 3 and 4; English has a vowel of its own.
const TestSpeaker::Texts kThai = {
    {"phonemes.txt", "[phonemes]\n. = 1000\na3 = 1101 a\na4 = 1102 a\naa3 = 1103 aa\naa4 = 1104 aa\n"
                     "k = 0101\nkh = 0102\nn = 0103\nt = 0104\neh1 = 8101\neh0 = 8001\nk_ = 4001\nt_ = 4002\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nword = 37\nrare = 38\nname = 39\nother = 17\nlatin = 48\n"},
    {"script.txt", "[sounds]\nshort = a\nlong = aa\nstops = k\n[consonants]\nก = mid k k\nข = mid kh k\nน = mid n n\nค = mid k k\nง = mid n n\nฮ = mid kh -\n"
                      "[tones]\nmid = 3 4 4\n[syllables]\nCา = aa\nCาF = aa\nCF = a\nC = a 2\n"},
    {"dictionary.txt", "[words]\nกข other -1 = k a4\nกขค other -0.5\nคง other -1\nนา word -1 = n aa3 . k a4 n\n"},
    {"words.txt", "[words 1 any case]\nket = k_ eh1 t_ eh0\n"},
    {"letters.txt", "[letters]\nk K = k_ eh1\nฌ = kh a3\nค = k aa3\n"},
    {"numbers.txt", "[digit]\na = ฮ\n[cardinal]\n1234567 = นา\n* = {each digit}\n"},
    {"trees.txt", "[tree 1]\nfeatures = key 0 text, so-far 29 range, class 31 number\ngiven key SPB\nso-far 3, class 1 = 1\n"},
    {"patterns.txt", "[tokens]\nNUMBER(1000+) = THAI {cardinal 1}\nTHAI _ before THAI = THAI {1} | COMMA ,\n"
                     "[words]\nTHAI = {1}\nNUMBER = {1}\n- LATIN = {spell 2}\n+ LATIN = {say n aa4}\nLATIN = {1}\n, = ,\n"},
};

// The lengths of the syllables, each with its tone.
std::string SyllablesOf(const CUtterance& utterance)
{
    std::string syllables;
    for (const CSyllable* syllable = utterance.m_syllables.m_first; syllable; syllable = syllable->m_next)
    {
        syllables += (syllables.empty() ? "" : " ") + std::to_string(syllable->m_child_count) + ":";
        syllables += syllable->m_stress < 10 ? static_cast<char>('0' + syllable->m_stress) : static_cast<char>(syllable->m_stress);
    }
    return syllables;
}

}

TEST(Thai, CutsTextByItsDictionary)
{
    TestSpeaker speaker(LANGUAGE_th_TH, kThai);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"not the longest word first", "กขคง", "k a4 | k a3 n"},
        {"what the dictionary lacks is read by rules", "กขฮานคง", "k a4 | kh aa3 n | k a3 n"},
        {"a word said once more", "นาๆ", "n aa3 k a4 n | n aa3 k a4 n"},
        {"... also a Latin one", "ket ๆ", "k_ eh1 t_ eh0 | k_ eh1 t_ eh0"},
        {"nothing to say once more", "ๆ", ""},
        {"Thai digits, joined over their commas", "๑,๒๓๔,567", "n aa3 k a4 n"},
        {"a word drawn out", "คงงงง", "k a3 n"},
        {"drawn out by one letter", "ฮานน", "kh aa3 n"},
        {"the end of one word and the beginning of the next", "นานนนา", "n aa3 k a4 n | n a3 n | n aa3 k a4 n"},
        {"a group of two digits is none", "1,23", ""},
        {"spelled", "-kk", "k_ eh0 k_ eh1"},
        {"an abbreviation", "คค.", "k aa3 k aa3"},
        {"with its phonemes", "+ket", "n aa4"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.why;

    speaker.Say("กขฮาคง");
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_pos, 17);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_next->m_pos, 37);
}

TEST(Thai, ReadsUnknownWordsWhole)
{
    TestSpeaker::Texts texts = kThai;
    texts["script.txt"] += "เC = aa\n[silent]\nC์\n";
    texts["dictionary.txt"] += "ขา rare -3 = kh a3\nกาน word -2\n";
    TestSpeaker speaker(LANGUAGE_th_TH, texts);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"a short word may be a part of it by chance", "ขาฮาขา", "kh aa3 kh aa3 kh aa3"},
        {"... but not a usual one", "นาฮานา", "n aa3 k a4 n | kh aa3 | n aa3 k a4 n"},
        {"no vowel stands without its consonant", "เนา", "n aa3"},
        {"nor a consonant alone", "กานฮ", "k aa3 n kh a4"},
        {"nor a silent letter without a word", "กานฮ์", "k aa3 n"},
        {"not over a blank", "ฮา ฮา", "kh aa3 | kh aa3"},
        {"what no rule reads is spelled", "ฌ", "kh a3"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.why;
}

TEST(Thai, KnowsNamesByWhatStandsAroundThem)
{
    TestSpeaker::Texts texts = kThai;
    texts["patterns.txt"].insert(texts["patterns.txt"].find("THAI _"), "\"อ\" . before THAI = THAI อำเภอ\n");
    texts["tables.txt"] = "[given-names 3]\nคง\n";
    texts["dictionary.txt"] += "อำเภอ word -1 = n aa3\nจังหวัด word -1 = n aa3\nกาน name -1 = k aa3 n\n";
    TestSpeaker speaker(LANGUAGE_th_TH, texts);
    struct Case { const char* why; const char* text; const char* first; };
    constexpr Case kCases[] = {
        {"a teacher", "อ.กาน", "อาจารย์"}, {"with a name that is a word, too", "อ.คง", "อาจารย์"}, {"a district", "อ.นา", "อำเภอ"},
        {"a district named like somebody", "อ.กาน จังหวัดนา", "อำเภอ"}, {"written in full", "อำเภอกาน", "อำเภอ"},
    };
    for (const Case& c : kCases)
    {
        speaker.Say(c.text);
        EXPECT_EQ(speaker.utterance.m_words.m_first->m_text, c.first) << c.why;
    }

    const auto breakBeforeName = [&](const char* text) {
        speaker.Say(text);
        const CWord* word = speaker.utterance.m_words.m_first;
        while (word->m_next->m_text != "กาน")
            word = word->m_next;
        return word->m_break;
    };
    EXPECT_EQ(breakBeforeName("นาคงนา กานคง"), BREAK_minor) << "somebody else does something";
    EXPECT_NE(breakBeforeName("นา กานคง"), BREAK_minor) << "a title";
}

TEST(Thai, KeepsTheToneOfEachSyllable)
{
    TestSpeaker speaker(LANGUAGE_th_TH, kThai);
    speaker.Say("นา ket");
    EXPECT_EQ(SyllablesOf(speaker.utterance), "2:3 3:4 2:1 2:0") << "of English words the stress";
    speaker.Say("-kk");
    EXPECT_EQ(SyllablesOf(speaker.utterance), "2:0 2:1");
}

TEST(Thai, BreathesInLongRows)
{
    TestSpeaker speaker(LANGUAGE_th_TH, kThai);
    std::string text;
    for (int i = 0; i < 11; ++i)
        text += "นา";
    speaker.Say(text);
    EXPECT_EQ(speaker.utterance.m_aps.m_count, 1u) << "no word ends after three syllables";
    speaker.Say("กข" + text);
    EXPECT_EQ(speaker.utterance.m_aps.m_count, 2u) << "after three syllables";
    speaker.Say("กข นานา");
    EXPECT_EQ(speaker.utterance.m_aps.m_count, 2u) << "at a blank";
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_next->m_break, BREAK_none) << "short ones are left alone";

    TestSpeaker::Texts texts = kThai;
    texts["dictionary.txt"] += "นาย word -1 = n aa3\nกาน word -1\nนัน name -1 = n a3 n\nใน word -1 = n a3\nและ word -1 = k a3\n";
    texts["tables.txt"] = "[joining-words 5]\nใน\n[no-surnames 7]\nและ\n[titles 8]\nนาย\n";
    TestSpeaker names(LANGUAGE_th_TH, texts);
    struct Case { const char* why; const char* text; const char* pauses; };
    constexpr Case kCases[] = {
        {"at blanks", "นา นา กาน", "//."},
        {"but not before a name that no dictionary has", "นา ฮา นานา", "-/-."},
        {"nor within one behind a title", "นายนา กาน นา", "--/."},
        {"nor behind a given one", "นัน นา กาน", "-/."},
        {"however much follows the surname", "นัน กานกานกานกานกานกาน", "------."},
        {"but where none follows", "นัน และกานกานกานกานกาน", "/-----."},
        {"nor before what joins a phrase to a name", "ฮา ในกาน", "--."},
        {"but in a row of names", "ฮา ฮา และกาน", "//-."},
    };
    for (const Case& c : kCases)
    {
        names.Say(c.text);
        std::string pauses;
        for (const CWord* word = names.utterance.m_words.m_first; word; word = word->m_next)
            pauses += !word->m_next ? '.' : IsBeforePause(*word) ? '/' : '-';
        EXPECT_EQ(pauses, c.pauses) << c.why;
    }

    texts.erase("trees.txt");
    EXPECT_EQ(TestSpeaker(LANGUAGE_th_TH, texts).Analyse("นา"), kBreaksNoTree);
}

TEST(Thai, NeverTearsASyllable)
{
    std::string text;
    while (text.size() < 6000)
        text += "เกม";
    TestFrontEnd<CThai> front(text);
    EXPECT_LT(front.utterance.GetSentence().size(), text.size());
    EXPECT_TRUE(front.utterance.GetSentence().ends_with("ม"));
    EXPECT_EQ(std::string(front.utterance.GetCurrentText()).substr(0, 3), "เ");
}

TEST(ThaiPhonemes, MarkEnglishConsonants)
{
    struct Case { const char* names; const char* marked; };
    constexpr Case kCases[] = {
        {"ph ", "ph "}, {"k ", "k_ "}, {"ak", "ak"}, {"n g", "n_ g"}, {"ah0 ch ah1 th ", "ah0 ch_ ah1 th_ "},
        {"k_ t_ ch_ th_", "k_ t_ ch_ th_"}, {"t c a", "t_ c_ a"}, {"s", "s_"}, {"", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(convertToPhonemeFormat(c.names), c.marked) << c.names;
}
