// Makes the dictionaries of the Korean analyser out of what people write about Korean
// (data/korean/morphology, its README explains it) and of general dictionaries.
#pragma once

#include "koreankit/general_dictionary.h"

#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <utility>

namespace qlv::koreankit {

struct MorphologySources
{
    std::string particles, endings, words, names, connections, rules;  // the files of data/korean/morphology
    GeneralSources general;
};

// `sources` is data/korean; `packages` holds what its packages.txt lists. Throws std::runtime_error.
MorphologySources LoadMorphologySources(const std::filesystem::path& sources, const std::filesystem::path& packages);

struct CompiledMorphology
{
    // With the weight of each morpheme in place of its probability.
    datakit::Morphology morphology;
    // Tags that often follow each other from one eojeol to the next.
    std::set<std::pair<int, int>> neighbours;
    // Tags that seldom begin an eojeol behind others than these, and seldom end one before
    // others.
    std::map<int, std::set<int>> onlyBehind, onlyBefore;
};

// Throws std::runtime_error, which names file and line.
CompiledMorphology CompileMorphology(const MorphologySources& sources);

}
