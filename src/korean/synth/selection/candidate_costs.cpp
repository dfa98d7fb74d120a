/*
 * Finds recorded units for each target of a sentence and keeps the cheapest few in a lattice. The
 * candidates are first ranked by how well the surroundings of the recording fit, then the
 * survivors get a cost for duration and melody on top and are cut down again. The targets are
 * changed on the way: a style without any units falls back to 0, and a search may report that
 * words have to be parted, which rewrites the neighbours and positions of the units around that
 * border. One such case sends the loop back a unit.
 */
#include "korean/synth/selection/candidates.h"
#include "korean/synth/selection/phone_classes.h"

#include <algorithm>
#include <cstdlib>

namespace qlv::korean {

namespace {

// Both costs are summed, so one point of context weighs as much as 180,000 of prosody.
constexpr std::int32_t kContextWeight = 180'000;
constexpr std::size_t kFewCandidates = 5;

bool IsVoiced(char phone) { return IsPhoneOf(phone, kVoicedPhones); }
bool IsSungVowel(char phone) { return IsPhoneOf(phone, kSungVowels); }
bool IsCoda(char phone) { return IsPhoneOf(phone, kSonorantCodas) || IsPhoneOf(phone, kStopCodas); }
// A border between words counts as a break but brings no silence, so it is left out here.
bool IsPause(char phone) { return phone != kWordBorder && IsBreak(phone); }
bool AreBothIn(std::string_view set, char a, char b) { return IsPhoneOf(a, set) && IsPhoneOf(b, set); }

// How many candidates stay after each of the two costs.
struct KeepLimits
{
    std::size_t first, final;
};

// The first rule that fits decides, so their order matters. A sung vowel between two voiced phones
// keeps 120 candidates by context and 30 in the end, while an 'r' not preceded by 'L' keeps 10 and
// 5.
KeepLimits LimitsFor(const TargetUnit& target)
{
    const char phone = target.phone;
    const bool isLeftVoiced = IsVoiced(target.left), isRightVoiced = IsVoiced(target.right);
    if (IsSungVowel(phone))
        return isLeftVoiced && isRightVoiced ? KeepLimits{120, 30} : isLeftVoiced || isRightVoiced ? KeepLimits{100, 20} : KeepLimits{80, 20};
    if (isLeftVoiced && IsPhoneOf(phone, kLenisPhones))
        return {40, 10};
    if (phone == 'r' && target.left != 'L')
        return {10, 5};
    if (IsPhoneOf(phone, kStopCodas))
        return {5, 5};
    if (IsPhoneOf(phone, kTensePhones) || phone == 'x' || IsPhoneOf(phone, kPlainStops))
        return {20, 10};
    if (IsPhoneOf(phone, kSonorants))
        return {40, 20};
    if (IsPhoneOf(phone, kSibilants) && IsPhoneOf(target.right, "i_u"))
        return {50, 10};
    return {20, 5};
}

// The costs of a target's candidates by the places where they were recorded.
class CContextCosts
{
public:
    // Whether the candidates are few is settled here, before KeepBest shortens the list. The
    // target is held by reference and must have its final neighbours when the costs are asked for.
    CContextCosts(const CInventory& inventory, const TargetUnit& target, const FoundUnits& found, int speaker)
        : m_inventory(inventory), m_target(target), m_isExact(found.isExact), m_areFew(found.candidates.size() <= kFewCandidates),
          m_speaker(speaker),
          m_isWhispered(IsPhoneOf(target.left, kBreathyPhones) && IsPhoneOf(target.phone, "i+u_") && IsPhoneOf(target.right, kStopCodas))
    {
    }

