/*
 * Works in two steps: the first loads all texts into memory, the second fills one set of
 * dictionaries from them without touching a file. The parts add to the same Morphology in a fixed
 * order, words first and rules last.
 */
#include "koreankit/morphology_source.h"

#include "datakit/files.h"
#include "koreankit/authored_parts.h"
#include "langkit/source.h"

namespace qlv::koreankit {

MorphologySources LoadMorphologySources(const std::filesystem::path& sources, const std::filesystem::path& packages)
{
    const auto load = [&](const char* name) { return datakit::LoadFile(sources / "morphology" / name); };
    return {
        .particles = load("particles.txt"),
        .endings = load("endings.txt"),
        .words = load("words.txt"),
        .names = load("names.txt"),
        .connections = load("connections.txt"),
        .rules = load("rules.txt"),
        .general = {.words = datakit::LoadFile(packages / "hunspell-ko/usr/share/hunspell/ko.dic"),
                    .sinoKorean = ReadSinoKorean(datakit::LoadFile(packages / "libhangul-data/usr/share/libhangul/hanja/hanja.txt")),
                    .locale = datakit::LoadFile("/usr/share/unicode/cldr/common/main/ko.xml")},
    };
}

CompiledMorphology CompileMorphology(const MorphologySources& sources)
{
    CompiledMorphology compiled;
    // The same tables as in `compiled`, which AddConnections gets as a whole.
    datakit::Morphology& m = compiled.morphology;
    // Passed to AddWords first and then to AddGeneralWords, so these two have to keep their order.
    AuthoredWords authored;
    // A SourceError is made with the line alone; ReadNamed knows the file it belongs to.
    langkit::ReadNamed("words.txt", [&] { AddWords(m, sources.words, authored); });
    AddGeneralWords(m, sources.general, authored);
    langkit::ReadNamed("endings.txt", [&] { AddEndings(m, sources.endings); });
    langkit::ReadNamed("particles.txt", [&] { AddParticles(m, sources.particles); });
    langkit::ReadNamed("names.txt", [&] { AddNames(m, sources.names); });
    langkit::ReadNamed("connections.txt", [&] { AddConnections(compiled, sources.connections); });
    langkit::ReadNamed("rules.txt", [&] { AddRules(m, sources.rules); });
    return compiled;
}

}
