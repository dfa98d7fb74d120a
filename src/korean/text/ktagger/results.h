// The analyses of a sentence's eojeols, from which the tagger chooses.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory_resource>
#include <span>
#include <vector>

namespace qlv::korean {

// One analysis: the TG texts of its morphemes, one behind the other and each with a
// terminator, and their tags.
struct Candidate
{
    const char* morphs;
    std::span<const std::uint8_t> tags;
};

// Owns what the candidates point to, until Reset.
class CResultBuffer
{
public:
    static constexpr std::size_t kMostCandidates = 62;

    void Reset();
    void AddEojeol();

    // To the eojeol added last. Answers where to write the texts, of `textSize` bytes without
    // their terminators, and the tags.
    struct Space
    {
        char* morphs;
        std::uint8_t* tags;
    };
    Space AddCandidate(std::size_t textSize, std::size_t morphs);

    // A copy of one from another buffer.
    void AddCandidate(const Candidate& candidate);

    std::size_t size() const { return m_ends.size(); }
    std::span<const Candidate> operator[](std::size_t eojeol) const
    {
        const std::size_t first = eojeol > 0 ? m_ends[eojeol - 1] : 0;
        return std::span(m_candidates).subspan(first, m_ends[eojeol] - first);
    }

private:
    std::byte m_first[80'000];  // enough for most sentences
    std::pmr::monotonic_buffer_resource m_pool{m_first, sizeof m_first};
    std::vector<Candidate> m_candidates;
    std::vector<std::size_t> m_ends;  // of each eojeol's candidates
};

}
