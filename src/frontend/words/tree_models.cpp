#include "frontend/words/tree_models.h"

#include "frontend/text/token_types.h"
#include "util/bisect.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <bit>
#include <string>
#include <vector>

namespace qlv::frontend {
namespace {

// What the trees may ask for. Stored trees know the features by these numbers.
enum Feature : std::size_t
{
    Model = 0,           // by its name
    Tree = 1,            // of the model, from 0
    Text = 2,            // of five words: two before, one before, this one and so on
    kFeatures = 42,

    // Only for parts of speech:
    Beginning = 12,      // the first character, the last one, the first two ... the last four
    IsCapital = 20,
    WasNumber = 21,      // whether the word before is a number
    IsNumber = 22,

    // Only for breaks:
    Tag = 7,             // of the five words
    Syllables = 20,      // of the five words
    Words = 25,          // of the sentence
    Position = 26,       // of the word, from 1
    WordsAfter = 27,
    AllSyllables = 28,
    SyllablesSoFar = 29,
    SyllablesAfter = 30,
    ClauseBefore = 31,   // words of the clause, where the language knows them
    ClauseAfter = 32,
};
using FeatureSet = std::array<TreeFeature, kFeatures>;

// The numbers of a model's trees. A language may have fewer than its model could hold.
std::vector<std::uint32_t> TreesOf(const CDecisionTree& tree, const char* model, std::uint32_t most)
{
    std::vector<std::uint32_t> trees;
    for (std::uint32_t t = 0; t < most; ++t)
    {
        const TreeFeature features[] = {model, t};
        if (tree.MayDecide(features))
            trees.push_back(t);
    }
    return trees;
}

// What all trees of the model say for each class, added up.
std::uint32_t Vote(const CDecisionTree& tree, FeatureSet& features, std::size_t classFeature, std::span<const std::uint32_t> trees,
                   std::uint32_t badAnswer, std::span<float> sums)
{
    constexpr std::size_t kMostClasses = 256;

    std::array<std::string_view, kMostClasses> leaves;
    const auto answers = std::span(leaves).first(std::min(sums.size(), kMostClasses));
    std::ranges::fill(sums, 0.0f);
    for (const std::uint32_t t : trees)
    {
        features[Tree] = t;
        if (const std::uint32_t result = tree.DoForEach(classFeature, answers, features))
            return result;
        for (std::size_t c = 0; c < answers.size(); ++c)
        {
            const std::string_view leaf = answers[c];
            if (!leaf.data())
                continue;
            if (leaf.size() != sizeof(float))
                return badAnswer;
            std::uint32_t bits = 0;
            for (const char byte : leaf)  // high byte first
                bits = bits << 8 | static_cast<std::uint8_t>(byte);
            sums[c] += std::bit_cast<float>(bits);
        }
    }
    return 0;
}

// The word `distance` after another, or before it; null beyond the sentence.
const CWord* Neighbour(const CWord* word, int distance)
{
    for (; word && distance > 0; --distance)
        word = word->m_next;
    for (; word && distance < 0; ++distance)
        word = word->m_prev;
    return word;
}

// Fills the features of the five words around `word` from `first` on.
template<class Value>
void SetWindow(FeatureSet& features, Feature first, const CWord& word, Value valueOf)
{
    for (int i = 0; i < 5; ++i)
        features[first + static_cast<std::size_t>(i)] = valueOf(Neighbour(&word, i - 2));
}

TreeFeature TextOf(const CWord* word) { return word ? word->m_text.c_str() : ""; }

// The first and the last one to four characters of a word; empty if it has fewer.
class CWordEdges
{
public:
    void Set(const std::string& text, FeatureSet& features)
    {
        std::size_t head = 0, tail = text.size();
        for (std::size_t i = 0; i < m_heads.size(); ++i)
        {
            const bool isLongEnough = head < text.size();
            if (isLongEnough)
            {
                while (++head < text.size() && IsInside(text[head])) {}
                while (--tail > 0 && IsInside(text[tail])) {}
            }
            m_heads[i].assign(text, 0, isLongEnough ? head : 0);
            features[Beginning + 2 * i] = m_heads[i].c_str();
            features[Beginning + 2 * i + 1] = isLongEnough ? &text[tail] : "";
        }
    }

private:
    static bool IsInside(char byte) { return (byte & 0xC0) == 0x80; }

    std::array<std::string, 4> m_heads;
};

// Where a word stands in its clause. Follows the words by their tokens.
class CClausePlace
{
public:
    explicit CClausePlace(const CUtterance& utterance) : m_token(utterance.m_tokens.m_first) {}

