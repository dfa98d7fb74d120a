/*
 * Finds what is heard of Korean text by asking decision trees instead of rules. A first pass asks
 * one tree for whole words and fills in their sounds; a second asks another tree, model by model,
 * for the letters that are still open. Both passes share a row with one place for each letter, and
 * a place that is filled isn't written again. What no tree knows is appended as written. The words
 * must come first, since they may also change a letter that the second pass then reads.
 */
#include "lang/eastasian/korean_sound_trees.h"

#include "frontend/data/decision_tree.h"
#include "frontend/data/resources.h"

#include <algorithm>
#include <array>
#include <optional>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// The models that the trees hold, by name.
constexpr const char* kWordModel = "E";
constexpr const char* kStartModel = "sCV";
// For last consonants: at a seam of nouns, at the end, before a border, and for the second try in
// ReadLetters.
constexpr const char* kFinalModel = "JongSung";
constexpr const char* kSyllableModel = "CV";
constexpr const char* kAnyModel = "";

class CTreeScan
{
public:
    CTreeScan(const SoundTrees& trees, KoreanLetters& letters) : m_trees(trees), m_letters(letters), m_sounds(letters.count, u'\0') {}

    std::uint32_t Run(std::u16string& spoken)
    {
        if (const std::uint32_t result = ReadWords())
            return result;
        if (const std::uint32_t result = ReadLetters())
            return result;
        // Reached only if both passes went through, so with a code nothing is appended.
        for (std::size_t i = 0; i < m_letters.count; ++i)
            spoken += m_sounds[i] ? m_sounds[i] : m_letters.codes[i];
        return 0;
    }

private:
    char16_t Code(std::size_t i) const { return m_letters.codes[i]; }
    std::uint8_t Tag(std::size_t i) const { return static_cast<std::uint8_t>(m_letters.tags[i]); }
    // Looks at the next letter, too, so callers first make sure that there is one.
    bool AreNouns(std::size_t i) const { return Tag(i) == Tag(i + 1) && (Tag(i) == kNounTag || Tag(i) == kOtherNounTag); }
    bool BeginsMorpheme(std::size_t i) const { return m_letters.begins[i] != 0; }

    // What the tree says for the letters from `at` on; nothing if it doesn't know them.
    std::optional<std::string_view> Ask(const CDecisionTree& tree, std::size_t at, const char* model) const
    {
        // A tree sees 15 letters before `at`, the one there and 23 behind it. Their codes are the
        // features 0 to 38, their tags 39 to 77, and the model is 78.
        constexpr std::size_t kBefore = 15, kSeen = 39, kModel = 2 * kSeen;

        std::array<TreeFeature, kModel + 1> features;
        // Places outside the text keep an empty feature: with `at` 3, the first letter is feature
        // 12 and those before it are empty. The sum is tested as well, because the subtraction
        // wraps below 0.
        for (std::size_t i = 0; i < kSeen; ++i)
            if (const std::size_t place = at + i - kBefore; at + i >= kBefore && place < m_letters.count)
            {
                features[i] = std::uint32_t{Code(place)};
                features[kSeen + i] = std::uint32_t{Tag(place)};
            }
        features[kModel] = model;
        std::string_view answer;
        return tree.Do(answer, features) == 0 ? std::optional(answer) : std::nullopt;
    }

    // The names before a "#". No more than there are letters left.
    std::u16string SoundsIn(std::string_view answer, std::size_t at) const
    {
        std::string names(answer.substr(0, answer.find('#')));
        std::ranges::replace(names, '\0', ' ');
        const std::vector<std::uint16_t> ids = m_trees.phonemes.FindAll(names);
        std::u16string sounds(ids.begin(), ids.end());
        // Callers write as many places from `at` on as there are sounds, which must not reach past
        // the last letter.
        return sounds.substr(0, m_letters.count - at);
    }

    bool IsFree(std::size_t at, std::size_t length) const
    {
        return std::all_of(m_sounds.begin() + static_cast<std::ptrdiff_t>(at), m_sounds.begin() + static_cast<std::ptrdiff_t>(at + length), [](char16_t s) { return s == 0; });
    }

