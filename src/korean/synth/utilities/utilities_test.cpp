/*
 * Tests the C functions for up-sampling, speech decoding, files and short messages. Three helpers
 * wrap the calls that fill a buffer or hand over memory, so that the tests compare vectors and
 * strings. The speech, the spacing model and the files are made on the spot, in folders of their
 * own. The short message test also sets the global start_dir and loads the shared spacing table,
 * so its steps depend on their order.
 */
#include <qlv/korean_tools.h>

#include "datakit/korean/spacing.h"
#include "datakit/korean/speech_encoder.h"
#include "datakit/test_folder.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/types/engine_record.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <string>
#include <vector>

using namespace qlv;
using namespace qlv::korean;

namespace {

using Sound = std::vector<std::int16_t>;

// Takes either up-sampling function, as both have the same signature.
Sound Sampled(std::int32_t (*upSample)(const std::int16_t*, std::int32_t, std::int16_t*), const Sound& sound)
{
    // Sized for the most that can be written, then cut to the count returned: 321 samples get room
    // for 444 and fill 442.
    Sound output(2 + sound.size() * 441 / 320);
    output.resize(static_cast<std::size_t>(upSample(sound.data(), static_cast<std::int32_t>(sound.size()), output.data())));
    return output;
}

Sound Decoded(std::span<const std::uint16_t> frames, std::size_t bytes)
{
    // 320 samples for each 30 words is one frame more than gets written. The result is in bytes,
    // hence the half.
    Sound sound(320 * frames.size() / 30);
    sound.resize(static_cast<std::size_t>(g722_1_decoding(static_cast<std::int32_t>(bytes), frames.data(), sound.data())) / 2);
    return sound;
}

std::string Spaced(const std::string& text)
{
    char* spaced = nullptr;
    EXPECT_EQ(SMSToSpeech(&spaced, text.c_str()), 1);
    // Takes over the memory, so that it is freed after the string has been copied from it.
    const std::unique_ptr<char, decltype(&std::free)> owner(spaced, &std::free);
    return spaced;
}

}

TEST(UpSampling, GivesAsManySamplesAsTheDevicePlays)
{
    // From 320 samples come 440, since place 440 would lie at 319.3, past the last index 319. One
    // sample more adds two places, the second exactly on index 320.
    for (const auto& [count, expected] : std::initializer_list<std::pair<std::size_t, std::size_t>>{{0, 0}, {1, 2}, {2, 2}, {320, 440}, {321, 442}})
    {
        const Sound samples(count, 1000);
        EXPECT_EQ(Sampled(NewUpSampling8KTo11K, samples).size(), expected);
        // Interpolating and averaging leave a constant sound as it is. The filter doesn't promise
        // that, so only its length is checked above.
        EXPECT_EQ(Sampled(UpSampling8KTo11K, samples), Sound(expected, 1000));
    }
}

TEST(UpSampling, KeepsTheSpeechBand)
{
    const auto levelOf = [](double hertz) {
        Sound tone(8000);
        for (std::size_t i = 0; i < tone.size(); ++i)
            tone[i] = static_cast<std::int16_t>(5000 * std::sin(2 * 3.14159265 * hertz * static_cast<double>(i) / 8000));
        double energy = 0;
        const Sound output = Sampled(NewUpSampling8KTo11K, tone);
        // Skips the start, where the filter still settles and carries the history of the tone
        // before.
        for (std::size_t i = 1000; i < output.size(); ++i)
            energy += double{1.0} * output[i] * output[i];
        // Level of the output against that of the sine, whose effective value is 5000 / sqrt(2).
        return std::sqrt(energy / static_cast<double>(output.size() - 1000)) / (5000 / std::sqrt(2));
    };
    // 1.5 is the gain that sBPF adds within its band; 10 Hz lies below the band.
    EXPECT_NEAR(levelOf(1000), 1.5, 0.4);
    EXPECT_LT(levelOf(10), 0.5);
}

