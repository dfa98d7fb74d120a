// Chooses parts of speech and phrase breaks by the trees of a language. Trees vote: what
// a model's trees say for a class is added up, and the greatest sum wins. Which features
// they may ask for stands in tree_models.cpp.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/utterance.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>

namespace qlv::frontend {

constexpr std::uint32_t kTaggerNoTree = 14007;
constexpr std::uint32_t kTaggerBadAnswer = 14008;  // not a number
constexpr std::uint32_t kBreaksNoTree = 14054;
constexpr std::uint32_t kBreaksBadAnswer = 14055;

constexpr std::size_t kClassFeature = 31;         // by which trees are asked for a class

struct TaggerSettings
{
    std::uint32_t trees = 17;
    std::uint32_t classes = 0;
    std::span<const char* const> numbers;         // words for numbers, in the order of STRICMP
    bool (*is_capital)(std::string_view text);    // whether a word begins with a capital
    bool keeps_tags = false;                      // of words that the token patterns tagged
    std::size_t class_feature = kClassFeature;
};

// Tags the words with kFirstTag for class 0 and so on. Answers 0 or a code, also those
// of CDecisionTree::Do; the words before the error have their tags.
constexpr std::uint8_t kFirstTag = 16;
std::uint32_t TagPartsOfSpeech(frontend::CUtterance& utterance, const frontend::CDecisionTree& tree, const TaggerSettings& settings);

enum class BreakRule
{
    Plain,   // wherever the trees want one
    Spaced,  // at least three words from any other break, and not before the last two
};

struct BreakSettings
{
    BreakRule rule = BreakRule::Plain;
    std::uint32_t trees = 42;
    std::size_t class_feature = kClassFeature;
    bool knows_clauses = false;                   // trees may ask for the word's place between commas
};

// Marks the words that have no mark yet. Codes as above.
std::uint32_t PredictBreaks(frontend::CUtterance& utterance, const frontend::CDecisionTree& tree, const BreakSettings& settings);

}
