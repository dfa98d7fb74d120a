#include "datakit/hostile.h"
#include "datakit/ogg_opus.h"
#include "datakit/unit_voice.h"
#include "unitsel/modules/inventory/packed_voice.h"
#include "unitsel/service/test_root.h"
#include "unitsel/service/test_voice.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <numeric>

#include <sys/mman.h>
#include <unistd.h>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

// Samples that tell where they stand.
std::vector<std::int16_t> Ramp(std::size_t count)
{
    std::vector<std::int16_t> samples(count);
    std::iota(samples.begin(), samples.end(), std::int16_t{0});
    return samples;
}

// Phones "_" 0, "a" 1, "t" 2 of US English and "a" 3, "t" 4 of German. Two recordings of a-t,
// one of t-a.
datakit::UnitVoice MakeVoice()
{
    const std::vector<std::int16_t> ramp = Ramp(20000);
    const auto sound = std::as_bytes(std::span(ramp));
    datakit::UnitVoice voice{
        .name = "v",
        .id = 77,
        .phones = {{"_", datakit::kPhoneSilence}, {"a", datakit::kPhoneVoiced | datakit::kPhoneVowel}, {"t", datakit::kPhonePlosive},
                   {"a", 3, 9}, {"t", 4, 9}},
        .stores = {{{sound.begin(), sound.end()}}},
        .files = {{"domains", ToBytes("neutral 0 news 3 other 3 far 70000 bad x")}, {"attributes", ToBytes("lang en-us rate 100 odd")},
                  {"bnames", ToBytes("one two")},
                  {"phonedist", ToBytes("en-us custom 3 a t sil " "0 1 2 3 0 5 6 7 0 " "0 0 0 0 0 0 0 0 0 " "0 9 8 7 0 4 3 2 0")}},
        .clips = {{"ha", ToBytes("abcd")}, {"haha", ToBytes("efgh")}, {"ha", ToBytes("ijkl")}},
    };
    datakit::Unit unit = {.left = 1, .right = 2, .start = 1000, .middle = 1200, .end = 1400, .marks = {875, 1000, 1100, 1210, 1400},
                          .voiced = {true, true, true, false, false}, .number = 5, .f0Start = 100, .f0Middle = 120, .f0End = 0,
                          .leftDuration = 12, .rightDuration = 13, .beforeLeft = 0, .leftContext = 2, .rightContext = 1, .afterRight = 0,
                          .cost = 0.5f, .domain = 3, .sentence = 2, .part = 7};
    unit.prosody[0] = 1;
    unit.leftSpectrum[11] = 1.5f;
    voice.units = {unit};
    unit.start = 2000, unit.middle = 2100, unit.end = 2300, unit.marks.clear(), unit.voiced.clear(), unit.number = 9, unit.sentence = 1;
    voice.units.push_back(unit);
    unit.left = 2, unit.right = 1, unit.number = 11;
    voice.units.push_back(unit);
    return voice;
}

TTargetData Target(std::uint16_t left, std::uint16_t right)
{
    TTargetData target;
    target.leftPhone = left;
    target.rightPhone = right;
    return target;
}

}

