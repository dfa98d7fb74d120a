// A tiny voice for tests: silence ("pau"), a vowel "a" at 125 Hz and a hiss "s".
#pragma once

#include "config/config.h"
#include "config/property.h"
#include "datakit/voice.h"

#include <cmath>
#include <filesystem>
#include <fstream>
#include <span>
#include <string>

#include <unistd.h>

namespace qlv::synth {

inline datakit::VoiceModel MakeTestVoice()
{
    using namespace datakit;
    const std::vector<VoiceQuestion> questions = {{"vowel", {"*-a+*"}}, {"hiss", {"*-s+*", "*-s?+*"}}};
    // Leaves: the vowel, the hiss, silence.
    const std::vector<VoiceNode> nodes = {{0, 0, -1, 1}, {-1, 1, 3, 2}};
    // All trees share the same two nodes, so the three pdfs must come in the order of the leaves:
    // vowel, hiss, silence.
    const auto tree = [&](int state, std::vector<std::vector<float>> pdfs) { return VoiceTree{state, nodes, std::move(pdfs)}; };
    // Appends one precision for each mean: {4, 5} with precision 1 becomes {4, 5, 1, 1}.
    const auto precise = [](std::vector<float> means, float precision) {
        means.resize(2 * means.size(), precision);
        return means;
    };
    const auto spectrum = [&](std::initializer_list<float> cepstrum) {
        std::vector<float> means(75);
        std::copy(cepstrum.begin(), cepstrum.end(), means.begin());
        return precise(means, 10);
    };
    const auto bands = [&](std::initializer_list<float> levels) {
        std::vector<float> means(15);
        std::copy(levels.begin(), levels.end(), means.begin());
        std::vector<float> pdf = precise(means, 1);
        // The pdf is 15 means and then 15 precisions. Only the first 5 precisions stay 1; the
        // other ten become 0, so that their means carry no weight.
        std::fill(pdf.begin() + 20, pdf.end(), 0.0f);
        return pdf;
    };
    VoiceModel voice;
    // One tree holds five means at once, as many as there are states from 2 to 6. They add up to
    // 26 for the vowel, 16 for the hiss and 12 for silence.
    voice.durations = {questions, {tree(2, {precise({4, 5, 8, 5, 4}, 1), precise({3, 3, 4, 3, 3}, 1), precise({2, 2, 4, 2, 2}, 1)})}};
    for (int state = 2; state <= 6; ++state)
    {
        voice.parameters[0].trees.push_back(
            tree(state, {spectrum({7, 1.5f, 0.3f, -0.2f}), spectrum({5, -1.5f, 0.2f, 0.1f}), spectrum({0.5f})}));
        // Here mean and precision alternate, unlike in the other streams. The last number is high
        // for the vowel alone, the only voiced leaf.
        voice.parameters[1].trees.push_back(tree(state, {{std::log(125.0f), 400, 0, 1e4f, 0, 1e4f, 0.98f},
                                                         {0, 1, 0, 1, 0, 1, 0.02f},
                                                         {0, 1, 0, 1, 0, 1, 0.02f}}));
        voice.parameters[2].trees.push_back(
            tree(state, {bands({-25, -11, -8, -7, -7}), bands({0, 0, 0, 0, 0}), bands({0, 0, 0, 0, 0})}));
    }
    for (datakit::VoiceStream& stream : voice.parameters)
        stream.questions = questions;
    return voice;
}

// A configuration over the voice's files in a folder of its own.
class CTestVoice
{
public:
    explicit CTestVoice(const datakit::VoiceModel& voice = MakeTestVoice(),
                        datakit::VoiceForm form = datakit::VoiceForm::Compact, _eTypeLanguage language = LANGUAGE_de_DE)
    {
        // mkdtemp replaces the six X in place, so it needs a string of our own to write to. Each
        // object gets a new folder, and tests that run side by side don't meet.
        std::string name = std::filesystem::temp_directory_path() / "qlv-voice-XXXXXX";
        folder = mkdtemp(name.data());
        const datakit::VoiceFiles files = datakit::WriteVoice(voice, form);
        _sTypeModelFiles& paths = *config.GetModelFiles();
        paths.m_dt = Write("v.dt", files.trees);
        paths.m_qs = Write("v.qs", files.tokens);
        paths.m_am = Write("v.am", files.pdfs);
        paths.m_cfg = folder / "v.cfg";
        // A second configuration serves only to write v.cfg. `config` itself is given nothing but
        // the paths here.
        config::CConfig writer(nullptr);
        writer.GetArbiter()->m_language = language;
        _TypeCtrlParam& p = *writer.GetCtrlParam();
        p.m_sampling_rate = 16000;
        p.m_spectrum = 0.42f;
        p.m_silence_level = 0;
        p.m_noise_offset = 0;
        // The float vocoder that works block by block, see CreateVocoder.
        p.m_vocoder = 5;
        writer.SaveCtrlParam(paths.m_cfg.c_str());
    }
    ~CTestVoice() { std::filesystem::remove_all(folder); }

    // The stream is a temporary, closed at the end of the statement, so the file is complete when
    // its path is returned.
    std::string Write(const std::string& name, std::span<const std::byte> bytes)
    {
        std::ofstream(folder / name, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        return folder / name;
    }

    // Must stay before `config`, which is given its address: members are built in this order and
    // destroyed in reverse.
    config::CProperty properties;
    config::CConfig config{&properties};
    std::filesystem::path folder;
};

}
