// Cuts the engine's open text into sentences. First some lines are read up to a mark that
// ends a sentence (the pre-sentence); then sentences are cut from these along the lines.
#pragma once

#include "korean/text/types/engine_record.h"

#include <cstdint>
#include <string_view>

namespace qlv::korean {

// Opens a text in KS code. False when one is open already.
bool InitTextData(TTSThread& engine, std::string_view text, std::uint32_t number, bool areTagsEnabled);
void CloseTextData(TTSThread& engine);

enum class SentenceKind
{
    None = 0,         // the text is used up, or only control tags are left
    Sentence = 1,
    Rest = 2,         // of a sentence that had too many eojeols
    Unreadable = 3,   // nothing in it can be read
};

// `sentence` becomes the next one; it may be empty unless the answer is Sentence or Rest.
SentenceKind GetSentence(TTSThread& engine, TokenList& sentence);

}
