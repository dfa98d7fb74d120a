// What a voice's pitch does in statements, questions and before commas, as [melody] tells, see
// "voice.txt" in data/README.md. No free voice ever asked or called, and some were measured badly
// at their ends.
#pragma once

#include "voicebuild/tones.h"

#include <map>
#include <string>
#include <vector>

namespace qlv::voicebuild {

struct MelodyLine
{
    std::vector<std::vector<std::string>> conditions;  // of each, one pattern must fit the label
    Contour contour = {};   // of a syllable's rime, in semitones from the voice's middle,
    bool is_own = false;    // or, if so, from where the voice would be,
    float range = 1;        // its movement stretched
};
using Melody = std::vector<MelodyLine>;  // the first that fits counts

// Reads one line of [melody]. Throws SourceError for a mistake.
MelodyLine ReadMelody(const langkit::SourceLine& line);

// Gives all sounds the pitch that the middle of vowels has in the same place. Elsewhere it is learnt from the few
// frames that are hardest to measure, and beside voiceless sounds nothing smooths its jumps.
void SteadyPitch(datakit::VoiceStream& logF0, const PitchedSounds& sounds);

// Makes the pitch of a voice move more, or less, around its middle.
void StretchPitch(datakit::VoiceStream& logF0, float range);

// Changes the pitch of all syllables that fit a line; the voicing stays as it is.
void WriteMelody(datakit::VoiceStream& logF0, const Melody& melody, const PitchedSounds& sounds);

// How many ms pauses last, by the ending before them: "comma". The speaker's own tell too little of it.
using Pauses = std::map<std::string, float>;
void ReadPause(const langkit::SourceLine& line, Pauses& pauses);
// Mostly the middle state is long, as the sounds around reach into the others. The engine cuts each state of
// Korean pauses to 35 ms: they have even ones.
void WritePauses(datakit::VoiceStream& durations, const Pauses& pauses, bool hasEvenStates = false);

}
