// Builds a voice of recorded units as its voice.txt tells, see data/README.md:
//
//     build-units en_US_M02 data/units/en_US_M02/voice.txt PACKAGES_FOLDER VOICES_FOLDER
//
// The language's own files must be in the folder of voices already.
#include "datakit/control_file.h"
#include "unitkit/joined_diphones.h"
#include "unitsel/service/languages.h"
#include "util/byte_reader.h"
#include "util/locale.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

using namespace qlv;

namespace {

void Write(const std::filesystem::path& path, const datakit::Bytes& bytes)
{
    std::ofstream out(path, std::ios::binary);
    out.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    if (!out.flush())
        throw std::runtime_error("can't write " + path.string());
}

// So that all voices are equally loud.
float GainFor(const datakit::UnitVoice& voice)
{
    constexpr double kLoudness = 2900;

    double sum = 1, count = 1;
    for (const datakit::AudioStore& store : voice.stores)
        for (std::size_t i = 0; i + 1 < store.bytes.size(); i += 2, ++count)
            sum += std::pow(util::Load<std::int16_t>(&store.bytes[i]), 2.0);
    return static_cast<float>(kLoudness / std::sqrt(sum / count));
}

datakit::ControlFile MakeConfig(const std::string& locale, const datakit::UnitVoice& voice)
{
    datakit::ControlFile file{.language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())),
                              .properties = {{"_DB_name", voice.name}, {"_synthesis_type", "UC_T"}, {"_locale", locale},
                                             {"_language", locale.substr(0, 2)}, {"_country", locale.substr(3)}}};
    file.parameters.m_sampling_rate = voice.sampleRate;
    file.parameters.m_gain = GainFor(voice);
    file.parameters.m_leading_silence = 10;   // milliseconds in front of what is louder than
    file.parameters.m_voicing_threshold = 100;
    return file;
}

void Build(const std::string& name, const std::filesystem::path& source, const std::filesystem::path& packages, const std::filesystem::path& voices)
{
    const std::string locale = name.substr(0, name.rfind('_'));
    std::string code = locale;
    std::ranges::replace(code, '_', '-');
    const std::uint8_t language = unitsel::languageIDFromString(code.c_str());
    const unitkit::VoiceSource facts = unitkit::ReadVoiceSource(source, language);
    datakit::UnitVoice voice = unitkit::MakeDiphoneVoice(facts, unitkit::ReadDiphoneRecordings(packages / facts.diphones));
    voice.name = name;
    voice.language = language;

    const std::filesystem::path folder = voices / ("qlv_" + name + ".am") / "belib";
    std::filesystem::create_directories(folder / "data/voices");
    Write(folder / "data/voices" / (name + ".vbk"), datakit::WriteUnitVoice(voice));
    Write(folder / "cfg", datakit::WriteControlFile(MakeConfig(locale, voice)));
    std::filesystem::copy_file(voices / ("qlv_" + locale + ".lng"), folder / "lng", std::filesystem::copy_options::overwrite_existing);
}

}

int main(int argc, char** argv)
{
    if (argc != 5)
    {
        std::fprintf(stderr, "usage: build-units LOCALE_VOICE VOICE_FILE PACKAGES_FOLDER VOICES_FOLDER\n");
        return 2;
    }
    try
    {
        Build(argv[1], argv[2], argv[3], argv[4]);
    }
    catch (const std::exception& e)
    {
        std::fprintf(stderr, "%s: %s\n", argv[2], e.what());
        return 1;
    }
    return 0;
}
