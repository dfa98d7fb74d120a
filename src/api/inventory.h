// The unit-selection inventory in use. QLVLoadInventory fills the record that the task
// service reads, and the properties that QLVGetProperty answers.
#pragma once

#include <qlv/qlv.h>

QLV_C_BEGIN

extern QLVInventory g_TTS_Inventory;

QLV_C_END
