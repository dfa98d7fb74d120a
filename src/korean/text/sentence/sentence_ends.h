// Decides whether a mark ends the sentence: not every full stop does.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/types/engine_record.h"

namespace qlv::korean {

// `tail` is the token of the character just read. A full stop that only stands between two
// words becomes "·".
bool IsPreSentEnd(const TTSThread& engine, SentTokenNode& tail, KsChar character);

// A closing quote behind a sentence of its own. Not in "가자."고 했다.
bool IsSentEndIndirectQuote(const SentTokenNode& token);

}