// Both layouts, in clear and scrambled by keys of any length.
TEST(UnitVoice, ReadsBackWhatWasWritten)
{
    for (const bool full : {false, true})
        for (const std::string key : {"", "k", "abcde", "12345678", "12345678901234567890"})
        {
            SCOPED_TRACE((full ? "full " : "packed ") + key);
            datakit::UnitVoice source = MakeVoice();
            source.hasFullRecords = full;
            source.key = key;
            const TestRoot root({{"data/voices/v.vbk", TestVoice(source)}});
            TPackBinDiphoneDB voice("v");
            ASSERT_STREQ(voice.getName(), "v");
            EXPECT_EQ(voice.getId(), 77u);
            EXPECT_EQ(voice.getNumberOfPhones(), 5);

            const std::uint16_t diphone = voice.getDiphone(1, 2);
            ASSERT_EQ(voice.getNumberOfInstances(diphone), 2u);
            EXPECT_EQ(voice.getDiphoneInstance(diphone, 2), nullptr);
            void* const unit = voice.getDiphoneInstance(diphone, 0);
            TInstanceData data;
            ASSERT_TRUE(voice.getInstance(unit, data));
            EXPECT_EQ(data.id, 0u);
            EXPECT_EQ(data.id2, 5u);
            EXPECT_EQ(std::tuple(data.leftLeftContext, data.leftContext, data.rightContext, data.rightRightContext), std::tuple(0, 2, 1, 0));
            EXPECT_EQ(std::tuple(data.leftDuration, data.rightDuration), std::tuple(12, 13));
            EXPECT_FLOAT_EQ(data.duration, 0.025f);
            EXPECT_FLOAT_EQ(data.logF0Mid, std::log(120.0f));
            EXPECT_EQ(data.logF0End, -INFINITY);
            EXPECT_EQ(data.prosodic[TProsodicInfo::kWordBreak], 1u);
            EXPECT_EQ(data.externalCost, 0.5f);
            IInstanceDelegator& fields = *voice.getInstanceDelegator();
            EXPECT_EQ(fields.getMidIndex(unit), 3);
            EXPECT_EQ(fields.getDomainId(unit), 3);
            EXPECT_DOUBLE_EQ(fields.getMidTime(unit), 0.075);
            EXPECT_EQ(fields.getLeftSpectrum(unit) ? fields.getLeftSpectrum(unit)[11] : 0, full ? 1.5f : 0);
            EXPECT_EQ(voice.getInstDiphone(voice.getDiphoneInstance(2)), voice.getDiphone(2, 1));
            EXPECT_EQ(voice.getDiphoneInstance(3), nullptr);
            char text[IInstanceDelegator::kDebugInfoSize] = "";
            fields.debugInfo(unit, text);
            EXPECT_STREQ(text, full ? "db/two/7" : "");

            float marks[6];
            char voiced[6];
            ASSERT_EQ(voice.getInstPitchMarks(unit, marks, 6, voiced), 5u);
            for (const auto& [i, sample] : {std::pair{0, -125}, {1, 0}, {2, 100}, {3, 210}, {4, 400}})
                EXPECT_FLOAT_EQ(marks[i], static_cast<float>(sample) / 16000);
            EXPECT_EQ(std::string(voiced, 5), std::string("\1\1\1\0\0", 5));

            // From the mark before the start to 1/44.1 s behind the end.
            std::vector<std::int16_t> samples(5000);
            double margin = 0;
            ASSERT_EQ(voice.fillAudioData(unit, 0, &margin, samples.data(), 5000, nullptr), 525u + 362);
            EXPECT_EQ(samples[0], 875);
            EXPECT_DOUBLE_EQ(margin, 125.0 / 16000);
            ASSERT_EQ(voice.fillAudioData(voice.getDiphoneInstance(1), 0.01, &margin, samples.data(), 100, nullptr), 100u);
            EXPECT_EQ(samples[0], 2000 - 363) << "without marks";

            for (const auto& [name, variant, sound] : {std::tuple{"HA", 0, "abcd"}, {"ha", 1, "ijkl"}, {"ha", 9, "ijkl"}, {"haha", 0, "efgh"}, {"h", 0, ""}, {"hahaha", 0, ""}})
            {
                void* const clip = voice.getSmiley(name, static_cast<std::uint32_t>(variant));
                const std::uint32_t count = voice.readSmileyData(samples.data(), 100, clip);
                EXPECT_EQ(std::string(reinterpret_cast<char*>(samples.data()), 2 * count), sound) << name << variant;
                voice.releaseSmiley(clip);
            }

            EXPECT_STREQ(voice.getAttributeName(1), "rate");
            EXPECT_EQ(voice.getAttributeName(2), nullptr);
            EXPECT_STREQ(voice.getAttribute("lang"), "en-us");
            EXPECT_EQ(voice.getAttribute("odd"), nullptr);
            EXPECT_EQ(voice.getDomainId("news"), 3);
            EXPECT_EQ(voice.getDomainId("far"), 70000 - 65536);
            EXPECT_EQ(voice.getDomainId("bad"), 0xFFFF);
            EXPECT_STREQ(voice.getDomainName(3), "news");
            unsigned long size = 0;
            std::uint8_t* const file = voice.getFileData("models\\bnames", &size);
            EXPECT_EQ(std::string(reinterpret_cast<char*>(file), size), "one two");
            voice.releaseFileData(file);
            EXPECT_EQ(voice.getFileData("none", &size), nullptr);
        }
}