TEST(SpeechStream, DropsTheFirstFrame)
{
    datakit::CSpeechEncoder encoder;
    std::vector<std::uint16_t> stream;
    for (int i = 0; i < 3; ++i)
    {
        std::array<std::int16_t, 320> samples{};
        // A single click in the first frame. It must come out at 100 again, which shows that the
        // dropped frame makes up for the codec's delay.
        samples[100] = i == 0 ? 20000 : 0;
        const datakit::CodedFrame frame = encoder.Encode(samples);
        stream.insert(stream.end(), frame.begin(), frame.end());
    }
    const Sound speech = Decoded(stream, 180);
    ASSERT_EQ(speech.size(), 640u);
    EXPECT_EQ(std::max_element(speech.begin(), speech.end()) - speech.begin(), 100);
    // 119 bytes hold one whole frame, and that one is dropped; one byte more completes a second.
    EXPECT_TRUE(Decoded(stream, 119).empty());
    EXPECT_EQ(Decoded(stream, 120).size(), 320u);
}

TEST(Files, AreReadWhole)
{
    const datakit::TestFolder folder({{"empty", ""}, {"a", "text"}});
    for (const char* const name : {"empty", "a"})
    {
        const std::unique_ptr<char, decltype(&std::free)> text(ReadTextFile((folder.Path() / name).c_str()), &std::free);
        // An empty file must give an empty string, to be told apart from the null of a missing
        // one.
        EXPECT_STREQ(text.get(), name == std::string("a") ? "text" : "");
    }
    EXPECT_EQ(ReadTextFile((folder.Path() / "missing").c_str()), nullptr);
    // The '?' lies where RightShift has to put its zero; if it didn't, the text would read
    // "abbc?".
    char text[] = "abc\0?";
    RightShift(text + 1, 2);
    EXPECT_STREQ(text, "abbc");
}

TEST(Files, GetTheirWaveHeaderAfterTheirSamples)
{
    const datakit::TestFolder folder({});
    std::FILE* const stream = std::fopen((folder.Path() / "a.wav").c_str(), "wb+");
    ASSERT_EQ(MakeWaveHeader(stream, 16000, 0, 1), 1);
    std::fputs("12345678", stream);
    ASSERT_EQ(MakeWaveHeader(stream, 16000, 8, 0), 1);
    // 44 + 8: the stream stands behind the samples again, not behind the header.
    EXPECT_EQ(std::ftell(stream), 52);
    std::fclose(stream);
    std::ifstream file(folder.Path() / "a.wav", std::ios::binary);
    const std::string bytes(std::istreambuf_iterator<char>(file), {});
    using namespace std::string_literals;
    // The suffix s keeps the zeros inside the literal. 0x2c is 8 + 36, 0x3e80 is 16000 and 0x7d00
    // is 32000 bytes a second.
    EXPECT_EQ(bytes, "RIFF\x2c\0\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x80\x3e\0\0\0\x7d\0\0\2\0\x10\0data\x08\0\0\0"s + "12345678");
}

TEST(ShortMessages, AreSpacedUnlessTheyAre)
{
    const datakit::TestFolder folder({});
    // Needs the slash, since LoadSMSDB appends "table" directly.
    start_dir = folder.Path().string() + "/";
    const std::string unspaced = Ks("나는오늘아침에학교에갔다");
    // The folder has no table yet, so loading fails and the text must come back unchanged.
    EXPECT_EQ(LoadSMSDB(), 0);
    EXPECT_EQ(SMSToSpeech(nullptr, unspaced.c_str()), 1);
    EXPECT_EQ(Spaced(unspaced), unspaced);

    const datakit::Bytes model = datakit::CountSpacing({{"나는 오늘 아침에 학교에 갔다", 20}});
    std::filesystem::create_directory(folder.Path() / "table");
    std::ofstream(folder.Path() / "table" / "smsdb.dat", std::ios::binary)
        .write(reinterpret_cast<const char*>(model.data()), static_cast<std::streamsize>(model.size()));
    ASSERT_EQ(LoadSMSDB(), 1);
    // The line feed is added by SpacedText, though the input had none.
    EXPECT_EQ(Spaced(unspaced), Ks("나는 오늘 아침에 학교에 갔다 \n"));
    // The writer's blank inside a word survives, put back by PutBackBlanks. With 24 bytes in 2
    // words the text still counts as unspaced.
    EXPECT_EQ(Spaced(Ks("나는오늘아침에학 교에갔다")), Ks("나는 오늘 아침에 학 교에 갔다 \n"));
    // 12 bytes in 3 words are 4 each, below the limit of 8, so not even a line feed is added.
    EXPECT_EQ(Spaced(Ks("나는 오늘 갔다")), Ks("나는 오늘 갔다"));
    // The table is global and would otherwise stay loaded for tests that run later.
    UnLoadSMSDB();
}
