// From chosen units to the samples and events that a host receives.
#include "datakit/hostile.h"
#include "datakit/test_folder.h"
#include "unitsel/modules/modules.h"
#include "unitsel/modules/psola/overlap_add.h"
#include "unitsel/modules/psola/sound_record.h"
#include "unitsel/service/audio/audio_destination.h"
#include "unitsel/service/request_port.h"
#include "unitsel/service/test_modules.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"
#include "unitsel/service/voice_registry.h"
#include "unitsel/service/xml/test_xml.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numeric>

using namespace qlv;
using namespace qlv::unitsel;
using namespace qlv::unitsel::PSOLA;

namespace {

constexpr std::uint32_t kRecordingRate = 16000;
constexpr std::uint32_t kRecordingPeriod = 125;  // samples between marks

// One second of sound at the recording rate. The two amplitudes add up to 11000, so no sample
// overflows 16 bits.
std::vector<std::int16_t> Recording()
{
    std::vector<std::int16_t> samples(16000);
    for (std::size_t i = 0; i < samples.size(); ++i)
        samples[i] = static_cast<std::int16_t>(8000 * std::sin(static_cast<double>(i) * 0.05) + 3000 * std::sin(static_cast<double>(i) * 0.31));
    return samples;
}

// Marks lie a period apart from one period before the start up to the end itself: a start of 2000
// gives 1875, 2000 and so on to 6000, 34 in all. The start must be at least one period, as the
// subtraction is unsigned. Marks before the middle are voiced if the left phone isn't 0, the
// others if the right one isn't.
datakit::Unit Cut(std::uint16_t left, std::uint16_t right, std::uint32_t start, std::uint32_t number)
{
    datakit::Unit unit{.left = left, .right = right, .start = start, .middle = start + 2000, .end = start + 4000, .number = number};
    for (std::uint32_t mark = start - kRecordingPeriod; mark <= unit.end; mark += kRecordingPeriod)
    {
        unit.marks.push_back(mark);
        unit.voiced.push_back((mark < unit.middle ? left : right) != 0);
    }
    return unit;
}

// Phones "_" 0 and "a" 1; units _-a 0 and a-_ 1, which follow each other in one recording.
datakit::UnitVoice MakeTwoUnits()
{
    // The store takes a copy of these 32000 bytes, a length that SurvivesDamagedVoices counts on.
    // The units cover samples 2000 to 6000 and 6000 to 10000.
    const std::vector<std::int16_t> samples = Recording();
    const auto bytes = std::as_bytes(std::span(samples));
    return {.name = "v",
            .phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVoiced | datakit::kPhoneVowel}},
            .units = {Cut(0, 1, 2000, 1), Cut(1, 0, 6000, 2)},
            .stores = {{{bytes.begin(), bytes.end()}}},
            .clips = {{"beep", datakit::Bytes(2 * 3000, std::byte{1})}}};
}

struct Speech : testing::Test
{
    Speech() { port.setStringParameter("Voice-Name", "v"); port.reOpenAudio(&target); }
    // This body runs before the members are destroyed, so the voices are unloaded while `root`
    // still exists.
    ~Speech() override { unloadAllDiphoneDB(); }

    void Speak(const std::string& xml)
    {
        const auto sentence = Parse(xml.c_str());
        port.addJob(const_cast<char*>(""), 0);  // which nobody steps through: the port takes audio
        psola.handle(sentence.get(), &port);
    }

    std::vector<std::int16_t> heard;
    std::string events;
    // The first callback accepts all bytes that it is offered. The second writes an event as
    // id@value, followed by =data if there is some, so that one string shows order, times and
    // contents. The data of a viseme is a struct, that of other events a string.
    CustomAudioTarget target{this, {
        [](void* user, const void* data, std::uint32_t bytes, const AudioFormat*) {
            auto& self = *static_cast<Speech*>(user);
            const auto* const samples = static_cast<const std::int16_t*>(data);
            self.heard.insert(self.heard.end(), samples, samples + bytes / 2);
            return bytes;
        },
        [](void* user, std::uint32_t id, void* data, long value) {
            std::string& told = static_cast<Speech*>(user)->events;
            told += std::to_string(id) + '@' + std::to_string(value);
            if (id == EVENT_viseme)
                told += '=' + std::to_string(static_cast<VisemeEvent*>(data)->id) + static_cast<VisemeEvent*>(data)->phoneme;
            else if (data)
                told += std::string("=") + static_cast<const char*>(data);
            told += ' ';
        },
        [](void*) { return 1; }}};
    TestRoot root{Files{{"data/voices/v.vbk", TestVoice(MakeTwoUnits())}}};
    TPort port{AUDIO_custom, kRecordingRate};
    TPSOLA psola;
};

