#include "synth/pdfs.h"

#include "util/byte_reader.h"

#include <algorithm>
#include <array>
#include <cstring>

namespace qlv::synth {
namespace {

constexpr std::uint32_t kCodebookSize = 256;
constexpr std::uint32_t kLongest = 120;  // VectorLength()
constexpr float kDurationScale = 0.9f;  // quantized durations are stored longer than they sound

// The codes tell form and step: 40x compact in memory, 50x on demand, 60x and
// 70x the same for quantized ones.
constexpr std::uint32_t kCompactInMemory = 400, kCompactOnDemand = 500;
constexpr std::uint32_t kQuantizedInMemory = 600, kQuantizedOnDemand = 700;

bool IsVariance(Stream stream) { return stream >= Stream::SpectrumVariance; }

bool IsKnownLength(Stream stream, std::uint32_t length, bool compact, bool inMemory)
{
    switch (stream)
    {
    case Stream::Duration: return length == 5;
    case Stream::Spectrum: return length == 75 || (length == 120 && compact && inMemory);
    case Stream::LogF0: return length == 3;
    case Stream::Bands: return length == 15 || (length == 18 && compact && !inMemory);
    case Stream::SpectrumVariance: return length == 25;
    case Stream::LogF0Variance: return length == 1;
    case Stream::BandsVariance: return length == 5 || (length == 6 && compact && !inMemory);
    }
    return false;
}

}

// Reads numbers one after the other from the file.
class CPdfs::CReader
{
public:
    CReader(const util::CRegionFile& file, std::uint64_t position) : m_file(file), m_position(position) {}

    template<class T>
    [[nodiscard]] bool Read(T& value)
    {
        return ReadBytes(std::as_writable_bytes(std::span(&value, 1)));
    }

    [[nodiscard]] bool ReadBytes(std::span<std::byte> bytes)
    {
        if (!m_file.ReadAt(m_position, bytes))
            return false;
        m_position += bytes.size();
        return true;
    }

