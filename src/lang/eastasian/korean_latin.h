// Latin words as Koreans write and say them: "computer" is 컴퓨터, "IBM" 아이비엠.
#pragma once

#include "frontend/utterance.h"
#include "util/ascii.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::frontend { class CLanguageData; }

namespace qlv::eastasian {

constexpr std::uint32_t kTooFewTables = 15040;
constexpr std::uint32_t kEmptyHangul = 14019;     // of a tree that writes sounds in Hangul
constexpr std::uint32_t kBadHangulCount = 14020;
constexpr std::uint32_t kNoHangulCount = 14021;

constexpr bool IsLatinLetter(char c) { return util::IsAsciiLetter(c) || c == '\''; }

enum class LatinReading { AsWord, Spelled };

// Appends a run of Latin letters to `hangul`; nothing if the language's data can't read it.
// `word` is the one that it stands in, whose neighbours may decide; null for none. Answers 0
// or a code for damaged data.
std::uint32_t ConvertEnglishWordToKoreanWord(const frontend::CLanguageData& data, std::string_view english, const frontend::CWord* word,
                                             LatinReading reading, std::string& hangul);

// Latin words letter by letter, as Koreans read names of species: "leo" is 레오. Takes small letters.
std::string ReadLatinLetters(std::string_view latin);

// Syllables of one-byte letters, as "1a9" for 갈. What can't be one is dropped.
std::string ConvertKoreanJasoToUtf8(std::string_view letters);

}
