#include "datakit/voice.h"

#include "util/numbers.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>
#include <map>
#include <set>
#include <stdexcept>

namespace qlv::datakit {
namespace {

// Trees always look alike, but a compact magic on them would make the reader take
// every later chunk for compact.
constexpr std::uint32_t kPlainMagic = 0xEF000001, kCompactMagic = 0xEFCDAB01, kQuantizedMagic = 0x544E5551;
constexpr std::size_t kMostExponents = 256, kMostInTree = 32'767;
constexpr float kQuantizedDurationScale = 0.9f;  // what the reader multiplies durations by

// Numbers texts in the order in which they are first asked for.
class CTexts
{
public:
    std::uint16_t Id(const std::string& text)
    {
        const auto [entry, added] = m_ids.try_emplace(text, m_texts.size());
        if (added)
            m_texts.push_back(text);
        return static_cast<std::uint16_t>(entry->second);
    }

    const std::vector<std::string>& All() const { return m_texts; }

private:
    std::map<std::string, std::size_t> m_ids;
    std::vector<std::string> m_texts;
};

void WriteChunkHeader(CByteWriter& out, std::uint32_t magic, std::uint64_t size)
{
    out.U32(magic);
    out.U8(0);
    out.U32(static_cast<std::uint32_t>(size));
}

void WriteBlock(CByteWriter& out, std::uint32_t tag, const Bytes& data)
{
    out.U32(0xFF000000);
    out.U32(static_cast<std::uint32_t>(data.size() + 4));
    out.U32(tag);
    out.Append(data);
}

void WriteTrees(CByteWriter& out, const VoiceStream& stream, CTexts& names, CTexts& patterns)
{
    CByteWriter chunk, questions;
    std::size_t patternCount = 0;
    for (const VoiceQuestion& question : stream.questions)
        patternCount += question.patterns.size();
    questions.U32(0xFD000000);
    questions.U16(static_cast<std::uint16_t>(stream.questions.size()));
    questions.U16(static_cast<std::uint16_t>(patternCount));
    for (const VoiceQuestion& question : stream.questions)
    {
        questions.U16(names.Id(question.name));
        questions.U16(static_cast<std::uint16_t>(question.patterns.size()));
        for (const std::string& pattern : question.patterns)
            questions.U16(patterns.Id(pattern));
    }
    questions.U32(0xFC000000);
    WriteBlock(chunk, 0xFE000000, questions.Get());

    for (const VoiceTree& tree : stream.trees)
    {
        CByteWriter nodes;
        nodes.U32(0xFA000000);
        nodes.U8(static_cast<std::uint8_t>(tree.state));
        // A tree of one leaf asks a question whose answer doesn't matter.
        const std::vector<VoiceNode> single = {{.id = 0, .question = 0, .no = 1, .yes = 1}};
        const std::vector<VoiceNode>& all = tree.nodes.empty() ? single : tree.nodes;
        if (std::max(all.size(), tree.pdfs.size()) > kMostInTree)
            throw std::runtime_error("a tree has too many branches");
        nodes.U16(static_cast<std::uint16_t>(all.size()));
        for (const VoiceNode& node : all)
        {
            nodes.U16(static_cast<std::uint16_t>(node.id));
            nodes.U16(names.Id(stream.questions.at(node.question).name));
            nodes.U16(static_cast<std::uint16_t>(node.no));
            nodes.U16(static_cast<std::uint16_t>(node.yes));
            nodes.U8(static_cast<std::uint8_t>((node.yes > 0 ? 1 : 0) | (node.no > 0 ? 2 : 0)));
        }
        nodes.U32(0xF9000000);
        WriteBlock(chunk, 0xFB000000, nodes.Get());
    }
    WriteChunkHeader(out, kPlainMagic, chunk.Size());
    out.Append(chunk.Get());
}

// Packs floats into 16 bits with as few exponents as the values need.
class CFloatPacker
{
public:
    explicit CFloatPacker(const std::vector<float>& values)
    {
        // Rounding may carry into an exponent that no value had, and every further
        // exponent can cost a bit of precision: so go on until nothing changes.
        std::set<int> exponents;
        for (const float value : values)
            exponents.insert(ExponentOf(value));
        for (std::size_t before = 0; before != exponents.size();)
        {
            before = exponents.size();
            m_indexBits = std::bit_width(std::min(before, kMostExponents - 1));
            for (const float value : values)
                exponents.insert(ExponentOf(Round(value)));
        }
        if (exponents.size() > kMostExponents)
            throw std::runtime_error("the values of a stream spread over too many exponents");
        m_exponents.assign(exponents.begin(), exponents.end());
    }

    const std::vector<int>& Exponents() const { return m_exponents; }

