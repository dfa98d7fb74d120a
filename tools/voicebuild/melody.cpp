#include "voicebuild/melody.h"

#include "voicebuild/tree_maker.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <string_view>
#include <utility>

namespace qlv::voicebuild {

using namespace datakit;
using langkit::SourceError;

namespace {

using Patterns = std::vector<std::string>;

// How labels show endings, see PhraseEnding in frontend/words/endings.h.
constexpr std::pair<std::string_view, char> kEndings[] = {
    {"breath", 'B'},      {"comma", 'C'},    {"semicolon", 'D'},     {"statement", 'S'},
    {"exclamation", 'E'}, {"question", 'Q'}, {"word-question", 'W'},
    {"asked", 'A'},       {"after-asked", 'F'}, {"long-after-asked", 'R'},
};

// And where a syllable stands. "Before" and "after" are its neighbours.
constexpr std::pair<std::string_view, std::string_view> kPlaces[] = {
    {"first", "*&1-*"},           {"beginning", "*&1-* *&2-* *&3-*"},
    {"last", "*-1#*"},            {"second-last", "*-2#*"},    {"third-last", "*-3#*"},
    {"stressed", "*/B:1-*"},      {"unstressed", "*/B:0-*"},   {"after-stressed", "*/A:1_*"},
    {"before-stressed", "*/C:1+*"}, {"before-unstressed", "*/C:0+*"}, {"last-stress", "*-0$*"},
};

Patterns PatternsFor(std::string_view word, std::size_t line)
{
    if (const auto place = std::ranges::find(kPlaces, word, &std::pair<std::string_view, std::string_view>::first); place != std::end(kPlaces))
        return langkit::SplitWords(place->second);
    const auto ending = std::ranges::find(kEndings, word, &std::pair<std::string_view, char>::first);
    if (ending == std::end(kEndings))
        throw SourceError(line, "\"" + std::string(word) + "\" is no end of a phrase and no place in it");
    return {std::string("*|") + ending->second + "/I:*"};
}

using Pdf = std::vector<float>;  // a mean and a precision for each window, then the weight of voice

bool IsVoiced(const Pdf& pdf) { return pdf.back() > 0.5f; }

Pdf Stretched(Pdf pdf, float range, float middle = kMiddle)
{
    pdf[0] = middle + range * (pdf[0] - middle);
    pdf[2] *= range;
    pdf[4] *= range;
    return pdf;
}

// The tree of one state, with other leaves for the syllables of some lines.
class CMelodyTree
{
public:
    CMelodyTree(VoiceStream& logF0, std::size_t state, const PitchedSounds& sounds)
        : m_questions(logF0.questions), m_old(logF0.trees[state]), m_state(state), m_sounds(sounds), m_tree(logF0.questions)
    {
    }

    // The voice comes and goes as it did, with the pitch that vowels have in the middle.
    VoiceTree MakeSteady(const VoiceTree& middle, float mean)
    {
        const Node pitch = Copy(middle, [&](const Pdf& pdf) {
            return m_tree.Leaf(IsVoiced(pdf) ? pdf : Pdf{mean, kPrecision, 0, kStillness, 0, kPrecision, 1});
        }, true);
        return m_tree.Finish(m_old.state, Copy(m_old, [&](const Pdf& pdf) { return IsVoiced(pdf) ? pitch : m_tree.Leaf(pdf); }));
    }

    VoiceTree Make(const Melody& melody)
    {
        Node node = Copy(m_old, [&](const Pdf& pdf) { return m_tree.Leaf(pdf); });
        for (const MelodyLine& line : std::views::reverse(melody))
        {
            Node yes = OfSyllable(line);
            for (const Patterns& condition : line.conditions)
                yes = m_tree.Ask(condition, yes, node);
            node = yes;
        }
        return m_tree.Finish(m_old.state, node);
    }

private:
    using Node = CTreeMaker::Node;

    static Patterns Names(const char* before, const Patterns& names, const char* after)
    {
        Patterns patterns;
        for (const std::string& name : names)
            patterns.push_back(before + name + after);
        return patterns;
    }

