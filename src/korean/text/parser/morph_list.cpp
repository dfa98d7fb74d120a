/*
 * Regroups, fuses and adds morphemes while keeping the eojeol numbers free of gaps. What joins
 * eojeols or erases a morpheme ends by numbering them anew. Callers go on using their iterators,
 * so the list must keep them valid through inserts and erasures.
 */
#include "korean/text/parser/morph_list.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace qlv::korean {

namespace {

// Closes gaps.
void NumberEojeols(ParseMorphList& morphs)
{
    int number = 0, last = 0;
    for (auto m = std::next(morphs.begin()); m != morphs.end(); ++m)
    {
        // The first word gets 0 whatever number it had, and `last` holds old numbers for the
        // comparison: 1 1 3 4 becomes 0 0 1 2.
        if (m == std::next(morphs.begin()))
            last = m->eojeol;
        number += m->eojeol != last;
        last = std::exchange(m->eojeol, number);
    }
}

MorphIt EndOfEojeol(ParseMorphList& morphs, MorphIt m)
{
    return std::find_if(m, morphs.end(), [eojeol = m->eojeol](const ParseMorph& other) { return other.eojeol != eojeol; });
}

}

void MergeEjels(ParseMorphList& morphs, MorphIt first, MorphIt stop)
{
    if (stop != first && std::any_of(first, stop, [](const ParseMorph& m) { return m.endsAtBreak; }))
        return;
    // A stop inside an eojeol takes the rest of that eojeol along; a stop at its start leaves it
    // out.
    const MorphIt end = stop == morphs.end() || stop->eojeol != std::prev(stop)->eojeol ? stop : EndOfEojeol(morphs, stop);
    for (MorphIt m = first; m != end; ++m)
        m->eojeol = first->eojeol;
    NumberEojeols(morphs);
}

void JoinNextEojeol(ParseMorphList& morphs, MorphIt m)
{
    const MorphIt next = EndOfEojeol(morphs, m);
    if (next == morphs.end())
        return;
    const MorphIt end = EndOfEojeol(morphs, next);
    for (MorphIt other = next; other != end; ++other)
        other->eojeol = m->eojeol;
    NumberEojeols(morphs);
}

void StartEojeol(ParseMorphList& morphs, MorphIt m)
{
    // It is the first of its eojeol already; counting up would leave a gap.
    if (m == morphs.begin() || std::prev(m)->eojeol != m->eojeol)
        return;
    for (; m != morphs.end(); ++m)
        ++m->eojeol;
}

void Absorb(ParseMorphList& morphs, MorphIt kept, MorphIt gone)
{
    for (const KomaInput* source : gone->sources)
        if (std::ranges::find(kept->sources, source) == kept->sources.end())
            kept->sources.push_back(source);
    // A break asked for behind `gone` must still hold behind `kept`.
    kept->endsAtBreak |= gone->endsAtBreak;
    morphs.erase(gone);
    NumberEojeols(morphs);
}

void ExtendXSV(ParseMorphList& morphs, MorphIt noun, std::string_view ending)
{
    // Both are inserted before this same place, so 하 comes first and the ending behind it.
    const MorphIt behind = std::next(noun);
    for (const auto& [form, pos] : {std::pair("하"_ks, pos::XSV), {ending, ending == "는"_ks ? pos::ETM : pos::ECS}})
        morphs.insert(behind, ParseMorph{.form = std::string(form), .pos = pos, .eojeol = noun->eojeol, .isInserted = true});
}

}