    std::uint16_t Pack(float value) const
    {
        const auto bits = std::bit_cast<std::uint32_t>(Round(value));
        const int mantissaBits = 15 - m_indexBits;
        const auto index = std::ranges::lower_bound(m_exponents, static_cast<int>(bits >> 23 & 0xFF)) - m_exponents.begin();
        return static_cast<std::uint16_t>(index << (16 - m_indexBits) | (bits >> 31) << mantissaBits |
                                          (bits >> (23 - mantissaBits) & ((1u << mantissaBits) - 1)));
    }

private:
    static int ExponentOf(float value) { return static_cast<int>(std::bit_cast<std::uint32_t>(value) >> 23 & 0xFF); }

    // To the mantissa bits that are left.
    float Round(float value) const
    {
        const int dropped = 23 - (15 - m_indexBits);
        const std::uint32_t bits = std::bit_cast<std::uint32_t>(value);
        return std::bit_cast<float>((bits + (1u << (dropped - 1))) & ~((1u << dropped) - 1));
    }

    int m_indexBits = 1;
    std::vector<int> m_exponents;
};

// The values of all pdfs, one after the other, and how many there are in each tree.
struct Records
{
    std::uint32_t vectorLength = 0;
    bool voicedWeight = false;
    std::vector<std::uint32_t> counts;
    std::vector<float> values;

