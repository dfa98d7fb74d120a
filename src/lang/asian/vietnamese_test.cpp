#include "lang/asian/vietnamese.h"

#include "analyzer/test_speaker.h"
#include "frontend/test_front_end.h"
#include "frontend/words/tree_models.h"
#include "lang/asian/vietnamese_letters.h"

#include <gtest/gtest.h>

#include <set>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

const TestSpeaker::Texts kVietnamese = {
    {"phonemes.txt", "[phonemes]\n. = 1000\na = 8040\na1 = 8041\na2 = 8042\ne = 8043\ne1 = 8044\ne2 = 8045\nt = 4040\nn = 4041\nk = 4042\nT = 4001\nE0 = 8001\nE1 = 8101\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1 X\nnoun = 27 N\nverb = 28 V\n"},
    {"rules.txt", "[stress]\nà ề = 2\na ê = 1\n[letters]\na à = a\nê ề = e\nt = t\nn = n\nc = k\n"},
    {"words.txt", "[pieces any case]\nnet = n E1 T\nteta = T E0 T E1\nanh = a1 n\ntan = t a2 n\n"},
    {"letters.txt", "[letters]\na A = a1\nn N = n E1\nt T = t e1\nd D = n e1\nđ Đ = n e2\n[vowels]\na à ê ề e\n[unknown words 2]\npieces\n"},
    {"dictionary.txt", "[words of syllables]\nta_tề verb -1 =\nta noun -1 =\n"},
    {"trees.txt", "[tree 1]\nfeatures = key 0 text, tree 1 number, word 4 text, class 31 number\ngiven key SPB, tree 0\nword ta_tề, class 1 = 3.5\nword tàn, class 1 = 3\nclass 0 = 1\n"},
    {"patterns.txt", "[tokens]\nLATIN _ LATIN = LATIN {1} {3}\nLATIN ' LATIN = LATIN {1}'{3}\n[words]\n- LATIN = {spell 2}\n+ LATIN = {say n a2}\nLATIN = {1}\n, = ,\n"},
};

std::string TonesOf(const CUtterance& utterance)
{
    std::string tones;
    for (const CSyllable* syllable = utterance.m_syllables.m_first; syllable; syllable = syllable->m_next)
        tones += syllable->m_stress ? static_cast<char>(syllable->m_stress) : '-';
    return tones;
}

}

TEST(Vietnamese, ReadsSyllableBySyllable)
{
    TestSpeaker speaker(LANGUAGE_vi_VN, kVietnamese);
    struct Case { const char* why; const char* text; const char* said; const char* tones; };
    constexpr Case kCases[] = {
        {"a word of two, in any case", "TA Tề tà", "t a1 t e2 | t a2", "122"},
        {"ề has a code as others have", "nền", "n e2 n", "2"},
        {"the last lexicon comes first", "tan", "t a2 n", "2"},
        {"English words", "net teta", "n E1 T | T E0 T E1", "999"},
        {"an English one by its letters", "tet ta", "T E0 T | t a1", "91"},
        {"no mark and no initial: English, but of the lexicon", "anh", "a1 n", "9"},
        {"a letter beside Vietnamese", "ta a tà", "t a1 | a1 | t a2", "112"},
        {"... beside English", "net a", "n E1 T | a1", "99"},
        {"nobody can read it", "tt ta", "t e1 t e1 | t a1", "991"},
        {"đ is no vowel", "TĐT ta", "t e1 n e2 t e1 | t a1", "1211"},
        {"drawn out", "tààà", "t a2", "2"},
        {"an abbreviation and a word", "TNTeta", "t e1 n E1 | T E0 T E1", "1199"},
        {"spelled", "-tat", "t e1 a1 t e1", "111"},
        {"with its phonemes", "+tat", "n a2", "2"},
        {"far too long", "x", "", ""},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.why;
        EXPECT_EQ(TonesOf(speaker.utterance), c.tones) << c.why;
    }
    TestSpeaker::Texts texts = kVietnamese;
    texts["letters.txt"].erase(texts["letters.txt"].find("[unknown words 2]"));
    TestSpeaker names(LANGUAGE_vi_VN, texts);
    EXPECT_EQ(names.Say("tatna ta"), "t a1 t n a1 | t a1") << "a name from abroad, as if it were Vietnamese";
    EXPECT_EQ(TonesOf(names.utterance), "391") << "no level tone before a stop";
    std::string longWord = "à";
    for (int i = 0; i < 100; ++i)
        longWord += "ta";
    speaker.Say(longWord);
    EXPECT_EQ(speaker.utterance.m_phonemes.m_count, 201u) << "a word may have any length";
}

