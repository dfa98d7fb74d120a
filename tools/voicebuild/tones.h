// Pitch for languages that tell words apart by it. A borrowed voice knows no tones, so its
// trees of log F0 are made from contours that people write, see "voice.txt" in
// data/README.md.
#pragma once

#include "datakit/voice.h"
#include "langkit/source.h"

#include <array>
#include <string>
#include <vector>

namespace qlv::voicebuild {

using Contour = std::array<float, 5>;  // semitones from the voice's middle, for each fifth of the rime
float PitchAt(const Contour& contour, float time);  // from 0 to 1

// What the trees hold.
constexpr int kStates = 5;
constexpr float kMiddle = 5.2204f;          // log F0 of the voices: 185 Hz
constexpr float kSemitone = 0.05776f;
constexpr float kPrecision = 1000;
constexpr float kStillness = 6000;          // of slopes and curves: states glide into each other
constexpr float kAnyValue = 0.1f;           // a precision that lets the neighbours decide

struct ToneLine
{
    std::string tone;
    std::vector<std::vector<std::string>> conditions;  // of each, one pattern must fit the label
    Contour contour = {};
};

struct Tones
{
    // How labels show the tone T of a syllable and of its neighbours.
    std::string here = "*/B:T-*", before = "*/A:T_*", after = "*/C:T+*";
    std::vector<std::string> unstressed;
    std::vector<ToneLine> lines;  // the first that fits counts
    bool has_whole_rimes = false; // a rime is one phoneme, and only its own label tells the tone

    // Whether the names of vowels tell the tone, not the places of a label.
    bool AreInNames() const { return here.find('/') == std::string::npos; }
};

// Reads one line of [tones]. Throws SourceError for a mistake.
void ReadTone(const langkit::SourceLine& line, Tones& tones);

// Which phonemes carry pitch, by their labels.
struct PitchedSounds
{
    std::vector<std::string> vowels, other_voiced;

    // Patterns for a phoneme that one of them follows. Before any other, a vowel has the whole rime for itself.
    std::vector<std::string> Follow() const;
};

// The trees for log F0, in the engine's records.
datakit::VoiceStream MakeToneTrees(const Tones& tones, const PitchedSounds& sounds);

// Lets questions about stress and missing neighbours understand labels with tones.
void KnowTones(datakit::VoiceStream& stream, const Tones& tones);

}
