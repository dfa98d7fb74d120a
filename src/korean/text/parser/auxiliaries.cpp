/*
 * Joins an ending with the auxiliary verb behind it, and an ending, a bound noun and a predicate
 * into an idiom. MergeAux1 looks the pair up under the ending's base and the verb's form;
 * MergeAux2 makes its key from forms and category names. Both work on the list in place and leave
 * a number on the merged morph, which is the position of the entry in its table here.
 */
#include "korean/text/parser/auxiliaries.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/categories.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <string>

namespace qlv::korean {

namespace {

// An ending and the verb behind it. Their numbers are those of aux::Id.
constexpr std::string_view kAuxiliaries[] = {
    "ㄴ가보", "ㄴ가싶", "ㄴ다나보", "ㄴ듯싶", "ㄴ듯하", "ㄴ성싶", "ㄴ셈치", "ㄴ양하", "ㄴ척하", "ㄴ체하",
    "ㄹ까보", "ㄹ까싶", "ㄹ까하", "ㄹ듯싶", "ㄹ듯하", "ㄹ만하", "ㄹ법하", "ㄹ뻔하", "ㄹ성싶", "ㄹ싸하",
    "게굴", "게되", "게만들", "게지", "게하", "고계시", "고나", "고말", "고보", "고싶",
    "고야말", "고있", "고자하", "곤하", "나보", "는가보", "는가싶", "는다나보", "는듯싶", "는듯하",
    "는성싶", "는셈치", "는양하", "는척하", "는체하", "다말", "다보", "라지않", "랴싶", "려고하",
    "려나보", "려하", "면되", "면싶", "면하", "아가", "아가지", "아계시", "아나가", "아나",
    "아내", "아놓", "아달", "아달라", "아대", "아되", "아두", "아드리", "아들", "아바치",
    "아버릇하", "아버리", "아보", "아빠지", "아쌓", "아야되", "아야하", "아오", "아있", "아주",
    "아지", "아치우", "아하", "어가", "어가지", "어계시", "어나가", "어나", "어내", "어놓",
    "어달", "어달라", "어대", "어되", "어두", "어드리", "어들", "어바치", "어버릇하", "어버리",
    "어보", "어빠지", "어쌓", "어야되", "어야하", "어오", "어있", "어주", "어지", "어치우",
    "어하", "으라지않", "으려고하", "으려나보", "으려하", "으면되", "으면싶", "으면하", "은가보", "은가싶",
    "을까보", "을까싶", "을까하", "을듯싶", "을듯하", "을만하", "을법하", "을뻔하", "을성싶", "을싸하",
    "지말", "지못하", "지아니하", "지않", "진말", "진못하", "진아니하", "진않", "질말", "질못하",
    "질아니하", "질않", "치않", "ㄴ다하",
};
// The position is the number, so an entry put in the middle would shift those behind it. The count
// and the samples below stop the build then.
static_assert(std::size(kAuxiliaries) == aux::Count);
static_assert(kAuxiliaries[aux::GeHa] == "게하" && kAuxiliaries[aux::GoSip] == "고싶" && kAuxiliaries[aux::AJi] == "아지" &&
              kAuxiliaries[aux::AHa] == "아하" && kAuxiliaries[aux::EoJi] == "어지" && kAuxiliaries[aux::EoHa] == "어하" &&
              kAuxiliaries[aux::FirstNegation] == "지말" && kAuxiliaries[aux::JiAnh] == "지않" && kAuxiliaries[aux::LastNegation] == "질않");

// The part of an ending that its auxiliaries are listed under.
std::string_view BaseOf(std::string_view ending)
{
    static const auto endings = [] {
        std::array<std::string_view, 35> all = {
            "ㄴ"_ks, "ㄴ가"_ks, "ㄴ다나"_ks, "ㄹ"_ks, "ㄹ까"_ks, "ㄹ려고"_ks, "게"_ks, "고"_ks, "고자"_ks, "곤"_ks, "나"_ks, "는"_ks,
            "는가"_ks, "는다나"_ks, "다"_ks, "라지"_ks, "랴"_ks, "려"_ks, "려고"_ks, "려나"_ks, "면"_ks, "아"_ks, "아야"_ks, "어"_ks,
            "어야"_ks, "으려"_ks, "으려고"_ks, "으면"_ks, "은가"_ks, "을"_ks, "을까"_ks, "지"_ks, "진"_ks, "질"_ks, "치"_ks};
        // Longest first, so that the longest base wins: 어야 is tried before 어, and with 하 it gives
        // 어야하 (104) rather than 어하 (110).
        std::ranges::stable_sort(all, std::ranges::greater{}, &std::string_view::size);
        return all;
    }();
    const auto found = std::ranges::find_if(endings, [ending](std::string_view base) { return ending.starts_with(base); });
    return found == endings.end() ? std::string_view() : *found;
}

// Ending, bound noun and predicate of idioms, with the categories of the first and the last.
int FindIdiom(std::string_view key)
{
    // The position is the number that MergeAux2 stores, so a changed order would renumber the
    // idioms.
    static const std::array<std::string_view, 32> idioms = {
        "ㄹetm수있paa"_ks, "ㄹetm수없paa"_ks, "ㄹetm리없paa"_ks, "ㄴetm것같paa"_ks, "ㄹetm것이jp"_ks, "을etm수있paa"_ks,
        "을etm수없paa"_ks, "을etm리없paa"_ks, "는etm것같paa"_ks, "을etm것이jp"_ks, "은etm것같paa"_ks, "ㄴetm것이jp"_ks,
        "ㄹetm뿐이jp"_ks, "기etn때문이jp"_ks, "기etn마련이jp"_ks, "는etm것이jp"_ks, "을etm뿐이jp"_ks, "ㄹetm성싶paa"_ks,
        "을etm성싶paa"_ks, "은etm것이jp"_ks, "ㄴetm거같paa"_ks, "ㄹetm거이jp"_ks, "ㄴetm거이jp"_ks, "ㄹetm거같paa"_ks,
        "ㄹetm것같paa"_ks, "는etm거같paa"_ks, "을etm거이jp"_ks, "은etm거이jp"_ks, "을etm거같paa"_ks, "을etm것같paa"_ks,
        "은etm거같paa"_ks, "는etm거이jp"_ks};
    const auto found = std::ranges::find(idioms, key);
    return found == idioms.end() ? -1 : static_cast<int>(found - idioms.begin());
}

}

int GetAuxAddr(std::string_view key)
{
    // Built at the first call, with the entries turned into KS text like the keys they are
    // compared with. The transparent std::less<> lets a string_view be looked up without a copy.
    static const auto codes = [] {
        std::map<std::string, int, std::less<>> all;
        for (std::size_t i = 0; i < std::size(kAuxiliaries); ++i)
            all.emplace(Ks(kAuxiliaries[i]), static_cast<int>(i));
        return all;
    }();
    const auto found = codes.find(key);
    return found == codes.end() ? -1 : found->second;
}

void MergeAux1(ParseMorphList& morphs, MorphIt ending)
{
    const MorphIt verb = std::next(ending);
    if (verb == morphs.end() || ending->endsAtBreak || verb->pos != pos::PX || std::next(verb) == morphs.end())
        return;
    const ParseMorph& behind = *std::next(verb);
    // The verb isn't the last morph, as checked above, so `behind` exists. The noun after it may
    // not, hence the test of the distance.
    if (verb->form == "오"_ks && behind.form == "는"_ks && std::distance(verb, morphs.end()) > 2 &&
        IsOneOf(std::next(verb, 2)->pos, pos::NCD, pos::NN))
    {
        ending->pos = pos::ECS;  // 다가 오는 주말
        return;
    }
    // The base alone counts for the lookup: 먹어 보다 and 먹어도 보다 both give 어보, number 100.
    const std::string key = std::string(BaseOf(ending->form)) + verb->form;
    const int code = GetAuxAddr(key);
    // These two go with adjectives, as in 좋아하다, so the morph in front decides. `ending` must
    // therefore not be the first morph.
    const bool needsAdjective = key == "어하"_ks || key == "아하"_ks;
    if (code < 0 || (needsAdjective && std::prev(ending)->pos != pos::PAA))
    {
        ending->pos = pos::ECS;
        verb->pos = pos::PVG;
        return;
    }
    ending->pos = pos::XUA;
    ending->aux.Add(static_cast<std::uint8_t>(code));
    // The full ending is kept here, not just its base. The verb's form and eojeol are used before
    // Absorb takes the verb.
    ending->form += verb->form;
    if (verb->eojeol != ending->eojeol)
        JoinNextEojeol(morphs, ending);
    Absorb(morphs, ending, verb);
}

// `noun` needs a morph in front of it, and a second one before that for 중 and for an idiom that is
// found.
void MergeAux2(ParseMorphList& morphs, MorphIt noun)
{
    const MorphIt before = std::prev(noun), next = std::next(noun);
    if (before->form.empty() || next == morphs.end())
        return;
    // 중 is settled in this branch and doesn't get to the idioms, unless a JCM stands two places in
    // front.
    if (noun->form == "중"_ks && std::prev(before)->pos != pos::JCM)
    {
        if (before->pos == pos::NCA && IsOneOf(next->pos, pos::JP, pos::SR))
            ExtendXSV(morphs, before, "는"_ks);  // 공사 중이다
        return;
    }
    // Particles may stand between noun and predicate, as in 할 수가 있다. With 것 the very next morph
    // must be the predicate.
    MorphIt predicate = next;
    if (noun->form != "것"_ks)
        predicate = std::find_if(next, morphs.end(), [](const ParseMorph& m) { return !IsOneOf(m.pos, pos::JCS, pos::JX, pos::JCC); });
    if (predicate == morphs.end())
        return;
    // 할 수 있다 gives ㄹ, etm, 수, 있, paa, which is idiom 0. Skipped particles don't enter the key.
    const int idiom = FindIdiom((before->form + std::string(CategoryName(before->pos)) + noun->form + predicate->form).append(CategoryName(predicate->pos)));
    if (idiom < 0)
        return;
    const MorphIt behind = std::next(predicate);
    // Idioms with 기, such as 기 때문이, also take in the morph before the ending, and that one gets
    // the number.
    if (before->pos == pos::ETN)
    {
        MergeEjels(morphs, std::prev(before), behind);
        std::prev(before)->idiom = idiom;
        return;
    }
    MergeEjels(morphs, before, behind);
    if (IsOneOf(std::prev(before)->pos, pos::PVD, pos::PVG, pos::XSV) && behind != morphs.end() && behind->pos == pos::XSA)
        behind->pos = pos::ECS;
    before->idiom = idiom;
}

}
