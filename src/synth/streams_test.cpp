#include "synth/streams.h"

#include "synth/test_measures.h"
#include "synth/test_voice.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>

using namespace qlv;
using namespace qlv::synth;

namespace {

struct Speech
{
    std::vector<std::int16_t> samples;
    std::vector<std::uint32_t> chunks;  // frames of each
};

// The whole road for one sentence.
class CSpeaker
{
public:
    explicit CSpeaker(CTestVoice& voice) : config(voice.config) { EXPECT_EQ(model.Load(), 0u); }

    Speech Speak(std::initializer_list<const char*> phones)
    {
        states.InitializeSilenceData();
        for (const char* phone : phones)
            labels.Add(("x^x-" + std::string(phone) + "+x").c_str());
        EXPECT_EQ(states.Initialize(), 0u);
        Speech speech;
        std::uint32_t result = 0;
        while ((result = states.Step()) == 0)
        {
            EXPECT_EQ(parameters.Create(), 0u);
            EXPECT_EQ(waves.Initialize(), 0u);
            speech.chunks.push_back(parameters.PSTREAM_nFrames());
            std::int16_t block[QLV_BLOCK_SAMPLES];
            while (waves.Step(block) == 0)
                speech.samples.insert(speech.samples.end(), std::begin(block), std::end(block));
            waves.Finalize();
            parameters.Free();
        }
        EXPECT_EQ(result, kSstreamDone);
        states.Finalize();
        labels.Finalize();
        return speech;
    }

    // Only the first chunk of a sentence, as far as its parameters.
    void Begin(std::initializer_list<const char*> texts)
    {
        states.InitializeSilenceData();
        for (const char* text : texts)
            labels.Add(text);
        ASSERT_EQ(states.Initialize(), 0u);
        ASSERT_EQ(states.Step(), 0u);
        ASSERT_EQ(parameters.Create(), 0u);
    }

    void End()
    {
        parameters.Free();
        states.Finalize();
        labels.Finalize();
    }

    // Of one label of the chunk.
    std::vector<std::int32_t> FramesOf(std::size_t label) const
    {
        const std::span<const std::int32_t> frames = states.Durations().subspan(label * kStates, kStates);
        return {frames.begin(), frames.end()};
    }

    config::CConfig& config;
    frontend::CLabel labels{&config};
    CModel model{&config};
    CSstream states{&config, &model, &labels};
    CPstream parameters{&config, &model, &states};
    CGstream waves{&config, &parameters};
};

}

TEST(Streams, SpeakASentence)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    const Speech speech = speaker.Speak({"pau", "a", "s", "a", "pau"});
    // A pause ends a chunk, opens the next one, and at the sentence's edge takes no
    // time.
    ASSERT_EQ(speech.chunks.size(), 3u);
    EXPECT_EQ(speech.chunks[0], 0u);
    EXPECT_EQ(speech.chunks[2], 0u);
    const std::uint32_t frames = speech.chunks[1];
    EXPECT_NEAR(frames, 0.9 * (26 + 16 + 26), 1);
    ASSERT_EQ(speech.samples.size(), frames * 80u);

    // Levels and slopes follow from the two cepstra; the wave lags the frames by
    // 16 ms.
    const std::span<const std::int16_t> all = speech.samples;
    const std::span<const std::int16_t> vowel = all.subspan(7 * 80, 16 * 80), hiss = all.subspan(30 * 80, 9 * 80);
    EXPECT_NEAR(PitchPeriod(vowel), 128, 2);
    EXPECT_NEAR(Rms(vowel), 1806, 130);
    EXPECT_NEAR(Rms(hiss), 491, 40);
    EXPECT_NEAR(Band(vowel, 0, 1000) - Band(vowel, 4000, 8000), 16, 1.5);
    EXPECT_NEAR(Band(hiss, 0, 1000) - Band(hiss, 4000, 8000), -29.2, 1.5);
    // The end fades out.
    EXPECT_LT(Rms(all.last(80)), 20);
}

