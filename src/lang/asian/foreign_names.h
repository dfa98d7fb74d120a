// How Indonesian and Malay read names of other languages that no lexicon has.
#pragma once

#include "frontend/language_data.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace qlv::asian {

inline constexpr std::string_view kForeignLetters = "foreign-letters 3";  // the table in tables.txt, with its place

// Writes a name as the language would, so that its rules can read it: "Raphinha" as "rafinya". `find` tells what becomes of
// letters that stand together; '_' is the edge of the word, and the longest row counts.
std::string RespellName(std::string_view name, const std::function<std::optional<std::string_view>(const std::string& letters)>& find);

// The same with the table, if the word's letters tell that it is such a name.
std::string RespellForeignName(const frontend::CLanguageData& data, std::string_view word);

}
