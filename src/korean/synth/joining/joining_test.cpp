#include "datakit/hostile.h"
#include "datakit/korean/test_units.h"
#include "datakit/korean/unit_inventory.h"
#include "datakit/test_folder.h"
#include "korean/synth/joining/block_record.h"
#include "korean/synth/joining/concatenation.h"
#include "korean/synth/joining/pitch_scale.h"
#include "korean/synth/joining/time_scale.h"
#include "korean/synth/joining/wave_synthesis.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <fstream>

using namespace qlv;
using namespace qlv::korean;

namespace {

using Samples = std::vector<std::int16_t>;

Samples ChangeSpeed(Samples input, int factor)
{
    const auto count = static_cast<int>(input.size());
    input.resize(input.size() + 40);
    Samples output;
    TSModification(input.data(), count, factor, output);
    return output;
}

Samples MakeTone(std::size_t count, double hertz)
{
    Samples tone(count);
    for (std::size_t i = 0; i < count; ++i)
        tone[i] = static_cast<std::int16_t>(8000 * std::sin(2 * 3.14159265 * hertz * static_cast<double>(i) / 16000));
    return tone;
}

// How much the samples look like those `lag` before them: 1 for a steady voice of that period.
double LikenessAt(std::span<const std::int16_t> samples, std::size_t lag)
{
    double product = 0, before = 0, now = 0;
    for (std::size_t i = lag; i < samples.size(); ++i)
    {
        product += static_cast<double>(samples[i]) * samples[i - lag];
        before += static_cast<double>(samples[i - lag]) * samples[i - lag];
        now += static_cast<double>(samples[i]) * samples[i];
    }
    return product / std::sqrt(before * now + 1);
}

double PitchOf(std::span<const std::int16_t> samples)
{
    std::size_t lag = 40;
    double best = 0;
    for (std::size_t i = 40; i < 260; ++i)
        if (const double likeness = LikenessAt(samples, i); likeness > best + 0.02)
        {
            best = likeness;
            lag = i;
        }
    return 16000.0 / static_cast<double>(lag);
}

double LevelOf(std::span<const std::int16_t> samples)
{
    double energy = 0;
    for (const double sample : samples)
        energy += sample * sample;
    return std::sqrt(energy / static_cast<double>(samples.size()));
}

struct Block
{
    std::size_t bytes;
    int tag;
    bool operator==(const Block&) const = default;
};

// An engine record that keeps what it is given.
struct Listener
{
    Listener()
    {
        engine.outputBlockSize = 16000;
        engine.outputContext = this;
        engine.output = [](void* context, const BlockRecord& block) {
            Listener& listener = *static_cast<Listener*>(context);
            listener.blocks.push_back({block.byteCount, block.tag});
            listener.speech.insert(listener.speech.end(), block.samples, block.samples + block.byteCount / 2);
            return static_cast<int>(listener.blocks.size() == listener.mostBlocks);
        };
    }

    TTSThread engine;
    std::vector<Block> blocks;
    Samples speech;
    std::size_t mostBlocks = 0;
};

class KoreanUnits : public testing::Test
{
protected:
    void SetUp() override
    {
        start_dir = m_folder.Path().string() + "/";
        datakit::WriteTestUnits(start_dir);
        ASSERT_EQ(LoadWavSynDB(), 0);
    }
    void TearDown() override { UnLoadWavSynDB(); }

    datakit::TestFolder m_folder{{}};
};

}

