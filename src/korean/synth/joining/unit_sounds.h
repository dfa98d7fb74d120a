// The recorded sound of the units, in TTSDBJJ.dat: each unit is a run of coded frames (see
// codec/decoder.h), from 80 samples before it to 320 behind it where the recording goes on.
#pragma once

#include "korean/synth/selection/inventory.h"
#include "util/region_file.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace qlv::korean {

constexpr std::size_t kLeadContext = 80, kTrailContext = 320;  // samples

// How many samples behind a unit are heard before the next one takes over: none where the
// phone behind it in the recording, `right`, begins silent.
std::size_t TrailContextBefore(char right);

// A decoded unit. Borrowed from CUnitSounds until the next one is decoded.
struct UnitSound
{
    const std::int16_t* samples = nullptr;  // kLeadContext more lie before it; silence behind the context
    std::size_t length = 0;                 // of the unit itself
    std::size_t context = 0;                // samples behind it
};

class CUnitSounds
{
public:
    // How far behind a unit and its context samples may be read.
    static constexpr std::size_t kReadable = 400;

    bool Open(const std::string& path);
    UnitSound Decode(const InventoryUnit& unit);  // frames that the file lacks are silent

private:
    std::optional<util::CRegionFile> m_file;
    std::vector<std::uint16_t> m_frames;
    std::vector<std::int16_t> m_samples;
};

// In samples; 0 for an unvoiced unit.
int CalPitchFromDB(const CInventory& inventory, const InventoryUnit& unit);

}
