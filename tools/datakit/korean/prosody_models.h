// Writes the decision trees of the Korean engine's rhythm and melody, korprd.binN (see
// src/korean/synth/prosody/models.h), and the lists beside them.
#pragma once

#include "datakit/korean/dictionary.h"

#include <array>
#include <optional>
#include <vector>

namespace qlv::datakit {

// A question with two parts, or an answer when it has none.
struct ProsodyTree
{
    std::vector<int> answer;             // a class or a duration; ten points of a contour
    int feature = 0;
    std::optional<int> limit = {};       // yes up to it,
    std::vector<int> values = {};        // or for these from 0 to 64 (14 for the voicing of ㅎ)
    std::vector<ProsodyTree> parts = {}; // for no and for yes
};

struct ProsodyModelSource
{
    ProsodyTree hVoicing = {{0}};        // 1 voiced
    ProsodyTree vowelVoicing = {{1}};    // 0 whispered
    std::array<ProsodyTree, 51> durations;  // by the phones' numbers, in samples
    std::array<ProsodyTree, 3> pitch;    // by the vowels' classes, in 1/32 Hz
};

// Each phone lasts 100 ms, each syllable stays at 200.5 Hz.
ProsodyModelSource FlatProsody();

// Throws std::invalid_argument for a tree that is too large for the file's form.
Bytes WriteProsodyModels(const ProsodyModelSource& source);

// For speaker 0, with empty lists.
void WriteProsodyFiles(const ProsodyModelSource& source, KoreanFiles& files);

}
