// The pronunciation dictionaries: words that rules get wrong, counters and how numbers are
// read before them, words that take in a ㄴ. One set for the whole process.
//
// Pronunciations are written with one character a phone, capitals for finals:
//
//   ㄱg ㄲq ㅋk  ㄷd ㄸf ㅌt  ㅂb ㅃv ㅍp  ㅈj ㅉz ㅊc  ㅅs ㅆx  ㄴn ㅁm ㄹr ㅎh
//   finals  ㄱK ㄴN ㄷT ㄹL ㅁM ㅂP ㅇO
//   ㅏa ㅐ@ ㅓ^ ㅔe ㅗo ㅜu ㅡ_ ㅣi ㅚ% ㅟ+ ㅢ=   with y and w before them: ya, wa ...
//   H is a ㅎ that never goes; G D B J are voiced; ":" lengthens an English vowel
//   "/" a short break, ";" a long one, ";~300~" one of 300 ms, "$" silence
//   "#" a border over which no final is carried
#pragma once

#include "korean/text/codes/data_files.h"

#include <optional>
#include <string>
#include <string_view>

namespace qlv::korean {

// 1 for success; a failed load leaves nothing loaded.
int LoadPronData(const DataFiles& files);
void UnLoadPronData();

// How a word is pronounced as this part of speech (pos::Id); nothing when rules know.
std::optional<std::string> GetPsymFromDict(std::string_view word, int pos);

// How numbers before a counter are read: 1 native up to 29, 2 English, 3 digit by digit,
// 4 Chinese, 5 native up to 99, 0 else. Keys are the counter, "counter_POS", "word+counter_POS", "counter+word" (which goes
// before the others) or, for letters before numbers, "word-".
int GetPronNBUFeature(std::string_view key);

// More than 0: a ㄴ comes in before the ㅣ behind this word.
int GetPronInsNdata(std::string_view word, int pos);

// What becomes of a final L, M, N or O when the ㅎ behind it is dropped; 0 when it stays.
// The three phones are the one before the final, the final, and the one behind the ㅎ.
char GetPronDelHdata(int speaker, std::string_view phones);

}
