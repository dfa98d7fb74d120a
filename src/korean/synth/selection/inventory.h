// The recorded units that speech is put together from: what is known of each, and which of them
// stand between which phones.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace qlv::korean {

struct SynConfig
{
    struct Statistics
    {
        float mean, deviation;
    };
    std::string featurePath;             // TTSDBAA.dat
    std::string wavePath;                // TTSDBJJ.dat
    bool takesTargetDurations = true;    // or the recorded ones
    Statistics f0 = {249.56227f, 51.273403f};            // Hz
    Statistics duration = {1421.9482f, 908.21936f};      // samples
    Statistics power = {2025.2267f, 1143.0266f};
    int samplingRate = 16;               // kHz
};

// Codes are rows of `gvq`; the z-score of the duration is in thousandths.
struct InventoryUnit
{
    std::int32_t realPos = -1;           // in TTSDBJJ.dat; -1 silence
    char farLeft = 0, left = 0, phone = 0, right = 0, farRight = 0;
    std::uint8_t f0 = 0, power = 0, spectrumStart = 0, spectrumEnd = 0;
    std::uint8_t f0Start = 0, f0End = 0, powerStart = 0, powerEnd = 0;
    std::uint8_t classes = 0;            // packed, see GetValueFromBit
    std::int16_t duration = 0;           // samples
    std::int16_t durationZ = 0;
};

}
