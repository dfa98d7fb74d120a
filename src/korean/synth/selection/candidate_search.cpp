/*
 * Gathers recorded units for one target and stops as soon as a stage has given enough of them. The
 * stages run from the exact neighbours, over a pause in place of a silence, a word border and the
 * vowel a diphthong ends in, to the triphone whose neighbours are most alike. The units collect in
 * `found`, whose flags tell how they were come by. A stage either adds to what is there or starts
 * afresh, so the order of the stages decides the outcome.
 */
#include "korean/synth/selection/candidates.h"
#include "korean/synth/selection/phone_classes.h"
#include "korean/synth/selection/phone_rules.h"

#include <algorithm>
#include <limits>
#include <tuple>

namespace qlv::korean {

namespace {

constexpr std::size_t kMostCandidates = 4000, kEnough = 5;

constexpr std::string_view kDiphthongs = "AYIUEWVF+%";

class CSearch
{
public:
    CSearch(const CInventory& inventory, const TargetUnit& target, FoundUnits& found)
        : m_inventory(inventory), m_target(target), m_found(found)
    {
    }

    void Run();

private:
    std::size_t Count() const { return m_found.candidates.size(); }
    // Returns how many candidates are held in all, not how many this call added, so a check for
    // more than 0 also succeeds on units of an earlier stage.
    std::size_t Take(const Triphone* triphone);
    std::size_t Take(char left, char right) { return Take(m_inventory.Find(left, m_target.phone, right)); }
    std::size_t TakeAfresh(char left, char right)
    {
        m_found.candidates.clear();
        return Take(left, right);
    }
    bool TakeFromBorder(char left, char right, FoundUnits::Cut cut);
    void TakeMostAlike(char left, char right);

    const CInventory& m_inventory;
    const TargetUnit& m_target;
    FoundUnits& m_found;
};

// Adds the units of a triphone, those in the right kind of sentence if the target has one.
std::size_t CSearch::Take(const Triphone* triphone)
{
    if (triphone)
    {
        // `Count()` can't exceed the limit, so the difference doesn't wrap below zero. The limit
        // is on units looked at, before the style is compared: with 3990 held, at most 10 more are
        // looked at.
        const auto count = std::min(static_cast<std::size_t>(triphone->count), kMostCandidates - Count());
        for (std::int32_t unit = triphone->first; unit < triphone->first + static_cast<std::int32_t>(count); ++unit)
            if (m_target.style == 0 || GetValueFromBit(StyleClass, m_inventory[unit].classes) == m_target.style)
                m_found.candidates.push_back({unit, std::numeric_limits<std::int32_t>::max(), 0});
    }
    return Count();
}

bool CSearch::TakeFromBorder(char left, char right, FoundUnits::Cut cut)
{
    if (TakeAfresh(left, right) < kEnough)
        return false;
    m_found.cut = cut;
    return true;
}

void CSearch::Run()
{
    const char phone = m_target.phone;
    char left = m_target.left, right = m_target.right;
    m_found.cut = FoundUnits::Cut::None;
    m_found.isExact = true;
    if (TakeAfresh(left, right) >= kEnough)
        return;
    // Even one unit will do for these phones, and it still counts as exact.
    if (Count() > 0 && (IsPhoneOf(phone, kTensePhones) || IsPhoneOf(phone, kPlainStops) || IsPhoneOf(phone, kStopCodas)))
    {
        if (phone == 'P' && m_target.style == 2 && right == 'x')
            Take(left, 's');
        return;
    }

    m_found.isExact = false;
    // `left` keeps the `;` even when that finds nothing, and the border search below then uses it.
    if (left == '$' && (IsPhoneOf(phone, kObstruents) || m_target.style > 0))
        if (Take(left = ';', right) > 0)
            return;
    if (right == '$')
        if (Take(left, right = ';') > 0)
            return;

    // A word's end or start may be spoken as if the next word or the one before stood apart.
    const bool isLast = m_target.position == 3 || m_target.position == 6, isFirst = m_target.position == 5;
    const bool mayCutAfter = isLast && !IsBreak(m_target.right) && m_target.besideH == 0;
    const bool mayCutBefore = isFirst && !IsBreak(m_target.left) && m_target.besideH == 0;
    if (mayCutAfter || mayCutBefore)
    {
        m_found.isExact = true;
        // Two exact units are preferred to a change to the border, which needs at least five.
        // Trying the border empties the list, hence the second `TakeAfresh` when it fails.
        if (Count() > 1 || (mayCutAfter ? TakeFromBorder(left, kWordBorder, FoundUnits::Cut::After)
                                        : TakeFromBorder(kWordBorder, right, FoundUnits::Cut::Before)))
            return;
        m_found.isExact = false;
        (mayCutAfter ? right : left) = mayCutAfter ? m_target.right : m_target.left;
        TakeAfresh(left, right);
    }

    char wantedLeft = m_target.left;
    if (IsPhoneOf(wantedLeft, kDiphthongs) || wantedLeft == '=')
    {
        wantedLeft = Replace_diphthong_By_monothong(wantedLeft);
        if (Take(wantedLeft, right) >= kEnough)
            return;
    }
    TakeMostAlike(wantedLeft, m_target.right);
}

void CSearch::TakeMostAlike(char left, char right)
{
    struct Replacement
    {
        int score;
        const Triphone* triphone;
    };
    std::vector<Replacement> replacements;
    for (const Triphone& triphone : m_inventory.TriphonesOf(GroupOf(m_target.phone)))
    {
        if (triphone.left == left && triphone.right == right)
            continue;
        // A diphthong that ends in the wanted vowel counts as that vowel, so with the same right
        // neighbour its units are taken without scoring.
        char candidateLeft = triphone.left;
        if (candidateLeft != m_target.left && IsPhoneOf(candidateLeft, kDiphthongs))
        {
            candidateLeft = Replace_diphthong_By_monothong(candidateLeft);
            if (candidateLeft == left && triphone.right == right)
            {
                if (Take(&triphone) > 0)
                    return;
                continue;
            }
        }
        replacements.push_back({Unit_Replacement_Rule(m_inventory.measures, left, candidateLeft, m_target.phone, right, triphone.right), &triphone});
    }
    if (Count() > 0)
        return;
    // Lowest score first, then most units; further ties stay in inventory order. A triphone
    // without units in the target's style adds nothing, and the next is tried.
    std::ranges::stable_sort(replacements, {}, [](const Replacement& r) { return std::tuple(r.score, -r.triphone->count); });
    for (const Replacement& replacement : replacements)
        if (Take(replacement.triphone) > 0)
            return;
}

}

void GetCandidatesViaTriphone(const CInventory& inventory, const TargetUnit& target, FoundUnits& found)
{
    CSearch(inventory, target, found).Run();
}

}
