/*
 * Turns a sentence into tagged morphemes and owns the loading and unloading of the dictionaries
 * behind that. The analyser proposes results for each eojeol, the path tagger chooses among them,
 * and each choice becomes a string such as "먹_PVG+고_ECS". Rules and fixed replacements rewrite
 * these strings before they are cut into morphemes, and a last pass over the whole list corrects
 * endings that depend on the next eojeol.
 */
#include "korean/text/ktagger/ktagger.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/resources.h"
#include "korean/text/ktagger/sentence_analysis.h"
#include "korean/text/ktagger/tagger_resources.h"

#include <iterator>

namespace qlv::korean {

namespace {

// Runs from left to right: a rule sees the previous eojeol as already rewritten, but the next one
// as the tagger chose it. The list must have an eojeol for each string.
void PostProcess(const EojList& eojeols, std::vector<std::string>& chosen)
{
    const CPostRules& rules = TaggerRsc_PostRules();
    Neighbour previous;
    auto input = eojeols.begin();
    for (std::size_t i = 0; i < chosen.size(); ++i, ++input)
    {
        Neighbour next;
        if (i + 1 < chosen.size())
            next = {true, std::next(input)->text, chosen[i + 1]};
        rules.Apply(input->text, chosen[i], previous, next);
        previous = {true, input->text, chosen[i]};
    }
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to)
{
    // Goes on behind the replacement, so text just put in is not searched again.
    for (std::size_t at = 0; (at = FindKs(text, from, at)) != text.npos; at += to.size())
        text.replace(at, from.size(), to);
}

// A name and a word that the analysis takes apart.
void JoinKnownWords(std::string& result)
{
    ReplaceAll(result, "채_NQ+우_XSN+담_NN"_ks, "채우담_NQ"_ks);
    ReplaceAll(result, "채_NBU+우_XSN+담_NN"_ks, "채우담_NQ"_ks);
    ReplaceAll(result, "어안_NCN+렌즈_NCN+._SF"_ks, "어안렌즈_NCN+._SF"_ks);
}

// A sign's text may itself hold "_" and "+": a tag ends a piece only when it is one.
void AddMorphs(std::string_view result, const KomaInput& input, TaggedList& morphs)
{
    // "+_SY+__SY++_SY" gives the texts "+", "_" and "+". At the second-last plus sign the piece is
    // closed by its tag SY; the plus right after it has no underline behind start yet and so
    // counts as text. An unknown tag leaves start in place, and the piece grows on to the next
    // plus.
    std::size_t start = 0, underline = 0;
    for (std::size_t at = 1; at <= result.size(); ++at)
    {
        if (at < result.size() && result[at] == '_')
            underline = at;
        if (at < result.size() && result[at] != '+')
            continue;
        if (start >= underline || at - underline <= 1)
            continue;
        if (const std::optional<tag::Id> tag = FindTag(result.substr(underline + 1, at - underline - 1)))
        {
            TaggedMorph& morph = morphs.emplace_back();
            morph.eojeol = input.index;
            morph.text = result.substr(start, underline - start);
            morph.tag = TagName[*tag];
            // Points into the caller's eojeols, which must outlive the morphemes.
            morph.input = &input;
            start = at + 1;
        }
    }
}

// An ending is that of an auxiliary only before one.
void RepairAuxiliaryEndings(TaggedList& morphs)
{
    // 고_ECX before 먹_PVG in the next eojeol becomes 고_ECS; before 있_PX it stays. The last morpheme
    // has no successor and keeps its tag.
    for (std::size_t i = 0; i + 1 < morphs.size(); ++i)
        if (morphs[i].eojeol != morphs[i + 1].eojeol && morphs[i].tag == TagName[tag::ECX] && morphs[i + 1].tag != TagName[tag::PX])
            morphs[i].tag = TagName[tag::ECS];
}

}

int LoadKTaggerEngine(const DataFiles& files)
{
    if (!KomaRsc_Load(files))
        return 0;
    if (TaggerRsc_Load(files))
        return 1;
    // Both sets are loaded or neither, so that a later load can start afresh.
    KomaRsc_UnLoad();
    return 0;
}

int EndKTaggerEngine()
{
    KomaRsc_UnLoad();
    return TaggerRsc_UnLoad();
}

std::unique_ptr<KTaggerInstance> CreateKTaggerInstance()
{
    return std::make_unique_for_overwrite<KTaggerInstance>();  // its pool needs no zeros
}

int GetKoreanTaggingResult(KTaggerInstance& instance, std::string_view sentence, EojList& eojeols, TaggedList& morphs,
                           MergeCallback merge)
{
    morphs.clear();
    if (!KomaRsc_IsValid() || !TaggerRsc_IsValid())
        return 0;
    // Set anew for each call, because the instance outlives the caller's callback.
    instance.koma->merge = merge;
    AnalyzeSentence(*instance.koma, sentence, eojeols, instance.results);
    std::vector<std::string> chosen;
    for (const Candidate& candidate : instance.path.Choose(instance.results))
        chosen.push_back(ResultString(candidate));
    PostProcess(eojeols, chosen);

    // Taken after the analysis, which may have erased eojeols it merged.
    auto input = eojeols.begin();
    for (std::string& result : chosen)
    {
        JoinKnownWords(result);
        const std::size_t before = morphs.size();
        AddMorphs(result, *input, morphs);
        // An eojeol without morphemes must not mark the last one of its predecessor, or touch an
        // empty list.
        if (morphs.size() > before)
            morphs.back().endsAtBreak = input->breakCode != BreakCode::None;
        ++input;
    }
    RepairAuxiliaryEndings(morphs);
    return 1;
}

bool IsWordInDictionary(std::string_view word, std::string_view tag)
{
    // The complement keeps the bit of Tags(32) and those above it; a word with one of them is
    // refused even if it is a noun too.
    constexpr PosSet kNeverWithNoun = ~(Tags(32) - 1);
    PosSet pos = 0;
    Features features = 0;
    if (!KomaRsc_GetPos3(ks2tg(word), pos, features) || (pos & kNeverWithNoun))
        return false;
    return (tag == TagName[tag::NQ] && (pos & p_nq)) || (tag == TagName[tag::NCN] && (pos & p_ncn));
}

}
