// Analyses one sentence: from text to a record for each phone that the voice speaks.
#pragma once

#include "mandarin/analysis/crf.h"
#include "mandarin/analysis/english_words.h"
#include "mandarin/lexicon/segmenter.h"

#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::mandarin {

struct CHINESE_Context
{
    MyVector<CHINESE_WordRecord> words;  // of the last sentence
    EnglishReaders english;
    CRF_Model crf;                       // of phrase breaks; empty if the voice has none
    bool as_spoken = false;              // ní hǎo for 你好, fewer pauses; other voices have rules of their own
};

// Only words with phones count; positions begin at 1.
struct CHINESE_PhoneRecord
{
    std::string phone;       // an initial, a final with its tone, an English phoneme or "pau3"
    char tone = 'x';         // a digit, 'x' without one
    std::int32_t syllableIndex = 0;  // in the sentence, from 0
    std::int32_t wordIndex = 0;      // in the sentence, from 0

    std::int32_t phraseWords = 0;
    std::int32_t wordPosInPhrase = 0;
    std::int32_t wordPosFromPhraseEnd = 0;
    std::int32_t wordsToSentenceEnd = 0;  // 1 for the last one
    std::int32_t wordSyllables = 0;
    std::int32_t syllablePosInWord = 0;
    std::int32_t syllablePosFromWordEnd = 0;
    std::int32_t wordBreak = 0;           // the word's break level
    frontend::PhraseEnding ending = frontend::PhraseEnding::Breath;  // the phrase's
};
using CHINESE_InfoLab = MyVector<CHINESE_PhoneRecord>;

// Reads a sentence in GBK into the context's words and fills the table. Answers -1 if the
// sentence has no words. There are no records when none of them sounds.
int CHINESE_ProcessLingAnal(CHINESE_Context& context, std::string_view sentence, CHINESE_InfoLab& table);

}
