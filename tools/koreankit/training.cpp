/*
 * Estimates the scores of the tagger's dictionary from sample sentences by letting the tagger
 * analyse them again and again. Each round turns the present counts into logarithmic scores, loads
 * the engine with them, has it choose an analysis for each sentence and counts the tags,
 * neighbours and morphemes of what it chose. Where the text gives tags, they narrow the choice,
 * and so steer the scores of the next round. The weights that the morphemes had at first are added
 * to the counts each time and must therefore outlast the overwriting of the dictionary.
 */
#include "koreankit/training.h"

#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/ktagger/sentence_analysis.h"
#include "langkit/source.h"

#include <algorithm>
#include <cmath>
#include <iostream>
#include <stdexcept>
#include <vector>

namespace qlv::koreankit {

namespace {

using namespace korean;
using datakit::Morphology;

// The tagger guesses unknown nouns by their length. This makes our logarithms as heavy as
// that guess.
constexpr double kWeight = 0.35;
// Rounds of counting; the scores are set once more than that.
constexpr int kRounds = 8;
constexpr double kSmoothing = 5;   // unseen neighbours count as this many seen ones
constexpr double kNeighbours = 5;  // and so do those that connections.txt names
// Scores about -4.03. This makes a pair of tags unlikely but doesn't forbid it.
constexpr double kSeldom = 1e-5;

// Needs a probability above 0, since the logarithm of 0 is infinite. The smoothing of the tag
// scores takes care of that there.
double Score(double probability) { return kWeight * std::log(probability); }

struct Counts
{
    std::map<int, double> tags;
    // Pairs of a tag and the one after it: `between` across the border of two eojeols or at either
    // end of a sentence, `inside` within one eojeol.
    std::map<std::pair<int, int>, double> between, inside;
    std::map<std::pair<std::string, int>, double> morphemes;
};

struct Sentence
{
    std::string text;  // KS text
    EojList eojeols;
    std::vector<std::vector<std::uint8_t>> tags;  // of each eojeol, where they are given
};

// "MMD" or "NBN+JP"; nothing for what is no list of tags.
std::vector<std::uint8_t> ReadTags(std::string_view names)
{
    std::vector<std::uint8_t> tags;
    while (!names.empty())
    {
        const std::size_t end = std::min(names.find('+'), names.size());
        const std::optional<tag::Id> id = FindTag(names.substr(0, end));
        if (!id)
            return {};
        tags.push_back(*id);
        names.remove_prefix(std::min(end + 1, names.size()));
    }
    return tags;
}

Sentence ReadSentence(std::string_view line)
{
    Sentence sentence;
    for (std::string word : langkit::SplitWords(line))
    {
        // The last stroke counts, and only if nothing but known tags follows it. "1/2" thus stays
        // a whole word without given tags.
        const std::size_t stroke = word.rfind('/');
        std::vector<std::uint8_t>& tags = sentence.tags.emplace_back();
        if (stroke != word.npos && !(tags = ReadTags(std::string_view(word).substr(stroke + 1))).empty())
            word.resize(stroke);
        // The offset in the KS text, so it has to be taken before the word is appended.
        sentence.eojeols.emplace_back().start = sentence.text.size();
        sentence.text += Ks(word) + ' ';
    }
    return sentence;
}

std::vector<Sentence> ReadSentences(std::string_view text)
{
    std::vector<Sentence> sentences;
    while (!text.empty())
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        if (end > 0 && text[0] != '#')
            sentences.push_back(ReadSentence(text.substr(0, end)));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return sentences;
}

// Without the candidates that have other tags than those given.
void KeepGiven(const Sentence& sentence, const CResultBuffer& all, CResultBuffer& kept)
{
    kept.Reset();
    for (std::size_t i = 0; i < all.size(); ++i)
    {
        kept.AddEojeol();
        for (const Candidate& candidate : all[i])
            if (std::ranges::equal(candidate.tags, sentence.tags[i]))
                kept.AddCandidate(candidate);
        // Nothing fits if the text gives no tags for this eojeol or if the analyser has no such
        // reading. Either way all candidates stay, so that a path through the sentence remains;
        // only the second case is reported.
        if (kept[i].empty())
        {
            if (!sentence.tags[i].empty())
                std::cerr << "text.txt: no analysis has these tags: " << datakit::Utf8(ResultString(all[i][0])) << "\n";
            for (const Candidate& candidate : all[i])
                kept.AddCandidate(candidate);
        }
    }
}

void CountMorphs(const std::vector<Candidate>& chosen, Counts& counts)
{
    int previous = tag::SentenceStart;
    for (std::size_t i = 0; i < chosen.size(); ++i)
    {
        // The texts of the morphemes follow each other, each with a zero at its end, in the order
        // of the tags.
        const char* text = chosen[i].morphs;
        for (std::size_t k = 0; k < chosen[i].tags.size(); ++k)
        {
            int id = chosen[i].tags[k];
            const bool isLast = k + 1 == chosen[i].tags.size();
            // An ECX at the end of an eojeol counts as such only before a PX. Otherwise it counts
            // as ECS, in the pairs of tags as well as for the morpheme.
            if (id == tag::ECX && isLast && (i + 1 == chosen.size() || chosen[i + 1].tags[0] != tag::PX))
                id = tag::ECS;
            ++(k == 0 ? counts.between : counts.inside)[{previous, id}];
            ++counts.tags[id];
            const std::string_view morph = text;
            std::string utf8 = datakit::Utf8(tg2ks(morph));
            // The tagger asks for 어 where 아 stands.
            for (const auto& [bright, dark] : {std::pair("아", "어"), {"았", "었"}})
                if ((p_e >> id & 1) && utf8.starts_with(bright))
                    utf8.replace(0, 3, dark);
            ++counts.morphemes[{utf8, id}];
            previous = id;
            text += morph.size() + 1;
        }
    }
    ++counts.between[{previous, tag::SentenceEnd}];
    ++counts.tags[tag::SentenceEnd];
}

Counts CountAll(const CompiledMorphology& compiled, std::vector<Sentence>& sentences)
{
    const datakit::KoreanFiles files = WriteMorphology(compiled.morphology);
    if (!LoadKTaggerEngine(datakit::InMemory(files)))
        throw std::runtime_error("the engine refuses its dictionaries");
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    const auto kept = std::make_unique<CResultBuffer>();
    Counts counts;
    // These count anew in each round, as `counts` begins empty. They go into the pairs alone and
    // not into counts.tags.
    for (const auto& pair : compiled.neighbours)
        counts.between[pair] += kNeighbours;
    for (Sentence& sentence : sentences)
    {
        AnalyzeSentence(*tagger->koma, sentence.text, sentence.eojeols, tagger->results);
        KeepGiven(sentence, tagger->results, *kept);
        // Choose works with the scores of this round's dictionary, so its path can change from
        // round to round even though the sentences don't.
        CountMorphs(tagger->path.Choose(*kept), counts);
    }
    EndKTaggerEngine();
    return counts;
}

void SetTagProbabilities(const Counts& counts, CompiledMorphology& compiled)
{
    Morphology& m = compiled.morphology;
    double all = 0;
    for (const auto& [id, count] : counts.tags)
        all += count;
    // Half a sighting is added for each tag, so one that was never seen still has a share above 0.
    // With no counts at all every tag gets 1 / tag::Count.
    const auto share = [&](int id) {
        const auto found = counts.tags.find(id);
        return ((found == counts.tags.end() ? 0 : found->second) + 0.5) / (all + 0.5 * int{tag::Count});
    };
    for (int id = 0; id < tag::Count; ++id)
        m.tags[id] = Score(share(id));

    const auto set = [&](const std::map<std::pair<int, int>, double>& seen, std::map<std::pair<int, int>, double>& scores) {
        std::map<int, double> sums;
        for (const auto& [pair, count] : seen)
            sums[pair.first] += count;
        for (const auto& [previous, sum] : sums)
            for (int id = 0; id < tag::Count; ++id)
            {
                const auto found = seen.find({previous, id});
                const double count = found == seen.end() ? 0 : found->second;
                // Unseen pairs get a score, too, if their second tag occurs in the text; within an
                // eojeol they must also be among the connections. A first tag without any pairs in
                // `seen` gets no scores here.
                if (count > 0 || (counts.tags.contains(id) && (&seen == &counts.between || m.connections.contains({previous, id}))))
                    scores[{previous, id}] = Score((count + kSmoothing * share(id)) / (sum + kSmoothing));
            }
    };
    // Pairs of the round before would otherwise stay, even if nothing supports them any more.
    m.tagsBetween.clear();
    m.tagsInside.clear();
    set(counts.between, m.tagsBetween);
    set(counts.inside, m.tagsInside);
    // A tag without an entry in `only` may have any neighbour. onlyBehind is asked with the second
    // tag of a pair, onlyBefore with the first.
    const auto isSeldom = [](const std::map<int, std::set<int>>& only, int id, int neighbour) {
        const auto found = only.find(id);
        return found != only.end() && !found->second.contains(neighbour);
    };
    for (auto& [pair, score] : m.tagsBetween)
        if (isSeldom(compiled.onlyBehind, pair.second, pair.first) || isSeldom(compiled.onlyBefore, pair.first, pair.second))
            score = Score(kSeldom);
}

// `weights` are the morphemes' first ones.
void SetMorphemeProbabilities(const Counts& counts, const std::map<std::string, Morphology::Morpheme>& weights, Morphology& m)
{
    // The sums are for each tag, so the probabilities of all morphemes with one tag add up to 1.
    // Two morphemes with weight 1, of which one was counted 8 times, get 0.9 and 0.1. Counted
    // morphemes that `weights` lacks are left out.
    std::map<int, double> sums;
    const auto countOf = [&](const std::string& text, int id, double weight) {
        const auto found = counts.morphemes.find({text, id});
        return weight + (found == counts.morphemes.end() ? 0 : found->second);
    };
    for (const auto& [text, morpheme] : weights)
        for (const auto& [id, weight] : morpheme.probabilities)
            sums[id] += countOf(text, id, weight);
    for (const auto& [text, morpheme] : weights)
        for (const auto& [id, weight] : morpheme.probabilities)
            m.morphemes[text].probabilities[id] = Score(countOf(text, id, weight) / sums[id]);
}

}

void LearnProbabilities(CompiledMorphology& compiled, std::string_view text)
{
    std::vector<Sentence> sentences = ReadSentences(text);
    // A copy, because the first round already replaces these weights by scores.
    const std::map<std::string, Morphology::Morpheme> weights = compiled.morphology.morphemes;
    Counts counts;
    // The first scores come without any text: all tags have equal shares, tagsBetween has just
    // these neighbours, and tagsInside is empty.
    for (const auto& pair : compiled.neighbours)
        counts.between[pair] += kNeighbours;
    for (int round = 0; round <= kRounds; ++round)
    {
        SetMorphemeProbabilities(counts, weights, compiled.morphology);
        SetTagProbabilities(counts, compiled);
        // The last pass only sets scores, so the dictionary ends with those from the final counts.
        if (round < kRounds)
            counts = CountAll(compiled, sentences);
    }
}

}
