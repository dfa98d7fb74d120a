#include "korean/text/ktagger/results.h"

#include <algorithm>
#include <cstring>

namespace qlv::korean {

void CResultBuffer::Reset()
{
    m_pool.release();
    m_candidates.clear();
    m_ends.clear();
}

void CResultBuffer::AddEojeol()
{
    m_ends.push_back(m_candidates.size());
}

CResultBuffer::Space CResultBuffer::AddCandidate(std::size_t textSize, std::size_t morphs)
{
    const Space space{static_cast<char*>(m_pool.allocate(textSize + morphs, 1)),
                      static_cast<std::uint8_t*>(m_pool.allocate(morphs, 1))};
    m_candidates.push_back({space.morphs, {space.tags, morphs}});
    ++m_ends.back();
    return space;
}

void CResultBuffer::AddCandidate(const Candidate& candidate)
{
    const char* end = candidate.morphs;
    for (std::size_t i = 0; i < candidate.tags.size(); ++i)
        end += std::strlen(end) + 1;
    const auto size = static_cast<std::size_t>(end - candidate.morphs);
    const Space space = AddCandidate(size - candidate.tags.size(), candidate.tags.size());
    std::copy_n(candidate.morphs, size, space.morphs);
    std::ranges::copy(candidate.tags, space.tags);
}

}
