#include "lang/eastasian/korean.h"

#include "analyzer/test_speaker.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

// Consonants and vowels for a few words; a word that isn't known is one noun.
const TestSpeaker::Texts kLetters = {
    {"phonemes.txt", "[phonemes]\na = 61\nn = 6E u\nu = 75 i\n"
                     "[sounds]\ng = 0131\nG = 1131\nn = 0134\nm = 0148\nd = 0137\nD = 1137\nr = 0139\nh = 0155\nng = 024E\nl = 0239\nk = 0231\nN = 0234\nT = 0237\n"
                     "[pauses]\n#s = 0001\n#l = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 17\n"},
    {"trees.txt", "[tree 0]\nfeatures = left 9 number\nleft 0 = ends noun\nelse = any\n"},
    {"patterns.txt", "[words]\nHANGUL|\"★\" = {1}\n, = ,\n"},
    {"junctions.txt", "[CC]\nㄱ ㅁ = ㅇ *\n[CSC]\nㄱ - ㄴ = ㅇ - *\n"},
};

// What labels call the sounds of each word.
std::string Say(TestSpeaker& speaker, const char* text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string said;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        said += said.empty() ? "" : " ";
        const CPhoneme* phoneme = word->m_first_phoneme;
        for (std::uint32_t i = 0; i < word->m_phoneme_count; ++i, phoneme = phoneme->m_next)
            said.append(i ? "-" : "").append(speaker.front.GetLanguageData().m_labels.Find(phoneme->m_id));
        said += word->m_phoneme_count == 0 ? "(" + word->m_text + ")" : "";
    }
    return said;
}

}

TEST(Korean, WritesLabels)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    const std::vector<std::string> labels = speaker.Speak("국물");
    ASSERT_EQ(labels.size(), 8u);
    EXPECT_EQ(labels[0], "x^x-#e+g=u/S:x@x_x/U:x_x|x-x");
    EXPECT_EQ(labels[1], "x^#e-g+u=ng/S:1@2_2/U:2_3|0-0");
    EXPECT_EQ(labels[6], "m^u-l+#e=x/S:2@1_2/U:2_3|1-0");
    EXPECT_EQ(labels[7], "u^l-#e+x=x/S:x@x_x/U:x_x|x-x");
}

TEST(Korean, JoinsLettersToSounds)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    struct Case { const char* why; const char* text; const char* said; };
    constexpr Case kCases[] = {
        {"the next word changes the end of this one", "각 나", "g-a-ng n-a"},
        {"but not behind a pause", "각, 나", "g-a-k n-a"},
        {"nor behind a word without sounds", "각 ★ 나", "g-a-k (★) n-a"},
        {"or several", "★ 각 ★ ★ 나 ★", "(★) g-a-k (★) (★) n-a (★)"},
        {"voice between vowels, also across words", "가가 다", "g-a-G-a D-a"},
        {"but not at the beginning of a phrase", "가, 다", "g-a d-a"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}
