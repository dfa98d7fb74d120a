// Classes of phones that only the choice and the joining of units tell apart; for the others see
// prosody/phones.h.
#pragma once

#include "korean/synth/prosody/phones.h"

namespace qlv::korean {

inline constexpr std::string_view
    kSungVowels = "a^eou+_=iAEYIUFWV",  // without the two that the recordings lack
    kObstruents = "gdbsjcktphqfvxz",
    kLenisPhones = "bdghj",
    kTensePhones = "vfqz",
    kPlainStops = "ptkc",
    kSonorants = "nrmNLMOR",
    kSonorantCodas = "NLMOR",
    kSibilants = "sjcxz",
    kBreathyPhones = "sxh";

inline constexpr char kWordBorder = '/';  // a break without a pause

constexpr bool IsBreak(char phone) { return IsPhoneOf(phone, kBreakPhones); }

}
