/*
 * Checks the path from prosody records to chosen units on inventories of a few units made in
 * memory. `MakeUnits` describes units by their triphones, `LoadUnits` passes them through the real
 * loader, and each test then looks at one stage: the stream, the search, the costs, the joining or
 * the loading itself. Expected distances follow from the measures by rule, because `LoadUnits`
 * hands over no second file.
 */
#include "datakit/hostile.h"
#include "datakit/korean/test_units.h"
#include "datakit/korean/unit_inventory.h"
#include "korean/synth/selection/candidates.h"
#include "korean/synth/selection/phone_rules.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <numeric>

using namespace qlv;
using namespace qlv::korean;

namespace {

// `places` are pairs of a triphone and how many units it has.
std::vector<InventoryUnit> MakeUnits(std::initializer_list<std::pair<const char*, int>> places)
{
    std::vector<InventoryUnit> units;
    for (const auto& [phones, count] : places)
        for (int i = 0; i < count; ++i)
        {
            InventoryUnit unit;
            unit.left = phones[0];
            unit.phone = phones[1];
            unit.right = phones[2];
            unit.farLeft = unit.farRight = 'a';
            unit.duration = 1600;
            units.push_back(unit);
        }
    // The loader refuses a triphone whose units don't lie together, and tests may name triphones
    // in any order. An index into the result is therefore not an index into `places`.
    datakit::SortUnits(units);
    return units;
}

CInventory LoadUnits(const std::vector<InventoryUnit>& units)
{
    CInventory inventory;
    // Answers with nothing for the other file, so the measures by rule stay in force, and a test
    // can then change single `gvq` values.
    EXPECT_TRUE(inventory.Load([&](const std::string& name) {
        return name == "TTSDBAA.dat" ? std::optional(datakit::WriteUnitFeatures(units)) : std::nullopt;
    }));
    return inventory;
}

std::string PhonesOf(const UnitStream& stream, char TargetUnit::*member)
{
    std::string phones;
    for (const TargetUnit& unit : stream)
        phones += unit.*member;
    return phones;
}

}

TEST(UnitStream, KnowsEachUnitsNeighbours)
{
    struct Case
    {
        const char* why;
        const char* records;
        const char *units, *farLeft, *left, *right, *farRight, *besideH;
    };
    // Letter i of a string belongs to unit i, not to record i: in `$naHanan$` the `H` has no unit
    // of its own, the `a` in front of it gets `besideH` 2 and the one behind it 1. In `$a/na$` the
    // `/` has no unit either, but shows up as a neighbour on both sides.
    constexpr Case kCases[] = {
        {"silences at both ends", "$aNnYO$", "$aNnYO$", "$$$aNnY", "$$aNnYO", "aNnYO$$", "NnYO$$$", "0000000"},
        {"only a silence", "$", "$", "$", "$", "$", "$", "0"},
        {"looks past a voiced h", "$naHanan$", "$naanan$", "$$$naana", "$$naanan", "naanan$$", "aanan$$$", "00210000"},
        {"between two of them the left one counts", "$aHaHa$", "$aaa$", "$$$Ha", "$$aaa", "aaa$$", "aH$$$", "02110"},
        {"a h at the very start", "Han", "an", "$$", "$a", "n$", "$$", "10"},
        {"a word's border is seen, but not spoken", "$a/na$", "$ana$", "$$a/n", "$$/na", "a/a$$", "/n$$$", "00000"},
        {"unread signs vanish; phones voiced between vowels are spoken as plain ones", "$a#Ga$", "$aga$", "$$$ag", "$$aga", "aga$$", "ga$$$", "00000"},
    };
    for (const Case& c : kCases)
    {
        const UnitStream stream = BuildUnitStreamFromPro(datakit::MakeProsody(c.records), {});
        EXPECT_EQ(PhonesOf(stream, &TargetUnit::phone), c.units) << c.why;
        EXPECT_EQ(PhonesOf(stream, &TargetUnit::farLeft), c.farLeft) << c.why;
        EXPECT_EQ(PhonesOf(stream, &TargetUnit::left), c.left) << c.why;
        EXPECT_EQ(PhonesOf(stream, &TargetUnit::right), c.right) << c.why;
        EXPECT_EQ(PhonesOf(stream, &TargetUnit::farRight), c.farRight) << c.why;
        std::string besideH;
        for (const TargetUnit& unit : stream)
            besideH += static_cast<char>('0' + unit.besideH);
        EXPECT_EQ(besideH, c.besideH) << c.why;
    }
}

