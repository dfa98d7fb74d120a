// Reads the engine's text character by character. Inline control tags and the marks around
// the text never show up: what they say goes into the engine record on the way.
#pragma once

#include "korean/text/codes/ks_text.h"
#include "korean/text/types/engine_record.h"

#include <cstddef>
#include <string_view>

namespace qlv::korean {

// The class of a character, see types/tokens.h. CharClass judges a byte of its own.
char AsiaCharClass(KsChar character);
char CharClass(std::uint8_t byte);
char CharClass2Byte(std::uint8_t lead, std::uint8_t trail);

// The character at `index`, which moves behind it. 0 at the text's end. Bytes that are no
// character are passed over.
KsChar GetCharFromTextBuf(std::string_view text, std::size_t& index);

// The same in the engine's open text. Tags before the character go to the engine's control
// tags; `start` becomes the character's own place.
KsChar GetCharParseCtrlTag(TTSThread& engine, std::size_t& index, std::size_t& start);

// What GetCharParseCtrlTag would read next, without taking anything.
KsChar GetCharSkipCtrlTag(const TTSThread& engine, std::size_t index);

}
