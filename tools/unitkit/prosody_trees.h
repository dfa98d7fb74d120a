// Learns from what was read how long and how high phones are where they stand.
#pragma once

#include "datakit/unit_voice.h"
#include "recording/regression_tree.h"
#include "unitkit/reader.h"

#include <array>
#include <span>
#include <string>
#include <utility>
#include <vector>

namespace qlv::unitkit {

class CProsodyTrees
{
public:
    explicit CProsodyTrees(std::vector<datakit::UnitPhone> phones);

    void Add(std::span<const ReadPhrase> sentence, std::span<const recording::Recording> recordings);

    // The voice's files "dur-pdf" and "dur-tree", "lf0-pdf" and "lf0-tree".
    using Files = std::vector<std::pair<std::string, datakit::Bytes>>;
    Files LearnDurations() const;
    Files LearnLogF0() const;

private:
    std::uint16_t IdOf(const ReadPhone& phone) const;

    enum Place { Start, Middle, End };

    std::vector<datakit::UnitPhone> m_phones;
    std::vector<recording::Example> m_durations;             // frames
    std::array<std::vector<recording::Example>, 3> m_logF0;  // by place in the phone
};

}
