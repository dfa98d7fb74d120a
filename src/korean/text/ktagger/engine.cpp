/*
 * Walks through a head syllable by syllable and lets the rules judge the cuts at each one. For
 * each position engine sets the letters around it, split fills szFront and szRear, and lookup
 * fetches the rear's classes and flags; the rules read these from koma and push morphemes and new
 * heads. The groups share that state, so their order counts: rule_final overwrites both parts, and
 * the rules behind rule_inf cut again for themselves. False means failure and not a rule that did
 * not fit.
 */
#include "korean/text/ktagger/engine.h"

#include "korean/text/ktagger/resources.h"
#include "korean/text/ktagger/rules.h"

namespace qlv::korean {

namespace {

bool RunRules(KomaInstance& koma, std::initializer_list<Rule*> rules)
{
    for (Rule* const rule : rules)
        if (!rule(koma))
            return false;
    return true;
}

bool rule_itself(KomaInstance& koma)
{
    if (koma.nPos != 0)
        return true;
    return lookup(koma) &&
           RunRules(koma, {rule_itself_nominal, rule_itself_nprefix, rule_itself_modifier, rule_itself_verbal,
                           rule_itself_particle, rule_itself_ending, rule_itself_i});
}

bool rule_initial(KomaInstance& koma)
{
    // At 0 the front is empty, and rule_itself has judged the whole head.
    if (koma.nPos < 2)
        return true;
    return lookup(koma) &&
           RunRules(koma, {rule_initial_unitnoun, rule_initial_nsuffix, rule_initial_msuffix, rule_initial_auxverbal,
                           rule_initial_verbal, rule_initial_vsuffix, rule_initial_particle, rule_initial_ending,
                           rule_initial_i});
}

// Moves the syllable's last consonant over to the rear: 간다 becomes 가 + ㄴ다, 삶 becomes 살 + ㅁ.
bool rule_final(KomaInstance& koma)
{
    constexpr LetterSet kSeparable{0, 0, Finals(U"ㄴㄹㅁㅂㅇㄻ")};
    if (!kSeparable.Has(koma.jCur))
        return true;
    JamoTriple kept = koma.jCur, moved{kNoInitial, kNoMedial, koma.jCur.final};
    kept.final = kNoFinal;
    if (koma.jCur.final == FinalCode(U'ㄻ'))
    {
        kept.final = FinalCode(U'ㄹ');
        moved.final = FinalCode(U'ㅁ');
    }
    // szFront still ends before this syllable, so the kept part is added to it, while the moved
    // consonant replaces the rear's first syllable. The lookup is repeated because posRear and
    // flagRear belonged to the uncut rear.
    if (!AppendSyllable(koma.szFront, kept) || !CopySyllable(koma.szRear, 0, moved) || !lookup(koma))
        return false;
    return koma.posRear == 0 || RunRules(koma, {rule_final_particle, rule_final_ending});
}

bool rule_inf(KomaInstance& koma)
{
    return RunRules(koma, {rule_inf_particle, rule_inf_ending});
}

// The head may be a noun that no dictionary knows, unless it ends like a noun with a particle.
bool unknown_estimation(KomaInstance& koma)
{
    constexpr LetterSet kParticle{Initials(U"ㄴㅇㄹ"), Medials(U"ㅡ"), kOpen | Finals(U"ㄴㄹ")};
    // A last syllable such as 는, 을 or 를 prevents the guess, and so does f_n_ir, which marks fronts
    // that rules have rebuilt.
    if (!koma.bNounGuess || kParticle.Has(LettersAt(koma.szHead, koma.szHead.size() - 2)) || !(koma.posHead & p_n) ||
        (koma.flagHead & f_n_ir))
        return true;
    koma.posMorph = p_nq;
    koma.flagMorph = f_def;
    return PushMorph(koma, koma.szHead, koma.nHeadLink) && PushUnknown(koma, LastMorph(koma));
}

}

void split(KomaInstance& koma)
{
    const std::string_view head = koma.szHead;
    (void)koma.szFront.Assign(head.substr(0, koma.nPos));  // parts of a text that fits
    (void)koma.szRear.Assign(head.substr(koma.nPos));
}

bool lookup(KomaInstance& koma)
{
    if (!KomaRsc_GetPos3(koma.szRear, koma.posRear, koma.flagRear))
        return false;
    // An entry with no bit of the group gets them all, so that later tests for a single one pass.
    // An entry with at least one keeps just its own.
    if ((koma.posRear & p_j) && !(koma.flagRear & f_p_pc))
        koma.flagRear |= f_p_pc;
    if (koma.posRear & p_e)
    {
        if (!(koma.flagRear & f_e_cc))
            koma.flagRear |= f_e_cc;
        if (!(koma.flagRear & f_e_pc))
            koma.flagRear |= f_e_pc;
    }
    return true;
}

bool engine(KomaInstance& koma)
{
    // Cleared for each head but not for each position, as a rule at a later cut may read what an
    // earlier one has set.
    koma.bNounGuess = koma.bShoEnding = false;
    const std::string_view head = koma.szHead;
    for (koma.nPos = 0; koma.nPos < head.size();)
    {
        // Both count bytes: for 생각지 nPos runs 0, 2, 4 and nRest 6, 4, 2.
        koma.nRest = head.size() - koma.nPos;
        koma.jCur = LettersAt(head, koma.nPos);
        koma.jPrev = koma.nPos >= 2 ? LettersAt(head, koma.nPos - 2) : JamoTriple{};
        koma.jPrev2 = koma.nPos >= 4 ? LettersAt(head, koma.nPos - 4) : JamoTriple{};
        koma.jNext = LettersAt(head, koma.nPos + 2);
        split(koma);
        if (!RunRules(koma, {rule_itself, rule_initial, rule_final, rule_inf}))
        {
            MSG_ERROR("engine : rules");
            return false;
        }
        koma.nPos += 2;
        // Single-byte characters behind a syllable stay with it, so that no cut falls before them.
        while (koma.nPos < head.size() && static_cast<std::uint8_t>(head[koma.nPos]) < 0x80)
            ++koma.nPos;
    }
    return unknown_estimation(koma);
}

}
