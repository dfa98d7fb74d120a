// Voices for mainland Mandarin, whose labels are shorter than those of all other languages
// and tell things in other places:
//
//     n^ii-h+ao=sp/x_0/S:2@1_2/U:1=1_1/T:1
//
// Phones, the tone behind the first "/", the syllable in its word, the word in its phrase.
// A rime is one phone, and only it has a tone.
#pragma once

#include "datakit/byte_writer.h"
#include "datakit/voice.h"
#include "voicebuild/tones.h"

#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::voicebuild {

// Lets questions for the usual labels ask these. What they don't tell is never true.
// The phoneme "xi" is called "x" there, which elsewhere means that nothing is.
void AskMandarinLabels(datakit::VoiceStream& stream);

// The names of [sounds] that all syllables of src/mandarin/tables/syllables.txt need, and the one for a phoneme
// of an English word.
std::set<std::string> PhonesOfSyllables(std::string_view source);
std::string EnglishPhoneInMandarin(std::string phoneme);

// How long the phonemes are, by kinds, tones and pauses: for all voices whose rimes are one phone.
struct TimedSound
{
    std::string phoneme;
    std::string ipa;
    bool has_three_parts = false;  // as "y+eh+n"
};
datakit::VoiceStream MakeMandarinDurations(const std::vector<TimedSound>& sounds);

// The ".pb" file of the language, from the text of breaks.txt. Throws langkit::SourceError.
datakit::Bytes CompileBreaks(std::string_view source);

}
