// The melody of a sentence: a contour for each syllable, from which each phone gets its pitch.
#pragma once

#include "korean/synth/prosody/word_prosody.h"

#include <array>
#include <span>
#include <vector>

namespace qlv::korean {

struct PhraseSpot
{
    int position = 0, after = 0;  // syllables of the phrase before this one and behind it
    int length = 0;
    int percent = 0;              // how far on in the phrase
};

struct SyllablePitch
{
    std::size_t word = 0, first = 0, last = 0;  // its phones
    int tone = 0;                 // the word's boundary tone on its last syllable, else 0
    bool endsWord = false;
    std::size_t vowel = 0;        // place in the word; `last` + 1 for none
    PhraseSpot major, minor;
    int phraseInSentence = 0;     // its major phrase: 0 the first, 1 inside, 2 the last or only one
    std::array<float, 10> contour{};  // pitch in 1/32 Hz, evenly over the syllable
};

std::vector<SyllablePitch> MakePitchFeature(std::span<const KWord> words, std::span<const WordProsody> prosody);

// What the trees are asked about a syllable.
using PitchFeatures = std::array<int, 20>;
PitchFeatures DescribeSyllable(std::span<const KWord> words, std::span<const SyllablePitch> syllables, std::size_t syllable);

// The tree that knows a vowel: closed ones, those in between, open ones.
std::size_t VowelClass(char vowel);

void PitchSequence(const CProsodyModels& models, std::span<const KWord> words, std::span<SyllablePitch> syllables);
void ComputePitch(std::span<const KWord> words, std::span<const SyllablePitch> syllables, std::span<WordProsody> prosody);

// All three. Needs the durations.
void SetPitch(const CProsodyModels& models, std::span<const KWord> words, std::span<WordProsody> prosody);

}
