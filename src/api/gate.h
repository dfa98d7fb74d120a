// Who may enter the engine, and when. Calls that load, speak or end a voice come one at
// a time: a second one is turned away instead of waiting. Whatever is let in, the quick
// calls that only set or ask something included, then takes turns on the engine's state.
#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <utility>

namespace qlv::api {

// The numbers are part of the busy codes.
enum class Call : std::uint32_t
{
    None = 0,
    SetLanguage = 1,
    Initialize = 3,
    Finalize = 4,
    InputText = 5,
    Synthesize = 6,
};

// Keeps all other such calls out while it lives, if it got in.
class CClaim
{
public:
    CClaim(std::atomic<Call>& atWork, Call call) : m_atWork(atWork), m_entered(atWork.compare_exchange_strong(m_holder, call)) {}
    ~CClaim()
    {
        if (m_entered)
            m_atWork = Call::None;
    }
    CClaim(const CClaim&) = delete;
    CClaim& operator=(const CClaim&) = delete;

    bool Entered() const { return m_entered; }
    Call Holder() const { return m_holder; }  // who was in the way

private:
    std::atomic<Call>& m_atWork;
    Call m_holder = Call::None;
    bool m_entered;
};

// A mutex for a loop that locks it again at once: whoever waits gets it in between.
class CTurns
{
public:
    void lock()
    {
        const std::lock_guard next(m_next);
        m_taken.lock();
    }
    void unlock() { m_taken.unlock(); }

private:
    std::mutex m_next;
    std::mutex m_taken;
};

// Whoever waits for a turn gets it now.
inline void GiveWay(std::unique_lock<CTurns>& turn)
{
    turn.unlock();
    turn.lock();
}

}
