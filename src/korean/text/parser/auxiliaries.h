// Auxiliary verbs belong to the verb before them: 먹어 보다 becomes one predicate, and so do
// idioms such as 할 수 있다.
#pragma once

#include "korean/text/parser/morph_list.h"

#include <cstdint>
#include <string_view>

namespace qlv::korean {

// Numbers of auxiliaries (an ending and a verb) that the parser reacts to.
namespace aux {
enum Id : std::uint8_t
{
    GeHa = 24, GoSip = 29, AJi = 80, AHa = 82, EoJi = 108, EoHa = 110,
    FirstNegation = 130, JiAnh = 133, LastNegation = 141,
    Count = 144
};
constexpr bool IsNegation(int code) { return code >= FirstNegation && code <= LastNegation; }
}

// -1 for no auxiliary.
int GetAuxAddr(std::string_view key);

// Joins an ending that an auxiliary may follow with the one that does.
void MergeAux1(ParseMorphList& morphs, MorphIt ending);

// Finds idioms around a bound noun.
void MergeAux2(ParseMorphList& morphs, MorphIt noun);

}