constexpr const char* kBoth = "<diphone unitid='0'/><diphone unitid='1'/>";

// A unit of eight marks with its middle at mark 4, and periods of that length around it.
InstanceSynthesisData MakeUnit(std::vector<std::uint16_t> marks, float period, std::uint16_t middle = 4)
{
    // Mark 0 lies one period before the start and mark 1 at time 0, so with periods of 10 ms the
    // usual middle, mark 4, is at 30 ms.
    InstanceSynthesisData unit;
    for (int i = 0; i < 20; ++i)
        unit.pitchMarks.push_back(static_cast<float>(i - 1) * period);
    unit.voicedFlags.assign(unit.pitchMarks.size(), 1);
    unit.midIndex = middle;
    // Needs the size of `marks` before the next line moves it away.
    unit.periods.assign(marks.size(), period);
    unit.selectedMarks = std::move(marks);
    unit.lastPeriod = period;
    unit.target.leftInfo.voiced = unit.target.rightInfo.voiced = true;
    return unit;
}

}

TEST_F(Speech, GivesBackTheRecording)
{
    // As the first sentence it gets no silence ahead: the sound starts at sample 3875, one period
    // before the middle of the first unit, and runs to 10000, which makes 6125 samples. The last
    // unit has 125 ms behind its middle. They count towards the 400 ms, and the other 275 ms are
    // 4400 zeros.
    Speak(std::string("<s sent_end_silence='400'>") + kBoth + "</s>");
    const std::vector<std::int16_t> recording = Recording();
    ASSERT_EQ(heard.size(), 6125u + 4400);
    for (std::size_t i = kRecordingPeriod; i < 6000; ++i)
        ASSERT_NEAR(heard[i], recording[3875 + i], 1) << i;
    EXPECT_EQ(std::count(heard.begin() + 6125, heard.end(), 0), 4400);
    // All 10525 samples last 657.8 ms, cut to 657.
    EXPECT_EQ(events, "1@657 ");
}

TEST_F(Speech, TakesRecordedSilenceOffPauses)
{
    const auto silenceAtEnd = [this] {
        return std::find_if(heard.rbegin(), heard.rend(), [](std::int16_t s) { return s != 0; }) - heard.rbegin();
    };
    // The unit keeps up to half of the break's 200 ms: 85.9 ms in whole periods.
    Speak("<s sent_end_silence='0'><diphone unitid='1'/><break time='200ms'/></s>");
    EXPECT_NEAR(silenceAtEnd(), (200 - 85) * 16, 2);

    heard.clear();
    Speak("<s sent_end_silence='0'><diphone unitid='1' trim_right='1'/><break time='200ms'/></s>");
    EXPECT_NEAR(silenceAtEnd(), 200 * 16, 2) << "none is recorded in what is left of the unit";

    heard.clear();
    // Clearing `heard` doesn't reset the time that the destination has counted, so this is not a
    // first sentence and gets its silence. The 125 ms before the middle of the unit are taken off
    // the 300, which leaves 2800 samples.
    Speak("<s sent_start_silence='300' sent_end_silence='0'><diphone unitid='0'/></s>");
    const auto start = std::ranges::find_if(heard, [](std::int16_t s) { return s != 0; }) - heard.begin();
    EXPECT_NEAR(start, (300 - 125) * 16, 2) << "the second sentence begins with a silence";
}

TEST_F(Speech, TellsWhatIsHeard)
{
    Speak("<s name='last' visemes='1' sent_end_silence='0'><div text='word'><mark name='m' sb='s'/><diphone unitid='0'/>"
          "<diphone unitid='1'/></div><break strength='strong'/><mark name='end'/></s>");
    // The left half of the first unit lasts 12 periods of 7.8125 ms, so the mark and the word,
    // which belong to its middle, come at 93. A viseme is told with the start of its unit. The
    // second unit starts at 210 because only 27 of the 28 periods before it have been written by
    // then.
    EXPECT_EQ(events, "4@93=m 1@93 5@1=s 3@0=2a 2@93=word 3@210=0_ 4@659=end 1@659 5@1=last ");

    events.clear(), heard.clear();
    // The first sound exists, so nothing inside its element is spoken or told. The second doesn't,
    // so its content is used instead. Time goes on from the sentence before: about 659 ms and the
    // 187.5 ms of the clip.
    Speak("<s sent_end_silence='0' SentenceBoundary='0'><audio src='beep'><mark name='unheard'/><diphone unitid='0'/></audio>"
          "<audio src='nothing'><mark name='inside'/></audio></s>");
    EXPECT_EQ(heard, std::vector<std::int16_t>(3000, 0x0101));
    EXPECT_EQ(events, "4@847=inside ");

    // A sound is played once, however many sentences it replaces.
    TestModules modules;
    // The request has a port of its own, but the module speaks through the fixture's, so that the
    // samples arrive in `heard`.
    modules.Add("PSOLA", [this](INode& sentence, IPort&) { psola.handle(&sentence, &port); });
    TPort request("PSOLA\naudio=custom");
    heard.clear();
    request.addJob(std::string("<speak sent_end_silence='0'><audio src='beep'><s><diphone unitid='0'/></s><s><diphone unitid='1'/></s>"
                               "<s><diphone unitid='0'/></s></audio></speak>").data(), kJobXml | kJobWaits);
    EXPECT_EQ(heard, std::vector<std::int16_t>(3000, 0x0101));
}

