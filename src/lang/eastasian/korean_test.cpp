/*
 * Runs short Korean texts through the front end and compares what comes out: names of sounds,
 * parts of speech, words, sentences, labels and documents. Tests build a speaker from a few small
 * sources of language data, written here as text, so that an expected sound can be worked out from
 * the rules beside it. Helpers analyse a text and turn the utterance that the speaker then holds
 * into one line that is easy to compare. Some tests call single steps of the Korean analyser on
 * the context of an earlier analysis, so that analysis has to come first. Loaders of binary rules
 * and models also get bytes that they may refuse.
 */
#include "lang/eastasian/korean.h"

#include "analyzer/test_speaker.h"
#include "datakit/hostile.h"
#include "datakit/language.h"
#include "datakit/sound_rules.h"
#include "lang/eastasian/korean_latin.h"
#include "lang/eastasian/korean_sound_rules.h"
#include "util/byte_reader.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

using namespace qlv;
using namespace qlv::frontend;
using analyzer::TestSpeaker;

namespace {

// Consonants and vowels for a few words; a word that isn't known is one noun.
const TestSpeaker::Texts kLetters = {
    {"phonemes.txt", "[phonemes]\na = 61\ni = 69 o\nn = 6E u\nu = 75 i\n1 = 31\n4 = 34\n_ = 5F\n"
                     "[sounds]\ng = 0131\nG = 1131\nn = 0134\nm = 0148\nd = 0137\nD = 1137\nr = 0139\nh = 0155\nb = 0149\ns = 014C\nss = 014D\nk = 0231\nN = 0234\n"
                     "ng = 024E\nl = 0239\n"
                     "[pauses]\n#s = 0001\n#l = 0002\n"},
    {"tags.txt", "[tags]\nany = 1\ncompound = 17 NN\nnoun = 49 N\nverb = 33 V\nending = 97 E\nparticle = 81 J\nlatin = 116 SL\n"},
    {"trees.txt", "[tree 0]\nfeatures = left 9 number\nleft 0 = ends noun\nelse = any\n"},
    {"patterns.txt", "[words]\nHANGUL|\"★\"|LATIN|SSML_BREAK = {1}\n\"$\" = {spell \"ab\"}\n, = ,\n"},
    {"junctions.txt", "[CC]\nㄱ ㅁ = ㅇ *\n[CSC]\nㄱ - ㄴ = ㅇ - *\n"},
};

// Adds the common sources to those of a test. Insert keeps a key that is already there, so a test
// that brings its own "junctions.txt" replaces the common one whole and loses its rule ㄱ - ㄴ = ㅇ -
// * as well. A test that needs the common text too has to put it before its own, as some do with
// kLetters.at("trees.txt").
TestSpeaker::Texts With(TestSpeaker::Texts more)
{
    more.insert(kLetters.begin(), kLetters.end());
    return more;
}

// What labels call the sounds of each word.
std::string Say(TestSpeaker& speaker, const char* text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string said;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        said += said.empty() ? "" : " ";
        // Phonemes are chained on across words, so the count, not a null at the end, tells where
        // those of this word stop.
        const CPhoneme* phoneme = word->m_first_phoneme;
        for (std::uint32_t i = 0; i < word->m_phoneme_count; ++i, phoneme = phoneme->m_next)
            said.append(i ? "-" : "").append(speaker.front.GetLanguageData().m_labels.Find(phoneme->m_id));
        // A word without sounds shows as its text in brackets, as (★), so it can be told from a
        // word that is missing.
        said += word->m_phoneme_count == 0 ? "(" + word->m_text + ")" : "";
    }
    return said;
}

// "가/N+나/J" for each word.
std::string Tag(TestSpeaker& speaker, const char* text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string tagged;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
        for (const CMorpheme& morpheme : word->m_morphemes)
        {
            // A tag that has no name in the language data shows as "?", so it appears in the
            // comparison and doesn't end the test program.
            const char* const tag = speaker.front.GetLanguageData().m_pos_tags.Find(morpheme.m_tag);
            // The first morpheme of a word is known by its address at the front of the vector;
            // later ones get a plus. A blank parts words, but none goes before the first: "나라 가"
            // becomes "나라/V 가/J".
            tagged.append(&morpheme != word->m_morphemes.data() ? "+" : tagged.empty() ? "" : " ").append(morpheme.m_text).append("/").append(tag ? tag : "?");
        }
    return tagged;
}

// The reason is printed when a row fails and takes no part in the comparison.
struct Case { const char* why; const char* text; const char* said; };

// Wishes of the voice in use.
struct Properties
{
    // Sets each key to "true" for as long as the object lives. Its users make it before their
    // speaker, so the wishes are there when the speaker is built and outlive it.
    explicit Properties(std::vector<const char*> keys)
    {
        // Both arrays are handed over under one count, so there must be a value for each key.
        const std::vector<const char*> values(keys.size(), "true");
        EXPECT_EQ(PROPERTY_Set(static_cast<std::uint32_t>(keys.size()), keys.data(), values.data()), 0u);
    }
    // Hands over an empty list, so that wishes of one test don't reach the next one in the same
    // process.
    ~Properties() { PROPERTY_Set(0, nullptr, nullptr); }
};

}

