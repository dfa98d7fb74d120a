#include "frontend/data/crf.h"

#include <algorithm>

namespace qlv::frontend {

void CCRFData::Resize(std::uint32_t length, std::uint32_t labels, std::uint32_t tables)
{
    const std::size_t places = std::size_t{length} + 1, states = std::size_t{labels} + 1;
    m_table_count = tables;
    m_length = length;
    m_label_count = labels;
    m_transition.assign(std::size_t{labels} * labels, 1.0f);
    m_prev_factor.assign(states, 1.0f);
    m_observation.assign(tables * places * labels, 1.0f);
    m_labels.assign(length, 0);
    m_norm.assign(places, 0.0f);
    m_forward.assign(places * states, 0.0f);
    m_best.assign(places * states, 0.0f);
    m_back.assign(places * states, 0);
}

// The ends of the sentence are a further label that has no likings.
float CCRFData::ObservationAt(std::uint32_t table, std::uint32_t place, std::uint32_t label) const
{
    const bool hasFactor = table < m_table_count && place < m_length && label < m_label_count;
    return hasFactor ? m_observation[(std::size_t{table} * (m_length + 1) + place) * m_label_count + label] : 1.0f;
}

float CCRFData::Transition(std::uint32_t place, std::uint32_t before, std::uint32_t label) const
{
    const bool hasFactor = place > 0 && place < m_length && before < m_label_count && label < m_label_count;
    return hasFactor ? m_transition[std::size_t{before} * m_label_count + label] : 1.0f;
}

float CCRFData::Evaluate(std::uint32_t table)
{
    constexpr float kLeast = 1e-37f;  // a path that has vanished must not take the others along

    const std::uint32_t ends = m_label_count, states = m_label_count + 1;
    for (std::uint32_t place = 0; place <= m_length; ++place)
    {
        float* const forward = &m_forward[std::size_t{place} * states];
        m_norm[place] = 0;
        for (std::uint32_t label = 0; label < states; ++label)
        {
            const float observation = ObservationAt(table, place, label);
            float sum = 0;
            for (std::uint32_t before = 0; before < states; ++before)
            {
                const float previous = place > 0 ? forward[std::ptrdiff_t{before} - std::ptrdiff_t{states}] : before == ends ? 1.0f : 0.0f;
                sum += previous * Transition(place, before, label) * observation;
            }
            forward[label] += sum;
            m_norm[place] += forward[label];
        }
        for (std::uint32_t label = 0; label < states; ++label)
            forward[label] /= m_norm[place];
    }

    for (std::uint32_t place = 0; place <= m_length; ++place)
    {
        float* const best = &m_best[std::size_t{place} * states];
        std::uint32_t* const back = &m_back[std::size_t{place} * states];
        for (std::uint32_t label = 0; label < states; ++label)
        {
            const float observation = ObservationAt(table, place, label);
            best[label] = place == 0 ? observation : -1.0f;
            back[label] = ends;
            for (std::uint32_t before = 0; place > 0 && before < states; ++before)
            {
                const float previous = std::max(best[std::ptrdiff_t{before} - std::ptrdiff_t{states}], kLeast);
                const float candidate = previous * observation * Transition(place, before, label) * m_prev_factor[before];
                if (candidate > best[label])
                {
                    best[label] = candidate;
                    back[label] = before;
                }
            }
        }
        for (std::uint32_t label = 0; label < states; ++label)
            best[label] /= m_norm[place];
    }

    std::uint32_t label = ends;
    for (std::uint32_t place = m_length; place > 0; --place)
        m_labels[place - 1] = label = m_back[std::size_t{place} * states + label];
    const std::size_t last = std::size_t{m_length} * states + ends;
    return m_best[last] / m_forward[last];
}

}
