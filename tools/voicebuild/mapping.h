// Turns the statistics of a 32 kHz HMM voice into those that the engine speaks
// with at 16 kHz. Each function changes the stream's records to the engine's
// own layout: means first, then precisions (1 / variance).
#pragma once

#include "voicebuild/hts_voice.h"

namespace qlv::voicebuild {

using datakit::VoiceStream;

constexpr int kSourceCoefficients = 45;
constexpr int kCoefficients = 25;

// Row i, column j: what coefficient j of the source, warped by 0.45 at 32 kHz,
// adds to coefficient i of a spectrum warped by 0.42 at 16 kHz.
std::vector<std::vector<double>> SpectrumMap();

void MapSpectrum(VoiceStream& spectrum);
void MapLogF0(VoiceStream& logF0);
void MapDurations(VoiceStream& durations);

// Lets the questions ask the labels of the voice's "label-format", which counts
// stressed neighbours from 0 and writes "x" where a neighbour is missing.
void MapQuestions(VoiceStream& stream);

// The share of noise in five bands for each kind of phone; the source has no
// such stream.
VoiceStream MakeBandAperiodicity();

}
