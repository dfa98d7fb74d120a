// Makes the pronunciation dictionaries of the Korean engine out of what people write about
// how words sound (data/korean/pronunciation), and of a dictionary of Hanja.
#pragma once

#include "datakit/korean/pronunciations.h"
#include "koreankit/general_dictionary.h"

#include <string>

namespace qlv::koreankit {

struct PronunciationSources
{
    std::string words, compounds, signs, counters, linking, pauses, english;  // the files of data/korean/pronunciation
    std::string englishWords;                                         // english.txt, as generate.py writes it
    const SinoKorean& sinoKorean;
};

// `morphology` tells the parts of speech. Throws std::runtime_error, which names
// file and line.
datakit::Pronunciations CompilePronunciations(const PronunciationSources& sources, const datakit::Morphology& morphology);

}
