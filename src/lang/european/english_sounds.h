// The sounds that the rules of English ask for; see frontend/words/named_sounds.h. Those that
// endings treat alike stand together.
#pragma once

#include <string_view>

namespace qlv::european::english {

enum Sound { D, T, F, TH, K, P, S, SH, CH, JH, Z, ZH, R, AH, AY, AW, OY, IY, EY, UW, OW, OH, IA, UA, EA };

// The last four are only British. "zh" is another sound there.
constexpr std::string_view kAmericanSounds = "d t f th k p s sh ch jh z zh r ah0 ay0 aw0 oy0 iy0 ey0 uw0 ow0";
constexpr std::string_view kBritishSounds = "d t f th k p s sh ch jh z zj r ah0 ay0 aw0 oy0 iy0 ey0 uw0 ow0 oh0 ia0 ua0 ea0";

}
