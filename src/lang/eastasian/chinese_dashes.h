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

// The tables that tell the two apart, of data/chinese/tables.txt.
enum DashTable : std::uint32_t
{
    kClauseBeginnings = 3,
    kClauseEnds = 4,
    kNameEnds = 5,
};

std::string PauseAtDashes(std::string_view sentence, const frontend::CLexicon& tables);

}
