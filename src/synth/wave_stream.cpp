/*
 * Brings sound from a vocoder one block at a time, once Initialize has made it.
 */
#include "synth/streams.h"

#include <algorithm>
#include <new>

namespace qlv::synth {

std::uint32_t CGstream::Initialize()
{
    Finalize();
    try
    {
        m_vocoder = CreateVocoder(*m_config->GetArbiter(), m_parameters->Frames());
    }
    catch (const std::bad_alloc&)
    {
        return kPstreamNoMemory;
    }
    // Without a vocoder the text would never end.
    return m_vocoder ? 0 : kGstreamDone;
}

std::uint32_t CGstream::Step(std::int16_t* samples)
{
    if (!samples)
        return kGstreamNoBuffer;
    const int count = m_vocoder ? m_vocoder->GetFrame(samples, QLV_BLOCK_SAMPLES) : 0;
    // A short last block still returns 0, with silence for its rest; a count of 0 ends the stream.
    std::fill(samples + count, samples + QLV_BLOCK_SAMPLES, std::int16_t{0});
    return count > 0 ? 0 : kGstreamDone;
}

}
