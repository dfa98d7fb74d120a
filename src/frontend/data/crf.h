// Labels a row of places, such as the words of a sentence, where each place has its own
// likings and so has each pair of labels in a row: a linear-chain conditional random field.
// All factors are plain positive numbers that are multiplied.
#pragma once

#include <cstdint>
#include <vector>

namespace qlv::frontend {

struct CCRFData
{
    // Makes room for so many places and labels. All factors are 1 and there is no evidence.
    void Resize(std::uint32_t length, std::uint32_t labels, std::uint32_t tables = 1);

    // Finds the best labels with the likings of one table; beyond the last table no place has
    // any. Answers how much of all labellings' weight the best one holds.
    float Evaluate(std::uint32_t table);

    // The factor of a label at a place.
    float& Observation(std::uint32_t table, std::uint32_t place, std::uint32_t label)
    {
        return m_observation[(std::size_t{table} * (m_length + 1) + place) * m_label_count + label];
    }
    // What is known of a place beforehand. It only scales the answer.
    float& Evidence(std::uint32_t place, std::uint32_t label) { return m_forward[std::size_t{place} * (m_label_count + 1) + label]; }

    std::uint32_t m_table_count = 0, m_length = 0, m_label_count = 0;
    std::vector<float> m_transition;   // of each label (a row) before each
    std::vector<float> m_prev_factor;  // of each label before another; the last stands for the sentence's ends
    std::vector<std::uint32_t> m_labels;  // the result. A place with a factor of the ends may get their number

private:
    float ObservationAt(std::uint32_t table, std::uint32_t place, std::uint32_t label) const;
    float Transition(std::uint32_t place, std::uint32_t before, std::uint32_t label) const;

    std::vector<float> m_observation;
    std::vector<float> m_norm, m_forward, m_best;
    std::vector<std::uint32_t> m_back;
};

}
