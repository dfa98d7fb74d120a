/*
 * Sends tones through the Opus functions and checks what comes back against the samples that went
 * in. Stream fills a channel, marks it finished, runs the encoder on the same thread and drains
 * the records; Play decodes these with libopus itself, so that an error in the records can't be
 * hidden by the decoder under test. The buffer functions are checked as a pair, in both
 * directions. Only the test about discarded samples encodes on a second thread, because its output
 * channel is too small to hold the result.
 */
#include "unitsel/service/audio/opus_stream.h"

#include "unitsel/service/audio/audio_tunnel.h"
#include "util/byte_reader.h"

#include <gtest/gtest.h>
#include <opus/opus.h>

#include <cmath>
#include <cstdlib>
#include <memory>
#include <random>
#include <thread>
#include <vector>

using qlv::util::CByteReader;

namespace {

using Samples = std::vector<std::int16_t>;
using Bytes = std::vector<std::byte>;

Samples Tone(std::size_t count, int rate = 24000)
{
    Samples tone(count);
    for (std::size_t i = 0; i < count; ++i)
        tone[i] = static_cast<std::int16_t>(8000 * std::sin(2 * 3.14159265 * 440 * static_cast<double>(i) / rate));
    return tone;
}

std::int32_t Size(const Samples& samples) { return static_cast<std::int32_t>(2 * samples.size()); }

// Fetches once, into room for 1,000,000 bytes, and cuts the block to the number answered. An empty
// result means the end, on which the loop of the discarding test relies.
Bytes Drain(AudioTunnel& tunnel)
{
    Bytes bytes(1'000'000);
    bytes.resize(static_cast<std::size_t>(FetchDataInternal(&tunnel, bytes.data())));
    return bytes;
}

// What the transcoding worker makes of these samples.
Bytes Stream(const Samples& samples, std::int32_t rate, std::int32_t bitrate = 24000)
{
    AudioTunnel pcm, encoded;
    PrepareAudioTunnel(&pcm, 1'000'000);
    PrepareAudioTunnel(&encoded, 1'000'000);
    // The count is of samples, while the room of a channel is given in bytes.
    AppendAudio(&pcm, samples.data(), static_cast<std::int32_t>(samples.size()));
    // The encoder reads until the channel ends. Without this mark it would wait here for samples
    // that nobody on this thread could bring.
    SetTaskFinished(&pcm);
    WQLD_Opus_Encode_Packet_API_THREAD(&pcm, &encoded, rate, bitrate);
    EXPECT_EQ(pcm.fill, 0u) << "or a speaking worker would wait";
    SetTaskFinished(&encoded);
    return Drain(encoded);
}

// Decodes the records as a host does and checks them on the way.
Samples Play(const Bytes& stream, int rate, std::vector<std::uint32_t>& fields)
{
    int error = 0;
    const std::unique_ptr<OpusDecoder, void (*)(OpusDecoder*)> decoder(opus_decoder_create(rate, 1, &error), opus_decoder_destroy);
    // 5,760 samples are 120 ms at 48 kHz, the longest that an Opus packet may last, so a frame
    // fits at each rate.
    Samples heard, frame(5760);
    CByteReader in(stream);
    while (in.Remaining() > 0)
    {
        std::uint32_t field = 0, length = 0, range = 0, decodedRange = 0;
        std::span<const std::byte> packet;
        // The length and the range are stored big-endian and have to be swapped; the first number
        // is little-endian and is used as it was read.
        EXPECT_TRUE(in.Read(field) && in.Read(length) && in.Read(range) && in.Take(__builtin_bswap32(length), packet));
        const int count = opus_decode(decoder.get(), reinterpret_cast<const unsigned char*>(packet.data()),
                                      static_cast<int>(packet.size()), frame.data(), 5760, 0);
        EXPECT_EQ(count, rate / 50);
        opus_decoder_ctl(decoder.get(), OPUS_GET_FINAL_RANGE(&decodedRange));
        // Equal ranges show that the decoder went through the same states as the encoder, which a
        // comparison of the sound couldn't prove.
        EXPECT_EQ(__builtin_bswap32(range), decodedRange);
        // Drops the silence that fills up the last frame: 232 / 2 - 36 keeps 80 of 480 samples,
        // and 1032 / 2 - 36 keeps all 480.
        heard.insert(heard.end(), frame.begin(), frame.begin() + static_cast<std::ptrdiff_t>(field / 2 - 36));
        fields.push_back(field);
    }
    return heard;
}

// The mean difference of two recordings as a share of the first one's level, at the best of the
// shifts that Opus may bring.
double Difference(const Samples& a, const Samples& b)
{
    double best = 1e9;
    for (std::size_t shift = 0; shift < 400; ++shift)
    {
        double difference = 0, level = 0;
        // Leaves out 1,000 samples at the start and at least as many at the end, where the codec
        // settles or silence was added.
        for (std::size_t i = 1000; i + shift + 1000 < std::min(a.size(), b.size()); ++i)
        {
            difference += std::abs(a[i] - b[i + shift]);
            level += std::abs(a[i]);
        }
        // Recordings too short for the loop give 0 / 0. std::min then keeps its first argument, so
        // the result stays at 1e9 and the test fails instead of passing by accident.
        best = std::min(best, difference / level);
    }
    return best;
}

}

