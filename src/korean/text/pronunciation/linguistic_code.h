// From morphemes to sound: pronunciation, phrasing and phone units of one sentence.
#pragma once

#include "korean/text/types/elist.h"
#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

namespace qlv::korean {

UPList LinguisticCode(TTSThread& engine, Elist& elist);

}
