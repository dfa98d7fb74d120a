// Kana, the syllable letters of Japanese: hiragana (U+3041 to U+3096) and katakana, which
// lie 0x60 higher.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::util {

// The letter with its voiced sound, as が for か; any other character as it is.
std::uint32_t GetVoicedCharacter(std::uint32_t code);

// Joins letters with a combining voiced or half voiced mark behind them.
std::string ComposeKana(std::string_view text);

// Writes hiragana as katakana; other characters stay.
std::string HiraganaToKatakana(std::string_view text);

// Whether there is nothing but kana, long marks and the middle dot between words.
bool IsAllKana(std::string_view text);

// Writes what the marks 々 ゝ ヽ ゞ ヾ repeat: かゞ becomes かが, 人々 becomes 人人. Each
// stands for one character; those that have nothing to repeat are dropped.
std::string RepeatMarked(std::string_view text);

}
