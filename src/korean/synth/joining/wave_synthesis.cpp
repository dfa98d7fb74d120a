/*
 * Turns the phonemes of a sentence into speech with the one loaded voice. ChooseUnits builds the
 * targets, finds candidates and selects among them, and MakeUnitStreamForWS gathers the result
 * into a list for the joining functions. That list is then joined at once, played in blocks, or
 * handed out as a function that joins bit by bit. LoadWavSynDB must have succeeded first; without
 * a voice the entry points that use it return empty results or 0.
 */
#include "korean/synth/joining/wave_synthesis.h"

#include "korean/synth/joining/concatenation.h"
#include "korean/synth/selection/candidates.h"
#include "korean/synth/selection/phone_classes.h"

#include <optional>
#include <utility>

namespace qlv::korean {

namespace {

struct Voice
{
    CInventory inventory;
    CUnitSounds sounds;
};
std::optional<Voice> g_voice;

ConcatUnitList MakeUnitStreamForWS(const CInventory& inventory, const UnitStream& stream, const CandidateLattice& lattice,
                                   std::span<const PhonemeProsody> records)
{
    constexpr float kUsualGain = 1.5;  // recordings are quiet, so that louder speech has room
    ConcatUnitList list;
    for (std::size_t i = 0; i < stream.size(); ++i)
    {
        const TargetUnit& target = stream[i];
        ConcatUnit unit;
        unit.phone = target.phone;
        unit.length = unit.unitLength = target.duration;
        // An opening break becomes a plain pause: it keeps its duration, and unit stays -1 as no
        // recording is looked up.
        if (i == 0 && IsPhoneOf(target.phone, ";$"))
        {
            unit.phone = '$';
            list.push_back(unit);
            continue;
        }
        const PhonemeProsody& record = records[target.record];
        // The lattice runs parallel to the stream, so `i` serves both, while records are reached
        // through the target's own index.
        unit.unit = lattice[i].chosen;
        unit.speedRatio = record.speedRatio;
        unit.pitchRatio = record.pitchRatio[1];
        unit.gain = record.volumeRatio == 1 ? kUsualGain : record.volumeRatio;
        unit.flag = target.flag;
        unit.textStart = target.textStart;
        unit.textEnd = target.textEnd;
        if (unit.unit != kNoUnit && !IsBreak(target.phone))
        {
            unit.unitLength = inventory[unit.unit].duration;
            // Unless the voice takes target durations, the recorded length replaces the wanted
            // one. Breaks and targets without a unit keep the wanted length.
            if (!inventory.config.takesTargetDurations)
                unit.length = unit.unitLength;
        }
        list.push_back(unit);
    }
    return list;
}

// Empty if the engine is to stop.
ConcatUnitList ChooseUnits(const TTSThread& engine, const CInventory& inventory, std::span<const PhonemeProsody> records)
{
    if (engine.stop || records.empty())
        return {};
    UnitStream stream = BuildUnitStreamFromPro(records, inventory.config);
    CandidateLattice lattice = GetCandidates(inventory, stream, records[0].speaker);
    // Asked again because a stop may arrive during the search for candidates; this saves the
    // selection.
    if (engine.stop)
        return {};
    Unit_Selection(inventory, stream, lattice);
    return MakeUnitStreamForWS(inventory, stream, lattice, records);
}

}

int LoadWavSynDB()
{
    // The old voice goes first, so a failed load leaves none. The new one is filled locally and
    // moved in only when both parts have opened, so g_voice never holds half a voice.
    UnLoadWavSynDB();
    Voice voice;
    if (!voice.inventory.Load(FilesIn(start_dir)) || !voice.sounds.Open(start_dir + "TTSDBJJ.dat"))
    {
        error_msg("the recorded units are missing or damaged");
        return 1;
    }
    g_voice = std::move(voice);
    return 0;
}

void UnLoadWavSynDB() { g_voice.reset(); }

std::vector<std::int16_t> _WaveSynthesis_step1(TTSThread& engine, std::span<const PhonemeProsody> records)
{
    return g_voice ? DoWaveSynthesis_step1(engine, g_voice->inventory, g_voice->sounds, records) : std::vector<std::int16_t>();
}

std::vector<std::int16_t> DoWaveSynthesis_step1(TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds,
                                                std::span<const PhonemeProsody> records)
{
    ConcatUnitList list = ChooseUnits(engine, inventory, records);
    if (list.empty())
        return {};
    // Samples are returned only when neither blocks nor highlighting are wanted. Otherwise they go
    // out through the engine, and the empty result does not mean failure.
    if (engine.outputBlockSize == 0 && !engine.highlight)
        return ConcateWsola(engine, inventory, sounds, list);
    ConcateWsolaPlayEqualSize(engine, inventory, sounds, list);
    return {};
}

std::function<bool()> SpeakBitByBit(TTSThread& engine, std::span<const PhonemeProsody> records)
{
    // An empty function means there is nothing to speak; callers must test for it, since calling
    // it would throw.
    if (!g_voice)
        return {};
    ConcatUnitList list = ChooseUnits(engine, g_voice->inventory, records);
    return list.empty() ? nullptr : JoinBitByBit(engine, g_voice->inventory, g_voice->sounds, std::move(list));
}

std::uint32_t GetLoadedDBSampleRate()
{
    // The configuration counts in kilohertz: 16 becomes 16000.
    return g_voice ? static_cast<std::uint32_t>(g_voice->inventory.config.samplingRate) * 1000 : 0;
}

}