TEST(Korean, WritesLabels)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    const std::vector<std::string> labels = speaker.Speak("국물");
    // Six sounds, g u ng m u l, and a border at either end make eight labels. The rule ㄱ ㅁ = ㅇ *
    // turns the end of 국 into ng. Each label has its own sound in the middle and two neighbours on
    // both sides, with x where there is none.
    ASSERT_EQ(labels.size(), 8u);
    EXPECT_EQ(labels[0], "x^x-#e+g=u/S:x@x_x/U:x_x|x-x");
    EXPECT_EQ(labels[1], "x^#e-g+u=ng/S:1@2_2/U:2_3|0-0");
    EXPECT_EQ(labels[6], "m^u-l+#e=x/S:2@1_2/U:2_3|1-0");
    EXPECT_EQ(labels[7], "u^l-#e+x=x/S:x@x_x/U:x_x|x-x");
}

TEST(Korean, LabelsTellWhatPartsPhonemes)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    speaker.Analyse("국물, 나?");
    // The step is called on the context that Analyse has just filled. Finalize comes before the
    // new labels are written, and InitIterator before they are read.
    eastasian::CKorean korean(speaker.front.GetContext());
    speaker.store.Finalize();
    EXPECT_EQ(korean.GenerateBorderLabel(), 0u);
    std::vector<std::string> labels;
    speaker.store.InitIterator();
    while (const char* const label = speaker.store.GetNext())
        labels.emplace_back(label);
    // A border, six sounds, #s for the comma, two sounds and the last border make eleven. The last
    // one is #q because the sentence is a question.
    ASSERT_EQ(labels.size(), 11u);
    EXPECT_EQ(labels[0], "x^x-#+g=u/S:0@0_0/U:0_0|0-0/B:0_0");
    EXPECT_EQ(labels[1], "x^#-g+u=ng/S:1@2_2/U:1_1|0-1/B:5_0");
    EXPECT_EQ(labels[3], "g^u-ng+m=u/S:1@2_2/U:1_1|0-1/B:0_1");
    EXPECT_EQ(labels[6], "m^u-l+#s=n/S:2@1_2/U:1_1|0-1/B:0_3");
    EXPECT_EQ(labels[10], "n^a-#q+x=x/S:0@0_0/U:0_0|0-0/B:0_0");
}

TEST(Korean, JoinsLettersToSounds)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    // Capital names stand for voiced sounds. In "가가 다" the second ㄱ and the ㄷ follow a vowel and
    // become G and D, while the first ㄱ stays g. In "각 나" the rule ㄱ - ㄴ = ㅇ - * works across the
    // blank, but a comma or a word without sounds between them keeps the k. The escapes in the
    // last row are the single letters of "각 나", so they must sound as the first row does.
    constexpr Case kCases[] = {
        {"the next word changes the end of this one", "각 나", "g-a-ng n-a"},
        {"but not behind a pause", "각, 나", "g-a-k n-a"},
        {"nor behind a word without sounds", "각 ★ 나", "g-a-k (★) n-a"},
        {"or several", "★ 각 ★ ★ 나 ★", "(★) g-a-k (★) (★) n-a (★)"},
        {"voice between vowels, also across words", "가가 다", "g-a-G-a D-a"},
        {"but not at the beginning of a phrase", "가, 다", "g-a d-a"},
        {"syllables written as letters", "\u1100\u1161\u11A8 \u1102\u1161", "g-a-ng n-a"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Korean, LinksNoQuotations)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    // Without the quotation marks the end of 각 would become ng before 나, as in "각 나". The marks
    // part the words, and the sounds within the quotation still join: 나가 has a voiced G.
    EXPECT_EQ(Say(speaker, "각 ‘나가’"), "g-a-k n-a-G-a");
    EXPECT_EQ(Say(speaker, "각\"나가\""), "g-a-k n-a-G-a") << "a forgotten blank";
}

TEST(Korean, BeginsSecondWordsOfCompoundsAsAlone)
{
    // The common junctions are replaced here, and 가 before 나 now makes 마. That holds in 가가나, but
    // 나가 is listed as a second word, so in 가가나가 its ㄴ stays as at the beginning of a word. One
    // syllable before it is not enough: 가나가 still gets m. In 니가나가 the listed 나가 also keeps its n,
    // although the line for 니가나 would write 마 there.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"tables.txt", "[second-words 19]\n나가\n"}, {"junctions.txt", "[CC]\nㄱ ㅁ = ㅇ *\n[CV]\nㄴ ㅜ = ㄴ ㅜ\n[cv_CVc]\nㄱ ㅏ _ ㄴ ㅏ _ = ㅁ ㅏ\n[words]\n니가나 = 니가마\n"}}));
    constexpr Case kCases[] = {
        {"two syllables that sound otherwise side by side", "가가나", "g-a-G-a-m-a"},
        {"but not where a word begins", "가가나가", "g-a-G-a-n-a-G-a"},
        {"which may be the first syllable alone", "가나가", "g-a-m-a-G-a"},
        {"words that only begin like another one", "니가나가", "n-i-G-a-n-a-G-a"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Korean, KnowsPairsWithoutAnyOtherRules)
{
    // The pairs are the whole of the junctions here, so this also shows that the other sections
    // may be absent. 각나 becomes 간마, heard as N-m, and its first ㄱ is voiced by the vowel before
    // it; 나가 is no pair and keeps its letters.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"junctions.txt", "[pairs]\n가나 = 가마\n각나 = 간마\n"}}));
    EXPECT_EQ(Say(speaker, "가나 각나 나가"), "g-a-m-a G-a-N-m-a n-a-G-a");
}

TEST(Korean, KnowsQuestionsWithoutTheirMark)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"tables.txt", "[questions 17]\n나니\n[polite-questions 18]\n나가\n"}}));
    // A listed ending makes a question if no mark follows, even with ㅋㅋ or ~ behind it. A written
    // stop or exclamation mark outweighs [questions], but not [polite-questions]: "가 나가." stays a
    // question. Half of an ending, as 니, is not enough.
    struct { const char* text; _eTypeSentence type; } const kCases[] = {
        {"가 나니", SENTENCE_question},  {"가 나니ㅋㅋ ~", SENTENCE_question}, {"가 나니.", SENTENCE_statement}, {"가 나니!", SENTENCE_exclamation},
        {"가 나가.", SENTENCE_question}, {"니", SENTENCE_statement},
    };
    for (const auto& c : kCases)
    {
        EXPECT_EQ(speaker.Analyse(c.text), 0u);
        EXPECT_EQ(speaker.utterance.m_sentence_type, c.type) << c.text;
    }
}

