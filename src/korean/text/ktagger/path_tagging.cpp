/*
 * Picks one candidate for each eojeol so that the sum of word and transition scores over the
 * sentence is highest. Choose goes forward once, noting for each candidate its best score and
 * predecessor in m_steps, and then walks back from an artificial end. The table is refilled by
 * each call, so one object can't serve two calls at once. ResultString writes a candidate out as
 * text.
 */
#include "korean/text/ktagger/path_tagging.h"

#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/tagger_resources.h"
#include "korean/text/ktagger/tags.h"

#include <string_view>

namespace qlv::korean {

std::string ResultString(const Candidate& candidate)
{
    std::string result;
    // The morphemes lie one behind another, each ended by a zero, and there must be as many as
    // tags.
    const char* text = candidate.morphs;
    for (const std::uint8_t tag : candidate.tags)
    {
        const std::string_view morph = text;
        if (!result.empty())
            result += '+';
        result.append(tg2ks(morph)).append("_").append(TagName[tag]);
        text += morph.size() + 1;
    }
    return result;
}

std::vector<Candidate> CPathTagger::Choose(const CResultBuffer& results)
{
    std::vector<Candidate> chosen(results.size());
    if (chosen.empty())
        return chosen;

    // The best way to a candidate over those of the eojeol before; equal ones keep the first.
    m_steps.clear();
    const auto add = [&](std::span<const Candidate> before, std::size_t beforeSteps, const Candidate& candidate) {
        const double word = TaggerRsc_GetPrbWrd(candidate);
        Step best;
        for (std::size_t m = 0; m < before.size(); ++m)
        {
            const double score = (TaggerRsc_GetPrbTrn(before[m].tags, candidate.tags) + m_steps[beforeSteps + m].score) + word;
            // The first predecessor is taken whatever its score, since scores may lie below the 0
            // that Step begins with.
            if (m == 0 || score > best.score)
                best = {score, static_cast<std::uint32_t>(m)};
        }
        m_steps.push_back(best);
    };
    for (const Candidate& candidate : results[0])
        m_steps.push_back({TaggerRsc_GetPrbTrn(IniCndPos, candidate.tags) + TaggerRsc_GetPrbWrd(candidate), 0});
    std::size_t beforeSteps = 0;
    for (std::size_t k = 1; k < results.size(); ++k)
    {
        // Noted before the new steps are added, as it is where they begin. With 2 and then 3
        // candidates, the steps are 0-1 and 2-4, and the end gets 5.
        const std::size_t steps = m_steps.size();
        for (const Candidate& candidate : results[k])
            add(results[k - 1], beforeSteps, candidate);
        beforeSteps = steps;
    }
    add(results[results.size() - 1], beforeSteps, {EndCndMorph, EndCndPos});

    // In that example the walk starts at 5, goes back by 3 to 2 and then by 2 to 0. Each eojeol
    // needs at least one candidate, since the choice is used as an index into it.
    std::size_t steps = m_steps.size() - 1, choice = 0;
    for (std::size_t k = results.size(); k-- > 0;)
    {
        choice = m_steps[steps + choice].previous;
        steps -= results[k].size();
        chosen[k] = results[k][choice];
    }
    return chosen;
}

}
