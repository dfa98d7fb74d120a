/*
 * Rates recorded units by costs, where 0 is a perfect fit. F0, Duration and Spectral compare two
 * units that are to be joined; Target compares one unit with the place it should fill. Target
 * gathers the partial costs, weighs them with the weights that the target itself carries and adds
 * fixed amounts for pauses, last vowels, emphasis and deprecated units. The only state that
 * outlives a call is the table of F0 costs, which threads may fill at the same time.
 */
#include "unitsel/modules/costs/cost_functions.h"

#include "util/ascii.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace qlv::unitsel {
namespace {

using Info = TProsodicInfo;

// |a - b| as a share of the larger one.
float Difference(float a, float b)
{
    // The test for equality comes first, or two zeros would divide 0 by 0. 100 and 200 give 0.5,
    // and 0 against anything above it gives 1.
    return a == b ? 0 : std::abs(a - b) / std::max(a, b);
}

// How well the unit fits before a pause of the type that the target has, from 0 to 1.
float PauseScore(const Info& unit, const Info& target)
{
    // The type less 1 is the index, so the order here must follow that of the pause types.
    constexpr Info::Field kScores[] = {Info::kCommaScore, Info::kAffirmativeScore, Info::kQuestionScore,
                                       Info::kWhQuestionScore, Info::kExclamationScore};
    const unsigned type = target[Info::kNextPauseType];
    return type >= PAUSE_comma && type <= PAUSE_exclamation ? static_cast<float>(unit[kScores[type - 1]]) / 255 : 0;
}

// One side of a diphone: where the next pause and the next stress on that side lie.
struct Side
{
    Info::Field toPause, toStress, stress;

    // A tie counts as near a stress, not a pause.
    bool IsNearPause(const Info& info) const { return info[toPause] < info[toStress]; }
    unsigned Distance(const Info& info) const { return std::min(info[toPause], info[toStress]); }
    float Cost(const Info& unit, const Info& target, float pauseScore) const
    {
        // Distances to different kinds of landmark can't be compared, so this is a full miss.
        if (IsNearPause(unit) != IsNearPause(target))
            return 1;
        const Info::Field distance = IsNearPause(target) ? toPause : toStress;
        const float difference = Difference(static_cast<float>(unit[distance]), static_cast<float>(target[distance]));
        // The pause score limits what a matching distance can save: a difference of 0.5 and a
        // score of 0.8 cost 1 - 0.5 * 0.8 = 0.6, and a score of 0 costs 1 at any distance.
        if (IsNearPause(target))
            return 1 - (1 - difference) * pauseScore;
        return unit[stress] == target[stress] ? difference : 1;
    }
};
constexpr Side kBefore = {Info::kVowelsSincePause, Info::kVowelsSinceStress, Info::kPrevStress};
constexpr Side kBehind = {Info::kVowelsToPause, Info::kVowelsToStress, Info::kNextStress};

// The neighbour of a phone, and the one beyond it.
float NeighbourCost(std::uint16_t wanted, std::uint16_t wantedBeyond, std::uint16_t stored, std::uint16_t storedBeyond,
                    std::span<const TPhoneInfo> phones)
{
    // An id past the end of the table counts as not silent, so the table may also be empty.
    const auto isSilent = [phones](std::uint16_t phone) { return phone < phones.size() && phones[phone].silence; };
    if (wanted == kNoPhone)
        return 0;
    // Taking sound for silence, or silence for sound, is five times as bad as taking one sound for
    // another.
    if (stored != wanted)
        return isSilent(stored) || isSilent(wanted) ? 2.5f : 0.5f;
    // The phone beyond matters only if the neighbour itself is right, isn't silent and the unit
    // knows what lay beyond.
    return storedBeyond != kNoPhone && storedBeyond != wantedBeyond && !isSilent(wanted) ? 0.25f : 0;
}

// How far a prediction is missed, in standard deviations. Units without F0 tell nothing.
float Deviation(float mean, float variance, float stored)
{
    // A mean of 20 and a variance of 4 put a stored 16 at 4 / 2 = 2. The check for finite values
    // keeps a logarithm of minus infinity out of the sum.
    return mean > 0 && variance > 0 && std::isfinite(stored) ? std::abs(mean - stored) / std::sqrt(variance) : 0;
}

float WordBreakPenalty(const TTargetData& target, const Info& unit)
{
    const TDiphoneCostWeights& weights = target.weights;
    const bool wantsBreak = target.prosodic[Info::kWordBreak], hasBreak = unit[Info::kWordBreak], hasSp = unit[Info::kSp];
    // A wanted kSp decides before the word break does: a unit with only a break costs 2, one with
    // neither costs 5.
    if (target.prosodic[Info::kSp])
        return hasSp ? 0 : hasBreak ? 2.0f : 5.0f;
    // Even a unit with a break is penalised if it has no kSp and the emphasis changes here.
    if (wantsBreak)
        return !hasBreak || (!hasSp && target.emphasisChanged) ? weights.nwbPenalty : 0;
    return hasSp ? 2.0f : hasBreak ? weights.wbPenalty : 0;
}

float Penalties(const TTargetData& target, const Info& unit)
{
    const Info& wanted = target.prosodic;
    // Positions count from 1, so 1 is the edge of a word. A unit at both edges still pays only
    // once.
    const auto isEdgeOnlyOfUnit = [&](Info::Field position) { return unit[position] == 1 && wanted[position] != 1; };
    float penalties = WordBreakPenalty(target, unit);
    if (isEdgeOnlyOfUnit(Info::kWordPosFwd) || isEdgeOnlyOfUnit(Info::kWordPosBwd))
        penalties += target.weights.wbPenalty;
    if (unit[Info::kSyllableBreak] != wanted[Info::kSyllableBreak])
        penalties += target.weights.sbPenalty;
    return penalties;
}

// Emphasised phones want long units.
float EmphasisCost(const TTargetData& target, const TInstanceData& unit)
{
    constexpr std::uint32_t kReduced = 1, kStrong = 3;

    if (target.emphasis == 0 || (StressOf(target.leftPhoneRec.name) == 0 && StressOf(target.rightPhoneRec.name) == 0))
        return 0;
    // Positive for a unit that is too short, negative for one that is too long: for a target of
    // 0.1, units of 0.05 and 0.2 give 0.5 and -0.5.
    const float missing = target.diphoneDuration >= unit.duration ? Difference(target.diphoneDuration, unit.duration)
                                                                  : -Difference(target.diphoneDuration, unit.duration);
    const float offset = target.weights.edi;
    // kReduced turns the sign, so there it is the long units that cost more. Results below 0 are
    // cut off, so that emphasis never makes a unit cheaper.
    const float cost = target.emphasis == kReduced   ? offset - missing
                       : target.emphasis == kStrong ? missing + 2 * offset
                                                     : missing + offset;
    return cost > 0 ? target.weights.wEmphasis * cost : 0;
}

}

