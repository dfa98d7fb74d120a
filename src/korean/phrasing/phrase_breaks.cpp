#include "korean/phrasing/phrase_breaks.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"

#include <algorithm>

namespace qlv::korean {

namespace {

constexpr int kAccentual = 1, kIntonation = 2;

bool IsNominalPos(int pos)
{
    return (pos >= pos::NBN && pos <= pos::NCS) || (pos >= pos::NPD && pos <= pos::NQ) || pos == pos::ETN || pos == pos::F;
}

bool IsParticlePos(int pos)
{
    return (pos >= pos::JCD && pos <= pos::JCT) || pos == pos::JPB || pos == pos::JX;
}

// Nouns that join to compounds.
bool IsPlainNoun(int pos) { return (pos >= pos::NCA && pos <= pos::NCS) || pos == pos::NQ; }

bool StartsNewVoice(const EojeolNode& node)
{
    return std::ranges::any_of(node.controlTags, [](const CtrlTagNode& tag) {
        return tag.id == ctrl::Voice || tag.id == ctrl::Speed || tag.id == ctrl::Volume || tag.id == ctrl::Pitch;
    });
}

}

void ProsodicSymbol(Elist& elist)
{
    for (std::size_t i = 0; i < elist.size(); ++i)
    {
        EojeolNode& node = elist[i];
        const ElistMorph* const last = node.lastMorph();
        const bool isBound = node.parserStatus == -1 && !(i + 1 < elist.size() && StartsNewVoice(elist[i + 1]));
        node.breakLevel = isBound ? 0 : last && last->text == "," ? kIntonation : kAccentual;
    }
}

void EnglishPhrase(Elist& elist)
{
    for (EojeolNode& node : elist)
    {
        const ElistMorph* const last = node.lastMorph();
        if (&node == &elist.back())
            node.breakLevel = kIntonation;
        else if (!last || (node.mode == 'E' && last->text == "."))
            continue;
        else
            node.breakLevel = IsListed(last->text, ":,;,.,/,),],@,//") || last->text == "," ? kIntonation : kAccentual;
    }
}

void CheckNumUE(Elist& elist)
{
    constexpr std::size_t kMostPhones = 180;
    constexpr int kMostEojeols = 12;
    std::size_t phones = 0;
    int eojeols = 0;
    EojeolNode* lastBreak = nullptr;
    for (EojeolNode& node : elist)
    {
        for (const ElistMorph& morph : node.morphs)
            phones += morph.phones ? morph.phones->size() : 0;
        ++eojeols;
        if (node.breakLevel == kAccentual)
            lastBreak = &node;
        if (node.breakLevel != kIntonation && &node != &elist.back())
            continue;
        if (lastBreak && (phones > kMostPhones || eojeols > kMostEojeols))
            lastBreak->breakLevel = kIntonation;
        node.breakLevel = kIntonation;
        phones = 0;
        eojeols = 0;
        lastBreak = nullptr;
    }
}

bool IsComplexNoun(const ElistMorph& a, const ElistMorph& b, const ElistMorph* c)
{
    const std::size_t la = a.text.size() / 2, lb = b.text.size() / 2, lc = c ? c->text.size() / 2 : 0;
    if (a.pos == pos::NCD && b.pos == pos::NCD && a.text.size() > 2 && b.text.size() > 2)
        return true;
    if (a.pos == pos::SP && IsNominalPos(b.pos) && c && IsNominalPos(c->pos))
        return true;
    if (b.text.starts_with("휴게"_ks) || b.text.starts_with("휴계"_ks))
        return true;
    if (!c || IsParticlePos(c->pos))
    {
        if (!IsPlainNoun(a.pos))
            return false;
        if (IsPlainNoun(b.pos) && ((lb > 3 && la > 2) || (lb == 3 && la > 3) || (lb > 4 && la == 2) || (lb == 2 && la > 4) ||
                                   (lb > 2 && la == 2) || (lb > 1 && la == 3)))
            return true;
        if (!c)
            return false;
    }
    return (IsPlainNoun(c->pos) || c->pos == pos::XSN) && IsPlainNoun(a.pos) && IsPlainNoun(b.pos) && la > 1 && lb != 1 &&
           lc != 1 && lb + lc > 3 && !(OccursIn("대"_ks, a.text) && b.text == "학교"_ks);
}

}
