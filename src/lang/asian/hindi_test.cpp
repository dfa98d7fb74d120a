/*
 * Checks Hindi from text to phonemes, syllables, tags, pauses and accents, and what happens when
 * trees are missing or damaged. The tests build a speaker from small tables written as text, let
 * it say or analyse words, and compare the answer or look into the utterance that it leaves
 * behind. Tests that need other data change a copy of the shared tables.
 */
#include "lang/asian/hindi.h"

#include "analyzer/test_speaker.h"
#include "frontend/words/tree_models.h"
#include "lang/test_syllables.h"

#include <gtest/gtest.h>

using namespace qlv;
using namespace qlv::asian;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

// The first digit of a phoneme's id is its class: 8 for a vowel, 4 for a consonant, 2 for one with
// its "a", so k is 4001 and ka 2001. The set is small on purpose of the cases below: a sound that
// isn't listed, such as j~, is missing from what is said. Tree 0 gives the tags, tree 1 knows
// letters and exceptions.
const TestSpeaker::Texts kHindi = {
    {"phonemes.txt", "[phonemes]\n. = 1000\na = 8001\naa = 8A02\ni = 8903\nii = 8A04\nu = 8105\ne = 810A\nai = 840B\no = 840D\nen: = 8010\n"
                     "k = 4001\nkh = 4002\ng = 4003\nng~ = 4005\nch = 4006\nj = 4008\njh = 4009\nnj~ = 400A\nt: = 400B\nnd~ = 400F\nt = 4010\nd: = 4012\n"
                     "n = 4014\np = 4015\nph = 4016\nb = 4017\nm = 4019\ny = 401A\nr = 401B\nl = 401D\nv = 4020\ns = 4023\nh = 4024\nn~ = 402E\nn: = 402F\nh: = 4030\n"
                     "ka = 2001\nkha = 2002\nga = 2003\ncha = 2006\nja = 2008\njha = 2009\nt:a = 200B\nta = 2010\nd:a = 2012\nna = 2014\npa = 2015\nba = 2017\nma = 2019\n"
                     "ya = 201A\nra = 201B\nla = 201D\nva = 2020\nsa = 2023\nha = 2024\n[pauses]\nsp = 0001\nlp = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\nnoun = 2\nverb = 3\nconj = 4\n"},
    {"trees.txt", "[tree 0]\nfeatures = key 0 text, part 2 number, word 3 text, next 4 text, before 5 number, ending 7 text, class 1 number\n"
                  "given key PoS, part 0\nclass 0 = 0.5\nword और, class 2 = 4\nending anaa, class 1 = 2\ngiven key PoS, part 4\nending anaa, next XXX, class 1 = -2\n"
                  "[tree 1]\nfeatures = key 0 text, text 1 text\ngiven key IsIT3Letter\n"
                  "text a|aa|i|ii|u|e|ai|o|en:|k|kh|g|ch|j|jh|t:|t|d:|n|p|b|m|y|r|l|v|s|h|n~|n:|h:|ka|kha|ga|cha|ja|jha|t:a|ta|d:a|na|pa|ba|ma|ya|ra|la|va|sa|ha = \"1\"\n"
                  "given key SchwaDelMisc\ntext जनता = \"jantaa\"\n"
                  "[breaks]\nfeatures = ending 1, next-tag 6, since-pause 7\nnext-tag conj, since-pause 1|2 = B\nelse = N\n"
                  "[accents]\nfeatures = tag 1, left 3\ntag conj = N\nleft 1 = N\nelse = A\n"},
    {"patterns.txt", "[words]\n- IT3 = {say k a}\n\"=\" LATIN = ƒ{2}\n+ LATIN = {spell 2}\nLATIN ' LATIN = {1}'{3}\nLATIN - LATIN = {1}-{3}\nIT3 = {1}\nLATIN = {1}\nHANGUL = {hangul 1}\n; = ;\n"},
    {"letters.txt", "[letters]\nk K = k e\nt T = t: ii\na A = e\n"},
    {"words.txt", "[words]\nis = ii\nमें = m en:\n[pieces]\nkal = p a l\n"},
};

}

TEST(Hindi, ReadsWords)
{
    TestSpeaker speaker(LANGUAGE_hi_IN, kHindi);
    // A bar divides the words in `said`. The signs before a word are patterns of this data: = for
    // typed Hindi, + for spelling, - for a given pronunciation. "Quiz" ends with i because its z
    // becomes j~, which has no id here.
    constexpr struct { const char* why; const char* text; const char* said; } kCases[] = {
        {"the last a is silent, and one between others", "कमल समझना", "k a m a l | s a m a jh n aa"},
        {"... but not behind a consonant without one", "नमक चक्र", "n a m a k | ch a k r a"},
        {"y behind i keeps it", "प्रिय", "p r i y a"},
        {"what becomes of two letters is no other one", "जगहका", "j a g h a k aa"},
        {"an exception", "जनता", "j a n t aa"},
        {"a nasal is that of the next consonant", "अंक पंच कंट अंत खंबा", "a ng~ k | p a nj~ ch | k a nd~ t: | a n t | kh a m b aa"},
        {"... and silent at the end", "हैं", "h ai"},
        {"of the one before", "चाँद रँग", "ch aa n d: | r a ng~ g"},
        {"a breath", "अतः दुः", "a t a h | d: u"},
        {"the lexicon", "में is", "m en: | ii"},
        {"Latin letters", "city fix Quiz", "s i t y | ph i k s | k y u i"},
        {"names typed in them: long vowels, and a y", "=Maya =Priyamk =Neemi =Rinky", "m aa y aa | p r i y a m k | n ii m ii | r i ng~ k ii"},
        {"... or initials", "=TAK", "t: ii e k e"},
        {"the last lexicon, and what stands behind an apostrophe", "kal's kal-kal", "p a l s | k a l k a l"},
        {"no vowel", "KT", "k e t: ii"},
        {"a given pronunciation stays, vowel or not", "-का", "k a"},
        {"spelled", "+kat", "k e e t: ii"},
        {"Hangul, and a final consonant before a vowel", "맛이 맛", "m a s i | m a t"},
        {"nothing that it knows", "ऽ", ""},
    };
    for (const auto& c : kCases)
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.why;
    // Only the first four characters are compared, enough to see that the letters were taken in
    // pairs as aa.
    EXPECT_EQ(speaker.Say(std::string(3000, 'a')).substr(0, 4), "aa a") << "long words are no trouble";
}

