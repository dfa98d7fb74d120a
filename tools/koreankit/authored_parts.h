// The files of data/korean/morphology one by one: each adds its part to the dictionaries.
// All throw langkit::SourceError.
#pragma once

#include "koreankit/general_dictionary.h"
#include "koreankit/morphology_source.h"

#include <string>
#include <string_view>

namespace qlv::koreankit {

// How often a word counts that someone wrote down by hand, before any text is seen.
constexpr double kAuthoredWeight = 0.5, kRareWeight = 0.02;

void AddWords(datakit::Morphology& morphology, std::string_view source, AuthoredWords& authored);
void AddEndings(datakit::Morphology& morphology, std::string_view source);
void AddParticles(datakit::Morphology& morphology, std::string_view source);
void AddNames(datakit::Morphology& morphology, std::string_view source);  // needs the particles
void AddConnections(CompiledMorphology& compiled, std::string_view source);
void AddRules(datakit::Morphology& morphology, std::string_view source);

korean::tag::Id TagOf(const std::string& name, int line);

}