TEST_F(Speech, FollowsPaceAndVolume)
{
    const auto speak = [this](const std::string& attributes) {
        heard.clear();
        port.reOpenAudio(&target);
        Speak("<s sent_end_silence='0' " + attributes + ">" + kBoth + "</s>");
        // The recording has 4000 samples between the middles of both units, and a period is kept
        // on either side.
        return static_cast<double>(heard.size()) / 4250;  // as recorded
    };
    EXPECT_NEAR(speak("rate='200'"), 0.5, 0.1);
    EXPECT_NEAR(speak("rate='50'"), 2, 0.1);
    EXPECT_NEAR(speak("pitch='100'"), 1, 0.05);
    EXPECT_LT(speak("rate='100000'"), 0.2);
    EXPECT_LT(speak("rate='-5' duration_modifier='32767' pitch='32767'"), 60) << "no endless sounds";
    speak("volume='1000'");
    // Ten times the peaks of nearly 11000 is far beyond 16 bits.
    EXPECT_EQ(std::ranges::max(heard), 32767) << "loud, but not wrapped around";
    EXPECT_EQ(std::ranges::min(heard), -32768);
}

TEST_F(Speech, HasTheBackgroundThatTheHostNames)
{
    const datakit::TestFolder elsewhere({{"hum", std::string(4096, 7)}});
    const std::string hum = elsewhere.Path() / "hum";
    const auto isHeard = [this](const std::string& attributes) {
        heard.clear();
        port.reOpenAudio(&target);
        Speak("<s " + attributes + "><break time='100ms'/></s>");
        return heard.at(heard.size() / 2) != 0;
    };
    EXPECT_FALSE(isHeard("background='" + hum + "'")) << "a request names no files elsewhere";
    // The path that was refused as an attribute is accepted as the port's own parameter. An
    // attribute goes before that parameter, so the next but one line asks for another name and
    // gets no sound.
    port.setStringParameter("background", hum.c_str());
    EXPECT_TRUE(isHeard(""));
    EXPECT_FALSE(isHeard("background='" + hum + "x'"));

    const std::filesystem::path former = std::filesystem::current_path();
    std::filesystem::current_path(elsewhere.Path());
    port.setStringParameter("background", "hum");
    EXPECT_TRUE(isHeard("")) << "from the host's folder";
    // The current folder belongs to the whole process, so it is put back for the tests that
    // follow.
    std::filesystem::current_path(former);
}

TEST_F(Speech, SurvivesOddRequests)
{
    // Whatever a sentence asks for, its sound has to end within 70 seconds. One of the breaks,
    // 4294969 s, is 4294969000 ms, just more than 32 bits hold.
    for (const char* xml : {"<s/>", "<s><break time='-5ms'/><break time='4294969s'/></s>", "<s><diphone/><diphone unitid='9'/></s>",
                            "<s trim='1'><diphone unitid='1' trim_left='1' trim_right='1'/></s>", "<s><audio/><audio src='/dev/zero'/></s>",
                            "<s><ph duration='1e9' contour='(0%,0)(5,-3) (50%,1e30) x'/><diphone unitid='0'/><ph contour='((((' duration='nan'/></s>"})
    {
        heard.clear();
        Speak(xml);
        EXPECT_LT(heard.size(), 70 * kRecordingRate) << xml;
    }
}

