// How long each phone of a sentence lasts and how high it is spoken, as the speaker's models say.
#pragma once

#include "korean/synth/prosody/models.h"
#include "korean/synth/prosody/words.h"

#include <array>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::korean {

// For each phone of a word.
struct WordProsody
{
    std::vector<int> syllables;                 // the number of its syllable, from 0
    std::vector<int> durations;                 // samples at 16 kHz
    std::vector<std::array<float, 3>> pitch;    // at its start, middle and end, Hz; 0 none

    int SyllableCount() const { return syllables.empty() ? 0 : syllables.back() + 1; }
};

// The first word's speaker speaks the whole sentence. A voiced 'h' becomes 'H' in `words`.
std::vector<WordProsody> MakeKorProsody(std::vector<KWord>& words, char sentenceClass);

// --- Its steps ---

std::vector<int> Syllabification(std::string_view phones);
int Define_Phone_Type(char phone);
void DecideHVoicing(const CProsodyModels& models, std::vector<KWord>& words, char sentenceClass);
void SegmentalDuration(const CProsodyModels& models, std::span<const KWord> words, std::span<WordProsody> prosody);

// What the trees are asked about each phone of a word.
using DurationFeatures = std::array<int, 8>;
std::vector<DurationFeatures> DescribePhones(std::span<const KWord> words, std::span<const WordProsody> prosody, std::size_t word);

// Takes the pitch from vowels that the speaker whispers.
void DecideVowelVoicing(const CProsodyModels& models, std::span<const KWord> words, char sentenceClass,
                        std::span<WordProsody> prosody);

// Phones as the trees know them: letters from 1 to 50 in the order of their codes, 0 all else.
int PhoneNumber(char phone);

// How the trees see the break behind a word: 1 none, 3 minor, 5 major.
constexpr int BoundaryTone(WordBreak breakAfter) { return 2 * static_cast<int>(breakAfter) + 1; }

}
