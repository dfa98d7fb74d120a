// Turns the statistics of a free HMM voice into those that the engine speaks with. Each function changes the stream's records to the engine's
// own layout: means first, then precisions (1 / variance).
#pragma once

#include "datakit/voice.h"

#include <string>
#include <vector>

namespace qlv::voicebuild {

using datakit::VoiceStream;

constexpr int kSourceCoefficients = 45;
constexpr int kCoefficients = 25;

// What the engine's spectra are like at a sampling rate.
struct SpectrumForm
{
    int rate;
    double warping;  // of the frequencies, as an ear has them
    int fft_length;
};
// Throws std::runtime_error for a rate that the engine doesn't speak at.
const SpectrumForm& FormAt(int rate);

// The warped frequency of `w` under an all-pass of coefficient `alpha`.
double Warp(double w, double alpha);

// Row i, column j: what coefficient j of the source, warped by 0.45 at 32 kHz, adds to
// coefficient i.
std::vector<std::vector<double>> SpectrumMap(const SpectrumForm& form);

// Takes the spectra of a voice for 32 kHz, or one that is like ours at 16 kHz. `level` is
// added to coefficient 0.
void MapSpectrum(VoiceStream& spectrum, const SpectrumForm& form, float level = 0);
void MapLogF0(VoiceStream& logF0);
void MapDurations(VoiceStream& durations);
void ScaleDurations(VoiceStream& durations, float factor);

// Lets the questions ask the labels of the voice's "label-format", which counts
// stressed neighbours from 0 and writes "x" where a neighbour is missing.
void MapQuestions(VoiceStream& stream);

// The share of noise in five bands, larger for voiced obstruents; the sources have no
// such stream.
VoiceStream MakeBandAperiodicity(const std::vector<std::string>& voicedObstruents, int rate);

}
