// How phrases end: by this, voices know what the pitch does there and how long the pause is.
#pragma once

#include "frontend/utterance.h"

#include <vector>

namespace qlv::frontend {

class CLanguageData;

// The letters are those of the labels.
enum class PhraseEnding : char
{
    None = '0',          // the phrase goes on without a pause
    Breath = 'B',        // a pause that no sign asks for
    Comma = 'C',
    Semicolon = 'D',     // and signs that part as much
    Statement = 'S',
    Exclamation = 'E',
    Question = 'Q',      // "Is it there?"
    WordQuestion = 'W',  // asks with a word: "Where is it?"
    // Labels say these of single syllables in questions that peak before their end, see FindAsked:
    Asked = 'A',
    AfterAsked = 'F',      // the next one
    LongAfterAsked = 'R',  // all behind that
};

// The last one of a sentence.
constexpr PhraseEnding EndingOf(_eTypeSentence type)
{
    return type == SENTENCE_question ? PhraseEnding::Question : type == SENTENCE_exclamation ? PhraseEnding::Exclamation : PhraseEnding::Statement;
}

// Of each accentual phrase.
std::vector<PhraseEnding> FindEndings(const CUtterance& utterance, const CLanguageData& data);

// Whether a question asks with a word and not for yes or no: most languages let it fall at its end. The
// words tell, by the language's questions.txt, see data/README.md. False for anything but a question.
bool IsWordQuestion(const CUtterance& utterance, const CLanguageData& data);

// Where the voice peaks in a question for yes or no, if that isn't always at its end: the stressed syllable of the
// word that is asked about. Null if questions.txt doesn't tell.
const CSyllable* FindAsked(const CUtterance& utterance, const CLanguageData& data);

}
