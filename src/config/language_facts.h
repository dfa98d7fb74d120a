// What the engine must know of each language before it has read a file of it. How its text
// is read stands in lang/.
#pragma once

#include "util/language_id.h"

#include <string_view>

namespace qlv::config {

// Which phonemes the vocoder takes for voiced.
enum class VoicedPhonemes { ByModel, Korean, English };

struct LanguageFacts
{
    _eTypeLanguage language = LANGUAGE_none;

    // A phoneme whose name begins so ends a chunk of speech. Empty for none.
    std::string_view pause = "pau", other_pause = "lp";
    bool IsPause(std::string_view phoneme) const
    {
        return (!pause.empty() && phoneme.starts_with(pause)) || (!other_pause.empty() && phoneme.starts_with(other_pause));
    }

    VoicedPhonemes voiced = VoicedPhonemes::ByModel;
    bool has_smooth_pitch = false;  // single jumps are taken out

    // The numbers of its voices by their letter: '+' a voice, 'r' reserved, '-' retired. Others
    // don't exist.
    std::string_view voices_f = "+-rr", voices_m = "+-rr";
    std::string_view unit_voices_F = "", unit_voices_M = "";

    // In the fixed folders of CEngine::Set_Language.
    bool is_in_fixed_folder = true;
    bool has_dictionary_there = false;
};

// What holds for most, if nothing else is known of the language.
const LanguageFacts& FactsOf(_eTypeLanguage language);

}