    std::uint32_t ReadWords()
    {
        constexpr std::string_view kBorders = "pqrs";

        for (std::size_t at = 0; at < m_letters.count;)
        {
            // The tag of the letter before tells the border here, not its code.
            const bool beginsWord = at == 0 || kBorders.find(m_letters.tags[at - 1]) != kBorders.npos;
            const auto answer = beginsWord ? Ask(m_trees.words, at, kWordModel) : std::nullopt;
            if (!answer)
            {
                ++at;
                continue;
            }
            if (answer->empty())
                return kEmptyTreeAnswer;
            std::u16string sounds = SoundsIn(*answer, at);
            if (sounds.empty() || !IsFree(at, sounds.size()))
            {
                ++at;
                continue;
            }
            // The last consonant still depends on what follows the word.
            if (IsConsonant(sounds.back()) || sounds.back() == kNoFinal)
            {
                // Goes into the letters and not into the sounds, so its place stays open for
                // ReadLetters. Of nine sounds at 4, eight fill 4 to 11 and the ninth replaces the
                // letter at 12.
                m_letters.codes[at + sounds.size() - 1] = sounds.back();
                sounds.pop_back();
            }
            m_sounds.replace(at, sounds.size(), sounds);
            // If the only sound was a last consonant, none is left, and without the 1 the loop
            // would stay here for ever.
            at += std::max<std::size_t>(sounds.size(), 1);
        }
        return 0;
    }

    // The models in their order, each where it may be asked.
    std::optional<std::string_view> AskModels(std::size_t at) const
    {
        // Needs at least one letter, which holds as ReadLetters asks only for places within the
        // text.
        const std::size_t last = m_letters.count - 1;
        const bool isFinal = at >= 2 && IsConsonant(Code(at)) && IsVowel(Code(at - 1)) && IsConsonant(Code(at - 2));
        // All conditions are worked out before a tree is asked, so each guards its own look at a
        // neighbour: at < last before at + 1, at > 0 before at - 1. The first model with an answer
        // wins, so kAnyModel leaves the last line only what it doesn't know.
        const struct { const char* model; bool applies; } kModels[] = {
            {kStartModel, at == 0},
            {kFinalModel, at < last && BeginsMorpheme(at + 1) && AreNouns(at)},
            {kSyllableModel, at > 0 && BeginsMorpheme(at) && AreNouns(at - 1)},
            {kFinalModel, at == last && isFinal},
            {kAnyModel, true},
            {kFinalModel, at < last && IsConsonant(Code(at)) && IsBorder(Code(at + 1))}};
        for (const auto& model : kModels)
            if (const auto answer = model.applies ? Ask(m_trees.letters, at, model.model) : std::nullopt)
                return answer;
        return {};
    }

    std::uint32_t ReadLetters()
    {
        for (std::size_t at = 0; at < m_letters.count;)
        {
            if (m_sounds[at])
            {
                ++at;
                continue;
            }
            std::optional<std::string_view> answer = AskModels(at);
            // Looks at two answers at most: that of AskModels and, if it runs into known sounds,
            // one of the final model further on. After a success `answer` stays set, which keeps
            // the step below from skipping a letter.
            for (bool isRetry = false; answer; isRetry = true)
            {
                if (answer->empty())
                    return kEmptyTreeAnswer;
                const std::u16string sounds = SoundsIn(*answer, at);
                if (sounds.empty())
                    answer.reset();
                else if (IsFree(at, sounds.size()))
                {
                    m_sounds.replace(at, sounds.size(), sounds);
                    at += sounds.size();
                    break;
                }
                else if (isRetry)
                    answer.reset();
                else
                {
                    // It reaches into what is read already: only a last consonant may be read
                    // by itself.
                    at = NextFinal(at);
                    if (at == m_letters.count)
                        return 0;
                    answer = Ask(m_trees.letters, at, kFinalModel);
                }
            }
            if (!answer)
                ++at;
        }
        return 0;
    }

    // Answers the number of letters if there is none. A consonant counts as last behind a
    // consonant and a vowel, or right before a border.
    std::size_t NextFinal(std::size_t at) const
    {
        const auto isFinal = [&](std::size_t i) {
            return IsConsonant(Code(i)) && ((i >= 2 && IsVowel(Code(i - 1)) && IsConsonant(Code(i - 2))) || IsBorder(Code(i + 1)));
        };
        while (at < m_letters.count && !isFinal(at))
            ++at;
        return at;
    }

    const SoundTrees& m_trees;
    KoreanLetters& m_letters;
    std::u16string m_sounds;  // 0 where nothing is known yet
};

}

std::uint32_t ApplySoundTrees(const SoundTrees& trees, KoreanLetters& letters, std::u16string& spoken)
{
    const std::uint32_t result = CTreeScan(trees, letters).Run(spoken);
    // Goes over all of `spoken`, also what the caller had in it before.
    std::ranges::replace(spoken, kPhraseBorder, kWordBorder);
    return result;
}

}
