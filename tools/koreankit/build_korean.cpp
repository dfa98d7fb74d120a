// build-korean SOURCES PACKAGES OUTPUT: writes the dictionaries of the Korean analyser.
// SOURCES is data/korean/morphology; PACKAGES holds what its packages.txt lists.
#include "koreankit/morphology_source.h"
#include "koreankit/training.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>

using namespace qlv;

namespace {

std::string ReadText(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary);
    if (!file)
        throw std::runtime_error("can't read " + path.string());
    return {std::istreambuf_iterator<char>(file), {}};
}

}

int main(int argc, char** argv)
try
{
    if (argc != 4)
    {
        std::cerr << "usage: build-korean SOURCES PACKAGES OUTPUT\n";
        return 2;
    }
    const std::filesystem::path sources = argv[1], packages = argv[2], output = argv[3];
    const auto read = [&](const char* name) { return ReadText(sources / name); };
    const koreankit::MorphologySources texts{
        .particles = read("particles.txt"),
        .endings = read("endings.txt"),
        .words = read("words.txt"),
        .names = read("names.txt"),
        .connections = read("connections.txt"),
        .rules = read("rules.txt"),
        .general = {.words = ReadText(packages / "hunspell-ko/usr/share/hunspell/ko.dic"),
                    .sinoKorean = ReadText(packages / "libhangul-data/usr/share/libhangul/hanja/hanja.txt"),
                    .locale = ReadText("/usr/share/unicode/cldr/common/main/ko.xml")},
    };
    koreankit::CompiledMorphology compiled = koreankit::CompileMorphology(texts);
    koreankit::LearnProbabilities(compiled, read("text.txt"));
    std::filesystem::create_directories(output);
    for (const auto& [name, bytes] : datakit::WriteMorphology(compiled.morphology))
    {
        std::ofstream file(output / name, std::ios::binary);
        file.write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
        if (!file.flush())
            throw std::runtime_error("can't write " + (output / name).string());
    }
}
catch (const std::exception& error)
{
    std::cerr << "build-korean: " << error.what() << "\n";
    return 1;
}
