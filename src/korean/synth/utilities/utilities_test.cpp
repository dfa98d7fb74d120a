#include "datakit/korean/spacing.h"
#include "datakit/korean/speech_encoder.h"
#include "datakit/test_folder.h"
#include "korean/synth/utilities/short_messages.h"
#include "korean/synth/utilities/speech_stream.h"
#include "korean/synth/utilities/up_sampling.h"
#include "korean/synth/utilities/wave_file.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/types/engine_record.h"

#include <gtest/gtest.h>

#include <cmath>
#include <fstream>
#include <string>

using namespace qlv;
using namespace qlv::korean;

TEST(UpSampling, GivesAsManySamplesAsTheDevicePlays)
{
    for (const auto& [count, expected] : std::initializer_list<std::pair<std::size_t, std::size_t>>{{0, 0}, {1, 2}, {2, 2}, {320, 440}, {321, 442}})
    {
        const std::vector<std::int16_t> samples(count, 1000);
        CBandFilter filter;
        EXPECT_EQ(NewUpSampling8KTo11K(samples, filter).size(), expected);
        const auto smoothed = UpSampling8KTo11K(samples);
        EXPECT_EQ(smoothed, std::vector<std::int16_t>(expected, 1000));
    }
}

TEST(UpSampling, KeepsTheSpeechBand)
{
    const auto levelOf = [](double hertz) {
        std::vector<std::int16_t> tone(8000);
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] = static_cast<std::int16_t>(5000 * std::sin(2 * 3.14159265 * hertz * static_cast<double>(i) / 8000));
        CBandFilter filter;
        double energy = 0;
        const auto output = NewUpSampling8KTo11K(tone, filter);
        for (std::size_t i = 1000; i < output.size(); ++i)
            energy += double{1.0} * output[i] * output[i];
        return std::sqrt(energy / static_cast<double>(output.size() - 1000)) / (5000 / std::sqrt(2));
    };
    EXPECT_NEAR(levelOf(1000), 1.5, 0.4);
    EXPECT_LT(levelOf(10), 0.5);
}

TEST(SpeechStream, DropsTheFirstFrame)
{
    datakit::CSpeechEncoder encoder;
    std::vector<std::byte> stream;
    for (int i = 0; i < 3; ++i)
    {
        std::array<std::int16_t, 320> samples{};
        samples[100] = i == 0 ? 20000 : 0;
        const datakit::CodedFrame frame = encoder.Encode(samples);
        stream.insert(stream.end(), std::as_bytes(std::span(frame)).begin(), std::as_bytes(std::span(frame)).end());
    }
    const auto speech = g722_1_decoding(stream);
    ASSERT_EQ(speech.size(), 640u);
    EXPECT_EQ(std::max_element(speech.begin(), speech.end()) - speech.begin(), 100);
    EXPECT_TRUE(g722_1_decoding(std::span(stream).first(119)).empty());
    EXPECT_EQ(g722_1_decoding(std::span(stream).first(120)).size(), 320u);
}

TEST(WaveFile, GetsItsHeaderAfterItsSamples)
{
    const datakit::TestFolder folder({});
    std::FILE* const stream = std::fopen((folder.Path() / "a.wav").c_str(), "wb+");
    ASSERT_TRUE(MakeWaveHeader(stream, 16000, 0, true));
    std::fputs("12345678", stream);
    ASSERT_TRUE(MakeWaveHeader(stream, 16000, 8, false));
    EXPECT_EQ(std::ftell(stream), 52);
    std::fclose(stream);
    std::ifstream file(folder.Path() / "a.wav", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    using namespace std::string_literals;
    EXPECT_EQ(bytes, "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\x3e\0\0\0\x7d\0\0\2\0\x10\0data\x08\0\0\0"s + "12345678");
}

TEST(ShortMessages, AreSpacedUnlessTheyAre)
{
    const datakit::TestFolder folder({});
    start_dir = folder.Path().string() + "/";
    const std::string unspaced = Ks("나는오늘아침에학교에갔다");
    EXPECT_EQ(LoadSMSDB(), 0);
    EXPECT_EQ(SMSToSpeech(unspaced), unspaced);

    const datakit::Bytes model = datakit::CountSpacing({{"나는 오늘 아침에 학교에 갔다", 20}});
    std::filesystem::create_directory(folder.Path() / "table");
    std::ofstream(folder.Path() / "table" / "smsdb.dat", std::ios::binary)
        .write(reinterpret_cast<const char*>(model.data()), static_cast<std::streamsize>(model.size()));
    ASSERT_EQ(LoadSMSDB(), 1);
    EXPECT_EQ(SMSToSpeech(unspaced), Ks("나는 오늘 아침에 학교에 갔다 \n"));
    EXPECT_EQ(SMSToSpeech(Ks("나는오늘아침에학 교에갔다")), Ks("나는 오늘 아침에 학 교에 갔다 \n"));
    EXPECT_EQ(SMSToSpeech(Ks("나는 오늘 갔다")), Ks("나는 오늘 갔다"));
    UnLoadSMSDB();
}
