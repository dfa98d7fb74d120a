#include "voicebuild/tones.h"

#include "voicebuild/tree_maker.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <ranges>
#include <utility>

namespace qlv::voicebuild {

using namespace datakit;
using langkit::SourceError;

namespace {


using Patterns = std::vector<std::string>;

Patterns Around(const char* before, const std::vector<std::string>& names, const char* after)
{
    Patterns patterns;
    for (const std::string& name : names)
        patterns.push_back(before + name + after);
    return patterns;
}

// A pause follows, or only the end of the syllable stands between.
Patterns BeforePause()
{
    Patterns patterns = Around("*+", {"pau", "sp", "lp"}, "=*");
    std::ranges::copy(Around("*=", {"pau", "sp", "lp"}, "@*"), std::back_inserter(patterns));
    return patterns;
}

std::string WithTone(const std::string& pattern, const std::string& tone)
{
    std::string result = pattern;
    return result.replace(pattern.find('T'), 1, tone);
}

// The pitch of one state of a phone, by all that labels tell.
class CPitchState
{
public:
    CPitchState(const Tones& tones, const PitchedSounds& sounds, int state, CTreeMaker& tree)
        : m_tones(tones), m_sounds(sounds), m_state(state), m_tree(tree) {}

    CTreeMaker::Node Make()
    {
        constexpr float kVowelBeforeCoda = 0.65f;  // of the rime

        if (m_tones.has_whole_rimes)
            return m_tree.Ask(Around("*-", m_sounds.vowels, "+*"), OfRime(0, 1),
                              m_tree.Ask(Around("*-", m_sounds.other_voiced, "+*"), Leaf(0, true, kAnyValue), Leaf(0, false)));

        const Patterns lastOfSyllable = {"*@?_1/*", "*@??_1/*"}, firstOfSyllable = {"*@1_*"};
        const Node whole = OfRime(0, 1);
        const Node vowel = m_tree.Ask(lastOfSyllable, whole, m_tree.Ask(m_sounds.Follow(), OfRime(0, kVowelBeforeCoda), whole));
        const auto coda = OfRime(kVowelBeforeCoda, 1), onset = BeforeRime();

        // A second vowel, or what stands behind one, ends the rime; what comes then stays there.
        const Patterns behindVowel = Around("*^", m_sounds.vowels, "-*");
        const auto afterVowel = [&](Node rest) { return m_tree.Ask(firstOfSyllable, rest, m_tree.Ask(behindVowel, coda, rest)); };
        const Node consonant = m_tree.Ask(firstOfSyllable, onset, m_tree.Ask(behindVowel, coda, m_tree.Ask(lastOfSyllable, OfRime(1, 1), onset)));
        const Node voiced = m_tree.Ask(Around("*-", m_sounds.other_voiced, "+*"), consonant, Leaf(0, false));
        return m_tree.Ask(Around("*-", m_sounds.vowels, "+*"), afterVowel(vowel), voiced);
    }

private:
    using Node = CTreeMaker::Node;
    using ByContour = std::function<Node(const Contour&)>;
    using ByLevel = std::function<Node(float)>;

    // Value, slope and curvature, then the weight of voice.
    Node Leaf(float semitones, bool isVoiced, float precision = kPrecision)
    {
        // Steps that nobody hears would only make the tree larger.
        const float heard = std::round(semitones * 10) / 10;
        return m_tree.Leaf({kMiddle + kSemitone * heard, precision, 0, kStillness, 0, kPrecision, isVoiced ? 1.0f : 0.0f});
    }

    Node OfRime(float from, float to)
    {
        const float time = from + (to - from) * (static_cast<float>(m_state) + 0.5f) / kStates;
        return AskTone([&](const Contour& contour) {
            return AskPhrase([&](float shift) { return AskToneBefore(PitchAt(contour, time), time, shift); });
        });
    }

    // From where the tone before ended to where this one begins.
    Node BeforeRime()
    {
        const float share = (static_cast<float>(m_state) + 1) / (kStates + 1);
        return AskTone([&](const Contour& contour) {
            return AskPhrase([&](float shift) {
                return AskEndBefore(contour[0], [&](float end) { return Leaf(end + share * (contour[0] - end) + shift, true); });
            });
        });
    }

    Node AskTone(const ByContour& next)
    {
        Node node = next({});
        for (auto line = m_tones.lines.rbegin(); line != m_tones.lines.rend(); ++line)
        {
            Node yes = next(line->contour);
            for (const Patterns& condition : line->conditions)
                yes = m_tree.Ask(condition, yes, node);
            node = yes;
        }
        return node;
    }

    // A phrase sinks, more slowly the longer it lasts.
    Node AskPhrase(const ByLevel& next)
    {
        struct Place
        {
            float shift;
            Patterns syllables;
        };
        static const Place kSinking[] = {
            {0, {"*&1-*"}},
            {-0.4f, {"*&2-*", "*&3-*"}},
            {-0.9f, {"*&4-*", "*&5-*", "*&6-*"}},
            {-1.4f, {"*&7-*", "*&8-*", "*&9-*", "*&10-*", "*&11-*", "*&12-*"}},
            {-2, {"*&1?-*", "*&2?-*", "*&3?-*"}},
        };
        Node node = next(0);
        for (const Place& place : std::views::reverse(kSinking))
            node = m_tree.Ask(place.syllables, next(place.shift), node);
        return node;
    }