TEST(Streams, VocodersAgree)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    const auto speak = [&](int type) {
        speaker.config.GetCtrlParam()->m_vocoder = type;
        return speaker.Speak({"pau", "a", "s", "a", "pau"}).samples;
    };
    const std::vector<std::int16_t> expected = speak(5);
    EXPECT_EQ(speak(6), expected);
    for (const int type : {7, 8, 11})
    {
        const std::vector<std::int16_t> other = speak(type);
        ASSERT_EQ(other.size(), expected.size());
        double difference = 0, signal = 0;
        for (std::size_t i = 0; i < other.size(); ++i)
        {
            difference += std::pow(other[i] - expected[i], 2);
            signal += std::pow(expected[i], 2);
        }
        EXPECT_GT(10 * std::log10(signal / difference), 55) << type;
    }
}

TEST(Streams, RefuseAVoiceWithoutAVocoder)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    speaker.Begin({"x-a+x", "x-a+x"});
    _TypeCtrlParam& p = *speaker.config.GetCtrlParam();
    struct Case { int vocoder, rate, length; };
    for (const Case& c : {Case{4, 16000, 512}, {9, 16000, 512}, {5, 22050, 512}, {5, 16000, 256}})
    {
        p.m_vocoder = c.vocoder;
        p.m_sampling_rate = c.rate;
        p.m_fft_length = c.length;
        EXPECT_EQ(speaker.waves.Initialize(), kGstreamDone);
        std::int16_t block[QLV_BLOCK_SAMPLES];
        EXPECT_EQ(speaker.waves.Step(block), kGstreamDone);
    }
    EXPECT_EQ(speaker.waves.Step(nullptr), kGstreamNoBuffer);
}

TEST(Streams, SpeakWithDamagedVoices)
{
    constexpr float kInfinity = std::numeric_limits<float>::infinity(), kNone = std::numeric_limits<float>::quiet_NaN();
    for (const float value : {0.0f, -1.0f, 1e-30f, 1e30f, kInfinity, -kInfinity, kNone})
        for (int stream = 0; stream < 7; ++stream)
            for (const bool precisions : {false, true})
            {
                datakit::VoiceModel source = MakeTestVoice();
                source.variances = {std::vector<float>(50, 0.5f), {0.1f, 1}, std::vector<float>(10, 0.5f)};
                const auto damage = [&](std::vector<float>& pdf) {
                    const auto middle = pdf.begin() + static_cast<std::ptrdiff_t>(pdf.size() / 2);
                    std::fill(precisions ? middle : pdf.begin(), precisions ? pdf.end() : middle, value);
                };
                if (stream >= 4)
                    damage(source.variances[stream - 4]);
                else
                    for (datakit::VoiceTree& tree : (stream == 0 ? source.durations : source.parameters[stream - 1]).trees)
                        std::ranges::for_each(tree.pdfs, damage);
                CTestVoice voice(source);
                CSpeaker speaker(voice);
                voice.config.GetCtrlParam()->m_gv_weights = {1, 1, 1};
                const Speech speech = speaker.Speak({"pau", "a", "s", "a", "pau"});
                EXPECT_LE(speech.samples.size(), 3 * 5 * 1000 * 80u) << value << " in stream " << stream;
            }
}

TEST(States, DurationsKeepTheirSum)
{
    datakit::VoiceModel source = MakeTestVoice();
    source.durations.trees[0].pdfs[0] = {2.6f, 2.6f, 2.6f, 2.6f, 2.6f, 1, 1, 1, 1, 1};
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    speaker.config.GetArbiter()->m_leading_silence = 0;
    speaker.config.GetArbiter()->m_speed = 0.999999f;  // as good as 1, without its rule
    speaker.Begin({"x-a+x", "x-a+x", "x-a+x"});
    // First: 2 2 10 2 2 without anything left over.
    EXPECT_EQ(speaker.FramesOf(1), (std::vector<std::int32_t>{3, 2, 3, 2, 3}));
    EXPECT_EQ(speaker.states.Initialize(), kSstreamInUse);
}

