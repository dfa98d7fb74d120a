// Decides after which words of a sentence the voice pauses, and tags words that the
// lexicon lacks.
#pragma once

#include "mandarin/analysis/crf.h"
#include "mandarin/lexicon/segmenter.h"

#include <string>
#include <string_view>

namespace qlv::mandarin {

// Fills in missing parts of speech.
void CHINESE_TaggingPosTag(MyVector<CHINESE_WordRecord>& words);
std::string CHINESE__PredictPosTag(std::string_view word);

// Sets the break level of all words, which must have their phones. Without a model, only
// punctuation and certain words make pauses.
void CHINESE_PredictPhraseBreak(const CRF_Model& model, MyVector<CHINESE_WordRecord>& words);

// Takes away pauses that no mark asks for and that tear short phrases apart, as 游戏|与生活.
void JoinShortPhrases(MyVector<CHINESE_WordRecord>& words);

}