TEST(Vietnamese, RestoresAccentsThatNobodyTyped)
{
    TestSpeaker::Texts texts = kVietnamese;
    texts["patterns.txt"].replace(texts["patterns.txt"].find("- LATIN"), 0, "& = ta\n");
    texts["tables.txt"] = "[plain 40 any case]\ncan = càn\n[plain-rows 41 any case]\nta = tà\nna = nà\nna_nan = nà_nan\nnan_ca = nan_cà\n[plain-names 42]\nTa = Ta\n";
    TestSpeaker speaker(LANGUAGE_vi_VN, texts);
    struct Case { const char* why; const char* text; const char* tones; };
    constexpr Case kCases[] = {
        {"nothing tells", "ta na", "11"},
        {"one that can't be else", "can ta", "22"},
        {"words that share a syllable", "na nan ca", "212"},
        {"many at once", "ta na ta", "222"},
        {"somebody has typed one", "can ta tà", "112"},
        {"a name", "can Ta", "21"},
        {"mostly foreign", "can net teta", "1999"},
        {"what stands for a sign isn't typed", "can &", "21"},
    };
    for (const Case& c : kCases)
    {
        speaker.Say(c.text);
        EXPECT_EQ(TonesOf(speaker.utterance), c.tones) << c.why;
    }
}

TEST(Vietnamese, KnowsTheKindOfASentenceByItsLastMark)
{
    TestSpeaker speaker(LANGUAGE_vi_VN, kVietnamese);
    struct Case { const char* text; _eTypeSentence type; };
    constexpr Case kCases[] = {{"ta", SENTENCE_statement}, {"ta?", SENTENCE_question}, {"ta?!", SENTENCE_exclamation}, {"ta!ta.", SENTENCE_statement}};
    for (const Case& c : kCases)
    {
        speaker.Say(c.text);
        EXPECT_EQ(speaker.utterance.m_sentence_type, c.type) << c.text;
    }
}

TEST(Vietnamese, BreaksWhereItsTreesWantIt)
{
    TestSpeaker speaker(LANGUAGE_vi_VN, kVietnamese);
    speaker.Say("ta tề tàn ta");
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_break, BREAK_minor);
    EXPECT_EQ(speaker.utterance.m_words.m_first->m_next->m_break, BREAK_none) << "not three times as many votes";

    // Older data keep the dictionary and the breaks at the same place: there are none then.
    TestSpeaker::Texts texts = kVietnamese;
    texts.erase("trees.txt");
    EXPECT_EQ(TestSpeaker(LANGUAGE_vi_VN, texts).Analyse("ta"), 0u);
}

TEST(Vietnamese, EndsNoSentenceAtTitles)
{
    TestFrontEnd<CVietnamese> front;
    struct Case { const char* why; std::string before; bool ends; };
    const Case kCases[] = {
        {"a title", "Chào Dr", false}, {"a short word", "Tôi là ai", true}, {"a long one", "một người", true}, {"no letter", "(1)", false}, {"nothing", "", false},
        {"letters with marks count", "xDr", true}, {"a name's first letter", "thấy ông H", false}, {"another letter", "vitamin C", true}, {"ề has three bytes", "ềMr", true},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(front.language.UtteranceBreak_WhetherToBreak_LATIN_DOT_SPACE(c.before + ". A", c.before.size()), c.ends) << c.why;

    TestSpeaker::Texts texts = kVietnamese;
    texts["tables.txt"] = "[stops 2 any case]\ntp\n";
    TestSpeaker speaker(LANGUAGE_vi_VN, texts);
    EXPECT_EQ(speaker.Analyse("ta TP. Tà. Ta"), 0u);
    EXPECT_EQ(speaker.utterance.GetSentence(), "ta TP. Tà.") << "an abbreviation of the data";
}

TEST(VietnameseLetters, TellEnglishWords)
{
    struct Case { const char* why; const char* word; bool isEnglish; };
    constexpr Case kCases[] = {
        {"no rhyme", "hello", true}, {"an initial and a rhyme", "thanh", false}, {"no initial", "anh", true}, {"a special one", "quang", false},
        {"a mark", "thành", false}, {"two syllables", "tan_tan", false}, {"one of them English", "tan_hello", true}, {"its ending", "tan's", true},
        {"a contraction", "We'll", true}, {"wi-fi", "wi-fi", true}, {"a sign at the edge", "tan-", true}, {"two signs", "tan--tan", true}, {"nothing", "", false},
        {"a digit", "tan1", false}, {"one letter", "a", true},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(b_English_Word(c.word), c.isEnglish) << c.why;
}

TEST(VietnameseLetters, HaveShortCodes)
{
    EXPECT_EQ(charChange("đường_x"), "đ\u01B0\u01D8ng");
    EXPECT_EQ(charChange("về"), "v\u01AD");
    EXPECT_EQ(charChange("a中b"), "a");
    EXPECT_EQ(ShortLetters("(Ạạ)"), "(Ạ\u0183)");

    std::set<std::string> codes;
    for (char32_t letter = 0x1EA1; letter <= 0x1EF9; letter += 2)
    {
        std::string text;
        util::AppendCharacter(text, letter);
        EXPECT_EQ(letter_len(text), 3u);
        EXPECT_EQ(charChange(text).size(), 2u);
        codes.insert(charChange(text));
    }
    EXPECT_EQ(codes.size(), 45u);
    for (const char* other : {"", "1", "中", "\xC3", "Ạ"})
        EXPECT_EQ(letter_len(other), 0u) << other;
}
