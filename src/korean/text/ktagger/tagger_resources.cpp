#include "korean/text/ktagger/tagger_resources.h"

#include "korean/text/ktagger/resources.h"
#include "korean/text/ktagger/syllables.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace qlv::korean {

namespace {

constexpr double kUnseen = -6.0;

class CTagProbabilities
{
public:
    bool Load(const DataFiles& files)
    {
        const auto index = files("CnxtUniProb.idx");
        auto data = files("CnxtUniProb.dat.new");
        if (!index || !data)
            return false;
        util::CByteReader in(*index), values(*data);
        std::int16_t count = 0;
        if (!in.Read(tag::Count, m_tags) || !in.Read(tag::Count * tag::Count, m_pairs) || !in.Read(count) || count < 0 ||
            !values.Take(static_cast<std::uint32_t>(count), m_values))
            return false;
        m_data = std::move(*data);
        return std::all_of(m_tags.begin(), m_tags.end(), [&](std::uint8_t at) { return at == 0 || at < count; }) &&
               std::all_of(m_pairs.begin(), m_pairs.end(), [&](std::uint16_t pair) {
                   const int stored = (pair & kBetween ? 1 : 0) + (pair & kInside ? 1 : 0);
                   return (pair & kIndex) + stored <= count;
               });
    }

    std::optional<double> Tag(int tag) const
    {
        const std::uint8_t at = m_tags[static_cast<std::size_t>(tag)];
        return at ? std::optional(m_values[at]) : std::nullopt;
    }

    std::optional<double> Pair(int previous, int current, Neighbours kind) const
    {
        const std::uint16_t pair = m_pairs[static_cast<std::size_t>(previous * tag::Count + current)];
        if (!(pair & (kind == Neighbours::InEojeol ? kInside : kBetween)))
            return {};
        // Where both exist, the one inside an eojeol stands second.
        const bool isSecond = kind == Neighbours::InEojeol && (pair & kBetween);
        return m_values[(pair & kIndex) + isSecond];
    }

private:
    static constexpr std::uint16_t kIndex = 0x0FFF, kBetween = 0x1000, kInside = 0x2000;

    std::vector<std::uint8_t> m_tags;
    std::vector<std::uint16_t> m_pairs;
    CFileBytes m_data;
    std::span<const double> m_values;  // in it
};

struct TaggerResources
{
    CTagProbabilities tags;
    CPostRules postRules;
};

std::optional<TaggerResources> g_TaggerRsc;

// 아 and 았 of endings count as 어 and 었.
TgSyllable DarkVowel(JamoTriple letters)
{
    letters.medial = MedialCode(U'ㅓ');
    return ConvertToTGSyllable(letters);
}

bool IsBrightEnding(std::string_view morph, int tag)
{
    constexpr PosSet kEndings = p_e & ~p_xsa;
    const JamoTriple first = LettersAt(morph, 0);
    return (kEndings >> tag & 1) && (Is(first, U'아') || Is(first, U'았'));
}

double EndingScore(std::string_view morph, int tag)
{
    if (!IsBrightEnding(morph, tag))
        return TaggerRsc_GetPrbMrp(morph, tag);
    return TaggerRsc_GetPrbMrp(std::string(DarkVowel(LettersAt(morph, 0))).append(morph.substr(2)), tag);
}

}

int TaggerRsc_Load(const DataFiles& files)
{
    if (g_TaggerRsc)
        return 1;
    TaggerResources resources;
    auto postRules = files("post.dat");
    if (!resources.tags.Load(files) || !postRules || !resources.postRules.Load(std::move(*postRules)))
        return 0;
    g_TaggerRsc = std::move(resources);
    return 1;
}

int TaggerRsc_UnLoad()
{
    const bool wasLoaded = g_TaggerRsc.has_value();
    g_TaggerRsc.reset();
    return wasLoaded;
}

int TaggerRsc_ReLoad(const DataFiles& files)
{
    TaggerRsc_UnLoad();
    return TaggerRsc_Load(files);
}

int TaggerRsc_IsValid()
{
    return g_TaggerRsc.has_value();
}

const CPostRules& TaggerRsc_PostRules()
{
    return g_TaggerRsc->postRules;
}

double TaggerRsc_GetPrbMrp(std::string_view morph, int tag)
{
    if (const std::optional<double> known = KomaRsc_GetProbability(morph, tag))
        return *known;
    const double length = std::min(2.0 - 0.5 * static_cast<double>(morph.size()), 0.0);
    return length + g_TaggerRsc->tags.Tag(tag).value_or(kUnseen);
}

double TaggerRsc_GetPrbPos2gram(int previous, int current, Neighbours kind)
{
    if (const std::optional<double> known = g_TaggerRsc->tags.Pair(previous, current, kind))
        return *known;
    return kind == Neighbours::BetweenEojeols ? g_TaggerRsc->tags.Tag(current).value_or(kUnseen) : kUnseen;
}

double TaggerRsc_GetPrbWrd(const Candidate& candidate)
{
    double score = 0;
    const char* text = candidate.morphs;
    for (std::size_t k = 0; k < candidate.tags.size(); ++k)
    {
        const std::string_view morph = text;
        if (k > 0)
            score += TaggerRsc_GetPrbPos2gram(candidate.tags[k - 1], candidate.tags[k], Neighbours::InEojeol);
        score += EndingScore(morph, candidate.tags[k]);
        text += morph.size() + 1;
    }
    return score;
}

double TaggerRsc_GetPrbTrn(std::span<const std::uint8_t> previousTags, std::span<const std::uint8_t> currentTags)
{
    if (previousTags.empty() || currentTags.empty())
        return kUnseen;
    return TaggerRsc_GetPrbPos2gram(previousTags.back(), currentTags.front(), Neighbours::BetweenEojeols);
}

}
