// Hangul words in the text of another language: read with that language's own sounds.
#pragma once

#include "frontend/utterance.h"

#include <cstddef>
#include <span>
#include <string_view>

namespace qlv::frontend {

// How some Hangul letters sound: phoneme names, separated by blanks. Letters that no
// entry has are silent.
struct HangulSound
{
    std::u32string_view letters;
    const char* names;
    const char* before_vowel = nullptr;  // of a final consonant whose next syllable begins with a vowel, if other
};

struct HangulSounds
{
    std::span<const HangulSound> initials, vowels, finals;
};

// Turns words that the token patterns found to be Hangul into pronunciations. Other
// characters in them are dropped.
void ReadHangulWords(frontend::CUtterance& utterance, const HangulSounds& sounds);

}
