#include "korean/synth/joining/concatenation.h"

#include "korean/synth/joining/block_record.h"
#include "korean/synth/joining/pitch_scale.h"
#include "korean/synth/joining/time_scale.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>
#include <cstdlib>
#include <memory>
#include <optional>
#include <utility>

namespace qlv::korean {

namespace {

constexpr int kUnchanged = 32768;
constexpr std::size_t kHop = 160, kOverlap = 320, kRange = kLeadContext;

constexpr std::size_t kUsualBlock = 8000;  // samples

// The pitch search looks this far behind the speech, see pitch_scale.h.
constexpr std::size_t kReadable = 700;

// A ratio in whole percent, as a multiple of 1 / `unit`.
int FactorOf(float ratio, const VoiceRange& range, int unit)
{
    const double percent = (static_cast<double>(ratio) + 0.005) * 100;
    return static_cast<int>(std::clamp<double>(percent, range.lowest, range.highest)) * unit / 100;
}

// How much longer a period becomes, by the pitch factor from 22 up.
constexpr float kPeriodScales[] = {2.0f,  1.85f, 1.65f, 1.55f, 1.45f, 1.35f, 1.26f, 1.18f, 1.11f, 1.05f, 1.0f, 0.97f,
                                   0.93f, 0.89f, 0.86f, 0.80f, 0.74f, 0.68f, 0.62f, 0.56f, 0.50f, 0.45f, 0.40f};
constexpr int kLowestPitchFactor = 22;

bool IsBeforePause(const InventoryUnit& unit) { return IsBreak(unit.right); }

class CJoiner
{
public:
    CJoiner(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list, bool isWhole);

    // Adds units until blocks went out, or all of them where the sentence is wanted whole. False once it is over.
    bool GoOn();

    std::vector<std::int16_t> Run()
    {
        while (GoOn())
            continue;
        m_output.resize(m_end);
        return std::move(m_output);
    }

private:
    void Finish(std::size_t i, bool isLast);
    void Add(std::size_t i);
    void AddStretched(ConcatUnit& unit, const std::int16_t* source, std::size_t context, std::int64_t factor);
    bool Deliver(std::size_t nextUnit);
    void DeliverRest();
    bool Send(std::size_t samples);
    std::size_t BlockSize() const { return m_engine.outputBlockSize >= 2 ? m_engine.outputBlockSize / 2 : kUsualBlock; }
    void DropFront(std::size_t samples);

    // Samples from `start` on are replaced; silence follows them.
    void Write(std::size_t start, const std::int16_t* samples, std::size_t count)
    {
        m_output.resize(start);
        m_output.insert(m_output.end(), samples, samples + count);
        m_output.resize(m_output.size() + kReadable);
    }

    const TTSThread& m_engine;
    const CInventory& m_inventory;
    CUnitSounds& m_sounds;
    ConcatUnitList& m_list;
    const bool m_isWhole;

    std::size_t m_next = 0;              // the unit to add
    std::vector<std::int16_t> m_output, m_changed;
    std::size_t m_start = 0, m_end = 0;  // of the unit added last
    std::size_t m_tail = 0;              // samples behind it that the next unit may be laid over