TEST(Korean, LinksNamesWithTitlesOnly)
{
    // The linking rule ㄱ - ㄴ makes the difference visible: ng where two words are linked, k where
    // they are parted. 가가국 is built from a surname, a beginning and an end, so it counts as a name
    // and links to 나가, which begins with a title, but not to 니가. 나가국 has no listed surname and 가국
    // has no 가 between surname and end, so both link as other nouns do. 각 and words that end with
    // 낙 are foreign names and stay parted even before 나, which is a title itself.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"tables.txt", "[surnames 10]\n가\n[more-surnames 11]\n낙\n[begin 12]\n가\n[end 13]\n국\n[titles 14]\n나\n[foreign-given-names 15]\n각 *낙\n[behind-verbs 16]\n누\n"}}));
    constexpr Case kCases[] = {
        {"a title", "가가국 나가", "g-a-G-a-G-u-ng n-a-G-a"},
        {"a firm", "가가국 니가", "g-a-G-a-G-u-k n-i-G-a"},
        {"no name", "나가국 니가", "n-a-G-a-G-u-ng n-i-G-a"},
        {"a name from abroad", "각 나", "g-a-k n-a"},
        {"by its end", "가낙 나", "g-a-n-a-k n-a"},
        {"before what verbs have behind them", "각 누", "g-a-ng n-u"},
        {"nor this", "가국 니가", "g-a-G-u-ng n-i-G-a"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Korean, DoesAsTheVoiceWishes)
{
    // The first wish keeps the beginning of a word unvoiced: 가가 behind 나가 starts with g, where "가가
    // 다" elsewhere has D. The second makes one morpheme of what the pattern for "+" writes in two
    // parts, so 가_나 comes back as 가나 under a single tag.
    const Properties properties({"CKorean::NoVoicedConsonantInEojeolBeginning", "_XML_Recombine_English_Or_Number"});
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"patterns.txt", "[words]\nHANGUL = {1}\n\"+\" = {tag latin} 가_나\n"}}));
    EXPECT_EQ(Say(speaker, "나가 가가"), "n-a-G-a g-a-G-a");
    EXPECT_EQ(Say(speaker, "가 +"), "g-a g-a-n-a");
    EXPECT_EQ(Tag(speaker, "+"), "가나/SL");
}

