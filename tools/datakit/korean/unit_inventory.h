// Writes the recorded units of a Korean voice, for src/korean/synth/selection/inventory.h.
#pragma once

#include "datakit/byte_writer.h"
#include "korean/synth/selection/inventory.h"

#include <cstdint>
#include <span>
#include <vector>

namespace qlv::datakit {

// Brings units into the order that the files need: those between the same phones together.
void SortUnits(std::vector<korean::InventoryUnit>& units);

Bytes WriteUnitFeatures(std::span<const korean::InventoryUnit> units);  // TTSDBAA.dat; sorted units
Bytes WriteMeasures(const korean::Measures& measures);                  // TTSDBQQ.dat

// A unit's part of TTSDBJJ.dat: `length` samples from `start` of a recording, with what the
// joining wants to know of its surroundings. `right` is the phone behind it.
Bytes CodeUnitSound(std::span<const std::int16_t> recording, std::size_t start, std::size_t length, char right);

}
