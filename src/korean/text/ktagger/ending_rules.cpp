// Endings that stand behind a stem as they are written, and the stems that change before
// them: 들어 is 듣 + 어, 파란 is 파랗 + ㄴ.
#include "korean/text/ktagger/rules.h"

namespace qlv::korean {

namespace {

constexpr Features kAnyStem = f_v_i | f_v_r | f_v_l;

// The head kind names what was cut off behind the head. No ending stands before these three
// suffixes, so such a head is passed over.
bool MayPrecedeEnding(HeadKind kind)
{
    return kind != HeadKind::AdverbSuffix && kind != HeadKind::NounSuffix && kind != HeadKind::VerbSuffix;
}

// The ending again, behind the stem restored in szWork. Keeps the ending's classes.
bool PushStem(KomaInstance& koma, Features endingFlags, Features stemFlags, PosSet classes)
{
    // The ending goes first, since the head that follows is to stand before the morpheme just
    // pushed.
    return PushRear(koma, endingFlags) && PushHeadBefore(koma, koma.szWork, HeadKind::Ending, classes, stemFlags);
}

// Works on a copy, so that the rules tried next still find szFront as it was cut. The 0 leaves the
// vowel alone: 파라 with ㅎ becomes 파랗.
bool PushStemWithFinal(KomaInstance& koma, char32_t final, Features endingFlags, Features stemFlags)
{
    koma.szWork = koma.szFront;
    RewriteLast(koma.szWork, 0, FinalCode(final));
    return PushStem(koma, endingFlags, stemFlags, p_pa | p_pv);
}

// szWork must already hold the front: 어찌 becomes 어찌하.
bool PushStemWithHa(KomaInstance& koma, Features stemFlags, PosSet classes)
{
    return AppendSyllable(koma.szWork, LettersOf(U'하')) && PushStem(koma, f_def, stemFlags, classes);
}

// The ending's flags say which finals it may follow, and the last consonant before the cut picks
// the flag to test: 가 asks for f_e_v, 살 for f_e_l, 있 for f_e_s, 먹 for f_e_c.
bool phonemic_constraint_ending(const KomaInstance& koma)
{
    switch (koma.jPrev.final)
    {
    case kNoFinal: return koma.flagRear & f_e_v;
    case FinalCode(U'ㄹ'): return koma.flagRear & f_e_l;
    case FinalCode(U'ㅄ'):
    case FinalCode(U'ㅆ'): return koma.flagRear & f_e_s;
    default: return koma.flagRear & f_e_c;
    }
}

// Only 아 is tested, with or without a final: 잡아 passes and 먹아 does not, but 잡어 passes too.
bool vowel_harmony(const KomaInstance& koma)
{
    constexpr LetterSet kBright{0, Medials(U"ㅏㅐㅑㅗ"), 0};
    return !BeginsLike(koma.jCur, U'아') || kBright.Has(koma.jPrev);
}

// An ending with 아, 어 or 으 behind a stem that changes before a vowel.
bool BeginsWithVowelBehind(const KomaInstance& koma, std::uint32_t medials)
{
    constexpr LetterSet kVowel{Initials(U"ㅇ"), Medials(U"ㅏㅓㅡ"), 0};
    const std::uint8_t a = MedialCode(U'ㅏ');
    // 아 fits only behind ㅏ, 어 only behind the other vowels, 으 behind each vowel in medials. So 나아
    // and 지어 pass, 나어 and 지아 do not.
    return kVowel.Has(koma.jCur) && LetterSet{0, medials, 0}.Has(koma.jPrev) &&
           !(koma.jCur.medial == a && koma.jPrev.medial != a) &&
           !(koma.jPrev.medial == a && koma.jCur.medial == MedialCode(U'ㅓ'));
}

// 나아 = 낫 + 아
bool rule_initial_ending_s(KomaInstance& koma)
{
    const bool applies = (koma.flagRear & f_e_ir) && koma.jPrev.final == kNoFinal &&
                         BeginsWithVowelBehind(koma, Medials(U"ㅏㅓㅜㅡㅣ"));
    // A rule that does not apply answers true, as do the others here. False means that a push
    // failed, and it ends the work on the head.
    return !applies || PushStemWithFinal(koma, U'ㅅ', f_inf, f_vj_i | f_vv_i);
}

// 들어 = 듣 + 어
bool rule_initial_ending_d(KomaInstance& koma)
{
    // 들 fits in all three letters and ㄹ is replaced by ㄷ, while 놀아 fails on its ㅗ. A stem made
    // this way is only a candidate: it becomes a head that is still to be analysed.
    constexpr LetterSet kStem{Initials(U"ㄱㄴㄷㅁㅂㅅㅋ"), 0, Finals(U"ㄹ")};
    const bool applies = (koma.flagRear & f_e_ir) && kStem.Has(koma.jPrev) &&
                         BeginsWithVowelBehind(koma, Medials(U"ㅏㅓㅕㅜㅡㅣ"));
    return !applies || PushStemWithFinal(koma, U'ㄷ', f_inf, f_vj_i | f_vv_i);
}

// 파라니 = 파랗 + 니
bool rule_initial_ending_h(KomaInstance& koma)
{
    // Two sets, because a single one would accept every mixture of their letters, such as 아 or 갸.
    // The syllable must be open, as the lost ㅎ takes the place of its final: 그러 becomes 그렇, 하야
    // becomes 하얗.
    constexpr LetterSet kPlain{Initials(U"ㄱㄷㄸㄹㅁ"), Medials(U"ㅏㅓ"), kOpen}, kYa{Initials(U"ㅇ"), Medials(U"ㅑㅕ"), kOpen};
    const bool applies = (koma.flagRear & f_e_hx) && (kPlain.Has(koma.jPrev) || kYa.Has(koma.jPrev));
    return !applies || PushStemWithFinal(koma, U'ㅎ', f_inf, f_vv_i | f_vj_i);
}

// 사니 = 살 + 니
bool rule_initial_ending_r(KomaInstance& koma)
{
    const bool applies = (koma.flagRear & f_e_lx) && koma.jPrev.final == kNoFinal;
    // Unlike the stems in ㅅ, ㄷ and ㅎ, a stem in ㄹ counts as regular here, so its flags are the _r
    // ones and the ending keeps f_def.
    return !applies || PushStemWithFinal(koma, U'ㄹ', f_def, f_vj_r | f_vv_r);
}

// 마지 = 말 + 지
bool rule_initial_ending_r_omit(KomaInstance& koma)
{
    constexpr LetterSet kStem{Initials(U"ㅁ"), Medials(U"ㅏㅓ"), kOpen};
    // Positions count bytes, two for a syllable, so the head is exactly 마지 or 머지. This does not
    // depend on f_e_lx.
    const bool applies = koma.nPos == 2 && koma.nRest == 2 && kStem.Has(koma.jPrev) && Is(koma.jCur, U'지');
    return !applies || PushStemWithFinal(koma, U'ㄹ', f_def, f_vj_r | f_vv_r);
}

// 어쩌면 = 어찌하 + 면
bool rule_initial_ending_ha_jjeo(KomaInstance& koma)
{
    // At 4 the front is just 어쩌. Endings in 아 and 어 are left out.
    const bool applies = koma.nPos == 4 && (koma.flagRear & f_e_l_v) && !BeginsLike(koma.jCur, U'아') &&
                         !BeginsLike(koma.jCur, U'어') && Is(koma.jPrev, U'쩌') && Is(koma.jPrev2, U'어');
    if (!applies)
        return true;
    koma.szWork = koma.szFront;
    // 어쩌 becomes 어찌, and 하 is added behind it.
    RewriteLast(koma.szWork, MedialCode(U'ㅣ'), 0);
    return PushStemWithHa(koma, f_vv_i, p_pv);
}

// 생각지 = 생각하 + 지
bool rule_initial_ending_ha_omit(KomaInstance& koma)
{
    // bShoEnding was set at position 0 of the same head, when the head as a whole was looked up,
    // so rule_itself_ending must have run before. Only a last syllable 지 or 다 counts.
    if (!koma.bShoEnding || koma.nRest != 2 || !(Is(koma.jCur, U'지') || Is(koma.jCur, U'다')))
        return true;
    koma.szWork = koma.szFront;
    return PushStemWithHa(koma, f_vj_i | f_vv_i, p_xsp | p_pmain);
}

// 학교다 = 학교 + 이 + 다, 게다 = 것 + 이 + 다; `last` is the last syllable of szFront.
bool RestoreLostCopula(KomaInstance& koma, const JamoTriple& last)
{
    if (!(koma.flagRear & f_e_l_ix))
        return true;
    // The order builds the chain from its end: the ending, the copula before it, then the noun
    // before that.
    if (!PushRear(koma, f_inf) || !RestoreCopula(koma, last))
        return false;
    constexpr LetterSet kNoun{Initials(U"ㄱㅌ"), Medials(U"ㅔ"), 0};
    if (koma.szFront.size() != 2 || !kNoun.Has(last))
        return true;
    koma.szWork = koma.szFront;
    // A front of one syllable gets a second reading before the same copula: 게 becomes 것, 테 becomes
    // 터.
    RewriteLast(koma.szWork, MedialCode(U'ㅓ'), last.initial == InitialCode(U'ㄱ') ? FinalCode(U'ㅅ') : kNoFinal);
    return PushHeadBefore(koma, koma.szWork, HeadKind::Copula, p_nb, f_n_ir);
}

bool rule_initial_ending_io(KomaInstance& koma)
{
    // The copula is dropped only behind a vowel, so 학교다 is tried and 책다 is not.
    return koma.jPrev.final != kNoFinal || RestoreLostCopula(koma, koma.jPrev);
}

bool rule_final_ending_io(KomaInstance& koma)
{
    // The front now ends in the syllable that was split, so jCur is passed and not jPrev: 학굔 is
    // cut into 학교 and ㄴ.
    return RestoreLostCopula(koma, koma.jCur);
}

// 파란 = 파랗 + ㄴ
bool rule_final_ending_h(KomaInstance& koma)
{
    // The finals are left free, since jCur still has the consonant that went to the rear. Asking
    // for an open syllable would turn away the 란 of 파란.
    constexpr LetterSet kPlain{Initials(U"ㄱㄴㄷㄸㄹㅁ"), Medials(U"ㅏㅓ"), 0}, kYa{Initials(U"ㅇ"), Medials(U"ㅑㅕ"), 0};
    const bool applies = (koma.flagRear & f_e_hx) && (kPlain.Has(koma.jCur) || kYa.Has(koma.jCur));
    return !applies || PushStemWithFinal(koma, U'ㅎ', f_inf, f_vv_i | f_vj_i);
}

// 산 = 살 + ㄴ
bool rule_final_ending_r(KomaInstance& koma)
{
    // ㄹ stays before ㅁ, as in 삶, so a syllable with ㅁ hides no lost ㄹ.
    constexpr LetterSet kM{0, 0, Finals(U"ㅁㄻ")};
    const bool applies = (koma.flagRear & f_e_lx) && !kM.Has(koma.jCur);
    return !applies || PushStemWithFinal(koma, U'ㄹ', f_def, f_vj_r | f_vv_r);
}

// 스런 = 스럽 + ㄴ
bool rule_final_ending_b(KomaInstance& koma)
{
    // The front ends in 스러 here, and ㅂ makes it 스럽.
    const bool applies = koma.nRest == 2 && Is(koma.jCur, U'런') && Is(koma.jPrev, U'스');
    return !applies || PushStemWithFinal(koma, U'ㅂ', f_inf, f_vj_i | f_vv_i);
}

// 어쩐 = 어찌하 + ㄴ
bool rule_final_ending_ha_jjeo(KomaInstance& koma)
{
    // 쩌 is the current syllable and not the previous one, so the position is 2 where
    // rule_initial_ending_ha_jjeo has 4.
    const bool applies = (koma.flagRear & f_e_l_v) && koma.nPos == 2 && BeginsLike(koma.jCur, U'쩌') && Is(koma.jPrev, U'어');
    if (!applies)
        return true;
    koma.szWork = koma.szFront;
    RewriteLast(koma.szWork, MedialCode(U'ㅣ'), 0);
    return PushStemWithHa(koma, f_vv_i, p_pv);
}

// The stem as it stands before the ending just pushed, if the ending may follow one.
bool PushPlainStem(KomaInstance& koma, PosSet classes, Features flags)
{
    // A p_ep may also stand before the ending, unless the ending is one itself. posMorph still
    // holds the classes of the ending just pushed.
    if ((koma.flagRear & f_e_l_p) && !(koma.posMorph & p_ep))
        classes |= p_ep;
    return classes == 0 || PushHeadBefore(koma, koma.szFront, HeadKind::Ending, classes, flags);
}

}

bool RestoreCopula(KomaInstance& koma, const JamoTriple& last)
{
    // The copula must be in the list before the head that is to stand in front of it.
    if (!InsertCopula(koma) ||
        !PushHeadBefore(koma, koma.szFront, HeadKind::Copula, p_efinal | p_n | p_d | p_j, f_p_r_i | f_e_r_p))
        return false;
    if (!IsShortPronoun(last))
        return true;
    koma.szWork = koma.szFront;
    RewriteLast(koma.szWork, 0, FinalCode(U'ㅅ'));
    // 이거다 also gets the front 이것. f_n_ir keeps unknown_estimation from taking a rebuilt front for
    // an unknown noun.
    return PushHeadBefore(koma, koma.szWork, HeadKind::Copula, p_nb | p_np, f_n_ir);
}

bool rule_itself_ending(KomaInstance& koma)
{
    if (!MayPrecedeEnding(koma.nHeadKind) || koma.nHeadKind == HeadKind::UnitNoun || !(koma.posHead & p_e))
        return true;
    // Noted before the tests below, because rule_initial_ending_ha_omit needs it even if the whole
    // head is no ending here.
    if (koma.posRear & p_sho)
        koma.bShoEnding = true;
    if (!ClassTest(koma, p_e) || LacksRequired(koma, f_e_r_p) || !(koma.flagRear & f_e_l_ix))
        return true;
    // Nothing is left before the copula, so the analysis is closed instead of pushing a head: a
    // bare 다 is 이 + 다.
    return PushRear(koma, f_def) && InsertCopula(koma) && Close(koma);
}

bool rule_initial_ending(KomaInstance& koma)
{
    if (!MayPrecedeEnding(koma.nHeadKind) || !(koma.posHead & p_e) || !ClassTest(koma, p_e) || LacksRequired(koma, f_e_r_p))
        return true;
    if (phonemic_constraint_ending(koma))
    {
        // This leaves the whole rule, so the changed stems below are not tried either.
        if (!vowel_harmony(koma))
            return true;
        if (!PushRear(koma, f_def))
            return false;

        // The first letters of the ending narrow the stem: 먹고 allows any of the three flags, 먹어
        // only f_v_r, 보아 f_v_r or f_v_nc.
        Features flags = kAnyStem;
        if (BeginsLike(koma.jCur, U'아') || BeginsLike(koma.jCur, U'어'))
            flags = f_v_r | (koma.jPrev.final == kNoFinal ? f_v_nc : 0);
        else if (BeginsLike(koma.jCur, U'으'))
            flags = f_v_r;

        // 있 and 없 take the endings of verbs, 아니 those of the copula.
        const bool isThere = Is(koma.jPrev, U'있') || Is(koma.jPrev, U'없');
        // At 4 the front is 아니 and nothing else.
        const bool isNot = koma.nPos == 4 && Is(koma.jPrev2, U'아') && Is(koma.jPrev, U'니');
        PosSet classes = 0;
        if (koma.flagRear & f_e_l_v)
            classes |= isThere ? p_pv | p_pa : p_pv;
        if ((koma.flagRear & f_e_l_j) && !isThere && !isNot)
            classes |= p_pa;
        if (koma.flagRear & f_e_l_i)
            classes |= (Is(koma.jPrev, U'이') ? p_jp : 0) | (isNot ? p_pa : 0);
        if (!PushPlainStem(koma, classes, flags))
            return false;
    }
    // Tried even where phonemic_constraint_ending said no, since it saw the changed letters, 나 and
    // not 낫. Several of these may push a stem for the same cut.
    return rule_initial_ending_s(koma) && rule_initial_ending_d(koma) && rule_initial_ending_h(koma) &&
           rule_initial_ending_r(koma) && rule_initial_ending_r_omit(koma) && rule_initial_ending_ha_jjeo(koma) &&
           rule_initial_ending_ha_omit(koma) && rule_initial_ending_io(koma);
}

bool rule_final_ending(KomaInstance& koma)
{
    if (!MayPrecedeEnding(koma.nHeadKind) || !(koma.posHead & p_e) || !ClassTest(koma, p_e) || LacksRequired(koma, f_e_r_p))
        return true;
    // No test of final or vowel harmony here: the rear begins with a bare consonant, not with a
    // syllable.
    if (!PushRear(koma, f_def))
        return false;

    const bool isNot = koma.nPos == 2 && Is(koma.jPrev, U'아') && BeginsLike(koma.jCur, U'니');
    PosSet classes = 0;
    if (koma.flagRear & f_e_l_v)
        classes |= p_pv;
    if ((koma.flagRear & f_e_l_j) && !isNot)
        classes |= p_pa;
    // 이 and 아니 are matched without their final, which belongs to the ending: 인 is 이 + ㄴ, 아닌 is 아니
    // + ㄴ.
    if (koma.flagRear & f_e_l_i)
        classes |= (BeginsLike(koma.jCur, U'이') ? p_jp : 0) | (isNot ? p_pa : 0);
    return PushPlainStem(koma, classes, kAnyStem) && rule_final_ending_h(koma) && rule_final_ending_r(koma) &&
           rule_final_ending_b(koma) && rule_final_ending_ha_jjeo(koma) && rule_final_ending_io(koma);
}

}
