// The last step of the text side: the sentence's eojeols, with phones and break levels, as
// phone units in intonation phrases. Voice settings from control tags take effect here.
#pragma once

#include "korean/text/types/elist.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

namespace qlv::korean {

// Takes the phones and the control tags out of the Elist.
UPList MakePhoneUnits(TTSThread& engine, Elist& elist);

// For a sentence of control tags only.
UPList SpecialEojeol2UP(TTSThread& engine, Elist& elist);

// Applies tags to the voice, also those that end a setting.
void SetControlTag(TTSThread& engine, const CtrlTagList& tags);

}