    HighlightRecord m_highlight;
    BlockRecord::Tag m_tag = BlockRecord::Ordinary;
};

CJoiner::CJoiner(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list, bool isWhole)
    : m_engine(engine), m_inventory(inventory), m_sounds(sounds), m_list(list), m_isWhole(isWhole), m_output(kReadable)
{
    if (!list.empty() && list[0].phone == '$')
    {
        m_end = static_cast<std::size_t>(std::max(list[0].length, 0));
        m_output.assign(m_end + kReadable, 0);
        m_next = 1;
    }
    for (ConcatUnit& unit : list)
        if (IsBreak(unit.phone))
            unit.unit = -1;
}

// Speed, pitch and volume.
void CJoiner::Finish(std::size_t i, bool isLast)
{
    const ConcatUnit& unit = m_list[i];
    if (const int rate = FactorOf(unit.speedRatio, {50, 500}, kSameRate); rate != kSameRate && m_end > m_start)
    {
        const std::vector<std::int16_t> tail(&m_output[m_end], &m_output[m_end] + m_tail);
        TSModification(&m_output[m_start], static_cast<int>(m_end - m_start), rate, m_changed);
        m_end = m_start + m_changed.size();
        m_changed.insert(m_changed.end(), tail.begin(), tail.end());
        Write(m_start, m_changed.data(), m_changed.size());
    }

    const int pitch = FactorOf(unit.pitchRatio, kPitchRange, kSameRate);
    if (pitch != kSameRate && i > 0 && !isLast && m_end > m_start && unit.unit >= 0)
        if (const int period = CalPitchFromDB(m_inventory, m_inventory[unit.unit]); period > 0)
        {
            Ch_PitDur(std::span(m_output).subspan(m_start, m_end + m_tail - m_start), period,
                      kPeriodScales[pitch - kLowestPitchFactor], m_changed);
            m_changed.resize(std::max(m_changed.size(), m_tail));
            m_end = m_start + m_changed.size() - m_tail;
            Write(m_start, m_changed.data(), m_changed.size());
        }

    constexpr int kSameVolume = 8192, kLoudest = 32000;
    if (const int gain = FactorOf(unit.gain, kVolumeRange, kSameVolume); gain != kSameVolume)
        for (std::size_t s = m_start; s < m_end; ++s)
            m_output[s] = static_cast<std::int16_t>(std::clamp(gain * m_output[s] >> 13, -kLoudest, kLoudest));
}

void CJoiner::Add(std::size_t i)
{
    ConcatUnit& unit = m_list[i];
    if (unit.unit < 0)
    {
        const std::vector<std::int16_t> silence(static_cast<std::size_t>(std::max(unit.length, 0)));
        Write(m_start, silence.data(), silence.size());
        m_end = m_start + silence.size();
        m_tail = 0;
        return;
    }

    const InventoryUnit recorded = m_inventory[unit.unit];
    auto [join, factor, stretch] = MakeConcateInformation(m_inventory, m_list, i);
    if (!m_isWhole && GetValueFromBit(StyleClass, recorded.classes) != 0)
        stretch = false;
    const UnitSound sound = m_sounds.Decode(recorded);
    const std::int16_t* source = sound.samples;
    std::size_t length = sound.length;
    std::size_t faded = 0;
    if (join == JoinType::Overlap)
    {
        const std::size_t compared = std::min(length, kOverlap);
        const int latest = static_cast<int>(stretch ? kRange : std::min(length - compared, kRange));
        const int offset = FindBestOverlapOffset(&m_output[m_start], source, latest, static_cast<int>(compared), static_cast<int>(kRange));
        source += offset;
        length = static_cast<std::size_t>(static_cast<int>(length) - offset);
        faded = std::min(length, kHop);
        CrossFade(HW_320(), &m_output[m_start], source, &m_output[m_start], faded);
    }
    unit.unitLength = static_cast<std::int32_t>(length);

    if (stretch)
    {
        if (join != JoinType::Overlap)
            Write(m_start, source, kHop);
        AddStretched(unit, source, sound.context, factor);
    }
    else
    {
        Write(m_start + faded, source + faded, length - faded + sound.context);
        unit.length = unit.unitLength;
    }
    m_end = m_start + static_cast<std::size_t>(unit.length);
    m_tail = sound.context;
    ModifyEBWaveform(m_inventory, m_list, i, std::span(m_output).subspan(m_start, m_end - m_start));
}

// The first hop is there already. Each further one comes from where the unit has as much of its
// length behind it as the speech has; it goes on unchanged for as long as that is near.
void CJoiner::AddStretched(ConcatUnit& unit, const std::int16_t* source, std::size_t context, std::int64_t factor)
{
    const auto length = static_cast<std::size_t>(unit.unitLength);
    std::size_t end = m_start + kHop, reached = kHop;
    const auto placeFor = [factor](std::size_t samples) { return static_cast<std::size_t>(factor * static_cast<std::int64_t>(samples) >> 15); };
    std::size_t wanted = placeFor(kOverlap);
    while (wanted + kHop + kRange < length)
    {
        std::size_t segment = wanted - kHop;
        if (segment <= reached + kRange && reached <= segment + kRange)
        {
            Write(end, source + reached, kHop);
            reached += kHop;
        }
        else
        {
            segment = std::max(segment, kRange);
            const int offset = FindBestOverlapOffset(source + reached, source + segment, static_cast<int>(kRange), static_cast<int>(kOverlap), static_cast<int>(kRange));
            const std::int16_t* const match = source + segment + offset;
            m_output.resize(end + kHop + kReadable);
            CrossFade(HW_320(), source + reached, match, &m_output[end]);
            reached = static_cast<std::size_t>(match - source) + kHop;
        }
        end += kHop;
        wanted = placeFor(end - m_start + kHop);
    }
    Write(end, source + reached, length + context - reached);
    unit.length = static_cast<std::int32_t>(end - m_start + length - reached);
}

bool CJoiner::GoOn()
{
    for (bool hasSpoken = false; m_next < m_list.size() && !hasSpoken; ++m_next)
    {
        if (m_highlight.textStart < 0)
            m_highlight.textStart = m_list[m_next].textStart;
        m_highlight.textEnd = std::max(m_highlight.textEnd, m_list[m_next].textEnd);
        if (m_list[m_next].flag == 1)
            m_tag = BlockRecord::Marked;
        if (m_next > 0)
            Finish(m_next - 1, false);
        const std::size_t end = m_end;
        if (m_isWhole ? m_engine.stop : !Deliver(m_next))
            return false;
        hasSpoken = m_end < end;
        m_start = m_end;
        Add(m_next);
        if (m_next + 1 == m_list.size())
            Finish(m_next, true);
    }
    if (m_next < m_list.size())
        return true;
    if (!m_isWhole)
        DeliverRest();
    return false;
}

bool CJoiner::Send(std::size_t samples)
{
    const BlockRecord block{static_cast<std::uint32_t>(2 * samples), m_output.data(), m_engine.highlight ? &m_highlight : nullptr, m_tag};
    return !m_engine.output || m_engine.output(m_engine.outputContext, block) != 1;
}

void CJoiner::DropFront(std::size_t samples)
{
    m_output.erase(m_output.begin(), m_output.begin() + static_cast<std::ptrdiff_t>(samples));
    m_end -= samples;
}

// All blocks that are ready. The last samples stay: the next unit may change them.
bool CJoiner::Deliver(std::size_t nextUnit)
{
    const std::size_t block = BlockSize();
    const std::size_t kept = kOverlap + kRange + block + 40;
    while (m_end > kept)
    {
        if (m_engine.stop || !Send(block))
            return false;
        DropFront(block);
        if (m_tag == BlockRecord::Marked)
            m_tag = BlockRecord::Ordinary;
        if (m_end <= kept)
            m_highlight = nextUnit + 1 < m_list.size() ? HighlightRecord{} : HighlightRecord{m_list[nextUnit].textStart, m_highlight.textEnd};
    }
    return true;
}

void CJoiner::DeliverRest()
{
    const std::size_t block = BlockSize();
    while (m_end > 0 && !m_engine.stop)
    {
        const std::size_t samples = std::min(block, m_end);
        if (samples == m_end)
            m_tag = BlockRecord::Last;
        Send(samples);
        DropFront(samples);
    }
}

}

ConcateInformation MakeConcateInformation(const CInventory& inventory, const ConcatUnitList& list, std::size_t index)
{
    const ConcatUnit& unit = list[index];
    const InventoryUnit recorded = inventory[unit.unit];
    const auto recordedAt = [&](std::size_t i) {
        return i < list.size() && list[i].unit >= 0 ? std::optional(inventory[list[i].unit]) : std::nullopt;
    };
    const std::optional<InventoryUnit> previous = recordedAt(index - 1), next = recordedAt(index + 1);
    const bool isObstruent = IsPhoneOf(unit.phone, kObstruents);

    ConcateInformation information;
    if (inventory.config.takesTargetDurations)
    {
        const std::int64_t factor = unit.length == 0 ? 0 : std::int64_t{unit.unitLength} * kUnchanged / unit.length;
        const bool isShort = isObstruent && !IsPhoneOf(unit.phone, "js");
        information.factor = static_cast<int>(isShort ? std::clamp<std::int64_t>(factor, 25231, 42598) : std::clamp<std::int64_t>(factor, 21955, 49152));
    }
    if (previous)
    {
        information.join = TrailContextBefore(previous->right) > 0 ? JoinType::Overlap : JoinType::Abut;
        if (IsPhoneOf(recorded.phone, kVoicedPhones) && recorded.f0 == 0)
            information.join = JoinType::AbutUnvoiced;
    }

    // Some sounds are better left as they are, above all where they would get shorter.
    const auto endsPhrase = [](char phone) { return IsPhoneOf(phone, ";$"); };
    const int factor = information.factor;
    const bool wouldShorten = factor > kUnchanged;
    const bool isNearEnough = factor >= 29820 && factor <= 36044;
    const bool isLeftAlone =
        isNearEnough || IsPhoneOf(unit.phone, kStopCodas) || IsPhoneOf(unit.phone, "gdbj") ||
        (wouldShorten &&
         (unit.unitLength < 1100 || endsPhrase(recorded.right) || endsPhrase(recorded.left) ||
          std::abs(unit.unitLength - unit.length) <= 199 ||
          (next && IsPhoneOf(next->phone, kCodaPhones) && endsPhrase(next->right)) ||
          (previous && endsPhrase(previous->left) &&
           (IsPhoneOf(recorded.left, kOnsetPhones) || (IsPhoneOf(recorded.left, kVowelPhones) && IsPhoneOf(recorded.phone, kCodaPhones))))));
    if (isLeftAlone)
        information.factor = kUnchanged;
    else
        information.stretch = static_cast<int>(kHop + kRange) + (static_cast<int>(kOverlap) * factor >> 15) <= unit.unitLength;
    return information;
}

void ModifyEBWaveform(const CInventory& inventory, const ConcatUnitList& list, std::size_t index, std::span<std::int16_t> output)
{
    if (output.empty())
        return;
    const auto faded = std::max<int>(static_cast<int>(output.size() / 4), 1);
    const int step = 32768 / faded;
    const auto fade = [](std::int16_t& sample, int weight) { sample = static_cast<std::int16_t>(sample * weight >> 15); };
    if (IsBeforePause(inventory[list[index].unit]))
    {
        const auto end = output.last(static_cast<std::size_t>(faded));
        for (int j = 0; j + 1 < faded; ++j)
            fade(end[static_cast<std::size_t>(j)], 32768 - j * step);
        end.back() = 0;
    }
    if (index > 0 && list[index - 1].unit >= 0 && IsBeforePause(inventory[list[index - 1].unit]))
    {
        output[0] = 0;
        for (int s = 1; s < faded; ++s)
            fade(output[static_cast<std::size_t>(s)], 32768 - (faded - 1 - s) * step);
    }
}

std::function<bool()> JoinBitByBit(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList list)
{
    struct Sentence
    {
        ConcatUnitList list;
        CJoiner joiner;
        Sentence(const TTSThread& e, const CInventory& i, CUnitSounds& s, ConcatUnitList l) : list(std::move(l)), joiner(e, i, s, list, false) {}
    };
    return [sentence = std::make_shared<Sentence>(engine, inventory, sounds, std::move(list))] { return sentence->joiner.GoOn(); };
}

void ConcateWsolaPlayEqualSize(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list)
{
    CJoiner(engine, inventory, sounds, list, false).Run();
}

std::vector<std::int16_t> ConcateWsola(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list)
{
    return CJoiner(engine, inventory, sounds, list, true).Run();
}

void SpeechEncoding(std::span<const std::uint8_t> source, std::span<std::uint8_t> destination)
{
    std::ranges::copy(source, destination.begin());
    for (std::size_t i = 0; i + 1 < source.size(); i += 2)
    {
        destination[i] = static_cast<std::uint8_t>(~source[i + 1]);
        destination[i + 1] = static_cast<std::uint8_t>(~source[i]);
    }
}

}
