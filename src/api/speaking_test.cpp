#include "api/globals.h"
#include "api/test_back_ends.h"
#include "datakit/language.h"

#include <gtest/gtest.h>

#include <array>
#include <string>
#include <utility>
#include <vector>

using namespace qlv;

namespace {

using Block = std::array<std::int16_t, QLV_BLOCK_SAMPLES>;

// The codes up to the one after the text's last, a run of blocks written "0".
template<class Call>
std::string Walk(Call synthesize)
{
    Block block;
    std::string codes;
    for (bool over = false;;)
    {
        const std::uint32_t code = synthesize(block.data());
        if (code == QLV_OK && codes.ends_with("0"))
            continue;
        codes += (codes.empty() ? "" : " ") + std::to_string(code);
        if (code == QLV_OK || code == QLV_SENTENCE_END || code == QLV_CHUNK_END)
            continue;
        if (std::exchange(over, true))
            return codes;
    }
}

class Speaking : public testing::Test
{
protected:
    void SetUp() override
    {
        ASSERT_EQ(m_voices.Choose("f"), 0u);
        ASSERT_EQ(QLVInitialize(), 0u);
    }
    ~Speaking() override
    {
        QLVEnable_TTSOnly();
        QLVFinalize();
    }

    std::vector<Block> Blocks(std::size_t count)
    {
        std::vector<Block> blocks;
        while (blocks.size() < count && QLVSynthesize(m_block.data()) == QLV_OK)
            blocks.push_back(m_block);
        return blocks;
    }

    api::TestVoices m_voices;
    Block m_block = {};
};

}

TEST_F(Speaking, WalksThroughSentencesAndChunks)
{
    struct Case { const char* why; const char* text; const char* codes; };
    constexpr Case kCases[] = {
        {"one chunk each",              "sil a sil\nsil s sil", "0 3 2 0 3 2 1 55"},
        {"a pause parts two chunks",    "sil a sp s sil",       "0 3 0 3 2 1 55"},
        {"nothing to speak in between", "sil a sil\n-\n-\nsil", "0 3 2 0 3 2 1 55"},
        {"nothing to speak at all",     "-",                    "1 55"},
        {"an error ends the text",      "sil\n#\nsil a sil",    "0 3 2 15001 55"},
        {"blanks only",                 " \n ",                 "1 55"},
    };
    for (const Case& c : kCases)
    {
        EXPECT_EQ(QLVInputText(c.text), 0u);
        EXPECT_EQ(Walk(QLVSynthesize), c.codes) << c.why;
    }
    EXPECT_EQ(QLVInputText(""), 57u);
    EXPECT_EQ(QLVInputText(nullptr), 57u);
}

TEST_F(Speaking, NewTextCancelsTheOldOne)
{
    ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
    const std::vector<Block> expected = Blocks(10);
    ASSERT_EQ(expected.size(), 10u);
    ASSERT_EQ(QLVInputText("sil s a a sil\nsil"), 0u);
    ASSERT_EQ(Blocks(2).size(), 2u);
    ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
    EXPECT_EQ(Blocks(10), expected);
    EXPECT_EQ(api::Engine().GetNumberOfGeneratedPcms(), 800u);

    EXPECT_EQ(QLVClearText(), 0u);
    EXPECT_EQ(Walk(QLVSynthesize), "0 3 2 1 55");
    EXPECT_EQ(QLVInputText("sil a sil"), 0u);  // the front end is still there
    EXPECT_EQ(Walk(QLVSynthesize), "0 3 2 1 55");
}

TEST_F(Speaking, TextWithoutSpeechCanBeCleared)
{
    int silences = 0;
    const auto clear = [&] {
        ++silences;
        api::Engine().ClearText();
    };
    ASSERT_EQ(QLVInputText("-\n-\n-\nsil a sil"), 0u);
    EXPECT_EQ(api::Engine().Synthesize(m_block.data(), clear), 1u);
    char* text = nullptr;
    ASSERT_EQ(QLVInputText("-\n-\n-"), 0u);
    EXPECT_EQ(api::Engine().Phoneticize(&text, clear), 1u);
    EXPECT_EQ(silences, 2);
}

