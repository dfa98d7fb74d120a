#include "synth/model.h"

#include "datakit/byte_writer.h"
#include "datakit/hostile.h"
#include "datakit/stream.h"
#include "synth/test_voice.h"

#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <fcntl.h>

using namespace qlv;
using namespace qlv::synth;

TEST(Model, KnowsVoicingByRule)
{
    struct Case { const char* label; std::uint32_t language; _etypeVOICE voice; };
    constexpr Case kCases[] = {
        {"x^x-aa+b", LANGUAGE_ko_KR, VOICE_voiced},   {"x^x-aa+b", LANGUAGE_en_US, VOICE_voiced},
        {"x^x-k+a", LANGUAGE_ko_KR, VOICE_unvoiced},  {"x^x-k+a", LANGUAGE_en_US, VOICE_unvoiced},
        {"x^x-aa+b", LANGUAGE_de_DE, VOICE_by_model}, {"x^x-axr+b", LANGUAGE_en_US, VOICE_voiced},
        {"x^x-m+b", LANGUAGE_en_US, VOICE_by_model},  {"x^x-a:b", LANGUAGE_en_US, VOICE_unvoiced},
        {"x^x-g:b", LANGUAGE_ko_KR, VOICE_by_model},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(_GetVocalSound(c.label, c.language), c.voice) << c.label << " " << c.language;
}

TEST(Model, FindsTheSamePdfsInEveryForm)
{
    struct Case { const char* why; datakit::VoiceForm form; std::uint32_t inMemory; bool byDescriptor; };
    for (const Case& c : {Case{"compact", datakit::VoiceForm::Compact, 1, false},
                          {"compact on demand", datakit::VoiceForm::Compact, 0, false},
                          {"quantized", datakit::VoiceForm::Quantized, 1, false},
                          {"quantized on demand", datakit::VoiceForm::Quantized, 0, false},
                          {"by descriptor", datakit::VoiceForm::Compact, 1, true}})
    {
        datakit::VoiceModel source = MakeTestVoice();
        source.variances[0] = std::vector<float>(50, 0.5f);
        CTestVoice voice(source, c.form);
        _sTypeModelFiles& files = *voice.config.GetModelFiles();
        files.m_pdfs_in_memory = c.inMemory;
        std::vector<int> descriptors;
        if (c.byDescriptor)
        {
            files.m_by_descriptor = 1;
            // One after the other in one file, as in an app's archive.
            const std::filesystem::path all = voice.folder / "all";
            std::ofstream archive(all, std::ios::binary);
            archive << "a head";
            for (const std::string* path : {&files.m_dt, &files.m_qs, &files.m_am, &files.m_cfg})
            {
                const auto offset = static_cast<std::uint64_t>(archive.tellp());
                archive << std::ifstream(*path, std::ios::binary).rdbuf() << std::flush;
                descriptors.push_back(open(all.c_str(), O_RDONLY));
                const auto type = static_cast<std::uint32_t>(descriptors.size());
                files.m_descriptors[type - 1] = {nullptr, type, descriptors.back(), offset, std::filesystem::file_size(*path)};
            }
        }
        CModel model(&voice.config);
        ASSERT_EQ(model.Load(), 0u) << c.why;
        EXPECT_EQ(model.Load(), kModelLoaded);

        CModel::CLookup lookup(model);
        lookup.SetLabel("x^x-a+s");
        EXPECT_NEAR(model.Durations().Mean(lookup.DurationPdf(), 2), 8, 0.01) << c.why;
        EXPECT_NEAR(model.Parameters(0).Mean(lookup.ParameterPdf(0, 4), 1), 1.5, 0.01) << c.why;
        EXPECT_NEAR(model.Parameters(0).Precision(lookup.ParameterPdf(0, 4), 1), 10, 0.05) << c.why;
        EXPECT_NEAR(model.Parameters(1).VoicedWeight(lookup.ParameterPdf(1, 4)), 0.98, 0.002) << c.why;
        lookup.SetLabel("x^x-sh+s");
        EXPECT_NEAR(model.Parameters(0).Mean(lookup.ParameterPdf(0, 6), 1), -1.5, 0.01) << c.why;

        std::array<float, 75> means, precisions;
        model.Parameters(0).Read(lookup.ParameterPdf(0, 6), means, precisions, model.Parameters(0).ReadTables());
        EXPECT_NEAR(means[1], -1.5, 0.01) << c.why;
        EXPECT_NEAR(precisions[74], 10, 0.05) << c.why;
        model.MODEL_CopyDurations("x^x-a+s", means, precisions);
        EXPECT_NEAR(means[2], 8, 0.01) << c.why;
        model.MODEL_CopyParameters("x^x-sh+s", means, precisions, nullptr, 0, 6);
        EXPECT_NEAR(means[1], -1.5, 0.01) << c.why;
        EXPECT_NEAR(precisions[74], 10, 0.05) << c.why;
        float weight = 0;
        model.MODEL_CopyParameters("x^x-a+s", means, precisions, &weight, 1, 6);
        EXPECT_NEAR(means[0], std::log(125), 0.01) << c.why;
        EXPECT_NEAR(precisions[2], 1e4, 10) << c.why;
        EXPECT_NEAR(weight, 0.98, 0.002) << c.why;
        model.MODEL_CopyParameters("x^x-a+s", means, precisions, &weight, 2, 6);
        EXPECT_EQ(weight, -1) << c.why;

        EXPECT_TRUE(model.MODEL_bUseGv(0));
        EXPECT_FALSE(model.MODEL_bUseGv(1));
        EXPECT_NEAR(model.MODEL_GetGvMean(0, 24), 0.5, 0.01) << c.why;

        // The host's descriptors still serve a second load.
        model.Unload();
        EXPECT_EQ(model.Load(), 0u) << c.why;
        for (const int descriptor : descriptors)
            close(descriptor);
    }
}

TEST(Model, AFormHoldsForLaterChunks)
{
    constexpr std::uint32_t kPlain = 0xEF000000, kCompact = 0xEFCDAB01, kUnknown = 0xEF000005;
    struct Case { const char* why; std::uint32_t treeMagic, pdfMagic, result; };
    for (const Case& c : {Case{"told by the first trees", kCompact, kPlain, 0},
                          {"never told", kPlain, kPlain, 230},
                          {"unknown", kCompact, kUnknown, 230}})
    {
        CTestVoice voice;
        datakit::VoiceFiles files = datakit::WriteVoice(MakeTestVoice());
        std::memcpy(files.trees.data(), &c.treeMagic, 4);
        std::memcpy(files.pdfs.data(), &c.pdfMagic, 4);
        voice.Write("v.dt", files.trees);
        voice.Write("v.am", files.pdfs);
        CModel model(&voice.config);
        EXPECT_EQ(model.Load(), c.result) << c.why;
        EXPECT_EQ(model.bLoaded(), c.result == 0) << c.why;
    }
}

TEST(Model, QuestionsMayComeInSeveralBlocks)
{
    datakit::CByteWriter chunk;
    const auto begin = [&](std::uint32_t bytes, std::uint32_t tag, std::uint32_t open) {
        for (const std::uint32_t number : {0xFF000000, bytes, tag, open})
            chunk.U32(number);
    };
    for (const std::uint16_t id : {0, 1})
    {
        begin(22, 0xFE000000, 0xFD000000);
        for (const std::uint16_t number : {1, 1, int{id}, 1, int{id}})  // it asks for the pattern of its own number
            chunk.U16(number);
        chunk.U32(0xFC000000);
    }
    begin(33, 0xFB000000, 0xFA000000);
    chunk.U8(2);
    chunk.U16(2);
    for (const auto& [id, question, no, yes, leaves] : {std::array{0, 0, -1, 1, 1}, {-1, 1, 2, 3, 3}})
    {
        for (const int number : {id, question, no, yes})
            chunk.U16(static_cast<std::uint16_t>(number));
        chunk.U8(static_cast<std::uint8_t>(leaves));
    }
    chunk.U32(0xF9000000);

    CTrees trees;
    ASSERT_EQ(trees.Parse(chunk.Get(), 2, 2), 0u);
    EXPECT_EQ(trees.Find(0, [](std::uint16_t pattern) { return pattern == 0; }), 1u);
    EXPECT_EQ(trees.Find(0, [](std::uint16_t pattern) { return pattern == 1; }), 3u);
}

TEST(Model, CodebooksServeRareValuesToo)
{
    datakit::VoiceModel source = MakeTestVoice();
    std::vector<std::vector<float>>& pdfs = source.durations.trees[0].pdfs;
    for (int i = 0; i < 1000; ++i)
        pdfs.emplace_back(10, i % 100 == 0 ? 50 + 0.05f * static_cast<float>(i) : 3 + 0.004f * static_cast<float>(i));
    CTestVoice voice(source, datakit::VoiceForm::Quantized);
    CModel model(&voice.config);
    ASSERT_EQ(model.Load(), 0u);
    for (std::uint32_t i = 0; i < pdfs.size(); ++i)
        EXPECT_NEAR(model.Durations().Mean(i, 0), pdfs[i][0], 0.1) << i;
}

TEST(Model, TakesWindowsThatFit)
{
    CTestVoice voice;
    CModel model(&voice.config);
    struct Case { const char* why; std::uint32_t stream; std::uint32_t halfWidth; std::int32_t left; std::size_t size; bool taken; };
    for (const Case& c : {Case{"wider", 2, 2, -2, 88, true}, {"cut short", 2, 2, -2, 87, false}, {"beyond its width", 2, 1, -2, 88, false},
                          {"too wide", 2, 3, -3, 88, false}, {"of a stream that has none", 4, 2, -2, 88, false}})
    {
        config::StaticWindow window;
        window.m_half_width = c.halfWidth;
        window.m_left[1] = c.left;
        model.MODEL_LoadStaticWindow(datakit::OpenBytes(std::as_bytes(std::span(&window, 1)).first(c.size)).get(), c.stream);
        EXPECT_EQ(model.MODEL_Window(1).m_left[1] == c.left, c.taken) << c.why;

        std::array<char, 88> written = {};
        const datakit::Stream file(fmemopen(written.data(), written.size(), "wb"), fclose);
        std::setbuf(file.get(), nullptr);
        model.MODEL_SaveStaticWindow(file.get(), c.stream);
        EXPECT_EQ(std::memcmp(written.data(), &window, sizeof window) == 0, c.taken) << c.why;
        const config::StaticWindow usual;
        model.MODEL_LoadStaticWindow(datakit::OpenBytes(std::as_bytes(std::span(&usual, 1))).get(), 2);
    }
}

TEST(Model, TellsWhatIsMissing)
{
    CTestVoice voice;
    _sTypeModelFiles& files = *voice.config.GetModelFiles();
    CModel model(&voice.config);
    for (const auto& [path, code] : {std::pair(&files.m_dt, kModelNoTrees), {&files.m_qs, kModelNoTokens},
                                     {&files.m_am, kModelNoPdfs}, {&files.m_cfg, config::kControlNoFile}})
    {
        const std::string sound = std::exchange(*path, "/no/such/file");
        EXPECT_EQ(model.Load(), code);
        model.Unload();
        *path = sound;
    }
    voice.Write("v.cfg", std::vector<std::byte>(100));
    EXPECT_EQ(model.Load(), config::kControlDamaged);
}

TEST(Model, SurvivesDamagedFiles)
{
    for (const datakit::VoiceForm form : {datakit::VoiceForm::Compact, datakit::VoiceForm::Quantized})
    {
        CTestVoice voice(MakeTestVoice(), form);
        const datakit::VoiceFiles files = datakit::WriteVoice(MakeTestVoice(), form);
        for (const auto& [name, bytes] : {std::pair("v.dt", files.trees), {"v.qs", files.tokens}, {"v.am", files.pdfs}})
        {
            if (form == datakit::VoiceForm::Quantized && bytes != files.pdfs)
                continue;  // the other files are the same in both forms
            // The codebooks hold any bytes; a short file of them tells as much.
            const std::span<const std::byte> attacked = std::span(bytes).first(std::min<std::size_t>(bytes.size(), 1500));
            datakit::AttackLoader(attacked, [&](std::span<const std::byte> damaged) {
                if (damaged.size() < attacked.size())
                    voice.Write(name, damaged);
                else
                {
                    // Only the start changes; writing all of it each time would take seconds.
                    const std::string path = voice.folder / name;
                    if (std::filesystem::file_size(path) != bytes.size())
                        voice.Write(name, bytes);
                    std::fstream(path, std::ios::in | std::ios::out | std::ios::binary)
                        .write(reinterpret_cast<const char*>(damaged.data()), static_cast<std::streamsize>(damaged.size()));
                }
                CModel model(&voice.config);
                if (model.Load() != 0)
                    return;
                CModel::CLookup lookup(model);
                lookup.SetLabel("x^x-a+s");
                model.Durations().Mean(lookup.DurationPdf(), 4);
                for (std::uint32_t stream = 0; stream < kStreams; ++stream)
                    model.Parameters(stream).Precision(lookup.ParameterPdf(stream, 6), 0);
            });
            voice.Write(name, bytes);
        }
    }
}
