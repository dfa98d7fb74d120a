// Labels a row of places, such as the words of a sentence, where each place has its own
// likings and so has each pair of labels in a row: a linear-chain conditional random field.
// All factors are plain positive numbers that are multiplied.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::frontend {

struct CCRFData
{
    // Makes room for so many places and labels. `ends` is the label that stands before the first
    // place and behind the last. All factors are 1 and there is no evidence.
    void Resize(std::uint32_t length, std::uint32_t labels, std::uint32_t ends, std::uint32_t tables = 1);

    // Finds the best labels with the likings of one table; beyond the last table no place has
    // any. Answers how much of all labellings' weight the best one holds.
    float Evaluate(std::uint32_t table = 0);

    // The factor of a label at a place.
    float& Observation(std::uint32_t table, std::uint32_t place, std::uint32_t label)
    {
        return m_observation[(std::size_t{table} * m_length + place) * m_label_count + label];
    }
    // The factor of a label behind another, but not behind the last place.
    float& Transition(std::uint32_t before, std::uint32_t label) { return m_transition[std::size_t{before} * m_label_count + label]; }

    // What is known of a place beforehand; it only scales the answer. Afterwards, how probable the
    // label is there, given the places before.
    float& Evidence(std::uint32_t place, std::uint32_t label) { return m_forward[std::size_t{place} * m_label_count + label]; }

    std::uint32_t m_table_count = 0, m_length = 0, m_label_count = 0, m_ends = 0;
    std::vector<float> m_transition;      // of each label (a row) before each
    std::vector<float> m_prev_factor;     // of each label before another
    std::vector<std::uint32_t> m_labels;  // the result

private:
    std::vector<float> m_observation;
    std::vector<float> m_norm, m_forward, m_best;
    std::vector<std::uint32_t> m_back;
};

}
