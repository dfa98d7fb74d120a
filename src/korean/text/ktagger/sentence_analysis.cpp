#include "korean/text/ktagger/sentence_analysis.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/analyses.h"
#include "korean/text/ktagger/names.h"
#include "korean/text/ktagger/pre_tagging.h"
#include "korean/text/ktagger/segmentation.h"

#include <string>

namespace qlv::korean {

namespace {

// Each item has a text; `tagOf` tells its tag.
template<class Items, class TextOf, class TagOf>
void SaveCandidate(const Items& items, std::size_t count, TextOf textOf, TagOf tagOf, CResultBuffer& results)
{
    std::size_t size = 0;
    for (std::size_t i = 0; i < count; ++i)
        size += textOf(items[i]).size();
    CResultBuffer::Space space = results.AddCandidate(size, count);
    for (std::size_t i = 0; i < count; ++i)
    {
        const std::string_view text = textOf(items[i]);
        space.morphs = std::copy(text.begin(), text.end(), space.morphs);
        *space.morphs++ = 0;
        *space.tags++ = static_cast<std::uint8_t>(tagOf(items[i]));
    }
}

void SaveAnalysisResult(const KomaInstance& koma, CResultBuffer& results)
{
    for (std::size_t i = 0; i < std::min(koma.wordAnals.size(), CResultBuffer::kMostCandidates); ++i)
    {
        const PairSequence& anal = koma.wordAnals[i];
        const auto count = static_cast<std::size_t>(std::find(anal.begin(), anal.end(), kSequenceEnd) - anal.begin());
        SaveCandidate(anal, count, [&](std::uint16_t pair) -> std::string_view { return koma.pairs[pair].text; },
                      [&](std::uint16_t pair) { return koma.pairs[pair].tag; }, results);
    }
}

void SaveUnknownResult(const KomaInstance& koma, CResultBuffer& results)
{
    SaveCandidate(koma.words, koma.words.size(),
                  [](const WordEntry& word) -> std::string_view { return word.text; },
                  [](const WordEntry& word) { return word.kind == tag::NounGuess ? std::uint8_t{tag::UNK} : word.kind; }, results);
}

}

bool AnalyzeWord(KomaInstance& koma, std::span<const KomaPart> parts)
{
    ResetSymbol(koma);
    for (const KomaPart& part : parts)
    {
        const std::string converted = koma.isInputKs ? ks2tg(part.text) : part.text;
        if (part.isTagged)
            PushWord(koma, converted, part.tag, true);
        else
            SplitHangulSymbol(koma, converted);
    }
    return AnalyzeWords(koma, Connection::Strict) && (koma.wordAnals.size() > 0 || AnalyzeWords(koma, Connection::Loose));
}

void AnalyzeSentence(KomaInstance& koma, std::string_view sentence, EojList& eojeols, CResultBuffer& results)
{
    results.Reset();
    PreTagging(koma, sentence, eojeols);
    RecogName(eojeols);
    std::uint32_t index = 0;
    for (KomaInput& input : eojeols)
    {
        input.index = index++;
        results.AddEojeol();
        if (AnalyzeWord(koma, input.parts) && koma.wordAnals.size() > 0)
            SaveAnalysisResult(koma, results);
        else
            SaveUnknownResult(koma, results);
    }
}

}
