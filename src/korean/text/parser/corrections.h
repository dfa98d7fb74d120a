// Puts right what the tagger gets wrong for the parser, makes particles of several morphemes
// (에 대하여, 와 함께), and puts in verbs that are left out.
#pragma once

#include "korean/text/parser/morph_list.h"

namespace qlv::korean {

// Each looks at a morpheme of certain categories and its neighbours. Those that answer tell
// behind which morpheme the walk goes on.
void AddVerb(ParseMorphList& morphs, MorphIt comma);
MorphIt CorrectTagErr(ParseMorphList& morphs, MorphIt m);
MorphIt ProcNegMDG(ParseMorphList& morphs, MorphIt adverb);
void MergeJCT(ParseMorphList& morphs, MorphIt particle);
MorphIt ConvertPBJPB(ParseMorphList& morphs, MorphIt verb);
void ChangeSRSymbol(ParseMorphList& morphs, MorphIt closing);

}
