// The recorded units that speech is put together from: what is known of each, and which of them
// stand between which phones.
//
//   TTSDBAA.dat    what is known of the units, column by column
//   TTSDBJJ.dat    their sound, see joining/unit_sounds.h
//   TTSDBQQ.dat    measures for comparing units: tables of gvq, g_dtb, g_PDTable1, g_PDTable2.
//                  A voice without it is measured by rule
#pragma once

#include "korean/text/codes/data_files.h"
#include "util/byte_reader.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

struct SynConfig
{
    struct Statistics
    {
        float mean, deviation;
    };
    bool takesTargetDurations = true;    // or the recorded ones
    Statistics f0 = {249.56227f, 51.273403f};            // Hz
    Statistics duration = {1421.9482f, 908.21936f};      // samples
    Statistics power = {2025.2267f, 1143.0266f};
    int samplingRate = 16;               // kHz
};

// A z-score in ten-thousandths.
float ZScoreOf(float value, const SynConfig::Statistics& statistics);

// Codes stand for values in a row of `gvq`; the z-score of the duration is in thousandths.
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

enum ClassKind
{
    StyleClass = 0,     // kind of sentence
    PositionClass = 1,  // as TargetUnit::position
    BesideHClass = 2,   // as TargetUnit::besideH
};
constexpr int GetValueFromBit(int kind, std::uint8_t classes, int otherwise = 0)
{
    return kind == StyleClass ? classes >> 5 : kind == PositionClass ? classes >> 2 & 7 : kind == BesideHClass ? classes & 3 : otherwise;
}

// The phones that a unit can speak, in the order of their groups.
inline constexpr std::string_view kPhoneGroups = "gndrmbsjcktphqfvxzKNTLMPOa@^eo%u+_=iAEYIUFWV!$?/;HR~";
inline constexpr auto kGroupOfLetter = [] {
    std::array<std::int8_t, 256> groups{};
    groups.fill(-1);
    for (std::size_t group = 0; group < kPhoneGroups.size(); ++group)
        groups[static_cast<unsigned char>(kPhoneGroups[group])] = static_cast<std::int8_t>(group);
    return groups;
}();
constexpr int GroupOf(char phone) { return kGroupOfLetter[static_cast<unsigned char>(phone)]; }

constexpr std::size_t kUnitCodes = 256;  // for a value or a spectrum

// As stored.
struct UnitDistances
{
    static constexpr std::size_t kPairs = kUnitCodes * (kUnitCodes - 1) / 2, kPhoneCodes = 123;
    using OfPhones = std::array<std::array<std::uint8_t, kPhoneCodes>, kPhoneCodes>;

    std::array<std::uint16_t, kPairs> g_dtb;  // between spectrum codes: first 0 and 1, 0 and 2, ...
    OfPhones g_PDTable1;                      // between phones two places away
    OfPhones g_PDTable2;                      // between phones beside a unit
};
static_assert(sizeof(UnitDistances) == 2 * UnitDistances::kPairs + 2 * sizeof(UnitDistances::OfPhones));

// How units are compared. Z-scores are in ten-thousandths.
struct Measures
{
    enum Row { F0, F0Start, F0End, Power, PowerStart, PowerEnd };
    static constexpr std::size_t kRows = 6;

    std::array<std::array<std::int32_t, kUnitCodes>, kRows> gvq;
    const UnitDistances* distances;

    Measures();                                  // by rule
    bool Load(std::span<const std::byte> file);  // which must outlive them

    // 0 for equal codes.
    std::int32_t GetMFCCDistance(std::uint8_t a, std::uint8_t b) const;
};

// 10 for letters that are no phones.
int DistanceOf(const UnitDistances::OfPhones& distances, char a, char b);

struct Triphone
{
    char left, phone, right;
    std::int32_t first, count;           // its units
};

class CInventory
{
public:
    // Once. False for a missing or damaged TTSDBAA.dat, or a damaged TTSDBQQ.dat.
    bool Load(const DataFiles& files);

    InventoryUnit operator[](std::int32_t unit) const;
    std::int32_t Count() const { return m_count; }

    // All that speak a phone, sorted by the phones beside it.
    std::span<const Triphone> TriphonesOf(int group) const;
    const Triphone* Find(char left, char phone, char right) const;  // null when it was never recorded

    Measures measures;
    SynConfig config;

private:
    bool IndexTriphones();

    // `before`: the bytes that a unit has in the columns before this one.
    template<class T>
    T Feature(std::size_t before, std::int32_t unit) const
    {
        return util::Load<T>(m_features.data() + before * static_cast<std::size_t>(m_count) + static_cast<std::size_t>(unit) * sizeof(T));
    }
    static constexpr std::size_t kLeft = 5, kPhone = 6, kRight = 7;

    CFileBytes m_features;  // column by column, as stored
    CFileBytes m_tables;    // of `measures`
    std::int32_t m_count = 0;
    std::vector<Triphone> m_triphones;
    std::array<std::size_t, kPhoneGroups.size() + 1> m_groupStarts{};
};

// In the order of the columns.
inline InventoryUnit CInventory::operator[](std::int32_t unit) const
{
    using Byte = std::uint8_t;
    return {Feature<std::int32_t>(0, unit),
            Feature<char>(4, unit), Feature<char>(kLeft, unit), Feature<char>(kPhone, unit), Feature<char>(kRight, unit), Feature<char>(8, unit),
            Feature<Byte>(9, unit), Feature<Byte>(10, unit), Feature<Byte>(11, unit), Feature<Byte>(12, unit),
            Feature<Byte>(13, unit), Feature<Byte>(14, unit), Feature<Byte>(15, unit), Feature<Byte>(16, unit),
            Feature<Byte>(17, unit), Feature<std::int16_t>(18, unit), Feature<std::int16_t>(20, unit)};
}

}
