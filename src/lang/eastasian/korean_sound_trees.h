// How Korean letters sound, by decision trees in place of rules: for language data that have
// both trees. They see letters and parts of speech far around, and answer names of phonemes,
// which stand for letters.
#pragma once

#include "lang/eastasian/korean_letters.h"

#include <cstdint>
#include <string>

namespace qlv::frontend {
class CDecisionTree;
class CPhonemeSet;
}

namespace qlv::eastasian {

constexpr std::uint32_t kEmptyTreeAnswer = 14031;

// `words` is for words that sound otherwise than their letters tell, `letters` for all others.
struct SoundTrees
{
    const frontend::CDecisionTree& words;
    const frontend::CDecisionTree& letters;
    const frontend::CPhonemeSet& phonemes;
};

// As ApplySoundRules. Letters that no tree knows stay as they are.
std::uint32_t ApplySoundTrees(const SoundTrees& trees, KoreanLetters& letters, std::u16string& spoken);

}