TEST(OpusStream, RecordsTellHowMuchOfThemIsSpeech)
{
    struct Case { std::size_t samples; std::vector<std::uint32_t> fields; };
    // 2,000 samples are four frames of 480 and 80 more: 2 x (480 + 36) = 1032 and 2 x (80 + 36) =
    // 232. A single sample still needs a record, 2 x (1 + 36) = 74, and no samples give none.
    for (const Case& c : {Case{2000, {1032, 1032, 1032, 1032, 232}}, {960, {1032, 1032}}, {1, {74}}, {0, {}}})
    {
        std::vector<std::uint32_t> fields;
        EXPECT_EQ(Play(Stream(Tone(c.samples), 24000), 24000, fields).size(), c.samples);
        EXPECT_EQ(fields, c.fields);
    }
}

// Whoever deletes a task waits for its encoder.
TEST(OpusStream, EndsWithinASecondOfWhatIsDiscarded)
{
    const Samples minute = Tone(60 * 24000);
    AudioTunnel pcm, encoded;
    PrepareAudioTunnel(&pcm, Size(minute));
    PrepareAudioTunnel(&encoded, 1600);  // so that the encoder doesn't run ahead
    AppendAudio(&pcm, minute.data(), static_cast<std::int32_t>(minute.size()));
    std::thread encoder([&] {
        WQLD_Opus_Encode_Packet_API_THREAD(&pcm, &encoded, 24000, 24000);
        SetTaskFinished(&encoded);
    });
    // Taking the first records before the discard makes sure that the encoder is already at work.
    std::size_t bytes = Drain(encoded).size();
    qlv::unitsel::Discard(pcm);
    // A speaking worker may still bring samples after the discard. These must not be encoded
    // either, and the limit below covers them too.
    AppendAudio(&pcm, minute.data(), static_cast<std::int32_t>(minute.size()));
    SetTaskFinished(&pcm);
    while (const std::size_t more = Drain(encoded).size())
        bytes += more;
    encoder.join();
    // A minute at 24,000 bit/s comes to 180,000 bytes of packets.
    EXPECT_LT(bytes, 10'000u) << "180,000 would be all of it";
}

TEST(OpusStream, SoundsLikeTheSpeech)
{
    for (const int rate : {8000, 16000, 24000, 48000})
    {
        std::vector<std::uint32_t> fields;
        const Samples tone = Tone(static_cast<std::size_t>(rate), rate);
        EXPECT_LT(Difference(tone, Play(Stream(tone, rate), rate, fields)), 0.1) << rate;
    }
    for (const int rate : {22050, 44100, -1})
        EXPECT_TRUE(Stream(Tone(5000), rate).empty()) << rate;
    // For this function a bitrate of 0 means 16,000, not the 24,000 that OpusCodecSettings names.
    EXPECT_EQ(Stream(Tone(5000), 24000, 0), Stream(Tone(5000), 24000, 16000));

    Bytes output(100'000);
    const Samples tone = Tone(5000);
    // 5,000 samples make 11 frames, so at most 16,632 bytes are written into the 100,000.
    output.resize(static_cast<std::size_t>(WQLD_Opus_Encode_Packet_API(tone.data(), Size(tone), 24000, 24000, output.data())));
    EXPECT_EQ(output, Stream(tone, 24000));
}

TEST(OpusBuffers, ComeBack)
{
    const Samples tone = Tone(24000);
    for (const float duration : {2.5f, 5.0f, 10.0f, 0.0f, 40.0f, 60.0f})
    {
        OpusCodecSettings settings = {.frameDuration = duration, .bitrate = 32000};
        // The call replaces the pointer by a new buffer and leaves the old one alone, so the
        // vector still owns the tone.
        void* packed = const_cast<std::int16_t*>(tone.data());
        const std::int32_t size = OpusEncDec(&settings, &packed, Size(tone));
        ASSERT_GT(size, 1000);
        settings.decodes = 1;
        // A second pointer is needed: after a success both buffers must be freed, after a 0 there
        // is only the packed one.
        void* unpacked = packed;
        const std::int32_t result = OpusEncDec(&settings, &unpacked, size);
        if (duration == 2.5f || duration == 5)  // shorter than what is skipped at the start
        {
            EXPECT_EQ(result, 0);
            EXPECT_EQ(unpacked, packed);
        }
        else
        {
            // The decoder's output lacks 36 samples, here 48,000 - 72 = 47,928 bytes, whatever the
            // length of the frames.
            ASSERT_EQ(result, Size(tone) - 2 * 36) << duration;
            const auto* samples = static_cast<std::int16_t*>(unpacked);
            EXPECT_LT(Difference(tone, Samples(samples, samples + result / 2)), 0.1) << duration;
            std::free(unpacked);
        }
        std::free(packed);
    }
}

TEST(OpusBuffers, DamagedOnesAreRefusedOrHarmless)
{
    const Samples tone = Tone(3000);
    Bytes packed(10'000), output(100'000);
    packed.resize(static_cast<std::size_t>(WQLD_Opus_Encode_API(tone.data(), Size(tone), 24000, 0, packed.data())));
    const auto unpack = [&](const Bytes& bytes) {
        return WQLD_Opus_Decode_API(bytes.data(), static_cast<std::int32_t>(bytes.size()), 24000, 0, output.data());
    };
    ASSERT_EQ(unpack(packed), Size(tone) - 72);

    // The samples that it promises may be far more than come.
    Bytes greedy = packed;
    std::fill_n(greedy.begin(), 4, std::byte{0xFF});
    // The records end long before the promised size, so the result may exceed the true one by two
    // frames of 480 samples at most.
    EXPECT_LT(unpack(greedy), Size(tone) + 2 * 480 * 2);

    Bytes wrongRange = packed;
    // Four bytes of size and four of packet length come first, so byte 8 belongs to the first
    // record's range.
    wrongRange[8] ^= std::byte{1};
    EXPECT_EQ(unpack(wrongRange), 0);

    for (std::size_t length = 0; length < packed.size(); ++length)
        EXPECT_LE(unpack({packed.begin(), packed.begin() + static_cast<std::ptrdiff_t>(length)}), Size(tone) - 72);
    std::mt19937 random(1);
    for (int i = 0; i < 2000; ++i)
    {
        Bytes damaged = packed;
        // The size in the first four bytes is spared, so the output needs no more room than
        // before. The fixed seed damages the same bytes in each run.
        damaged[4 + random() % (packed.size() - 4)] = static_cast<std::byte>(random());
        EXPECT_GE(unpack(damaged), 0);
    }
}
