// Where the records of a sentence stand among those that labels count: syllables among
// the stressed ones, words among the accented ones and so on.
#pragma once

#include "frontend/records.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace qlv::frontend {

struct LabelMatches
{
    bool isMatch = false;                   // itself
    std::uint32_t before = 0, after = 0;    // matches in the phrase
    std::int32_t previous = -1, next = -1;  // the nearest in the whole sentence, by their indexes; -1: none
};

// By the indexes of the records. `phraseOf` tells in what a record is counted.
template<class T, class PhraseOf, class IsMatch>
std::vector<LabelMatches> FindMatches(const RecordList<T>& list, PhraseOf phraseOf, IsMatch isMatch)
{
    std::vector<LabelMatches> all(list.m_count);
    const auto isTogether = [&](const T& record, const T* neighbour) { return neighbour && phraseOf(*neighbour) == phraseOf(record); };

    std::uint32_t before = 0;
    std::int32_t previous = -1;
    for (const T* record = list.m_first; record; record = record->m_next)
    {
        LabelMatches& matches = all[static_cast<std::size_t>(record->m_index)];
        before = isTogether(*record, record->m_prev) ? before : 0;
        matches.before = before;
        matches.previous = previous;
        if ((matches.isMatch = isMatch(*record)))
        {
            ++before;
            previous = record->m_index;
        }
    }

    std::uint32_t after = 0;
    std::int32_t next = -1;
    for (const T* record = list.m_last; record; record = record->m_prev)
    {
        LabelMatches& matches = all[static_cast<std::size_t>(record->m_index)];
        after = isTogether(*record, record->m_next) ? after : 0;
        matches.after = after;
        matches.next = next;
        if (matches.isMatch)
        {
            ++after;
            next = record->m_index;
        }
    }
    return all;
}

template<class T>
const LabelMatches& MatchesOf(const std::vector<LabelMatches>& all, const T& record) { return all[static_cast<std::size_t>(record.m_index)]; }

}
