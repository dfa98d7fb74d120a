// Cuts a text into sentences and tells questions and exclamations from statements.
#pragma once

#include "frontend/language_dependent.h"
#include "frontend/text/letter_walk.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace qlv::frontend {

// Takes the next sentence of the utterance's text. The language may cut in its own way,
// or be null. Answers 0, kUtteranceDone or a code.
std::uint32_t BreakSentence(Context& context, ILanguageDependent* language);

// ---- For languages that cut in almost the same way ----

// Whether the full stop at `offset` ends an abbreviation, and no sentence: one that stands in
// these tables of the language's lexicon, or in that of "etc." and goes on with a small letter.
inline constexpr std::uint32_t kAbbreviationTable = 2, kClosingTable = 7;
bool IsStopOfAbbreviation(const CLanguageData& data, std::initializer_list<std::uint32_t> tables, std::string_view sentence, std::size_t offset);

// Whether a text begins with a word that often begins a sentence, and is no name.
inline constexpr std::uint32_t kOpenerTable = 8;
bool BeginsLikeSentence(const CLanguageData& data, std::string_view text);

// Ends at question and exclamation marks that a blank, an emoji, a closing mark or a comma follows.
bool EndsAtQuestionOrExclamation(const CLetterWalk& at);

struct SentenceRules
{
    bool (*ends_at_mark)(const CLetterWalk& at) = EndsAtQuestionOrExclamation;
    std::size_t most_letters = 511;  // a text without marks ends somewhere, too, as does one of 127 words:
    bool keeps_words = true;         // then at the last comma or stop, or else the last blank
    bool counts_gaps = false;        // among the letters
    std::size_t longest_run = 255;   // of letters without a gap or stop
    bool asks_with_semicolon = false;  // as Greeks do
    bool knows_ordinals = false;     // "14. května": a stop behind a number ends nothing before a small letter,
    const CLanguageData* capital_nouns = nullptr;  // "3. Oktober": nor before a capital one, but for "bis zum 3. Dann"
};

// How long the sentence is that a text begins with. The language, if there is one, decides
// about single stops and blanks.
std::size_t FindSentenceEnd(std::string_view sentence, const SentenceRules& rules, ILanguageDependent* language);

}
