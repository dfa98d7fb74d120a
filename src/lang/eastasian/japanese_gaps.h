// Pauses where people write a blank or an emoji instead of a comma.
#pragma once

#include "frontend/utterance.h"

namespace qlv::eastasian {

// "のぞみ23号 新大阪行き", "お疲れ様🍻また明日", but "山田 太郎" and "2 つの川". Leaves words alone whose
// pause is already known.
void PauseAtGaps(frontend::CUtterance& utterance);

}