TEST(Korean, AsksWiderAndWiderRules)
{
    // On the right side * keeps a letter, _ drops it, < moves the end of the syllable on to the
    // next one, and ! takes the tense sister. K stands for either letter of its class.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"junctions.txt", R"(
[classes]
K = ㄱ ㅋ
[JongSung]
K = ㄱ
[CV]
ㄴ ㅣ = * ㅏ
[v_CV]
ㅜ _ ㄴ ㅣ = * ㅗ
[CC]
K ㄴ = ㅇ *
ㄱ ㅇ = _ <
ㄱ ㅅ = ㄱ !
[CCV]
K ㄴ ㅣ = ㅇ ㅁ *
[cvCCVc]
ㄱ ㅏ ㄱ ㅅ ㅏ ㄴ = ㄴ ㅅ ㅏ
ㄱ ㅏ ㄱ ㅇ ㅣ ㄴ = _ ㅇ ㅣ
[vCCV]
ㅏ ㄱ ㅅ ㅏ = ㄴ ㅅ ㅏ
[cvCCV]
ㄱ ㅏ ㄱ ㅅ ㅏ = ㄴ ! ㅏ
[CCV noun noun noun]
ㄱ ㅅ ㅏ = ㄱ ! ㅏ
ㄱ ㅇ ㅣ = ㅇ ㄴ ㅣ
[CSC]
ㄱ - ㄴ = ㅇ - *
ㄱ - ㅅ = ㄱ - !
[pairs]
누난 = 누단
[pairs noun]
각손 = 각논
[words]
나가 = 다나
사가 = 사나
)"}}));
    // The widest rule that fits wins. For 각사 both [vCCV] and [cvCCV] fit, and the second gives ss;
    // 각산 also fits [cvCCVc], which gives a plain s. A lone 니 keeps its i since [v_CV] might know
    // better, while 나니 finds nothing there and falls back to [CV]. What a pair writes still goes
    // through the other rules: 각손 becomes 각논 and then sounds ng-n. In the last row 사가 keeps its
    // own ㅅ, which turns tense behind ㄱ, but the ㄷ that replaces the ㄴ of 나가 is not changed by the
    // word before.
    constexpr Case kCases[] = {
        {"a syllable alone, where a wider rule might know better", "니", "n-i"},
        {"the vowel before decides", "누니", "n-u-n-o"},
        {"or doesn't", "나니", "n-a-n-a"},
        {"two consonants", "각나", "g-a-ng-n-a"},
        {"the vowel behind decides", "각니", "g-a-ng-m-i"},
        {"the end moves on", "각아", "g-a-G-a"},
        {"a tense sister", "각수", "g-a-k-ss-u"},
        {"the whole syllable before decides", "각사", "g-a-N-ss-a"},
        {"and the letter behind", "각산", "g-a-N-s-a-N"},
        {"what holds for nouns still does where a wider rule knows more of them", "각이 각인", "g-a-ng-n-i G-a-i-N"},
        {"two syllables, wherever they stand", "나누난 나각손", "n-a-n-u-D-a-N n-a-G-a-ng-n-o-N"},
        {"a word with a sound of its own, and what begins like it", "나가 나각 나가나", "d-a-n-a n-a-G-a-k d-a-n-a-n-a"},
        {"its first letter still sounds by the word before, if that is its own", "각 사가 각 나가", "g-a-k ss-a-n-a G-a-k d-a-n-a"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

TEST(Korean, RefusesDamagedRules)
{
    // Small binary rules with one or two rows in six sections. Digits and Latin letters are the
    // signs of the phoneme table: 1 is ㄱ, 4 is ㄴ, and N is the silent ㅇ.
    const datakit::Bytes rules = datakit::WriteSoundRules({
        {"E", {{u"1a_", "\1\1\1", u"4a_", 10000}}}, {"JongSung", {{u"2", "\1", u"1", 10000}}}, {"CV", {{u"4u", "\1\1", u"4a", 1}}},
        {"CC", {{u"1N", "\x31\x31", u"_1", 0}, {u"1N", "\1\1", u"_1", 10000}}}, {"CCV", {{u"1Na", "\1\1\1", u"_1a", 10000}}}, {"CSC", {{u"1 4", "\1\1\1", u"N 4", 10000}}}});
    const datakit::Bytes words = datakit::PackG2PLexicon({{"1a_", {'4', '=', '='}}, {"1a1Na_", {'='}, 49}});
    // Speaks 각아니 and 나, with a border between them, so that rules within a word and across words
    // are both asked. Finish has to come before the rules are applied.
    const auto use = [](const eastasian::CG2PRules& loaded) {
        eastasian::KoreanLetters letters;
        letters.AppendMorpheme("각아니", 49);
        letters.AppendBorder(false);
        letters.AppendMorpheme("나", 49);
        letters.Finish();
        std::u16string spoken;
        ApplySoundRules(loaded, letters, spoken);
        return spoken;
    };
    // Load may refuse the bytes it gets, but whatever it takes must then run over the letters
    // without harm.
    datakit::AttackLoader(rules, [&](std::span<const std::byte> file) {
        eastasian::CG2PRules loaded;
        if (loaded.Load(file))
            use(loaded);
    });
    eastasian::CG2PRules sound;
    ASSERT_TRUE(sound.Load(rules));
    const std::u16string spoken = use(sound);
    datakit::Bytes unmarked = rules;  // as older files
    // Goes by steps of two, as the marks are 16-bit numbers at even places, and stops while a
    // whole number is left to read.
    for (std::size_t at = 0; at + 1 < unmarked.size(); at += 2)
        if (util::Load<std::uint16_t>(&unmarked[at]) == eastasian::CG2PRules::kAscending)
            unmarked[at] = unmarked[at + 1] = std::byte{0};
    // The first condition makes sure that a mark was really found and cleared; without it the
    // comparison below would prove nothing. Rules without marks have to load and give the same
    // sounds.
    ASSERT_TRUE(unmarked != rules && sound.Load(unmarked));
    EXPECT_EQ(use(sound), spoken);
    datakit::AttackLoader(words, [&](std::span<const std::byte> file) {
        // Each try starts from a fresh copy of the good rules. If the words are refused, the copy
        // must still speak as before: a failed LoadWords may not leave half of them behind.
        eastasian::CG2PRules loaded = sound;
        if (loaded.LoadWords(file))
            use(loaded);
        else
            EXPECT_EQ(use(loaded), spoken);
    });
}

// ---- Parts of words ----

TEST(Korean, CutsWordsIntoMorphemes)
{
    // Tree 8 is asked first and gives pairs of a length and a tag; what it doesn't answer goes to
    // tree 0, character by character. For 나라가 it takes two characters as N, has no answer for the
    // rest, and tree 0 ends 가 as a particle. In 가기다 neither 가 nor 기 meets its condition, so both
    // get "any", and 다 closes a single noun. The tag "unknown" isn't in the list, and 도 comes out
    // as NN.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"trees.txt", R"(
[tree 0]
features = last 0 number, before 2 text, here 3 text, next 4 text, left 9 number
here 가, left 0 = ends particle
here 기, next 가 = ends noun
here 다, last 33 = ends ending
left 0 = ends noun
else = any

# Whole words. The first question is how many answers the word had so far.
[tree 8]
features = steps 0 number, c 12 text, d 13 text, next 28 text
steps 0, c 나, d 다 = "1 V/1 E"
steps 0, c 나, d 라, next 가 = "2 V"
steps 0, c 나, d 라 = "2 N"
steps 1, c 도 = "1 unknown"
steps 0, c 바, d 보 = "17 N"
)"}}));
    constexpr Case kCases[] = {
        {"character by character", "기가 기기", "기/N+가/J 기기/N"},
        {"a whole word", "나다", "나/V+다/E"},
        {"its beginning", "나라가", "나라/N+가/J"},
        {"the next word decides", "나라 가", "나라/V 가/J"},
        {"asked again behind it, with a tag that isn't there", "나라도", "나라/N+도/NN"},
        {"a Latin word is one morpheme", "나라 가, 가기다", "나라/V 가/J 가기다/N"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Tag(speaker, c.text), c.said) << c.why;
    // The tree asks for 17 characters where the word has two, which must end the analysis with an
    // error and not read on.
    EXPECT_EQ(speaker.Analyse("바보"), 14010u);
}

// ---- Latin words ----

const TestSpeaker::Texts kLatin = With({
    {"tables.txt", "[pieces 0]\nnug = 누\n[words 1]\ngo = 고\nnaga = 나가\nbubu = 부부\nbing = 빙\n[stops 2]\nNo\n[more-stops 3]\nSt\n"},
    {"numbers.txt", "[letters]\na A = 아\nb B = 비\nx X = 구\n"},
    {"letters.txt", "[unknown words]\nwords 2\n[vowels]\na u\n[beginnings]\nb n g\n[ends]\nn g\n"},
    {"words.txt", "[words 2]\nna = 4 a\nan = a 4\ngu = 1 n\nnan = 4 a 4\n"},
});

std::string WordsOf(TestSpeaker& speaker, const char* text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string words;
    for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
        words.append(words.empty() ? "" : " ").append(word->m_text);
    return words;
}

TEST(Korean, WritesLatinWordsInHangul)
{
    // Just a, b and x have names here, which explains the odd spellings: nagabing can't be put
    // together from naga and bing, is spelled, and n, i and g fall silent, so 아아비 is left. In the
    // same way nagux leaves 아구. nagu is read by its pieces, "4 a" and "1 n", as 나구, and the
    // capital in nanGo parts 난 from the known word go.
    TestSpeaker speaker(LANGUAGE_ko_KR, kLatin);
    constexpr Case kCases[] = {
        {"a known word", "go go가", "고 고 가"},
        {"a known piece", "nug", "누"},
        {"by its letters", "nagu", "나구"},
        {"two known words in one", "Nagabubu", "나가부부"},
        {"but no stem with its ending", "nagabing", "아아비"},
        {"spelled", "bbx", "비비구"},
        {"a single letter", "a", "아"},
        {"letter by letter if it can't be read", "nagux", "아구"},
        {"as the pattern wishes", "$", "아비"},
        {"capitals begin words", "nanGo", "난고"},
        {"a formula is spelled", "aaBx", "아아비구"},
        {"letters without a name don't end the text", "가 zz 나 '", "가 나"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(WordsOf(speaker, c.text), c.said) << c.why;
    WordsOf(speaker, "가 zz, 나");
    // Both letters of zz are without a name, so the word vanishes, but the comma behind it must
    // still part two phrases.
    EXPECT_EQ(speaker.utterance.m_aps.m_count, 2u) << "the pause stays";
}

TEST(Korean, LinksNoLatinWords)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLatin);
    // na sounds like 나, yet the end of 각 stays k, where "각 나" in Hangul gives ng.
    EXPECT_EQ(Say(speaker, "각 na"), "g-a-k n-a");
}

TEST(Korean, JoinsLettersToSyllables)
{
    // A consonant without a vowel gets ㅡ, so 1 becomes 그, and a vowel without a consonant gets the
    // silent ㅇ. Whether a consonant closes a syllable depends on what follows: in "1a4a" the 4
    // moves on to the vowel and gives 가나, while the N in "1a4Na" holds it back and gives 간아.
    // Blanks and unknown signs are dropped.
    constexpr Case kCases[] = {
        {"a consonant alone", "1", "그"},          {"one that only ends syllables", "3", ""},
        {"closed or open", "1a4 1a4a", "간가나"}, {"ㅌ begins a syllable", "1aS", "가트"},
        {"vowels alone", "aa", "아아"},            {"a cluster", "1aC", "갋"},
        {"a silent initial parts them", "1a4Na", "간아"}, {"other signs", "?1-a", "가"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(eastasian::ConvertKoreanJasoToUtf8(c.text), c.said) << c.why;
}

TEST(Korean, ReadsNamesOfSpeciesByTheirLetters)
{
    // An l between vowels is written twice, as the end of one syllable and the beginning of the
    // next: familia gives 밀리. c is read as ㅋ even before i, th as one ㅌ, ss as a single ㅅ, and x
    // as ㄱ and 스.
    constexpr Case kCases[] = {
        {"open syllables, l on both sides", "familia", "파밀리아"}, {"final consonants", "lancifolium", "란키폴리움"},
        {"two letters for one sound", "panthera", "판테라"},        {"doubled ones", "acutissima", "아쿠티시마"},
        {"ㅡ for what can't end a syllable", "tigris", "티그리스"}, {"x is two sounds", "larix", "라릭스"},
        {"nothing to read", "", ""},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(eastasian::ReadLatinLetters(c.text), c.said) << c.why;
}

TEST(Korean, KnowsWhereSentencesEnd)
{
    // Both sources are put together by hand because a second text under the same name would be
    // dropped, and the stops and tree 0 are still needed.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({
        {"tables.txt", kLatin.at("tables.txt") + "[ends-before-dots 4]\n요\n[behind-quotations 5]\n하고\n"},
        {"trees.txt", kLetters.at("trees.txt") + "[tree 9]\nfeatures = before 9 text, behind 11 text, stop 16 text\nbefore 요, behind 나 = \"O\"\nbefore 어, stop \"\" = \"O\"\nelse = \"X\"\n"}}));
    // The result of Analyse is left aside, since just the cut of the first sentence matters here.
    const auto sentence = [&](const char* text) {
        speaker.Analyse(text);
        return speaker.utterance.GetSentence();
    };
    // No and St are listed as stops, so their dot doesn't end a sentence; Go is in neither list
    // and ends one.
    EXPECT_EQ(sentence("No. 가"), "No. 가");
    EXPECT_EQ(sentence("St. 가"), "St. 가");
    EXPECT_EQ(sentence("Go. 가"), "Go.");
    EXPECT_EQ(sentence("가 W. 나"), "가 W. 나") << "an initial";
    EXPECT_EQ(sentence("답은 A. 나"), "답은 A.") << "no initial: it says what the topic is";
    EXPECT_EQ(sentence("C. S. 나"), "C. S. 나");
    EXPECT_EQ(sentence("Q. 나"), "Q.");
    // The tree ends a sentence behind 요 if 나 follows; the next line, with 가 in its place, runs on
    // to the end.
    EXPECT_EQ(sentence("가요 나 가"), "가요");
    EXPECT_EQ(sentence("가요 가 가"), "가요 가 가");
    EXPECT_EQ(sentence("늦어 먼저 가"), "늦어") << "a message";
    EXPECT_EQ(sentence("들어 먼저 가. 나"), "들어 먼저 가.");
    EXPECT_EQ(sentence("늦어 가\n나 가."), "늦어") << "the stop of another line";

    EXPECT_EQ(sentence("3.14…로 나. 끝"), "3.14…로 나.");
    // The dots behind 방음이 don't end the sentence, but those behind 나빠요 do, as 요 is listed under
    // [ends-before-dots]. The sentence is returned without these dots.
    EXPECT_EQ(sentence("방음이.... 좀 나빠요... 그래도"), "방음이.... 좀 나빠요");
    EXPECT_EQ(sentence("\"가자!\"라고 했다. 끝"), "\"가자!\"라고 했다.") << "a particle behind quoted words";
    EXPECT_EQ(sentence("“왜…?”며 갔다. 끝"), "“왜…?”며 갔다.");
    EXPECT_EQ(sentence("문이 \"펑!\" 열렸다. 끝"), "문이 \"펑!\" 열렸다.") << "a quotation within a sentence";
    // A blank parts 하고 from the quotation, so its entry in [behind-quotations] is what carries the
    // sentence on. 그가 has no such entry, and the next text ends at the question mark, before the
    // closing quotation mark.
    EXPECT_EQ(sentence("\"왜?\" 하고 물었다. 끝"), "\"왜?\" 하고 물었다.");
    EXPECT_EQ(sentence("\"왜?\" 그가 물었다."), "\"왜?");
}

// ---- Sounds by trees ----

TEST(Korean, ReadsLettersByTreesIfItHasThem)
{
    // "here" is the letter asked for, "next" the one behind it.
    constexpr const char* kTrees = R"(
[tree 6]
features = model 78 text, here 15 number, next 16 number
model "", here 49, next 97 = "4 a"
model "", here 52, next 97 = "1 a _ 1 1"
model JongSung, here 49 = "4"
[tree 7]
features = model 78 text, here 15 number, next 16 number
model E, here 49, next 110 = "4 n 4 # 1"
)";
    // The numbers in the trees are the codes of phonemes.txt in decimal: 49 is hexadecimal 31, the
    // sign 1 for ㄱ, and 110 is 6E, the sign n for ㅜ.
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"trees.txt", kLetters.at("trees.txt") + kTrees}}));
    // 가 gets both of its sounds from the one answer "4 a". For 나 the answer has more parts than
    // the word has letters, and the rest is dropped. In "나 구" that answer would reach into 구,
    // which tree 7 already knows, so 나 keeps its own letters. What stands behind # in the answer
    // for 구 isn't spoken.
    constexpr Case kCases[] = {
        {"two letters at once, the last one as it is", "가", "n-a"},
        {"a last consonant", "각", "n-a-N"},
        {"a word that sounds otherwise", "구", "n-u-N"},
        {"more than are left", "나", "g-a"},
        {"into what is known", "나 구", "n-a n-u-N"},
        {"no tree knows it", "수", "s-u"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Say(speaker, c.text), c.said) << c.why;
}

