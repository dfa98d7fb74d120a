// The whole Korean engine with the real dictionaries and a tiny voice: a buzz for voiced sounds,
// noise for others.
#include "korean/uc.h"

#include "config/test_config.h"
#include "datakit/korean/prosody_models.h"
#include "datakit/korean/test_units.h"
#include "korean/synth/engine/control.h"
#include "korean/synth/engine/wrapper.h"
#include "korean/text/codes/ks_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>
#include <memory>
#include <new>
#include <random>
#include <string>
#include <vector>

#include <unistd.h>

namespace {

// How many more allocations succeed; below 0 all do.
int g_allocationsLeft = -1;

}

// Apart from their callers, whose compiler would else see memory of malloc() in the hands of delete.
[[gnu::noinline]] void* operator new(std::size_t size)
{
    if (g_allocationsLeft >= 0 && g_allocationsLeft-- == 0)
        throw std::bad_alloc();
    if (void* const memory = std::malloc(std::max<std::size_t>(size, 1)))
        return memory;
    throw std::bad_alloc();
}
[[gnu::noinline]] void* operator new(std::size_t size, const std::nothrow_t&) noexcept { return std::malloc(std::max<std::size_t>(size, 1)); }
[[gnu::noinline]] void operator delete(void* memory) noexcept { std::free(memory); }
[[gnu::noinline]] void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

namespace qlv::korean {

namespace {

// A voice's folder, as the engine wants it.
class CVoiceFolder
{
public:
    CVoiceFolder()
    {
        std::filesystem::create_directories(m_path);
        for (const auto& file : std::filesystem::directory_iterator(QLV_KOREAN))
            if (file.path().extension() != ".txt")
                std::filesystem::copy(file, m_path, std::filesystem::copy_options::overwrite_existing);
        datakit::ProsodyModelSource source;
        source.durations.fill({{1600}});
        source.pitch.fill({std::vector<int>(10, 6416)});
        datakit::KoreanFiles files;
        datakit::WriteProsodyFiles(source, files);
        for (const auto& [name, bytes] : files)
            std::ofstream(m_path / name, std::ios::binary)
                .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        datakit::WriteTestUnits(Path() + "/");
    }
    ~CVoiceFolder() { std::filesystem::remove_all(m_path); }
    CVoiceFolder(const CVoiceFolder&) = delete;
    CVoiceFolder& operator=(const CVoiceFolder&) = delete;

    std::string Path() const { return m_path.string(); }

private:
    std::filesystem::path m_path = std::filesystem::temp_directory_path() / ("korean-voice-" + std::to_string(getpid()));
};

class KoreanEngine : public testing::Test
{
protected:
    static void SetUpTestSuite() { s_voice = std::make_unique<CVoiceFolder>(); }
    static void TearDownTestSuite() { s_voice.reset(); }

    void SetUp() override
    {
        m_config.GetModelFiles()->m_am = s_voice->Path();
        ASSERT_EQ(_UC_Initialize(), 0u);
        DUDUD_KOREAN_InitializeSilenceData();
    }
    void TearDown() override { _UC_Finalize(); }

    // The samples of a text; empty for one that isn't done after a minute.
    std::vector<std::int16_t> Speak(const char* text)
    {
        std::vector<std::int16_t> speech;
        std::array<std::int16_t, 80> block;
        while (speech.size() < 60 * 16000)
        {
            const std::uint32_t result = _UC_Synthesize(block.data(), text);
            if (result == kUcDone)
                return speech;
            EXPECT_EQ(result, 0u);
            speech.insert(speech.end(), block.begin(), block.end());
        }
        ADD_FAILURE() << "endless: " << text;
        return {};
    }

