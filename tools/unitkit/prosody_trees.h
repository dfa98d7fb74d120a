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
    // `rise`: how much higher the end of a question is to be than it was read.
    explicit CProsodyTrees(std::vector<datakit::UnitPhone> phones, double rise = 1);

    void Add(std::span<const ReadPhrase> sentence, std::span<const recording::Recording> recordings);

    // The voice's files "dur-pdf" and "dur-tree", "lf0-pdf" and "lf0-tree".
    using Files = std::vector<std::pair<std::string, datakit::Bytes>>;
    Files LearnDurations() const;
    Files LearnLogF0(double pitch = 0) const;  // as if a voice of so many Hz had read, if not 0

private:
    std::uint16_t IdOf(const ReadPhone& phone) const;

    enum Place { Start, Middle, End };

    std::vector<datakit::UnitPhone> m_phones;
    float m_rise;                                            // of log F0
    std::vector<recording::Example> m_durations;             // frames
    std::array<std::vector<recording::Example>, 3> m_logF0;  // by place in the phone
};

}
