// Kanji that stand for figures, as in 一九九八年, 三〇〇人 and 二・五倍, are written as such: then
// patterns.txt reads them like others. 二十三 and 三百人 stay, for the dictionary knows them.
#pragma once

#include "frontend/data/lexicon.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

std::string WithFigures(std::string_view text, const frontend::CLexicon& tables);

}
