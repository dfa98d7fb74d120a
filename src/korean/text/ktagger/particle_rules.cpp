// Particles behind a noun, and the pronouns that are shorter before one: 거는 for 것은, 내가
// for 나 + 가.
#include "korean/text/ktagger/rules.h"

namespace qlv::korean {

namespace {

constexpr PosSet kBeforeParticle = p_efinal | p_n | p_d;

// The particle again, behind the pronoun in full. Keeps the particle's classes.
bool PushPronoun(KomaInstance& koma, PosSet classes)
{
    // Takes the pronoun from szWork, so the caller must have written it there first.
    return PushRear(koma, f_inf) && PushHeadBefore(koma, koma.szWork, HeadKind::Particle, classes, f_n_ir);
}

bool WithFinalS(KomaInstance& koma)
{
    // Changes a copy, because szFront still holds the form that was really written. 거 becomes 것
    // here.
    koma.szWork = koma.szFront;
    RewriteLast(koma.szWork, 0, FinalCode(U'ㅅ'));
    return PushPronoun(koma, p_nb | p_np);
}

bool rule_initial_particle_s(KomaInstance& koma)
{
    // True also means that the rule doesn't apply. False comes only from a step that failed, so
    // rules can be chained with &&.
    const bool isShort = (koma.flagRear & f_p_v) && koma.jPrev.final == kNoFinal && IsShortPronoun(koma.jPrev);
    return !isShort || WithFinalS(koma);
}

// 걸로 for 것으로
bool rule_initial_particle_sr(KomaInstance& koma)
{
    // The rule above asks for a syllable without a final, so 걸 needs this one of its own.
    const bool isShort = BeginsLike(koma.jCur, U'로') && koma.jPrev.final == FinalCode(U'ㄹ') && IsShortPronoun(koma.jPrev);
    return !isShort || WithFinalS(koma);
}

bool IsTwoSyllablesWithGa(const KomaInstance& koma)
{
    // Both counts are fixed, so that longer words ending in 가 are left alone.
    return koma.nPos == 2 && koma.nRest == 2 && Is(koma.jCur, U'가');
}

bool rule_initial_particle_gu(KomaInstance& koma)
{
    if (!IsTwoSyllablesWithGa(koma) || !Is(koma.jPrev, U'누'))
        return true;
    // 누가 is read as 누구 + 가: 구 is appended to the 누 in front.
    koma.szWork = koma.szFront;
    return AppendSyllable(koma.szWork, LettersOf(U'구')) && PushPronoun(koma, p_np);
}

bool rule_initial_particle_ii(KomaInstance& koma)
{
    // Matches the open syllables 게, 네 and 제; 내 has another vowel and is tested by itself.
    constexpr LetterSet kChanged{Initials(U"ㄱㄴㅈ"), Medials(U"ㅔ"), kOpen};
    if (!IsTwoSyllablesWithGa(koma) || !(Is(koma.jPrev, U'내') || kChanged.Has(koma.jPrev)))
        return true;
    // 내 becomes 나, 네 becomes 너 and 게 becomes 그. 제 matches no branch and is pushed as it stands.
    koma.szWork = koma.szFront;
    if (Is(koma.jPrev, U'내'))
        RewriteLast(koma.szWork, MedialCode(U'ㅏ'), 0);
    else if (Is(koma.jPrev, U'네'))
        RewriteLast(koma.szWork, MedialCode(U'ㅓ'), 0);
    else if (Is(koma.jPrev, U'게'))
        RewriteLast(koma.szWork, MedialCode(U'ㅡ'), 0);
    return PushPronoun(koma, p_np);
}

bool rule_final_particle_s(KomaInstance& koma)
{
    // Looks at the current syllable, not the one before, since the particle is merged into its
    // final.
    return !(koma.flagRear & f_p_v) || !IsShortPronoun(koma.jCur) || WithFinalS(koma);
}

}

bool rule_itself_particle(KomaInstance& koma)
{
    const bool mayBe = (koma.nHeadKind == HeadKind::Whole || koma.nHeadKind == HeadKind::Copula) && (koma.posHead & p_j) &&
                       koma.nWordIdx != 0;
    if (!mayBe || !ClassTest(koma, p_j) || LacksRequired(koma, f_p_r_i))
        return true;
    // No text is left in front of the particle, so the analysis is closed and no further head is
    // pushed.
    return PushRear(koma, f_def) && Close(koma);
}

bool rule_initial_particle(KomaInstance& koma)
{
    if ((koma.nHeadKind != HeadKind::Whole && koma.nHeadKind != HeadKind::Copula) || LacksRequired(koma, f_p_r_i) ||
        !ClassTest(koma, p_j))
        return true;
    // The form of a particle depends on the sound before it: 는 behind 나 needs f_p_v, 로 behind 걸
    // needs f_p_l, and 은 behind 것 needs f_p_c.
    const Features needed = koma.jPrev.final == kNoFinal ? f_p_v : koma.jPrev.final == FinalCode(U'ㄹ') ? f_p_l : f_p_c;
    if (!(koma.flagRear & needed))
        return true;
    // The plain split is pushed first and the pronoun rules add their readings to it, so 내가 gives
    // both 내 + 가 and 나 + 가.
    return PushRear(koma, f_def) && PushHeadBefore(koma, koma.szFront, HeadKind::Particle, kBeforeParticle, f_e_r_p) &&
           rule_initial_particle_s(koma) && rule_initial_particle_sr(koma) && rule_initial_particle_gu(koma) &&
           rule_initial_particle_ii(koma);
}

// 난 for 나는, 날 for 나를
bool rule_final_particle(KomaInstance& koma)
{
    constexpr LetterSet kMerging{0, 0, Finals(U"ㄴㄹ")};
    // Unlike the rule for whole syllables, this one doesn't take a head of kind Copula.
    if (koma.nHeadKind != HeadKind::Whole || !kMerging.Has(koma.jCur) || !ClassTest(koma, p_j) || LacksRequired(koma, f_p_r_i))
        return true;
    return PushRear(koma, f_def) && PushHeadBefore(koma, koma.szFront, HeadKind::Particle, kBeforeParticle, f_e_r_p) &&
           rule_final_particle_s(koma);
}

}
