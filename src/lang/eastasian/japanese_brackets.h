// Brackets of Japanese texts often hold what nobody says after the words before them: how these are
// read, as in 翠簾屋(みすや), how they are written elsewhere, as in マリ(Mali), and faces, as (^^).
#pragma once

#include "frontend/records.h"

#include <cstddef>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::eastasian {

struct ReadWord
{
    std::size_t characters = 0;
    std::string katakana;
    bool is_ordinary_noun = false;
};

// How a text of kanji and kana is read, word by word, if nothing tells otherwise.
using TextReader = std::function<std::vector<ReadWord>(std::string_view text)>;

// Takes readings and other spellings out of their brackets. Words that would be read otherwise become a
// token of T_LAGNGUAGE_RESOLVED_1 in katakana.
void ApplyReadings(frontend::RecordList<frontend::CToken>& tokens, const TextReader& read);

// Puts a comma in place of each face.
void RemoveFaces(frontend::RecordList<frontend::CToken>& tokens);

}
