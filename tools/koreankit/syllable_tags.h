// What the analyser knows of whole words, as questions about single syllables: trees that
// are small enough for a voice's language data learn from this.
#pragma once

#include "korean/text/types/eojeols.h"

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::koreankit {

// For each syllable of an eojeol 0x80 and the part of speech if a morpheme ends there, else 1.
// The parts of speech are those of data/ko_KR/tags.txt. Syllables that belong to two morphemes,
// as 간 to 가 and ㄴ, keep them together. Empty if the syllables can't be told apart.
std::string TagSyllables(const std::u32string& eojeol, std::span<const korean::TaggedMorph> morphs);

}
