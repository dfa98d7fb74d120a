// How Portuguese reads Hangul, in Portugal and Brazil; American Spanish does the same.
#pragma once

#include "frontend/words/hangul_words.h"

namespace qlv::european {

inline constexpr frontend::HangulSound kPortugueseHangulInitials[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄴ", "n"}, {U"ㄷ", "d"}, {U"ㄸㅌ", "t"}, {U"ㄹ", "r"}, {U"ㅁ", "m"}, {U"ㅂ", "b"}, {U"ㅃ", "p"},
    {U"ㅅ", "S"}, {U"ㅆ", "s"}, {U"ㅈ", "Z"}, {U"ㅉ", "z"}, {U"ㅊ", "t S"}, {U"ㅍ", "f"}, {U"ㅎ", "h"}};
inline constexpr frontend::HangulSound kPortugueseHangulVowels[] = {
    {U"ㅏ", "a"}, {U"ㅐㅔ", "e"}, {U"ㅑ", "i a"}, {U"ㅒㅖ", "j e"}, {U"ㅓ", "O"}, {U"ㅕ", "j O"}, {U"ㅗ", "o"}, {U"ㅘ", "u a"},
    {U"ㅙ", "o e"}, {U"ㅚ", "o E"}, {U"ㅛ", "j o"}, {U"ㅜㅡ", "u"}, {U"ㅝ", "u o"}, {U"ㅞ", "u e"}, {U"ㅟ", "u i"}, {U"ㅠ", "j u"},
    {U"ㅢ", "E i"}, {U"ㅣ", "i"}};
inline constexpr frontend::HangulSound kPortugueseHangulFinals[] = {
    {U"ㄱ", "g"}, {U"ㄲㅋ", "k"}, {U"ㄳ", "k s"}, {U"ㄴㄶㅇ", "n"}, {U"ㄵ", "n Z"}, {U"ㄷ", "d"}, {U"ㄹㄺㄻㄼㄽㄾㄿㅀ", "l"},
    {U"ㅁ", "m"}, {U"ㅂㅄ", "b"}, {U"ㅅㅈㅊㅌ", "t"}, {U"ㅆ", "t s"}, {U"ㅍ", "p"}};
inline constexpr frontend::HangulSounds kPortugueseHangul = {kPortugueseHangulInitials, kPortugueseHangulVowels, kPortugueseHangulFinals};

}
