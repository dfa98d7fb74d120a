/*
 * Prepares what a Mandarin voice needs: questions that fit its labels, the phones of its
 * syllables, a tree of durations and a model of phrase breaks. Questions are translated pattern by
 * pattern through a table, in place, so the trees that use them need no change. The durations come
 * from fixed milliseconds by kind of sound, tone and following pause; their questions are written
 * in the usual form, which the same table can translate. The break model turns weighted words
 * beside a possible pause into CRF features.
 */
#include "voicebuild/mandarin.h"

#include "datakit/mandarin/crf.h"
#include "langkit/source.h"
#include "util/ascii.h"
#include "voicebuild/recipe.h"
#include "voicebuild/tree_maker.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <string_view>
#include <utility>

namespace qlv::voicebuild {

using datakit::VoiceQuestion;
using datakit::VoiceStream;

namespace {

using Patterns = std::vector<std::string>;

// "N" is a name or a number. The first row that fits a pattern counts.
struct MandarinQuestion
{
    // The forms in "here" are alternatives, and a label has to match just one of them. Slots that
    // a row does not need stay empty and are skipped.
    std::string_view usual;
    std::array<std::string_view, 5> here;
};
constexpr MandarinQuestion kMandarinQuestions[] = {
    {"*-N+*/B:0-*", {"*-N+*/5_*"}},                                         // a phone in an unstressed syllable
    {"*-N+*/B:1-*", {"*-N+*/1_*", "*-N+*/2_*", "*-N+*/3_*", "*-N+*/4_*"}},
    {"*|N/I:*", {"*/E:N"}},                                                 // how the phrase ends
    {"*-sp+*|N/I:*", {"*-sp+*/E:N"}},                                       // the pause behind it
    {"*|N/C:*", {"*-N+*", "*+N=*"}},                                        // the syllable's vowel
    {"*^N-*", {"*^N-*"}},
    {"*+t=*", {"*+t=?" "?/*"}},                                                // not a pause, see below
    {"*+sp=*", {"*+sp=*", "*+t=?/*"}},
    {"*+N=*", {"*+N=*"}},
    {"*=N@*", {"*=N/*"}},
    {"*/B:N-*", {"*/N_*"}},                                                 // the tone
    {"*@1_*", {"*/x_*"}},                                                   // a syllable's first phone
    {"*_1/A:*", {"*/1_*", "*/2_*", "*/3_*", "*/4_*", "*/5_*"}},             // its last one
    {"*&1-*", {"*/S:1@*/U:1=*"}},                                           // the first syllable of a phrase
    {"*&N-*", {"*/U:N=*"}},
    {"*-1#*", {"*@1_?/U:*=1_*"}},                                           // the last one
    {"*-N+*", {"*-N+*"}},
    {"N^*", {"N^*"}},
};

// What "N" stands for; nothing if the pattern is another one.
std::optional<std::string> NameIn(std::string_view pattern, std::string_view form)
{
    // A form without "N" has to equal the whole pattern. It then gives an empty name, which still
    // counts as a fit, unlike nullopt.
    const std::size_t at = form.find('N');
    if (at == form.npos)
        return pattern == form ? std::optional<std::string>("") : std::nullopt;
    const std::string_view before = form.substr(0, at), after = form.substr(at + 1);
    // The name needs at least one character. This also keeps the text before and after it from
    // overlapping, and the subtraction below from wrapping around.
    if (pattern.size() <= before.size() + after.size() || !pattern.starts_with(before) || !pattern.ends_with(after))
        return {};
    const std::string_view name = pattern.substr(before.size(), pattern.size() - before.size() - after.size());
    // A name with a wildcard or separator means that the pattern asks for more than this form
    // does: "*-a^*" ends like "N^*", but "*-a" is no name.
    return name.find_first_of("*/:@^+=&|#_-") == name.npos ? std::optional<std::string>(name) : std::nullopt;
}

Patterns Translate(std::string_view pattern)
{
    if (pattern.find("/S:") != pattern.npos || pattern.find("/3_") != pattern.npos)
        return {std::string(pattern)};  // meant for these labels
    for (const MandarinQuestion& translation : kMandarinQuestions)
        if (const auto name = NameIn(pattern, translation.usual))
        {
            Patterns patterns;
            // These labels write the phone "xi" as "x", so "*-xi+*" becomes "*-x+*". A usual
            // question about "x" must not find that phone, and gives no pattern at all.
            for (const std::string_view form : translation.here)
                if (!form.empty() && *name != "x" && *name != "X")
                {
                    patterns.emplace_back(form);
                    if (const std::size_t at = form.find('N'); at != form.npos)
                        patterns.back().replace(at, 1, *name == "xi" ? "x" : *name);
                }
            return patterns;
        }
    return {};
}

}

void AskMandarinLabels(VoiceStream& stream)
{
    for (VoiceQuestion& question : stream.questions)
    {
        Patterns all;
        for (const std::string& pattern : question.patterns)
            std::ranges::copy(Translate(pattern), std::back_inserter(all));
        // Different patterns can come to the same: "*-a+*" and "*|a/C:*" both give "*-a+*".
        std::ranges::sort(all);
        all.erase(std::ranges::unique(all).begin(), all.end());
        // Nodes refer to questions by their index, so a question with nothing left must stay in
        // its place. Without wildcards, "never" fits no real label, and the answer is no.
        question.patterns = all.empty() ? Patterns{"never"} : std::move(all);
    }
}

std::set<std::string> PhonesOfSyllables(std::string_view source)
{
    std::set<std::string> phones = {"rr"};  // at the end of a syllable
    for (const langkit::SourceSection& section : langkit::ReadSource(std::string("[syllables]\n").append(source)))
        for (const langkit::SourceLine& line : section.lines)
        {
            // Long rows go on without a "=".
            if (line.has_right && line.left != "-")
                phones.insert(line.left == "x" ? "xi" : line.left);
            // A row without "=" has its finals on the left. At most two characters of each are
            // kept, so "ang" would count as "an"; those that start with "-" are left out.
            for (const std::string& final : langkit::SplitWords(line.has_right ? line.right : line.left))
                if (final[0] != '-')
                    phones.insert(final.substr(0, 2));
        }
    return phones;
}

// "ah" becomes "EAH". The durations below know English vowels by this "E".
std::string EnglishPhoneInMandarin(std::string phoneme)
{
    std::ranges::transform(phoneme, phoneme.begin(), util::AsciiCapital<char>);
    return 'E' + phoneme;
}

VoiceStream MakeMandarinDurations(const std::vector<TimedSound>& sounds)
{
    using Node = CTreeMaker::Node;
    using Shares = std::array<float, 5>;
    // Each row adds up to 1, so it divides a sound's length without changing it.
    constexpr Shares kShares = {0.10f, 0.22f, 0.30f, 0.24f, 0.14f};       // of the states
    constexpr Shares kSharesOfThree = {0.24f, 0.19f, 0.19f, 0.24f, 0.14f};
    constexpr float kFrame = 5, kNormalSpeed = 0.9f;                      // ms; the engine speaks so much of what is stored
    constexpr float kBeforePause = 1.3f;

    VoiceStream stream;
    CTreeMaker tree(stream.questions);
    const auto leaf = [&](float milliseconds, const Shares& shares) {
        std::vector<float> pdf;
        // Gives frames: the third state of a 65 ms stop gets 65 * 0.30 / 5 / 0.9, about 4.33.
        for (const float share : shares)
            pdf.push_back(milliseconds * share / kFrame / kNormalSpeed);
        // Five lengths are followed by five ones, one for each state.
        pdf.resize(2 * pdf.size(), 1.0f);
        return tree.Leaf(pdf);
    };
    const auto rime = [&](float milliseconds, const Shares& shares) {
        const auto byTone = [&](float length) {
            Node node = leaf(length, shares);
            // Each round puts one more tone in front of the tree so far; what is asked for by
            // none, as tone 1, keeps the full length. A rime of 155 ms in tone 5 before a pause
            // gets 155 * 1.3 * 0.6, about 121 ms.
            for (const auto& [tone, factor] : {std::pair{"2", 1.03f}, {"3", 0.97f}, {"4", 0.93f}, {"5", 0.6f}})
                node = tree.Ask({std::string("*/B:") + tone + "-*"}, leaf(length * factor, shares), node);
            return node;
        };
        return tree.Ask({"*+sp=*", "*+pau=*"}, byTone(milliseconds * kBeforePause), byTone(milliseconds));
    };

    enum Kind { Hiss, Stop, Sonorant, EnglishVowel, Rime, LongRime };
    const auto kindOf = [](const TimedSound& sound) {
        const SoundKind kind = KindOf(sound.ipa);
        if (kind == SoundKind::Vowel)
            return sound.phoneme.starts_with('E') ? EnglishVowel : sound.has_three_parts ? LongRime : Rime;
        const bool isStop = std::string_view("ptk").find(sound.ipa[0]) != std::string_view::npos;
        // Affricates start like stops but count as hisses: "ts" gets 90 ms, not 65. The hisses are
        // strings because most of them take several bytes in UTF-8.
        const bool isAffricate = std::ranges::any_of(std::array{"s", "ʂ", "ɕ", "ʃ"}, [&](const char* hiss) { return sound.ipa.find(hiss) != std::string::npos; });
        return kind == SoundKind::Voiced ? Sonorant : isStop && !isAffricate ? Stop : Hiss;
    };
    const auto ask = [&](Kind kind, Node yes, Node no) {
        Patterns patterns;
        for (const TimedSound& sound : sounds)
            if (kindOf(sound) == kind)
                patterns.push_back("*-" + sound.phoneme + "+*");
        return tree.Ask(patterns, yes, no);
    };
    // The tree grows from its leaves up, so what is asked last here is answered first: pauses,
    // then rimes, and stops at the end. "Hiss" has no question; its 90 ms are for whatever is left
    // over.
    Node root = ask(Stop, leaf(65, kShares), leaf(90, kShares));
    root = ask(Sonorant, leaf(60, kShares), root);
    root = ask(EnglishVowel, leaf(110, kShares), root);
    root = ask(Rime, rime(155, kShares), root);
    root = ask(LongRime, rime(190, kSharesOfThree), root);
    root = tree.Ask({"*-sp+*"}, leaf(180, kShares), root);
    root = tree.Ask({"*-pau+*"}, leaf(300, kShares), root);
    // One tree is enough, as each leaf holds the lengths of all five states.
    stream.trees.push_back(tree.Finish(2, root));
    return stream;
}

datakit::Bytes CompileBreaks(std::string_view source)
{
    // What the module calls the places, see CHINESE_PredictPhraseBreak.
    constexpr std::pair<std::string_view, char> kPlaces[] = {{"second before", 'a'}, {"before", 'b'},      {"word", 'c'},
                                                             {"next", 'd'},          {"second next", 'e'}, {"third next", 'f'}};
    const std::string kNone = "1", kPause = "3", kStart = "O";

    std::vector<datakit::CrfFeature> features;
    for (const langkit::SourceSection& section : langkit::ReadSource(source))
    {
        const auto place = std::ranges::find(kPlaces, section.title, &std::pair<std::string_view, char>::first);
        // A mistyped title has to stop the work, or its words would be lost without notice.
        if (place == std::end(kPlaces) && section.title != "always")
            throw langkit::SourceError(section.number, "[" + section.title + "] is no place beside a word");
        // The place's letter goes before the word: "ab = 2" under "[word]" becomes the feature
        // "cab" with weight 2. Weights are given to "3" alone, so a positive one speaks for a
        // pause and a negative one against it. Under "[always]" the left side is ignored, and the
        // weight goes to the step from "O" to "3".
        for (const langkit::SourceLine& line : section.lines)
            features.push_back({place == std::end(kPlaces) ? "@@@edge=" + kStart : place->second + line.left,
                                {{kPause, langkit::ToNumber<float>(line.right, line.number)}}});
    }
    return datakit::WriteCrf({kNone, kPause, kStart}, features);
}

}
