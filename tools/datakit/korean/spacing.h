// Counts how Korean text is spaced, for src/korean/text/normalise/word_spacing.h.
#pragma once

#include "datakit/byte_writer.h"

#include <string>
#include <vector>

namespace qlv::datakit {

struct SpacedLine
{
    std::string text;   // UTF-8
    double weight = 1;  // counts as often
};

// smsdb.dat, from well-spaced text.
Bytes CountSpacing(const std::vector<SpacedLine>& lines);

}