unsigned StressOf(const std::string& phone)
{
    if (phone.find('\'') != phone.npos)
        return 1;
    // A name of one character has no stress digit, even if it is a digit itself; an empty name
    // gives 0 too.
    const char last = phone.size() > 1 ? phone.back() : '0';
    return util::IsAsciiDigit(last) ? static_cast<unsigned>(last - '0') : 0;
}

// Units are compared in pairs, so the costs of common values are kept once they are known.
// Nothing is left to destroy: workers may still speak when the process ends.
float TCostFunctions::F0(std::uint16_t a, std::uint16_t b)
{
    constexpr std::uint16_t kKnown = 512;
    static std::atomic<float> known[kKnown * (kKnown + 1) / 2];  // for each value those up to it; 0 until then, as between equal values

    // 100 and 200 differ by 0.5, which gives (e^0.5 - 1) * e = 1.7634.
    const auto cost = [&] { return (std::exp(Difference(a, b)) - 1) * 2.7182817f; };
    if (a >= kKnown || b >= kKnown)
        return cost();
    const std::size_t high = std::max(a, b), low = std::min(a, b);
    // The larger value picks the row, so both orders share one entry: 100 and 200 lie at 200 * 201
    // / 2 + 100 = 20200.
    std::atomic<float>& kept = known[high * (high + 1) / 2 + low];
    // Relaxed order is enough, as no entry depends on another. Two threads that miss at once store
    // the same number.
    float found = kept.load(std::memory_order_relaxed);
    if (found == 0 && a != b)
        kept.store(found = cost(), std::memory_order_relaxed);
    return found;
}

float TCostFunctions::Duration(std::uint16_t a, std::uint16_t b)
{
    constexpr int kShort = 35;
    // Two short halves cost extra even if they are equal: 17 and 17 make 34 and pay 0.25, while 18
    // and 17 reach 35 and don't.
    return Difference(a, b) + (a + b < kShort ? 0.25f : 0);
}

float TCostFunctions::Spectral(const float* a, const float* b)
{
    float sum = 0;
    for (int i = 0; i < 12; ++i)
        sum += (a[i] - b[i]) * (a[i] - b[i]);
    return std::sqrt(sum);
}

float TCostFunctions::Context(const TTargetData& target, const TInstanceData& unit, std::span<const TPhoneInfo> phones)
{
    // A side that is free costs nothing, whatever the unit was recorded beside. The sides add up,
    // to at most 5.
    const float left = target.freeLeftPhone ? 0 : NeighbourCost(target.leftContext, target.leftLeftContext, unit.leftContext, unit.leftLeftContext, phones);
    const float right = target.freeRightPhone ? 0 : NeighbourCost(target.rightContext, target.rightRightContext, unit.rightContext, unit.rightRightContext, phones);
    return left + right;
}

