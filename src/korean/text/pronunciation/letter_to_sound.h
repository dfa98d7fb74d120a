// How Korean letters sound: the vowels and finals of one morpheme, and what happens where a
// final meets the next initial. Letters are those of letter_code.h, phones those of
// dictionaries.h.
#pragma once

#include "korean/text/types/elist.h"

#include <string>
#include <string_view>

namespace qlv::korean {

// How a final and the next initial join.
enum class Link
{
    Plain = 0,     // as inside a morpheme
    Tense = 1,     // the initial becomes tense: 신+고 신꼬
    InsertN = 2,   // a ㄴ comes in: 동+영상 동녕상
    Palatal = 3,   // 밭+이 바치
    Neutral = 4,   // the final's plain sound moves on: 옷+안 오단
};

// A morpheme's phones. `pos` (of pos::Id) only matters for ㅢ; -1 when there is none.
std::string ReadKoreanByRule(std::string_view letters, int pos);

// `phones` end with the sound of `final`. That changes, and the initial's sound is appended;
// `vowel` is the letter behind it.
void JaeumRule(std::string& phones, char final, char initial, char vowel, Link link);

// The initial sound of a letter; empty for ㅇ.
std::string_view InitialPhone(char letter);
char TensePartner(char laxInitial);
constexpr bool IsLaxInitial(char letter) { return std::string_view("AGRUX").find(letter) != std::string_view::npos; }
constexpr bool IsYVowel(char letter) { return std::string_view("dejkrw").find(letter) != std::string_view::npos; }

// A joined particle as 에 대하여, whose 하 may have melted with what is behind it.
std::string ReadKoreanSpecial(ElistMorph& morph);

}
