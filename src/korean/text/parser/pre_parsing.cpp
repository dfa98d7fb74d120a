/*
 * Walks once through the morphemes from left to right, and the category of each one picks the step
 * that may join, change or insert something around it. The steps work on one shared list and say
 * where they stopped, so that the walk doesn't go over their results again.
 */
#include "korean/text/parser/pre_parsing.h"

#include "korean/text/parser/auxiliaries.h"
#include "korean/text/parser/categories.h"
#include "korean/text/parser/corrections.h"
#include "korean/text/parser/time_phrases.h"

#include <iterator>

namespace qlv::korean {

namespace {

// An empty morpheme, then those of the sentence.
ParseMorphList ReadSent(const TaggedList& tagged)
{
    // Gives the first real morpheme a neighbour on its left too; DoPreParsing starts behind it and
    // removes it at the end.
    ParseMorphList morphs(1);
    int eojeol = -1;
    const TaggedMorph* last = nullptr;
    for (const TaggedMorph& morph : tagged)
    {
        // Counts anew, without gaps: eojeols 3, 3, 7 become 0, 0, 1.
        eojeol += !last || morph.eojeol != last->eojeol;
        morphs.push_back({.form = morph.text, .pos = GetPosID(morph.tag), .eojeol = eojeol, .sources = {morph.input}, .endsAtBreak = morph.endsAtBreak});
        last = &morph;
    }
    return morphs;
}

// Answers behind what the walk goes on.
MorphIt Rewrite(ParseMorphList& morphs, MorphIt m)
{
    switch (m->pos)
    {
    case pos::ECX:
        MergeAux1(morphs, m);
        return m;
    case pos::SP:
        AddVerb(morphs, m);
        return m;
    case pos::JCJ: case pos::JCT:
        MergeJCT(morphs, m);
        return m;
    case pos::MDG:
        return ProcNegMDG(morphs, m);
    case pos::MMA: case pos::NCA: case pos::XSA: case pos::XSM: case pos::XSN:
        return CorrectTagErr(morphs, m);
    case pos::NBN:
        MergeAux2(morphs, m);
        return m;
    case pos::NCD:
        return MergeTimePhrase(morphs, m);
    case pos::NN:
    {
        // The number has to be whole before its unit and then the time phrase are joined to it.
        const MorphIt number = MergeNNPhrase(morphs, m);
        MergeNBUXSN(morphs, number);
        return MergeTimePhrase(morphs, number);
    }
    case pos::PB:
        return ConvertPBJPB(morphs, m);
    case pos::SR:
        ChangeSRSymbol(morphs, m);
        return m;
    default:
        return m;
    }
}

}

ParseMorphList DoPreParsing(const TaggedList& tagged)
{
    ParseMorphList morphs = ReadSent(tagged);
    for (MorphIt m = std::next(morphs.begin()); m != morphs.end();)
    {
        m = Rewrite(morphs, m);
        // A step may answer the end of the list, which must not be advanced.
        if (m != morphs.end())
            ++m;
    }
    morphs.pop_front();
    return morphs;
}

}