TEST(States, DurationsFollowLabelAndSpeed)
{
    struct Case { const char* why; std::uint32_t language; float speed; const char* label; std::vector<std::int32_t> frames; };
    const Case cases[] = {
        {"normal speed", LANGUAGE_de_DE, 1, "x-a+x", {18, 18, 18, 18, 18}},
        {"a little faster", LANGUAGE_de_DE, 0.95f, "x-a+x", {19, 19, 19, 19, 19}},
        {"fast", LANGUAGE_de_DE, 0.5f, "x-a+x", {10, 10, 10, 10, 10}},
        {"slow", LANGUAGE_de_DE, 2, "x-a+x", {30, 30, 30, 30, 30}},
        {"faster than any speech", LANGUAGE_de_DE, -1e9f, "x-a+x", {2, 2, 2, 2, 2}},
        {"slower than any speech", LANGUAGE_de_DE, 1e9f, "x-a+x", {110, 110, 110, 110, 110}},
        {"a pause, half of it here", LANGUAGE_de_DE, 1, "x-pau+x", {9, 9, 9, 9, 9}},
        {"short pause", LANGUAGE_ko_KR, 1, "x-#s+x", {3, 3, 3, 3, 3}},
        {"short pause, fast", LANGUAGE_ko_KR, 0.5f, "x-#s+x", {4, 3, 4, 3, 4}},
        {"long pause", LANGUAGE_ko_KR, 1, "x-#l+x", {3, 3, 3, 3, 3}},
        {"long pause, slow", LANGUAGE_ko_KR, 2, "x-#l+x", {15, 15, 15, 15, 15}},
        {"a label of its own kind", LANGUAGE_ko_KR, 1, "n-jx+kq:x", {22, 22, 22, 22, 22}},
        {"dictionary, primary stress", LANGUAGE_en_US_dict, 1, "x-a+x/B:1-0", {24, 24, 24, 24, 24}},
        {"dictionary, drawn out", LANGUAGE_en_US_dict, 1, "x-a+x/B:1-0/G:2", {27, 27, 27, 27, 27}},
    };
    datakit::VoiceModel source = MakeTestVoice();
    for (std::vector<float>& pdf : source.durations.trees[0].pdfs)
        pdf = {20, 20, 20, 20, 20, 1, 1, 1, 1, 1};
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    for (const Case& c : cases)
    {
        speaker.config.GetArbiter()->m_language = static_cast<_eTypeLanguage>(c.language);
        speaker.config.GetArbiter()->m_speed = c.speed;
        speaker.Begin({"x-x+x", c.label, "x-x+x"});
        EXPECT_EQ(speaker.FramesOf(1), c.frames) << c.why;
        speaker.End();
    }
}

TEST(States, SilenceStandsBetweenSentencesNotBeforeTheText)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    speaker.config.GetCtrlParam()->m_leading_silence = 10;
    speaker.config.GetCtrlParam()->m_trailing_silence = 20;
    speaker.config.GetCtrlParam()->m_sampling_rate = 16000;
    speaker.config.GetCtrlParam()->m_frame_period = 200;
    // With the switch off each sentence has its own silence at both ends.
    struct Case { std::uint32_t leadingSilence; std::vector<std::int32_t> first, last; std::uint8_t sentenceBreak = frontend::BREAK_major; };
    for (const Case& c : {Case{1, {1, 1, 1, 1, 1}, {1, 1, 1, 1, 1}},
                          {1, {2, 2, 30, 2, 2}, {1, 1, 1, 1, 1}},
                          {1, {2, 2, 12, 2, 2}, {1, 1, 1, 1, 1}, frontend::BREAK_minor},
                          {0, {2, 2, 10, 2, 2}, {3, 3, 20, 3, 3}}})
    {
        speaker.config.GetArbiter()->m_leading_silence = c.leadingSilence;
        speaker.labels.Add("x-x+x");
        speaker.labels.Add("x-x+x");
        speaker.states.SetBreakBefore(c.sentenceBreak, 0);
        speaker.states.Initialize();
        ASSERT_EQ(speaker.states.Step(), 0u);
        EXPECT_EQ(speaker.FramesOf(0), c.first);
        EXPECT_EQ(speaker.FramesOf(1), c.last);
        speaker.End();
    }
}

