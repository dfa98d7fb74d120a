// Cuts a normalised sentence into words.
#pragma once

#include "frontend/words/endings.h"
#include "mandarin/containers.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::mandarin {

// What stands behind a word.
inline constexpr std::int32_t kBreakNone = 1, kBreakShort = 2, kBreakPause = 3;

// A word and what the later steps find out about it. Chinese texts are in GBK.
struct CHINESE_WordRecord
{
    std::string sourceText = {};   // as it was written: digits, signs
    std::string text = {};         // as it is read
    std::string syllables = {};    // "nii3 hao3 " or English phonemes
    std::string phones = {};       // the same cut into initials and finals, with a blank behind each
    std::string pos = {};          // the letter of its part of speech, or "nx", "etc"; empty if unknown
    bool isSettled = false;        // its neighbours told how it sounds
    std::int32_t breakLevel = -1;  // kBreakNone and above once it is known
    frontend::PhraseEnding ending = frontend::PhraseEnding::Breath;  // if a pause follows
};

// Fills `words` with those that are used most: 银行|为 instead of 银|行为, which are as long. Each run of symbols
// between markers is a word by itself. Both texts come from ChinesePreprocess_Do.
void CHINESE_FillSent(MyVector<CHINESE_WordRecord>& words, std::string_view normalised, std::string_view marked);

}