// Damage to unpacked marks and times reaches the synthesizer.
TEST_F(Speech, SurvivesDamagedVoices)
{
    datakit::UnitVoice source = MakeTwoUnits();
    source.hasFullRecords = true;
    const std::string good = TestVoice(source);
    // The fixed seed repeats the same damage in each run, so a failure can be reproduced.
    std::uint32_t seed = 1;
    for (int round = 0; round < 100; ++round)
    {
        std::string bad = good;
        for (int i = 0; i < 8; ++i)
        {
            seed = seed * 1664525 + 1013904223;
            // Not in the sound itself.
            const std::size_t at = 4 + (seed >> 8) % (bad.size() - 32004);
            // Positions up to 300 are used as they are, later ones skip 32000 bytes, as many as
            // the samples take. The highest position, size - 32001, so becomes the last byte. The
            // first 4 bytes are never hit.
            bad[at < 232 ? at : at + (at > 300 ? 32000 : 0)] = static_cast<char>(seed >> 3);
        }
        unloadAllDiphoneDB();
        const TestRoot damaged(Files{{"data/voices/v.vbk", bad}});
        heard.clear();
        Speak(std::string("<s>") + kBoth + "</s>");
        EXPECT_LT(heard.size(), 100 * kRecordingRate);
    }
}

TEST(Units, ChangeTheirPitchAndDuration)
{
    struct Case
    {
        const char* why;
        std::vector<std::uint16_t> marks;
        int pitch, duration;
        std::vector<std::uint16_t> result;
    };
    // The middle is at mark 4, so lower marks form the left half. At the higher pitch four periods
    // become eight, because it takes more of the shorter ones to fill the same time.
    const Case cases[] = {
        {"nothing asked", {1, 2, 3, 4, 5}, 0, 0, {1, 2, 3, 4, 5}},
        {"copies from the edge to the middle", {4, 5, 6}, 0, 50, {4, 5, 5, 6, 6}},
        {"both halves", {2, 3, 4, 5}, 0, 100, {2, 2, 3, 3, 4, 4, 5, 5}},
        {"shorter from the edge", {0, 1, 2, 3}, 0, -50, {1, 2, 3}},
        {"one period is left", {4, 5, 6}, 0, -100, {4}},
        {"higher, but as long", {4, 5, 6, 7}, 90, 0, {4, 5, 5, 6, 6, 7, 7, 7}},
        {"a single one isn't repeated", {5}, 0, 100, {5}},
    };
    for (const Case& c : cases)
    {
        Records records = {MakeUnit(c.marks, 0.01f)};
        records[0].pitchModifier = static_cast<std::int16_t>(c.pitch);
        records[0].durationModifier = static_cast<std::int16_t>(c.duration);
        scalePitch(records);
        scaleDuration(records);
        EXPECT_EQ(records[0].selectedMarks, c.result) << c.why;
        for (const float period : records[0].periods)
            EXPECT_FLOAT_EQ(period, 0.01f / records[0].PitchFactor()) << c.why;
    }
}