TEST(UnitVoice, KeepsLongRecordingsPacked)
{
    std::vector<std::int16_t> tone(48000);
    for (std::size_t i = 0; i < tone.size(); ++i)
        tone[i] = static_cast<std::int16_t>(8000 * std::sin(static_cast<double>(i) / 20));
    datakit::UnitVoice source = MakeVoice();
    source.sampleRate = 48000;
    source.key = "12345";
    source.stores[0].bytes = datakit::WriteOggOpus(tone, 48000, 64000);
    EXPECT_LT(source.stores[0].bytes.size(), 20000u);
    const TestRoot root({{"data/voices/v.vbk", TestVoice(source)}});
    TPackBinDiphoneDB voice("v");
    std::vector<std::int16_t> samples(2000);
    double margin = 0;
    for (int i = 0; i < 2; ++i)  // it can be read again
    {
        ASSERT_NEAR(voice.fillAudioData(voice.getDiphoneInstance(0), 0, &margin, samples.data(), 2000, nullptr), 525 + 1088, 1);
        const auto first = static_cast<std::size_t>(1000 - std::lround(margin * 48000));
        for (std::size_t at = 0; at < 1600; ++at)
            ASSERT_NEAR(samples[at], tone[first + at], 800) << at;
    }
    EXPECT_EQ(getAudioReader(root.Path("data/voices/v.vbk").c_str()), nullptr);
}