    std::int32_t Of(const InventoryUnit& unit) const
    {
        int cost = 0;
        // An exact search needs no check of the near neighbours. Otherwise each wrong one costs 6
        // points; with one wrong and 5 points for style, the result is 11 * 180,000 = 1,980,000.
        if (!m_isExact)
            cost += 6 * (m_target.left != unit.left) + 6 * (m_target.right != unit.right);
        cost += FarLeft(unit.farLeft) + FarRight(unit.farRight) + Position(GetValueFromBit(PositionClass, unit.classes));
        if (m_target.besideH == 0 && GetValueFromBit(BesideHClass, unit.classes) != 0)
            cost += 20;
        const int style = GetValueFromBit(StyleClass, unit.classes);
        // For speaker 0 only: a unit of style 1 or 6 is dearer where another style is wanted,
        // unless the target's own style is 6.
        if (m_speaker == 0 && m_target.style != 6 && style != m_target.style && (style == 1 || style == 6))
            cost += 5;
        return cost * kContextWeight;
    }

private:
    int Distance(char a, char b) const { return DistanceOf(m_inventory.measures.distances->g_PDTable1, a, b); }
    int Breathed(int cost) const { return IsPhoneOf(m_target.phone, kBreathyPhones) ? cost >> 1 : cost; }

    int FarLeft(char recorded) const
    {
        const char wanted = m_target.farLeft, left = m_target.left;
        // Behind a pause it makes no difference what the far phone was, and one kind of pause
        // there is as good as another.
        if (IsPause(left) || wanted == recorded || (IsPause(wanted) && IsPause(recorded)))
            return 0;
        int cost = Distance(wanted, recorded);
        // Halved when the near phone is an obstruent or a border and both far phones are of one
        // kind. Breathed may halve it again: a distance of 9 becomes 4, then 2.
        if (!m_isWhispered && (IsPhoneOf(left, kObstruents) || left == kWordBorder) && !IsBreak(wanted) && !IsBreak(recorded) &&
            (AreBothIn(kVowelPhones, wanted, recorded) || AreBothIn(kSonorantCodas, wanted, recorded) || AreBothIn(kStopCodas, wanted, recorded)))
            cost >>= 1;
        return Breathed(cost);
    }

    int FarRight(char recorded) const
    {
        const char wanted = m_target.farRight, phone = m_target.phone, right = m_target.right;
        // Unlike on the left, two different pauses are not taken as equal here.
        if (IsPause(right) || wanted == recorded)
            return 0;
        const auto closes = [](char far) { return far == kWordBorder || IsPhoneOf(far, kStopCodas); };
        // A tense or plain stop shields the phone from what follows, unless either side has a word
        // border or a stop coda there.
        if ((IsPhoneOf(right, kTensePhones) || IsPhoneOf(right, kPlainStops)) && !closes(recorded) && !closes(wanted))
            return 0;
        int cost = Distance(wanted, recorded);
        if (!m_isWhispered)
        {
            const bool areAlike = std::ranges::any_of(std::initializer_list<std::string_view>{kVowelPhones, "jzc", "nm", "bdg", "vfq", "ptk"},
                                                      [&](std::string_view set) { return AreBothIn(set, wanted, recorded); });
            // Behind a word border the far phones must be alike to be halved; behind an obstruent
            // it is enough that neither is a break. The doubling below is tried only when none of
            // these holds.
            if ((IsPhoneOf(right, kObstruents) && !IsBreak(wanted) && !IsBreak(recorded)) || (right == kWordBorder && areAlike) ||
                (IsSungVowel(phone) && IsSungVowel(right) && IsPhoneOf(wanted, kObstruents)))
                cost >>= 1;
            else if (IsSungVowel(phone) && IsCoda(right) && IsPhoneOf(wanted, "$?!"))
                cost *= 2;
        }
        return Breathed(cost);
    }

