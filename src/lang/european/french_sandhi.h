// What French words do to each other when they are spoken: a silent final consonant that
// sounds before a vowel (liaison, "les amis"), one that falls silent before a word ("six
// jours"), and the e at a word's end.
#pragma once

#include "frontend/language_dependent.h"

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::european {

// The phonemes that the rules know, by their ids in the language's data.
struct FrenchSounds
{
    std::uint16_t stress_flag;  // may stand on vowels without making others of them
    std::uint16_t schwa;
    std::uint16_t t, d, z, s, n, g, r, p, k, l;
    std::uint16_t j, w;                        // "yeux", "oiseau"
    std::array<std::uint16_t, 5> after_w;      // vowels by which "oiseau" is told from "watt"
    std::uint16_t y;                           // "plus"
    std::array<std::uint16_t, 2> nasals;       // "ancien", "commun": with a liaison they open ...
    std::uint16_t closed_e, open_e;            // ... into this one, as "premier" does
    std::array<std::uint16_t, 6> obstruents;   // between two of them a final e sounds
    std::array<std::uint16_t, 6> before_mute;  // behind them it is silent
};
extern const FrenchSounds kFrenchSounds;
extern const FrenchSounds kCanadianSounds;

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
void FitToNeighbours(const frontend::CLanguageData& data, const frontend::ILanguageDependent& language, const FrenchSounds& sounds,
                     frontend::CWord& word, std::string_view text, std::vector<std::uint16_t>& ids);

}