TEST(States, PitchHasNoSingleJumps)
{
    using Pitch = std::array<float, 5>;  // of a label's states
    struct Case { const char* why; Pitch stored, spoken; };
    for (const Case& c : {Case{"a jump up", {5, 5.3f, 5, 5, 5}, {5, 5, 5, 5, 5}},
                          {"a small one", {5, 5.125f, 5, 5, 5}, {5, 5, 5, 5, 5}},
                          {"a small one at the end", {5, 5, 5, 4.875f, 5}, {5, 5, 5, 5, 5}},
                          {"a step stays", {5, 5, 5.5f, 5.5f, 5.5f}, {5, 5, 5.5f, 5.5f, 5.5f}},
                          {"a rise stays", {5, 5.125f, 5.25f, 5.375f, 5.5f}, {5, 5.125f, 5.25f, 5.375f, 5.5f}},
                          {"a peak of two states stays", {5, 5.5f, 5.5f, 5, 5}, {5, 5.5f, 5.5f, 5, 5}}})
    {
        datakit::VoiceModel source = MakeTestVoice();
        for (std::size_t i = 0; i < kStates; ++i)
            source.parameters[1].trees[i].pdfs[2][0] = c.stored[i];
        CTestVoice voice(source, datakit::VoiceForm::Compact, LANGUAGE_en_US);
        CSpeaker speaker(voice);
        speaker.Begin({"x-x+x", "x-ih+x", "x-x+x"});
        for (std::size_t i = 0; i < kStates; ++i)
            EXPECT_NEAR(speaker.states.States(1)[kStates + i].m_mean0, c.spoken[i], 0.01) << c.why << ", state " << i;
    }
}

TEST(States, PhrasesSinkWhereTheVoiceAsks)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    const auto speak = [&](float fall) {
        speaker.states.SetPhraseFall(fall);
        for (const int phones : {25, 10})
        {
            speaker.labels.Add("x^x-pau+x");
            for (int i = 0; i < phones; ++i)
                speaker.labels.Add("x^x-a+x");
        }
        speaker.labels.Add("x^x-pau+x");
        EXPECT_EQ(speaker.states.Initialize(), 0u);
        std::vector<float> ends;  // of each phrase, in semitones
        while (speaker.states.Step() == 0)
            if (const auto pitch = speaker.states.States(1); pitch.size() > kStates)
                for (const StateRecord& state : {pitch.front(), pitch.back()})
                    ends.push_back(state.m_mean0 / 0.05776f);
        speaker.states.Finalize();
        speaker.labels.Finalize();
        return ends;
    };
    const std::vector<float> level = speak(0), sinking = speak(2);
    ASSERT_EQ(level.size(), 4u);
    // The second phrase is short and stands behind a pause.
    for (const std::size_t i : {0, 1, 2, 3})
        EXPECT_NEAR(sinking.at(i) - level[i], (std::array{2.0, 0.0, 0.72, 0.0})[i], 0.03) << i;
}

TEST(States, PatchesChooseOtherPdfs)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    // Sorted by label. Durations, then five states of spectrum, log F0 and bands; a
    // number that the tree doesn't have leaves the label its own pdf.
    constexpr std::int32_t kNumbers[] = {2, 1, 2, 3, 1, 2, 2, 3, 1, 2, 3, 3, 1, 2, 3, 4};
    constexpr std::size_t kBytes = 80;
    std::vector<std::byte> patches(3 * kBytes);
    for (std::size_t i = 0; const char* label : {"x-a+b", "x-a+x", "x-s+x"})
    {
        std::memcpy(&patches[i * kBytes], kNumbers, sizeof kNumbers);
        std::memcpy(&patches[i++ * kBytes + 64], label, 5);
    }
    voice.config.SetPatches(patches);
    voice.config.GetCtrlParam()->m_patch_count = 3;
    voice.config.GetCtrlParam()->m_patch_bytes = kBytes;
    speaker.config.GetArbiter()->m_speed = 0.999999f;
    speaker.Begin({"x-x+x", "x-a+x", "x-a+y", "x-x+x"});
    EXPECT_EQ(speaker.FramesOf(1), (std::vector<std::int32_t>{3, 3, 4, 3, 3}));
    for (std::uint32_t stream = 0; stream < kStreams; ++stream)
        for (std::uint32_t i = 0; i < kStates; ++i)
        {
            const std::int32_t number = kNumbers[1 + stream * kStates + i];
            EXPECT_EQ(speaker.states.States(stream)[kStates + i].m_pdf, 3 * i + (number > 3 ? 0 : number - 1)) << stream << " " << i;
            EXPECT_EQ(speaker.states.States(stream)[2 * kStates + i].m_pdf, 3 * i) << stream << " " << i;
        }
}

