#include "koreankit/morphology_source.h"

#include "koreankit/authored_parts.h"
#include "langkit/source.h"

namespace qlv::koreankit {

CompiledMorphology CompileMorphology(const MorphologySources& sources)
{
    CompiledMorphology compiled;
    datakit::Morphology& m = compiled.morphology;
    AuthoredWords authored;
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