TEST(UnitStream, MeasuresInDeviations)
{
    // Records 2 and 3 lose their duration below, so `k` and the second `a` yield no units and
    // three remain.
    auto records = datakit::MakeProsody("$aka$");
    records[3].f0 = {0, 0, 0};
    records[2].duration = records[3].duration = 0;  // said within a neighbour
    const UnitStream stream = BuildUnitStreamFromPro(records, {});
    ASSERT_EQ(PhonesOf(stream, &TargetUnit::phone), "$a$");
    // 1960 is what 1600 samples give: (1600 - 1421.9482) * 10000 / 908.21936 = 1960.4, cut off. In
    // the same way -8969 answers to a power of 1000 and -9666 to 200 Hz.
    EXPECT_EQ(stream[1].durationZ, 1960);
    EXPECT_EQ(stream[1].powerZ, -8969);
    EXPECT_EQ(stream[1].f0Z, -9666);
    EXPECT_EQ(ZScoreOf(0, SynConfig().f0), -48672);
}

TEST(CandidateSearch, BacksOffInTurn)
{
    using enum FoundUnits::Cut;
    struct Case
    {
        const char* why;
        std::vector<InventoryUnit> units;
        const char* wanted;
        int position;
        std::size_t count;
        bool isExact;
        FoundUnits::Cut cut;
    };
    // Five units are enough, so 5 at a border lead to a cut and 4 don't. For `gas`, `gat` wins
    // with a score of 2 over the 10 of `aaa`, though it has fewer units. `Paa` and `Kaa` both
    // score 4 against `naa`, so the number of units decides.
    const Case cases[] = {
        {"enough units", MakeUnits({{"nas", 7}, {"nak", 9}}), "nas", 0, 7, true, None},
        {"few, but a stop's end sounds alike everywhere", MakeUnits({{"aKs", 3}, {"aKn", 9}}), "aKs", 0, 3, true, None},
        {"the right ones at a word's end", MakeUnits({{"nas", 1}, {"na/", 5}}), "nas", 6, 5, true, After},
        {"too few of those", MakeUnits({{"nas", 1}, {"na/", 4}}), "nas", 6, 1, false, None},
        {"the right ones at a word's start", MakeUnits({{"nas", 1}, {"/as", 5}}), "nas", 5, 5, true, Before},
        {"two are enough at a word's end", MakeUnits({{"nas", 2}, {"na/", 5}}), "nas", 6, 2, true, None},
        {"behind a silence as behind a pause", MakeUnits({{";ga", 2}, {"aga", 9}}), "$ga", 0, 2, false, None},
        {"a diphthong ends as a vowel", MakeUnits({{"ana", 5}, {"Ono", 9}}), "Ana", 0, 5, false, None},
        {"the place most alike", MakeUnits({{"gat", 3}, {"aaa", 9}}), "gas", 0, 3, false, None},
        {"of places alike the one with more units", MakeUnits({{"Paa", 2}, {"Kaa", 4}}), "naa", 0, 4, false, None},
    };
    for (const Case& c : cases)
    {
        TargetUnit target;
        target.left = c.wanted[0];
        target.phone = c.wanted[1];
        target.right = c.wanted[2];
        target.position = static_cast<std::uint8_t>(c.position);
        FoundUnits found;
        GetCandidatesViaTriphone(LoadUnits(c.units), target, found);
        // The triphones of a case differ in their counts, so the size alone tells which one was
        // taken.
        EXPECT_EQ(found.candidates.size(), c.count) << c.why;
        EXPECT_EQ(found.isExact, c.isExact) << c.why;
        EXPECT_EQ(found.cut, c.cut) << c.why;
    }
}

TEST(CandidateSearch, CutsTheSentenceWhereWordsWereRecordedApart)
{
    // `nag` and `aga`, the places that the middle phones have in `$naga$`, are missing. `na/` and
    // `/ga` have the five units that a cut needs.
    const CInventory inventory = LoadUnits(MakeUnits({{"$na", 5}, {"na/", 5}, {"/ga", 5}, {"ga$", 5}}));
    UnitStream stream = BuildUnitStreamFromPro(datakit::MakeProsody("$naga$"), {});
    stream[2].position = 6;
    const CandidateLattice lattice = GetCandidates(inventory, stream, 0);
    EXPECT_EQ(PhonesOf(stream, &TargetUnit::left), "$$n/ga");
    EXPECT_EQ(PhonesOf(stream, &TargetUnit::right), "na/a$$");
    // The border takes a place: seen from the `a` at index 2, the `g` moves from next to next but
    // one, where the last `a` had been.
    EXPECT_EQ(PhonesOf(stream, &TargetUnit::farRight), "agg$$$");
    EXPECT_EQ(stream[2].position, 2);
    EXPECT_EQ(stream[3].position, 1);

    // The same from the other side: the word before is searched once more.
    stream = BuildUnitStreamFromPro(datakit::MakeProsody("$naga$"), {});
    stream[3].position = 5;
    GetCandidates(inventory, stream, 0);
    EXPECT_EQ(PhonesOf(stream, &TargetUnit::left), "$$n/ga");
    EXPECT_EQ(stream[2].position, 2);
}

