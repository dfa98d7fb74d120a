// Gives the words of a sentence their phonemes: as the word asks for, from the
// language's lexicons, or by its letters.
#pragma once

#include "util/language_id.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CLanguageData;
class CUtterance;
class ILanguageDependent;
struct CWord;

// A word that can't be pronounced stays without phonemes; the others don't suffer.
void PronounceWords(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id);

// Spells the words that have no phonemes so far, as a lone "e" that letters in words would leave silent.
void SpellSilentWords(CUtterance& utterance, const CLanguageData& data);

// ---- Its parts, for languages that go another way in between; see word_pieces.h, too ----

// Does what the word asks for: to be spelled, or to sound as it tells. False if it is to
// be read.
bool PronounceAsAsked(CUtterance& utterance, const CLanguageData& data, CWord& word);

// Asks the lexicons, but not the last one, which knows pieces of words as well. Writes
// over `ids`.
bool FindPronunciation(const CLanguageData& data, std::string_view word, std::uint8_t pos, std::vector<std::uint16_t>& ids);

// Whether the lexicons have the word, or those that it is made of.
bool IsKnownWord(const CLanguageData& data, const std::string& word, std::uint8_t pos);

// The names of phonemes that the letters of an unknown word stand for. Names of other languages have their own,
// unless the word has its capital only because it begins a sentence.
std::string ReadLetters(const CLanguageData& data, std::string_view word, std::uint32_t language, bool mayBeName = true);

// The phonemes of all characters' names. The last name has the stress, and the others a weaker one;
// the last letter of "CDs" is only a sound.
std::vector<std::uint16_t> SpellCharacters(const CLanguageData& data, std::string_view text);

// Whether no part of the word can be read, so that it must be spelled: "IBM". Without data about
// that, every word can.
bool IsUnreadable(const CLanguageData& data, std::string_view word);

// Reads a Latin word in text of another script, by the English that the language's data
// know. Answers names of phonemes, as m_pronunciation holds them; empty if there are none.
std::string ReadLatinWord(const CLanguageData& data, std::string_view word, std::uint32_t language);

}
