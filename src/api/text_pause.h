// After a pause between two texts the voice starts with its whole leading silence again.
#pragma once

#include "config/config.h"

#include <ctime>

namespace qlv::api {

class CTextPause
{
public:
    void TextEnded() { m_end = std::clock(); }

    // Asked once for each new text.
    bool WasLong(const _sTypeArbiter& arbiter)
    {
        constexpr float kShortestPause = 0.005f;  // seconds

        const std::clock_t end = m_end;
        m_end = 0;
        if (!arbiter.m_leading_silence || end == 0)
            return false;
        const auto pause = static_cast<float>(static_cast<double>(std::clock() - end) / CLOCKS_PER_SEC);
        return pause + arbiter.m_pause_offset > kShortestPause;
    }

private:
    std::clock_t m_end = 0;  // 0: no text has ended since the last one came
};

}
