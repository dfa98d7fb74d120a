/*
 * Converts between 16-bit samples and Opus packets in two layouts. The packet functions write a
 * stream of records, each with a header of three numbers, either from one channel to another or
 * into the caller's memory. OpusEncDec writes or reads a block that starts with the byte count of
 * its samples, followed by packets with their length and range. Both layouts share CPacketEncoder,
 * which cuts the samples into frames; the exported functions with a rate and a bitrate only build
 * the settings and pass them on.
 */
#include "unitsel/service/audio/opus_stream.h"

#include "unitsel/service/audio/audio_tunnel.h"
#include "util/byte_reader.h"

#include <opus/opus.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <memory>
#include <new>
#include <span>
#include <vector>

namespace {

using Bytes = std::vector<std::byte>;

constexpr std::size_t kLongestFrame = 5760;  // samples of 120 ms at 48 kHz
// Limits what the encoder may produce and also what length Unpack accepts.
constexpr std::uint32_t kLongestPacket = 1500;

// Any channel count other than 2 is treated as mono.
std::size_t ChannelsOf(const OpusCodecSettings& settings) { return settings.channels == 2 ? 2 : 1; }
std::uint32_t RateOf(const OpusCodecSettings& settings) { return settings.sampleRate ? settings.sampleRate : 24000; }

// Lengths and ranges are stored with their bytes swapped, while the sizes in samples' bytes keep
// the machine's own order.
std::uint32_t SwapBytes(std::uint32_t number) { return __builtin_bswap32(number); }

void Append(Bytes& bytes, std::uint32_t number)
{
    const auto parts = std::bit_cast<std::array<std::byte, sizeof number>>(number);
    bytes.insert(bytes.end(), parts.begin(), parts.end());
}

// Keeps one Opus state over all calls of Encode, so a long sound can be passed block by block.
// Check IsReady first: Encode uses the encoder without asking whether there is one.
class CPacketEncoder
{
public:
    // `frame` in samples of each channel.
    CPacketEncoder(const OpusCodecSettings& settings, std::size_t frame)
        : m_channels(ChannelsOf(settings)), m_frame(frame)
    {
        int error = OPUS_OK;
        m_encoder.reset(opus_encoder_create(static_cast<opus_int32>(RateOf(settings)), static_cast<int>(m_channels),
                                            OPUS_APPLICATION_AUDIO, &error));
        // Opus refuses rates it doesn't support, such as 44100; the object then stays without an
        // encoder and IsReady tells so.
        if (!m_encoder)
            return;
        OpusEncoder* const encoder = m_encoder.get();
        opus_encoder_ctl(encoder, OPUS_SET_BITRATE(settings.bitrate ? static_cast<opus_int32>(settings.bitrate) : 24000));
        opus_encoder_ctl(encoder, OPUS_SET_BANDWIDTH(OPUS_AUTO));
        opus_encoder_ctl(encoder, OPUS_SET_VBR(1));
        opus_encoder_ctl(encoder, OPUS_SET_VBR_CONSTRAINT(0));
        opus_encoder_ctl(encoder, OPUS_SET_COMPLEXITY(10));
        opus_encoder_ctl(encoder, OPUS_SET_INBAND_FEC(0));
        opus_encoder_ctl(encoder, OPUS_SET_FORCE_CHANNELS(OPUS_AUTO));
        opus_encoder_ctl(encoder, OPUS_SET_DTX(0));
        opus_encoder_ctl(encoder, OPUS_SET_PACKET_LOSS_PERC(0));
        opus_encoder_ctl(encoder, OPUS_SET_LSB_DEPTH(16));
    }

    bool IsReady() const { return m_encoder != nullptr; }

