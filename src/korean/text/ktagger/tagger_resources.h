// How likely tags are, alone and behind each other: one set for the whole process,
// read-only while it is loaded. Scores are logarithms.
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/ktagger/post_rules.h"
#include "korean/text/ktagger/results.h"

#include <string_view>

namespace qlv::korean {

// All answer 1 for success. A failed load leaves nothing behind; with a set loaded, it stays.
int TaggerRsc_Load(const DataFiles& files);
int TaggerRsc_UnLoad();
int TaggerRsc_ReLoad(const DataFiles& files);
int TaggerRsc_IsValid();

// Only while a set is loaded:
const CPostRules& TaggerRsc_PostRules();

// A morpheme with this tag; a long one that the dictionary lacks is less likely than a short one.
double TaggerRsc_GetPrbMrp(std::string_view morph, int tag);

enum class Neighbours { InEojeol, BetweenEojeols };
double TaggerRsc_GetPrbPos2gram(int previous, int current, Neighbours kind);

// An analysis by itself, and the step from one eojeol to the next.
double TaggerRsc_GetPrbWrd(const Candidate& candidate);
double TaggerRsc_GetPrbTrn(std::span<const std::uint8_t> previousTags, std::span<const std::uint8_t> currentTags);

}
