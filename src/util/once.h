// Does something once, for whichever thread asks first; the others wait. What throws is tried again by the next one.
//
// std::call_once isn't it: exceptions, and the end of a cancelled thread, would pass through the C library, which ends the
// process when it lacks the memory for that.
#pragma once

#include <atomic>
#include <mutex>

namespace qlv::util {

class COnce
{
public:
    template<class Make>
    void Do(Make make)
    {
        if (m_isDone.load(std::memory_order_acquire))
            return;
        const std::lock_guard lock(m_mutex);
        if (m_isDone.load(std::memory_order_relaxed))
            return;
        make();
        m_isDone.store(true, std::memory_order_release);
    }

private:
    std::mutex m_mutex;
    std::atomic<bool> m_isDone = false;
};

}
