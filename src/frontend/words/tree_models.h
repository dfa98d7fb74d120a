// Chooses parts of speech and phrase breaks by the trees of a language. Trees vote: what
// a model's trees say for a class is added up, and the greatest sum wins. Which features
// they may ask for stands in tree_models.cpp.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/utterance.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::frontend {

constexpr std::uint32_t kTaggerNoTree = 14007;
constexpr std::uint32_t kTaggerBadAnswer = 14008;  // not a number
constexpr std::uint32_t kBreaksNoTree = 14054;
constexpr std::uint32_t kBreaksBadAnswer = 14055;

constexpr std::size_t kClassFeature = 31;         // by which trees are asked for a class

// What the trees of one model say together. A language may have fewer than its model could
// hold, and leave one out.
class CTreeVote
{
public:
    static constexpr std::uint32_t kNone = ~0u;

    CTreeVote(const CDecisionTree& tree, const char* model, std::uint32_t most, std::uint32_t leftOut = kNone);

    // Adds up their answers for each class. Features 0 and 1, and the one for the class, are
    // set here. Answers 0, `badAnswer` or a code of CDecisionTree::Do.
    std::uint32_t Count(std::span<TreeFeature> features, std::size_t classFeature, std::uint32_t badAnswer, std::span<float> sums) const;

private:
    const CDecisionTree& m_tree;
    const char* m_model;
    std::vector<std::uint32_t> m_trees;  // their numbers
};

// The number in a leaf; false for anything else.
bool ReadVote(std::string_view leaf, float& vote);

// Whether a word begins with A to Z, or with a vowel that French and Italian names do.
bool IsCapital(std::string_view text);

struct TaggerSettings
{
    std::uint32_t trees = 17;
    std::uint32_t left_out = CTreeVote::kNone;    // one of them that isn't asked
    std::uint32_t classes = 0;
    std::span<const char* const> numbers;         // words for numbers, in the order of STRICMP
    bool (*is_capital)(std::string_view text) = IsCapital;  // null: never
    bool ignores_case = false;                    // shows the trees small letters for A to Z
    const char* no_word = "";                     // what trees see beyond the sentence
    const char* no_ending = "";                   // ... and where a word has fewer letters
    bool keeps_tags = false;                      // of words that the token patterns tagged
    std::size_t class_feature = kClassFeature;
};

// Tags the words with kFirstTag for class 0 and so on. Answers 0 or a code, also those
// of CDecisionTree::Do; the words before the error have their tags.
constexpr std::uint8_t kFirstTag = 16;
std::uint32_t TagPartsOfSpeech(CUtterance& utterance, const CDecisionTree& tree, const TaggerSettings& settings);

enum class BreakRule
{
    Plain,   // wherever the trees want one
    Spaced,  // at least three words from any other break, and not before the last two
};

// For trees that see only the words from one pause to the next, with "BEG" and "END" around
// them, not the whole sentence.
struct BreakGroups
{
    std::uint32_t (*length_of)(const CWord& word) = [](const CWord& word) { return word.m_child_count; };  // in syllables
    bool counts_word_behind = true;       // the word itself among those that come after
    std::array<std::uint32_t, 6> most = {~0u, ~0u, ~0u, ~0u, ~0u, ~0u};  // of features 25 to 30
    std::uint32_t most_behind_first = 0;  // of feature 30 for the group's first word, if another
    std::uint32_t longest_unbroken = 0;   // groups of so many syllables need no break, and keep their marks
};

struct BreakSettings
{
    BreakRule rule = BreakRule::Plain;
    float reluctance = 1;                         // to short breaks: how many votes against one weigh
    std::uint32_t trees = 42;
    std::size_t class_feature = kClassFeature;
    bool knows_clauses = false;                   // trees may ask for the word's place between commas
    std::optional<BreakGroups> groups = {};
    std::uint8_t weak_mark = 0;                   // if not 0: asks for short breaks alone, and marks them so
};

// Marks the words that have no mark yet. Codes as above.
std::uint32_t PredictBreaks(CUtterance& utterance, const CDecisionTree& tree, const BreakSettings& settings);

// The same, and then the phrases between the marks; after an error there are none.
std::uint32_t PhraseByTrees(CUtterance& utterance, const CDecisionTree& tree, const BreakSettings& settings = {});

}
