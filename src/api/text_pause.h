// After a pause between two texts the voice starts as it does with its first one.
#pragma once

#include "config/config.h"

#include <chrono>
#include <optional>
#include <utility>

namespace qlv::api {

class CTextPause
{
public:
    void TextEnded() { m_end = Clock::now(); }

    // Asked once for each new text.
    bool WasLong(const _sTypeArbiter& arbiter)
    {
        constexpr float kShortestPause = 0.005f;  // seconds

        const std::optional<Clock::time_point> end = std::exchange(m_end, std::nullopt);
        if (!arbiter.m_leading_silence || !end)
            return false;
        const std::chrono::duration<float> pause = Clock::now() - *end;
        return pause.count() + arbiter.m_pause_offset > kShortestPause;
    }

private:
    // It goes on while the host waits, as one of processor time doesn't.
    using Clock = std::chrono::steady_clock;

    std::optional<Clock::time_point> m_end;  // none: no text has ended since the last one came
};

}