    // Cuts the samples into frames and calls `take(samples of the frame, packet, range)` for
    // each; silence fills up the last one. False when Opus fails.
    template<class Take>
    bool Encode(std::span<const std::byte> pcm, Take take)
    {
        const std::size_t sampleBytes = sizeof(std::int16_t) * m_channels;
        // Bytes at the end that don't make a sample for every channel are left out.
        while (pcm.size() >= sampleBytes)
        {
            // With frames of 480, 1000 samples give counts of 480, 480 and 40, and the last frame
            // gets 440 samples of silence. `take` is told 40, not 480.
            const std::size_t count = std::min(pcm.size() / sampleBytes, m_frame);
            // The input is bytes of any alignment, so it is copied before Opus reads it as 16-bit
            // samples.
            std::memcpy(m_samples.data(), pcm.data(), count * sampleBytes);
            std::fill_n(m_samples.data() + count * m_channels, (m_frame - count) * m_channels, std::int16_t{0});
            pcm = pcm.subspan(count * sampleBytes);

            const opus_int32 size = opus_encode(m_encoder.get(), m_samples.data(), static_cast<int>(m_frame),
                                                m_packet.data(), kLongestPacket);
            if (size < 0)
                return false;
            // The final range sums up the coder's state after the packet. A decoder that got the
            // same packets arrives at the same number, which Unpack uses as a check.
            opus_uint32 range = 0;
            opus_encoder_ctl(m_encoder.get(), OPUS_GET_FINAL_RANGE(&range));
            // The packet is a view of `m_packet`, which the next frame overwrites, so `take` has
            // to use or copy it at once.
            take(count, std::as_bytes(std::span(m_packet).first(static_cast<std::size_t>(size))), range);
        }
        return true;
    }

private:
    struct Deleter
    {
        void operator()(OpusEncoder* encoder) const { opus_encoder_destroy(encoder); }
    };