TEST(SpeedChange, KeepsThePitchAndTheExpectedLength)
{
    EXPECT_EQ(HW_160()[40], 16383);
    EXPECT_EQ(HW_160()[120], 16384);
    EXPECT_EQ(HW_320()[125], 29048);
    EXPECT_EQ(HW_320()[285], 3719);

    // Silence looks alike everywhere, so the first place measured wins.
    struct Case
    {
        std::size_t count;
        int factor;
        std::size_t expected;
    };
    for (const auto& [count, factor, expected] : {Case{16000, 35, 14679}, {16000, 64, 8116}, {16000, 16, 31876}, {400, 40, 399}, {360, 40, 360}, {319, 64, 319}})
        EXPECT_EQ(ChangeSpeed(Samples(count), factor).size(), expected) << count << " at " << factor;
    for (const int factor : {16, 35, 64, 160})
    {
        const Samples tone = ChangeSpeed(MakeTone(16000, 200), factor);
        EXPECT_NEAR(PitchOf(tone), 200, 4) << factor;
        EXPECT_NEAR(LevelOf(tone), 8000 / std::sqrt(2), 100) << factor;
    }
}

TEST(PitchChange, SpreadsPeriodsEvenly)
{
    struct Case
    {
        int count;
        float scale;
        std::vector<std::int16_t> flags;
    };
    const Case cases[] = {
        {20, 0.74f, {0, 1, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0, 0, 1, 0}},
        {20, 1.55f, {-1, 0, -1, 0, -1, 0, -1, 0, -1, 0, -1, 0, -1, 0, 0, 0, 0, 0, 0, 0}},
        {3, 2.0f, {-2, 0, 0}},
        {3, 0.4f, {0, 3, 2}},
        {5, 1.0f, {0, 0, 0, 0, 0}},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Dur_Flag(c.count, 1 / c.scale), c.flags) << c.count << " at " << c.scale;
}

TEST(PitchChange, MovesThePitchAndKeepsTheLength)
{
    for (const float scale : {0.74f, 0.97f, 1.05f, 1.55f})
    {
        Samples tone = MakeTone(4000 + 700, 160);
        Samples output;
        Ch_PitDur(std::span(tone).first(4000), 100, scale, output);
        EXPECT_NEAR(static_cast<double>(output.size()), 4000, 120) << scale;
        EXPECT_NEAR(PitchOf(std::span(output).subspan(200, 3000)), 160 / scale, 8) << scale;
    }
}

TEST(UnitSounds, AUnitComesBackInItsPlace)
{
    const datakit::TestFolder folder({});
    const std::string path = (folder.Path() / "sounds").string();
    for (const char right : {'s', 'a'})
    {
        Samples recording(3000);
        recording[500] = recording[500 + 1100] = 20000;  // a click where the unit begins, one in the context
        const datakit::Bytes coded = datakit::CodeUnitSound(recording, 500, 1000, right);
        EXPECT_EQ(coded.size(), right == 's' ? 5 * 60 : 6 * 60);
        std::ofstream(path, std::ios::binary).write(reinterpret_cast<const char*>(coded.data()), static_cast<std::streamsize>(coded.size()));

        CUnitSounds sounds;
        ASSERT_TRUE(sounds.Open(path));
        InventoryUnit unit;
        unit.realPos = 0;
        unit.duration = 1000;
        unit.right = right;
        const UnitSound sound = sounds.Decode(unit);
        EXPECT_EQ(sound.length, 1000);
        EXPECT_EQ(sound.context, right == 's' ? 0 : 320);
        const auto loudest = [](const std::int16_t* first, const std::int16_t* last) { return std::max_element(first, last) - first; };
        EXPECT_EQ(loudest(sound.samples - 80, sound.samples + 900), 80);
        if (right == 'a')
        {
            EXPECT_EQ(loudest(sound.samples + 900, sound.samples + 1320), 200);
        }
        unit.realPos = 1'000'000;
        EXPECT_EQ(LevelOf({sounds.Decode(unit).samples, 1000}), 0);
    }
}

