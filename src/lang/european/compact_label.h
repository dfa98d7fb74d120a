// Writes labels in the compact layouts of the English and some other European voices:
// five names of phonemes, then what is known of the one in the middle. Voices were
// trained with exactly these texts.
#pragma once

#include "analyzer/language.h"

#include <cstdint>
#include <span>

namespace qlv::european {

constexpr std::uint32_t kLabelNoSyllable = 12113;
constexpr std::uint32_t kLabelNoWord = 12114;
constexpr std::uint32_t kLabelNoAccentualPhrase = 12115;
constexpr std::uint32_t kLabelNoIntonationalPhrase = 12116;

// Neighbours are those in the sentence, so they may belong to another word or phrase.
enum class LabelField
{
    None,
    Phoneme, PhonemeFromEnd,       // place in the syllable
    PhonemeInWord, PhonemeInWordFromEnd,
    IsLong,
    Stress, StressBefore, StressAfter,    // 0 to 2, of syllables
    IsStressedBefore, IsStressedAfter,    // 0 or 1
    IsAccentedBefore, IsAccentedAfter,    // of words
    Phonemes, PhonemesBefore, PhonemesAfter,
    Vowel,                         // of the syllable
    Syllable, SyllableFromEnd,     // place in the word
    Syllables, AllSyllables,       // of the word, of the sentence
    Tag, TagBefore, TagAfter,      // parts of speech
    Word, WordFromEnd,             // place in the accentual phrase
    WordFromEndSkipping2,          // 1 for the last word, then 3, 4 and so on
    PhraseFromEnd,                 // accentual, in the intonational one
    IsQuestion,                    // only in a question's last word
};

struct LabelPiece
{
    const char* text;
    LabelField field = LabelField::None;  // behind the text
};

struct CompactLayout
{
    const char* begin;                    // names of the pauses around the sentence
    const char* end;
    const char* begin_fields;             // what stands behind the names at those pauses
    const char* end_fields;
    const char* pause_fields;             // ... at pauses between phrases
    std::span<const LabelPiece> fields;   // ... at phonemes
};

// The analysed sentence of a front end, into its label store. Answers 0 or a code; the
// labels written before an error stay.
std::uint32_t WriteCompactLabels(frontend::ILanguage& language, const CompactLayout& layout);

}
