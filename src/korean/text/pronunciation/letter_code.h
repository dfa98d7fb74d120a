// Korean text as letters, one ASCII character for each, as the reading rules want it. A
// syllable is an initial (ㅇ too), a vowel and perhaps a final:
//
//   ㄱ ㄲ ㄳ ㄴ ㄵ ㄶ ㄷ ㄸ ㄹ ㄺ ㄻ ㄼ ㄽ ㄾ ㄿ ㅀ ㅁ ㅂ ㅃ ㅄ ㅅ ㅆ ㅇ ㅈ ㅉ ㅊ ㅋ ㅌ ㅍ ㅎ
//   A  B  C  D  E  F  G  H  I  J  K  L  M  N  O  P  Q  R  S  T  U  V  W  X  Y  Z  [  \  ]  ^
//   ㅏ ㅐ ㅑ ㅒ ㅓ ㅔ ㅕ ㅖ ㅗ ㅘ ㅙ ㅚ ㅛ ㅜ ㅝ ㅞ ㅟ ㅠ ㅡ ㅢ ㅣ
//   b  c  d  e  f  g  j  k  l  m  n  o  r  s  t  u  v  w  z  {  |
//
// The other texts in here are KS text.
#pragma once

#include "korean/text/codes/ks_text.h"

#include <string>
#include <string_view>

namespace qlv::korean {

inline constexpr std::string_view kInitialLetters = "ABDGHIQRSUVWXYZ[\\]^";
inline constexpr std::string_view kVowelLetters = "bcdefgjklmnorstuvwz{|";
inline constexpr std::string_view kFinalLetters = "ABCDEFGIJKLMNOPQRTUVWXZ[\\]^";

constexpr bool IsInitialLetter(char letter) { return kInitialLetters.find(letter) != kInitialLetters.npos; }
constexpr bool IsVowelLetter(char letter) { return kVowelLetters.find(letter) != kVowelLetters.npos; }
constexpr bool IsFinalLetter(char letter) { return kFinalLetters.find(letter) != kFinalLetters.npos; }

// Syllables and single letters; whatever else the text holds adds nothing.
std::string C2ToN(std::string_view text);

// The same; false when the text holds anything else.
bool C2ToN2(std::string_view text, std::string& letters);

// Back to text. "□" for no letters.
std::string NToC2(std::string_view letters);

// The syllable that a Hanja is read as; other characters stay as they are.
KsChar ChnToKor(KsChar hanja);

// Where the letters at hand stand in their syllable: the reader of letters goes from state
// to state, and each step tells what the letter is.
enum class SyllableState { Start, Initial, Vowel, Final };
enum class SyllableStep
{
    Open,        // the first syllable begins
    AddVowel,
    AddFinal,
    Next,        // the next syllable begins
    TakeFinal,   // this is a vowel: the last syllable's final was the initial of a new one
    Invalid,     // no syllable goes on like this; the state stays
};
SyllableStep Advance(SyllableState& state, char letter);

// The letter at `at` closes a syllable.
bool HasJongSung(std::string_view letters, std::size_t at);

// A final ㄴ, ㄹ, ㅁ or ㅂ that came without its syllable, as in the ending ㄴ다.
bool IsOnePhoneme(std::string_view letters);

// Sino-Korean words don't begin with ㄹ, nor with ㄴ before ㅣ and its like: 로동 is 노동, 녀자 여자.
void FirstSoundOfChinese(std::string& letters);

// Writes Hanja as they are read: 李 as 이.
void UpdateChineseTokenNode(std::string& text);

}