    // The tone before pulls a little at the beginning of this one.
    Node AskToneBefore(float semitones, float time, float shift)
    {
        constexpr float kMostPull = 0.8f;

        const float pull = time < 0.2f ? 0.12f : time < 0.4f ? 0.05f : 0;
        if (pull == 0)
            return Leaf(semitones + shift, true);
        return AskEndBefore(semitones, [&](float end) {
            return Leaf(semitones + std::clamp(pull * (end - semitones), -kMostPull, kMostPull) + shift, true);
        });
    }

    // Where the tone before ended; at the beginning of a phrase `otherwise`.
    Node AskEndBefore(float otherwise, const ByLevel& next)
    {
        Node node = next(otherwise);
        if (m_tones.before.empty())
            return node;
        std::vector<std::string> known;
        for (auto line = m_tones.lines.rbegin(); line != m_tones.lines.rend(); ++line)
            if (!line->tone.empty() && std::ranges::find(known, line->tone) == known.end())
            {
                // Its last line is the one that asks least.
                known.push_back(line->tone);
                node = m_tree.Ask({WithTone(m_tones.before, line->tone)}, next(line->contour.back()), node);
            }
        return m_tree.Ask({"*&1-*"}, next(otherwise), node);
    }

    const Tones& m_tones;
    const PitchedSounds& m_sounds;
    int m_state;
    CTreeMaker& m_tree;
};

}

std::vector<std::string> PitchedSounds::Follow() const
{
    Patterns patterns = Around("*+", vowels, "=*");
    std::ranges::copy(Around("*+", other_voiced, "=*"), std::back_inserter(patterns));
    return patterns;
}

float PitchAt(const Contour& contour, float time)
{
    const float place = std::clamp(time * 5 - 0.5f, 0.0f, 4.0f);
    const auto first = std::min(static_cast<std::size_t>(place), std::size_t{3});
    return contour[first] + (place - static_cast<float>(first)) * (contour[first + 1] - contour[first]);
}

void ReadTone(const langkit::SourceLine& line, Tones& tones)
{
    ToneLine tone;
    const std::vector<std::string> words = langkit::SplitWords(line.left);
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        const std::string& word = words[i];
        if (word == "before" || word == "after")
        {
            if (++i == words.size())
                throw SourceError(line.number, "\"" + word + "\" needs a tone or \"pause\"");
            if (words[i] == "pause")
                tone.conditions.push_back(word == "before" ? BeforePause() : Patterns{"*&1-*"});
            else if (const std::string& pattern = word == "before" ? tones.after : tones.before; pattern.find('T') != std::string::npos)
                tone.conditions.push_back({WithTone(pattern, words[i])});
            else
                throw SourceError(line.number, "the labels of this language don't tell the tones beside");
        }
        else if (word.starts_with('"'))
            tone.conditions.push_back({langkit::Unquote(word)});
        else
        {
            if (!tone.tone.empty())
                throw SourceError(line.number, "a line is for one tone");
            tone.tone = word;
            tone.conditions.push_back({WithTone(tones.here, word)});
        }
    }
    const std::vector<std::string> numbers = langkit::SplitWords(line.right);
    if (tone.conditions.empty() || numbers.size() != tone.contour.size())
        throw SourceError(line.number, "expected a tone and five numbers");
    std::ranges::transform(numbers, tone.contour.begin(), [&](const std::string& number) { return langkit::ToNumber<float>(number, line.number); });
    tones.lines.push_back(std::move(tone));
}

VoiceStream MakeToneTrees(const Tones& tones, const PitchedSounds& sounds)
{
    VoiceStream stream;
    for (int state = 0; state < kStates; ++state)
    {
        CTreeMaker tree(stream.questions);
        const auto root = CPitchState(tones, sounds, state, tree).Make();
        stream.trees.push_back(tree.Finish(state + 2, root));
    }
    return stream;
}

void KnowTones(VoiceStream& stream, const Tones& tones)
{
    std::vector<std::string> stressed;
    for (const ToneLine& line : tones.lines)
        if (!line.tone.empty() && line.tone != "0" && std::ranges::find(tones.unstressed, line.tone) == tones.unstressed.end() &&
            std::ranges::find(stressed, line.tone) == stressed.end())
            stressed.push_back(line.tone);

    // Where the tone stands elsewhere, that of the stress is 0 in all syllables, and all are full.
    const bool hasStress = tones.here.find("/B:") == std::string::npos;
    if (hasStress)
        stressed = {"0"};

    const auto isWordAt = [](const std::string& text, std::size_t at) {
        const auto isAlone = [&](std::size_t place) { return place >= text.size() || std::isalnum(static_cast<unsigned char>(text[place])) == 0; };
        return isAlone(at + 1) && isAlone(at - 1);
    };
    for (VoiceQuestion& question : stream.questions)
    {
        Patterns all = question.patterns;
        for (const std::string& pattern : question.patterns)
        {
            for (const char* const field : {"/A:", "/B:", "/C:"})
                if (const std::size_t at = pattern.find(field); at != std::string::npos && at + 4 < pattern.size() && (pattern[at + 3] == '1' || pattern[at + 3] == '0'))
                {
                    if (hasStress && pattern[at + 3] == '0')
                        std::erase(all, pattern);
                    for (const std::string& tone : pattern[at + 3] == '1' ? stressed : tones.unstressed)
                        all.push_back(std::string(pattern).replace(at + 3, 1, tone));
                }
            // Nothing is "X" here, or 0.
            if (const std::size_t at = pattern.find('x'); at != std::string::npos && isWordAt(pattern, at))
                for (const char* const nothing : {"X", "0"})
                    all.push_back(std::string(pattern).replace(at, 1, nothing));
        }
        std::ranges::sort(all);
        all.erase(std::ranges::unique(all).begin(), all.end());
        question.patterns = std::move(all);
    }
}

}
