/*
 * Fetches the recorded sound of one unit at a time and works out its pitch period. Decode reads
 * the coded frames from the file that Open has opened, decodes them into a buffer reused for each
 * unit, and returns a view into it. Whatever cannot be read stays silent, so callers get a sound
 * of the expected length either way.
 */
#include "korean/synth/joining/unit_sounds.h"

#include "korean/synth/codec/decoder.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>

namespace qlv::korean {

namespace {

constexpr std::size_t kDecoderDelay = 320;

}

std::size_t TrailContextBefore(char right)
{
    // Tested first, so these phones get the context even if a class below contains them.
    if (IsPhoneOf(right, "gdbj"))
        return kTrailContext;
    return IsPhoneOf(right, kStopCodas) || IsBreak(right) || IsPhoneOf(right, kObstruents) ? 0 : kTrailContext;
}

bool CUnitSounds::Open(const std::string& path)
{
    m_file = util::CRegionFile::Open(path.c_str());
    return m_file.has_value();
}

UnitSound CUnitSounds::Decode(const InventoryUnit& unit)
{
    using namespace g7221;
    const auto length = static_cast<std::size_t>(std::max<int>(unit.duration, 0));
    const std::size_t context = TrailContextBefore(unit.right);
    // Rounded up to whole frames. The delay is included because the first decoded frame is thrown
    // away.
    const std::size_t frames = (length + context + kLeadContext + kDecoderDelay + kFrameSamples - 1) / kFrameSamples;
    m_samples.assign(frames * kFrameSamples + kReadable, 0);
    const UnitSound sound{m_samples.data() + kLeadContext, length, context};
    if (unit.realPos < 0 || length == 0 || !m_file)
        return sound;

    const auto start = static_cast<std::uint64_t>(unit.realPos);
    const std::size_t stored = std::min<std::uint64_t>(frames, start < m_file->Size() ? (m_file->Size() - start) / kFrameBytes : 0);
    m_frames.resize(stored * kFrameWords);
    if (!m_file->ReadAt(start, std::as_writable_bytes(std::span(m_frames))))
        return sound;
    // A fresh state for each unit, so that nothing of the unit decoded before is heard in this
    // one.
    DecoderState state;
    std::array<std::int16_t, kFrameSamples> first;
    for (std::size_t i = 0; i < stored; ++i)
    {
        const auto words = std::span(m_frames).subspan(i * kFrameWords).first<kFrameWords>();
        DecodeFrame(state, words, i == 0 ? std::span(first) : std::span(m_samples).subspan((i - 1) * kFrameSamples).first<kFrameSamples>());
    }
    for (std::int16_t& sample : m_samples)
        sample = static_cast<std::int16_t>(sample & kWrittenBits);

    // Frames reach further than the context.
    std::fill(m_samples.begin() + static_cast<std::ptrdiff_t>(kLeadContext + length + context), m_samples.end(), std::int16_t{0});
    return sound;
}

int CalPitchFromDB(const CInventory& inventory, const InventoryUnit& unit)
{
    constexpr float kLowestPitch = 50;
    const SynConfig& config = inventory.config;
    // The table holds a normalised pitch, turned back into hertz here. At a samplingRate of 16, a
    // pitch of 200.7 gives 16000 / 200 = 80 samples.
    const float f0 = static_cast<float>(inventory.measures.gvq[Measures::F0][unit.f0]) * config.f0.deviation / 10000 + config.f0.mean;
    return f0 > kLowestPitch ? config.samplingRate * 1000 / static_cast<int>(f0) : 0;
}

}