TEST_F(Speaking, BeginsWithoutAPauseHoweverTheLastTextEnded)
{
    ASSERT_EQ(QLVInputText("sil a sil"), 0u);
    const std::vector<Block> expected = Blocks(1000);
    struct Case { const char* text; std::uint32_t (*synthesize)(std::int16_t*); };
    for (const Case& c : {Case{"sil a sil\n#", QLVSynthesize}, {"x-x+a x-a+x x-x+x", QLVSynthesizeLabel}})
    {
        ASSERT_EQ(QLVInputText(c.text), 0u);
        Walk(c.synthesize);
        ASSERT_EQ(QLVInputText("sil a sil"), 0u);
        EXPECT_EQ(Blocks(1000), expected) << c.text;
    }
}

// "Vengo ¿? Hola." pauses before "Hola", though nothing would be heard before a question that is spoken.
TEST_F(Speaking, SilentQuestionsTakeNoPauseAway)
{
    const auto blocksOf = [&](const char* text) {
        EXPECT_EQ(QLVInputText(text), 0u);
        int blocks = 0;
        for (std::uint32_t code = 0; (code = QLVSynthesize(m_block.data())) != QLV_TEXT_DONE && code != QLV_NO_TEXT;)
            blocks += code == QLV_OK;
        return blocks;
    };
    const int blocks = blocksOf("sil a sil\nsil a sil");
    EXPECT_LT(blocksOf("sil a sil ¿ sil a sil"), blocks);
    EXPECT_EQ(blocksOf("sil a sil ¿\nsil a sil"), blocks);
}

TEST_F(Speaking, WaitsForABlock)
{
    ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
    const std::vector<Block> expected = Blocks(1000);
    ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
    EXPECT_EQ(QLVSynthesize(nullptr), 9011u);
    EXPECT_EQ(Blocks(1000), expected);
}

TEST_F(Speaking, GoesOnInItsLanguageWhenAnotherVoiceIsChosen)
{
    ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
    const std::vector<Block> expected = Blocks(1000);
    for (const char* voice : {"x", "M"})
    {
        ASSERT_EQ(QLVInputText("sil a s sil"), 0u);
        ASSERT_EQ(m_voices.Choose(voice), 0u);
        EXPECT_EQ(Blocks(1000), expected) << voice;
    }
}

TEST_F(Speaking, EndsATextThatTheVoiceCannotSpeak)
{
    struct Case { std::int32_t vocoder, rate, fftLength; const char* codes; };
    _TypeCtrlParam& control = *ARBITER_GetCtrlParam();
    for (const Case& c : {Case{4, 16000, 512, "9010 55"}, {9, 16000, 512, "9010 55"}, {5, 11025, 512, "9010 55"},
                          {5, 16000, 100, "9010 55"}, {5, 16000, 512, "0 3 2 1 55"}})
    {
        control.m_vocoder = c.vocoder;
        control.m_sampling_rate = c.rate;
        control.m_fft_length = c.fftLength;
        QLVInputText("sil a sil");
        EXPECT_EQ(Walk(QLVSynthesize), c.codes) << c.vocoder << ' ' << c.rate << ' ' << c.fftLength;
    }
}

TEST_F(Speaking, TranscribesInsteadOfSpeaking)
{
    char* text = nullptr;
    QLVInputText("a\nb");
    EXPECT_EQ(QLVPhoneticize(&text), 1u) << "without transcriptions the text must end";
    QLVEnable_TTPOnly();
    QLVInputText("a\n-\nb");
    for (const char* expected : {"a", "b"})
    {
        ASSERT_EQ(QLVPhoneticize(&text), 0u);
        EXPECT_STREQ(text, expected);
    }
    EXPECT_EQ(QLVPhoneticize(&text), 1u);
    EXPECT_EQ(text, nullptr);
    EXPECT_EQ(QLVPhoneticize(&text), 55u);
    EXPECT_EQ(QLVPhoneticize(nullptr), 10u);
}

