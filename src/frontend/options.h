// What the host and the voice want of a front end. Each front end has its own, taken
// when a sentence begins, since another thread may change the process's meanwhile.
#pragma once

#include "config/property.h"

#include <cstdio>

namespace qlv::frontend {

struct Options
{
    // What the voice in use wishes, since the front end was initialised.
    bool writes_xml = false;            // a document instead of labels
    bool predicts_phrase_breaks = true;

    // What the host wishes. Streams are null unless something is to be written there.
    bool speaks = true;
    bool transcribes = false;
    bool writes_phoneme_line = false;   // instead of labels
    bool takes_whole_text = false;      // as one sentence
    bool keeps_to_marks = true;         // Italian pauses at punctuation only
    bool has_short_sentences = false;   // in Korean
    FILE* word_stream = nullptr;
    FILE* phoneme_stream = nullptr;
    FILE* xml_stream = nullptr;

    // What the inventory in use says of itself.
    config::CProperty properties;

    // Takes the host's wishes and the properties from the process. Not while another
    // thread changes them.
    void Update();

    bool IsSetTo(const char* key, const char* wanted) const;  // a property
};

}
