// Builds the voice of a language as its voice.txt tells, see data/README.md:
//
//     build-voice en_US data/en_US/voice.txt PACKAGES_FOLDER OUTPUT_FOLDER
#include "datakit/control_file.h"
#include "datakit/voice.h"
#include "langkit/source.h"
#include "util/locale.h"
#include "voicebuild/hts_voice.h"
#include "voicebuild/mapping.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>

using namespace qlv;

namespace {

// How much a sentence's trajectories move, measured on the speaker's own speech
// after mapping: coefficients 0 to 24, and log F0. Their precisions aren't used.
const std::vector<float> kSpectrumVariances = {
    1.6583f, 1.6141f, .3027f, .265f,  .2049f, .0563f, .0973f, .0384f, .0599f, .0585f, .0286f, .0376f, .0337f,
    .0315f,  .0278f,  .0342f, .018f,  .0228f, .0257f, .0184f, .0222f, .0131f, .0077f, .0082f, .0078f};
constexpr float kLogF0Variance = 0.0075f;

// How the front end writes a label, so that the voice's questions understand it.
constexpr const char* kLabelFormat =
    "(P_prev_prev.identity)^(P_prev.identity)-(P_curr.identity)+(P_next.identity)=(P_next_next.identity)"
    "@(P_curr.position_forward)_(P_curr.position_backward)"
    "/A:(S_prev.stressed)_0_(S_prev.#P)"
    "/B:(S_curr.stressed)-0-(S_curr.#P)@(S_curr.position_forward)-(S_curr.position_backward)"
    "&(S_curr.position_forward_in_AP)-(S_curr.position_backward_in_AP)"
    "#(<S_curr~AP_first>.#_S_stressed)-(<S_curr~AP_last>.#_S_stressed)$x-x!x-x;x-x|(S_curr.vowel)"
    "/C:(S_next.stressed)+0+(S_next.#P)"
    "/D:(W_prev.PoS)_(W_prev.#S)"
    "/E:(W_curr.PoS)+(W_curr.#S)@(W_curr.position_forward)+(W_curr.position_backward)&x+x#x+x"
    "/F:(W_next.PoS)_(W_next.#S)"
    "/G:(AP_prev.#S)_(AP_prev.#W)"
    "/H:(AP_curr.#S)=(AP_curr.#W)@(AP_curr.position_forward)=(AP_curr.position_backward)|0"
    "/I:(AP_next.#S)=(AP_next.#W)"
    "/J:(U.#S)+(U.#W)-(U.#AP)";

void Write(const std::filesystem::path& path, const datakit::Bytes& bytes)
{
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!out.flush())
        throw std::runtime_error("can't write " + path.string());
}

std::vector<float> WithUnitPrecisions(std::vector<float> means)
{
    means.resize(2 * means.size(), 1.0f);
    return means;
}

datakit::VoiceModel MapVoice(voicebuild::HtsVoice source)
{
    voicebuild::MapDurations(source.durations);
    voicebuild::MapSpectrum(source.spectrum);
    voicebuild::MapLogF0(source.logF0);
    for (datakit::VoiceStream* stream : {&source.durations, &source.spectrum, &source.logF0})
        voicebuild::MapQuestions(*stream);
    return {.durations = std::move(source.durations),
            .parameters = {std::move(source.spectrum), std::move(source.logF0), voicebuild::MakeBandAperiodicity()},
            .variances = {WithUnitPrecisions(kSpectrumVariances), WithUnitPrecisions({kLogF0Variance}), {}}};
}

// The free voices that lend their sounds.
struct Lender
{
    const char* name;
    const char* file;  // in the folder of packages
};
constexpr Lender kLenders[] = {
    {"slt", "festvox-us-slt-hts/usr/share/festival/voices/us/cmu_us_slt_arctic_hts/hts/cmu_us_slt_arctic_hts.htsvoice"},
};

struct VoiceSource
{
    std::string name = "f00";
    const Lender* lender = nullptr;
};

VoiceSource ReadVoiceSource(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    VoiceSource voice;
    for (const datakit::SourceSection& section : datakit::ReadSource(std::string(std::istreambuf_iterator<char>(file), {})))
        for (const datakit::SourceLine& line : section.lines)
        {
            if (section.title != "voice" || (line.left != "name" && line.left != "from"))
                throw datakit::SourceError(line.number, "expected \"from\" or \"name\" in [voice]");
            if (line.left == "name")
            {
                voice.name = line.right;
                continue;
            }
            const auto lender = std::ranges::find(kLenders, line.right, &Lender::name);
            if (lender == std::end(kLenders))
                throw datakit::SourceError(line.number, "there is no voice \"" + line.right + "\" to borrow");
            voice.lender = lender;
        }
    if (!voice.lender)
        throw datakit::SourceError(1, "[voice] must tell from whom the sounds come");
    return voice;
}

datakit::ControlFile MakeConfig(_eTypeLanguage language)
{
    datakit::ControlFile file{.language = language, .properties = {{"label-format", kLabelFormat}}};
    _TypeCtrlParam& p = file.parameters;
    p.m_sampling_rate = 16000;
    p.m_frame_period = 80;
    p.m_fft_length = 512;
    p.m_spectrum = 0.42f;  // must be the warping that the spectrum was mapped to
    p.m_gain = 2.0f;
    p.m_speeds = {2.0f, 1.25f, 1.0f, 0.6f, 0.45f, 0.36f, 0.3f, 0.257f, 0.225f};
    p.m_noise_offset = 0.0f;
    p.m_silence_level = 0.0f;
    p.m_leading_silence = 10.0f;
    p.m_trailing_silence = 60.0f;
    p.m_voicing_threshold = 0.5f;
    p.m_gv_weights = {0.5f, 1.0f, 0.0f};
    p.m_vocoder = 5;
    return file;
}

}

int main(int argc, char** argv)
{
    if (argc != 5)
    {
        std::fprintf(stderr, "usage: build-voice LOCALE VOICE_FILE PACKAGES_FOLDER OUTPUT_FOLDER\n");
        return 2;
    }
    try
    {
        const auto language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(argv[1]));
        const VoiceSource source = ReadVoiceSource(argv[2]);
        const std::filesystem::path folder = argv[4];
        const std::string name = folder / (std::string("qlv_") + argv[1] + "_" + source.name);
        const datakit::VoiceFiles files =
            datakit::WriteVoice(MapVoice(voicebuild::ReadHtsVoice(std::filesystem::path(argv[3]) / source.lender->file)));
        Write(name + ".dt", files.trees);
        Write(name + ".qs", files.tokens);
        Write(name + ".am", files.pdfs);
        Write(name + ".cfg", datakit::WriteControlFile(MakeConfig(language)));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "build-voice: %s: %s\n", argv[2], error.what());
        return 1;
    }
}
