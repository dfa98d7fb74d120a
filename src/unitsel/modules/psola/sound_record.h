// What becomes sound in a sentence, one record an element in document order, and the steps
// that decide which pitch periods of the recorded units sound and how long each one is.
//
// Times are in seconds. A period is the time from one pitch mark to the next: repeated it
// makes speech longer, shortened it makes it higher. The steps run in the order in which
// they stand here.
#pragma once

#include "unitsel/modules/units.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::unitsel {

class IAudioDestination;
class IPort;

}

namespace qlv::unitsel::PSOLA {

struct InstanceSynthesisData
{
    enum Kind : std::uint32_t
    {
        UNIT = 0,
        BREAK = 1,
        AUDIO_FILE = 2,   // played by the destination
        MARK = 3,
        STORED_CLIP = 4,  // of the voice
    };

    Kind kind = UNIT;
    INode* node = nullptr;

    // Of a unit only. The phones that it leads from and to, as far as the document has them.
    INode* leftPh = nullptr;
    INode* rightPh = nullptr;
    void* instance = nullptr;
    TTargetData target = {};
    double startTime = 0, midTime = 0, endTime = 0;  // in its recording; `midTime`: where the phones meet
    std::uint16_t storageId = 0;

    // All marks of the recording, from one period before the start on, and which are voiced.
    std::vector<float> pitchMarks = {};
    std::vector<char> voicedFlags = {};
    std::uint16_t midIndex = 0;  // of the mark where the phones meet; behind all marks when unknown

    // What sounds: marks, ascending, and the period before each one. Both are equally long.
    std::vector<std::uint16_t> selectedMarks = {};
    std::vector<float> periods = {};
    float lastPeriod = 0;  // the one that followed in the recording
    float nextPeriod = 0;  // the one that follows in the sentence
    float duration = 0, leftDuration = 0;

    const float* intensity = nullptr;  // decibels at each mark, or null
    std::vector<float> gains = {};     // for each period; empty for 1

    std::int16_t pitchModifier = 0;  // changes in per cent
    std::int16_t durationModifier = 0;
    std::int16_t volume = 100;  // per cent
    bool wordStart = false;
    std::string wordText = {};
    bool trimLeft = false;  // only what lies behind the middle
    bool trimRight = false;

    std::uint32_t pauseMs = 0;       // of a break
    const char* audioSrc = nullptr;  // of a stored clip; belongs to the document

    bool IsUnit() const { return kind == UNIT; }
    bool HasPeriods() const { return IsUnit() && !selectedMarks.empty(); }
    bool HasBoundary() const { return midIndex < pitchMarks.size(); }
    bool IsVoiced(std::size_t period) const { return voicedFlags[selectedMarks[period]] != 0; }
    float DurationFactor() const { return static_cast<float>(durationModifier) / 100 + 1; }
    float PitchFactor() const { return static_cast<float>(pitchModifier) / 100 + 1; }

    // Periods of the left phone stand first.
    std::size_t LeftPeriods() const;

    // Puts these in the place of those from `begin` up to `end`.
    void ReplacePeriods(std::size_t begin, std::size_t end, std::span<const float> newPeriods, std::span<const std::uint16_t> newMarks);
};

using Records = std::vector<InstanceSynthesisData>;

// Appends the records of a sentence, or of one phrase of it.
void initInstances(INode* sentence, IPort* port, IDiphoneDB* voice, IAudioDestination* destination, Records& records);

// Chooses the periods of each unit. A silence at its edge goes as far as the pause beside it
// allows, and is taken off that pause. `trimFirst`: the first unit begins at its middle.
void selectPitchMarks(Records& records, bool trimFirst, float maxSilence, float startSilence, float endSilence);

// Applies the modifiers of each unit. A pitch changes no duration, and voiceless sounds not at all.
void scalePitch(Records& records);
void scaleDuration(Records& records);

// Spreads the jump in pitch where two units meet over the periods around. `factor` from 0 to
// 1 tells how much of it; `decay` how quickly the correction fades.
void smoothPitch(Records& records, float factor, float decay, float sampleRate);

// Imposes the pitch that the document gives for phones ("contour").
void applyContour(Records& records);

// Tells each unit how the next one begins. Answers how the first one does, -1 without any.
float findNextPitchPeriods(Records& records);

// Levels the loudness of all periods; `coefficient` 1 leaves them as they are. Does nothing
// for voices that don't know how loud their units are.
void smoothIntensity(Records& records, float coefficient);

}