    std::unique_ptr<OpusEncoder, Deleter> m_encoder;
    std::size_t m_channels;
    std::size_t m_frame;
    // Room for two channels of the longest frame; `m_frame` must not exceed that.
    std::array<std::int16_t, 2 * kLongestFrame> m_samples;
    std::array<unsigned char, kLongestPacket> m_packet;
};

// Writes the records of a stream, each with one call of `write(bytes)`. It takes no memory,
// since nobody could catch that there is none.
template<class Write>
bool EncodeRecords(CPacketEncoder& encoder, std::span<const std::byte> pcm, Write write)
{
    constexpr std::size_t kMargin = 36;  // which readers of the stream take off again

    std::array<std::byte, 3 * sizeof(std::uint32_t) + kLongestPacket> record;
    return encoder.Encode(pcm, [&](std::size_t count, std::span<const std::byte> packet, std::uint32_t range) {
        // A full frame of 480 samples gives 2 * (480 + 36) = 1032 as the first number. The padding
        // of a short frame isn't counted: 40 samples give 152.
        const std::uint32_t header[] = {static_cast<std::uint32_t>(2 * (count + kMargin)),
                                        SwapBytes(static_cast<std::uint32_t>(packet.size())), SwapBytes(range)};
        const auto behind = std::ranges::copy(std::as_bytes(std::span(header)), record.begin()).out;
        write(std::span<const std::byte>(record.begin(), std::ranges::copy(packet, behind).out));
    });
}

// Any duration not listed, 0 included, means 20 ms. At 24000 Hz that is 480 samples, while 2.5 ms
// are 60 and 60 ms are 1440.
std::size_t FrameOf(const OpusCodecSettings& settings)
{
    const std::size_t rate = RateOf(settings);
    return settings.frameDuration == 2.5f  ? rate / 400
           : settings.frameDuration == 5   ? rate / 200
           : settings.frameDuration == 10  ? rate / 100
           : settings.frameDuration == 40  ? rate / 25
           : settings.frameDuration == 60  ? rate * 3 / 50
                                           : rate / 50;
}

Bytes Pack(const OpusCodecSettings& settings, std::span<const std::byte> pcm)
{
    CPacketEncoder encoder(settings, FrameOf(settings));
    Bytes result;
    if (!encoder.IsReady())
        return result;
    // The size before padding, by which Unpack cuts off the silence that filled up the last frame.
    Append(result, static_cast<std::uint32_t>(pcm.size()));
    const bool complete = encoder.Encode(pcm, [&](std::size_t, std::span<const std::byte> packet, std::uint32_t range) {
        Append(result, SwapBytes(static_cast<std::uint32_t>(packet.size())));
        Append(result, SwapBytes(range));
        result.insert(result.end(), packet.begin(), packet.end());
    });
    // The size alone, without a packet, counts as no result, and so does a sound that Opus gave up
    // on halfway.
    return complete && result.size() > sizeof(std::uint32_t) ? result : Bytes();
}

struct DecoderDeleter
{
    void operator()(OpusDecoder* decoder) const { opus_decoder_destroy(decoder); }
};

// Decodes packet by packet until `wanted` bytes are there or the input ends. One mono frame at
// 24000 Hz shows the steps: of 960 wanted bytes, the packet's 480 samples less 156 skipped give
// 648, and a concealed frame adds the missing 312. Trimming 36 bytes at either end leaves 888.
Bytes Unpack(const OpusCodecSettings& settings, std::span<const std::byte> packed)
{
    const std::uint32_t rate = RateOf(settings);
    const std::size_t channels = ChannelsOf(settings);
    int error = OPUS_OK;
    const std::unique_ptr<OpusDecoder, DecoderDeleter> decoder(
        opus_decoder_create(static_cast<opus_int32>(rate), static_cast<int>(channels), &error));
    qlv::util::CByteReader in(packed);
    std::uint32_t wanted = 0;
    if (!decoder || !in.Read(wanted))
        return {};

    // The encoder looks ahead, so the first samples come from before the sound's start.
    const std::size_t skipped = rate / 250 + rate / 400;
    // At 24000 Hz `skipped` is 96 + 60 = 156 samples, and this is 96 - 60 = 36.
    const std::size_t trimmed = rate / 250 - rate / 400;  // bytes, at either end

    Bytes result;
    std::array<std::int16_t, 2 * kLongestFrame> samples;
    std::size_t duration = 0;      // of the last packet
    std::size_t addedAtEnd = 0;    // samples for which no packet came
    bool lostBefore = false;
    for (bool first = true; wanted > 0; first = false)
    {
        std::uint32_t length = 0, range = 0;
        std::span<const std::byte> packet;
        if (in.Remaining() == 0)
        {
            // What the skipped samples took away is guessed, never more.
            if (addedAtEnd >= skipped)
                break;
            // With 20 ms frames one round adds 480 samples, more than the 156 skipped, so a second
            // one isn't begun.
            addedAtEnd += duration;
        }
        else if (!in.Read(length) || !in.Read(range) || in.Remaining() == 0 || SwapBytes(length) > kLongestPacket ||
                 !in.Take(SwapBytes(length), packet))
            break;

        // Past the end of the input, or with a length of 0, Opus gets no data and makes up sound
        // as long as the last packet.
        const bool isLost = packet.empty();
        const int count = opus_decode(decoder.get(), reinterpret_cast<const unsigned char*>(packet.data()),
                                      static_cast<opus_int32>(packet.size()), samples.data(),
                                      static_cast<int>(isLost ? duration : kLongestFrame), 0);
        if (count < 1)
            break;
        duration = static_cast<std::size_t>(count);

        std::span<const std::int16_t> kept = std::span(samples).first(duration * channels);
        // A first packet that lies wholly in the skipped part ends the decoding without a result.
        if (first && duration <= skipped)
            break;
        if (first)
            kept = kept.subspan(skipped * channels);
        const auto bytes = std::as_bytes(kept).first(std::min<std::size_t>(kept.size_bytes(), wanted));
        result.insert(result.end(), bytes.begin(), bytes.end());
        wanted -= static_cast<std::uint32_t>(bytes.size());

        opus_uint32 decodedRange = 0;
        opus_decoder_ctl(decoder.get(), OPUS_GET_FINAL_RANGE(&decodedRange));
        // After a loss the decoder's state differs from the encoder's, so neither the lost packet
        // nor the next one is compared. A stored 0 isn't compared either. Any other mismatch
        // throws the whole result away.
        if (range != 0 && !isLost && !lostBefore && SwapBytes(range) != decodedRange)
            return {};
        lostBefore = isLost;
    }
    // Both trims must leave something; at 24000 Hz that takes more than 72 bytes.
    if (result.size() <= 2 * trimmed)
        return {};
    return {result.begin() + static_cast<std::ptrdiff_t>(trimmed), result.end() - static_cast<std::ptrdiff_t>(trimmed)};
}

// A bitrate of 0 becomes 16000 here, so the encoder's own default of 24000 applies only to
// settings that callers fill in themselves.
OpusCodecSettings Settings(bool decodes, std::int32_t sampleRate, std::int32_t bitrate)
{
    constexpr std::uint32_t kBitrate = 16000;
    return {.decodes = decodes, .sampleRate = static_cast<std::uint32_t>(sampleRate),
            .bitrate = bitrate ? static_cast<std::uint32_t>(bitrate) : kBitrate};
}

std::span<const std::byte> Span(const void* data, std::int32_t bytes)
{
    return {static_cast<const std::byte*>(data), static_cast<std::size_t>(std::max(bytes, 0))};
}

// On success OpusEncDec points `buffer` at new memory, which is copied out and freed here; the
// input's bytes aren't written to. `output` must be large enough, since no size is checked.
std::int32_t Convert(const OpusCodecSettings& settings, const void* input, std::int32_t bytes, void* output)
{
    void* buffer = const_cast<void*>(input);
    const std::int32_t size = OpusEncDec(&settings, &buffer, bytes);
    if (size > 0)
    {
        std::memcpy(output, buffer, static_cast<std::size_t>(size));
        std::free(buffer);
    }
    return size;
}

}

