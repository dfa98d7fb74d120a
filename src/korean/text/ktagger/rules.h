// The rules that engine() asks at each cut, and the steps they are made of. A rule answers
// false only when a list is full; one that doesn't apply answers true.
#pragma once

#include "korean/text/ktagger/engine.h"
#include "korean/text/ktagger/syllables.h"

namespace qlv::korean {

using Rule = bool(KomaInstance&);

// Is the whole head a morpheme of this kind?
Rule rule_itself_nominal, rule_itself_nprefix, rule_itself_modifier, rule_itself_verbal, rule_itself_particle,
    rule_itself_ending, rule_itself_i;

// Does one begin here?
Rule rule_initial_unitnoun, rule_initial_nsuffix, rule_initial_msuffix, rule_initial_auxverbal, rule_initial_verbal,
    rule_initial_vsuffix, rule_initial_particle, rule_initial_ending, rule_initial_i;

// Does one begin with the last consonant of this syllable?
Rule rule_final_particle, rule_final_ending;

// Has a particle or an ending merged with what stands before it?
Rule rule_inf_particle, rule_inf_ending;

// Restorations that the engine doesn't ask for.
Rule rule_itself_inf_s_geo, rule_itself_inf_gi, rule_inf_particle_g, rule_inf_particle_gi, rule_inf_ending_n,
    rule_inf_ending_eo_s;

// --- Steps ---

// Keeps those classes of the rear that are asked for and that the head allows.
inline bool ClassTest(KomaInstance& koma, PosSet classes)
{
    koma.posMorph = koma.posRear & classes & koma.posHead;
    return koma.posMorph != 0;
}

// The head accepts only morphemes that have this feature.
inline bool LacksRequired(const KomaInstance& koma, Features feature)
{
    return (koma.flagHead & feature) && !(koma.flagRear & feature);
}

inline int LastMorph(const KomaInstance& koma) { return static_cast<int>(koma.morphs.size()) - 1; }

inline Features HeadFlags(const KomaInstance& koma) { return koma.flagHead & (f_def | f_inf); }

inline bool PushRear(KomaInstance& koma, Features flags)
{
    koma.flagMorph = flags;
    return PushMorph(koma, koma.szRear, koma.nHeadLink);
}

// The morpheme just pushed is the run's first.
inline bool Close(KomaInstance& koma) { return PushKnown(koma, LastMorph(koma)); }

// What stands before the morpheme just pushed.
inline bool PushHeadBefore(KomaInstance& koma, std::string_view text, HeadKind kind, PosSet classes, Features flags)
{
    koma.posNewHead = classes;
    koma.flagNewHead = flags;
    return PushHead(koma, text, kind, LastMorph(koma));
}

// Puts the copula, which was left out or merged, before the ending just pushed.
inline bool InsertCopula(KomaInstance& koma)
{
    koma.posMorph = p_jp;
    koma.flagMorph = f_inf;
    return PushMorph(koma, ConvertToTGSyllable(LettersOf(U'이')), LastMorph(koma));
}

// 뭐, 거 and 어, as in 이거: short for 뭣, 것 and 엇.
inline bool IsShortPronoun(const JamoTriple& j)
{
    constexpr LetterSet kShort{Initials(U"ㅇㄱ"), Medials(U"ㅓ"), 0};
    return BeginsLike(j, U'뭐') || kShort.Has(j);
}

// Changes letters of the text's last syllable; a 0 keeps one.
inline void RewriteLast(CShortText& text, std::uint8_t medial, std::uint8_t final)
{
    if (text.size() < 2)
        return;
    JamoTriple j = LettersAt(text, text.size() - 2);
    j.medial = medial ? medial : j.medial;
    j.final = final ? final : j.final;
    (void)CopySyllable(text, text.size() - 2, j);  // writes over a syllable
}

[[nodiscard]] inline bool AppendSyllable(CShortText& text, const JamoTriple& letters)
{
    return text.Append(ConvertToTGSyllable(letters));
}

// The copula before the ending just pushed has gone. Puts it back and leaves szFront, once
// as it stands and once as the pronoun that it may be short for; `last` is its last syllable.
bool RestoreCopula(KomaInstance& koma, const JamoTriple& last);

}