TEST(Joining, OverlapsWhereVoicesGoOn)
{
    // Silent units, so that the first place measured wins.
    InventoryUnit unit;
    unit.left = unit.phone = unit.right = 'a';
    unit.duration = 1600;
    unit.f0 = 1;
    CInventory inventory;
    ASSERT_TRUE(inventory.Load([&](const std::string& name) {
        return name == "TTSDBAA.dat" ? std::optional(datakit::WriteUnitFeatures({&unit, 1})) : std::nullopt;
    }));
    ConcatUnit spoken;
    spoken.phone = 'a';
    spoken.length = spoken.unitLength = 1600;
    spoken.unit = 0;
    ConcatUnitList list = {spoken, spoken};
    CUnitSounds sounds;
    Listener listener;
    ConcateWsolaPlayEqualSize(listener.engine, inventory, sounds, list);
    EXPECT_EQ(listener.blocks, (std::vector<Block>{{6552, 1}}));
    EXPECT_EQ(list[1].length, 1676);
}

TEST(Joining, DeliversEqualBlocks)
{
    struct Case
    {
        int samples;
        std::vector<Block> blocks;
    };
    for (const Case& c : {Case{8000, {{16000, 1}}}, {8001, {{16000, 0}, {2, 1}}}, {100, {{200, 1}}}, {17000, {{16000, 0}, {16000, 0}, {2000, 1}}}})
    {
        CInventory inventory;
        CUnitSounds sounds;
        Listener listener;
        ConcatUnit silence;
        silence.phone = '$';
        silence.length = c.samples;
        ConcatUnitList list = {silence};
        ConcateWsolaPlayEqualSize(listener.engine, inventory, sounds, list);
        EXPECT_EQ(listener.blocks, c.blocks) << c.samples;
    }
}

// A host that shows what is being spoken gets the text with each block, and the mark of a unit
// with the next one.
TEST(Joining, TellsWhichTextIsSpoken)
{
    struct Told
    {
        int tag, textStart, textEnd;
        bool operator==(const Told&) const = default;
    };
    std::vector<Told> told;
    TTSThread engine;
    engine.highlight = true;
    engine.outputContext = &told;
    engine.output = [](void* context, const BlockRecord& block) {
        static_cast<std::vector<Told>*>(context)->push_back({block.tag, block.highlight->textStart, block.highlight->textEnd});
        return 0;
    };
    ConcatUnitList list(4);
    for (int i = 0; i < 4; ++i)
    {
        ConcatUnit& unit = list[static_cast<std::size_t>(i)];
        unit.phone = i == 0 ? '$' : ';';
        unit.length = i == 1 || i == 2 ? 9000 : 100;
        unit.flag = i == 2;
        unit.textStart = 10 * i;
        unit.textEnd = 10 * i + 5;
    }
    CInventory inventory;
    CUnitSounds sounds;
    ConcateWsolaPlayEqualSize(engine, inventory, sounds, list);
    EXPECT_EQ(told, (std::vector<Told>{{4, 10, 25}, {0, 30, 35}, {1, 30, 35}}));
}