// ---- Phrases and texts ----

TEST(Korean, PausesInLongSentences)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, With({{"phrasing.txt", "나\n0\n1 if Var1 = { 나 } then class 2\nelse 0\n2 class = 1\n"}}));
    // Counts the phrases. The tree wants a break at 나, so the texts below show when that wish is
    // granted: in seven words but not in six, not near either end, and with no third phrase where
    // a comma stands close by.
    const auto phrases = [&](const char* text) {
        EXPECT_EQ(speaker.Analyse(text), 0u);
        return speaker.utterance.m_aps.m_count;
    };
    EXPECT_EQ(phrases("가 가 나 가 가 가"), 1u);      // six words are short
    EXPECT_EQ(phrases("가 가 나 가 가 가 가"), 2u);
    EXPECT_EQ(phrases("가 나 가 가 가 나 가"), 1u);   // near the ends
    EXPECT_EQ(phrases("가 가 나 가, 가 가 가"), 2u);  // and near another one
}

// A model of three labels: "1", "0" and "2", as its file has them. Each key has a weight for
// every label, for the first look and then for the second.
datakit::Bytes WriteBreakModel(const std::map<std::string, std::array<float, 6>>& keys)
{
    // Six numbers of four bytes make up the 24 bytes of kBase. Places behind it are counted in
    // units of four bytes: with three keys, labels are at 6, transitions at 9, ends at 27, weights
    // at 35 and texts at 53.
    constexpr std::uint32_t kBase = 24, kLabels = 3, kTransitions = 2 * kLabels * kLabels, kEnds = 2 * (kLabels + 1);
    datakit::CByteWriter out, pool;
    const auto count = static_cast<std::uint32_t>(keys.size());
    const std::uint32_t labels = 2 * count, transitions = labels + kLabels, ends = transitions + kTransitions, weights = ends + kEnds, texts = weights + 6 * count;
    for (const std::uint32_t number : {count, 2u, kLabels, labels, transitions, ends})
        out.U32(number);
    // Returns the place of a text in bytes from the end of the header, taken before the text is
    // added. The length goes into a single byte, so a text may have 255 bytes at most.
    const auto add = [&](const std::string& text) {
        const auto place = static_cast<std::uint32_t>(4 * texts + pool.Size());
        pool.U8(static_cast<std::uint8_t>(text.size()));
        pool.Text(text);
        return place;
    };
    std::uint32_t index = weights;
    // The map gives its keys in the same order here and where the weights are written below, so
    // each index points to its own six numbers.
    for (const auto& [name, unused] : keys)
    {
        out.U32(add(name));
        out.U32(index);
        index += 6;
    }
    for (const char* const digit : {"1", "0", "2"})
        out.U32(add(digit));
    // Transitions and ends weigh the same, so the weights of the keys decide. The ends are two
    // groups of four, and the last number of each is zero.
    for (std::uint32_t i = 0; i < kTransitions + kEnds; ++i)
        out.F32(i >= kTransitions && (i - kTransitions) % (kLabels + 1) == kLabels ? 0.0f : 1.0f);
    for (const auto& [unused, own] : keys)
        for (const float weight : own)
            out.F32(weight);
    // The places above are worked out before anything is written; this shows that the numbers
    // really fill them up to the texts.
    EXPECT_EQ(out.Size(), kBase + 4 * texts);
    out.Append(pool.Get());
    return out.Take();
}