    static inline std::unique_ptr<CVoiceFolder> s_voice;
    config::TestConfig m_config;
};

double LoudnessOf(const std::vector<std::int16_t>& samples)
{
    double sum = 0;
    for (const std::int16_t sample : samples)
        sum += static_cast<double>(sample) * sample;
    return samples.empty() ? 0 : std::sqrt(sum / static_cast<double>(samples.size()));
}

}

TEST_F(KoreanEngine, SpeaksEverySentence)
{
    const std::vector<std::int16_t> one = Speak("나무가 있다.");
    EXPECT_GT(LoudnessOf(one), 100);
    EXPECT_GT(one.size(), 16000u / 2);

    struct Case { const char* why; const char* text; };
    constexpr Case kCases[] = {
        {"an unreadable sentence in between", "나무가 있다. \u2603\u2603\u2603. 나무가 있다."},
        {"only signs", "나무가 있다. ... !!! 나무가 있다."},
        {"control tags only", "나무가 있다. <speed=\"100\"> 나무가 있다."},
        {"speakers that the voice hasn't", "나무가 있다. <voice=\"남성3\">나무가 있다.</voice>"},
        {"lines", "나무가 있다.\n\n나무가 있다.\n"},
    };
    for (const Case& c : kCases)
        EXPECT_GT(Speak(c.text).size(), 2 * one.size()) << c.why;
    for (const char* const silent : {"", " ", "\n", "\u2603", "<speed=\"150\">"})
        EXPECT_EQ(Speak(silent).size(), 0u) << silent;
}

// The last block of a sentence is filled up with zeros.
TEST_F(KoreanEngine, GivesOutWholeSentences)
{
    constexpr char kText[] = "나무가 있다";
    const std::vector<std::int16_t> blocks = Speak(kText);

    DUDUD_KOREAN_InitializeSilenceData();
    const std::unique_ptr<TTSThread> engine = InitTTSThread(nullptr, nullptr, 0, 0);
    ChangeTTSAttr(*engine, "<Speed=\"110\">");
    ASSERT_EQ(_TextToSpeech_step1(*engine, Ks(kText), true), 1);
    std::vector<std::int16_t> whole;
    ASSERT_EQ(_TextToSpeech_step2(*engine, whole), 1);
    ASSERT_NE(whole.size() % 80, 0u);
    EXPECT_EQ(blocks.size(), (whole.size() + 79) / 80 * 80);
    whole.resize(blocks.size());
    EXPECT_TRUE(blocks == whole);
}

TEST_F(KoreanEngine, SpeaksSentencesOfAnyLength)
{
    std::size_t blocks = 0;
    std::array<std::int16_t, 80> block;
    constexpr char kText[] = "나무가 <pause=\"60s\">있고 <pause=\"60s\">바람이 <pause=\"2000000000\">분다";
    while (blocks < 1'000'000 && _UC_Synthesize(block.data(), kText) == 0)
        ++blocks;
    EXPECT_NEAR(static_cast<double>(blocks) / 200, 180 / 1.1, 5) << "seconds";
}

TEST_F(KoreanEngine, SurvivesAnyText)
{
    constexpr const char* kPieces[] = {
        "나무", "가", "는", "있다", "학교에서", "했습니까", "3.14", "2시 30분", "http://a.b/c", "USB", "Hello, world", ".", "?", "!", ",", "\n", " ", " ",
        "\"", "(", ")", "“", "#ENDTEXT(0)#", "#BEGINTEXT(0, 0, 1)#", "<speed=\"1000000\">", "<pitch=\"-99\">", "<volume=\"100000\">",
        "<voice=\"남성9\">", "</voice>",
        "<pause=\"10\">", "<nb/>", "<ip/>", "<digit/>", "<", ">", "똠", "\u3000", "\xED\xA0", "\xFF", "ㅋㅋ", "ㄱ", "😀", "한자漢字"};
    std::minstd_rand random(17);
    for (int round = 0; round < 60; ++round)
    {
        std::string text;
        for (std::uint_fast32_t i = random() % 40; i > 0; --i)
            text += kPieces[random() % std::size(kPieces)];
        std::array<std::int16_t, 80> block;
        int blocks = 0;
        while (blocks < 100'000 && _UC_Synthesize(block.data(), text.c_str()) == 0)
            ++blocks;
        ASSERT_LT(blocks, 100'000) << text;
    }
}

TEST_F(KoreanEngine, TakesSpeedPitchAndTags)
{
    const std::size_t usual = Speak("나무가 있다").size();
    struct Case { const char* why; float speed; const char* text; double factor; };
    constexpr Case kCases[] = {
        {"twice as fast", 2.2f, "나무가 있다", 0.5},
        {"slower", 0.8f, "나무가 있다", 1.1 / 0.8},
        {"slower than it goes", 0.01f, "나무가 있다", 1.1 / 0.6},
        {"no number", std::numeric_limits<float>::quiet_NaN(), "나무가 있다", 1.1 / 0.6},
        {"a tag", 1.1f, "<speed=\"200\">나무가 있다", 0.55},
        {"a tag beyond all limits", 1.1f, "<speed=\"0\"><pitch=\"1\"><volume=\"9999999\">나무가 있다", 1.1 / 0.5},
    };
    for (const Case& c : kCases)
    {
        ARBITER_Get()->m_speed = c.speed;
        DUDUD_KOREAN_InitializeSilenceData();
        EXPECT_NEAR(static_cast<double>(Speak(c.text).size()) / static_cast<double>(usual), c.factor, 0.2) << c.why;
    }
    ARBITER_Get()->m_speed = 1.1f;
    ARBITER_Get()->m_pitch = 1e30f;
    EXPECT_GT(Speak("나무").size(), 0u);
}

TEST_F(KoreanEngine, EndsTagsWithTheirText)
{
    const auto speak = [this](const char* text) {
        DUDUD_KOREAN_InitializeSilenceData();
        return Speak(text);
    };
    const std::vector<std::int16_t> usual = speak("나무가 있다.");
    EXPECT_EQ(LoudnessOf(speak("<voice=\"남성3\"><volume=\"0\">나무가 있다. 나무가 있다.")), 0);
    EXPECT_TRUE(speak("나무가 있다.") == usual);
}

TEST_F(KoreanEngine, TagsReachOverSentences)
{
    const auto seconds = [this](const std::string& text) {
        DUDUD_KOREAN_InitializeSilenceData();
        return static_cast<double>(Speak(text.c_str()).size()) / 16000;
    };
    const std::string one = "바람이 불면 나무가 흔들린다.";
    const double usual = seconds(one), gap = seconds(one + " " + one) - 2 * usual, fast = seconds("<speed=\"200\">" + one);
    EXPECT_LT(fast, 0.7 * usual);
    EXPECT_NEAR(seconds("<speed=\"200\">" + one + " " + one), 2 * fast + gap, 0.2 * usual);
    EXPECT_NEAR(seconds("<speed=\"200\">" + one + "</speed> " + one), fast + usual + gap, 0.2 * usual);

    // The end of a tag goes back to the host's speed, and a wish of the host counts at once.
    ARBITER_Get()->m_speed = 2.2f;
    EXPECT_NEAR(seconds("<speed=\"60\">" + one + "</speed> " + one), usual * 1.1 / 0.6 + usual / 2 + gap, 0.4 * usual);
}

TEST_F(KoreanEngine, StartsAfreshAfterAStop)
{
    std::array<std::int16_t, 80> block;
    EXPECT_EQ(_UC_Synthesize(block.data(), "나무가 있다. 나무가 있다."), 0u);
    EXPECT_EQ(_UC_Synthesize(block.data(), "never read"), 0u);
    _UC_Stop();
    _UC_Stop();
    DUDUD_KOREAN_InitializeSilenceData();
    const std::size_t size = Speak("나무").size();
    DUDUD_KOREAN_InitializeSilenceData();
    EXPECT_EQ(Speak("나무").size(), size);

    EXPECT_EQ(_UC_Initialize(), kUcNotLoaded) << "a voice is loaded already";
    EXPECT_GT(Speak("나무").size(), 0u) << "and speaks on";
    EXPECT_EQ(_UC_Synthesize(block.data(), "나무가 있다. 나무가 있다."), 0u);
    _UC_Finalize();
    EXPECT_EQ(_UC_Synthesize(block.data(), "나무"), kUcTextRefused);
    EXPECT_EQ(_UC_Initialize(), 0u);
    EXPECT_GT(Speak("나무").size(), 0u);
}

TEST_F(KoreanEngine, SpeaksASentenceToItsEndBeforeItStops)
{
    constexpr char kText[] = "나무가 있다. 나무가 있다.";
    const std::size_t one = Speak("나무가 있다.").size();
    DUDUD_KOREAN_InitializeSilenceData();
    std::array<std::int16_t, 80> block;
    std::size_t size = 0;
    while (Synthesize(block.data(), kText, [&] { return size == 0; }) == 0)
        size += block.size();
    EXPECT_EQ(size, one);
}

TEST_F(KoreanEngine, NeedsItsFiles)
{
    _UC_Finalize();
    for (const char* const name : {"quib.FST", "bigram.idx", "pron_new.FST", "korprd.bin0", "VH.tbl0", "TTSDBAA.dat", "TTSDBJJ.dat"})
    {
        const std::filesystem::path file = std::filesystem::path(s_voice->Path()) / name, away = file.string() + ".away";
        std::filesystem::rename(file, away);
        EXPECT_EQ(_UC_Initialize(), kUcNotLoaded) << name;
        std::filesystem::rename(away, file);
    }
    EXPECT_EQ(_UC_Initialize(), 0u);
}

TEST_F(KoreanEngine, LoadsAgainAfterAFailedAllocation)
{
    _UC_Finalize();
    int failures = 0;
    for (int successes = 0; ; successes += successes / 4 + 1, ++failures)
    {
        g_allocationsLeft = successes;
        bool isLoaded = false;
        try
        {
            isLoaded = _UC_Initialize() == 0;
        }
        catch (const std::bad_alloc&)
        {
        }
        g_allocationsLeft = -1;
        if (isLoaded)
            break;
        ASSERT_EQ(_UC_Initialize(), 0u) << "after " << successes << " allocations";
        _UC_Finalize();
    }
    EXPECT_GT(failures, 10);
    EXPECT_GT(Speak("나무").size(), 0u);
}

TEST_F(KoreanEngine, SpeaksTheNextTextAfterAFailedAllocation)
{
    const std::vector<std::int16_t> expected = Speak("나무");
    std::array<std::int16_t, 80> block;
    std::uint32_t result = kUcNoMemory;
    int successes = 0;
    for (; result != kUcDone; successes += successes / 20 + 1)
    {
        DUDUD_KOREAN_InitializeSilenceData();
        g_allocationsLeft = successes;
        do
            result = _UC_Synthesize(block.data(), "나무가 있다. 나무가 있다.");
        while (result == 0);
        g_allocationsLeft = -1;
        if (result == kUcNoMemory)
        {
            ASSERT_EQ(Speak("나무"), expected) << "after " << successes << " allocations";
        }
    }
    EXPECT_GT(successes, 100);
}

TEST_F(KoreanEngine, AnswersItsWrapper)
{
    constexpr std::pair<float, int> kSpeeds[] = {{0.5f, 60}, {0.9f, 90}, {1.1f, 110}, {1.8f, 180}, {2.3f, 230}, {2.8f, 280}, {5.0f, 500}};
    for (const auto& [speed, percent] : kSpeeds)
        EXPECT_EQ(SpeedInPercent(speed), percent);
    EXPECT_EQ(PitchInPercent(-29), 99);
    EXPECT_EQ(PitchInPercent(315), 121);

    CBrevoTTSCE engine;
    EXPECT_EQ(engine.SetPitch(100), kBrevoNoEngine);
    EXPECT_EQ(engine._Play_step1("a"), 0);
    _UC_Finalize();
    ASSERT_EQ(engine.LoadEngine(s_voice->Path()), kBrevoOk);
    EXPECT_EQ(engine.LoadEngine(s_voice->Path()), kBrevoLoaded);
    EXPECT_EQ(engine.SetPitch(121), kBrevoOutOfRange);
    EXPECT_EQ(engine.SetVolume(501), kBrevoOutOfRange);
    EXPECT_EQ(engine.SetSpeed(500), kBrevoOk);
    EXPECT_EQ(engine.GetSpeed(), 500);
    EXPECT_EQ(engine._Play_step1("a"), 1);
    EXPECT_EQ(engine._Play_step1("a"), kBrevoPlaying);
    EXPECT_EQ(engine.Pause(), kBrevoOk);
    EXPECT_EQ(engine._Play_step1("a"), 0) << "the text that was paused is still open";
    engine._Play_step3();
    EXPECT_EQ(engine._Play_step1("a"), 1);
    engine.UnLoadEngine();
}

}
