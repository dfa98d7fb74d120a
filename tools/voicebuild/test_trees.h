// For tests: walks the trees of a voice.
#pragma once

#include "datakit/voice.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace qlv::voicebuild {

// A number of the pdf that a label gets: the first one.
inline float ValueFor(const datakit::VoiceStream& stream, std::size_t tree, std::string_view label, std::size_t number = 0)
{
    const datakit::VoiceTree& at = stream.trees[tree];
    int child = at.nodes.empty() ? 1 : 0;
    while (child <= 0)
    {
        const datakit::VoiceNode& node = at.nodes[static_cast<std::size_t>(-child)];
        const auto& patterns = stream.questions[node.question].patterns;
        child = std::ranges::any_of(patterns, [&](const std::string& p) { return datakit::Fits(p, label); }) ? node.yes : node.no;
    }
    return at.pdfs[static_cast<std::size_t>(child - 1)][number];
}

}