TEST(CandidateCosts, WeighPlaceAndMelody)
{
    constexpr std::int32_t kContext = 180'000;
    struct Case
    {
        const char* why;
        const char* phones;                  // two to the left, the unit between its neighbours, two to the right
        int count;                           // of units between the same neighbours
        int wantedPosition, position;
        std::array<int, 4> wanted, recorded; // z-scores: f0 at the start, in the middle, at the end; duration
        std::int32_t cost;
    };
    // For the unvoiced phone, a duration off by 100 costs 1200. The pause case adds up to 1600 +
    // 2000 + 1200 = 4800, 600 more than the first case for the same differences. A different place
    // costs multiples of `kContext`; five units between the same neighbours count as few, six
    // don't.
    const Case cases[] = {
        {"alike but for 100 everywhere", "anana", 6, 0, 0, {0, 0, 0, 0}, {100, 100, 100, 100}, 4200},
        {"the melody moves the other way", "anana", 6, 0, 0, {0, 200, 0, 0}, {200, 0, 200, 0}, 5 * 600 + 18 * 200},
        {"the melody moves where it should stay", "anana", 6, 0, 0, {0, 0, 0, 0}, {100, 0, 0, 0}, 5 * 120},
        {"a vowel before a pause", "ana$$", 6, 0, 0, {0, 0, 0, 0}, {100, 100, 100, 100}, 8 * 200 + 20 * 100 + 12 * 100},
        {"unvoiced: only its length counts", "anzna", 6, 0, 0, {0, 0, 0, 0}, {100, 100, 100, 100}, 1200},
        {"the end of a word in the middle of another", "anana", 6, 0, 6, {}, {}, 8 * kContext},
        {"half of it when units are few", "anana", 5, 0, 1, {}, {}, 6 * kContext},
        {"an eighth for an obstruent", "anzna", 5, 0, 7, {}, {}, 2 * kContext},
        {"neighbours further away differ", "gnana", 6, 0, 0, {}, {}, 3 * kContext},
    };
    for (const Case& c : cases)
    {
        const std::string phones = c.phones;
        std::vector<InventoryUnit> units = MakeUnits({{phones.substr(1, 3).c_str(), c.count}});
        for (InventoryUnit& unit : units)
        {
            unit.classes = static_cast<std::uint8_t>(c.position << 2);
            // `farLeft` stays the `a` from `MakeUnits`, so `gnana` differs on the left while the
            // pause case matches on the right.
            unit.farRight = phones[4];
            unit.f0Start = unit.f0 = unit.f0End = 1;
            // Units store thousandths while the cases and the target use ten-thousandths, so 100
            // becomes 10.
            unit.durationZ = static_cast<std::int16_t>(c.recorded[3] / 10);
        }
        CInventory inventory = LoadUnits(units);
        inventory.measures.gvq[Measures::F0Start][1] = c.recorded[0];
        inventory.measures.gvq[Measures::F0][1] = c.recorded[1];
        inventory.measures.gvq[Measures::F0End][1] = c.recorded[2];

        TargetUnit target{phones[0], phones[1], phones[2], phones[3], phones[4]};
        target.f0StartZ = c.wanted[0];
        target.f0Z = c.wanted[1];
        target.f0EndZ = c.wanted[2];
        target.durationZ = c.wanted[3];
        target.position = static_cast<std::uint8_t>(c.wantedPosition);
        UnitStream stream = {target};
        const CandidateLattice lattice = GetCandidates(inventory, stream, 0);
        // Ends the whole test when nothing was found, because the next line reads the first
        // candidate. The units of a case are alike, so that one stands for the rest.
        ASSERT_FALSE(lattice[0].candidates.empty()) << c.why;
        EXPECT_EQ(lattice[0].candidates[0].cost, c.cost) << c.why;
    }
}

