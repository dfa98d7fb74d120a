#include "korean/uc.h"

#include "config/config.h"
#include "korean/synth/engine/wrapper.h"
#include "korean/synth/prosody/generation.h"
#include "korean/text/codes/hangul_codes.h"

#include <algorithm>
#include <new>
#include <string>

namespace qlv::korean {
namespace {

constexpr std::size_t kBlockSamples = 80;

class CSpeaker
{
public:
    std::uint32_t Initialize()
    {
        _sTypeArbiter& arbiter = *ARBITER_Get();
        arbiter.m_speed = 1.1f;
        arbiter.m_pitch = 0;
        _TypeCtrlParam& controls = *arbiter.m_ctrl_param;
        controls.m_sampling_rate = 16000;
        controls.m_speeds = {0.8f, 0.9f, 1.1f, 1.5f, 1.8f, 2.3f, 2.8f, 3.4f, 5.0f};
        controls.m_pitch = 0;
        controls.m_volume = 0;
        m_state = State::NewText;
        ForgetLastSentence();
        return m_engine.LoadEngine(arbiter.m_model_files->m_am) == kBrevoOk ? 0 : kUcNotLoaded;
    }

    void Finalize()
    {
        Stop();
        m_engine.UnLoadEngine();
    }

    void Stop()
    {
        m_engine.Stop();
        m_engine._Play_step3();
        m_state = State::NewText;
    }

    std::uint32_t Synthesize(std::int16_t* block, const char* text, const std::function<bool()>& goesOn)
    {
        TakeControls();
        if (m_state == State::NewText)
        {
            if (m_engine._Play_step1(KsOfHost(text).c_str()) != 1)
                return kUcTextRefused;
            m_state = State::Speaking;
            m_read = 0;
        }
        // Sentences without a sound are passed over.
        while (m_read == m_engine.Samples().size())
        {
            m_read = 0;
            if ((!m_engine.IsWithinSentence() && !goesOn()) || !m_engine._Play_step2())
            {
                Stop();
                return kUcDone;
            }
        }
        const std::vector<std::int16_t>& samples = m_engine.Samples();
        const std::size_t count = std::min(kBlockSamples, samples.size() - m_read);
        std::fill(std::copy_n(samples.data() + m_read, count, block), block + kBlockSamples, std::int16_t{0});
        m_read += count;
        return 0;
    }

private:
    // Also between two blocks: the next sentence is spoken accordingly. What tags of the text ask
    // for stays until the host changes its mind.
    void TakeControls()
    {
        const _sTypeArbiter& arbiter = *ARBITER_Get();
        const int speed = SpeedInPercent(arbiter.m_speed), pitch = PitchInPercent(arbiter.m_pitch - arbiter.m_ctrl_param->m_pitch);
        if (speed != m_engine.GetSpeed())
            m_engine.SetSpeed(speed);
        if (pitch != m_engine.GetPitch())
            m_engine.SetPitch(pitch);
    }

    CBrevoTTSCE m_engine;
    std::size_t m_read = 0;  // of the sentence's samples
    enum class State { NewText, Speaking } m_state = State::NewText;
};

CSpeaker g_speaker;

}

std::uint32_t Synthesize(std::int16_t* samples, const char* text, const std::function<bool()>& goesOn)
{
    try
    {
        return g_speaker.Synthesize(samples, text, goesOn);
    }
    catch (const std::bad_alloc&)
    {
        g_speaker.Stop();
        ForgetLastSentence();  // the next text follows none that was spoken
        return kUcNoMemory;
    }
}

}

using namespace qlv::korean;

std::uint32_t _UC_Initialize() { return g_speaker.Initialize(); }
void _UC_Finalize() { g_speaker.Finalize(); }
void _UC_Stop() { g_speaker.Stop(); }

std::uint32_t _UC_Synthesize(std::int16_t* samples, const char* text) { return Synthesize(samples, text, [] { return true; }); }

void DUDUD_KOREAN_InitializeSilenceData() { ForgetLastSentence(); }