    std::size_t Width() const { return 2 * vectorLength + voicedWeight; }
    std::size_t Count() const { return values.size() / Width(); }
};

void WriteCompact(CByteWriter& out, const Records& records)
{
    const CFloatPacker packer(records.values);
    WriteChunkHeader(out, kCompactMagic, 4 * (records.counts.size() + 1 + records.values.size()));
    out.U32(records.vectorLength);
    for (const std::uint32_t count : records.counts)
        out.U32(count);
    out.U8(static_cast<std::uint8_t>(packer.Exponents().size()));  // 256 wraps to 0
    for (const int exponent : packer.Exponents())
        out.U8(static_cast<std::uint8_t>(exponent));
    for (const float value : records.values)
        out.U16(packer.Pack(value));
}

// The entries that stand for many sorted values with the least error.
std::vector<float> Represent(const std::vector<float>& sorted, std::size_t count)
{
    // Half of them start where the values crowd, half at equal steps: a rare long
    // phone matters as much to the ear as a common short one.
    std::vector<float> entries;
    const std::size_t half = count / 2;
    for (std::size_t i = 0; i < half; ++i)
    {
        entries.push_back(sorted[(2 * i + 1) * sorted.size() / count]);
        entries.push_back(std::lerp(sorted.front(), sorted.back(), static_cast<float>(i) / static_cast<float>(half - 1)));
    }
    std::ranges::sort(entries);
    // Then each moves to the middle of the values that it is nearest to.
    for (int round = 0; round < 30; ++round)
        for (std::size_t i = 0, from = 0; i < count; ++i)
        {
            double sum = 0;
            std::size_t to = from;
            for (; to < sorted.size() && (i + 1 == count || sorted[to] - entries[i] <= entries[i + 1] - sorted[to]); ++to)
                sum += sorted[to];
            if (to > from)
                entries[i] = static_cast<float>(sum / static_cast<double>(to - from));
            from = to;
        }
    return entries;
}

// 256 values that stand for all of one position, and the code of each.
struct Codebook
{
    std::vector<float> entries;
    std::vector<std::uint8_t> codes;
};

Codebook MakeCodebook(const std::vector<float>& values)
{
    constexpr std::size_t kEntries = 256;
    std::vector<float> sorted = values;
    std::ranges::sort(sorted);
    std::vector<float> distinct = sorted;
    distinct.erase(std::ranges::unique(distinct).begin(), distinct.end());
    Codebook book;
    book.entries = distinct.size() <= kEntries ? distinct : Represent(sorted, kEntries);
    book.entries.resize(kEntries, book.entries.back());
    for (const float value : values)
    {
        auto at = std::ranges::lower_bound(book.entries, value);
        if (at == book.entries.end() || (at != book.entries.begin() && value - *(at - 1) < *at - value))
            --at;
        book.codes.push_back(static_cast<std::uint8_t>(at - book.entries.begin()));
    }
    return book;
}

void WriteDouble(CByteWriter& out, double value)
{
    const auto bits = std::bit_cast<std::uint64_t>(value);
    out.U32(static_cast<std::uint32_t>(bits));
    out.U32(static_cast<std::uint32_t>(bits >> 32));
}

void WriteQuantized(CByteWriter& out, const Records& records, std::uint32_t stream)
{
    const std::uint32_t length = records.vectorLength;
    const bool variances = stream >= 4;
    // All values of one position: first the means, then what goes with them.
    std::vector<std::vector<float>> positions(2 * length);
    std::vector<float> weights;
    for (std::size_t r = 0; r < records.Count(); ++r)
    {
        const float* const record = &records.values[r * records.Width()];
        for (std::uint32_t i = 0; i < length; ++i)
        {
            float mean = records.voicedWeight ? record[2 * i] : record[i];
            float precision = records.voicedWeight ? record[2 * i + 1] : record[length + i];
            if (stream == 0)
            {
                mean /= kQuantizedDurationScale;
                precision /= kQuantizedDurationScale;
            }
            else if (!variances)
                precision = Inverse(precision);
            positions[i].push_back(mean);
            positions[length + i].push_back(precision);
        }
        if (records.voicedWeight)
            weights.push_back(record[2 * length]);
    }

    CByteWriter body;
    body.U32(length);
    for (const std::uint32_t count : records.counts)
        body.U32(count);
    body.U32(256);
    body.U8(variances ? 0 : 1);
    std::vector<std::vector<std::uint8_t>> codes;
    const auto stepCodes = [](const std::vector<float>& values, double base, double step) {
        std::vector<std::uint8_t> result;
        for (const float value : values)
            result.push_back(static_cast<std::uint8_t>(step > 0 ? std::lround((value - base) / step) : 0));
        return result;
    };
    const auto range = [](const std::vector<float>& values) {
        const auto [least, most] = std::ranges::minmax(values);
        return std::pair<double, double>(least, (most - least) / 255.0);
    };
    if (variances)
    {
        for (const std::vector<float>& values : positions)
            WriteDouble(body, range(values).first);
        for (const std::vector<float>& values : positions)
        {
            const auto [base, step] = range(values);
            WriteDouble(body, step);
            codes.push_back(stepCodes(values, base, step));
        }
    }
    else
    {
        for (const std::vector<float>& values : positions)
        {
            Codebook book = MakeCodebook(values);
            for (const float entry : book.entries)
                body.F32(entry);
            codes.push_back(std::move(book.codes));
        }
        if (records.voicedWeight)
        {
            const auto [base, step] = range(weights);
            WriteDouble(body, base);
            WriteDouble(body, step);
            codes.insert(codes.begin(), stepCodes(weights, base, step));
        }
    }
    for (std::size_t r = 0; r < records.Count(); ++r)
        for (const std::vector<std::uint8_t>& position : codes)
            body.U8(position[r]);
    WriteChunkHeader(out, kQuantizedMagic, body.Size());
    out.Append(body.Get());
}

}

bool Fits(std::string_view pattern, std::string_view label)
{
    if (pattern.empty())
        return label.empty();
    if (pattern[0] == '*')
        return Fits(pattern.substr(1), label) || (!label.empty() && Fits(pattern, label.substr(1)));
    return !label.empty() && (pattern[0] == '?' || pattern[0] == label[0]) && Fits(pattern.substr(1), label.substr(1));
}

VoiceFiles WriteVoice(const VoiceModel& voice, VoiceForm form)
{
    CTexts names, patterns;
    CByteWriter trees, pdfs;
    const auto writePdfs = [&](const Records& records, std::uint32_t stream) {
        if (form == VoiceForm::Compact)
            WriteCompact(pdfs, records);
        else
            WriteQuantized(pdfs, records, stream);
    };
    for (std::uint32_t s = 0; s < 4; ++s)
    {
        const VoiceStream& stream = s == 0 ? voice.durations : voice.parameters[s - 1];
        WriteTrees(trees, stream, names, patterns);
        Records records;
        records.voicedWeight = s == 2;
        for (const VoiceTree& tree : stream.trees)
        {
            records.counts.push_back(static_cast<std::uint32_t>(tree.pdfs.size()));
            for (const std::vector<float>& pdf : tree.pdfs)
            {
                records.vectorLength = static_cast<std::uint32_t>(pdf.size() / 2);
                records.values.insert(records.values.end(), pdf.begin(), pdf.end());
            }
        }
        writePdfs(records, s);
    }
    // Readers know a stream's variances only by their place.
    if (!std::ranges::is_partitioned(voice.variances, [](const auto& values) { return !values.empty(); }))
        throw std::runtime_error("a stream has global variances, but one before it has none");
    for (std::uint32_t s = 0; s < 3; ++s)
        if (!voice.variances[s].empty())
            writePdfs({static_cast<std::uint32_t>(voice.variances[s].size() / 2), false, {1}, voice.variances[s]}, 4 + s);

    // The texts come last, when every question has asked for its number.
    CByteWriter texts, offsets;
    const std::size_t count = names.All().size() + patterns.All().size();
    for (const std::vector<std::string>* list : {&names.All(), &patterns.All()})
        for (const std::string& text : *list)
        {
            const std::size_t offset = 2 * count + texts.Size();
            if (offset > std::numeric_limits<std::uint16_t>::max())
                throw std::runtime_error("the texts of the questions are too long together");
            offsets.U16(static_cast<std::uint16_t>(offset));
            texts.TextZ(text);
        }
    CByteWriter tokens;
    tokens.U16(static_cast<std::uint16_t>(names.All().size()));
    tokens.U16(static_cast<std::uint16_t>(patterns.All().size()));
    tokens.Append(offsets.Get());
    tokens.Append(texts.Get());
    VoiceFiles files{trees.Take(), tokens.Take(), pdfs.Take()};
    XOR_MASK(files.tokens.data(), static_cast<std::uint32_t>(files.tokens.size()));
    return files;
}

}
