#include "langkit/word_classes.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace qlv::langkit {

namespace {

struct Group
{
    std::vector<std::uint32_t> members;
    std::uint8_t tag = 0;
    std::uint32_t family = 0;
    std::vector<float> behind, before;  // what it costs behind and before each row: means of its members
    std::size_t nearest = 0;
    float distance = std::numeric_limits<float>::max();
};

class CMerger
{
public:
    CMerger(const std::vector<WordClass>& classes, const ConnectionTable& connections)
    {
        for (std::uint32_t i = 0; i < classes.size(); ++i)
        {
            Group& group = m_groups.emplace_back();
            group.members = {i};
            group.tag = classes[i].tag;
            group.family = classes[i].family;
            group.behind = connections[classes[i].behind];
            for (const std::vector<float>& row : connections)
                group.before.push_back(row[classes[i].before]);
        }
        for (std::size_t i = 0; i < m_groups.size(); ++i)
            FindNearest(i);
    }

    std::vector<Group> Merge(std::size_t most)
    {
        while (m_groups.size() > most)
        {
            const auto first = static_cast<std::size_t>(std::ranges::min_element(m_groups, {}, &Group::distance) - m_groups.begin());
            if (m_groups[first].distance == std::numeric_limits<float>::max())
                break;  // each family has one class
            Join(first, m_groups[first].nearest);
        }
        return std::move(m_groups);
    }

private:
    void FindNearest(std::size_t i)
    {
        m_groups[i].distance = std::numeric_limits<float>::max();
        for (std::size_t j = 0; j < m_groups.size(); ++j)
            if (j != i)
                Compare(m_groups[i], j);
    }

    void Compare(Group& a, std::size_t j) const
    {
        const Group& b = m_groups[j];
        if (a.family != b.family)
            return;
        // Large groups grow more slowly.
        const auto sizeA = static_cast<float>(a.members.size()), sizeB = static_cast<float>(b.members.size());
        const float weight = sizeA * sizeB / (sizeA + sizeB), limit = a.distance / weight;
        float difference = 0;
        for (std::size_t k = 0; k < a.behind.size() && difference < limit; ++k)
        {
            // Where they differ at all, much counts more than often.
            const float behind = a.behind[k] - b.behind[k], before = a.before[k] - b.before[k];
            difference += behind * behind + before * before;
        }
        if (difference < limit)
        {
            a.distance = difference * weight;
            a.nearest = j;
        }
    }

    void Join(std::size_t first, std::size_t second)
    {
        if (first > second)
            std::swap(first, second);
        Group &a = m_groups[first], &b = m_groups[second];
        const float share = static_cast<float>(b.members.size()) / static_cast<float>(a.members.size() + b.members.size());
        for (std::size_t k = 0; k < a.behind.size(); ++k)
        {
            a.behind[k] += share * (b.behind[k] - a.behind[k]);
            a.before[k] += share * (b.before[k] - a.before[k]);
        }
        a.members.insert(a.members.end(), b.members.begin(), b.members.end());

        // The last group takes the place of the second.
        const std::size_t last = m_groups.size() - 1;
        if (second != last)
            b = std::move(m_groups[last]);
        m_groups.pop_back();
        for (std::size_t i = 0; i < m_groups.size(); ++i)
        {
            Group& group = m_groups[i];
            if (i == first || group.nearest == first || group.nearest == second)
                FindNearest(i);
            else
            {
                group.nearest = group.nearest == last ? second : group.nearest;
                Compare(group, first);
            }
        }
    }

    std::vector<Group> m_groups;
};

}

MergedClasses MergeClasses(const std::vector<WordClass>& classes, const ConnectionTable& connections, std::size_t most)
{
    const std::vector<Group> groups = CMerger(classes, connections).Merge(most);
    MergedClasses result;
    result.merged.resize(classes.size());
    for (std::uint32_t i = 0; i < groups.size(); ++i)
    {
        result.tags.push_back(groups[i].tag);
        for (const std::uint32_t member : groups[i].members)
            result.merged[member] = i;
    }
    for (std::size_t before = 0; before <= groups.size(); ++before)
    {
        const auto costOf = [&](std::uint32_t row) { return before < groups.size() ? groups[before].before[row] : connections[row][0]; };
        std::vector<float>& costs = result.costs.emplace_back();
        for (const Group& behind : groups)
        {
            float sum = 0;
            for (const std::uint32_t member : behind.members)
                sum += costOf(classes[member].behind);
            costs.push_back(sum / static_cast<float>(behind.members.size()));
        }
        costs.push_back(costOf(0));
    }
    return result;
}

}