    int Position(int recorded) const
    {
        const int wanted = m_target.position;
        if (wanted == recorded)
            return 0;
        // This speaker has a rule of its own, and neither the table nor the reductions below
        // apply.
        if (m_speaker == 4)
            return wanted <= 1 ? 8 : 0;
        if (IsBreak(m_target.left) || IsBreak(m_target.right))
            return 0;

        // By the target's position, then the unit's. Other positions don't come up.
        constexpr int kPenalties[8][8] = {
            {0, 12, 12, 0, 0, 8, 8, 16}, {12, 0, 20, 0, 0, 8, 16, 16}, {12, 20, 0, 0, 0, 16, 8, 16}, {}, {},
            {10, 8, 16, 0, 0, 0, 12, 16}, {10, 16, 8, 0, 0, 12, 0, 16}, {16, 16, 16, 16, 16, 16, 16, 0}};
        // A target at 5 and a unit at 2 cost 16; for an obstruent that becomes 4, and 2 when there
        // are few candidates. Rows 3 and 4 are all zeros, and so is any target position from 8 up.
        int cost = wanted < 8 ? kPenalties[wanted][recorded] : 0;
        const char phone = m_target.phone;
        // Replaces the table's 10, as a coda before an obstruent loses little here. The reductions
        // below still apply.
        if (IsCoda(phone) && IsPhoneOf(m_target.right, kObstruents) && recorded == 0 && (wanted == 5 || wanted == 6))
            cost = 2;
        if (IsPhoneOf(phone, kObstruents))
            cost >>= 2;
        return m_areFew ? cost / 2 : cost;
    }

