// What French words do to each other when they are spoken: a silent final consonant that
// sounds before a vowel (liaison, "les amis"), one that falls silent before a word ("six
// jours"), and the e at a word's end.
#pragma once

#include "frontend/language_dependent.h"
#include "frontend/words/named_sounds.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::european {

// The sounds that the rules ask for; see frontend/words/named_sounds.h. Those up to ZH are the
// obstruents between two of which a final e sounds.
namespace french {

enum Sound { T, D, S, Z, SH, ZH, P, K, G, M, N, L, R, J, W, UE, AX, A1, E, OpenE, IN, UN };
constexpr std::string_view kSounds = "t d s z S Z p k g m n l r j w ue ax a1 e E in un";

}

// What the decision tree says about words.
constexpr std::uint8_t kFrenchContent = 2;  // m_pos, its low bits
constexpr std::uint8_t kFrenchPronoun = 5;
enum FrenchClass : std::uint8_t  // m_g2p_pos
{
    FRENCH_adjective = 0xF2,
    FRENCH_noun = 0xF6,
    FRENCH_verb = 0xFC,
};
constexpr std::uint8_t TagClassOf(const frontend::CWord& word) { return word.m_pos & 0x0F; }

// "homme" of "l'homme".
std::string_view BehindApostrophe(std::string_view text);

// Whether a word was tagged so, or ends like words of that class.
bool IsOfClass(const frontend::CLanguageData& data, const frontend::CWord& word, FrenchClass wanted);

// Changes the phonemes that the word is about to get, and the last one of the word before.
// `text` is the word without its hyphens.
void FitToNeighbours(const frontend::CLanguageData& data, const frontend::ILanguageDependent& language, const frontend::CNamedSounds& sounds,
                     frontend::CWord& word, std::string_view text, std::vector<std::uint16_t>& ids);

}
