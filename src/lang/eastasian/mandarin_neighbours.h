// Small words of Mandarin that sound by what stands around them, whatever front end has cut the sentence:
//
//     一    "yī" within numbers: 十一个, 二零一一年, 一点五
//     为    "wèi" for somebody (为他写信), but "wéi" for what something is (总长为五米); Cantonese tells them apart, too
#pragma once

#include "frontend/language_data.h"
#include "frontend/utterance.h"

#include <span>
#include <string>
#include <string_view>

namespace qlv::eastasian {

struct SpokenWord
{
    std::string text;                // in simplified characters
    std::string_view tag;            // its part of speech as tags.txt calls it
    bool is_before_pause = false;
    std::string* sounds = nullptr;   // with a digit for each tone; none if they are settled
};

// Whether a word that begins with 一 does so for Monday, as in 每周一开会 and 每周一到周五, but not in 每周一节课 and 每周一到两次.
// Asks for the word before it and two behind, in simplified characters; none stand across a pause.
bool IsMonday(std::string_view before, std::string_view word, std::string_view next, std::string_view second);

// Corrects the tones of these words. The tables tell what stands around 为, see chinese_tables.h.
void ListenToNeighbours(std::span<const SpokenWord> words, const frontend::CLexicon& tables);

// The same for the words of an utterance, which have their sounds in m_pronunciation.
void ListenToNeighbours(frontend::CUtterance& utterance, const frontend::CLanguageData& data);

}
