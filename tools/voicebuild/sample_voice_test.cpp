// The sample voices as the build made them: words, sounds and labels of whole sentences.
// Add a case for each word that sounded wrong.
#include "analyzer/language.h"
#include "config/config.h"
#include "config/property.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"
#include "langkit/source.h"
#include "util/locale.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <memory>
#include <regex>
#include <string>
#include <vector>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// The sounds of a word with syllables apart; "" for a silent one.
std::string SoundsOf(const CWord& word, const CPhonemeSet& names)
{
    std::string sounds;
    const CPhoneme* phoneme = word.m_first_phoneme;
    for (std::uint32_t i = 0; i < word.m_phoneme_count; ++i, phoneme = phoneme->m_next)
    {
        if (i > 0)
            sounds += phoneme->m_position == 1 ? "." : " ";
        sounds += names.FindName(phoneme->m_id);
    }
    return sounds;
}

class SampleVoice : public ::testing::Test
{
protected:
    void SetUp() override
    {
        char* format = nullptr;
        ASSERT_EQ(QLVLoadProperty_1(&format, "label-format", QLV_VOICES, "qlv_en_US_f00.cfg"), 0u);
        const std::unique_ptr<char, decltype(&std::free)> owner(format, &std::free);
        const char* const key = "label-format";
        ASSERT_EQ(properties.SetProperties(1, &key, &format), 0u);
        Use("en_US");
    }
    void TearDown() override { config::SetArbiterConfig(former); }

    void Use(const std::string& locale)
    {
        _sTypeModelFiles files;
        files.m_lng = QLV_VOICES "/qlv_" + locale + ".lng";
        language.Finalize();
        ASSERT_EQ(language.Initialize(static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())), files, properties), 0u);
    }

    std::string SoundsIn(std::string_view text, std::string_view spelling)
    {
        std::string sounds = "no such word";
        Read(text, [&](const CWord& word) {
            if (word.m_text == spelling)
                sounds = SoundsOf(word, language.GetLanguageData().m_phonemes);
        });
        return sounds;
    }

    // Calls `see` with every word of every sentence, and collects the labels.
    template<class See>
    void Read(std::string_view text, See see)
    {
        spoken.clear();
        ASSERT_EQ(language.InputText(text.data(), text.size()), 0u);
        while (language.SentenceBreak() == 0)
        {
            ASSERT_EQ(language.Process(), 0u) << language.GetSentence();
            for (const CWord* word = language.GetUtterance().m_words.m_first; word; word = word->m_next)
                see(*word);
            labels.InitIterator();
            while (const char* label = labels.GetNext())
                spoken.emplace_back(label);
            labels.Finalize();
            language.Reset();
        }
    }

    config::CProperty properties;
    config::CConfig config{nullptr};
    config::CConfig* former = config::SetArbiterConfig(&config);
    CLabel labels{&config};
    analyzer::ILanguage language{&labels};
    std::vector<std::string> spoken;
};

}

