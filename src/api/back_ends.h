// Sends texts to the back end that the chosen voice needs: the statistical engine, the
// Korean one, or tasks of the unit-selection service. One at a time is at work; it is the
// one that Initialize started, whatever voice was chosen since.
#pragma once

#include "api/engine.h"
#include "api/gate.h"
#include "api/text_pause.h"
#include "unitsel/service.h"

#include <array>
#include <cstdint>
#include <memory>
#include <mutex>

namespace qlv::api {

class CBackEnds
{
public:
    explicit CBackEnds(CEngine& engine) : m_engine(engine) {}

    std::uint32_t Initialize();
    std::uint32_t Finalize();
    std::uint32_t InputText(const char* text);
    void ClearText();

    // `turn` is given up while a back end waits for its workers' audio, and between sentences
    // without any: who clears the text needn't wait for the end of a long one.
    std::uint32_t Synthesize(std::int16_t* samples, std::unique_lock<CTurns>& turn);

    // Whether the inventory that was loaded last is at work. Stop ends what works with it.
    bool NeedsInventory() const { return m_running == ENGINE_unit_selection; }
    void Stop();

    // Of the Korean and the unit-selection engine, since the text came.
    std::uint32_t GetNumberOfGeneratedPcms() const { return m_generated; }
    void ResetNumberOfGeneratedPcms() { m_generated = 0; }

private:
    struct TaskDeleter
    {
        void operator()(TTSTask* task) const { DeleteTask(task); }
    };

    std::uint32_t Start();
    void StopTask();
    std::uint32_t StartTask();
    std::uint32_t SynthesizeUnits(std::int16_t* samples, std::unique_lock<CTurns>& turn);

    CEngine& m_engine;
    _eTypeEngine m_running = ENGINE_none;
    CTextPause m_pause;
    std::uint32_t m_generated = 0;
    enum class Text { None, Waits, Begun } m_text = Text::None;  // of the Korean and the unit-selection engine
    bool m_is_cleared = false;

    // Audio comes in chunks of any length and goes out in whole blocks.
    std::unique_ptr<TTSTask, TaskDeleter> m_task;
    std::array<std::int16_t, 100 * QLV_BLOCK_SAMPLES> m_audio = {};
    std::size_t m_read = 0, m_count = 0;
};

}
