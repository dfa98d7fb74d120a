#include "voicebuild/mapping.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <regex>
#include <stdexcept>

namespace qlv::voicebuild {

using namespace datakit;

namespace {

constexpr int kWindows = 3;
constexpr int kSourceRate = 32000;

std::string MapPattern(const std::string& pattern)
{
    // "*$2-*" and "*-2$*": stressed syllables in the phrase, this one included.
    static const std::regex stressed(R"(\*(#|-)(\d+)(-|\$)\*)");
    std::smatch found;
    if (std::regex_match(pattern, found, stressed) &&
        ((found[1] == "#" && found[3] == "-") || (found[1] == "-" && found[3] == "$")))
    {
        const int count = std::stoi(found[2]);
        return count == 0 ? "" : "*" + found[1].str() + std::to_string(count - 1) + found[3].str() + "*";
    }
    static constexpr std::array<std::array<const char*, 2>, 8> kMissingNeighbour{{
        {"*_0/B:*", "*_x/B:*"},
        {"*+0/D:*", "*+x/D:*"},
        {"*_0/E:*", "*_x/E:*"},
        {"*_0/G:*", "*_x/G:*"},
        {"*/G:0_*", "*/G:x_*"},
        {"*_0/H:*", "*_x/H:*"},
        {"*/I:0=*", "*/I:x=*"},
        {"*=0/J:*", "*=x/J:*"},
    }};
    for (const auto& [from, to] : kMissingNeighbour)
        if (pattern == from)
            return to;
    return pattern;
}

}

const SpectrumForm& FormAt(int rate)
{
    static constexpr SpectrumForm kForms[] = {{16000, 0.42, 512}, {24000, 0.466, 1024}};
    for (const SpectrumForm& form : kForms)
        if (form.rate == rate)
            return form;
    throw std::runtime_error("the engine doesn't speak at " + std::to_string(rate) + " Hz");
}

double Warp(double w, double alpha)
{
    return w + 2 * std::atan2(alpha * std::sin(w), 1 - alpha * std::cos(w));
}

std::vector<std::vector<double>> SpectrumMap(const SpectrumForm& form)
{
    constexpr int kPoints = 2048;
    std::vector<std::vector<double>> map(kCoefficients, std::vector<double>(kSourceCoefficients));
    for (int k = 0; k < kPoints; ++k)
    {
        const double t = (k + 0.5) * std::numbers::pi / kPoints;
        const double source = Warp(Warp(t, -form.warping) * form.rate / kSourceRate, 0.45);
        for (int i = 0; i < kCoefficients; ++i)
            for (int j = 0; j < kSourceCoefficients; ++j)
                map[i][j] += (i == 0 ? 1.0 : 2.0) / kPoints * std::cos(i * t) * std::cos(j * source);
    }
    return map;
}

void MapSpectrum(VoiceStream& spectrum, const SpectrumForm& form, float level)
{
    // Half the sampling rate halves the power of a sample's share of noise.
    const double levelOfRate = 0.5 * std::log(static_cast<double>(kSourceRate) / form.rate);

    const std::vector<std::vector<double>> map = SpectrumMap(form);
    for (VoiceTree& tree : spectrum.trees)
        for (std::vector<float>& pdf : tree.pdfs)
        {
            pdf[0] += level;
            if (pdf.size() == 2 * kWindows * kCoefficients)
            {
                if (form.rate != 16000)
                    throw std::runtime_error("this voice knows nothing above 8 kHz");
                std::for_each(pdf.begin() + kWindows * kCoefficients, pdf.end(), [](float& variance) { variance = 1 / variance; });
                continue;
            }
            std::vector<float> mapped;
            for (int w = 0; w < kWindows; ++w)
                for (int i = 0; i < kCoefficients; ++i)
                {
                    double mean = w == 0 && i == 0 ? -levelOfRate : 0;
                    for (int j = 0; j < kSourceCoefficients; ++j)
                        mean += map[i][j] * pdf[w * kSourceCoefficients + j];
                    mapped.push_back(static_cast<float>(mean));
                }
            for (int w = 0; w < kWindows; ++w)
                for (int i = 0; i < kCoefficients; ++i)
                {
                    double variance = 0;
                    for (int j = 0; j < kSourceCoefficients; ++j)
                        variance += map[i][j] * map[i][j] * pdf[(kWindows + w) * kSourceCoefficients + j];
                    mapped.push_back(static_cast<float>(1 / variance));
                }
            pdf = std::move(mapped);
        }
}

void MapLogF0(VoiceStream& logF0)
{
    // Floors that keep the spread of precisions within the stored exponents.
    constexpr std::array<float, kWindows> kLeastVariance = {1e-3f, 1e-5f, 1e-5f};
    constexpr float kSmallestStored = 0x1p-14f;

    for (VoiceTree& tree : logF0.trees)
        for (std::vector<float>& pdf : tree.pdfs)
        {
            std::vector<float> mapped;
            for (int w = 0; w < kWindows; ++w)
            {
                mapped.push_back(pdf[w]);
                mapped.push_back(1 / std::max(pdf[kWindows + w], kLeastVariance[w]));
            }
            mapped.push_back(pdf[2 * kWindows]);
            for (float& value : mapped)
                if (std::abs(value) < kSmallestStored)
                    value = 0;
            pdf = std::move(mapped);
        }
}

void MapDurations(VoiceStream& durations)
{
    // The engine speaks at 0.9 of the stored length when the speed is 1.
    constexpr float kNormalSpeed = 0.9f;

    for (VoiceTree& tree : durations.trees)
        for (std::vector<float>& pdf : tree.pdfs)
        {
            const std::size_t states = pdf.size() / 2;
            for (std::size_t s = 0; s < states; ++s)
            {
                pdf[s] /= kNormalSpeed;
                pdf[states + s] = 1 / pdf[states + s];
            }
        }
}

void ScaleDurations(VoiceStream& durations, float factor)
{
    for (VoiceTree& tree : durations.trees)
        for (std::vector<float>& pdf : tree.pdfs)
            std::for_each_n(pdf.begin(), pdf.size() / 2, [&](float& length) { length *= factor; });
}

void MapQuestions(VoiceStream& stream)
{
    for (VoiceQuestion& question : stream.questions)
    {
        std::vector<std::string> mapped;
        for (const std::string& pattern : question.patterns)
        {
            const auto add = [&](std::string now) {
                if (!now.empty() && std::ranges::find(mapped, now) == mapped.end())
                    mapped.push_back(std::move(now));
            };
            add(MapPattern(pattern));

            // The engine calls short pauses inside a sentence otherwise.
            if (const std::size_t pause = pattern.find("pau"); pause != std::string::npos)
                for (const char* const name : {"sp", "lp"})
                    add(std::string(pattern).replace(pause, 3, name));
        }
        if (mapped.empty())
            mapped.push_back("never");
        question.patterns = std::move(mapped);
    }
}

VoiceStream MakeBandAperiodicity(const std::vector<std::string>& voicedObstruents, int rate)
{
    constexpr int kBands = 5;
    // Decibels of noise in bands that begin at 0, 1/16, 1/8, 1/4 and 3/8 of the rate. Those
    // of unvoiced phones are never heard.
    using Levels = std::array<std::array<float, kBands>, 2>;
    constexpr Levels kLevelsAt16kHz{{
        {-24.5f, -10.7f, -8.3f, -7.2f, -6.8f},  // sonorants
        {-17.4f, -8.3f, -5.9f, -4.9f, -4.0f},
    }};
    constexpr Levels kLevelsAt24kHz{{
        {-18.5f, -9.0f, -7.6f, -6.8f, -6.5f},
        {-13.5f, -6.6f, -5.2f, -4.0f, -3.6f},
    }};

    VoiceQuestion question{.name = "C-Voiced_Obstruent", .patterns = {}};
    for (const std::string& phone : voicedObstruents)
        question.patterns.push_back("*-" + phone + "+*");
    if (question.patterns.empty())
        question.patterns.push_back("never");

    std::vector<std::vector<float>> pdfs;
    for (const std::array<float, kBands>& levels : rate == 16000 ? kLevelsAt16kHz : kLevelsAt24kHz)
    {
        // Only the static values count: with no precision, the changes from
        // frame to frame are free.
        std::vector<float> pdf(2 * kWindows * kBands, 0.0f);
        std::ranges::copy(levels, pdf.begin());
        std::fill_n(pdf.begin() + kWindows * kBands, kBands, 1.0f);
        pdfs.push_back(std::move(pdf));
    }
    VoiceStream stream{.questions = {std::move(question)}, .trees = {}};
    for (int state = 2; state <= 6; ++state)
        stream.trees.push_back({.state = state, .nodes = {{.id = 0, .question = 0, .no = 1, .yes = 2}}, .pdfs = pdfs});
    return stream;
}

}
