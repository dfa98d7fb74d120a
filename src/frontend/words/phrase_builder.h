// Makes the phrases of a sentence from the marks that earlier steps left on its words.
#pragma once

#include "frontend/utterance.h"

namespace qlv::frontend {

// The marks behind which a new accentual phrase begins. Languages differ: labels of
// their voices count phrases this way or that.
enum class PhraseEnd
{
    AtPause,
    AtAnyMark,
    AtPauseOfItsKind,  // and a long one ends the intonational phrase as well
};

// One intonational phrase for all, as a rule, cut into accentual ones. Pauses go between the phonemes
// where IsBeforePause tells so, but not at the sentence's end; they belong to no word. Those of
// the markup sound like the kind that lasts about as long. The first words go into phrases
// that the caller has begun, if there are any.
void BuildPhrases(CUtterance& utterance, PhraseEnd end, CIP* sentence = nullptr, CAP* phrase = nullptr);

}
