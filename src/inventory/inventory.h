// The unit-selection inventory in use. QLVLoadInventory fills the record that the task
// service reads, and the properties that QLVGetProperty answers.
#pragma once

#include <qlv/qlv.h>

#include <cstdint>

namespace qlv::inventory {

// QLVLoadInventory for callers inside the engine, which have their turn already.
std::uint32_t LoadInventory(QLVInventory* inventory, const char* directory);

}

QLV_C_BEGIN

extern QLVInventory g_TTS_Inventory;

QLV_C_END
