// The parser's parts of speech, which are those of the later stages (pos::Id), and the
// relations between words.
#pragma once

#include "korean/text/ktagger/tags.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::korean {

constexpr bool IsNounClass(int pos)
{
    return (pos >= pos::NBN && pos <= pos::NCS) || (pos >= pos::NPD && pos <= pos::NQ) || pos == pos::ETN;
}

constexpr bool IsPrediClass(int pos)
{
    return (pos >= pos::PAA && pos <= pos::PVG) || pos == pos::JP || pos == pos::XSM || pos == pos::XSV;
}

constexpr bool IsJosaAllClass(int pos)
{
    return (pos >= pos::JCC && pos <= pos::JCJ) || (pos >= pos::JCO && pos <= pos::JCT) || pos == pos::JPB || pos == pos::JX;
}

template<class... Positions>
constexpr bool IsOneOf(int pos, Positions... positions)
{
    return ((pos == positions) || ...);
}

// In small letters, as the parser's files have it; empty for none.
std::string_view CategoryName(int pos);

namespace rel {
enum Id : std::uint8_t
{
    Aux, Equ, Func, Intra, JCD, JCM, JCO, JCQ, JCS, JCT,  // Aux also stands for none
    JPB, JX, MDG, Mod,
    Never,       // of a rule: these two don't belong together
    Para, Root, Spec,
    Unknown,
    Count
};
}

// -1 for no relation's name.
int GetDepRelAddr(std::string_view name);

}