TEST(Parameters, SolveForTheMostLikelyTrajectory)
{
    // Four frames of one state each; only value 1 of the spectrum matters.
    datakit::VoiceModel source = MakeTestVoice();
    source.durations.trees[0].pdfs[0] = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1};
    for (int i = 0; i < 5; ++i)
        for (int k = 0; k < 75; ++k)
        {
            source.parameters[0].trees[i].pdfs[0][k] = i == 2 && k == 1 ? 1.0f : 0.0f;
            source.parameters[0].trees[i].pdfs[0][75 + k] = k < 50 ? 1.0f : 0.0f;
        }
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    speaker.config.GetArbiter()->m_leading_silence = 0;
    speaker.config.GetCtrlParam()->m_leading_silence = 1;
    speaker.Begin({"x-a+x", "x-a+x"});

    // The same system solved without tricks.
    const auto count = static_cast<int>(speaker.parameters.PSTREAM_nFrames());
    std::vector<double> mean;
    for (std::size_t s = 0; s < speaker.states.Durations().size(); ++s)
        for (int i = 0; i < speaker.states.Durations()[s]; ++i)
            mean.push_back(s % 5 == 2 ? 1 : 0);
    std::vector<std::vector<double>> a(count, std::vector<double>(count + 1));
    for (int t = 0; t < count; ++t)
    {
        a[t][t] += 1;
        a[t][count] += mean[t];
        const double slope[] = {-0.5, 0.5};
        for (int i = 0; i < 2; ++i)
            for (int j = 0; j < 2; ++j)
                if (const int p = t + 2 * i - 1, q = t + 2 * j - 1; p >= 0 && q >= 0 && p < count && q < count)
                    a[p][q] += slope[i] * slope[j];
    }
    for (int i = 0; i < count; ++i)
        for (int r = 0; r < count; ++r)
            if (r != i)
                for (int c = count; c >= i; --c)
                    a[r][c] -= a[r][i] / a[i][i] * a[i][c];
    for (int t = 0; t < count; ++t)
        EXPECT_NEAR(speaker.parameters.PSTREAM_Parameter(0, t, 1), a[t][count] / a[t][t], 1e-4) << t;
}

TEST(Parameters, DecideVoicing)
{
    struct Case { const char* why; float weight, threshold; _eTypeLanguage language; const char* label; int voiced; };
    for (const Case& c : {Case{"voiced by rule", 0.4f, 0.5f, LANGUAGE_en_US, "x-aa+x", 1},
                          {"unvoiced by rule", 0.7f, 0.5f, LANGUAGE_en_US, "x-k+x", 0},
                          {"a low threshold trusts the model", 0.7f, 0.2f, LANGUAGE_en_US, "x-k+x", 1},
                          {"by the model", 0.7f, 0.5f, LANGUAGE_de_DE, "x-k+x", 1},
                          {"a damaged weight", 3.0f, 0.5f, LANGUAGE_de_DE, "x-k+x", 0}})
    {
        datakit::VoiceModel source = MakeTestVoice();
        for (datakit::VoiceTree& tree : source.parameters[1].trees)
            tree.pdfs[2][6] = c.weight;
        CTestVoice voice(source, datakit::VoiceForm::Compact, c.language);
        CSpeaker speaker(voice);
        speaker.config.GetCtrlParam()->m_voicing_threshold = c.threshold;
        speaker.Begin({"x-x+x", c.label, "x-x+x"});
        EXPECT_EQ(speaker.parameters.PSTREAM_GetMsdFlag(speaker.parameters.PSTREAM_nFrames() / 2), c.voiced) << c.why;
    }
}