    // What a question is answered that asks for phones, if it is known whether it's a vowel.
    std::optional<bool> AnswerFor(const Patterns& patterns, bool isVowel) const
    {
        if (patterns == m_is_vowel)
            return isVowel;
        const auto isName = [](const std::string& pattern) { return pattern.starts_with("*-") && pattern.ends_with("+*") && pattern.find_first_of("?/#") == pattern.npos; };
        if (!std::ranges::all_of(patterns, isName) || !std::ranges::all_of(m_is_vowel, isName))
            return {};
        const auto among = [](const Patterns& all) { return [&all](const std::string& pattern) { return std::ranges::find(all, pattern) != all.end(); }; };
        if (isVowel ? std::ranges::none_of(patterns, among(m_is_vowel)) : std::ranges::all_of(patterns, among(m_is_vowel)))
            return false;
        return isVowel && std::ranges::all_of(m_is_vowel, among(patterns)) ? std::optional(true) : std::nullopt;
    }

    // What a line makes of the phones of a syllable, by their places in it.
    Node OfSyllable(const MelodyLine& line)
    {
        constexpr float kVowelBeforeCoda = 0.7f;  // of the rime
        const Patterns lastOfSyllable = {"*@?_1/*", "*@??_1/*"}, firstOfSyllable = {"*@1_*"};

        const Node coda = At(line, false, kVowelBeforeCoda, 1), onset = At(line, false, 0, 0);
        const Node consonant = m_tree.Ask(firstOfSyllable, onset, m_tree.Ask(lastOfSyllable, coda, m_tree.Ask(Names("*^", m_sounds.vowels, "-*"), coda, onset)));
        const Node whole = At(line, true, 0, 1), beforeCoda = m_tree.Ask(m_sounds.Follow(), At(line, true, 0, kVowelBeforeCoda), whole);
        return m_tree.Ask(m_is_vowel, m_tree.Ask(lastOfSyllable, whole, beforeCoda), consonant);
    }

    // All leaves for a phone that lasts from one time of the rime to another. Before it, the pitch comes from
    // where the neighbours are.
    Node At(const MelodyLine& line, bool isVowel, float from, float to)
    {
        const float value = kSemitone * PitchAt(line.contour, from + (to - from) * (static_cast<float>(m_state) + 0.5f) / kStates);
        return Copy(m_old, [&](const Pdf& pdf) {
            if (!line.is_own)
                return m_tree.Leaf({kMiddle + value, to > 0 ? kPrecision : kAnyValue, 0, kStillness, 0, kPrecision, IsVoiced(pdf) ? 1.0f : 0.0f});
            Pdf changed = Stretched(pdf, line.range);
            changed[0] += value;
            return m_tree.Leaf(changed);
        }, isVowel);
    }

    // A tree, or what vowels or other phones reach of it, with something else for each of its leaves. What becomes
    // the same is stored once.
    Node Copy(const VoiceTree& tree, const std::function<Node(const Pdf&)>& change, std::optional<bool> isVowel = {})
    {
        const auto leaf = [&](int child) { return change(tree.pdfs[static_cast<std::size_t>(child - 1)]); };
        if (tree.nodes.empty())
            return leaf(1);
        std::map<int, Node> done;
        const auto child = [&](int id) { return id > 0 ? leaf(id) : done.at(id); };
        for (const VoiceNode& node : std::views::reverse(tree.nodes))
        {
            const Patterns patterns = m_questions[node.question].patterns;
            const std::optional<bool> answer = isVowel ? AnswerFor(patterns, *isVowel) : std::nullopt;
            done[node.id] = answer ? child(*answer ? node.yes : node.no) : m_tree.Ask(patterns, child(node.yes), child(node.no));
        }
        return done.at(0);
    }