TEST(UnitVoice, ReadsOtherHeaders)
{
    const auto marksWith = [](std::size_t field, std::uint32_t value) {
        std::string file = TestVoice(MakeVoice());
        std::memcpy(&file[field], &value, sizeof value);
        const TestRoot root({{"data/voices/v.vbk", file}});
        TPackBinDiphoneDB voice("v");
        float marks[6];
        return voice.getName() ? static_cast<int>(voice.getInstPitchMarks(voice.getDiphoneInstance(0), marks, 6, nullptr)) : -1;
    };
    constexpr std::size_t kRate = offsetof(TBinVoiceHeader, sampleRate), kMarks = offsetof(TBinVoiceHeader, pitchMarkCount);
    EXPECT_EQ(marksWith(kMarks, 2), 5) << "5 packed marks take 2 words";
    EXPECT_EQ(marksWith(kRate, 48000), 5);
    EXPECT_EQ(marksWith(kRate, 0), -1);
    EXPECT_EQ(marksWith(kRate, 1'000'000'000), -1) << "a second would take gigabytes";
}

TEST(UnitVoice, FindsStandInsForMissingUnits)
{
    const TestRoot root({{"data/voices/v.vbk", TestVoice(MakeVoice())}});
    TPackBinDiphoneDB voice("v");
    EXPECT_EQ(voice.getDiphone(3, 4), voice.getDiphone(1, 2)) << "the same phones of another language";
    EXPECT_EQ(voice.getDiphone(3, 2), kNoDiphone);

    TTargetData target = Target(0, 2);  // "_", "t": the end of "t" is nearer than that of "a", but there is no t-t
    EXPECT_EQ(voice.queryDiphone(&target), kNoDiphone);
    target.freeLeftPhone = target.freeRightPhone = true;
    EXPECT_EQ(voice.queryDiphone(&target), voice.getDiphone(1, 2));
    target = Target(2, 0);
    target.freeRightPhone = true;
    EXPECT_EQ(voice.queryDiphone(&target), voice.getDiphone(2, 1));
    EXPECT_EQ(voice.phoneDistance(0, 1, DISTANCE_start, -1), 6);
    EXPECT_EQ(voice.phoneDistance(0, 1, DISTANCE_end, -1), 3);
    EXPECT_EQ(voice.phoneDistance(0, 4, DISTANCE_end, -1), -1);

    ASSERT_TRUE(voice.getDiphone(voice.getDiphone(1, 2), target));
    EXPECT_EQ(target.leftPhoneRec.name, "a");
    EXPECT_TRUE(target.rightInfo.plosive);
    EXPECT_EQ(target.instanceCount, 2u);
    EXPECT_FALSE(voice.getDiphone(2, target));
}

TEST(UnitVoice, LeavesOutWhatTheFilesBesideItSay)
{
    datakit::UnitVoice source = MakeVoice();
    source.hasFullRecords = true;
    for (std::uint32_t i = 0; i < 3; ++i)
        source.units[i].number = i;
    const TestRoot root({{"data/voices/v.vbk", TestVoice(source)},
                         {"data/voices/v.vbk.skips", "1 1 1\n1 1\n 2 0 x\n-3 1\n99 1 1\nx\n3 0 1 and more"},
                         {"data/voices/v.vbk.bnskips", "two nine"}});
    TPackBinDiphoneDB voice("v");
    IInstanceDelegator& fields = *voice.getInstanceDelegator();
    std::string told;
    for (std::uint32_t i = 0; i < 3; ++i)
    {
        void* const unit = voice.getDiphoneInstance(i);
        told += fields.isGood(unit) ? "good" : "bad";
        told += std::string(fields.canBreakLeft(unit) ? " left" : "") + (fields.canBreakRight(unit) ? " right, " : ", ");
    }
    EXPECT_EQ(told, "bad right, bad left right, good left, ");
}

TEST(UnitVoice, DamagedFilesAreRefusedOrHarmless)
{
    for (const bool full : {false, true})
    {
        datakit::UnitVoice source = MakeVoice();
        source.hasFullRecords = full;
        source.key = full ? "abc" : "";
        source.stores[0].bytes.resize(200);
        const datakit::Bytes bytes = datakit::WriteUnitVoice(source);
        const int file = memfd_create("voice", 0);
        TestRoot root;
        datakit::AttackLoader(bytes, [&](std::span<const std::byte> damaged) {
            ASSERT_EQ(ftruncate(file, 0), 0);
            ASSERT_EQ(pwrite(file, damaged.data(), damaged.size(), 0), static_cast<ssize_t>(damaged.size()));
            root.GiveRegion(file, 0, damaged.size());
            std::unique_ptr<TPackBinDiphoneDB> voice;
            try
            {
                voice = std::make_unique<TPackBinDiphoneDB>("");
            }
            catch (const std::string&)
            {
                return;  // another format
            }
            if (!voice->getName())
                return;
            TTargetData target;
            for (std::uint16_t diphone = 0; diphone < 5; ++diphone)
            {
                voice->getDiphone(diphone, target);
                for (std::uint32_t i = 0; i < std::min(voice->getNumberOfInstances(diphone), 5u); ++i)
                {
                    void* const unit = voice->getDiphoneInstance(diphone, i);
                    TInstanceData data;
                    voice->getInstance(unit, data);
                    float marks[10];
                    char voiced[10], text[IInstanceDelegator::kDebugInfoSize];
                    double margin;
                    std::int16_t samples[1000];
                    voice->getInstPitchMarks(unit, marks, 10, voiced);
                    voice->getInstanceDelegator()->debugInfo(unit, text);
                    voice->fillAudioData(unit, 0, &margin, samples, 1000, nullptr);
                }
            }
            voice->releaseSmiley(voice->getSmiley("ha", 3));
        });
        close(file);
    }
}