TEST(Parameters, MoveAsMuchAsTheSpeakerDoes)
{
    datakit::VoiceModel source = MakeTestVoice();
    source.variances[0].assign(50, 0.25f);
    source.variances[1] = {4.0f, 1.0f};
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    speaker.config.GetCtrlParam()->m_gv_weights = {1, 1, 0};
    speaker.Begin({"x-x+x", "x-a+x", "x-s+x", "x-a+x", "x-x+x"});
    const std::uint32_t count = speaker.parameters.PSTREAM_nFrames();
    const auto variance = [&](std::uint32_t index) {
        double sum = 0, squares = 0;
        for (std::uint32_t t = 0; t < count; ++t)
        {
            const double value = speaker.parameters.PSTREAM_Parameter(0, t, index);
            sum += value / count;
            squares += value * value / count;
        }
        return squares - sum * sum;
    };
    EXPECT_NEAR(variance(1), 0.25, 0.001);
    EXPECT_EQ(variance(20), 0) << "a coefficient that stays level has no variance to scale";
    // The vowels' pitch is level but for rounding, which must not grow into a melody.
    for (std::uint32_t t = 0; t < count; ++t)
        EXPECT_NEAR(speaker.parameters.PSTREAM_Parameter(1, t, 0), speaker.parameters.PSTREAM_GetMsdFlag(t) ? std::log(125) : 0, 0.01);
}

TEST(Parameters, LivelyPitchNeverSqueaks)
{
    datakit::VoiceModel source = MakeTestVoice();
    for (std::size_t i = 0; i < kStates; ++i)
        source.parameters[1].trees[i].pdfs[0][0] = std::log(100 + 40 * static_cast<float>(i));
    source.variances = {std::vector<float>(50, 1.0f), {4.0f, 1.0f}, {}};
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    speaker.config.GetCtrlParam()->m_gv_weights[1] = 1;
    speaker.Begin({"x-x+x", "x-a+x", "x-x+x"});
    float highest = 0;
    for (std::uint32_t t = 0; t < speaker.parameters.PSTREAM_nFrames(); ++t)
        highest = std::max(highest, speaker.parameters.PSTREAM_Parameter(1, t, 0));
    EXPECT_FLOAT_EQ(highest, 5.55f);
}

// How the pitch moves says nothing beside a pause: there it starts from its mean.
TEST(Parameters, PitchStartsFreely)
{
    datakit::VoiceModel source = MakeTestVoice();
    for (datakit::VoiceTree& tree : source.parameters[1].trees)
        tree.pdfs[0][2] = 0.02f;  // it rises with each frame
    CTestVoice voice(source);
    CSpeaker speaker(voice);
    speaker.Begin({"x-x+x", "x-a+x", "x-x+x"});
    std::uint32_t first = 0;
    while (!speaker.parameters.PSTREAM_GetMsdFlag(first))
        ++first;
    EXPECT_NEAR(speaker.parameters.PSTREAM_Parameter(1, first, 0), std::log(125), 0.005);
    EXPECT_GT(speaker.parameters.PSTREAM_Parameter(1, first + 16, 0), std::log(125) + 0.02);
}

TEST(Parameters, MonotoneVoiceKeepsItsVoicing)
{
    CTestVoice voice;
    CSpeaker speaker(voice);
    speaker.config.GetArbiter()->m_follow_pitch = 0;
    speaker.Begin({"x-x+x", "x-a+x", "x-x+x"});
    const std::uint32_t middle = speaker.parameters.PSTREAM_nFrames() / 2;
    EXPECT_EQ(speaker.parameters.PSTREAM_GetMsdFlag(middle), 1u);
    EXPECT_EQ(speaker.parameters.PSTREAM_Parameter(1, middle, 0), 0);
}
