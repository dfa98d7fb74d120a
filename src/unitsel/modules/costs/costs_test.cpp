/*
 * Checks the prosodic counts and the costs against numbers worked out by hand. The first test
 * turns a list of phones into diphones with MakeLayers, lets calcProsodicContext fill in their
 * fields and compares each field as a row of text. The others set just the few fields of a target
 * and a unit that matter, so that all other parts of the cost stay 0 or cancel out. No test
 * depends on another having run.
 */
#include "unitsel/modules/costs/cost_functions.h"
#include "unitsel/modules/costs/prosodic_context.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>
#include <string>
#include <vector>

using namespace qlv::unitsel;
using Info = TProsodicInfo;

namespace {

// The type is local to this file, so calcProsodicContext takes it as a template and relies on the
// names of its members.
struct Layer
{
    TTargetData target;
    PauseType pauseType = PAUSE_none;
};

const TPhoneInfo kSilence = {.silence = true}, kVowel = {.vowel = true}, kConsonant = {};

// Only the first character decides between vowel and consonant, so "a1" and "e'" are vowels with
// their stress marks.
TPhoneInfo InfoOf(const std::string& phone) { return phone == "_" ? kSilence : std::string("aeiou").find(phone[0]) != std::string::npos ? kVowel : kConsonant; }

// The diphones of phones between blanks; "|" stands between words.
std::vector<Layer> MakeLayers(const std::vector<std::string>& phones)
{
    std::vector<Layer> layers;
    bool boundary = false;
    // Points into the caller's vector, so the loop must go over references; a copy of each phone
    // would be gone by the next turn.
    const std::string* left = nullptr;
    for (const std::string& phone : phones)
    {
        if (phone == "|")
        {
            // The mark makes no diphone. It is kept for the one that spans it and cleared after
            // the next phone.
            boundary = true;
            continue;
        }
        if (left)
        {
            Layer layer;
            layer.target.leftPhoneRec.name = *left;
            layer.target.rightPhoneRec.name = phone;
            layer.target.leftInfo = InfoOf(*left);
            layer.target.rightInfo = InfoOf(phone);
            layer.target.wordBoundary = boundary;
            layers.push_back(layer);
        }
        left = &phone;
        boundary = false;
    }
    calcProsodicContext(layers);
    return layers;
}

// Each value is followed by a blank, also the last, so the expected rows end with one.
std::string Row(const std::vector<Layer>& layers, Info::Field field)
{
    std::string row;
    for (const Layer& layer : layers)
        row += std::to_string(layer.target.prosodic[field]) + " ";
    return row;
}

}

TEST(ProsodicContext, CountsToWordsStressesAndPauses)
{
    // Nine phones make eight diphones, so each row below has eight values; the third diphone, "a1"
    // to "k", spans the word boundary.
    const std::vector<Layer> layers = MakeLayers({"_", "t", "a1", "|", "k", "o", "m", "e'", "_", "u2"});
    struct Case { const char* what; Info::Field field; const char* values; };
    // Where nothing lies on that side, the distance to a vowel reads 7, and the count of vowels to
    // a stress or pause 15. Vowels of the diphone itself don't count: from "t a1" it is 2 to the
    // next vowel, the "o" of the diphone "k o".
    for (const Case& c : {Case{"word break", Info::kWordBreak, "1 0 1 0 0 0 1 1 "},
                          {"from word break", Info::kWordPosFwd, "1 1 2 1 2 3 4 1 "},
                          {"to word break", Info::kWordPosBwd, "2 1 4 3 2 1 1 1 "},
                          {"left vowel", Info::kLeftVowel, "0 0 1 0 1 0 1 0 "},
                          {"since vowel", Info::kVowelDistFwd, "7 7 7 1 2 1 2 1 "},
                          {"to vowel", Info::kVowelDistBwd, "1 2 1 2 1 2 1 7 "},
                          {"left stress", Info::kLeftStress, "0 0 1 0 0 0 1 0 "},
                          {"stress before", Info::kPrevStress, "0 0 0 1 1 1 1 1 "},
                          {"vowels since", Info::kVowelsSinceStress, "15 15 15 1 1 2 2 1 "},
                          {"stress behind", Info::kNextStress, "1 1 1 1 1 2 2 0 "},
                          {"pause before", Info::kPrevPauseType, "2 2 2 2 2 2 2 2 "},
                          {"vowels since pause", Info::kVowelsSincePause, "0 0 0 1 1 2 2 0 "},
                          {"pause behind", Info::kNextPauseType, "1 1 1 1 1 1 1 0 "},
                          {"vowels to pause", Info::kVowelsToPause, "3 2 2 1 1 0 0 15 "}})
        EXPECT_EQ(Row(layers, c.field), c.values) << c.what;
    // Twelve phones make eleven diphones, and the position stops at 7.
    EXPECT_EQ(Row(MakeLayers(std::vector<std::string>(12, "m")), Info::kWordPosFwd), "1 2 3 4 5 6 7 7 7 7 7 ");
}

