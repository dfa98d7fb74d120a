/*
 * Loads the features of the units, indexes them by triphone and holds the measures by which units
 * are compared. `IndexTriphones` turns runs of units with the same three phones into sorted
 * entries, and `m_groupStarts` marks where each phone group begins, so that `Find` and
 * `TriphonesOf` need no scan. The measures start out as tables made by rule and are replaced when
 * a second file is there. From then on `distances` points into the bytes held in `m_tables`.
 */
#include "korean/synth/selection/inventory.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <limits>
#include <utility>

namespace qlv::korean {

namespace {

// 4 bytes of position, 14 columns of one byte and two of 2 bytes: 4 + 14 + 4.
constexpr std::size_t kUnitBytes = 22;
// What `ZScoreOf` gives for 0 with the f0 statistics: -249.56227 * 10000 / 51.273403, cut off to a
// whole number.
constexpr std::int32_t kUnvoiced = -48'672;  // 0 Hz

// Both tables go by the first 51 groups; X is 10.
constexpr std::string_view kFromG1 = "02122121222222222233333333333333333333333333444443X";
constexpr std::string_view kFromG2 = "02122122312220112244444444444444444444444444444443X";
constexpr std::string_view kFromA2 = "44444444444444444444444440222444423323344534444444X";
constexpr std::string_view kFromSilence1 = "44444444444444444444444444444444444444444444202224X";
constexpr std::string_view kFromSilence2 = "44444444444444444444444444444444444444444444202214X";

// `SetRow` goes through a whole row, so a longer one could reach `~`, whose code 126 lies outside
// the tables.
static_assert(kFromG1.size() == 51 && kFromG2.size() == 51 && kFromA2.size() == 51 && kFromSilence1.size() == 51 && kFromSilence2.size() == 51);

// Phones that sound alike, by how they are made.
constexpr std::string_view kKinds[] = {"gkq dtf bpv jcz sx nm r h H", "KTP NMO L", "aA ^YV eE@F%W oI uU _i+="};

// 1 within a word of `kKinds`, 2 within the same string, 4 otherwise: `g` and `k` are 1 apart, `g`
// and `t` 2, `g` and `N` 4.
constexpr int DistanceByKind(char a, char b)
{
    for (const std::string_view kind : kKinds)
    {
        const std::size_t i = kind.find(a), j = kind.find(b);
        if (i == kind.npos || j == kind.npos)
            continue;
        return kind.substr(std::min(i, j), std::max(i, j) - std::min(i, j)).find(' ') == kind.npos ? 1 : 2;
    }
    return 4;
}

constexpr void SetRow(UnitDistances::OfPhones& distances, char phone, std::string_view row)
{
    for (std::size_t i = 0; i < row.size(); ++i)
    {
        const auto a = static_cast<std::size_t>(phone), b = static_cast<std::size_t>(kPhoneGroups[i]);
        distances[a][b] = distances[b][a] = static_cast<std::uint8_t>(row[i] == 'X' ? 10 : row[i] - '0');
    }
}

constexpr UnitDistances::OfPhones MakePhoneDistances()
{
    UnitDistances::OfPhones distances{};
    for (auto& row : distances)
        row.fill(10);
    for (const char a : kPhoneGroups)
        for (const char b : kPhoneGroups)
            if (a != '~' && b != '~')
                distances[static_cast<std::size_t>(a)][static_cast<std::size_t>(b)] =
                    static_cast<std::uint8_t>(a == b ? 0 : DistanceByKind(a, b));
    return distances;
}

constexpr UnitDistances kDistancesByRule = [] {
    UnitDistances distances{};
    std::size_t pair = 0;
    // Runs in the order that `GetMFCCDistance` counts in. The largest value, 14 + 27 * 255 = 6899,
    // fits into 16 bits.
    for (std::size_t a = 0; a < kUnitCodes; ++a)
        for (std::size_t b = a + 1; b < kUnitCodes; ++b)
            distances.g_dtb[pair++] = static_cast<std::uint16_t>(14 + 27 * (b - a));
    std::ranges::copy(std::initializer_list<std::uint16_t>{1078, 462, 377, 203, 1407}, distances.g_dtb.begin());

    distances.g_PDTable1 = distances.g_PDTable2 = MakePhoneDistances();
    SetRow(distances.g_PDTable1, 'g', kFromG1);
    SetRow(distances.g_PDTable1, '$', kFromSilence1);
    SetRow(distances.g_PDTable2, 'g', kFromG2);
    SetRow(distances.g_PDTable2, 'a', kFromA2);
    SetRow(distances.g_PDTable2, '$', kFromSilence2);
    return distances;
}();

// Codes from the first one up to the last spread evenly.
void Spread(std::array<std::int32_t, kUnitCodes>& row, std::size_t first, std::size_t last, int lowest, int highest)
{
    // `last` must be greater than `first`, or this divides by zero. Both ends are met exactly;
    // between them the division drops the remainder: code 2 of F0 gets -30000 + 75000 / 191 =
    // -29608.
    for (std::size_t code = first; code <= last; ++code)
        row[code] = lowest + (highest - lowest) * static_cast<int>(code - first) / static_cast<int>(last - first);
}

// By their groups, then by the phones beside them.
int KeyOf(const Triphone& triphone)
{
    // The group has the highest place, so this order is also one by group, which the search for
    // `m_groupStarts` relies on. `nas` gives 25 * 65536 + 110 * 256 + 115 = 1666675.
    return GroupOf(triphone.phone) * 0x10000 + static_cast<unsigned char>(triphone.left) * 0x100 + static_cast<unsigned char>(triphone.right);
}

}

float ZScoreOf(float value, const SynConfig::Statistics& statistics)
{
    return std::trunc((value - statistics.mean) * 10000.0f / statistics.deviation);
}

Measures::Measures()
    : gvq{}, distances(&kDistancesByRule)
{
    constexpr int kLowestF0 = -30'000, kLowestPower = -17'700, kHighest = 45'000;
    constexpr std::pair<Row, std::size_t> kLastF0Codes[] = {{F0, 192}, {F0Start, 171}, {F0End, 194}};
    for (const auto& [row, last] : kLastF0Codes)
    {
        gvq[row][0] = kUnvoiced;
        Spread(gvq[row], 1, last, kLowestF0, kHighest);
    }
    gvq[Power][0] = kLowestPower;
    gvq[PowerStart][0] = gvq[PowerEnd][0] = std::numeric_limits<std::int32_t>::min();
    for (const Row row : {Power, PowerStart, PowerEnd})
        Spread(gvq[row], 1, kUnitCodes - 1, kLowestPower, kHighest);
}

bool Measures::Load(std::span<const std::byte> file)
{
    util::CByteReader in(file);
    std::span<const std::byte> values;
    std::span<const UnitDistances> stored;
    // The size must match to the byte: 6144 for `gvq` and 95538 for the distances.
    if (file.size() != sizeof gvq + sizeof(UnitDistances) || !in.Take(sizeof gvq, values) || !in.Take(1, stored))
        return false;
    std::memcpy(gvq.data(), values.data(), sizeof gvq);
    // The lowest 32-bit number is let through just in the rows of `PowerStart` and `PowerEnd`,
    // where the constructor also uses it for code 0.
    constexpr std::int32_t kFarthest = 1'000'000;
    for (std::size_t row = 0; row < kRows; ++row)
        for (const std::int32_t value : gvq[row])
            if ((value < -kFarthest || value > kFarthest) && (row < PowerStart || value != std::numeric_limits<std::int32_t>::min()))
                return false;
    distances = stored.data();
    return true;
}

std::int32_t Measures::GetMFCCDistance(std::uint8_t a, std::uint8_t b) const
{
    if (a == b)
        return 0;
    const std::size_t low = std::min(a, b), high = std::max(a, b);
    // Counts the pairs whose lower code is below `low`, which are stored first. For 3 and 1 that
    // is 1 * 510 / 2 = 255, and 3 - 1 - 1 makes it entry 256, which by rule holds 68, so the
    // result is 680.
    const std::size_t row = low * (2 * kUnitCodes - 1 - low) / 2;
    return 10 * distances->g_dtb[row + high - low - 1];
}

int DistanceOf(const UnitDistances::OfPhones& distances, char a, char b)
{
    const auto i = static_cast<unsigned char>(a), j = static_cast<unsigned char>(b);
    return i < distances.size() && j < distances.size() ? distances[i][j] : 10;
}

bool CInventory::Load(const DataFiles& files)
{
    std::optional<CFileBytes> features = files("TTSDBAA.dat");
    if (!features || features->empty() || features->size() % kUnitBytes != 0 || features->size() / kUnitBytes > std::numeric_limits<std::int32_t>::max())
        return false;
    m_features = std::move(*features);
    m_count = static_cast<std::int32_t>(m_features.size() / kUnitBytes);
    if (!IndexTriphones())
        return false;

    std::optional<CFileBytes> tables = files("TTSDBQQ.dat");
    if (!tables)
        return true;
    // Moved into the member first, since the measures keep a pointer into these bytes.
    m_tables = std::move(*tables);
    return measures.Load(m_tables);
}

bool CInventory::IndexTriphones()
{
    const auto column = [this](std::size_t before) { return reinterpret_cast<const char*>(m_features.data()) + before * static_cast<std::size_t>(m_count); };
    const std::array columns = {column(kLeft), column(kPhone), column(kRight)};
    // Compares each column with itself shifted by one byte. If eight bytes equal the eight that
    // start one earlier, all of them equal the unit before.
    const auto isAsBefore = [&]<class Units>(std::int32_t first, Units) {
        return std::ranges::all_of(columns, [first](const char* unit) { return util::Load<Units>(unit + first) == util::Load<Units>(unit + first - 1); });
    };
    m_triphones.clear();
    m_triphones.reserve(static_cast<std::size_t>(m_count));  // what isn't written takes no memory
    for (std::int32_t i = 0; i < m_count; ++i)
    {
        // Most units speak the same as the one before: eight are compared at once.
        if (i > 0 && m_count - i >= 8 && isAsBefore(i, std::uint64_t{}))
        {
            i += 7;
            continue;
        }
        if (i > 0 && isAsBefore(i, char{}))
            continue;
        // The group serves as an index from here on. Checking the first unit of a run is enough,
        // as the others have the same phone.
        if (GroupOf(columns[1][i]) < 0)
            return false;
        if (i > 0)
            m_triphones.back().count = i - m_triphones.back().first;
        // Counts up to the end of the file for now; the next run cuts it short. With runs at 0 and
        // 4 in 10 units the counts become 4 and 6.
        m_triphones.push_back({columns[0][i], columns[1][i], columns[2][i], i, m_count - i});
    }
    if (!std::ranges::is_sorted(m_triphones, {}, KeyOf))  // most files are
        std::ranges::sort(m_triphones, {}, KeyOf);

    // The units of a triphone lie next to each other.
    if (std::ranges::adjacent_find(m_triphones, {}, KeyOf) != m_triphones.end())
        return false;
    // One start more than there are groups: the last is the end of the list. A group without
    // triphones starts where the next one does and so yields an empty span.
    for (std::size_t group = 0; group < m_groupStarts.size(); ++group)
        m_groupStarts[group] = static_cast<std::size_t>(
            std::ranges::lower_bound(m_triphones, static_cast<int>(group), {}, [](const Triphone& t) { return GroupOf(t.phone); }) -
            m_triphones.begin());
    return true;
}

std::span<const Triphone> CInventory::TriphonesOf(int group) const
{
    if (group < 0)
        return {};
    const auto i = static_cast<std::size_t>(group);
    return std::span(m_triphones).subspan(m_groupStarts[i], m_groupStarts[i + 1] - m_groupStarts[i]);
}

const Triphone* CInventory::Find(char left, char phone, char right) const
{
    const Triphone wanted{left, phone, right, 0, 0};
    const auto triphones = TriphonesOf(GroupOf(phone));
    const auto found = std::ranges::lower_bound(triphones, KeyOf(wanted), {}, KeyOf);
    return found != triphones.end() && KeyOf(*found) == KeyOf(wanted) ? &*found : nullptr;
}

}
