/*
 * Sends made-up sounds through the encoder and the decoder and checks exact bits and samples,
 * likeness to the input, the answer to damaged frames, and that random bits can be decoded. Decode
 * keeps one state over a whole stream, because frames overlap. The sound behind the checksums
 * comes from whole-number arithmetic and a noise generator with a fixed start, so it is the same
 * in each run.
 */
#include "datakit/korean/speech_encoder.h"
#include "korean/synth/codec/decoder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

using namespace qlv;

namespace {

using Samples = std::vector<std::int16_t>;
using Stream = std::vector<datakit::CodedFrame>;

class CNoise
{
public:
    // Uses the upper 16 bits of the state, so `largest` can go up to 32767. The result lies from
    // -largest to largest.
    int Next(int largest)
    {
        m_state = m_state * 1664525 + 1013904223;
        return static_cast<int>(m_state >> 16) % (2 * largest + 1) - largest;
    }

private:
    std::uint32_t m_state = 1;
};

// A saw whose pitch climbs, over noise; both grow from nearly nothing to clipping, then stop.
Samples MakeSound(std::size_t frames)
{
    CNoise noise;
    Samples sound(frames * g7221::kFrameSamples);
    int phase = 0;
    // The last fifth stays zero, so silence after loud sound is coded too. A sound needs at least
    // four frames, or size / 1000 comes to zero.
    for (std::size_t i = 0; i < sound.size() * 4 / 5; ++i)
    {
        const int strength = static_cast<int>(i * i / (sound.size() / 64) / (sound.size() / 1000));
        phase = (phase + 200 + static_cast<int>(i / 8)) % 65536;
        const int value = (phase - 32768) * strength / 32768 + noise.Next(strength / 8 + 1);
        sound[i] = static_cast<std::int16_t>(std::clamp(value, -32768, 32767));
    }
    return sound;
}

// The length has to be a multiple of kFrameSamples, as each step takes a full frame.
Stream Encode(const Samples& sound)
{
    datakit::CSpeechEncoder encoder;
    Stream stream;
    for (std::size_t start = 0; start < sound.size(); start += g7221::kFrameSamples)
        stream.push_back(encoder.Encode(std::span(sound).subspan(start).first<g7221::kFrameSamples>()));
    return stream;
}

Samples Decode(const Stream& stream)
{
    g7221::DecoderState state;
    Samples sound(stream.size() * g7221::kFrameSamples);
    for (std::size_t i = 0; i < stream.size(); ++i)
        g7221::DecodeFrame(state, stream[i], std::span(sound).subspan(i * g7221::kFrameSamples).first<g7221::kFrameSamples>());
    return sound;
}

// FNV-1a over the low byte, then the high byte of each value, so the machine's byte order doesn't
// matter.
template <typename Values>
std::uint32_t ChecksumOf(const Values& values)
{
    std::uint32_t sum = 2166136261;
    for (const auto value : values)
        for (const int shift : {0, 8})
            sum = (sum ^ (static_cast<std::uint16_t>(value) >> shift & 0xff)) * 16777619;
    return sum;
}

double EnergyOf(std::span<const std::int16_t> samples)
{
    double energy = 0;
    for (const double sample : samples)
        energy += sample * sample;
    return energy;
}

}

// The standard asks for the same bits and samples on every machine.
TEST(SpeechCodec, GivesTheStandardsBits)
{
    const Stream stream = Encode(MakeSound(60));
    std::vector<std::uint16_t> words;
    for (const datakit::CodedFrame& frame : stream)
        words.insert(words.end(), frame.begin(), frame.end());
    // Two checksums tell the sides apart: if only the second differs, the change is in the
    // decoder.
    EXPECT_EQ(ChecksumOf(words), 778953885u);
    EXPECT_EQ(ChecksumOf(Decode(stream)), 3745880479u);
}

TEST(SpeechCodec, GivesTheSoundBackOneFrameLater)
{
    Samples sound(10 * g7221::kFrameSamples);
    for (std::size_t i = 0; i < sound.size(); ++i)
        sound[i] = static_cast<std::int16_t>(8000 * std::sin(0.1 * static_cast<double>(i)));
    const Samples decoded = Decode(Encode(sound));
    Samples error;
    for (std::size_t i = g7221::kFrameSamples; i < sound.size(); ++i)
        error.push_back(static_cast<std::int16_t>(decoded[i] - sound[i - g7221::kFrameSamples]));
    EXPECT_LT(EnergyOf(error), 0.01 * EnergyOf(sound));
}

// Frame 8 takes over the spectrum of frame 7, and frame 9 still overlaps with it, so near silence
// is checked at frame 10. The limit is a root mean square of 28, not zero, as rounding and bias
// leave small values.
TEST(SpeechCodec, OneDamagedFrameRepeatsAndFurtherOnesAreSilent)
{
    Stream stream = Encode(MakeSound(15));
    for (std::size_t i = 8; i < stream.size(); ++i)
        stream[i] = {};
    const Samples sound = Decode(stream);
    const auto frame = [&](std::size_t i) { return EnergyOf(std::span(sound).subspan(i * 320, 320)); };
    EXPECT_GT(frame(8), 0.3 * frame(7));
    EXPECT_LT(frame(10), 320 * 28 * 28);
}

// No samples are compared; it is enough that each frame gets decoded. One state lasts through all
// rounds, so what a frame leaves behind is tried as well.
TEST(SpeechCodec, AnyBitsCanBeDecoded)
{
    CNoise noise;
    g7221::DecoderState state;
    std::array<std::int16_t, g7221::kFrameSamples> samples;
    for (int round = 0; round < 5000; ++round)
    {
        datakit::CodedFrame frame;
        for (std::size_t i = 0; i < frame.size(); ++i)  // some frames end as sound ones do
            frame[i] = static_cast<std::uint16_t>(i > 20 && round % 2 ? 0xffff : noise.Next(32767));
        g7221::DecodeFrame(state, frame, samples);
    }
}