TEST(Costs, OfAUnitWithoutContext)
{
    std::vector<Layer> layers = MakeLayers({"_", "a"});
    TCostComponents parts;
    const float total = TCostFunctions::Target(layers[0].target, {}, {}, &parts);
    // Both sides miss fully. With distances of 0 and 15 this is 0.5 * (15 / 1 + 1 / 16) / 16.
    EXPECT_FLOAT_EQ(parts.prosodic, 0.470703125f);
    EXPECT_FLOAT_EQ(parts.penalties, 0.1f);
    EXPECT_FLOAT_EQ(TCostFunctions::PauseType({}, layers[0].target.prosodic), 0.2f);
    // Pause type gives 0.2 and the penalties 0.1; the remaining 0.2824 is 0.6 of the prosodic
    // part.
    EXPECT_FLOAT_EQ(total, 0.582421875f);

    TInstanceData old = {.deprecated = true};
    EXPECT_FLOAT_EQ(TCostFunctions::Target(layers[0].target, old, {}, nullptr), 100 + total);
    layers[0].target.weights.includeDeprecated = true;
    EXPECT_FLOAT_EQ(TCostFunctions::Target(layers[0].target, old, {}, nullptr), total);
}

TEST(Costs, OfJoins)
{
    EXPECT_NEAR(TCostFunctions::F0(100, 200), 1.7634, 0.0001);
    EXPECT_EQ(TCostFunctions::F0(0, 0), 0);
    // 700 lies past the values whose costs are kept, so this goes through the direct calculation,
    // in both orders.
    EXPECT_EQ(TCostFunctions::F0(700, 100), TCostFunctions::F0(100, 700));
    EXPECT_EQ(TCostFunctions::Duration(0, 0), 0.25f);
    // 34 is still short, while 35 in the next line no longer is.
    EXPECT_EQ(TCostFunctions::Duration(17, 17), 0.25f);
    EXPECT_FLOAT_EQ(TCostFunctions::Duration(18, 17), 1.0f / 18);
    EXPECT_FLOAT_EQ(TCostFunctions::Duration(600, 300), 0.5f);
}

TEST(Costs, OfNeighbours)
{
    // The ids in the cases are places in this array: 0 is silence, 1 the vowel, 2 the consonant.
    const TPhoneInfo phones[] = {kSilence, kVowel, kConsonant};
    struct Case { const char* why; std::uint16_t wanted, beyond, stored, storedBeyond; float cost; };
    for (const Case& c : {Case{"nothing wanted", kNoPhone, 1, 1, 2, 0}, {"the same", 1, 2, 1, 2, 0}, {"another", 1, 2, 2, 2, 0.5f},
                          {"silence instead", 1, 2, 0, 2, 2.5f}, {"silence wanted", 0, 2, 1, 2, 2.5f},
                          {"another beyond", 1, 2, 1, 1, 0.25f}, {"beyond silence", 0, 2, 0, 1, 0}, {"unknown beyond", 1, 2, 1, kNoPhone, 0}})
    {
        TTargetData target;
        // Both sides get the same phones, so the cost comes twice, and once after the left side is
        // set free.
        target.leftContext = target.rightContext = c.wanted;
        target.leftLeftContext = target.rightRightContext = c.beyond;
        const TInstanceData unit = {.leftLeftContext = c.storedBeyond, .leftContext = c.stored, .rightContext = c.stored, .rightRightContext = c.storedBeyond};
        EXPECT_EQ(TCostFunctions::Context(target, unit, phones), 2 * c.cost) << c.why;
        target.freeLeftPhone = true;
        EXPECT_EQ(TCostFunctions::Context(target, unit, phones), c.cost) << c.why;
    }
}

