// Cuts a read sentence into units and measures them where they may be joined.
#pragma once

#include "datakit/byte_writer.h"
#include "recording/speaker.h"
#include "koreanvoice/spoken_sentence.h"

#include <array>
#include <vector>

namespace qlv::koreanvoice {

using recording::CSpeaker, recording::kCepstrum;

// Where one unit ends and the next begins: both get the same values, so that neighbours in the
// recording fit together best.
struct Cut
{
    float pitch = 0;                   // Hz
    float power = 0;
    std::array<float, kCepstrum> cepstrum{};
};

struct CutUnit
{
    korean::InventoryUnit unit;        // its phones, classes and length; realPos from the start of the sounds
    Cut start, end;
    float pitch = 0, power = 0;        // in the middle, and of the whole unit
};

struct CutSentence
{
    SpokenSentence spoken;
    std::vector<CutUnit> units;
    datakit::Bytes sounds;             // coded
};

CutSentence ReadAndCut(CSpeaker& speaker, const PlannedSentence& sentence);

}