TEST_F(Speaking, RefusesWithoutAVoice)
{
    EXPECT_EQ(QLVFinalize(), 0u);
    EXPECT_EQ(QLVFinalize(), 0u);
    EXPECT_EQ(ARBITER_Get()->m_engine, ENGINE_none);
    EXPECT_EQ(QLVInputText("a"), 54u);
    EXPECT_EQ(QLVSynthesize(m_block.data()), 56u);

    // A start that fails leaves no half of a voice behind.
    ASSERT_EQ(m_voices.Choose("f"), 0u);
    ARBITER_GetModelFiles()->m_qs = "/nowhere";
    EXPECT_EQ(QLVInitialize(), synth::kModelNoTokens);
    EXPECT_EQ(ARBITER_Get()->m_engine, ENGINE_none);
    EXPECT_EQ(QLVInputText("a"), 56u);
    EXPECT_EQ(QLVPhoneticize(nullptr), 10u);
}

TEST(Labels, AreSpokenAsTheyStand)
{
    synth::CTestVoice voice;
    api::CEngine engine;
    _sTypeArbiter& arbiter = *engine.GetConfig().GetArbiter();
    *arbiter.m_model_files = *voice.config.GetModelFiles();
    arbiter.m_model_files->m_lng = voice.Write("lng", datakit::WriteLanguage({{1, datakit::WritePhonemes({{"a", 0x8001}})},
                                                                              {2, datakit::WriteLabels({{0x8001, "a"}})},
                                                                              {3, datakit::WritePoSTags({{1, "x"}})}}));
    struct Start { std::uint32_t wanted, becomes; };
    for (const Start& start : {Start{LANGUAGE_en_US, LANGUAGE_de_DE}, {LANGUAGE_de_DE | 0x0F, LANGUAGE_de_DE | 0x0F}})
    {
        arbiter.m_language = static_cast<_eTypeLanguage>(start.wanted);
        ASSERT_EQ(engine.Initialize(), 0u);
        EXPECT_EQ(arbiter.m_language, start.becomes);
    }

    const auto synthesize = [&](std::int16_t* samples) { return engine.SynthesizeLabel(samples); };
    struct Case { const char* text; std::uint32_t labels; const char* codes; const char* waits = nullptr; };  // for the next chunk
    for (const Case& c : {Case{"x-x+a x-a+x\tx-x+x", 3, "0 3 2 1 55"}, {" 12 !x-x+a\r\n..x-a+x/1:2 ", 2, "0 3 2 1 55"},
                          {"x-a+pau x-pau+a\n..x-a+x/1:2", 3, "0 3 0 3 2 1 55", "x-a+x/1:2"},
                          {"x-a+pau x-pau+a #e^x-a+x", 3, "0 3 0 3 2 1 55", "#e^x-a+x"},  // begins with a Korean pause
                          {"12 ?", 0, "1401 55"}})
    {
        EXPECT_EQ(engine.InputText(c.text), 0u);
        Block block;
        if (c.labels > 0)
        {
            ASSERT_EQ(synthesize(block.data()), 0u) << c.text;
        }
        EXPECT_EQ(engine.GetLabel().Count(), c.labels) << c.text;
        engine.GetLabel().InitIterator();
        EXPECT_STREQ(engine.GetLabel().GetNext(), c.waits) << c.text;
        EXPECT_EQ(Walk(synthesize), c.codes) << c.text;
    }
}

TEST(FullStops, AreCountedAtTheStart)
{
    struct Case { const char* text; std::uint32_t count; std::int32_t bytes; };
    for (const Case& c : {Case{"\u3002\uFF61\u2026a\u3002", 5, 9}, {"a\u3002", 0, 0}, {"", 0, 0}, {"\u3002", 1, 3},
                          {"\u3002\xFF", 0xFFFFFFFF, 3}})
    {
        std::int32_t bytes = -1;
        EXPECT_EQ(GetNumberOfContinuousFullStops(c.text, &bytes), c.count) << c.text;
        EXPECT_EQ(bytes, c.bytes) << c.text;
    }
}
