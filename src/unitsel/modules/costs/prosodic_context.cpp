/*
 * Walks along a sentence's units and notes in each how far the last word break, vowel, stress and
 * pause on the way lie behind it. One instance serves one direction, and its members carry the
 * counts from visit to visit, so the units must come in the order of that direction. A visit first
 * writes what earlier units left behind and only then takes in the unit itself.
 */
#include "unitsel/modules/costs/prosodic_context.h"

#include "unitsel/modules/costs/cost_functions.h"

namespace qlv::unitsel {
namespace {

using Info = TProsodicInfo;

struct Fields
{
    Info::Field word, vowelDistance, stress, stressVowels, pause, pauseVowels;
    Info::Field ownVowel, ownStress;
};
constexpr Fields kForward = {Info::kWordPosFwd,    Info::kVowelDistFwd,     Info::kPrevStress, Info::kVowelsSinceStress,
                             Info::kPrevPauseType, Info::kVowelsSincePause, Info::kLeftVowel,  Info::kLeftStress};
constexpr Fields kBackward = {Info::kWordPosBwd,    Info::kVowelDistBwd,  Info::kNextStress, Info::kVowelsToStress,
                              Info::kNextPauseType, Info::kVowelsToPause, Info::kRightVowel, Info::kRightStress};

// Stops at the largest value the field can hold, so a long stretch without a vowel or pause stays
// at "far" instead of wrapping round to "near".
void Count(unsigned& counter, Info::Field field) { counter = std::min(counter + 1, field.Largest()); }

}

void CProsodicPass::Visit(TTargetData& target, PauseType pause)
{
    const Fields& fields = m_forward ? kForward : kBackward;
    const TPhoneInfo& phone = m_forward ? target.leftInfo : target.rightInfo;
    const unsigned stress = StressOf((m_forward ? target.leftPhoneRec : target.rightPhoneRec).name);
    const bool isBreak = target.wordBoundary || target.leftInfo.silence || target.rightInfo.silence;
    Info& info = target.prosodic;

    // A pause counts before the fields are written, so the unit that has it already sees it at
    // distance 0. Stresses and vowels wait until afterwards, and show in ownStress and ownVowel
    // meanwhile.
    if (phone.silence)
    {
        m_pause = pause;
        m_pauseVowels = 0;
    }
    info.Set(fields.word, m_word);
    info.Set(fields.vowelDistance, m_vowel);
    info.Set(fields.stress, m_stress);
    info.Set(fields.stressVowels, m_stressVowels);
    info.Set(fields.pause, m_pause);
    info.Set(fields.pauseVowels, m_pauseVowels);
    info.Set(fields.ownVowel, phone.vowel);
    info.Set(fields.ownStress, stress);
    info.Set(Info::kSyllableBreak, target.syllableBoundary);
    info.Set(Info::kWordBreak, isBreak);

    // What the next unit on the way sees of this one.
    if (isBreak)
        m_word = 0;
    if (phone.vowel)
        m_vowel = 0;
    if (stress != 0)
    {
        m_stress = stress;
        m_stressVowels = 0;
    }
    Count(m_word, fields.word);
    Count(m_vowel, fields.vowelDistance);
    // After the resets above, a stressed vowel counts itself: the next unit finds 1 here, not 0.
    if (phone.vowel)
    {
        Count(m_stressVowels, fields.stressVowels);
        Count(m_pauseVowels, fields.pauseVowels);
    }
}

}