    std::uint64_t Position() const { return m_position; }
    std::uint64_t Left() const { return m_file.Size() - m_position; }

private:
    const util::CRegionFile& m_file;
    std::uint64_t m_position;
};

// How many pdfs each tree has.
std::uint32_t CPdfs::ReadCounts(CReader& in, std::uint32_t treeCount, std::uint32_t code)
{
    // Each tree takes four bytes here, so a damaged count ends before it costs memory.
    if (std::uint64_t{treeCount} * 4 > in.Left())
        return code + 3;
    m_firstOfTree.assign(1, 0);
    std::uint64_t total = 0;
    for (std::uint32_t t = 0; t < treeCount; ++t)
    {
        std::uint32_t count = 0;
        if (!in.Read(count))
            return code + 3;
        if (count < 1 || (total += count) > in.Left())
            return code + 4;
        m_firstOfTree.push_back(static_cast<std::uint32_t>(total));
    }
    return total == 0 ? code + 4 : 0;
}

// What decodes 16-bit floats.
std::uint32_t CPdfs::ReadExponents(CReader& in, std::uint32_t code)
{
    std::uint8_t exponents = 0;
    if (!in.Read(exponents))
        return code + 5;
    m_decoder.m_table_count = exponents;
    m_decoder.m_table_bytes = exponents == 0 ? 256 : exponents;
    if (!in.ReadBytes(std::as_writable_bytes(std::span(m_decoder.m_exponents).first(m_decoder.m_table_bytes))))
        return code + 6;
    Set_WordToFloatInfo(&m_decoder);
    return 0;
}

// What stands before the tables of quantized pdfs.
std::uint32_t CPdfs::ReadCodebookSizes(CReader& in, std::uint32_t code)
{
    std::uint32_t codebookSize = 0;
    std::uint8_t codebooks = 0;
    if (!in.Read(codebookSize))
        return code + 5;
    if (!in.Read(codebooks))
        return code + 6;
    if (codebookSize != kCodebookSize)
        return code + 7;
    if ((codebooks != 0) == IsVariance(m_stream))
        return code + 8 + static_cast<std::uint32_t>(m_stream);
    // Two doubles for each value, or a codebook for each and two doubles for the weight.
    m_tableBytes = IsVariance(m_stream) ? 32ull * m_length : 2ull * m_length * kCodebookSize * 4 + m_weights * 16;
    return 0;
}

std::uint32_t CPdfs::Load(const util::CRegionFile& file, std::uint64_t& position, Stream stream, PdfForm form,
                          std::uint32_t treeCount, std::uint32_t chunkSize, bool inMemory)
{
    const bool compact = form == PdfForm::Compact;
    const std::uint32_t code = compact ? (inMemory ? kCompactInMemory : kCompactOnDemand)
                                       : (inMemory ? kQuantizedInMemory : kQuantizedOnDemand);
    *this = {};
    m_stream = stream;
    m_form = form;
    m_weights = stream == Stream::LogF0;

    CReader in(file, position);
    if (!in.Read(m_length))
        return code;
    if (m_length < 1)
        return code + 1;
    if (!IsKnownLength(stream, m_length, compact, inMemory))
        return code + 2;
    if (const std::uint32_t result = ReadCounts(in, treeCount, code))
        return result;
    if (const std::uint32_t result = compact ? ReadExponents(in, code) : ReadCodebookSizes(in, code))
        return result;

    m_offset = in.Position();
    const std::uint64_t values = std::uint64_t{Count()} * ValuesPerRecord();
    const std::uint64_t bytes = m_tableBytes + values * CodeBytes();
    const std::uint32_t cutOff = code + (!compact ? 15 : inMemory ? 7 : 8);
    if (bytes > in.Left())
        return cutOff;
    if (inMemory)
    {
        // The size of a compact chunk is that of the decoded values with their counts.
        const std::uint64_t counts = 4 * (std::uint64_t{treeCount} + 1);
        if (chunkSize != counts + (compact ? 4 * values : 5 + bytes))
            return code + (compact ? 8 : 16);
        m_mapped = file.Map();
        if (m_mapped.Bytes().size() < m_offset + bytes)
            return cutOff;
        m_bytes = m_mapped.Bytes().subspan(m_offset, bytes);
    }
    else
        m_file = &file;
    position = m_offset + bytes;
    return 0;
}

// Reads from the tables and records, in memory or file.
bool CPdfs::Fetch(std::uint64_t offset, std::span<std::byte> target) const
{
    if (m_file)
        return m_file->ReadAt(m_offset + offset, target);
    std::copy_n(m_bytes.begin() + static_cast<std::ptrdiff_t>(offset), target.size(), target.begin());
    return true;
}

// A number of the tables, from the file if they aren't given; 0 if it can't be read.
template<class T>
T CPdfs::Stored(std::span<const std::byte> tables, std::uint64_t offset) const
{
    T value;
    if (tables.empty())
        return Fetch(offset, std::as_writable_bytes(std::span(&value, 1))) ? value : T{};
    std::memcpy(&value, &tables[offset], sizeof value);
    return value;
}

std::vector<std::byte> CPdfs::ReadTables() const
{
    std::vector<std::byte> tables(m_file ? m_tableBytes : 0);
    if (!tables.empty() && !Fetch(0, tables))
        tables.clear();
    return tables;
}

CPdfs::Places CPdfs::Order() const
{
    if (m_form == PdfForm::Quantized)
        return {.mean = m_weights, .precision = m_weights + m_length, .step = 1, .weight = 0};
    if (m_weights)
        return {.mean = 0, .precision = 1, .step = 2, .weight = 2 * m_length};
    return {.mean = 0, .precision = m_length, .step = 1, .weight = 0};
}

float CPdfs::Value(std::uint32_t record, std::uint32_t position) const
{
    const std::uint64_t index = std::uint64_t{record} * ValuesPerRecord() + position;
    std::uint16_t code = 0;
    const auto bytes = std::as_writable_bytes(std::span(&code, 1)).first(CodeBytes());
    return Fetch(m_tableBytes + index * CodeBytes(), bytes) ? Decode(position, code, m_bytes) : 0;
}

// What a code stands for at a position of a record.
float CPdfs::Decode(std::uint32_t position, std::uint16_t code, std::span<const std::byte> tables) const
{
    if (m_form == PdfForm::Compact)
        return util::Unpack(m_decoder, code);
    const auto stepped = [&](std::uint64_t base, std::uint64_t step) {
        return static_cast<float>(Stored<double>(tables, base)) + static_cast<float>(Stored<double>(tables, step)) * code;
    };
    if (position < m_weights)
        return stepped(m_tableBytes - 16, m_tableBytes - 8);
    position -= m_weights;
    if (IsVariance(m_stream))
        return stepped(position * 8ull, (2ull * m_length + position) * 8);
    const auto value = Stored<float>(tables, (std::uint64_t{position} * kCodebookSize + code) * 4);
    if (m_stream == Stream::Duration)
        return kDurationScale * value;
    return position < m_length ? value : Inverse(value);  // the codebooks hold variances
}

void CPdfs::Read(std::uint32_t record, std::span<float> means, std::span<float> precisions,
                 std::span<const std::byte> tables) const
{
    const Places order = Order();
    const auto readEach = [&](const auto& value) {
        for (std::uint32_t i = 0; i < m_length; ++i)
        {
            means[i] = value(order.mean + i * order.step);
            precisions[i] = value(order.precision + i * order.step);
        }
    };
    // The whole record at once: a read of a file costs more than all the decoding.
    std::array<std::byte, 2 * (2 * kLongest + 1)> bytes;
    const std::span<std::byte> codes = std::span(bytes).first(ValuesPerRecord() * CodeBytes());
    if (!Fetch(m_tableBytes + std::uint64_t{record} * codes.size(), codes))
        return readEach([](std::uint32_t) { return 0.0f; });
    if (m_form == PdfForm::Compact)
        return readEach([&](std::uint32_t position) { return util::Unpack(m_decoder, util::Load<std::uint16_t>(&codes[position * 2])); });
    if (tables.empty())
        tables = m_bytes;
    readEach([&](std::uint32_t position) { return Decode(position, std::to_integer<std::uint16_t>(codes[position]), tables); });
}

}
