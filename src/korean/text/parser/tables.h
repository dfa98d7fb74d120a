// What the dependency parser knows of Korean: which part of a word binds it, what words
// mean, what verbs ask for, and a grammar. One set for the whole process; without it every
// word belongs to the next one.
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/parser/records.h"

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::korean {

// 1 for success; a failed load leaves nothing loaded.
int LoadParserEngine(const DataFiles& files);
void EndParserEngine();

// The categories of two morphemes, as of pos::Id, that stand behind each other.
struct Categories
{
    std::uint8_t left = 0, right = 0;
};
std::optional<Categories> GetBigram(int first, int second);

// The meanings of a word, as "@사람". False for one that isn't listed.
bool GetSmDic(std::string_view form, int pos, FeatureList& features);

// What a verb can have beside it: a code for each of its frames, in which a letter stands
// for a particle (see case_frames.h).
std::span<const std::string> GetCaseFrame(std::string_view stem, int pos, char suffix);

// What a rule asks of the word or of the particle or ending of one side.
struct GrammarTest
{
    std::uint8_t category = 0;  // of pos::Id; 0 any
    std::uint8_t kind = 0;      // what `words` are compared with, see dependency.cpp
    std::string_view words;     // with all the others'
};

struct GrammarRule
{
    int relation = 0;                        // a row of DGRel
    int maxDistance = 0;                     // in eojeols; 0 any
    bool crossesQuotes = false;
    std::array<GrammarTest, 4> tests;        // of the dependent's word and ending, and of the head's
};

// Rules are tried group by group.
constexpr int kRuleGroups = 5;
std::span<const GrammarRule> GrammarRules(int group);

}