    const CInventory& m_inventory;
    const TargetUnit& m_target;
    bool m_isExact, m_areFew;
    int m_speaker;
    bool m_isWhispered;
};

// How far two f0 values are from each other; more when the melody moves another way there.
std::int32_t MelodyCost(std::int32_t difference, std::int32_t wantedMove, std::int32_t recordedMove)
{
    // A difference of 100 counts as 150 when the two move in opposite directions, as 120 when just
    // one of them is level, and as 100 otherwise.
    if ((wantedMove > 0 && recordedMove < 0) || (wantedMove < 0 && recordedMove > 0))
        return 3 * difference >> 1;
    return (wantedMove == 0) != (recordedMove == 0) ? 6 * difference / 5 : difference;
}

std::int32_t ProsodyCost(const Measures& measures, const TargetUnit& target, const InventoryUnit& unit)
{
    const char phone = target.phone, left = target.left, right = target.right;
    if (IsBreak(phone))
        return 0;
    // The unit stores its duration in steps ten times as coarse as the target's.
    const std::int32_t duration = std::abs(target.durationZ - 10 * unit.durationZ);
    std::int32_t cost = 12 * duration;
    if (IsVoiced(phone))
    {
        // The unit holds places in the tables of f0 values, not the values, so they are looked up
        // before comparing.
        const std::int32_t start = measures.gvq[Measures::F0Start][unit.f0Start], middle = measures.gvq[Measures::F0][unit.f0],
                           end = measures.gvq[Measures::F0End][unit.f0End];
        const std::int32_t atMiddle = std::abs(target.f0Z - middle);
        const std::int32_t atEdges =
            MelodyCost(std::abs(target.f0StartZ - start), target.f0Z - target.f0StartZ, middle - start) +
            MelodyCost(std::abs(target.f0EndZ - end), target.f0EndZ - target.f0Z, end - middle);
        // The first case that fits sets the weights. With 10 at the middle, 20 at the edges and a
        // duration off by 5, this one gives 4 * (30 + 20 + 25) = 300, the next 420 and the last
        // 350. A '$' on the right is caught before the case for "$?!", which leaves '?' and '!' to
        // it.
        if ((IsPhoneOf(left, kPlainStops) || IsPhoneOf(left, "sx")) && IsPhoneOf(phone, "i_u"))
            cost = 4 * (3 * atMiddle + atEdges + 5 * duration);
        else if (IsPhoneOf(right, "$;") || ((IsSungVowel(phone) || IsPhoneOf(phone, kSonorantCodas)) && IsBreak(right)))
            cost = 8 * atEdges + 20 * atMiddle + 12 * duration;
        else if ((IsPhoneOf(left, kStopCodas) || IsBreak(left)) && phone == 'r')
            cost = 6 * atEdges + 8 * atMiddle + 20 * duration;
        else if (IsPhoneOf(right, "$?!"))
            cost = 2 * (atEdges + 4 * atMiddle + 8 * duration);
        else
            cost = 5 * atEdges + 18 * atMiddle + 14 * duration;
    }
    // For these styles melody and duration count a tenth, so the context decides more.
    if (target.style >= 2 && target.style <= 4)
        cost /= 10;
    return target.cdbItem == 1 ? 2 * cost : cost;
}

// The cheapest ones, in order; all of them as they are if they are no more than `count`.
void KeepBest(std::vector<UnitCandidate>& candidates, std::size_t count)
{
    // A short list stays unsorted, so callers can't take its first entry for the cheapest.
    if (candidates.size() <= count)
        return;
    // Equal costs are settled by unit number, which keeps the choice the same from run to run.
    std::ranges::partial_sort(candidates, candidates.begin() + static_cast<std::ptrdiff_t>(count), [](const UnitCandidate& a, const UnitCandidate& b) {
        return a.cost != b.cost ? a.cost < b.cost : a.unit < b.unit;
    });
    candidates.resize(count);
}

// Parts the words between unit i and the next one.
void CutAfter(UnitStream& stream, std::size_t i)
{
    // Position 2 is the side before a border and 1 the side behind it. Set even for the last unit,
    // which has no neighbour to change.
    stream[i].position = 2;
    if (i + 1 >= stream.size())
        return;
    TargetUnit &last = stream[i], &first = stream[i + 1];
    first.position = 1;
    last.right = first.left = kWordBorder;
    last.farRight = first.phone;
    first.farLeft = last.phone;
    if (i + 2 < stream.size())
    {
        stream[i + 2].farLeft = kWordBorder;
        // A consonant behind the border doesn't fill the word's start alone, so the unit after it
        // counts as standing there too.
        if (IsPhoneOf(first.phone, "gdbsjcktphqfvxznrm"))
            stream[i + 2].position = 1;
    }
}

// Needs i > 0, which the caller checks.
void CutBefore(UnitStream& stream, std::size_t i)
{
    TargetUnit &last = stream[i - 1], &first = stream[i];
    last.position = 2;
    last.right = first.left = kWordBorder;
    last.farRight = first.phone;
    first.farLeft = last.phone;
}

}

CandidateLattice GetCandidates(const CInventory& inventory, UnitStream& stream, int speaker)
{
    CandidateLattice lattice(stream.size());
    FoundUnits found;
    // A leading pause is passed over, and its place in the lattice stays as it was made.
    const bool hasLead = !stream.empty() && IsPhoneOf(stream[0].phone, ";$");
    for (std::size_t i = hasLead; i < stream.size(); ++i)
    {
        TargetUnit& target = stream[i];
        if (IsBreak(target.phone))
        {
            // A break gets one candidate that costs nothing, so its place isn't empty.
            lattice[i] = {{{0, 0, 0}}, 0};
            continue;
        }
        // Taken from the target as it came, before a cut below can change its right neighbour.
        const KeepLimits limits = LimitsFor(target);
        GetCandidatesViaTriphone(inventory, target, found);
        // The fallback changes the target itself, so the costs below see style 0 as well.
        if (found.candidates.empty() && target.style > 0)
        {
            target.style = 0;
            GetCandidatesViaTriphone(inventory, target, found);
        }
        // Done before the costs, which must compare the units with the new right side.
        if (found.cut == FoundUnits::Cut::After)
            CutAfter(stream, i);
        else if (found.cut == FoundUnits::Cut::Before && i > 0)
        {
            // The unit before stands at a border now, so it is searched again. Then this one
            // is, and finds itself behind a border already.
            CutBefore(stream, i);
            // With the loop's own step this goes back by one. At i = 1 the unsigned value wraps
            // and the step brings it to 0.
            i -= 2;
            continue;
        }

        const CContextCosts contextCosts(inventory, target, found, speaker);
        for (UnitCandidate& candidate : found.candidates)
            candidate.cost = contextCosts.Of(inventory[candidate.unit]);
        // The lower cost of context decides who gets this far, so a unit with perfect melody can
        // drop out here for its surroundings.
        KeepBest(found.candidates, limits.first);
        for (UnitCandidate& candidate : found.candidates)
            candidate.cost += ProsodyCost(inventory.measures, target, inventory[candidate.unit]);
        KeepBest(found.candidates, limits.final);
        lattice[i].candidates = found.candidates;
    }
    return lattice;
}

}