TEST(Costs, OfPredictions)
{
    TTargetData target;
    target.leftDurMean = 20;
    target.leftDurVari = 4;
    target.lf0StartMean = target.lf0MidMean = target.lf0EndMean = 5;
    target.lf0StartVari = target.lf0MidVari = 0.25f;
    // The start is |5 - 4.5| / 0.5 = 1 deviation off; the middle has no finite F0.
    TInstanceData unit = {.leftDuration = 40, .logF0Start = 4.5f, .logF0Mid = -std::numeric_limits<float>::infinity()};
    EXPECT_FLOAT_EQ(TCostFunctions::ProsodyDuration(target, unit), 1);  // 16 frames, 2 deviations, half of it
    EXPECT_FLOAT_EQ(TCostFunctions::ProsodyF0(target, unit), 1.0f / 3) << "no F0 and no variance tell nothing";
    // A silent left phone takes away the start and the middle, and the end has no variance.
    target.leftInfo = kSilence;
    EXPECT_EQ(TCostFunctions::ProsodyF0(target, unit), 0);
    unit.externalCost = std::numeric_limits<float>::quiet_NaN();
    EXPECT_TRUE(std::isfinite(TCostFunctions::Target(target, unit, {}, nullptr)));
}

TEST(Costs, OfWordBreaksAndEmphasis)
{
    struct Case { int targetSp, targetBreak, unitSp, unitBreak; float cost; };
    // A wanted kSp outranks the break, as the third case shows: it costs 5 and not the 0.5 of a
    // missing break.
    for (const Case& c : {Case{1, 0, 1, 0, 0}, {1, 0, 0, 1, 2}, {1, 1, 0, 0, 5}, {0, 0, 1, 0, 2}, {0, 0, 0, 1, 0.25f}, {0, 0, 0, 0, 0},
                          {0, 1, 1, 0, 0.5f}, {0, 1, 0, 0, 0.5f}, {0, 1, 0, 1, 0}, {0, 1, 1, 1, 0}})
    {
        TTargetData target;
        // These weights are exact in binary, so the sums can be compared with EXPECT_EQ.
        target.weights.wbPenalty = 0.25f;
        target.weights.nwbPenalty = 0.5f;
        target.prosodic.Set(Info::kSp, c.targetSp);
        target.prosodic.Set(Info::kWordBreak, c.targetBreak);
        TInstanceData unit = {};
        unit.prosodic.Set(Info::kSp, c.unitSp);
        unit.prosodic.Set(Info::kWordBreak, c.unitBreak);
        TCostComponents parts;
        TCostFunctions::Target(target, unit, {}, &parts);
        EXPECT_EQ(parts.penalties, c.cost) << c.targetSp << c.targetBreak << c.unitSp << c.unitBreak;
    }

    // Units of half, the same and twice the usual length.
    for (const auto& [emphasis, costs] : {std::pair{1u, std::array{0.0f, 0.125f, 0.25f}}, {2u, {0.25f, 0.125f, 0}}, {3u, {0.375f, 0.25f, 0.125f}}})
        for (const int i : {0, 1, 2})
        {
            TTargetData target;
            target.diphoneDuration = 0.1f;
            // The shift gives lengths of 0.05, 0.1 and 0.2 against the usual 0.1.
            const TInstanceData unit = {.duration = 0.05f * static_cast<float>(1 << i)};
            const float plain = TCostFunctions::Target(target, unit, {}, nullptr);
            target.emphasis = emphasis;
            // The phones have no names yet, so their stress is 0 and the emphasis is ignored.
            EXPECT_EQ(TCostFunctions::Target(target, unit, {}, nullptr), plain) << "only stressed phones are emphasised";
            target.leftPhoneRec.name = "a1";
            // Subtracting the plain cost leaves only the emphasis. The numbers fit an offset of
            // 0.5 and a weight of 0.25: strong emphasis on a unit of half the length costs 0.25 *
            // (0.5 + 2 * 0.5) = 0.375.
            EXPECT_NEAR(TCostFunctions::Target(target, unit, {}, nullptr) - plain, costs[static_cast<std::size_t>(i)], 1e-5) << emphasis << i;
        }
}