// Here the unit comes first, unlike in Context and Target. Both arguments have the same type, so
// the compiler won't notice if they are swapped.
float TCostFunctions::Prosodic(const TProsodicInfo& unit, const TProsodicInfo& target)
{
    const float before = kBefore.Cost(unit, target, static_cast<float>(unit[Info::kPrevPauseScore]) / 255);
    const float behind = kBehind.Cost(unit, target, PauseScore(unit, target));
    // Both distances are the target's. With 0 before and 15 behind, the cost before is weighed by
    // 0.5 * 15 / 16, about 0.47, and the one behind by 0.5 / 16 / 16, about 0.002. The added 1
    // keeps the divisors above 0.
    const auto toBefore = static_cast<float>(kBefore.Distance(target)), toBehind = static_cast<float>(kBehind.Distance(target));

    // The nearer side counts more.
    return 0.5f * (toBehind * before / (toBefore + 1) + (toBefore + 1) * behind / (toBehind + 1)) / (toBefore + toBehind + 1);
}

float TCostFunctions::PauseType(const TProsodicInfo& unit, const TProsodicInfo& target)
{
    const bool stressed = unit[Info::kVowelsToStress] == 0, wantsStress = target[Info::kVowelsToStress] == 0;
    const bool atPause = unit[Info::kVowelsToPause] == 0, wantsPause = target[Info::kVowelsToPause] == 0;
    // The type of the previous pause is compared only if both are stressed.
    float cost = stressed != wantsStress ? 0.1f
                 : stressed && unit[Info::kPrevPauseType] != target[Info::kPrevPauseType] ? 0.05f
                                                                                          : 0;
    // A pause too many costs 0.1, a missing one 3. If both have one, the score and the type
    // decide, with at most 1.5.
    if (!wantsPause)
        cost += atPause ? 0.1f : 0;
    else if (!atPause)
        cost += 3;
    else
        cost += 1 - PauseScore(unit, target) + (unit[Info::kNextPauseType] != target[Info::kNextPauseType] ? 0.5f : 0);
    return cost;
}

float TCostFunctions::ProsodyDuration(const TTargetData& target, const TInstanceData& unit)
{
    constexpr float kFrames = 2.0f / 5;  // of a whole phone for a millisecond of its half

    // A half of 40 ms stands for 16 frames. The sum is halved even if one side is silent, so
    // silence lowers the cost.
    const float left = target.leftInfo.silence ? 0 : Deviation(target.leftDurMean, target.leftDurVari, kFrames * unit.leftDuration);
    const float right = target.rightInfo.silence ? 0 : Deviation(target.rightDurMean, target.rightDurVari, kFrames * unit.rightDuration);
    return (left + right) * 0.5f;
}

float TCostFunctions::ProsodyF0(const TTargetData& target, const TInstanceData& unit)
{
    const bool left = !target.leftInfo.silence, right = !target.rightInfo.silence;
    const float start = left ? Deviation(target.lf0StartMean, target.lf0StartVari, unit.logF0Start) : 0;
    // The middle lies where the two phones meet, so both must sound.
    const float middle = left && right ? Deviation(target.lf0MidMean, target.lf0MidVari, unit.logF0Mid) : 0;
    const float end = right ? Deviation(target.lf0EndMean, target.lf0EndVari, unit.logF0End) : 0;
    return (start + middle + end) / 3;
}

float TCostFunctions::Target(const TTargetData& target, const TInstanceData& unit, std::span<const TPhoneInfo> phones,
                             TCostComponents* components)
{
    constexpr float kDeprecated = 100;

    const TDiphoneCostWeights& weights = target.weights;
    const Info &stored = unit.prosodic, &wanted = target.prosodic;
    const TCostComponents parts = {
        .prosodic = Prosodic(stored, wanted),
        .context = Context(target, unit, phones),
        .penalties = Penalties(target, stored),
        .prosodyDuration = ProsodyDuration(target, unit),
        .prosodyF0 = ProsodyF0(target, unit),
    };
    // The caller gets the parts before they are weighed; pause type, last vowel, emphasis and
    // external cost aren't among them.
    if (components)
        *components = parts;

    const auto isLastVowel = [](const Info& info, Info::Field vowel) { return info[vowel] && info[Info::kVowelsToPause] == 0; };
    const bool lastVowelDiffers = isLastVowel(stored, Info::kLeftVowel) != isLastVowel(wanted, Info::kLeftVowel) ||
                                  isLastVowel(stored, Info::kRightVowel) != isLastVowel(wanted, Info::kRightVowel);
    // One NaN would spoil the whole sum, so such a cost is dropped.
    float cost = std::isfinite(unit.externalCost) ? weights.wExternal * unit.externalCost : 0;
    if (unit.deprecated && !weights.includeDeprecated)
        cost += kDeprecated;
    cost += weights.wTContext * parts.context;
    // Mind the names: wTF0 weighs the prosodic context, while wTPF0 below weighs the predicted F0.
    cost += weights.wTF0 * parts.prosodic;
    cost += PauseType(stored, wanted);
    cost += weights.wTPDur * parts.prosodyDuration;
    cost += weights.wTPF0 * parts.prosodyF0;
    cost += lastVowelDiffers ? weights.lvPenalty : 0;
    cost += EmphasisCost(target, unit);
    return cost + parts.penalties;
}

}
