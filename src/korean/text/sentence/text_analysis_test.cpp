/*
 * Runs whole texts through TextAnalysis with a small dictionary of its own and checks the letters
 * of the units, the places where long sentences are cut and the voice settings that control tags
 * leave behind. UnitsOf drives the engine until Done and turns the results into one string, which
 * most tests compare or search. Its overload for a bare text makes a fresh engine, while tests
 * that look at the engine afterwards make their own. The last test asks only that the engine comes
 * to an end with any input.
 */
#include "korean/text/sentence/text_analysis.h"

#include "korean/text/pronunciation/test_pronunciations.h"
#include "korean/text/sentence/eojeol_list.h"
#include "korean/text/sentence/test_sentences.h"

#include <gtest/gtest.h>

#include <random>

namespace qlv::korean {

namespace {

// Words of the tests below.
datakit::Morphology Words()
{
    datakit::Morphology words;
    for (const char* noun : {"학교", "사과", "배", "귤", "나무", "바다", "책"})
        words.morphemes[noun] = {p_ncn};
    // The particles carry conditions on the sound before them: 는 stands behind a vowel, as in 나는,
    // and 이 behind a consonant, as in 책이.
    words.morphemes["나"] = {p_npp};
    words.morphemes["는"] = {p_jx, f_p_v};
    words.morphemes["에"] = {p_jcd, f_p_pc};
    words.morphemes["이"] = {p_jcs, f_p_c};
    words.morphemes["가"] = {p_pvg, f_vv_r};
    words.morphemes["다"] = {p_ef, f_e_pc | f_e_cc};
    ConnectAll(words);
    return words;
}

// The units of the rest of the text: phrases in "|", sentences in lines.
std::string UnitsOf(TTSThread& engine)
{
    std::string all;
    // The bound turns an engine that never answers Done into a failed test instead of a hanging
    // one: after 1000 results the string ends in "endless".
    for (int sentences = 0; sentences < 1000; ++sentences)
    {
        UPList units;
        const TextResult result = TextAnalysis(engine, units);
        if (result == TextResult::Done)
            return all;
        // An unreadable sentence has no units, so its line is just "-".
        if (result == TextResult::Unreadable)
            all += "-";
        for (const UPPhrase& phrase : units)
        {
            for (const UPUnit& unit : phrase.units)
                all += unit.letter;
            all += '|';
        }
        all += '\n';
    }
    return all + "endless";
}

std::string UnitsOf(std::string_view utf8)
{
    TTSThread engine;
    InitTextData(engine, Ks(utf8), 0, true);
    return UnitsOf(engine);
}

// The fixture is made anew for each test, so both dictionaries are loaded before a test's body
// runs.
class TextAnalysisTest : public testing::Test
{
    CLoadedMorphology m_morphology{Words()};
    CLoadedPronunciations m_pronunciations{{.counters = {{"개", 1}}}};
};

}

std::string Repeat(std::string_view text, int count)
{
    std::string all;
    for (int i = 0; i < count; ++i)
        all += text;
    return all;
}

// The last line is that of the text's end mark.
TEST_F(TextAnalysisTest, SpeaksSentenceAfterSentence)
{
    struct Case { const char* why; std::string text; const char* units; };
    // Each result of TextAnalysis makes one line. "나무, 바다." gives "namu;|bada;|" for its two
    // phrases, then "|" alone for the closing Elist of tags, whose phrase has no letters.
    const Case kCases[] = {
        {"words", "나는 학교에 가다. 나무.", "nan_N/haKqIe/gada;|\nnamu;|\n|\n"},
        {"a comma parts a phrase", "나무, 바다.", "namu;|bada;|\n|\n"},
        {"finals move on inside a word", "책이.", "c@gi;|\n|\n"},
        {"an unreadable line ends nothing", "나무.\n──────\n바다.", "namu;|\n-\nbada;|\n|\n"},
        {"no text", "", "|\n|\n"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(UnitsOf(c.text), c.units) << c.why;
}

// The tagger may find one word in two eojeols.
TEST(EojeolList, JoinsWhatEojeolsTakeAlong)
{
    struct Case { char kept, absorbed, joined; };
    // Arithmetic and Numbered win over what was kept, so W with M gives M. Otherwise only G gives
    // way: G with W gives W, but W with C stays W.
    for (const Case& c : {Case{'G', 'W', 'W'}, Case{'W', 'G', 'W'}, Case{'W', 'C', 'W'}, Case{'W', 'M', 'M'}, Case{'W', '1', '1'}, Case{'M', 'G', 'M'}})
    {
        KomaInput kept, absorbed;
        kept.feature = {.startOffset = 1, .endOffset = 2, .controlTags = {}, .mode = c.kept};
        absorbed.feature = {.startOffset = 3, .endOffset = 4, .controlTags = {{ctrl::Speed, 150, {}}}, .mode = c.absorbed};
        MergeSynFeature(kept, absorbed);
        EXPECT_EQ(kept.feature.mode, c.joined) << c.kept << c.absorbed;
        // The joined eojeol reaches from the first one's start to the second one's end, here from
        // 1 to 4, and takes over the tag.
        EXPECT_EQ(kept.feature.startOffset, 1);
        EXPECT_EQ(kept.feature.endOffset, 4);
        EXPECT_EQ(kept.feature.controlTags.size(), 1u);
    }
}

// The text has 60 eojeols. The first 49 take 3 bytes each, two for 나 in KS and one for the comma,
// which makes 147. The other 11 take 10 times 3 and 2 for the last 나, and the full stop that
// InitTextData adds makes 33.
TEST_F(TextAnalysisTest, CutsASentenceBehind49Eojeols)
{
    TTSThread engine;
    InitTextData(engine, Ks(Repeat("나,", 59) + "나"), 0, true);
    std::vector<std::string> sizes;
    const StageObserver observer = [&sizes](Stage stage, const SentenceInWork& sentence) {
        // Sentences of tags only never come to this stage, so the one at the text's end adds no
        // entry.
        if (stage == Stage::Eojeols)
            sizes.push_back(std::to_string(sentence.eojeols.size()) + " of " + std::to_string(sentence.text.size()) + " bytes");
    };
    UPList units;
    while (TextAnalysis(engine, units, observer) != TextResult::Done)
        ;
    EXPECT_EQ(sizes, (std::vector<std::string>{"49 of 147 bytes", "11 of 33 bytes"}));
}

TEST_F(TextAnalysisTest, AppliesEachControlTagOnce)
{
    struct Case { const char* why; const char* text; int speed, volume; };
    // Settings hold until another tag changes them, so the values are read when the text is used
    // up. Where two speed tags meet, 75 shows that they were applied in reading order; the other
    // way round would leave 150. Values out of range end at the limits: 9999 becomes 200, the top
    // of kSpeedRange, and -900% becomes 0.
    constexpr Case kCases[] = {
        {"before a word", "<speed=\"fast\">나무.", 150, 100},
        {"the later one counts", "<speed=\"fast\"><speed=\"slow\">나무.", 75, 100},
        {"an end tag", "<speed=\"fast\">나무</speed>는.", 100, 100},
        {"behind the last word", "나무.<volume=\"loud\">", 100, 150},
        {"before a sign that goes", "<speed=\"fast\">-<volume=\"loud\">나무.", 150, 150},
        {"before an unreadable sign", "나무 <speed=\"fast\">─<speed=\"slow\">─ 바다.", 75, 100},
        {"in a line that is skipped", "나무.\n<speed=\"fast\">------------------------------\n바다.", 150, 100},
        {"within limits", "<speed=\"9999\"><volume=\"-900%\">나무.", 200, 0},
        {"a mark of the engine's in the text", "나 #BEGINTEXT(0, 0, 0)# <speed=\"fast\">나무.", 150, 100},
        {"no such value", "<speed=\"soon\">나무.", 100, 100},
        {"no such tag", "<spd=\"fast\">나무.", 100, 100},
    };
    for (const Case& c : kCases)
    {
        TTSThread engine;
        InitTextData(engine, Ks(c.text), 0, true);
        // The letters don't matter here; the call is made for what it does to the engine's
        // settings.
        UnitsOf(engine);
        EXPECT_EQ(engine.speed, c.speed) << c.why;
        EXPECT_EQ(engine.volume, c.volume) << c.why;
    }
}

TEST_F(TextAnalysisTest, SurvivesAnyText)
{
    const std::string kTexts[] = {
        Repeat("-=", 250), Repeat("<", 100'000), Repeat("<speed=\"fast\">", 3000), Repeat("(", 3000), Repeat("\xB0", 3001),
        Repeat("나<name>가", 500), Repeat("1a가", 500), Repeat("1.", 2000), Repeat("9", 5000), Repeat("W", 36), Repeat("ㄱ", 300),
        Repeat("ㅋㅋ ", 100), Repeat("800101-1******", 30), Repeat("\xFF\xFE\x80 ", 500), "<pause=\"9999999s\">나", "\n\n\n", "\"'\"'\"'",
        Repeat("1/2/3-4:5~6 ", 60), Repeat("나\n", 500), Repeat("₩3 ", 50), "<digit=\"12\">", "(02", "http://", "a@b", "...", "3 x", "1:",
    };
    for (const std::string& text : kTexts)
    {
        TTSThread engine;
        InitTextData(engine, text.find('\xB0') == text.npos && text.find('\xFF') == text.npos ? Ks(text) : text, 0, true);
        EXPECT_FALSE(UnitsOf(engine).ends_with("endless")) << text.substr(0, 20);
    }

    // Bytes as they come, with all that means something among them.
    std::mt19937 random(1);
    // The last two are single bytes. B0 begins a two-byte KS character, so it may pair with the
    // first byte of whatever piece comes next.
    const std::string kPieces[] = {Ks("나무"), Ks("는"), Ks("책"), Ks("“"), Ks("”"), Ks("·"), Ks("○"), Ks("漢"), Ks("～"), Ks("３"),
                                   "<", ">", "<speed=\"fast\">", "</speed>", "<name>", "\n", "\t", " ", " ", ".", ",", "?", "(", ")", "-", "/",
                                   ":", "~", "1", "23", "1998", "a", "km", "h", "www", "@", "+", "x", "=", "#", "\xB0", "\x80"};
    // The fixed seed gives the same 2000 texts in each run, so a failure can be repeated. Each has
    // 0 to 59 pieces, and the empty text is among the possible ones.
    for (int i = 0; i < 2000; ++i)
    {
        std::string text;
        for (int pieces = static_cast<int>(random() % 60); pieces > 0; --pieces)
            text += kPieces[random() % std::size(kPieces)];
        TTSThread engine;
        // Odd rounds read brackets and even ones have them deleted, while the speaker goes round
        // through all 20 numbers.
        engine.readsBrackets = i % 2;
        engine.speaker = engine.currentSpeaker = i % kSpeakers;
        InitTextData(engine, text, 0, true);
        ASSERT_FALSE(UnitsOf(engine).ends_with("endless")) << datakit::Utf8(text);
    }
}

}