TEST_F(SampleVoice, KnowsHowWordsSoundWhereTheyStand)
{
    struct Case { const char* text; const char* word; const char* sounds; };
    constexpr Case kCases[] = {
        {"They record it.", "record", "r ah0.k ao1 r d"},
        {"The record broke.", "record", "r eh1.k er0 d"},
        {"I've read it.", "read", "r eh1 d"},
        {"I want to read it.", "read", "r iy1 d"},
        {"She read it.", "read", "r eh1 d"},
        {"We live here.", "live", "l ih1 v"},
        {"A live show.", "live", "l ay1 v"},
        {"The students use it.", "use", "y uw1 z"},
        {"We use it.", "use", "y uw1 z"},
        {"It's of no use.", "use", "y uw1 s"},
        {"He wants to go.", "to", "t ah0"},
        {"Who did he talk to?", "to", "t uw1"},
        {"The apple fell.", "The", "dh iy0"},
        {"The pear fell.", "The", "dh ah0"},
        {"The cat's here.", "'s", "s"},
        {"The dog's here.", "'s", "z"},
        {"The FBI came.", "FBI", "eh2 f.b iy2.ay1"},
        {"It doesn't matter.", "doesn't", "d ah1.z ah0 n t"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(SoundsIn(c.text, c.word), c.sounds) << c.text;
}

TEST_F(SampleVoice, KnowsTheRegionsAndTheDictionary)
{
    struct Case { const char* locale; const char* text; const char* word; const char* sounds; };
    constexpr Case kCases[] = {
        {"en_GB", "The schedule changed.", "schedule", "sh eh1.d y uw2 l"},
        {"en_GB", "They organised it.", "organised", "ao1.g ah0.n ay2 z d"},
        {"en_GB", "The tune is not new.", "tune", "t y uw1 n"},
        {"en_GB", "Far from the car.", "Far", "f aa1"},
        {"en_GB", "Far away.", "Far", "f aa1 r"},
        {"en_GB", "How far, Anna?", "far", "f aa1"},
        {"en_GB", "Who is it for?", "for", "f ao1"},
        {"en_GB", "The bathwater", "bathwater", "b aa1 th.w ao1.t ah0"},
        {"en_GB", "Press Z now.", "Z", "z eh1 d"},
        {"en_AU", "The schedule changed.", "schedule", "s k eh1.jh uh0 l"},
        {"en_AU", "Press Z now.", "Z", "z eh1 d"},
        {"en_IN", "It cost ₹5,00,000.", "lakh", "l ae1 k"},
        {"en_IN", "The car parks.", "car", "k aa1 r"},
        {"en_IN", "The dog's here.", "'s", "z"},
        {"en_US_dict", "FBI", "FBI", "eh2 f.b iy2.ay1"},
        {"en_US_dict", "hello, world", "world", "w er1 l d"},
        {"en_US_dict", "x // hh ay1", "hh ay1", "hh ay1"},
    };
    for (const Case& c : kCases)
    {
        Use(c.locale);
        EXPECT_EQ(SoundsIn(c.text, c.word), c.sounds) << c.locale << ": " << c.text;
    }
}

// The first example of a language, or of the one that it builds on.
static std::string FirstExampleOf(const std::string& locale)
{
    const std::filesystem::path folder = std::filesystem::path(QLV_DATA) / locale;
    if (std::filesystem::exists(folder / "examples.txt"))
        return langkit::ReadSourceFile(folder / "examples.txt").at(0).lines.at(0).left;
    std::string base;
    return std::ifstream(folder / "base.txt") >> base ? FirstExampleOf(base) : "";
}

// Those that were built: `./check voices` builds all of them.
TEST(SampleVoices, AreFoundAndSpeak)
{
    const std::regex form("qlv_([a-z]+)_([A-Z]+)(_dict)?_([a-z])([0-9]+)\\.cfg");
    int voices = 0;
    for (const auto& file : std::filesystem::directory_iterator(QLV_VOICES))
    {
        std::smatch parts;
        const std::string name = file.path().filename();
        if (!std::regex_match(name, parts, form))
            continue;
        SCOPED_TRACE(name);
        ++voices;
        const std::string language = parts[1], country = parts[2], letter = parts[4];
        const std::uint32_t mode = parts[3].matched ? 1 : 0, number = static_cast<std::uint32_t>(std::stoi(parts[5]));
        const std::string text = FirstExampleOf(language + "_" + country);
        ASSERT_FALSE(text.empty()) << "write a first sentence into examples.txt";
        EXPECT_EQ(QLVCheckVoiceAvailable(mode, QLV_VOICES, '/', language.c_str(), country.c_str(), letter.c_str(), number), 0u);
        ASSERT_EQ(QLVSetVoice(mode, QLV_VOICES, '/', language.c_str(), country.c_str(), letter.c_str(), number), 0u);
        ASSERT_EQ(QLVInitialize(), 0u);
        ASSERT_EQ(QLVInputText(text.c_str()), 0u);
        std::int16_t block[QLV_BLOCK_SAMPLES];
        std::size_t loud = 0;
        for (std::uint32_t result = 0; (result = QLVSynthesize(block)) != QLV_TEXT_DONE;)
        {
            ASSERT_LE(result, std::uint32_t{QLV_CHUNK_END});
            loud += std::ranges::any_of(block, [](std::int16_t sample) { return sample > 1000; });
        }
        EXPECT_GT(loud, text.size() * 4) << "blocks of 5 ms for: " << text;
        QLVFinalize();
    }
    EXPECT_GT(voices, 0);
}

// Its front end is another one: it must start again after a text was dropped.
TEST(SampleVoices, WriteMandarinInPinyin)
{
    ASSERT_EQ(QLVSetVoice(0, QLV_VOICES, '/', "zh", "CN", "f", 0), 0u);
    for (int start = 0; start < 2; ++start)
    {
        ASSERT_EQ(QLVInitialize(), 0u);
        QLVEnable_TTPOnly();
        // The voice's model of pauses is what parts the last sentence.
        ASSERT_EQ(QLVInputText("银行行长说：你好，世界！\n人口已经超过了八百万人并且还在快速增长。"), 0u);
        std::string pinyin;
        for (char* text = nullptr; QLVPhoneticize(&text) == 0u;)
            pinyin += text;
        EXPECT_EQ(pinyin, "yínháng hángzhǎng shuō, nǐhǎo, shìjiè！rénkǒu yǐjīng chāoguò le bā bǎi wàn rén, bìngqiě hái zài kuàisù zēngzhǎng\r\n");
        QLVInputText("你好");
        QLVClearText();
    }
    QLVEnable_TTSOnly();
    QLVFinalize();
}

TEST_F(SampleVoice, ReadsEveryWordOfANewsPage)
{
    constexpr std::string_view kPage =
        "WASHINGTON (AP) — The central bank raised its key rate by a quarter-point Wednesday, to 5.25%-5.5%, its highest "
        "level in 22 years. Shares of Acme Inc. (ACME) rose $3.18, or 1.7 percent, to close at $189.46 on the Nasdaq.\n"
        "“We’re not out of the woods yet,” Sen. Maria Gonzalez, D-Calif., told reporters at 9:30 a.m. EDT. “But it’s a "
        "start.” The 34-year-old striker, who joined in 2013 for £85m, scored twice as the visitors won 3-1.\n"
        "At least 12 people were hurt when a 6.8-magnitude earthquake struck near Marrakech at 11:11 p.m. local time, "
        "the U.S. Geological Survey said. Follow us @acme or visit acme.com/world; © 2024 Acme & Sons.\n";
    int words = 0;
    Read(kPage, [&](const CWord& word) {
        ++words;
        EXPECT_GT(word.m_phoneme_count, 0u) << word.m_text;
    });
    EXPECT_GT(words, 150);
}

// What the voice was trained with for the same word, but for the fields that the engine
// doesn't know.
TEST_F(SampleVoice, GetsTheLabelsThatItUnderstands)
{
    Read("Yes.", [](const CWord&) {});
    EXPECT_EQ(spoken, (std::vector<std::string>{
        "x^x-pau+y=eh@x_x/A:x_0_x/B:x-0-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+0+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|x/I:x=x/J:x+x-x",
        "x^pau-y+eh=s@1_3/A:0_0_x/B:1-0-3@1-1&1-1#0-0$x-x!x-x;x-x|eh/C:0+0+x/D:0_x/E:content+1@1+1&x+x#x+x/F:0_x/G:x_x/H:1=1@1=1|S/I:x=x/J:1+1-1",
        "pau^y-eh+s=pau@2_2/A:0_0_x/B:1-0-3@1-1&1-1#0-0$x-x!x-x;x-x|eh/C:0+0+x/D:0_x/E:content+1@1+1&x+x#x+x/F:0_x/G:x_x/H:1=1@1=1|S/I:x=x/J:1+1-1",
        "y^eh-s+pau=x@3_1/A:0_0_x/B:1-0-3@1-1&1-1#0-0$x-x!x-x;x-x|eh/C:0+0+x/D:0_x/E:content+1@1+1&x+x#x+x/F:0_x/G:x_x/H:1=1@1=1|S/I:x=x/J:1+1-1",
        "eh^s-pau+x=x@x_x/A:x_0_x/B:x-0-x@x-x&x-x#x-x$x-x!x-x;x-x|x/C:x+0+x/D:x_x/E:x+x@x+x&x+x#x+x/F:x_x/G:x_x/H:x=x@x=x|S/I:x=x/J:x+x-x"}));
}
