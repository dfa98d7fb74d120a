// A block of speech on its way to the engine record's output callback.
#pragma once

#include <cstdint>

namespace qlv::korean {

struct HighlightRecord
{
    std::int32_t textStart = -1, textEnd = -1;  // of the words that are spoken
};

struct BlockRecord
{
    enum Tag : std::int16_t { Ordinary = 0, Last = 1, Marked = 4 };

    std::uint32_t byteCount = 0;
    const std::int16_t* samples = nullptr;
    const HighlightRecord* highlight = nullptr;
    std::int16_t tag = Ordinary;
};

}
