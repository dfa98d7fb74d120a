#include "datakit/korean/test_units.h"

#include "datakit/korean/unit_inventory.h"
#include "korean/synth/selection/phone_classes.h"

#include <cmath>
#include <fstream>

namespace qlv::datakit {

namespace {

using namespace korean;

constexpr std::size_t kLength = 1600, kAround = 480;  // samples

// Each phone has a hum of its own.
std::vector<std::int16_t> Record(char phone, double pitch)
{
    std::vector<std::int16_t> recording(kLength + 2 * kAround);
    std::uint32_t noise = 1;
    const double formant = 400 + 30 * GroupOf(phone);
    for (std::size_t i = 0; i < recording.size(); ++i)
    {
        noise = noise * 1664525 + 1013904223;
        double value = 0;
        if (IsPhoneOf(phone, kVoicedPhones))
        {
            const double since = std::fmod(static_cast<double>(i) / 16000, 1 / pitch);
            value = 8000 * std::exp(-300 * since) * std::sin(2 * 3.14159 * formant * since);
        }
        else if (IsPhoneOf(phone, "sxh"))
            value = (noise >> 16) / 32.0 - 1000;
        else if (i == recording.size() / 2)
            value = 6000;
        recording[i] = static_cast<std::int16_t>(value);
    }
    return recording;
}

}

void WriteTestUnits(const std::string& folder)
{
    const Measures measures;
    std::vector<InventoryUnit> units;
    CByteWriter sounds;
    for (const char phone : kPhoneGroups)
    {
        if (IsBreak(phone) || IsPhoneOf(phone, "@%HR~"))
            continue;
        for (const char side : {'a', 'n', 's'})
        {
            InventoryUnit unit;
            unit.farLeft = unit.left = unit.right = unit.farRight = side;
            unit.phone = phone;
            unit.duration = kLength;
            unit.durationZ = 196;
            if (IsPhoneOf(phone, kVoicedPhones))
                unit.f0 = unit.f0Start = unit.f0End = 50;  // near 200 Hz
            unit.power = unit.powerStart = unit.powerEnd = 100;
            unit.realPos = static_cast<std::int32_t>(sounds.Size());
            sounds.Append(CodeUnitSound(Record(phone, 200), kAround, kLength, side));
            units.push_back(unit);
        }
    }
    SortUnits(units);
    const auto write = [&](const char* name, const Bytes& bytes) {
        std::ofstream(folder + name, std::ios::binary).write(reinterpret_cast<const char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    };
    write("TTSDBAA.dat", WriteUnitFeatures(units));
    write("TTSDBJJ.dat", sounds.Get());
}

SentenceProsody MakeProsody(std::string_view phones)
{
    SentenceProsody records(phones.size());
    for (std::size_t i = 0; i < phones.size(); ++i)
    {
        records[i].phone = phones[i];
        records[i].duration = 100;
        if (!IsBreak(phones[i]))
        {
            records[i].f0 = {200, 200, 200};
            records[i].power = 1000;
        }
    }
    if (!records.empty())
    {
        records.front().duration = records.back().duration = 0;
        records.front().phrasePos = records.back().phrasePos = records.front().wordPos = records.back().wordPos = 100;
    }
    return records;
}

}