TEST(Korean, FindsBreaksByALinearModel)
{
    // Words end with 나 before a break; the second look makes it long where none was near.
    const datakit::Bytes model = WriteBreakModel({{"f나", {9, 1, 1, 9, 1, 1}}, {"f가", {1, 9, 1, 1, 9, 1}}, {"h2", {1, 1, 1, 1, 1, 99}}});
    TestSpeaker::Texts sources = With({{"trees.txt", kLetters.at("trees.txt") + "[tree 1]\nfeatures = last 18 text, next 38 text\nlast 다 = \"10\"\nelse = \"X\"\n"}});
    // The size is given because the model has zero bytes, at which a plain C string would end.
    sources["c0000010.chunk"] = std::string(reinterpret_cast<const char*>(model.data()), model.size());
    TestSpeaker speaker(LANGUAGE_ko_KR, sources);
    const auto marks = [&](const char* text) {
        speaker.Analyse(text);
        // Analyse may have set breaks already, so they are cleared and the model alone is tested.
        // _Load has to come before the step.
        for (CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
            word->m_break = BREAK_unset;
        eastasian::CKorean korean(speaker.front.GetContext());
        EXPECT_EQ(korean._Load(), 0u);
        EXPECT_EQ(korean.PhraseBreakCRF(), 0u);
        std::string digits;
        for (const CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
            digits += static_cast<char>('0' + word->m_break);
        return digits;
    };
    // The first look puts a 1 behind 나. In the next text 나 is the third word, with no other break
    // near, and the second look makes it a 2. In the third, the tree's answer "10" sets the first
    // two words and outweighs the weights.
    EXPECT_EQ(marks("가 나 가 가"), "0102");
    EXPECT_EQ(marks("가 가 나 가"), "0022");
    EXPECT_EQ(marks("다 가 가 가"), "1002") << "the tree knows better";

    // A model of another version silences nobody who doesn't ask for it.
    sources["c0000010.chunk"][4] = 3;
    // The changed byte belongs to the second number of the header, which was 2. Analysis and
    // loading must still succeed; the error comes when the step itself is asked.
    TestSpeaker other(LANGUAGE_ko_KR, sources);
    EXPECT_EQ(other.Analyse("가 나"), 0u);
    eastasian::CKorean korean(other.front.GetContext());
    EXPECT_EQ(korean._Load(), 0u);
    EXPECT_EQ(korean.PhraseBreakCRF(), 15049u);

    datakit::AttackLoader(model, [&](std::span<const std::byte> file) {
        eastasian::CPBCRF damaged;
        // A model that loads in spite of its damage is also run over the last utterance, since its
        // places and counts are used then.
        if (damaged.Load(file) == 0)
            damaged.Evaluate(speaker.utterance);
    });
}

TEST(Korean, WritesDocuments)
{
    const TestSpeaker::Texts sources = With({{"trees.txt", "[tree 0]\nfeatures = here 3 text, left 9 number\nhere 가 = ends particle\nleft 0 = ends noun\nelse = any\n"}});
    // Gives the first text that Speak returns, or an empty one if there is none. Wishes and
    // speaker are made anew for each document, wishes first, so no case sees those of another.
    const auto document = [&](std::vector<const char*> keys, const char* text) {
        const Properties properties(std::move(keys));
        TestSpeaker speaker(LANGUAGE_ko_KR, sources, {{"_synthesis_type", "UC_T"}});
        const std::vector<std::string> all = speaker.Speak(text);
        return all.empty() ? std::string() : all[0];
    };
    EXPECT_EQ(document({}, "국가, 나?"),
              "<s>\n <div text=\"국가\">\n  <phoneme alias=\"g|u|k|g|a|,\" alphabet=\"custom\">국가</phoneme>\n </div>\n"
              " <div text=\"나\">\n  <phoneme alias=\"n|a|?\" alphabet=\"custom\">나</phoneme>\n </div>\n</s>\n");
    // The first dot parts the two syllables, the last one is the mark of the statement. 나가 is a
    // single morpheme here, so its tag J is that of the whole word.
    EXPECT_EQ(document({"_XML_Show_PoS", "_XML_Show_SyllableBoundary"}, "나가"),
              "<s>\n <div text=\"나가\" POS=\"J\">\n  <phoneme alias=\"n|a|.G|a|.\" alphabet=\"custom\">나가</phoneme>\n </div>\n</s>\n");
    // At the seam of 가 and 나 the plus replaces the dot that would part their syllables.
    EXPECT_EQ(document({"_XML_Show_MorphemeBoundary", "_XML_Show_SyllableBoundary"}, "가나"),
              "<s>\n <div text=\"가나\">\n  <phoneme alias=\"g|a|+n|a|.\" alphabet=\"custom\">가나</phoneme>\n </div>\n</s>\n");
    EXPECT_EQ(document({"_XML_Segmentation_By_Morpheme"}, "나나가"),
              "<s>\n <div text=\"나나가\">\n  <phoneme alias=\"n|a|n|a|G|a|.\" alphabet=\"custom\">나나가</phoneme>\n </div>\n</s>\n");
    // Pauses of the markup have a length in place of a comma.
    constexpr char kPause[] = "<speak>나 <break time=\"500ms\"/> 나</speak>";
    EXPECT_THAT(document({}, kPause), testing::HasSubstr("sil_duration=\"500\""));
    // Written by morphemes, the pause of the markup leaves no comma behind the sounds.
    EXPECT_THAT(document({"_XML_Segmentation_By_Morpheme"}, kPause), testing::HasSubstr("\"n|a|\""));
    EXPECT_EQ(document({"_XML_PhraseBreakTraining"}, "가나"),
              "<s>\n <div text=\"가\" POS=\"J\" compound=\"true\">\n  <phoneme alias=\"g|a|\" alphabet=\"custom\">가</phoneme>\n </div>\n"
              " <div text=\"나\" POS=\"N\" compound=\"false\">\n  <phoneme alias=\"n|a|.\" alphabet=\"custom\">나</phoneme>\n </div>\n</s>\n");
    EXPECT_EQ(document({}, ""), "");
}

TEST(Korean, TranscribesSentences)
{
    TestSpeaker speaker(LANGUAGE_ko_KR, kLetters);
    char* text = nullptr;
    std::size_t size = 0;
    speaker.Analyse("가 나, 각!");
    Context& context = speaker.front.GetContext();
    eastasian::CKorean korean(context);
    // open_memstream sets text and size when the stream is flushed or closed, so the comparison
    // has to wait for fclose. The buffer then belongs to the caller, who frees it.
    context.options.phoneme_stream = open_memstream(&text, &size);
    EXPECT_EQ(korean.GeneratePhonemeLabel(), 0u);
    std::fclose(context.options.phoneme_stream);
    context.options.phoneme_stream = nullptr;
    EXPECT_STREQ(text, "g a _ n a , g a k !\n");
    std::free(text);
    // The transcription is the same line without the newline that the stream gets.
    EXPECT_EQ(korean.Phoneticize(), 0u);
    EXPECT_STREQ(speaker.store.GetPhoneticString(), "g a _ n a , g a k !");
}
