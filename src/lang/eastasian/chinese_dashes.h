// Many write a dash between clauses as they write one between names: the first is a pause, the
// second is none.
//
//     并无兴趣-他们最关心的是    并无兴趣，他们最关心的是
//     北京-上海                  北京-上海
#pragma once

#include "frontend/data/lexicon.h"

#include <string>
#include <string_view>

namespace qlv::eastasian {

std::string PauseAtDashes(std::string_view sentence, const frontend::CLexicon& tables);

}
