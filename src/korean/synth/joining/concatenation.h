// Joins the chosen units of a sentence: each is brought near its wanted length, laid over the
// end of the one before it where both voices go on, and gets the speed, pitch and volume asked for.
#pragma once

#include "korean/synth/joining/unit_list.h"
#include "korean/synth/joining/unit_sounds.h"
#include "korean/text/types/engine_record.h"

#include <cstdint>
#include <functional>
#include <span>
#include <vector>

namespace qlv::korean {

enum class JoinType { First = 3, Abut = 6, Overlap = 7, AbutUnvoiced = 8 };

struct ConcateInformation
{
    JoinType join = JoinType::First;
    int factor = 32768;     // of the unit's length, compared with the wanted one, in 1/32768
    bool stretch = false;
};
ConcateInformation MakeConcateInformation(const CInventory& inventory, const ConcatUnitList& list, std::size_t index);

// Fades out a unit that was recorded before a pause, and fades in the one behind such a unit.
// The unit's samples are `output`.
void ModifyEBWaveform(const CInventory& inventory, const ConcatUnitList& list, std::size_t index, std::span<std::int16_t> output);

// Gives the speech to the engine record's callback, in blocks of its size as soon as they are
// ready. Ends early when the stop flag is set or the callback answers 1.
void ConcateWsolaPlayEqualSize(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list);

// The same, bit by bit: each call of the answer goes on until the callback got some speech, and answers
// false once the sentence is over. Borrows the engine record, the inventory and the sounds.
std::function<bool()> JoinBitByBit(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList list);

// Answers the whole sentence; what there is of it when the stop flag is set.
std::vector<std::int16_t> ConcateWsola(const TTSThread& engine, const CInventory& inventory, CUnitSounds& sounds, ConcatUnitList& list);

// For a host that wants its samples with swapped bytes and turned bits.
void SpeechEncoding(std::span<const std::uint8_t> source, std::span<std::uint8_t> destination);

}
