// Nouns, stems, modifiers and what is built from them: whole heads, and their last part.
#include "korean/text/ktagger/rules.h"

namespace qlv::korean {

namespace {

// Ending and stem must be of the same kind: regular, irregular or of the 러 kind.
bool StemAgrees(KomaInstance& koma)
{
    const Features shared = koma.flagHead & koma.flagRear;
    if (shared & f_v_nc)
        return false;
    if (!(shared & (f_vv_r | f_vv_i | f_vv_l)))
        koma.posMorph &= ~p_pv;
    if (!(shared & (f_vj_r | f_vj_i | f_vj_l)))
        koma.posMorph &= ~p_pa;
    return koma.posMorph != 0;
}

// The same for classes that the head needn't allow.
bool RearIs(KomaInstance& koma, PosSet classes)
{
    koma.posMorph = koma.posRear & classes;
    return koma.posMorph != 0;
}

bool PushWhole(KomaInstance& koma, Features flags)
{
    return PushRear(koma, flags) && Close(koma);
}

}

bool rule_itself_nominal(KomaInstance& koma)
{
    if (!(koma.posHead & p_n))
        return true;
    if (!ClassTest(koma, p_n))
    {
        koma.bNounGuess = true;
        return true;
    }
    if (LacksRequired(koma, f_n_ir))
        return true;
    if (koma.flagHead & koma.flagRear & f_n_cm)
        koma.posMorph &= ~p_n3;
    if (koma.posMorph == 0)
        return true;
    // A known noun is not cut into smaller ones any more.
    koma.posHead &= ~p_n2;
    return PushWhole(koma, HeadFlags(koma));
}

bool rule_itself_nprefix(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::UnitNoun || !(koma.posHead & p_xp) || !RearIs(koma, p_xp))
        return true;
    return PushWhole(koma, f_def);
}

bool rule_itself_modifier(KomaInstance& koma)
{
    constexpr PosSet kModifiers = p_xp | p_mdi;
    if (!(koma.posHead & kModifiers))
        return true;
    if (!(koma.posRear & kModifiers))
    {
        koma.posHead |= p_xsam;  // a suffix at its end may still make it one
        return true;
    }
    return !ClassTest(koma, kModifiers) || PushWhole(koma, f_def);
}

bool rule_itself_verbal(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_p))
        return true;
    if (!(koma.posRear & p_p))
    {
        koma.posHead |= p_xsp;  // a suffix at its end may still make it one
        koma.bNounGuess = true;
        return true;
    }
    if (!ClassTest(koma, p_p) || !StemAgrees(koma))
        return true;

    const PosSet suffixes = koma.posMorph & p_sbx;
    koma.posMorph &= ~p_sbx;
    if (koma.posMorph && !PushWhole(koma, HeadFlags(koma)))
        return false;
    if (!suffixes || koma.szHead.size() < 2)
        return true;
    // A bound noun of one syllable and a suffix.
    const std::string_view head = koma.szHead;
    koma.posMorph = suffixes & p_sbxj ? p_xsa : p_xsp;
    koma.flagMorph = HeadFlags(koma);
    if (!PushMorph(koma, head.substr(2), koma.nHeadLink))
        return false;
    koma.posMorph = p_nb;
    return PushMorph(koma, head.substr(0, 2), LastMorph(koma)) && Close(koma);
}

bool rule_itself_i(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_jp) || !RearIs(koma, p_jp))
        return true;
    return PushWhole(koma, f_def);
}

bool rule_initial_unitnoun(KomaInstance& koma)
{
    if (!(koma.posHead & p_n1) || (koma.flagHead & f_n_ir) || !ClassTest(koma, p_n1))
        return true;
    if (koma.flagRear & f_n_cm)
        koma.posMorph &= p_nbn;
    return koma.posMorph == 0 ||
           (PushRear(koma, HeadFlags(koma)) &&
            PushHeadBefore(koma, koma.szFront, HeadKind::UnitNoun, p_xp | p_n | p_etm | p_mmd, f_n_cm));
}

bool rule_initial_nsuffix(KomaInstance& koma)
{
    if (!(koma.posHead & p_xsnb) || !ClassTest(koma, p_xsnb))
        return true;
    return PushRear(koma, f_def) && PushHeadBefore(koma, koma.szFront, HeadKind::NounSuffix, p_n, 0);
}

bool rule_initial_msuffix(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Whole || !(koma.posHead & p_d) || !(koma.posHead & (p_xsam | p_xsnb)) ||
        !ClassTest(koma, p_xsam))
        return true;
    return PushRear(koma, f_def) && PushHeadBefore(koma, koma.szFront, HeadKind::AdverbSuffix, p_n, 0);
}

bool rule_initial_auxverbal(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_pxall) || !RearIs(koma, p_pxall) || !StemAgrees(koma))
        return true;
    return PushRear(koma, HeadFlags(koma)) && PushHeadBefore(koma, koma.szFront, HeadKind::Predicate, p_ecx, 0);
}

// An adverb of one syllable before the predicate, as 잘되.
bool rule_initial_verbal(KomaInstance& koma)
{
    if (koma.nPos != 2 || koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_pmain) || !RearIs(koma, p_pmain) ||
        !StemAgrees(koma))
        return true;
    return PushRear(koma, HeadFlags(koma)) && PushHeadBefore(koma, koma.szFront, HeadKind::Predicate, p_mdg, 0);
}

bool rule_initial_vsuffix(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_p) || !ClassTest(koma, p_p))
        return true;
    const Features shared = koma.flagHead & koma.flagRear;
    koma.posMorph &= (shared & (f_vv_r | f_vv_i) ? p_pv : 0) | (shared & (f_vj_r | f_vj_i) ? p_pa : 0);
    if (koma.posMorph == 0)
        return true;
    PosSet before = p_dp | p_n0;
    if ((Is(koma.jPrev, U'화') && (Is(koma.jCur, U'되') || Is(koma.jCur, U'하'))) ||
        (Is(koma.jCur, U'시') && Is(koma.jNext, U'키')))
        before |= p_xsn;
    return PushRear(koma, f_def) && PushHeadBefore(koma, koma.szFront, HeadKind::VerbSuffix, before, 0);
}

bool rule_initial_i(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Ending || !(koma.posHead & p_jp) || !RearIs(koma, p_jp))
        return true;
    return PushRear(koma, f_def) &&
           PushHeadBefore(koma, koma.szFront, HeadKind::Copula, p_efinal | p_n | p_j | p_d, f_p_r_i | f_e_r_p);
}

}