TEST(UnitSelection, JoinCostsWrapAround)
{
    CInventory inventory = LoadUnits(MakeUnits({{"aaa", 1}}));
    // `powerStart` of `next` keeps code 0, which stands for the lowest 32-bit number. The gap is
    // thus 2^31 + 1000, which wraps to a magnitude of 2^31 - 1000.
    inventory.measures.gvq[Measures::PowerEnd][1] = 1000;
    InventoryUnit unit, next;
    unit.powerEnd = 1;
    struct Case
    {
        char phone, next;
        std::int32_t cost;
    };
    // Times an even factor the 2^31 drops out in 32 bits: 30 * (2^31 - 1000) leaves -30000, and 36
    // times leaves -36000. Times 15 it stays: 2^31 - 15000 = 2147468648.
    for (const auto& [phone, nextPhone, cost] : {Case{'n', 'a', -30'000}, {'a', 'a', -36'000}, {'p', 'a', 2'147'468'648}, {'K', 's', 0}, {'s', 'a', 0}})
    {
        unit.phone = phone;
        next.phone = nextPhone;
        EXPECT_EQ(JoinCost(inventory, unit, next), cost) << phone << nextPhone;
    }
    // Ten times the stored value: 1078 is the first entry, and the last pair, 254 and 255, holds
    // 14 + 27 = 41.
    EXPECT_EQ(inventory.measures.GetMFCCDistance(0, 1), 10'780);
    EXPECT_EQ(inventory.measures.GetMFCCDistance(3, 1), inventory.measures.GetMFCCDistance(1, 3));
    EXPECT_EQ(inventory.measures.GetMFCCDistance(254, 255), 410);
}

TEST(UnitSelection, PrefersUnitsThatFollowedEachOther)
{
    // Two units for each phone; those of the second recording fit together.
    auto units = MakeUnits({{"$na", 2}, {"nag", 2}, {"aga", 2}, {"ga$", 2}});
    // Each triphone has one even and one odd unit, as its two lie together. Joining 7 to 7 costs
    // nothing in `GetMFCCDistance`, while two different even units are at least 20 codes apart,
    // which makes 10 * (14 + 27 * 20) = 5540 or more.
    for (std::size_t i = 0; i < units.size(); ++i)
        units[i].spectrumStart = units[i].spectrumEnd = static_cast<std::uint8_t>(i % 2 ? 7 : 10 * i);
    const CInventory inventory = LoadUnits(units);
    UnitStream stream = BuildUnitStreamFromPro(datakit::MakeProsody("$naga$"), {});
    CandidateLattice lattice = GetCandidates(inventory, stream, 0);
    Unit_Selection(inventory, stream, lattice);
    for (std::size_t i = 1; i + 1 < stream.size(); ++i)
    {
        const InventoryUnit& chosen = inventory[lattice[i].chosen];
        EXPECT_EQ(chosen.phone, stream[i].phone);
        EXPECT_EQ(chosen.spectrumStart, 7) << i;
    }
}

TEST(UnitSelection, PhonesNeverRecordedStaySilent)
{
    // One triphone each for `n` and `a`, and none for `s`. The `a` between `n` and `s` is still
    // spoken, as the search falls back on `ga$`, but for `s` there is nothing to fall back on.
    const CInventory inventory = LoadUnits(MakeUnits({{"$na", 1}, {"ga$", 1}}));
    UnitStream stream = BuildUnitStreamFromPro(datakit::MakeProsody("$nasa$;na$"), {});
    stream[3].style = 4;
    CandidateLattice lattice = GetCandidates(inventory, stream, 0);
    Unit_Selection(inventory, stream, lattice);
    std::string spoken;
    for (std::size_t i = 0; i < stream.size(); ++i)
        spoken += lattice[i].chosen == kNoUnit ? '-' : stream[i].phone;
    EXPECT_EQ(spoken, "-na-a$;na$");
}

TEST(Inventory, DamagedFilesAreRefusedOrHarmless)
{
    auto units = MakeUnits({{"$na", 3}, {"nag", 2}, {"aga", 2}, {"ga$", 1}});
    const datakit::Bytes features = datakit::WriteUnitFeatures(units);
    EXPECT_EQ(features.size(), 22 * units.size());
    using File = std::optional<datakit::Bytes>;
    // True when the inventory loads. It then goes through stream, candidates and selection, so
    // that a file which is let in is also used.
    const auto speak = [&](std::span<const std::byte> file, const File& measures = {}) {
        CInventory inventory;
        if (!inventory.Load([&](const std::string& name) { return name == "TTSDBAA.dat" ? File({file.begin(), file.end()}) : measures; }))
            return false;
        UnitStream stream = BuildUnitStreamFromPro(datakit::MakeProsody("$nagana$"), {});
        CandidateLattice lattice = GetCandidates(inventory, stream, 0);
        Unit_Selection(inventory, stream, lattice);
        return true;
    };
    const datakit::Bytes measures = datakit::WriteMeasures({});
    EXPECT_TRUE(speak(features, measures));
    EXPECT_FALSE(speak({}));
    EXPECT_FALSE(speak(features, datakit::Bytes(measures.begin(), measures.end() - 1)));
    // The result is dropped here: such a file may load, but speaking with it must come to an end.
    datakit::AttackLoader(features, [&](std::span<const std::byte> file) { speak(file); });

    std::swap(units.front(), units.back());  // the others of its triphone lie elsewhere
    // One triphone now appears in two runs, which `IndexTriphones` finds as equal keys side by
    // side after sorting.
    EXPECT_FALSE(speak(datakit::WriteUnitFeatures(units)));
}
