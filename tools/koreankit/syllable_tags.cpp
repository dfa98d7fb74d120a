/*
 * Aligns the syllables of a written eojeol with those of its morphemes, and gives each written
 * syllable a byte that tells whether a unit ends there and which part of speech it has.
 * Contractions make this hard, as one written syllable can stand for up to three of the
 * dictionary's. A table of costs finds the cheapest alignment, which is then followed backwards to
 * learn which morphemes each syllable touches. From these ranges come the units, whose first and
 * last morphemes decide the part of speech.
 */
#include "koreankit/syllable_tags.h"

#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/ktagger/tags.h"
#include "koreankit/hangul_text.h"

#include <algorithm>
#include <array>
#include <limits>

namespace qlv::koreankit {

using namespace korean;

namespace {

// Numbers of tags.txt.
enum Part : std::uint8_t
{
    Noun = 49, NounParticle = 18, NounOf = 19, NounAlso = 20, NounCopula = 21, NounCopulaAdnominal = 22, NounCopulaEnding = 23,
    Verb = 33, VerbAdnominal = 34, VerbEnding = 35, VerbConnective = 36, VerbPrefinal = 37,
    Copula = 38, CopulaAdnominal = 39, CopulaEnding = 40, CopulaConnective = 41, CopulaPrefinal = 42,
    Adverb = 50, Determiner = 17, Exclamation = 65,
    Particle = 81, Of = 82, And = 83, Also = 85,
    Ending = 97, Adnominal = 98, Nominal = 99, Prefinal = 101, Connective = 103,
};

Part PartOf(std::string_view name)
{
    // The first row that matches wins, so the order matters where sets overlap. An unknown name
    // gives an empty set and ends as Noun, like a tag that no row has.
    const std::optional<tag::Id> id = FindTag(name);
    const PosSet set = id ? PosSet{1} << *id : 0;
    const struct { PosSet tags; Part part; } kParts[] = {
        {p_pmain | p_px | p_pb | p_xsv | p_xsm, Verb}, {p_jp, Copula}, {p_d | p_xsa, Adverb}, {p_m, Determiner}, {p_ii, Exclamation},
        {p_jcm, Of}, {p_jcc | p_jcj | p_jct, And}, {p_jx, Also}, {p_j, Particle},
        {p_ef, Ending}, {p_etm, Adnominal}, {p_etn, Nominal}, {p_ep, Prefinal}, {p_ecs | p_ecx | p_etd, Connective}};
    for (const auto& row : kParts)
        if (set & row.tags)
            return row.part;
    return Noun;
}

Part Joined(Part first, Part last)
{
    // Morphemes between the first and the last have no influence. 갔 is 가 and 았, Verb and Prefinal,
    // which gives VerbPrefinal, 37.
    switch (first)
    {
    case Noun:
        return last == Of ? NounOf : last == Also ? NounAlso : last == Copula ? NounCopula : last == Adnominal ? NounCopulaAdnominal
             : last == Particle || last == And ? NounParticle : last == Noun ? Noun : NounCopulaEnding;
    case Verb:
        return last == Adnominal ? VerbAdnominal : last == Ending ? VerbEnding : last == Prefinal ? VerbPrefinal : last == Verb ? Verb : VerbConnective;
    case Copula:
        return last == Adnominal ? CopulaAdnominal : last == Ending ? CopulaEnding : last == Prefinal ? CopulaPrefinal : last == Copula ? Copula : CopulaConnective;
    case Adverb: case Determiner: case Exclamation:
        return first;
    default:
        return last;
    }
}

// A syllable of a morpheme as the dictionary has it; a lone consonant for ㄴ다 and the like.
struct MorphSyllable
{
    char32_t text;
    // Index of its morpheme in `parts`.
    std::size_t morph;
};

// How unlike a written syllable is to one of the dictionary's: 돌 and 도.
float Distance(char32_t written, char32_t syllable)
{
    if (written == syllable)
        return 0;
    if (!IsSyllable(written) || !IsSyllable(syllable))
        return 1.5f;
    if (InitialOf(written) != InitialOf(syllable))
        return 1.5f;
    // Here the beginnings are equal: 갔 for 가 costs 0.3, and 였 for 이 costs 0.6 because the vowel
    // differs, too.
    return VowelOf(written) == VowelOf(syllable) ? 0.3f : 0.6f;
}

// The same for the syllable that a second morpheme has in common with it: 갔 ends with 았.
float DistanceBehind(char32_t written, char32_t syllable)
{
    if (!IsSyllable(written))
        return 2;
    // A lone consonant must be the written syllable's final one: 갑 takes in the ㅂ of ㅂ니다 for
    // nothing.
    if (!IsSyllable(syllable))
        return FinalOf(written) == syllable ? 0 : 1;
    // Vowels are not compared, since contraction changes them. An ending that begins with the
    // silent ㅇ merges easily: 았 in 갔 costs 0.1.
    return (InitialOf(syllable) == U'ㅇ' ? 0.1f : 0.9f) + (FinalOf(written) == FinalOf(syllable) ? 0 : 0.8f);
}

}

std::string TagSyllables(const std::u32string& eojeol, std::span<const TaggedMorph> morphs)
{
    constexpr float kTooMuch = 3, kNever = std::numeric_limits<float>::max() / 2;
    constexpr float kJoining = 0.2f, kMissing = 1;

    std::vector<MorphSyllable> syllables;
    std::vector<Part> parts;
    for (const TaggedMorph& morph : morphs)
    {
        // parts.size() is the index of this morpheme, because its part is added only after its
        // syllables.
        for (const char32_t c : Characters(datakit::Utf8(morph.text)))
            syllables.push_back({c, parts.size()});
        parts.push_back(PartOf(std::string_view(morph.tag.data(), std::min(morph.tag.find('\0'), morph.tag.size()))));
    }
    const std::size_t written = eojeol.size(), known = syllables.size();
    if (written == 0 || known == 0)
        return {};

    // The cheapest way to say of each written syllable which ones it stands for: one, two, or
    // three.
    struct Cell
    {
        float cost = kNever;
        std::uint8_t taken = 0;  // of the dictionary's
    };
    // Cell (w, k) has the lowest cost at which the first w written syllables stand for the first k
    // of the dictionary's. All of both must be used up, so the answer is in the last cell. It
    // stays at kNever if there are fewer dictionary syllables than written ones, or more than
    // three times as many.
    std::vector<Cell> cells((written + 1) * (known + 1));
    const auto at = [&](std::size_t w, std::size_t k) -> Cell& { return cells[w * (known + 1) + k]; };
    at(0, 0).cost = 0;
    for (std::size_t w = 0; w < written; ++w)
        for (std::size_t k = 0; k < known; ++k)
        {
            const float before = at(w, k).cost;
            if (before >= kNever)
                continue;
            float cost = before + Distance(eojeol[w], syllables[k].text);
            for (std::uint8_t taken = 1; taken <= 3 && k + taken <= known; ++taken)
            {
                // `cost` grows from one `taken` to the next. 갔 for 가 and 았 costs 0.3 for the
                // likeness to 가, 0.2 for joining and 0.1 for 았, less 0.3 because a final consonant
                // makes a contraction likely: 0.3 in all.
                if (taken > 1)
                    cost += kJoining + (taken == 3 ? kMissing : 0) + DistanceBehind(eojeol[w], syllables[k + taken - 1].text) -
                            (taken == 2 && IsSyllable(eojeol[w]) && FinalOf(eojeol[w]) != U' ' ? 0.3f : 0);
                if (Cell& next = at(w + 1, k + taken); cost < next.cost)
                    next = {cost, taken};
            }
        }
    if (at(written, known).cost > kTooMuch)
        return {};

    struct Range { std::size_t first, last; };  // morphemes that a written syllable belongs to
    std::vector<Range> ranges(written);
    // Walks back from the last cell. `taken` tells how many syllables each step covers, and so
    // where the cell before it is.
    for (std::size_t w = written, k = known; w > 0; --w)
    {
        const std::size_t taken = at(w, k).taken;
        ranges[w - 1] = {syllables[k - taken].morph, syllables[k - 1].morph};
        k -= taken;
    }

    constexpr char kGoesOn = 1, kEnds = '\x80';
    std::string tags;
    std::size_t first = ranges[0].first;
    for (std::size_t w = 0; w < written; ++w)
    {
        // A unit goes on while the next syllable begins in a morpheme that this one touches. Nouns
        // in a row are one unit, too: 국제학교 gets its only end at 교.
        const bool goesOn = w + 1 < written && (ranges[w + 1].first <= ranges[w].last ||
                                                (parts[ranges[w].last] == Noun && parts[ranges[w + 1].first] == Noun));
        if (goesOn)
        {
            tags += kGoesOn;
            continue;
        }
        // `first` is the morpheme with which the unit began, perhaps some syllables ago: 갑니다
        // begins with 가 and ends with ㅂ니다, so its last syllable gets VerbEnding, 35.
        const Part part = first == ranges[w].last ? parts[first] : Joined(parts[first], parts[ranges[w].last]);
        tags += static_cast<char>(part | kEnds);
        first = w + 1 < written ? ranges[w + 1].first : 0;
    }
    return tags;
}

}
