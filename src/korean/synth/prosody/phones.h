// The phones of the speech side, one ASCII letter each, and their classes.
//
//   g n d r m b s j c k t p h q f v x z   onsets
//   K N T L M P O                         codas
//   a @ ^ e o % u + _ = i                 vowels
//   A E Y I U F W V                       vowels with a glide: ya ye y^ yo yu we wa w^
//   G D B J H R                           voiced between vowels
//   / ; $ ? !                             breaks: short, long, silence, ends of a sentence
#pragma once

#include <string_view>

namespace qlv::korean {

inline constexpr std::string_view
    kBreakPhones = "/;$?!",
    kVowelPhones = "a@^eo%u+_i=AEYWFVIU",
    kVoicedPhones = "nrmGDBJHa@^eo%u+_i=AEYWFVIUNLMOR",
    kOnsetPhones = "gndrmbsjcktphqfvxzGDBJH",
    kCodaPhones = "KNTLMPOR",
    kStopCodas = "KTP";

constexpr bool IsPhoneOf(char phone, std::string_view set) { return set.find(phone) != set.npos; }

}