std::int32_t WQLD_Opus_Encode_Packet_API_THREAD(AudioTunnel* pcm, AudioTunnel* encoded, std::int32_t sampleRate,
                                                std::int32_t bitrate)
{
    const OpusCodecSettings settings = Settings(false, sampleRate, bitrate);
    return OpusEncPacketThread(&settings, pcm, encoded);
}

// Encodes until `pcm` is finished and empty. It doesn't finish `encoded`, so that is left to the
// caller, and the result is 0 even when encoding failed.
std::int32_t OpusEncPacketThread(const OpusCodecSettings* settings, AudioTunnel* pcm, AudioTunnel* encoded)
{
    // A second at a time, in whole frames: whoever discards the rest needn't wait for more.
    const std::size_t frame = RateOf(*settings) / 50;
    // At 24000 Hz in mono this is 50 * 480 * 2 = 48000 bytes.
    const std::size_t size = 50 * frame * ChannelsOf(*settings) * sizeof(std::int16_t);
    CPacketEncoder encoder(*settings, frame);
    // A failed allocation gives null instead of an exception and leads to the draining loop below.
    const std::unique_ptr<std::byte[]> block(encoder.IsReady() ? new (std::nothrow) std::byte[size] : nullptr);
    bool works = block != nullptr;
    while (works)
    {
        const std::int32_t bytes = qlv::unitsel::FetchPart(*pcm, block.get(), static_cast<std::int32_t>(size));
        if (bytes == 0)
            return 0;
        works = EncodeRecords(encoder, Span(block.get(), bytes), [&](std::span<const std::byte> record) {
            AppendData(encoded, record.data(), static_cast<std::int32_t>(record.size()));
        });
    }
    // Whoever speaks into the channel must not wait for a reader.
    std::array<std::byte, 4096> unheard;
    // Reads and drops the samples until `pcm` is finished, so a writer waiting for room gets on.
    while (qlv::unitsel::FetchPart(*pcm, unheard.data(), unheard.size()) > 0)
        continue;
    return 0;
}

std::int32_t WQLD_Opus_Encode_Packet_API(const void* pcm, std::int32_t bytes, std::int32_t sampleRate,
                                         std::int32_t bitrate, void* output)
{
    const OpusCodecSettings settings = Settings(false, sampleRate, bitrate);
    return OpusEncPacket(&settings, pcm, bytes, output);
}

// Returns the bytes written, or 0 without an encoder or an output. The caller has to provide room
// for all records, each a 12-byte header and its packet.
std::int32_t OpusEncPacket(const OpusCodecSettings* settings, const void* pcm, std::int32_t bytes, void* output)
{
    CPacketEncoder encoder(*settings, RateOf(*settings) / 50);
    if (!encoder.IsReady() || !output)
        return 0;
    auto* end = static_cast<std::byte*>(output);
    EncodeRecords(encoder, Span(pcm, bytes), [&](std::span<const std::byte> record) { end = std::ranges::copy(record, end).out; });
    return static_cast<std::int32_t>(end - static_cast<std::byte*>(output));
}

// Gives the block that WQLD_Opus_Decode_API reads, not the records of the packet functions.
std::int32_t WQLD_Opus_Encode_API(const void* pcm, std::int32_t bytes, std::int32_t sampleRate, std::int32_t bitrate,
                                  void* output)
{
    return Convert(Settings(false, sampleRate, bitrate), pcm, bytes, output);
}

std::int32_t WQLD_Opus_Decode_API(const void* packed, std::int32_t bytes, std::int32_t sampleRate, std::int32_t bitrate,
                                  void* output)
{
    return Convert(Settings(true, sampleRate, bitrate), packed, bytes, output);
}

// On success `*buffer` is replaced by memory from malloc, which the caller has to free; the old
// buffer is not freed. On failure the result is 0 and `*buffer` stays as it was.
std::int32_t OpusEncDec(const OpusCodecSettings* settings, void** buffer, std::int32_t bytes)
try
{
    const std::span<const std::byte> input = Span(*buffer, bytes);
    const Bytes result = settings->decodes ? Unpack(*settings, input) : Pack(*settings, input);
    if (result.empty() || result.size() > std::numeric_limits<std::int32_t>::max())
        return 0;
    void* const copy = std::malloc(result.size());
    if (!copy)
        return 0;
    *buffer = std::memcpy(copy, result.data(), result.size());
    return static_cast<std::int32_t>(result.size());
}
catch (const std::bad_alloc&)
{
    // Pack and Unpack grow vectors, and callers learn of missing memory only through this 0.
    return 0;
}
