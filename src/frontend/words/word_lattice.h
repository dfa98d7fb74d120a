// Cuts a run of text into words where the writing doesn't show them: Thai and Chinese put
// no blanks between words, Vietnamese puts them between all syllables.
//
// The dictionary is a tree that reads the text unit by unit, a unit being a character or a
// syllable. Of all ways to cut the text, the one with the best sum of scores wins: each word
// has one, and each pair of parts of speech.
#pragma once

#include "frontend/data/decision_tree.h"
#include "frontend/text/word_maker.h"
#include "frontend/utterance.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace qlv::frontend {

constexpr std::uint32_t kRunOfSeveralTokens = 14013;  // patterns must join them first
constexpr std::uint32_t kRunBadByte = 14014;

constexpr std::uint8_t kFirstWordClass = 16;  // the part of speech of class 0

enum class RunUnits { Characters, Syllables };

// What a word counts as whose part of speech the dictionary doesn't tell.
struct UntaggedWord
{
    std::uint8_t word_class = 0;
    float score = 0;
};

struct LatticeSettings
{
    RunUnits units = RunUnits::Characters;
    std::size_t longest_word = 10;                 // in units; longer ones aren't found
    UntaggedWord (*untagged)(std::size_t length) = nullptr;  // by its length in units

    // Scores for the class of a run's first word, and for each class behind each: a row
    // holds what follows one class. Classes are parts of speech, from kFirstWordClass on.
    std::span<const float> first = {}, pairs = {};

    // Whether a run goes on behind the sentence's last word, and not by itself.
    bool continues_sentence = true;

    // What the dictionary lacks becomes a word, too, for others to read: all of it in a row, or
    // else each unit by itself.
    bool keeps_unknown = false;

    // Whether no word can begin between two units, as a letter and the mark above it. Without it one may begin anywhere.
    bool (*belong_together)(std::string_view unit, std::string_view next) = nullptr;

    // Whether there is one more byte behind each pronunciation in the dictionary.
    bool is_padded = false;
};

// Makes words of the run, with what the dictionary tells of them: m_pos, m_pos_class and
// m_pronunciation. Syllables of one word are joined with "_", in small letters. Answers 0 or
// a code, also of CDecisionTree::Do; then there are no new words.
std::uint32_t AddDictionaryWords(CUtterance& utterance, const _sTypeParameterForAddNewWords& run, const CDecisionTree& dictionary,
                                 const LatticeSettings& settings);

}