    void Step(FeatureSet& features)
    {
        for (; m_token && !IsWord(*m_token); m_token = m_token->m_next)
            m_isInside &= !IsEnd(*m_token);
        if (!m_token)
            m_before = m_after = 0;
        else if (m_isInside)
        {
            ++m_before;
            --m_after;
        }
        else
        {
            m_isInside = true;
            m_before = m_after = 0;
            for (const CToken* token = m_token->m_next; token && !IsEnd(*token); token = token->m_next)
                m_after += IsWord(*token);
        }
        m_token = m_token ? m_token->m_next : nullptr;
        features[ClauseBefore] = m_before;
        features[ClauseAfter] = m_after;
    }

private:
    static bool IsWord(const CToken& token) { return token.m_type >= T_NUMBER && token.m_type <= T_CYRILLIC; }
    static bool IsEnd(const CToken& token) { return token.m_type == T_COMMA || token.m_type == T_DOT; }

    const CToken* m_token;
    bool m_isInside = false;
    std::uint32_t m_before = 0, m_after = 0;
};

bool IsIn(std::span<const char* const> words, const char* text)
{
    return util::Bisect(static_cast<std::uint32_t>(words.size()), [&](std::uint32_t i) { return STRICMP(text, words[i]); }).has_value();
}

}

std::uint32_t TagPartsOfSpeech(CUtterance& utterance, const CDecisionTree& tree, const TaggerSettings& settings)
{
    if (!tree.IsLoaded())
        return kTaggerNoTree;

    FeatureSet features{};
    features[Model] = "PoS";
    CWordEdges edges;
    const std::vector<std::uint32_t> trees = TreesOf(tree, "PoS", settings.trees);
    std::vector<float> sums(std::max(settings.classes, 1u));
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!settings.keeps_tags || word->m_pos == kAnyPartOfSpeech)
        {
            SetWindow(features, Text, *word, TextOf);
            edges.Set(word->m_text, features);
            features[IsCapital] = std::uint32_t{settings.is_capital(word->m_text)};
            features[IsNumber] = std::uint32_t{IsIn(settings.numbers, word->m_text.c_str())};

            if (const std::uint32_t result = Vote(tree, features, settings.class_feature, trees, kTaggerBadAnswer, sums))
                return result;
            const auto best = std::ranges::max_element(sums) - sums.begin();
            word->m_pos = static_cast<std::uint8_t>(kFirstTag + best);
        }
        word->m_g2p_pos = word->m_pos;
        features[WasNumber] = features[IsNumber];
    }
    return 0;
}

std::uint32_t PredictBreaks(CUtterance& utterance, const CDecisionTree& tree, const BreakSettings& settings)
{
    constexpr std::uint32_t kDistance = 3;
    constexpr float kReluctance = 3;  // to short breaks, where they are spaced

    if (!tree.IsLoaded())
        return kBreaksNoTree;

    const auto isPause = [](const CWord* word) { return word->m_break == BREAK_minor || word->m_break == BREAK_major; };
    FeatureSet features{};
    features[Words] = utterance.m_words.m_count;
    features[AllSyllables] = utterance.m_syllables.m_count;
    std::uint32_t position = 0, syllables = 0;
    std::uint32_t sinceMajor = 0, sinceMinor = 0;
    CClausePlace clause(utterance);
    struct Votes
    {
        const char* model;
        std::vector<std::uint32_t> trees;
        float sums[2];  // against a break, and for it
    };
    Votes major{"LPB", TreesOf(tree, "LPB", settings.trees), {}};
    Votes minor{"SPB", TreesOf(tree, "SPB", settings.trees), {}};
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        syllables += word->m_child_count;
        if (settings.knows_clauses)
            clause.Step(features);
        const bool isSpaced = settings.rule == BreakRule::Spaced;
        const CWord* const next = word->m_next;
        const bool mayBreak = !isSpaced || (sinceMajor >= kDistance && sinceMinor >= kDistance && next && next->m_next &&
                                            !isPause(next) && !isPause(next->m_next));
        if (word->m_break == BREAK_unset && !mayBreak)
            word->m_break = BREAK_none;
        if (word->m_break == BREAK_unset)
        {
            SetWindow(features, Text, *word, TextOf);
            SetWindow(features, Tag, *word, [](const CWord* w) { return TreeFeature(w ? w->m_pos : 0u); });
            SetWindow(features, Syllables, *word, [](const CWord* w) { return TreeFeature(w ? w->m_child_count : 0u); });
            features[Position] = position + 1;
            features[WordsAfter] = utterance.m_words.m_count - position - 1;
            features[SyllablesSoFar] = syllables;
            features[SyllablesAfter] = utterance.m_syllables.m_count - syllables;
            for (Votes* const votes : {&major, &minor})
            {
                features[Model] = votes->model;
                if (const std::uint32_t result = Vote(tree, features, settings.class_feature, votes->trees, kBreaksBadAnswer, votes->sums))
                    return result;
            }
            word->m_break = major.sums[1] > major.sums[0]                                  ? BREAK_major
                            : minor.sums[1] > (isSpaced ? kReluctance : 1) * minor.sums[0] ? BREAK_minor
                                                                                           : BREAK_none;
        }
        sinceMajor = word->m_break == BREAK_major ? 0 : sinceMajor + 1;
        sinceMinor = word->m_break == BREAK_minor ? 0 : sinceMinor + 1;
        ++position;
    }
    return 0;
}

}
