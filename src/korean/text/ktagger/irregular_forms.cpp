// Forms in which a stem and its ending have merged into one syllable or changed each
// other's letters: 몰라 is 모르 + 아, 해 is 하 + 아, 내 is 나 + 의. Neither half is written as
// the dictionary has it, so each rule knows its form by the letters, rewrites the rear into
// the ending that it stands for, and the front into the stem.
#include "korean/text/ktagger/rules.h"

namespace qlv::korean {

namespace {

constexpr std::uint32_t kOpenOrPast = kOpen | Finals(U"ㅆ");
constexpr PosSet kPredicate = p_pa | p_pv;
constexpr Features kRegular = f_vj_r | f_vv_r, kIrregular = f_vj_i | f_vv_i, kReo = f_vj_l | f_vv_l;

// Which syllable becomes the stem's last one, and how. A 0 keeps its vowel.
struct StemChange
{
    enum Source { Keep, Previous, Current } source;  // leave the front; rewrite its end; add the current syllable
    std::uint8_t medial;
    std::uint8_t final;
    char32_t then;  // a whole syllable behind it, or 0
};

consteval StemChange Keep(char32_t then = 0) { return {StemChange::Keep, 0, 0, then}; }
consteval StemChange Previous(char32_t final, char32_t then = 0)
{
    return {StemChange::Previous, 0, final ? FinalCode(final) : kNoFinal, then};
}
consteval StemChange Current(char32_t medial, char32_t final = 0, char32_t then = 0)
{
    return {StemChange::Current, medial ? MedialCode(medial) : std::uint8_t{0}, final ? FinalCode(final) : kNoFinal, then};
}

struct Restoration
{
    const char* name;        // for people: stem, then ending
    std::size_t minPos;      // bytes before the current syllable
    LetterSet current, previous;
    bool (*also)(const KomaInstance&);  // a further condition, or null
    char32_t ending;         // the syllable that the form hides: 아 or 어, with the current final
    StemChange stem;
    PosSet classes;
    Features flags;
    Rule* special;           // does it all by itself, in place of the fields above
};

// In szRear the ending, whose first syllable has been written: does the dictionary have it,
// and may it stand here?
bool IsEnding(KomaInstance& koma, Features feature)
{
    return lookup(koma) && !LacksRequired(koma, f_e_r_p) && (!feature || (koma.flagRear & feature)) && ClassTest(koma, p_e);
}

bool BeginRear(KomaInstance& koma, const JamoTriple& syllable)
{
    split(koma);
    return CopySyllable(koma.szRear, 0, syllable);
}

JamoTriple WithFinal(JamoTriple letters, std::uint8_t final)
{
    letters.final = final;
    return letters;
}

bool ChangeStem(KomaInstance& koma, const StemChange& change)
{
    if (change.source == StemChange::Previous)
        RewriteLast(koma.szFront, change.medial, change.final);
    if (change.source == StemChange::Current)
    {
        const JamoTriple& j = koma.jCur;
        if (!AppendSyllable(koma.szFront, {j.initial, change.medial ? change.medial : j.medial, change.final}))
            return false;
    }
    return !change.then || AppendSyllable(koma.szFront, LettersOf(change.then));
}

bool PushFront(KomaInstance& koma, PosSet classes, Features flags)
{
    return PushHeadBefore(koma, koma.szFront, HeadKind::Ending, classes, flags);
}

bool Apply(KomaInstance& koma, const Restoration& r)
{
    if (koma.nPos < r.minPos || !r.current.Has(koma.jCur) || !r.previous.Has(koma.jPrev) || (r.also && !r.also(koma)))
        return true;
    if (r.special)
        return r.special(koma);
    if (!BeginRear(koma, WithFinal(LettersOf(r.ending), koma.jCur.final)) || !IsEnding(koma, f_e_ir))
        return true;
    return PushRear(koma, f_inf) && ChangeStem(koma, r.stem) && PushFront(koma, r.classes, r.flags);
}

// Behind the ending just pushed stood a copula that has merged: 학교여서 is 학교 + 이 + 어서.
bool RestoreMergedCopula(KomaInstance& koma)
{
    if (koma.jCur.initial != InitialCode(U'ㅇ') || (koma.nPos > 0 && koma.jPrev.final != kNoFinal))
        return true;
    if (koma.nPos == 0)
        return InsertCopula(koma) && Close(koma);
    (void)koma.szFront.Assign(std::string_view(koma.szHead).substr(0, koma.nPos));  // a part of a text that fits
    return RestoreCopula(koma, koma.jPrev);
}

// 도우면 = 돕 + 으면, 도운 = 돕 + ㄴ
bool BEu(KomaInstance& koma)
{
    const std::uint8_t final = koma.jCur.final;
    if (!BeginRear(koma, WithFinal(LettersOf(U'으'), final)) || !IsEnding(koma, 0) ||
        ((koma.flagRear & f_e_s) && !(koma.flagRear & f_e_c)))
        return true;
    if (final != kNoFinal && !CopySyllable(koma.szRear, 0, {kNoInitial, kNoMedial, final}))
        return false;
    RewriteLast(koma.szFront, 0, FinalCode(U'ㅂ'));
    return PushRear(koma, f_inf) && PushFront(koma, kPredicate, kIrregular);
}

// 생각토록 = 생각하 + 도록
bool HaKtch(KomaInstance& koma)
{
    JamoTriple plain = koma.jCur;
    plain.initial = plain.initial == InitialCode(U'ㅋ') ? InitialCode(U'ㄱ')
                  : plain.initial == InitialCode(U'ㅌ') ? InitialCode(U'ㄷ') : InitialCode(U'ㅈ');
    if (!BeginRear(koma, plain) || !IsEnding(koma, f_e_hc))
        return true;
    return PushRear(koma, f_inf) && ChangeStem(koma, Keep(U'하')) && PushFront(koma, kPredicate, kIrregular);
}

// 먹고파 = 먹고싶 + 아, 먹고프니 = 먹고싶 + 니
bool Gopeu(KomaInstance& koma)
{
    const bool isBare = Is(koma.jCur, U'프');
    if (isBare && koma.nRest < 4)
        return true;
    split(koma);
    if (isBare)
        (void)koma.szRear.Assign(std::string_view(koma.szHead).substr(koma.nPos + 2));  // a part of a text that fits
    else if (!CopySyllable(koma.szRear, 0, {InitialCode(U'ㅇ'), koma.jCur.medial, koma.jCur.final}))
        return false;
    if (!lookup(koma) || !ClassTest(koma, p_e))
        return true;
    return PushRear(koma, f_def) && ChangeStem(koma, Keep(U'싶')) && PushFront(koma, kPredicate, kRegular);
}

// 셌다 = 세 + 었다, 가세요 = 가시 + 어요
bool EoEoi(KomaInstance& koma)
{
    if (!BeginRear(koma, WithFinal(LettersOf(U'어'), koma.jCur.final)) || !IsEnding(koma, f_e_ir))
        return true;
    if (!PushRear(koma, f_inf) || !ChangeStem(koma, Current(0)) || !PushFront(koma, kPredicate, kRegular))
        return false;
    if (koma.nRest != 4 || !Is(koma.jCur, U'세') || !Is(koma.jNext, U'요'))
        return true;
    RewriteLast(koma.szFront, MedialCode(U'ㅣ'), 0);
    return PushFront(koma, kPredicate | p_ep, kRegular);
}

// 버려 = 버리 + 어, 학교여서 = 학교 + 이 + 어서
bool EoI(KomaInstance& koma)
{
    if ((koma.nPos == 0 && koma.nRest == 2 && Is(koma.jCur, U'여')) ||
        !BeginRear(koma, WithFinal(LettersOf(U'어'), koma.jCur.final)) || !IsEnding(koma, f_e_ir))
        return true;
    const bool isBeforeEnding = koma.nHeadKind == HeadKind::Ending;
    if (!PushRear(koma, f_inf) || !ChangeStem(koma, Current(U'ㅣ')) ||
        !PushFront(koma, isBeforeEnding ? kPredicate : kPredicate | p_ep, kRegular))
        return false;
    if (!(koma.flagRear & f_e_l_i))
        return true;
    if (koma.nPos > 0 || !Is(koma.jCur, U'겨'))
        return RestoreMergedCopula(koma);
    // 겨 = 것 + 이 + 어
    return InsertCopula(koma) && koma.szFront.Assign(ConvertToTGSyllable(LettersOf(U'것'))) &&
           PushHeadBefore(koma, koma.szFront, HeadKind::Copula, p_nb | p_np, f_n_ir);
}

// 아녜요 = 아니 + 에요, 학교예요 = 학교 + 이 + 에요
bool IEoi(KomaInstance& koma)
{
    if (!BeginRear(koma, LettersOf(U'에')) || !IsEnding(koma, 0))
        return true;
    if (!PushRear(koma, f_inf))
        return false;
    if (Is(koma.jPrev, U'아') && Is(koma.jCur, U'녜') &&
        (!ChangeStem(koma, Keep(U'니')) || !PushFront(koma, p_pa, f_vj_r)))
        return false;
    return RestoreMergedCopula(koma);
}

// 아냐 = 아니 + 야
bool IYa(KomaInstance& koma)
{
    if (!BeginRear(koma, LettersOf(U'야')) || !IsEnding(koma, 0))
        return true;
    return PushRear(koma, f_inf) && ChangeStem(koma, Current(U'ㅣ')) && PushFront(koma, p_pa, f_vj_r);
}

// 아뇨 = 아니 + 오, 학교요 = 학교 + 이 + 오
bool IYo(KomaInstance& koma)
{
    if (!BeginRear(koma, LettersOf(U'오')) || !IsEnding(koma, 0))
        return true;
    return PushRear(koma, f_inf) && ChangeStem(koma, Current(U'ㅣ')) && PushFront(koma, p_pa, f_vj_r) &&
           RestoreMergedCopula(koma);
}

constexpr LetterSet kAny{}, kOpenPrevious{0, 0, kOpen};

// In the order in which they are tried.
constexpr Restoration kRestorations[] = {
    // Stems in ㅂ
    {"b_eu", 2, {Initials(U"ㅇ"), Medials(U"ㅜ"), kOpen | Finals(U"ㄴㄹㅁㅂㅇ")}, kOpenPrevious, nullptr,
     0, Keep(), 0, 0, BEu},
    {"b_a", 2, {Initials(U"ㅇ"), Medials(U"ㅘ"), kOpenOrPast}, {Initials(U"ㄱㄷㄹ"), Medials(U"ㅏㅗ"), kOpen}, nullptr,
     U'아', Previous(U'ㅂ'), kPredicate, kIrregular, nullptr},  // 도와 = 돕 + 아
    {"b_eo", 2, {Initials(U"ㅇ"), Medials(U"ㅝ"), kOpenOrPast}, kOpenPrevious,
     [](const KomaInstance& k) { return !BeginsLike(k.jPrev, U'고') && !BeginsLike(k.jPrev, U'도'); },
     U'어', Previous(U'ㅂ'), kPredicate, kIrregular, nullptr},  // 추워 = 춥 + 어

    // Stems in ㅎ
    {"h_ai_a", 2, {Initials(U"ㄱㄷㄸㄹㅁ"), Medials(U"ㅐ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(U'ㅏ', U'ㅎ'), p_pa, f_vj_i, nullptr},      // 파래 = 파랗 + 아
    {"h_ai_eo", 2, {Initials(U"ㄱㄷㄸㄹㅁ"), Medials(U"ㅐ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅓ', U'ㅎ'), p_pa, f_vj_i, nullptr},      // 그래 = 그렇 + 어
    {"h_yai_a", 2, {Initials(U"ㅇ"), Medials(U"ㅒ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(U'ㅑ', U'ㅎ'), p_pa, f_vj_i, nullptr},      // 하얘 = 하얗 + 아
    {"h_yai_eo", 2, {Initials(U"ㅇ"), Medials(U"ㅒ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅕ', U'ㅎ'), p_pa, f_vj_i, nullptr},      // 뿌얘 = 뿌옇 + 어

    // Stems in 르
    {"reu_a", 2, {Initials(U"ㄹ"), Medials(U"ㅏ"), kOpenOrPast}, {0, Medials(U"ㅗㅏ"), Finals(U"ㄹ")}, nullptr,
     U'아', Previous(0, U'르'), kPredicate, kIrregular, nullptr},  // 몰라 = 모르 + 아
    {"reu_eo", 2, {Initials(U"ㄹ"), Medials(U"ㅓ"), kOpenOrPast}, {0, 0, Finals(U"ㄹ")}, nullptr,
     U'어', Previous(0, U'르'), kPredicate, kIrregular, nullptr},  // 불러 = 부르 + 어

    {"u", 0, {Initials(U"ㅍ"), Medials(U"ㅓ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅜ'), kPredicate, kIrregular, nullptr},      // 퍼서 = 푸 + 어서
    {"neora", 2, {Initials(U"ㄴ"), Medials(U"ㅓ"), kOpen}, {Initials(U"ㅇ"), Medials(U"ㅗ"), kOpen},
     [](const KomaInstance& k) { return k.nRest == 4 && Is(k.jNext, U'라'); },
     U'아', Keep(), kPredicate, kRegular, nullptr},                // 오너라 = 오 + 아라

    // 하
    {"ha_ai", 0, {Initials(U"ㅎ"), Medials(U"ㅐ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(U'ㅏ'), kPredicate, kIrregular, nullptr},      // 했다 = 하 + 았다
    {"ha_yeo", 2, {Initials(U"ㅇ"), Medials(U"ㅕ"), kOpenOrPast}, {Initials(U"ㅎ"), Medials(U"ㅏ"), kOpen}, nullptr,
     U'아', Keep(), kPredicate, kIrregular, nullptr},              // 하여 = 하 + 아
    {"ha_jjai", 2, {Initials(U"ㅉ"), Medials(U"ㅐ"), kOpenOrPast}, {Initials(U"ㅇ"), Medials(U"ㅓ"), kOpen},
     [](const KomaInstance& k) { return k.nPos == 2; },
     U'아', Current(U'ㅣ', 0, U'하'), kPredicate, kIrregular, nullptr},  // 어째 = 어찌하 + 아
    {"ha_ktch", 4, {Initials(U"ㅊㅋㅌ"), 0, kOpen}, kAny, nullptr,
     0, Keep(), 0, 0, HaKtch},
    {"gopeu", 4, {Initials(U"ㅍ"), Medials(U"ㅡㅏ"), 0}, {Initials(U"ㄱ"), Medials(U"ㅗ"), kOpen}, nullptr,
     0, Keep(), 0, 0, Gopeu},

    {"reo", 4, {Initials(U"ㄹ"), Medials(U"ㅓ"), kOpenOrPast}, {Initials(U"ㄹ"), Medials(U"ㅡ"), kOpen}, nullptr,
     U'어', Keep(), kPredicate, kReo, nullptr},                    // 이르러 = 이르 + 어
    {"rai", 2, {Initials(U"ㄹ"), Medials(U"ㅐ"), kOpenOrPast}, kOpenPrevious,
     [](const KomaInstance& k) { return k.nPos == 2; },
     U'어', Current(U'ㅓ'), p_pv, f_vv_r, nullptr},                // 그래 = 그러 + 어

    // A vowel has merged with 아
    {"a_eu", 2, {Initials(U"ㄱㄴㄹㅃㅇㅍ"), Medials(U"ㅏ"), kOpenOrPast}, {0, Medials(U"ㅏㅗ"), 0}, nullptr,
     U'아', Current(U'ㅡ'), kPredicate, kRegular, nullptr},        // 아파 = 아프 + 아
    {"a_a", 0, {InitialsBut(U"ㄷㅂㅃㅇㅋㅎ"), Medials(U"ㅏ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(0), kPredicate, kRegular, nullptr},            // 잤다 = 자 + 았다
    {"a_r", 0, {Initials(U"ㅁ"), Medials(U"ㅏ"), kOpen}, kAny,
     [](const KomaInstance& k) { return k.nRest <= 2 || (k.nRest == 4 && (Is(k.jNext, U'라') || Is(k.jNext, U'요'))); },
     U'아', Current(0, U'ㄹ'), p_px, kRegular, nullptr},           // 마라 = 말 + 아라, 마요 = 말 + 아요
    {"a_o", 0, {Initials(U"ㄱㄲㅂㅆㅇㅈㅉㅎ"), Medials(U"ㅘ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(U'ㅗ'), kPredicate, kRegular, nullptr},        // 봐 = 보 + 아
    {"a_oh", 0, {Initials(U"ㄴ"), Medials(U"ㅘ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(U'ㅗ', U'ㅎ'), kPredicate, kRegular, nullptr}, // 놔 = 놓 + 아
    {"a_ah", 0, {Initials(U"ㄴㄸ"), Medials(U"ㅏ"), kOpenOrPast}, kAny, nullptr,
     U'아', Current(0, U'ㅎ'), kPredicate, kRegular, nullptr},     // 땄다 = 땋 + 았다

    // A vowel has merged with 어
    {"eo_eu", 0, {Initials(U"ㄱㄲㄴㄸㄹㅃㅆㅋㅌㅍ"), Medials(U"ㅓ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅡ'), kPredicate, kRegular, nullptr},        // 써 = 쓰 + 어
    {"eo_eo", 0, {Initials(U"ㄴㅅㅆ"), Medials(U"ㅓ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(0), kPredicate, kRegular, nullptr},            // 섰다 = 서 + 었다
    {"eo_u", 0, {InitialsBut(U"ㄸㅁㅂㅃㅍㅎ"), Medials(U"ㅝ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅜ'), kPredicate, kRegular, nullptr},        // 줘 = 주 + 어
    {"eo_ai", 0, {InitialsBut(U"ㅎ"), Medials(U"ㅐ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(0), kPredicate, kRegular, nullptr},            // 냈다 = 내 + 었다
    {"eo_oai", 0, {InitialsBut(U"ㅁㅃㅊㅋㅌㅍㅎ"), Medials(U"ㅙ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(U'ㅚ'), kPredicate, kRegular, nullptr},        // 돼 = 되 + 어
    {"eo_eoi", 0, {Initials(U"ㄱㄴㄷㄸㄹㅁㅂㅅ"), Medials(U"ㅔ"), kOpenOrPast}, kAny, nullptr,
     0, Keep(), 0, 0, EoEoi},
    {"eo_yeo", 0, {Initials(U"ㅋㅍ"), Medials(U"ㅕ"), kOpenOrPast}, kAny, nullptr,
     U'어', Current(0), kPredicate, kRegular, nullptr},            // 켜 = 켜 + 어
    {"eo_i", 0, {InitialsBut(U"ㅆ"), Medials(U"ㅕ"), kOpenOrPast}, kAny, nullptr,
     0, Keep(), 0, 0, EoI},

    // 이 and 아니 have merged with their own endings
    {"i_eoi", 0, {Initials(U"ㄴㅇ"), Medials(U"ㅖ"), kOpen}, kAny,
     [](const KomaInstance& k) { return k.nRest == 4 && Is(k.jNext, U'요'); },
     0, Keep(), 0, 0, IEoi},
    {"i_ya", 2, {Initials(U"ㄴ"), Medials(U"ㅑ"), kOpen}, {Initials(U"ㅇ"), Medials(U"ㅏ"), kOpen},
     [](const KomaInstance& k) { return k.nPos == 2 && k.nRest == 2; },
     0, Keep(), 0, 0, IYa},
    {"i_yo", 0, {Initials(U"ㅇㄴ"), Medials(U"ㅛ"), kOpen}, kAny,
     [](const KomaInstance& k) { return k.nRest == 2; },
     0, Keep(), 0, 0, IYo},
};

// --- Pronouns and bound nouns with a particle ---

// In szFront the pronoun in full, before the particle just pushed.
bool PushPronoun(KomaInstance& koma, PosSet classes)
{
    return PushHeadBefore(koma, koma.szFront, HeadKind::Particle, classes, f_n_ir);
}

// 내, 네 and 제, in which 나, 너 and 저 hide.
bool HidesPerson(const JamoTriple& j)
{
    constexpr LetterSet kNe{Initials(U"ㅈㄴ"), Medials(U"ㅔ"), kOpen};
    return Is(j, U'내') || kNe.Has(j);
}

JamoTriple Person(JamoTriple j)
{
    j.medial = j.medial == MedialCode(U'ㅐ') ? MedialCode(U'ㅏ') : MedialCode(U'ㅓ');
    return j;
}

// 내 = 나 + 의
bool rule_inf_particle_ii_eui(KomaInstance& koma)
{
    if (koma.nPos != 0 || koma.nRest != 2 || !HidesPerson(koma.jCur))
        return true;
    koma.posMorph = p_jcm;
    return BeginRear(koma, LettersOf(U'의')) && PushRear(koma, f_inf) && AppendSyllable(koma.szFront, Person(koma.jCur)) &&
           PushPronoun(koma, p_np);
}

// 내게 = 나 + 에게
bool rule_inf_particle_ii_geoi(KomaInstance& koma)
{
    if (koma.nPos != 0 || koma.nRest < 4 || !HidesPerson(koma.jCur) || !BeginsLike(koma.jNext, U'게') ||
        !BeginRear(koma, LettersOf(U'에')) || !lookup(koma))
        return true;
    koma.posMorph = koma.posRear & p_j;
    return koma.posMorph == 0 ||
           (PushRear(koma, f_inf) && AppendSyllable(koma.szFront, Person(koma.jCur)) && PushPronoun(koma, p_np));
}

// 그게 = 그것 + 이
bool rule_inf_particle_s_i(KomaInstance& koma)
{
    constexpr LetterSet kShort{Initials(U"ㅇㄱ"), Medials(U"ㅔ"), kOpen};
    if (koma.nRest != 2 || !(Is(koma.jCur, U'뭬') || kShort.Has(koma.jCur)))
        return true;
    JamoTriple full = koma.jCur;
    full.medial = full.medial == MedialCode(U'ㅔ') ? MedialCode(U'ㅓ') : MedialCode(U'ㅝ');
    full.final = FinalCode(U'ㅅ');
    koma.posMorph = p_jcc | p_jcs;
    return BeginRear(koma, LettersOf(U'이')) && PushRear(koma, f_inf) && AppendSyllable(koma.szFront, full) &&
           PushPronoun(koma, p_nb | p_np);
}

// 이거 = 이것, without a particle
bool rule_inf_particle_s_WE(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Whole || koma.nRest != 2 || koma.jCur.final != kNoFinal || !IsShortPronoun(koma.jCur))
        return true;
    split(koma);
    const auto push = [&](std::string_view text, PosSet classes) {
        koma.posNewHead = classes;
        koma.flagNewHead = f_n_ir;
        return PushHead(koma, text, HeadKind::Whole, koma.nHeadLink);
    };
    const auto pushWord = [&](char32_t first, char32_t second, PosSet classes) {
        koma.szWork = {};
        return AppendSyllable(koma.szWork, LettersOf(first)) && AppendSyllable(koma.szWork, LettersOf(second)) &&
               push(koma.szWork, classes);
    };
    if (!AppendSyllable(koma.szFront, WithFinal(koma.jCur, FinalCode(U'ㅅ'))) || !push(koma.szFront, p_nb | p_np))
        return false;
    if (koma.nPos != 0 || !Is(koma.jCur, U'거'))
        return true;
    return pushWord(U'그', U'것', p_np) && pushWord(U'거', U'기', p_d | p_np);
}

}

bool rule_inf_ending(KomaInstance& koma)
{
    switch (koma.nHeadKind)
    {
    case HeadKind::AdverbSuffix:
    case HeadKind::NounSuffix:
    case HeadKind::VerbSuffix: return true;
    default: break;
    }
    if (!(koma.posHead & p_e))
        return true;
    for (const Restoration& restoration : kRestorations)
        if (!Apply(koma, restoration))
            return false;
    return true;
}

bool rule_inf_particle(KomaInstance& koma)
{
    if (koma.nHeadKind != HeadKind::Whole || (koma.flagHead & f_p_r_i) || !(koma.posHead & p_j))
        return true;
    return rule_inf_particle_ii_eui(koma) && rule_inf_particle_ii_geoi(koma) && rule_inf_particle_s_i(koma) &&
           rule_inf_particle_s_WE(koma);
}

// --- Not asked for by the engine ---

bool rule_itself_inf_s_geo(KomaInstance& koma)
{
    return rule_inf_particle_s_WE(koma);
}

// 제 = 저기 + 에
bool rule_itself_inf_gi(KomaInstance& koma)
{
    constexpr LetterSet kPlace{Initials(U"ㅈㄱ"), Medials(U"ㅔ"), 0};
    if (koma.nHeadKind != HeadKind::Whole || koma.nRest != 2 || !(BeginsLike(koma.jCur, U'예') || kPlace.Has(koma.jCur)) ||
        !BeginRear(koma, WithFinal(LettersOf(U'에'), koma.jCur.final)) || !lookup(koma))
        return true;
    koma.posMorph = koma.posRear & p_j;
    if (koma.posMorph == 0)
        return true;
    const std::uint8_t medial = koma.jCur.medial == MedialCode(U'ㅔ') ? MedialCode(U'ㅓ') : MedialCode(U'ㅕ');
    return PushRear(koma, f_inf) && AppendSyllable(koma.szFront, {koma.jCur.initial, medial, kNoFinal}) &&
           AppendSyllable(koma.szFront, LettersOf(U'기')) && PushPronoun(koma, p_np);
}

bool rule_inf_particle_gi(KomaInstance& koma)
{
    return koma.nPos != 0 || rule_itself_inf_gi(koma);
}

// 젠 = 적 + 엔
bool rule_inf_particle_g(KomaInstance& koma)
{
    if (koma.nPos != 0 || !BeginsLike(koma.jCur, U'제') ||
        !BeginRear(koma, WithFinal(LettersOf(U'에'), koma.jCur.final)) || !lookup(koma) || !(koma.flagRear & f_p_ir))
        return true;
    koma.posMorph = koma.posRear & p_j;
    return koma.posMorph == 0 ||
           (PushRear(koma, f_inf) && AppendSyllable(koma.szFront, LettersOf(U'적')) && PushPronoun(koma, p_nb));
}

// 온 = 오 + 아라
bool rule_inf_ending_n(KomaInstance& koma)
{
    if (koma.nRest != 2 || !Is(koma.jCur, U'온') || !BeginRear(koma, LettersOf(U'아')) ||
        !AppendSyllable(koma.szRear, LettersOf(U'라')) || !IsEnding(koma, f_e_ir))
        return true;
    return PushRear(koma, f_inf) && ChangeStem(koma, Current(0)) && PushFront(koma, kPredicate, kRegular);
}

// 거 = 긋 + 어
bool rule_inf_ending_eo_s(KomaInstance& koma)
{
    constexpr Restoration kRestoration{"eo_s", 0, {Initials(U"ㄱ"), Medials(U"ㅓ"), kOpenOrPast}, kAny, nullptr,
                                       U'어', Current(U'ㅡ', U'ㅅ'), p_pv, f_vv_i, nullptr};
    return Apply(koma, kRestoration);
}

}