    std::vector<VoiceQuestion>& m_questions;
    const VoiceTree& m_old;
    std::size_t m_state;
    const PitchedSounds& m_sounds;
    const Patterns m_is_vowel = Names("*-", m_sounds.vowels, "+*");
    CTreeMaker m_tree;
};

}

MelodyLine ReadMelody(const langkit::SourceLine& line)
{
    MelodyLine read;
    for (const std::string& word : langkit::SplitWords(line.left))
    {
        Patterns& patterns = read.conditions.emplace_back();
        if (word.starts_with('"'))
            patterns.push_back(langkit::Unquote(word));
        else
            for (const auto part : std::views::split(word, '|'))
                std::ranges::copy(PatternsFor(std::string_view(part.begin(), part.end()), line.number), std::back_inserter(patterns));
    }
    std::vector<std::string> numbers = langkit::SplitWords(line.right);
    if (!numbers.empty() && numbers[0] == "own")
    {
        read.is_own = true;
        numbers.erase(numbers.begin());
        if (!numbers.empty() && numbers[0].starts_with('x'))
        {
            read.range = langkit::ToNumber<float>(numbers[0].substr(1), line.number);
            numbers.erase(numbers.begin());
        }
        if (numbers.size() == 1)
            numbers.resize(read.contour.size(), numbers[0]);
    }
    if (read.conditions.empty() || numbers.size() != read.contour.size())
        throw SourceError(line.number, "expected syllables and five numbers, or \"own\" and one");
    std::ranges::transform(numbers, read.contour.begin(), [&](const std::string& number) { return langkit::ToNumber<float>(number, line.number); });
    return read;
}

namespace {

// Of all leaves with a voice.
float MeanPitch(const VoiceStream& logF0)
{
    float sum = 0, count = 0;
    for (const VoiceTree& tree : logF0.trees)
        for (const Pdf& pdf : tree.pdfs)
            if (IsVoiced(pdf))
            {
                sum += pdf[0];
                ++count;
            }
    return sum / count;
}

}

void SteadyPitch(VoiceStream& logF0, const PitchedSounds& sounds)
{
    const VoiceTree middle = logF0.trees[logF0.trees.size() / 2];
    const float mean = MeanPitch(logF0);
    for (std::size_t state = 0; state < logF0.trees.size(); ++state)
        logF0.trees[state] = CMelodyTree(logF0, state, sounds).MakeSteady(middle, mean);
}

void StretchPitch(VoiceStream& logF0, float range)
{
    const float mean = MeanPitch(logF0);
    for (VoiceTree& tree : logF0.trees)
        for (Pdf& pdf : tree.pdfs)
            pdf = Stretched(std::move(pdf), range, mean);
}

void WriteMelody(VoiceStream& logF0, const Melody& melody, const PitchedSounds& sounds)
{
    for (std::size_t state = 0; state < logF0.trees.size(); ++state)
        logF0.trees[state] = CMelodyTree(logF0, state, sounds).Make(melody);
}

void ReadPause(const langkit::SourceLine& line, Pauses& pauses)
{
    if (std::ranges::find(kEndings, line.left, &std::pair<std::string_view, char>::first) == std::end(kEndings))
        throw SourceError(line.number, "no pause follows a \"" + line.left + "\"");
    pauses[line.left] = langkit::ToNumber<float>(line.right, line.number);
}

void WritePauses(VoiceStream& durations, const Pauses& pauses, bool hasEvenStates)
{
    constexpr float kFrame = 5, kNormalSpeed = 0.9f;

    for (VoiceTree& tree : durations.trees)
        for (const auto& [ending, length] : pauses)
        {
            const std::size_t states = tree.pdfs.at(0).size() / 2;
            std::vector<float> pdf(2 * states, 1);
            if (hasEvenStates)
                std::fill_n(pdf.begin(), states, length / kFrame / static_cast<float>(states));
            else
                pdf[states / 2] = length / kFrame / kNormalSpeed - static_cast<float>(states - 1);
            tree.pdfs.push_back(std::move(pdf));
            for (VoiceNode& node : tree.nodes)
            {
                --node.id;
                for (int* const child : {&node.yes, &node.no})
                    *child -= *child <= 0;
            }
            const int old = tree.nodes.empty() ? 1 : -1;  // the tree was one leaf, or more
            tree.nodes.insert(tree.nodes.begin(), {.id = 0, .question = durations.questions.size(), .no = old, .yes = static_cast<int>(tree.pdfs.size())});

            VoiceQuestion question{.name = "Pause_" + ending, .patterns = {}};
            for (const char* const name : {"sp", "lp", "pau"})
                question.patterns.push_back(std::string("*-") + name + '+' + PatternsFor(ending, 0)[0]);
            durations.questions.push_back(std::move(question));
        }
}

}
