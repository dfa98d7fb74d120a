// The Gaussians of one stream of a voice: means, precisions (1 / variance) and,
// for log F0, the weight of the voiced space. They are stored as 16-bit floats or
// as bytes into codebooks, and either live in memory or are read from the file
// value by value.
#pragma once

#include "util/numbers.h"
#include "util/region_file.h"

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::synth {

enum class Stream : std::uint32_t
{
    Duration,
    Spectrum,
    LogF0,
    Bands,
    SpectrumVariance,  // global variances: how much a trajectory moves in a sentence
    LogF0Variance,
    BandsVariance,
};

enum class PdfForm
{
    Compact,   // 16-bit floats
    Quantized  // bytes into codebooks, or steps above a base
};

class CPdfs
{
public:
    // Reads the chunk body at `position` of the file and moves `position` behind it.
    // `treeCount` trees share the pdfs; `chunkSize` comes from the chunk's header.
    // On demand, `file` must outlive the pdfs. Answers 0 or a code that tells the
    // place of the damage.
    std::uint32_t Load(const util::CRegionFile& file, std::uint64_t& position, Stream stream, PdfForm form,
                       std::uint32_t treeCount, std::uint32_t chunkSize, bool inMemory);

    std::uint32_t VectorLength() const { return m_length; }
    std::uint32_t Count() const { return m_firstOfTree.empty() ? 0 : m_firstOfTree.back(); }
    std::uint32_t CountOfTree(std::uint32_t tree) const { return m_firstOfTree[tree + 1] - m_firstOfTree[tree]; }
    bool HasVoicedWeight() const { return m_weights == 1; }

    // The record of pdf `number`, from 1, of a tree.
    std::uint32_t Record(std::uint32_t tree, std::uint32_t number) const { return m_firstOfTree[tree] + number - 1; }

    float Mean(std::uint32_t record, std::uint32_t index) const { return Value(record, Order().mean + index * Order().step); }
    float Precision(std::uint32_t record, std::uint32_t index) const { return Value(record, Order().precision + index * Order().step); }
    float VoicedWeight(std::uint32_t record) const { return Value(record, Order().weight); }

    // All VectorLength() means and precisions at once. Whoever reads many records hands
    // in the tables, which quantized pdfs on demand would else look up in the file for
    // each value.
    void Read(std::uint32_t record, std::span<float> means, std::span<float> precisions,
              std::span<const std::byte> tables = {}) const;
    std::vector<std::byte> ReadTables() const;  // empty where there are none, or none on demand

private:
    class CReader;

    // Parts of Load: 0, or a code of those that begin at `code`.
    std::uint32_t ReadCounts(CReader& in, std::uint32_t treeCount, std::uint32_t code);
    std::uint32_t ReadExponents(CReader& in, std::uint32_t code);
    std::uint32_t ReadCodebookSizes(CReader& in, std::uint32_t code);

    bool Fetch(std::uint64_t offset, std::span<std::byte> target) const;
    template<class T>
    T Stored(std::span<const std::byte> tables, std::uint64_t offset) const;
    float Value(std::uint32_t record, std::uint32_t position) const;
    float Decode(std::uint32_t position, std::uint16_t code, std::span<const std::byte> tables) const;

    // Where in a record the first mean and precision stand, how far it is to the next,
    // and where the voiced weight is.
    struct Places
    {
        std::uint32_t mean, precision, step, weight;
    };
    Places Order() const;
    std::uint32_t ValuesPerRecord() const { return 2 * m_length + m_weights; }
    std::uint32_t CodeBytes() const { return m_form == PdfForm::Compact ? 2 : 1; }

    Stream m_stream = Stream::Duration;
    PdfForm m_form = PdfForm::Compact;
    std::uint32_t m_length = 0;
    std::uint32_t m_weights = 0;                // 1 where a record has a voiced weight
    std::vector<std::uint32_t> m_firstOfTree;   // and the total at the end

    const util::CRegionFile* m_file = nullptr;  // null when all is in memory
    std::uint64_t m_offset = 0;                 // of the first code, or of the tables
    WordToFloatInfo m_decoder{};
    util::CMappedRegion m_mapped;               // in memory: the file
    std::span<const std::byte> m_bytes;         // of it, tables, then records
    std::uint64_t m_tableBytes = 0;
};

}
