// Sentences and phrases whose rhythm and melody were measured on recordings. The text side
// marks the words that are found among them; then their measured records replace the rules'.
//
//   N.cdb1   the records, in groups
//   N.cdb2   the texts: whole sentences, sorted, then phrases
#pragma once

#include "korean/synth/prosody/phoneme_prosody.h"
#include "korean/text/codes/data_files.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/tokens.h"

namespace qlv::korean {

// A speaker without these files, or with damaged ones, has no stored prosody.
void LoadCDB(const DataFiles& files);
void UnLoadCDB();

// Sets the engine record's match and the tokens' marks.
void PatternMatchingWithCDB(TTSThread& engine, TokenList& tokens);

// `match` as the engine record had it.
SentenceProsody CDB2Prosody(const SentenceProsody& records, int speaker, int match);

}
