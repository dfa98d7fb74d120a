// Where Korean phrases end, by a linear-chain model over the words of a sentence: it knows the
// parts of speech around each word, and looks twice, the second time at its own first answer.
// For language data that have such a model; the tree of CKorean::PhraseBreak needs less.
#pragma once

#include "frontend/utterance.h"

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::eastasian {

constexpr std::uint32_t kNoBreakModel = 14054;
constexpr std::uint32_t kWrongBreakModel = 15049;  // another version, or damaged

class CPBCRF
{
public:
    // Answers 0 or kWrongBreakModel; then it stays as it was.
    std::uint32_t Load(std::span<const std::byte> block);

    // Marks the words. Marks that are there stay, but that a short break may become a long one.
    void Evaluate(frontend::CUtterance& utterance) const;

private:
    static constexpr std::size_t kPasses = 2;

    class CScorer;

    struct Key
    {
        std::string name;
        std::vector<float> weights;  // of each label, for one pass after the other
    };

    // Nothing for an unknown key.
    std::span<const float> Find(std::string_view name) const;

    std::vector<Key> m_keys;                      // by name
    std::string m_digits;                         // the break that each label stands for
    std::vector<float> m_transitions[kPasses], m_before[kPasses];
};

}
