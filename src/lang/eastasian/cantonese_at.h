// Many type 係, "to be", where 喺, "at", is meant. It sounds otherwise.
//
//     佢係公司做嘢    she is at the office, and works
//     佢係公司老闆    she is the boss of the company
#pragma once

#include "frontend/language_data.h"
#include "frontend/records.h"

namespace qlv::eastasian {

// Whether this 係 means 喺. The words of the sentence must know their parts of speech.
bool MeansAt(const frontend::CWord& word, const frontend::CLanguageData& data);

}
