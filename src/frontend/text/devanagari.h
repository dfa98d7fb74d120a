// Devanagari in IT3, the Latin letters in which Hindi's front end and its data know words:
// "samajhanaa" is समझना. Consonants bring their "a" along, unless a sign behind them tells
// otherwise; which of them are silent is found out later.
#pragma once

#include <string>
#include <string_view>

namespace qlv::frontend {

class CUtterance;

// Anything but Devanagari stays.
std::string WriteInIT3(std::string_view text);

// The same for the tokens of a sentence: those of Devanagari become T_IT3.
void WriteTokensInIT3(CUtterance& utterance);

}
