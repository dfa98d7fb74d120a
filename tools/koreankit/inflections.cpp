// endings.txt and particles.txt
#include "koreankit/authored_parts.h"
#include "koreankit/hangul_text.h"
#include "koreankit/morphemes.h"
#include "langkit/source.h"

#include <optional>

namespace qlv::koreankit {

using namespace korean;
using datakit::Morphology;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;
using langkit::SplitWords;

namespace {

// What stands on the right: tags, then letters for the conditions.
struct Conditions
{
    PosSet tags = 0;
    std::string letters;
    bool Has(char letter) const { return letters.find(letter) != letters.npos; }
};

// Words that FindTag knows add to the tag set; the others are strung together, so "v a" means the
// same as "va". A line needs at least one tag, and a letter outside `allowed` throws with the
// line's number.
Conditions ReadConditions(const SourceLine& line, std::string_view allowed)
{
    Conditions conditions;
    for (const std::string& word : SplitWords(line.right))
        if (const std::optional<tag::Id> id = FindTag(word))
            conditions.tags |= Tags(*id);
        else
            conditions.letters += word;
    if (conditions.tags == 0)
        throw SourceError(line.number, "\"" + line.left + "\" has no tag");
    if (const std::size_t wrong = conditions.letters.find_first_not_of(allowed); wrong != conditions.letters.npos)
        throw SourceError(line.number, "\"" + conditions.letters.substr(wrong) + "\" is neither a tag nor a condition");
    return conditions;
}

// (이)나 and (으)면: the syllable in brackets, and what follows.
struct Variants
{
    char32_t syllable = 0;  // 0 without brackets
    std::u32string rest;
};

// Brackets count only around a single character at the very start: (으)면 gives 으 and 면, while 고
// goes whole into `rest`. The rest may be empty only with 아, where AddEnding still has 아 and 어
// themselves to add.
Variants ReadVariants(const SourceLine& line)
{
    const std::u32string text = Characters(line.left);
    const bool hasBrackets = text.size() > 2 && text[0] == U'(' && text[2] == U')';
    Variants variants{hasBrackets ? text[1] : 0, hasBrackets ? text.substr(3) : text};
    if (variants.rest.empty() && variants.syllable != U'아')
        throw SourceError(line.number, "\"" + line.left + "\" has no text behind the brackets");
    return variants;
}

// --- Particles ---

constexpr Features kBehindVowel = f_p_v, kBehindConsonant = f_p_c | f_p_l;

// With brackets, the bare text goes behind vowels and the joined one behind consonants: (이)나 gives
// 나 and 이나. In that case the letters V, C, L and N play no part.
void AddParticle(Morphology& m, const SourceLine& line)
{
    const Conditions conditions = ReadConditions(line, "+CVLN");
    const Variants particle = ReadVariants(line);
    const Features copula = conditions.Has('+') ? f_p_r_i : 0;
    if (particle.syllable)
    {
        AddMorpheme(m, particle.rest, conditions.tags, copula | kBehindVowel, kAuthoredWeight);
        AddMorpheme(m, Join(particle.syllable, particle.rest), conditions.tags, copula | kBehindConsonant, kAuthoredWeight);
        return;
    }
    // L and N each stand for one half of C, f_p_l and f_p_c. Without any of the four letters the
    // particle gets f_p_pc instead.
    const Features behind = (conditions.Has('V') ? kBehindVowel : 0) | (conditions.Has('C') ? kBehindConsonant : 0) |
                            (conditions.Has('L') ? f_p_l : 0) | (conditions.Has('N') ? f_p_c : 0);
    AddMorpheme(m, particle.rest, conditions.tags, copula | (behind ? behind : f_p_pc), kAuthoredWeight);
}

// The analyser finds one particle a word, so two of them count as one there. Behind the
// tagger a rule takes them apart.
void AddTwoParticles(Morphology& m, const SourceLine& line)
{
    // Each word on the left is paired with each on the right, so two and three of them make six
    // pairs.
    for (const std::string& first : SplitWords(line.left))
        for (const std::string& second : SplitWords(line.right))
        {
            // Looking up an unknown particle makes an empty entry, in which tagOf finds no tag and
            // throws.
            const Morphology::Morpheme &a = m.morphemes[first], &b = m.morphemes[second];
            const auto tagOf = [&](const Morphology::Morpheme& particle, const std::string& text) {
                // The order matters for a particle with several tags: the first match wins.
                for (const tag::Id id : {tag::JCD, tag::JCS, tag::JX, tag::JCO, tag::JCM})
                    if (particle.pos & Tags(id))
                        return id;
                if (particle.pos & p_jcj)
                    return tag::JCT;  // 과는: not "and", but "with"
                throw SourceError(line.number, "\"" + text + "\" is no particle by itself");
            };
            const tag::Id firstTag = tagOf(a, first);
            // 이 and 가 are JCS here whatever else they may be, because tagOf would prefer a JCD
            // among their tags.
            const tag::Id secondTag = second == "이" || second == "가" ? tag::JCS : tagOf(b, second);
            const std::u32string before = Characters(first);
            // Only the last syllable goes through Join, as a second particle that begins with a
            // bare letter closes it: 에 and ㄴ become 엔, 에서 and 는 에서는.
            const std::string both = Utf8(before.substr(0, before.size() - 1) + Join(before.back(), Characters(second)));
            const std::string apart = "+" + first + "_" + TagName[firstTag] + "+" + second;
            // The first particle touches the word before, so its conditions hold for the pair.
            const Features behind = a.features & f_p_pc;
            AddMorpheme(m, Characters(both), Tags(secondTag), behind, kAuthoredWeight);
            // A rule is found by the last tag of the word, and a sign behind the particles changes
            // that tag. So each pair needs five rules: one keyed by the second particle's tag, and
            // four by the last two characters of the sign's text, such as SP.
            for (const std::string sign : {"", ",_SP", "._SF", "?_SF", "!_SF"})
            {
                const std::string end = std::string("_") + TagName[secondTag] + (sign.empty() ? "" : "+" + sign);
                m.postRules.push_back({.keyKind = Morphology::PostRule::LastTag,
                                       .key = sign.empty() ? TagName[secondTag] : sign.substr(sign.size() - 2),
                                       .kind = 'e', .match = "+" + both + end, .replacement = apart + end});
            }
        }
}

// --- Endings ---

// Before these a final ㄹ goes: 사는, 사시, 사오.
bool DropsL(char32_t first)
{
    // A bare letter has no initial to ask for, so it is compared itself: 살 and ㄴ make 산.
    if (!IsSyllable(first))
        return first == U'ㄴ' || first == U'ㄹ' || first == U'ㅂ';
    return InitialOf(first) == U'ㄴ' || InitialOf(first) == U'ㅅ' || first == U'오';
}

// (아) makes an 아 and an 어 form, (으) a form with 으 and one without, and all else a single form. If
// none of v, a, i and p is given, the ending follows all four kinds.
void AddEnding(Morphology& m, const SourceLine& line)
{
    const Conditions conditions = ReadConditions(line, "vaip+CV");
    const Variants ending = ReadVariants(line);
    const std::string stems = "vaip";
    const bool isAny = conditions.letters.find_first_of(stems) == conditions.letters.npos;
    const auto follows = [&](char letter) { return isAny || conditions.Has(letter); };
    const Features common = (follows('v') ? f_e_l_v : 0) | (follows('a') ? f_e_l_j : 0) | (follows('i') ? f_e_l_i | f_e_l_ix : 0) |
                            (follows('p') ? f_e_l_p : 0) | (conditions.Has('+') ? f_e_r_p : 0);
    constexpr Features kConsonant = f_e_c | f_e_s;
    // An ending that follows verbs or adjectives also follows other endings, even if the line has
    // no p. Only the forms that fit there get this.
    const Features behindEnding = follows('v') || follows('a') ? f_e_l_p : 0;

    if (ending.syllable == U'아')
    {
        AddMorpheme(m, Join(U'아', ending.rest), conditions.tags, common | f_e_pc | f_e_ir, kAuthoredWeight);
        // 었어: behind another ending it is always dark.
        AddMorpheme(m, Join(U'어', ending.rest), conditions.tags, common | behindEnding | f_e_pc | f_e_ir, kAuthoredWeight);
        return;
    }
    const char32_t first = ending.rest[0];
    if (ending.syllable == U'으')
    {
        // 학교 + 이 + ㄴ is no 학굔.
        const bool isConsonant = ending.rest.size() == 1 && !IsSyllable(first);
        // The form without 으 also stands behind ㄹ, in one of two ways: 면 leaves it (살면) and gets
        // f_e_l, 시 drops it (사시) and gets f_e_lx.
        const Features open = (isConsonant ? common & ~f_e_l_ix : common) | f_e_v | f_e_hx | (DropsL(first) ? f_e_lx : f_e_l);
        AddMorpheme(m, ending.rest, conditions.tags, open | behindEnding, kAuthoredWeight);
        // The form with 으 is for consonants, and never gets f_e_l_ix, whatever its length.
        AddMorpheme(m, Join(U'으', ending.rest), conditions.tags, (common & ~f_e_l_ix) | kConsonant | f_e_ir, kAuthoredWeight);
        return;
    }
    Features behind = (conditions.Has('V') ? f_e_v : 0) | (conditions.Has('C') ? kConsonant : 0);
    // Neither V nor C means both. ㄹ joins them only if it stays: 고 gets f_e_l (살고), 는 doesn't.
    if (!behind)
        behind = f_e_v | kConsonant | (DropsL(first) ? 0 : f_e_l);
    // The stem that has lost its ㄹ ends in a vowel, so this needs an ending that may follow one: 는
    // gets f_e_lx for 사는.
    if (DropsL(first) && (behind & f_e_v))
        behind |= f_e_lx;
    if (!(behind & kConsonant))
        behind |= behindEnding;  // behind 시, the only one in a vowel: 가신다
    // ㄱ, ㄷ and ㅈ are the initials that melt with a ㅎ before them, into ㅋ, ㅌ and ㅊ.
    if (IsSyllable(first) && (InitialOf(first) == U'ㄱ' || InitialOf(first) == U'ㄷ' || InitialOf(first) == U'ㅈ'))
        behind |= f_e_hc;  // 간편케 is 간편하 + 게
    AddMorpheme(m, ending.rest, conditions.tags, common | behind, kAuthoredWeight);
}

}

// Titles of sections make no difference here; the conditions on each line say everything.
void AddEndings(Morphology& m, std::string_view source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            AddEnding(m, line);
}

// Pairs look up particles by their text, so the section "two particles" has to stand behind the
// lines that add its members.
void AddParticles(Morphology& m, std::string_view source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            section.title == "two particles" ? AddTwoParticles(m, line) : AddParticle(m, line);
}

}
