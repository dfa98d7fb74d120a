// Phone units into prosody records, as the waveform side wants them.
#pragma once

#include "korean/synth/prosody/phoneme_prosody.h"
#include "korean/synth/prosody/word_prosody.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

namespace qlv::korean {

// A sentence without a phone is one '$'. Takes the sentence's match with the stored prosody.
SentenceProsody ProsodyGeneration(const UPList& phrases, TTSThread& engine);

// The next sentence begins without the silence that parts two sentences.
void ForgetLastSentence();

// The silence before and behind a sentence, in milliseconds.
struct Silence
{
    int leading, trailing;
};
SentenceProsody KorProsody2Phoneme(const TTSThread& engine, std::span<const KWord> words, std::span<const WordProsody> prosody,
                                   char sentenceClass, Silence silence);

}
