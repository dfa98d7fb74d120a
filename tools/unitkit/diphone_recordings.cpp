/*
 * Turns a file of many diphones into samples, pitch marks and spectra. The index behind the first
 * header tells where the filters and the remainder of each diphone lie. The filters are read
 * first, because the remainder becomes sound only by running through them; then the same filters
 * give the marks and the spectra. Whatever doesn't fit the expected form ends in an exception.
 */
#include "unitkit/diphone_recordings.h"

#include "datakit/files.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <sstream>
#include <stdexcept>
#include <string_view>

namespace qlv::unitkit {
namespace {

constexpr std::string_view kHeaderEnd = "EST_Header_End\n";

std::string_view Part(std::string_view bytes, std::size_t offset, std::size_t size)
{
    // The size is compared with what is left behind `offset`, because a sum of both could wrap
    // round for huge numbers and pass.
    if (offset > bytes.size() || size > bytes.size() - offset)
        throw std::runtime_error("diphones that end too early");
    return bytes.substr(offset, size);
}

template<class T>
T Read(std::string_view bytes, std::size_t offset)
{
    T value;
    // Copied, since a number may begin at any byte and needn't be aligned. Its bytes are taken in
    // the machine's own order.
    std::memcpy(&value, Part(bytes, offset, sizeof value).data(), sizeof value);
    return value;
}

// A text header names numbers. What it describes begins behind it.
class CHeader
{
public:
    explicit CHeader(std::string_view bytes) : m_size(bytes.find(kHeaderEnd) + kHeaderEnd.size())
    {
        // If the end isn't found, find returns npos, and adding the 15 characters wraps round to
        // 14. An end that is found gives at least 15.
        if (m_size < kHeaderEnd.size())
            throw std::runtime_error("no file of diphones");
        m_text = bytes.substr(0, m_size);
    }
    std::size_t Size() const { return m_size; }
    // The name counts only with a space behind it, where the number follows; stoul skips the space
    // and stops behind the digits. A name that is missing gives 0, so a header without "NumFrames"
    // has no frames.
    std::size_t Number(const std::string& name) const
    {
        const std::size_t at = m_text.find(name + ' ');
        return at == m_text.npos ? 0 : std::stoul(std::string(m_text.substr(at + name.size(), 20)));
    }

private:
    std::size_t m_size;
    std::string_view m_text;
};

// One filter: each sample is foretold from those before it.
struct Frame
{
    float time;  // seconds
    std::vector<float> weights;
};

std::vector<Frame> ReadFrames(std::string_view bytes)
{
    constexpr std::size_t kBeforeWeights = 3;  // time, a flag, energy

    const CHeader header(bytes);
    // The time and the flag aren't counted among the channels, but the energy is: 17 channels make
    // 19 columns, 16 of them weights.
    const std::size_t columns = header.Number("NumChannels") + 2;
    std::vector<Frame> frames(header.Number("NumFrames"));
    for (std::size_t i = 0; i < frames.size(); ++i)
    {
        // The rows follow each other without gaps, right behind the header.
        const std::size_t row = header.Size() + i * columns * sizeof(float);
        frames[i].time = Read<float>(bytes, row);
        for (std::size_t c = kBeforeWeights; c < columns; ++c)
            frames[i].weights.push_back(Read<float>(bytes, row + c * sizeof(float)));
    }
    return frames;
}

// Companded samples, as telephones use them.
std::vector<float> ReadRemainder(std::string_view bytes)
{
    constexpr std::size_t kCompanded = 1;
    // The header is made of numbers of four bytes, highest byte first, hence the swap. Number 1 is
    // where the samples begin, 2 how many bytes they take, 3 their form and 4 their rate.
    const auto word = [bytes](std::size_t i) { return std::size_t{__builtin_bswap32(Read<std::uint32_t>(bytes, 4 * i))}; };
    if (word(3) != kCompanded || word(4) != kDiphoneRate)
        throw std::runtime_error("diphones in an unknown form");
    std::vector<float> samples;
    for (const char c : Part(bytes, word(1), word(2)))
    {
        // All bits are stored inverted. The lowest four are the step, the next three the power of
        // two, and the highest is the sign. The byte 0xFF becomes code 0 and size 0x84 - 0x84 = 0;
        // the byte 0 becomes code 0xFF and (0x78 + 0x84) * 128 - 0x84 = 32124, negative.
        const unsigned code = ~static_cast<unsigned>(c) & 0xFF;
        const int size = static_cast<int>((((code & 0xF) << 3) + 0x84) << (code >> 4 & 7)) - 0x84;
        samples.push_back(static_cast<float>(code & 0x80 ? -size : size));
    }
    return samples;
}

// Adds to each remainder the weighted samples before it. These must be finished sound already, so
// it works in place and strictly from the front.
std::vector<std::int16_t> Filter(const std::vector<float>& remainder, const std::vector<Frame>& frames)
{
    // Kept as double and unclamped until the end: a value that was cut off here would feed into
    // all that follow.
    std::vector<double> out(remainder.begin(), remainder.end());
    std::size_t frame = 0;
    for (std::size_t n = 0; n < out.size(); ++n)
    {
        const double time = static_cast<double>(n) / kDiphoneRate;
        // The filter nearest in time applies: with frames at 0.010 and 0.020 s the second takes
        // over at 0.015 s. The last one stays until the end.
        while (frame + 1 < frames.size() && time >= (frames[frame].time + frames[frame + 1].time) / 2)
            ++frame;
        const std::vector<float>& weights = frames[frame].weights;
        // The first samples have fewer before them than there are weights.
        for (std::size_t i = 0; i < std::min(n, weights.size()); ++i)
            out[n] += weights[i] * out[n - 1 - i];
    }
    std::vector<std::int16_t> samples(out.size());
    std::ranges::transform(out, samples.begin(), [](double v) { return static_cast<std::int16_t>(std::lround(std::clamp(v, -32768.0, 32767.0))); });
    return samples;
}

// The known recursion from the weights of a linear prediction to its cepstrum: each value needs
// all earlier ones, so the order matters. A single weight of 0.5 gives 0.5, then 1/2 * 0.5 * 0.5 =
// 0.125, and goes on beyond the number of weights.
Spectrum ToSpectrum(const std::vector<float>& weights)
{
    Spectrum cepstrum = {};
    for (std::size_t n = 1; n <= cepstrum.size(); ++n)
    {
        float value = n <= weights.size() ? weights[n - 1] : 0;
        for (std::size_t k = 1; k < n; ++k)
            if (n - k <= weights.size())
                value += static_cast<float>(k) / static_cast<float>(n) * cepstrum[k - 1] * weights[n - k - 1];
        cepstrum[n - 1] = value;
    }
    return cepstrum;
}

}

std::vector<DiphoneRecording> ReadDiphoneRecordings(const std::filesystem::path& file)
{
    const std::string bytes = datakit::LoadFile(file);
    const CHeader header(bytes);

    // Each line of the index: a name, where its filters and its sound begin, and the middle.
    struct Entry
    {
        std::string name;
        std::size_t filters, sound, middle;
    };
    std::istringstream lines(bytes.substr(header.Size()));
    std::vector<Entry> entries(header.Number("NumEntries"));
    for (Entry& entry : entries)
        if (!(lines >> entry.name >> entry.filters >> entry.sound >> entry.middle))
            throw std::runtime_error("diphones without a whole index");
    // The places in the index count from behind its last line. tellg() stands right behind the
    // last number, at the newline that the 1 skips, and counts from the end of the header.
    const std::string_view data = std::string_view(bytes).substr(header.Size() + static_cast<std::size_t>(lines.tellg()) + 1);

    std::vector<DiphoneRecording> recordings;
    for (const Entry& entry : entries)
    {
        // If the sound lies in front of the filters, the difference wraps round to a huge size,
        // and Part throws.
        const std::vector<Frame> frames = ReadFrames(Part(data, entry.filters, entry.sound - entry.filters));
        DiphoneRecording recording{.name = entry.name, .samples = {}, .marks = {}, .spectra = {}, .middle = entry.middle};
        recording.samples = Filter(ReadRemainder(data.substr(entry.sound)), frames);
        for (const Frame& frame : frames)
        {
            recording.marks.push_back(static_cast<std::uint32_t>(std::lround(frame.time * kDiphoneRate)));
            recording.spectra.push_back(ToSpectrum(frame.weights));
        }
        // There must be a mark on each side of the middle: MakeDiphoneVoice takes the spectra next
        // to it, and ChangePitch needs a period in both halves.
        if (recording.middle < 1 || recording.middle + 1 >= frames.size())
            throw std::runtime_error("a diphone without a middle: " + entry.name);
        recordings.push_back(std::move(recording));
    }
    return recordings;
}

}
