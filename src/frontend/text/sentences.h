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
// these tables of the language's lexicon.
inline constexpr std::uint32_t kAbbreviationTable = 2;
bool IsStopOfAbbreviation(const CLanguageData& data, std::initializer_list<std::uint32_t> tables, std::string_view sentence, std::size_t offset);

// Ends at question and exclamation marks that a blank, a closing mark or a comma follows.
bool EndsAtQuestionOrExclamation(const CLetterWalk& at);

struct SentenceRules
{
    bool (*ends_at_mark)(const CLetterWalk& at) = EndsAtQuestionOrExclamation;
    std::size_t most_letters = 511;  // a text without marks ends somewhere, too, as does one of 127 words:
    bool keeps_words = true;         // then at the last comma or stop, or else the last blank
    bool counts_gaps = false;        // among the letters
    std::size_t longest_run = 255;   // of letters without a gap or stop
    bool knows_ordinals = false;     // "14. května": a stop behind a number ends nothing before a small letter
    bool has_capital_nouns = false;  // "3. Oktober": nor does one behind a short number before a capital letter
};

// How long the sentence is that a text begins with. The language, if there is one, decides
// about single stops and blanks.
std::size_t FindSentenceEnd(std::string_view sentence, const SentenceRules& rules, ILanguageDependent* language);

}
