// Between the text side's steps and the analysers: tokens become the analyser's input, and
// the parser's result becomes the Elist that pronunciation and phrasing work on.
#pragma once

#include "korean/text/parser/records.h"
#include "korean/text/types/elist.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/eojeols.h"

#include <string>
#include <string_view>

namespace qlv::korean {

// `text` is the sentence's text as ConvertQuotation makes it from the tokens. What is too
// much for one analysis leaves both, and becomes the engine's next sentence.
EojList ConvertInputType(TTSThread& engine, std::string& text, TokenList& tokens);

// The tagger joins two eojeols: `kept` takes over what the other one carries.
void MergeSynFeature(KomaInput& kept, KomaInput& absorbed);

Elist ConvertOutputType(const ParserResult& parsed);

// Gives the morphemes their inflection marks. The parser has joined some of them.
void ConvertOutputType3(Elist& elist, const TaggedList& tagged);

// An Elist for control tags that no word takes.
Elist MakeCtrlTagElist(CtrlTagList tags, int startOffset, int endOffset);

// Tells titles, nominal sentences and lists from clauses, if the sentence has no special
// class yet.
void GetSentClassResult(TTSThread& engine, const TaggedList& tagged);

}
