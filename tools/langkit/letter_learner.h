// Learns from words with known phonemes how others sound by their letters.
#pragma once

#include "datakit/letter_to_sound.h"

#include <span>
#include <string>
#include <vector>

namespace qlv::langkit {

struct SpokenWord
{
    std::string word;
    std::string phonemes = {};  // with blanks between them; a digit at the end tells the stress of a vowel
};

// Words whose letters and phonemes don't go together, as those of an abbreviation, are
// left out. The same words always give the same trees. Those of many languages don't get better by all
// that can be told of them, only larger: `caution` is what a question must save, in bits.
//
// With `stress`, they see one of frontend::CWordStress::kMarks before the stressed letter, and its model is learnt, too.
datakit::LetterTrees LearnLetters(std::span<const SpokenWord> words, double caution = 0, datakit::Bytes* stress = nullptr);

}
