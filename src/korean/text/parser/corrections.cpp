/*
 * Repairs the morpheme list around one position at a time: categories change in place, morphemes
 * are fused into a neighbour, and verbs that were left out are put in. A function that erases its
 * own morpheme answers the one that took it in, so the caller's walk can go on from there. Text
 * has to be appended by hand before Absorb, which erases without copying it. The empty morpheme at
 * the front gives std::prev something to stand on.
 */
#include "korean/text/parser/corrections.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/auxiliaries.h"
#include "korean/text/parser/categories.h"

#include <iterator>
#include <string>
#include <string_view>

namespace qlv::korean {

namespace {

constexpr bool IsJosaOBClass(int pos) { return IsOneOf(pos, pos::JCC, pos::JCD, pos::JCO, pos::JCQ, pos::JCS, pos::JX); }

// Whether a verb may be missing behind what stands before the noun.
bool BindsAVerb(const ParseMorph& m, std::string_view clauseEndings)
{
    return (m.pos == pos::ECS && OccursIn(m.form, clauseEndings)) || (m.pos == pos::NCD && m.form != "옛날"_ks) ||
           IsOneOf(m.pos, pos::MDG, pos::XSA);
}

// The ending of the verb that is missing behind a noun before a comma: 이와 관련, ...
std::string_view FindMissingEnding(MorphIt noun, MorphIt comma)
{
    const ParseMorph& before = *std::prev(noun);
    // Fixed pairs need no look behind the comma: 이와 관련, gets 하 and 어 behind 관련.
    if ((IsListed(before.form, "와,과"_ks) && noun->form == "관련"_ks) || (before.pos == pos::JCO && noun->form == "비롯"_ks) ||
        (before.form == "에"_ks && noun->form == "불과"_ks))
        return "어"_ks;
    if (before.form == "에도"_ks && noun->form == "불구"_ks)
        return "고"_ks;
    if (noun->pos != pos::NCA)
        return {};

    // What asks for a verb stands right before the noun, or one further back when a word such as
    // 전격 comes between: in 계획을 전격 발표, the binding is 을.
    MorphIt binding = std::prev(noun);
    bool mayMiss = IsJosaOBClass(before.pos) || BindsAVerb(before, "다고,라고,ㄴ다고,게,으나,는데"_ks);
    if (!mayMiss && IsOneOf(before.pos, pos::NCA, pos::NCS) && OccursIn(before.form, "정밀,강력,돌연,상향,하향,전격,완전,자체"_ks))
    {
        --binding;
        mayMiss = IsJosaOBClass(binding->pos) || BindsAVerb(*binding, "다고,라고,ㄴ다고"_ks);
    }
    else if (!mayMiss)
        return before.form == "다고"_ks && OccursIn(noun->form, "발표,분석,생각,전제,주장,지적,판단"_ks) ? "어"_ks : std::string_view();
    if (!mayMiss)
        return {};
    const ParseMorph& next = *std::next(comma);
    const ParseMorph& behind = *std::next(comma, 2);
    // A second action noun behind the comma may bring the verb for both, as in 계획을 발표, 시행하, so
    // nothing is put in. With 되 instead of 하 that fails, since an object can't belong to the
    // passive; then 발표 gets its own 하 and 어.
    const bool isListed = next.pos == pos::NCA && IsOneOf(behind.pos, pos::SP, pos::XSV, pos::JCJ, pos::MDJW);
    const bool isPassive = behind.pos == pos::XSV && behind.form == "되"_ks && binding->pos == pos::JCO;
    return !isListed || isPassive ? "어"_ks : std::string_view();
}

}

void AddVerb(ParseMorphList& morphs, MorphIt comma)
{
    // Two morphemes before the comma and two behind it must exist, as FindMissingEnding reads that
    // far without a check. A comma inside an eojeol is left alone.
    if (comma->form != "," || std::distance(morphs.begin(), comma) < 2 || std::distance(comma, morphs.end()) < 3 ||
        std::next(comma)->eojeol == comma->eojeol)
        return;
    const MorphIt noun = std::prev(comma);
    if (const std::string_view ending = FindMissingEnding(noun, comma); !ending.empty())
        ExtendXSV(morphs, noun, ending);
}

MorphIt CorrectTagErr(ParseMorphList& morphs, MorphIt m)
{
    const MorphIt next = std::next(m), before = std::prev(m);
    if (next == morphs.end())
        return m;
    switch (m->pos)
    {
    case pos::MMA:
        // 온 means the whole of something before the listed nouns, as in 온 국민; elsewhere it is
        // taken for 오 with the ending ㄴ. The answer is the new ending, so the walk doesn't stop at
        // it.
        if (m->form == "온"_ks && !OccursIn(next->form, "가족,국민,나라,동네,마을,세계,세상,집안"_ks))
        {
            m->form = "오"_ks;
            m->pos = pos::PVG;
            return morphs.insert(next, ParseMorph{.form = std::string("ㄴ"_ks), .pos = pos::ETM, .eojeol = m->eojeol});
        }
        if (m->form == "전"_ks && OccursIn(before->form, "얼마"_ks))
            m->pos = pos::NCN;
        break;
    case pos::NCA:
        if (m->form == "고사"_ks && (before->form == "는"_ks || before->form == "은"_ks) && next->form == "하"_ks &&
            std::next(next) != morphs.end() && std::next(next)->form == "고"_ks && std::next(next)->pos == pos::ECS)
        {
            m->form += next->form;
            m->pos = pos::PB;
            Absorb(morphs, m, next);
        }
        else if (next->form == "시"_ks)
            next->pos = pos::XSN;
        break;
    case pos::XSA:
        if (m->form == "게"_ks && next->form == "되"_ks && IsListed(before->form, "있,없"_ks))
        {
            m->pos = pos::ECX;
            next->pos = pos::PX;
            MergeAux1(morphs, m);
        }
        break;
    case pos::XSM:
        if (next->form == "게"_ks && next->pos == pos::ECS)
            next->pos = pos::XSA;
        break;
    case pos::XSN:
        // 시 behind an action noun takes two visits: the NCA case makes it a suffix, and this one
        // then makes it a noun with its own eojeol. Answering `before` lets the walk meet it once
        // more, now as NBN.
        if ((m->form == "시"_ks && before->pos == pos::NCA) || (m->form == "중"_ks && IsOneOf(next->pos, pos::JP, pos::SR)))
        {
            m->pos = pos::NBN;
            StartEojeol(morphs, m);
            return before;
        }
        break;
    default:
        break;
    }
    return m;
}

MorphIt ProcNegMDG(ParseMorphList& morphs, MorphIt adverb)
{
    const MorphIt next = std::next(adverb);
    if (adverb->endsAtBreak || next == morphs.end())
        return adverb;
    if (OccursIn(adverb->form, "안,못,아니"_ks) && IsOneOf(next->pos, pos::PVD, pos::PVG, pos::PAA, pos::PAD))
    {
        adverb->isNegated = true;
        if (next->eojeol != adverb->eojeol)
            JoinNextEojeol(morphs, adverb);
    }
    else if (const MorphIt before = std::prev(adverb);
             adverb->form == "커녕"_ks && adverb->eojeol != 0 && IsListed(before->form, "은,는,ㄴ"_ks))
    {
        before->form += adverb->form;
        Absorb(morphs, before, adverb);
        return before;
    }
    return adverb;
}

void MergeJCT(ParseMorphList& morphs, MorphIt particle)
{
    if (particle->endsAtBreak || std::next(particle) == morphs.end())
        return;
    // Particles of the class JX are skipped to reach the word that decides: for 과는 달리, x ends on
    // 달리.
    MorphIt x = std::next(particle);
    while (x->pos == pos::JX && std::next(x) != morphs.end())
        ++x;
    const std::string_view behind = std::next(x) == morphs.end() ? std::string_view() : std::next(x)->form;
    if (x->pos == pos::MDG && IsListed(x->form, "함께,같이,달리,더불어"_ks))
    {
        // 예상과는 달리
        for (const MorphIt end = std::next(x); std::next(particle) != end;)
        {
            const MorphIt next = std::next(particle);
            particle->form += next->form;
            // Joining first brings along whatever else stands in the next eojeol, such as a comma,
            // which would otherwise be left behind as an eojeol of its own. 과, 는 and 달리 end up as
            // 과는달리.
            if (next->eojeol != particle->eojeol)
                JoinNextEojeol(morphs, particle);
            Absorb(morphs, particle, next);
        }
        particle->pos = pos::JCT;
    }
    else if ((IsListed(x->form, "마찬가지,별도,반대"_ks) && behind == "로"_ks) || (x->form == "동시"_ks && behind == "에"_ks) ||
             IsListed(x->form, "같,다르,관련"_ks))
        particle->pos = pos::JCT;
}

MorphIt ConvertPBJPB(ParseMorphList& morphs, MorphIt verb)
{
    const MorphIt particle = std::prev(verb), ending = std::next(verb);
    if (particle->endsAtBreak || !IsListed(particle->form, "에,와,과,로,으로"_ks) || verb->form == "말미암"_ks || ending == morphs.end() ||
        ending->pos != pos::ECS || std::next(ending) == morphs.end() || std::next(ending)->pos == pos::JP)
        return verb;
    // 에, 대하 and 어 become the one particle 에대하어. The text is taken while verb and ending still
    // exist.
    particle->form += verb->form + ending->form;
    particle->pos = pos::JPB;
    if (verb->eojeol != particle->eojeol)
        JoinNextEojeol(morphs, particle);
    Absorb(morphs, particle, verb);
    Absorb(morphs, particle, ending);
    return particle;
}

void ChangeSRSymbol(ParseMorphList& morphs, MorphIt closing)
{
    const MorphIt next = std::next(closing);
    // Behind a quoted sentence 는 is no topic particle but an ending that leads to a noun: “간다”는 말.
    if (next != morphs.end() && std::prev(closing)->pos == pos::EF && next->pos == pos::JX && (next->form == "은"_ks || next->form == "는"_ks))
        next->pos = pos::ETM;
}

}
