// For tests: walks the trees of a voice.
#pragma once

#include "datakit/voice.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace qlv::voicebuild {

// Whether a pattern fits a label: "*" is any text, "?" one character.
inline bool Fits(std::string_view pattern, std::string_view label)
{
    if (pattern.empty())
        return label.empty();
    if (pattern[0] == '*')
        return Fits(pattern.substr(1), label) || (!label.empty() && Fits(pattern, label.substr(1)));
    return !label.empty() && (pattern[0] == '?' || pattern[0] == label[0]) && Fits(pattern.substr(1), label.substr(1));
}

// The first number of the pdf that a label gets.
inline float ValueFor(const datakit::VoiceStream& stream, std::size_t tree, std::string_view label)
{
    const datakit::VoiceTree& at = stream.trees[tree];
    int child = at.nodes.empty() ? 1 : 0;
    while (child <= 0)
    {
        const datakit::VoiceNode& node = at.nodes[static_cast<std::size_t>(-child)];
        const auto& patterns = stream.questions[node.question].patterns;
        child = std::ranges::any_of(patterns, [&](const std::string& p) { return Fits(p, label); }) ? node.yes : node.no;
    }
    return at.pdfs[static_cast<std::size_t>(child - 1)][0];
}

}