TEST(Hindi, TakesLookAlikesForEnglishUnlessTypedHindiStandsNear)
{
    TestSpeaker::Texts texts = kHindi;
    // "me" stands in both tables, so only its neighbours can decide between them. Both ignore
    // case, which lets "Me" match.
    texts["tables.txt"] = "[roman 40 any case]\nghar = घर\nme = में\n[look-alikes 41 any case]\nme = मी\n";
    TestSpeaker speaker(LANGUAGE_hi_IN, texts);
    // A typed "ghar" right before or behind changes how "me" is read, but not with का in between.
    // घर is said with g and h apart, since the data has no gh.
    constexpr struct { const char* text; const char* said; } kCases[] = {
        {"call Me", "k a l l | m ii"}, {"ghar me", "g h a r | m e"}, {"me ghar", "m e | g h a r"}, {"ghar का me", "g h a r | k aa | m ii"}};
    for (const auto& c : kCases)
        EXPECT_EQ(speaker.Say(c.text), c.said) << c.text;
}

TEST(Hindi, CutsStressesAndNamesSyllables)
{
    TestSpeaker speaker(LANGUAGE_hi_IN, kHindi);
    // In `said` a dot divides syllables and an apostrophe stands before the stressed one. `name`
    // is what the word's ending is called, with "others" for endings that have no name of their
    // own.
    constexpr struct { const char* why; const char* text; const char* said; const char* name; } kCases[] = {
        {"no stress", "समझना", "sa.majh.naa", "naa"},
        {"a heavy first vowel", "कमल", "ka.mal", "others"},
        {"consonants before the first vowel", "स्त्री", "s.trii", "others"},
        {"one syllable", "का", "'kaa", "kaa"},
        {"long ones", "बाकी", "'baa.kii", "kiy"},
        {"four: the last but one", "अनुमतिका", "a.num.'ti.kaa", "kaa"},
        {"three sounds", "कर", "'kar", "kaxr"},
        {"a vowel alone", "आओ", "'aa.o", "others"},
    };
    for (const auto& c : kCases)
    {
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said) << c.why;
        // Reads the utterance that the line above has left in the speaker, so the two can't change
        // places. Each text is one word, and its first morpheme holds the name.
        EXPECT_EQ(speaker.utterance.m_words.m_first->m_morphemes.at(0).m_text, c.name) << c.why;
    }
}

TEST(Hindi, TagsPausesAndAccents)
{
    TestSpeaker speaker(LANGUAGE_hi_IN, kHindi);
    EXPECT_EQ(speaker.Analyse("कल समझना और कमल और समझना; कल और कल"), 0u);
    // Each string gets one digit for each of the nine words, so a place in one matches the same
    // place in the others.
    std::string tags, marks, accents;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        tags += std::to_string(word->m_pos);
        marks += std::to_string(word->m_break);
        accents += std::to_string(word->m_accent);
    }
    // 2 is a noun, 3 a verb and 4 a conjunction: समझना is a verb by its ending "anaa", और is known
    // by the word itself, and the others fall to the default.
    EXPECT_EQ(tags, "234243242");
    // The tree wants a conjunction next and a count of 1 or 2. The second word gets its short
    // pause so; the fourth stands before और too, but the count has run on across that pause. The 2
    // is at the semicolon.
    EXPECT_EQ(marks, "010002000") << "the words since a long pause count";
    // The three और have no accent because of their tag, and the last word because `left` is 1
    // there.
    EXPECT_EQ(accents, "110101100");
    EXPECT_EQ(speaker.utterance.m_ips.m_count, 2u) << "a long pause ends the sentence's melody";
}

TEST(Hindi, NeedsItsTrees)
{
    TestSpeaker::Texts texts = kHindi;
    std::string& trees = texts["trees.txt"];
    // Cuts away everything before the letters' tree, and with it the tree that the tagger needs.
    trees.erase(0, trees.find("[tree 1]"));
    EXPECT_EQ(TestSpeaker(LANGUAGE_hi_IN, texts).Analyse("कमल"), kTaggerNoTree);

    // Calls _Load directly, to tell two failures apart: language data without any trees, and a
    // block of seven bytes that can't be read as trees.
    Context context;
    context.data = std::make_shared<CLanguageData>();
    EXPECT_EQ(CHindi(context)._Load(), kHindiNoTrees);
    const auto damaged = std::make_shared<CLanguageData>();
    damaged->m_additional = CBlock(std::vector<std::byte>(7));
    context.data = damaged;
    EXPECT_EQ(CHindi(context)._Load(), kHindiBadTrees);
}
