// Reads inline control tags: <voice="남성2">, <speed="fast">, <pause="500ms">,
// <emphasis level="strong">, <digit/> and the like. What is no such tag is text.
#pragma once

#include "korean/text/types/control_tags.h"
#include "korean/text/types/engine_record.h"

#include <cstddef>
#include <string_view>

namespace qlv::korean {

// Reads the tags that follow each other from the "<" before `index` on, and moves `index`
// behind them, or back to the "<" if there is none. They are put off until the next word,
// or with `direct` applied at once, as the host's own wishes. False when the last one had a
// bad value.
bool ParseCtrlTag(TTSThread& engine, std::string_view text, std::size_t& index, bool direct);

// The bytes from a "<" to its ">"; 0 when that is too far away for a tag.
std::size_t CtrlTagSize(std::string_view text, std::size_t at);

// Puts the tag off or applies it.
void AddCtrlTag(TTSThread& engine, CtrlTagNode tag, bool direct);

// Applies a tag that sets the voice, speed, pitch or volume; others change nothing.
void SetCtrlTag(TTSThread& engine, std::int32_t id, std::int32_t value);

}
