#include "frontend/words/breaths.h"

#include "frontend/words/tree_models.h"
#include "util/characters.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {
namespace {

// In letters.
constexpr float kLongest = 130;
constexpr float kShortest = 25;

// What a pause costs if its place has no points, and each letter too many or too few between two.
constexpr float kPause = 3;
constexpr float kTooLong = 0.3f;
constexpr float kTooShort = 0.3f;

// Points behind a number or sign where no other pause is due, as inside "1.1.1.1": only stretches that are far too long are
// worth it. Back ends compute a stretch at once, and such a one may go on for minutes.
constexpr float kAmongNumbers = -27;

// Kana and what follows are syllables, of which Hangul takes the longest.
float LettersOf(std::string_view text)
{
    constexpr std::uint8_t kSyllable = 0xE3, kHangul = 0xEA;
    float letters = 1;  // the blank
    for (const char byte : text)
        if (!util::IsInsideCharacter(byte))
            letters += static_cast<std::uint8_t>(byte) < kSyllable ? 1 : static_cast<std::uint8_t>(byte) < kHangul ? 3 : 4.3f;
    return letters;
}

float PointsOf(const char* place, const CWord& word, const CDecisionTree& tree)
{
    const std::uint32_t tag = word.m_morphemes.empty() ? word.m_pos : word.m_morphemes.back().m_tag;
    const auto featureOf = [&](std::size_t i) -> TreeFeature {
        constexpr std::size_t kText = 1, kTag = 5;  // and between them the last characters, fewer and fewer
        return i == 0 ? place : i == kText ? word.m_text.c_str() : i < kTag ? util::Ending(word.m_text, kTag - i) : i == kTag ? TreeFeature(tag) : TreeFeature();
    };
    std::string_view leaf;
    float points = 0;
    return tree.Do(leaf, std::ref(featureOf)) == 0 && ReadVote(leaf, points) ? points : 0;
}

// Whether both come from one number or sign, which takes less room than they. Languages without blanks between
// words have many in one piece of text.
bool AreOfOneToken(const CWord& word, const CWord& next)
{
    const auto room = static_cast<std::size_t>(next.m_source.m_end - next.m_source.m_begin);
    return word.m_source.IsSet() && next.m_source.m_begin < word.m_source.m_end && room < word.m_text.size() + next.m_text.size();
}

// "one" of "1"
bool IsSpelledOut(const CWord& word)
{
    return word.m_source.IsSet() && static_cast<std::size_t>(word.m_source.m_end - word.m_source.m_begin) * 2 <= word.m_text.size();
}

// For a pause behind the word; nothing if nobody pauses there.
std::optional<float> PointsBehind(const CWord& word, const CWord& last, const CDecisionTree& tree)
{
    const CWord& next = *word.m_next;
    const bool isOfOneToken = AreOfOneToken(word, next);
    const std::optional<float> otherwise = isOfOneToken || IsSpelledOut(word) ? std::optional(kAmongNumbers) : std::nullopt;
    if (isOfOneToken || word.m_break != BREAK_unset || !tree.IsLoaded())
        return otherwise;
    const float points = PointsOf("behind", word, tree) + PointsOf("tag", word, tree) + PointsOf("before", next, tree)
                       + (&next == &last ? 0 : PointsOf("next", *next.m_next, tree));
    return points < 0 ? otherwise : points;
}

// Of all ways to cut the stretch takes the one that costs least.
void Breathe(std::span<CWord* const> words, const CDecisionTree& tree)
{
    struct Place
    {
        CWord* word = nullptr;  // before the pause
        float letters = 0;      // from the beginning
        float cost = 0;         // of all pauses up to this one
        std::size_t before = 0; // the last one of them
    };
    float letters = 0;
    for (const CWord* word : words)
        letters += LettersOf(word->m_text);
    if (letters <= kLongest)
        return;

    std::vector<Place> places(1);
    letters = 0;
    for (CWord* word : words)
    {
        letters += LettersOf(word->m_text);
        const bool isLast = word == words.back();
        const std::optional<float> points = isLast ? kPause : PointsBehind(*word, *words.back(), tree);
        if (!points)
            continue;
        Place place{word, letters, std::numeric_limits<float>::max()};
        for (std::size_t i = places.size(); i-- > 0;)
        {
            const float length = letters - places[i].letters;
            const float tooLong = kTooLong * std::max(length - kLongest, 0.0f);
            if (tooLong >= place.cost)
                break;
            const float cost = places[i].cost + tooLong + kTooShort * std::max(kShortest - length, 0.0f);
            if (cost < place.cost)
            {
                place.cost = cost;
                place.before = i;
            }
        }
        place.cost += std::max(kPause - *points, 0.0f);
        places.push_back(place);
    }
    for (std::size_t i = places.back().before; i > 0; i = places[i].before)
        places[i].word->m_break = BREAK_minor;
}

}

void AddBreaths(CUtterance& utterance, const CDecisionTree& tree)
{
    std::vector<CWord*> words;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        words.push_back(word);
        if (word->m_next && (word->m_break == BREAK_unset || word->m_break == BREAK_none))
            continue;
        Breathe(words, tree);
        words.clear();
    }
}

}
