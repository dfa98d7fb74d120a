// The last step of the text side: the sentence's eojeols, with phones and break levels, as
// phone units in intonation phrases. Voice settings from control tags take effect here.
#pragma once

#include "korean/text/types/elist.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

namespace qlv::korean {

// The unit of a glide and its vowel, as A for "ya"; 0 when there is none.
constexpr char DoubleVowel(char glide, char vowel)
{
    switch (vowel)
    {
    case '@': case 'e': return glide == 'w' ? 'F' : 'E';
    case '^': return glide == 'w' ? 'V' : 'Y';
    case 'a': return glide == 'w' ? 'W' : 'A';
    case 'o': return glide == 'y' ? 'I' : '\0';
    case 'u': return glide == 'y' ? 'U' : '\0';
    default: return '\0';
    }
}

// Takes the phones and the control tags out of the Elist.
UPList MakePhoneUnits(TTSThread& engine, Elist& elist);

// For a sentence of control tags only.
UPList SpecialEojeol2UP(TTSThread& engine, Elist& elist);

// Applies tags to the voice, also those that end a setting.
void SetControlTag(TTSThread& engine, const CtrlTagList& tags);

}
