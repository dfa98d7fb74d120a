/*
 * Merges morphemes into the dictionary under their UTF-8 text, and works out the features of stems
 * before adding them the same way.
 */
#include "koreankit/morphemes.h"

#include "koreankit/hangul_text.h"

#include <algorithm>
#include <bit>

namespace qlv::koreankit {

using namespace korean;
using datakit::Morphology;

void AddMorpheme(Morphology& m, std::u32string_view text, PosSet pos, Features features, double weight)
{
    Morphology::Morpheme& morpheme = m.morphemes[Utf8(text)];
    morpheme.pos |= pos;
    morpheme.features |= features;
    // Clears the lowest bit each time: 0b1010 gives the tags 1 and 3. A tag added twice keeps its
    // larger weight.
    for (PosSet rest = pos; rest; rest &= rest - 1)
    {
        double& known = morpheme.probabilities[std::countr_zero(rest)];
        known = std::max(known, weight);
    }
}

void AddStem(Morphology& m, std::u32string_view stem, tag::Id id, std::u32string_view irregular, double weight)
{
    // Sets the forms of verbs and adjectives together; the tag then takes away what doesn't apply.
    Features forms = irregular.empty() ? f_vv_r | f_vj_r : irregular == U"러" ? f_vv_l | f_vj_l : f_vv_i | f_vj_i;
    if (!(Tags(id) & p_pv))
        forms &= f_vj_l | f_vj_i | f_vj_r;
    if (!(Tags(id) & p_pa))
        forms &= f_vv_l | f_vv_i | f_vv_r;
    // 가아 is always written 가.
    const char32_t last = stem.back();
    // 가 and 서 qualify; 보 has another vowel, 먹 a final. The stem mustn't be empty.
    if (irregular.empty() && FinalOf(last) == U' ' && (VowelOf(last) == U'ㅏ' || VowelOf(last) == U'ㅓ' || VowelOf(last) == U'ㅕ'))
        forms |= f_v_nc;
    AddMorpheme(m, stem, Tags(id), forms, weight);
}

}
