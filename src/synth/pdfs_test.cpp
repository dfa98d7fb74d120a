#include "synth/pdfs.h"

#include "datakit/byte_writer.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <string>

using namespace qlv;
using namespace qlv::synth;

namespace {

// A file that vanishes with its last reader.
util::CRegionFile FileOf(const datakit::Bytes& bytes)
{
    const std::unique_ptr<FILE, int (*)(FILE*)> file(std::tmpfile(), fclose);
    std::fwrite(bytes.data(), 1, bytes.size(), file.get());
    std::fflush(file.get());
    return *util::CRegionFile::Open(fileno(file.get()), 0, bytes.size());
}

constexpr PdfForm kCompact = PdfForm::Compact, kQuantized = PdfForm::Quantized;

}

TEST(Pdfs, AcceptWhatTheyCanRead)
{
    struct Case
    {
        const char* why;
        Stream stream;
        PdfForm form;
        bool inMemory;
        std::uint32_t length, result;
        std::uint32_t pdfs = 1;
        std::uint32_t sizeError = 0;
        std::uint32_t codebookSize = 256;
        bool wrongTables = false;
    };
    for (const Case& c : {
             Case{"25 coefficients", Stream::Spectrum, kCompact, true, 75, 0},
             {"40 coefficients", Stream::Spectrum, kCompact, true, 120, 0},
             {"but not on demand", Stream::Spectrum, kCompact, false, 120, 502},
             {"nor quantized", Stream::Spectrum, kQuantized, true, 120, 602},
             {"windows forgotten", Stream::Spectrum, kCompact, true, 40, 402},
             {"six bands", Stream::Bands, kCompact, false, 18, 0},
             {"but not in memory", Stream::Bands, kCompact, true, 18, 402},
             {"no values", Stream::Duration, kCompact, true, 0, 401},
             {"no pdfs", Stream::Duration, kCompact, true, 5, 404, 0},
             {"more pdfs than bytes", Stream::Duration, kCompact, true, 5, 404, 0xFFFFFFFF},
             {"compact size", Stream::LogF0, kCompact, true, 3, 408, 1, 4},
             {"quantized size", Stream::LogF0, kQuantized, true, 3, 616, 1, 1},
             {"codebook size", Stream::Bands, kQuantized, false, 15, 707, 1, 0, 255},
             {"durations without codebooks", Stream::Duration, kQuantized, true, 5, 608, 1, 0, 256, true},
             {"log F0 without codebooks", Stream::LogF0, kQuantized, false, 3, 710, 1, 0, 256, true},
             {"variances with codebooks", Stream::BandsVariance, kQuantized, true, 5, 614, 1, 0, 256, true},
         })
    {
        const std::uint32_t values = 2 * c.length + (c.stream == Stream::LogF0);
        const bool variance = c.stream >= Stream::SpectrumVariance;
        datakit::CByteWriter out;
        out.U32(c.length);
        out.U32(c.pdfs);
        if (c.form == kCompact)
        {
            out.U8(1);
            out.U8(127);
            out.Append(datakit::Bytes(values * 2));
        }
        else
        {
            out.U32(c.codebookSize);
            out.U8(variance == c.wrongTables);
            out.Append(datakit::Bytes((variance ? 32 : 2048) * c.length + (c.stream == Stream::LogF0 ? 16 : 0) + values));
        }
        const std::size_t size = c.form == kCompact ? 4 * (2 + values) : out.Size();
        const util::CRegionFile file = FileOf(out.Get());
        CPdfs pdfs;
        std::uint64_t position = 0;
        EXPECT_EQ(pdfs.Load(file, position, c.stream, c.form, 1, static_cast<std::uint32_t>(size) + c.sizeError, c.inMemory),
                  c.result)
            << c.why;
        EXPECT_EQ(position, c.result == 0 ? out.Size() : 0) << c.why;
    }
}

TEST(Pdfs, ReadAllExponents)
{
    // 256 exponents, written as 0, leave 7 bits of mantissa: -1.5 is 7F, 1, 1000000.
    datakit::CByteWriter out;
    out.U32(1);
    out.U32(1);
    out.U8(0);
    for (int exponent = 0; exponent < 256; ++exponent)
        out.U8(static_cast<std::uint8_t>(exponent));
    out.U16(0x7FC0);
    out.U16(0x8000);
    const util::CRegionFile file = FileOf(out.Get());
    for (const bool inMemory : {true, false})
    {
        CPdfs pdfs;
        std::uint64_t position = 0;
        ASSERT_EQ(pdfs.Load(file, position, Stream::LogF0Variance, kCompact, 1, 16, inMemory), 0u);
        EXPECT_EQ(pdfs.Mean(0, 0), -1.5f);
        EXPECT_EQ(pdfs.Precision(0, 0), 2.0f);
    }
}

// Entry c of codebook p is p + c / 4, and steps are 1 / 2 above a base of p.
TEST(Pdfs, DecodeQuantizedRecords)
{
    struct Case { const char* why; Stream stream; std::uint32_t length; float mean, precision, weight; };
    for (const Case& c : {Case{"durations sound shorter", Stream::Duration, 5, 0.9f * 1.5f, 0.9f * 7.75f, 0},
                          {"variances become precisions", Stream::Bands, 15, 1.5f, 1 / 20.25f, 0},
                          {"the weight comes first", Stream::LogF0, 3, 1.75f, 1 / 5.5f, 0.5f},
                          {"steps above a base", Stream::BandsVariance, 5, 2, 9.5f, 0}})
    {
        const bool steps = c.stream == Stream::BandsVariance, weight = c.stream == Stream::LogF0;
        datakit::CByteWriter out;
        const auto writeDouble = [&](double value) { out.Append(std::as_bytes(std::span(&value, 1))); };
        out.U32(c.length);
        out.U32(2);
        out.U32(256);
        out.U8(!steps);
        for (std::uint32_t p = 0; p < 2 * c.length; ++p)
            if (steps)
                writeDouble(p);
            else
                for (int code = 0; code < 256; ++code)
                    out.F32(static_cast<float>(p) + static_cast<float>(code) / 4);
        for (std::uint32_t p = 0; p < 2 * c.length && steps; ++p)
            writeDouble(0.5);
        if (weight)
        {
            writeDouble(0.25);
            writeDouble(0.125);
        }
        // The first record is all zeros; the second counts up from 1.
        const std::uint32_t codes = 2 * c.length + weight;
        out.Append(datakit::Bytes(codes));
        for (std::uint32_t i = 0; i < codes; ++i)
            out.U8(static_cast<std::uint8_t>(i + 1));
        const util::CRegionFile file = FileOf(out.Get());
        for (const bool inMemory : {true, false})
        {
            CPdfs pdfs;
            std::uint64_t position = 0;
            ASSERT_EQ(pdfs.Load(file, position, c.stream, kQuantized, 1, static_cast<std::uint32_t>(out.Size()), inMemory), 0u) << c.why;
            EXPECT_FLOAT_EQ(pdfs.Mean(1, 1), c.mean) << c.why;
            EXPECT_FLOAT_EQ(pdfs.Precision(1, 1), c.precision) << c.why;
            if (weight)
            {
                EXPECT_FLOAT_EQ(pdfs.VoicedWeight(1), 0.25f + 0.125f) << c.why;
            }
        }
    }
}