TEST_F(KoreanUnits, SpeakAPhoneString)
{
    Listener listener;
    _WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$aNnYOhaseyo;namu$"));
    const std::size_t expected = 16 * 1600;
    EXPECT_NEAR(static_cast<double>(listener.speech.size()), static_cast<double>(expected), 0.1 * expected);
    EXPECT_EQ(listener.blocks.back().tag, 1);

    listener.engine.outputBlockSize = 0;
    EXPECT_EQ(_WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$aNnYOhaseyo;namu$")), listener.speech);
}

TEST_F(KoreanUnits, SeamsAreNotHeard)
{
    // One vowel through seven units: each stretch looks like the period before.
    TTSThread engine;
    const Samples speech = _WaveSynthesis_step1(engine, datakit::MakeProsody("$aaaaaaa$"));
    for (std::size_t start = 800; start + 800 < speech.size(); start += 80)
        EXPECT_GT(LikenessAt(std::span(speech).subspan(start, 400), 80), 0.9) << start;
}

TEST_F(KoreanUnits, SpeedPitchAndVolumeAreHeard)
{
    const auto speak = [](float speed, float pitch, float volume) {
        auto records = datakit::MakeProsody("$amanamana$");
        for (PhonemeProsody& record : records)
        {
            record.speedRatio = speed;
            record.pitchRatio.fill(pitch);
            record.volumeRatio = volume;
        }
        TTSThread engine;
        return _WaveSynthesis_step1(engine, records);
    };
    const Samples plain = speak(1, 1, 1);
    EXPECT_NEAR(static_cast<double>(speak(2, 1, 1).size()), 0.5 * static_cast<double>(plain.size()), 1600);
    EXPECT_NEAR(static_cast<double>(speak(1, 0.8f, 1).size()), static_cast<double>(plain.size()), 1600);
    EXPECT_NEAR(LevelOf(speak(1, 1, 0.75f)), 0.5 * LevelOf(plain), 0.02 * LevelOf(plain));

    // Tags may ask for anything.
    for (const float ratio : {0.0f, -1.0f, 0.3f, 9.0f, 1e6f})
        EXPECT_FALSE(speak(ratio, ratio, ratio).empty()) << ratio;
}

TEST_F(KoreanUnits, LongPausesAndSentencesAreWhole)
{
    auto records = datakit::MakeProsody("$ana;ana$");
    records[4].duration = 20'000;
    for (PhonemeProsody& record : records)
        record.speedRatio = 0.6f;
    Listener listener;
    _WaveSynthesis_step1(listener.engine, records);
    EXPECT_GT(listener.speech.size(), 500'000u);

    std::string phones = "$";
    for (int i = 0; i < 1000; ++i)
        phones += "na";
    Listener endless;
    _WaveSynthesis_step1(endless.engine, datakit::MakeProsody(phones + "$"));
    EXPECT_NEAR(static_cast<double>(endless.speech.size()), 2000 * 1600.0, 100'000);
}

TEST_F(KoreanUnits, ASentenceCanBeStopped)
{
    Listener listener;
    listener.mostBlocks = 2;
    _WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$ananananananananananananananananananananananana$"));
    EXPECT_EQ(listener.blocks.size(), 2u);
    listener.engine.stop = true;
    _WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$ana$"));
    EXPECT_EQ(listener.blocks.size(), 2u);
}

TEST_F(KoreanUnits, DamagedSoundsNeverStopTheSpeech)
{
    const std::string path = start_dir + "TTSDBJJ.dat";
    std::ofstream(path, std::ios::binary) << std::string(5000, '\xa5');
    ASSERT_EQ(LoadWavSynDB(), 0);
    Listener listener;
    _WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$ganada;sakata$"));
    EXPECT_GT(listener.speech.size(), 10'000u);

    std::remove(path.c_str());
    EXPECT_EQ(LoadWavSynDB(), 1);
    EXPECT_TRUE(_WaveSynthesis_step1(listener.engine, datakit::MakeProsody("$ana$")).empty());
}

TEST(Joining, SpeaksWithDamagedUnitsIfAtAll)
{
    std::vector<InventoryUnit> units;
    for (const char phone : {'n', 'a', 's'})
        for (const char side : {'a', ';'})
        {
            InventoryUnit& unit = units.emplace_back();
            unit.farLeft = unit.left = unit.right = unit.farRight = side;
            unit.phone = phone;
            unit.duration = 900;
            unit.f0 = 50;
        }
    datakit::SortUnits(units);
    auto records = datakit::MakeProsody("$nasa$");
    for (PhonemeProsody& record : records)
        record.pitchRatio.fill(0.9f);
    datakit::AttackLoader(datakit::WriteUnitFeatures(units), [&](std::span<const std::byte> file) {
        CInventory inventory;
        if (!inventory.Load([&](const std::string& name) {
                return name == "TTSDBAA.dat" ? std::optional(datakit::Bytes(file.begin(), file.end())) : std::nullopt;
            }))
            return;
        CUnitSounds sounds;
        TTSThread engine;
        DoWaveSynthesis_step1(engine, inventory, sounds, records);
    });
}
