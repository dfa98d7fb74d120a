#include "koreankit/morphology_source.h"

#include "koreankit/authored_parts.h"
#include "langkit/source.h"

#include <functional>
#include <stdexcept>

namespace qlv::koreankit {

CompiledMorphology CompileMorphology(const MorphologySources& sources)
{
    CompiledMorphology compiled;
    datakit::Morphology& m = compiled.morphology;
    const auto read = [](const std::string& file, const std::function<void()>& add) {
        try
        {
            add();
        }
        catch (const langkit::SourceError& error)
        {
            throw std::runtime_error(file + ", " + error.what());
        }
    };
    AuthoredWords authored;
    read("words.txt", [&] { AddWords(m, sources.words, authored); });
    AddGeneralWords(m, sources.general, authored);
    read("endings.txt", [&] { AddEndings(m, sources.endings); });
    read("particles.txt", [&] { AddParticles(m, sources.particles); });
    read("names.txt", [&] { AddNames(m, sources.names); });
    read("connections.txt", [&] { AddConnections(compiled, sources.connections); });
    read("rules.txt", [&] { AddRules(m, sources.rules); });
    return compiled;
}

}