TEST(Units, LastAsLongAtEveryPitch)
{
    const auto length = [](bool isVoiced, int pitch, int duration) {
        // Five periods on each side of the middle, 100 ms a unit and 4 seconds together.
        Records records(40, MakeUnit({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 0.01f, 6));
        for (InstanceSynthesisData& unit : records)
        {
            unit.voicedFlags.assign(unit.voicedFlags.size(), isVoiced);
            unit.target.leftInfo.voiced = unit.target.rightInfo.voiced = isVoiced;
            unit.pitchModifier = static_cast<std::int16_t>(pitch);
            unit.durationModifier = static_cast<std::int16_t>(duration);
        }
        scalePitch(records);
        scaleDuration(records);
        float sum = 0;
        for (const InstanceSynthesisData& unit : records)
            sum = std::accumulate(unit.periods.begin(), unit.periods.end(), sum);
        return sum / (40 * 0.1);
    };
    for (const int pitch : {-50, 0, 66})
        for (const int duration : {-40, 0, 100})
        {
            EXPECT_NEAR(length(true, pitch, duration), 1 + duration / 100.0, 0.03) << pitch;
            // Unvoiced units are shortened on request but not lengthened, so a wish for more
            // leaves them at 1.
            EXPECT_NEAR(length(false, pitch, duration), duration > 0 ? 1 : 1 + duration / 100.0, 0.03) << pitch;
        }
}

// A unit changes by whole periods, which may miss the wish by far. All of them together don't.
TEST(Units, LastAsLongAsAskedTogether)
{
    for (const int change : {-60, -25, -7, 10, 33, 120})
    {
        // With 10% more a unit of 6 periods would need 6.6, but can only have 6 or 7. Over 40
        // units the sum still has to come near 264, with less than 5 periods to spare.
        Records records(40, MakeUnit({1, 2, 3, 4, 5, 6}, 0.01f));
        std::size_t periods = 0;
        for (InstanceSynthesisData& unit : records)
            unit.durationModifier = static_cast<std::int16_t>(change);
        scaleDuration(records);
        for (const InstanceSynthesisData& unit : records)
            periods += unit.periods.size();
        EXPECT_NEAR(static_cast<double>(periods) / (6 * 40), 1 + change / 100.0, 0.02) << change;
    }
}

TEST(Units, MeetAtTheSamePitch)
{
    Records records = {MakeUnit({1, 2, 3, 4}, 0.01f), MakeUnit({1, 2, 3, 4}, 0.008f)};
    smoothPitch(records, 1, 0.6f, kRecordingRate);
    // In milliseconds. Periods of 10 and 8 meet at their mean, 9. The second unit starts 1 too
    // long, and this excess shrinks by 0.6 each period: 1, 0.6, 0.36, 0.216. The first approaches
    // the meeting point the same way, with 0.216, 0.36 and 0.6 taken off, while its first period
    // keeps its 10.
    const float expected[2][4] = {{10, 9.784f, 9.64f, 9.4f}, {9, 8.6f, 8.36f, 8.216f}};
    for (int unit = 0; unit < 2; ++unit)
        for (std::size_t k = 0; k < 4; ++k)
            EXPECT_NEAR(records[static_cast<std::size_t>(unit)].periods[k] * 1000, expected[unit][k], 1e-3) << unit << k;

    // A long silence before a high voice.
    records = {MakeUnit({1, 2}, 0.005f), MakeUnit({1, 2}, 0.004f)};
    // Half of the jump from 20 ms to 4 ms is 8 ms, more than a whole period of 5 ms. Periods must
    // not fall below 2 ms even so.
    records[0].lastPeriod = 0.020f;
    smoothPitch(records, 1, 0.6f, kRecordingRate);
    for (const InstanceSynthesisData& unit : records)
        for (const float period : unit.periods)
            EXPECT_GE(period, 0.002f);
}

TEST(Units, FollowContours)
{
    // With the middle at mark 1 all ten periods belong to the right phone, which has the contour.
    // Gives hertz, or 0 if there are too few periods.
    const auto pitch = [](const char* xml, std::size_t period) {
        const auto phone = Parse(xml);
        Records records = {MakeUnit({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 0.01f, 1)};
        records[0].rightPh = phone.get();
        applyContour(records);
        return period < records[0].periods.size() ? 1 / records[0].periods[period] : 0;
    };
    // A single point sets the pitch before it too: period 3 of 10 comes ahead of the 50%.
    EXPECT_NEAR(pitch("<ph contour='(50%,120)'/>", 3), 120, 0.01);
    EXPECT_NEAR(pitch("<ph duration='0.2' contour='(0%,100) (100%,200)'/>", 0), 100, 0.01);
    EXPECT_NEAR(pitch("<ph duration='0.2' contour='(0%,100) (100%,200)'/>", 10), 146, 5);
    EXPECT_NEAR(pitch("<ph contour='(0%,90) (50%,'/>", 0), 90, 0.01) << "a point without frequency";
    EXPECT_NEAR(pitch("<ph contour='(0%,0)'/>", 0), 100, 0.01) << "no such pitch";

    // Phones of a minute each don't fill the memory.
    const auto phone = Parse("<ph duration='60' contour='(0,1000)'/>");
    // Followed to the letter, 200 phones of 60 seconds at 1000 Hz would take 12 million periods.
    Records records(200, MakeUnit({1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, 0.01f, 1));
    std::size_t periods = 0;
    for (InstanceSynthesisData& unit : records)
        unit.rightPh = phone.get();
    applyContour(records);
    for (const InstanceSynthesisData& unit : records)
        periods += unit.periods.size();
    EXPECT_LT(periods, 700'000u);
}

TEST(Units, CanBeLevelled)
{
    const float levels[20] = {0, 0, 20, 0, 0};
    Records records = {MakeUnit({1, 2, 3}, 0.01f)};
    smoothIntensity(records, 0);
    EXPECT_TRUE(records[0].gains.empty()) << "nobody knows how loud it is";
    // There is a level for each of the 20 pitch marks, but a gain for each selected one: gains[1]
    // belongs to mark 2, whose level is 20.
    records[0].intensity = levels;
    smoothIntensity(records, 0);
    ASSERT_EQ(records[0].gains.size(), 3u);
    EXPECT_NEAR(records[0].gains[1], 0.1f, 1e-6);
}
