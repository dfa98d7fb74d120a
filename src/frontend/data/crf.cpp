#include "frontend/data/crf.h"

#include <algorithm>

namespace qlv::frontend {

void CCRFData::Resize(std::uint32_t length, std::uint32_t labels, std::uint32_t ends, std::uint32_t tables)
{
    const std::size_t places = std::size_t{length} + 1;
    m_table_count = tables;
    m_length = length;
    m_label_count = labels;
    m_ends = ends;
    m_transition.assign(std::size_t{labels} * labels, 1.0f);
    m_prev_factor.assign(labels, 1.0f);
    m_observation.assign(std::size_t{tables} * length * labels, 1.0f);
    m_labels.assign(length, 0);
    m_norm.assign(places, 0.0f);
    m_forward.assign(places * labels, 0.0f);
    m_best.assign(places * labels, 0.0f);
    m_back.assign(places * labels, 0);
}

float CCRFData::Evaluate(std::uint32_t table)
{
    constexpr float kLeast = 1e-37f;  // a path that has vanished must not take the others along

    // Behind the last place nothing is liked or disliked.
    const auto observation = [&](std::uint32_t place, std::uint32_t label) {
        return table < m_table_count && place < m_length ? Observation(table, place, label) : 1.0f;
    };
    const auto transition = [&](std::uint32_t place, std::uint32_t before, std::uint32_t label) {
        return place < m_length ? Transition(before, label) : 1.0f;
    };

    for (std::uint32_t place = 0; place <= m_length; ++place)
    {
        m_norm[place] = 0;
        for (std::uint32_t label = 0; label < m_label_count; ++label)
        {
            float sum = 0;
            for (std::uint32_t before = 0; before < m_label_count; ++before)
            {
                const float previous = place > 0 ? Evidence(place - 1, before) : before == m_ends ? 1.0f : 0.0f;
                sum += previous * transition(place, before, label) * observation(place, label);
            }
            Evidence(place, label) += sum;
            m_norm[place] += Evidence(place, label);
        }
        for (std::uint32_t label = 0; label < m_label_count; ++label)
            Evidence(place, label) /= m_norm[place];
    }

    for (std::uint32_t place = 0; place <= m_length; ++place)
    {
        float* const best = &m_best[std::size_t{place} * m_label_count];
        std::uint32_t* const back = &m_back[std::size_t{place} * m_label_count];
        for (std::uint32_t label = 0; label < m_label_count; ++label)
        {
            best[label] = place == 0 ? observation(0, label) * transition(0, m_ends, label) : -1.0f;
            back[label] = m_ends;
            for (std::uint32_t before = 0; place > 0 && before < m_label_count; ++before)
            {
                const float previous = std::max(best[std::ptrdiff_t{before} - std::ptrdiff_t{m_label_count}], kLeast);
                const float candidate = previous * observation(place, label) * transition(place, before, label) * m_prev_factor[before];
                if (candidate > best[label])
                {
                    best[label] = candidate;
                    back[label] = before;
                }
            }
        }
        for (std::uint32_t label = 0; label < m_label_count; ++label)
            best[label] /= m_norm[place];
    }

    std::uint32_t label = m_ends;
    for (std::uint32_t place = m_length; place > 0; --place)
        m_labels[place - 1] = label = m_back[std::size_t{place} * m_label_count + label];
    return m_best[std::size_t{m_length} * m_label_count + m_ends] / Evidence(m_length, m_ends);
}

}
