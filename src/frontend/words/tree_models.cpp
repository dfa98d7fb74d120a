/*
 * Tags words and sets phrase breaks by letting decision trees vote. For each word in order, the
 * code fills an array of numbered features, and CTreeVote asks the trees of one model for each
 * class and adds up the answers. The order matters: the tags and marks already chosen are
 * features, or borders of groups, for the words that follow. Features hold plain pointers to
 * texts, so the strings behind them must stay alive and unmoved until the vote is counted.
 * PhraseByTrees builds phrases only after all breaks are predicted.
 */
#include "frontend/words/tree_models.h"

#include "frontend/text/token_types.h"
#include "frontend/words/phrase_builder.h"
#include "util/ascii.h"
#include "util/bisect.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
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
    // The length of the array for both tasks; a class_feature has to be below it as well.
    kFeatures = 42,

    // Only for parts of speech:
    Beginning = 12,      // the first character, the last one, the first two ... the last four
    // From here on the numbers overlap with those for breaks, where 20 to 24 are syllables. That
    // works because tagging and breaking each fill an array of their own.
    Capital = 20,        // whether it begins with one
    WasNumber = 21,      // whether the word before is a number
    IsNumber = 22,

    Tag = 7,             // of five words; those of the two before are known when parts of speech are chosen

    // Only for breaks:
    Syllables = 20,      // of the five words
    // Words to SyllablesAfter must stay consecutive and in this order: CBreakFeatures::Set writes
    // them from one array, and BreakGroups::most has its limits in the same order.
    Words = 25,          // of the sentence, or of the group
    Position = 26,       // of the word, from 1
    WordsAfter = 27,
    AllSyllables = 28,
    SyllablesSoFar = 29,
    SyllablesAfter = 30,
    // This is also the default number of the class feature, so settings with knows_clauses need
    // another class_feature, or the vote would use the same place.
    ClauseBefore = 31,   // words of the clause, where the language knows them
    ClauseAfter = 32,
};
using FeatureSet = std::array<TreeFeature, kFeatures>;

// The words around one; null beyond the sentence.
using Window = std::array<const CWord*, 5>;

Window WindowOf(const CWord& word)
{
    const CWord* const before = word.m_prev;
    const CWord* const after = word.m_next;
    return {before ? before->m_prev : nullptr, before, &word, after, after ? after->m_next : nullptr};
}

// Fills the features of the words from `first` on.
template<class Value>
void SetWindow(FeatureSet& features, Feature first, const Window& words, Value valueOf)
{
    for (std::size_t i = 0; i < words.size(); ++i)
        features[first + i] = valueOf(words[i]);
}

// The first and the last one to four characters of a word.
class CWordEdges
{
public:
    // The features point into m_heads and into `text`, so both must outlive the vote, and the next
    // call makes the old pointers useless.
    void Set(const std::string& text, const char* noEnding, FeatureSet& features)
    {
        // Both are byte offsets, and each round moves them by one character, head forward and tail
        // back. For "été", 5 bytes long, they go 2 and 3, then 3 and 2, then 5 and 0; the fourth
        // round finds head at the end and the word too short.
        std::size_t head = 0, tail = text.size();
        for (std::size_t i = 0; i < m_heads.size(); ++i)
        {
            const bool isLongEnough = head < text.size();
            if (isLongEnough)
            {
                while (++head < text.size() && util::IsInsideCharacter(text[head])) {}
                while (--tail > 0 && util::IsInsideCharacter(text[tail])) {}
            }
            m_heads[i].assign(text, 0, isLongEnough ? head : 0);
            features[Beginning + 2 * i] = m_heads[i].c_str();
            // A word that is too short gives an empty beginning but `noEnding` for its ending. An
            // ending needs no copy, as it runs to the end of the text.
            features[Beginning + 2 * i + 1] = isLongEnough ? &text[tail] : noEnding;
        }
    }

private:
    std::array<std::string, 4> m_heads;
};

// Where a word stands in its clause. Follows the words by their tokens.
class CClausePlace
{
public:
    explicit CClausePlace(const CUtterance& utterance) : m_token(utterance.m_tokens.m_first) {}

    // To be called once for every word, in order, since each call uses up one word token and
    // whatever stands before it.
    void Step(FeatureSet& features)
    {
        // A comma or dot on the way to the next word closes the clause, so that word opens a new
        // one.
        for (; m_token && !IsWord(*m_token); m_token = m_token->m_next)
            m_isInside &= !IsEnd(*m_token);
        // There are more words than word tokens: the rest have no place in a clause.
        if (!m_token)
            m_before = m_after = 0;
        else if (m_isInside)
        {
            ++m_before;
            // This can't go below 0: the count made at the clause's first word covers just the
            // tokens that later calls step through.
            --m_after;
        }
        else
        {
            m_isInside = true;
            m_before = m_after = 0;
            // Looks ahead to the clause's end once, at its first word. For "one two, three four
            // five" the pairs of before and after are 0 1, 1 0, 0 2, 1 1 and 2 0.
            for (const CToken* token = m_token->m_next; token && !IsEnd(*token); token = token->m_next)
                m_after += IsWord(*token);
        }
        m_token = m_token ? m_token->m_next : nullptr;
        features[ClauseBefore] = m_before;
        features[ClauseAfter] = m_after;
    }

private:
    // Relies on the order of the token types: all between these two count as words.
    static bool IsWord(const CToken& token) { return token.m_type >= T_NUMBER && token.m_type <= T_CYRILLIC; }
    static bool IsEnd(const CToken& token) { return token.m_type == T_COMMA || token.m_type == T_DOT; }

    const CToken* m_token;
    bool m_isInside = false;
    std::uint32_t m_before = 0, m_after = 0;
};

bool IsIn(std::span<const char* const> words, const char* text)
{
    // A binary search, so the list must be sorted in the order of CompareInList, or words in it
    // may not be found.
    return util::Bisect(static_cast<std::uint32_t>(words.size()), [&](std::uint32_t i) { return util::CompareInList(text, words[i]); }).has_value();
}

bool IsPause(const CWord* word) { return word && IsBeforePause(*word); }

// Of the two words before; 0 beyond a pause or the beginning, where any word may follow.
void SetTagsBefore(const CWord& word, FeatureSet& features)
{
    const CWord* const before = IsPause(word.m_prev) ? nullptr : word.m_prev;
    // A pause directly before the word hides both words, one further back only the farther word.
    const CWord* const before2 = before && !IsPause(before->m_prev) ? before->m_prev : nullptr;
    features[Tag] = before2 ? before2->m_pos : 0u;
    features[Tag + 1] = before ? before->m_pos : 0u;
}

}

// Keeps a reference to the tree and the bare pointer to the name, so both must outlive this
// object.
CTreeVote::CTreeVote(const CDecisionTree& tree, const char* model, std::uint32_t most, std::uint32_t leftOut)
    : m_tree(tree), m_model(model), m_trees(tree.NumbersBehind(model, most))
{
    // kNone is no number of a tree in practice, so by default nothing is removed.
    std::erase(m_trees, leftOut);
}

std::uint32_t CTreeVote::Count(std::span<TreeFeature> features, std::size_t classFeature, std::uint32_t badAnswer, std::span<float> sums) const
{
    constexpr std::size_t kMostClasses = 256;

    // At most 256 classes are asked for; sums beyond them stay 0.
    std::vector<std::string_view> answers(std::min(sums.size(), kMostClasses));
    std::ranges::fill(sums, 0.0f);
    features[Model] = m_model;
    for (const std::uint32_t t : m_trees)
    {
        features[Tree] = t;
        if (const std::uint32_t result = m_tree.DoForEach(classFeature, answers, features))
            return result;
        for (std::size_t c = 0; c < answers.size(); ++c)
        {
            const std::string_view leaf = answers[c];
            // No data means that the tree says nothing for this class. That differs from an empty
            // leaf, which ReadVote refuses.
            if (!leaf.data())
                continue;
            float vote = 0;
            // After an error the sums hold only part of the votes and must not be used.
            if (!ReadVote(leaf, vote))
                return badAnswer;
            sums[c] += vote;
        }
    }
    return 0;
}

bool ReadVote(std::string_view leaf, float& vote)
{
    if (leaf.size() != sizeof(float))
        return false;
    std::uint32_t bits = 0;
    // The cast keeps bytes from 0x80 on from being extended with their sign, which would overwrite
    // the higher bits. The bytes 3F 80 00 00 give 1.0.
    for (const char byte : leaf)  // high byte first
        bits = bits << 8 | static_cast<std::uint8_t>(byte);
    vote = std::bit_cast<float>(bits);
    return std::isfinite(vote);  // damaged files may hold NaN, and no sum with it is the greatest
}

bool IsCapital(std::string_view text)
{
    constexpr std::u32string_view kAccented = U"ÀÁÈÉÌÍÒÓÙÚ";
    // The accented letters take more than one byte in UTF-8, so they are compared as whole
    // characters, not by text[0].
    return !text.empty() && (util::IsAsciiCapital(text[0]) || kAccented.find(util::FirstCharacter(text).m_code) != kAccented.npos);
}

std::uint32_t TagPartsOfSpeech(CUtterance& utterance, const CDecisionTree& tree, const TaggerSettings& settings)
{
    if (!tree.IsLoaded())
        return kTaggerNoTree;

    std::vector<std::string> small;  // the texts in small letters, where the trees shall see them so
    // Filled completely before the loop below, because the features point into these strings and a
    // growing vector would move them. The lookup by m_index needs words numbered from 0 in the
    // order of the list.
    for (const CWord* word = utterance.m_words.m_first; word && settings.ignores_case; word = word->m_next)
        small.push_back(util::WithSmallAscii(word->m_text));
    const auto seen = [&](const CWord& word) -> const std::string& { return settings.ignores_case ? small[static_cast<std::size_t>(word.m_index)] : word.m_text; };

    FeatureSet features{};
    CWordEdges edges;
    const CTreeVote vote(tree, "PoS", settings.trees, settings.left_out);
    // Never empty, since std::ranges::max needs at least one element. With 0 classes each word
    // asked about gets kFirstTag.
    std::vector<float> sums(std::max(settings.classes, 1u));
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        if (!settings.keeps_tags || word->m_pos == kAnyPartOfSpeech)
        {
            SetWindow(features, Text, WindowOf(*word), [&](const CWord* w) -> TreeFeature { return w ? seen(*w).c_str() : settings.no_word; });
            edges.Set(seen(*word), settings.no_ending, features);
            // Capitals and numbers are judged by the word as written, even where the trees see
            // small letters.
            features[Capital] = std::uint32_t{settings.is_capital && settings.is_capital(word->m_text)};
            features[IsNumber] = std::uint32_t{IsIn(settings.numbers, word->m_text.c_str())};
            SetTagsBefore(*word, features);

            if (const std::uint32_t result = vote.Count(features, settings.class_feature, kTaggerBadAnswer, sums))
                return result;
            const float most = std::ranges::max(sums);  // alone it stays in a register: twice as fast as asking where it stands
            // Finds the first of equal sums, so a tie goes to the lowest class. If no tree has an
            // answer, all sums are 0 and the word gets 16.
            word->m_pos = static_cast<std::uint8_t>(kFirstTag + (std::ranges::find(sums, most) - sums.begin()));
        }
        // Words that keep their tag pass it on here as well.
        word->m_g2p_pos = word->m_pos;
        features[WasNumber] = features[IsNumber];
    }
    return 0;
}

namespace {

// The words that the trees see together, and how far they were read.
class CBreakFeatures
{
public:
    // Without groups these totals of the whole sentence hold for every word; with groups
    // BeginGroup replaces them at the first word.
    CBreakFeatures(const CUtterance& utterance, const std::optional<BreakGroups>& groups)
        : m_groups(groups), m_words(utterance.m_words.m_count), m_syllables(utterance.m_syllables.m_count) {}

    // For every word in turn, when those before it have their marks.
    void Step(const CWord& word)
    {
        // A break that the trees chose for the word before begins a group just like a pause in the
        // text, which is why the marks before must be final.
        if (m_groups && (!word.m_prev || IsPause(word.m_prev)))
            BeginGroup(word);
        ++m_position;
        m_so_far += LengthOf(&word);
    }

    // In a group that is short enough the trees aren't asked, and its words without a mark stay
    // BREAK_unset.
    bool NeedsBreaks() const { return !m_groups || m_syllables > m_groups->longest_unbroken; }

    void Set(const CWord& word, FeatureSet& features) const
    {
        Window words = WindowOf(word);
        if (m_groups)
        {
            // Inside a group the neighbours before are cut off by position and those behind by
            // pauses. words[4] is tested after words[3], so that it vanishes along with it.
            words[1] = m_position > 1 ? words[1] : nullptr;
            words[0] = m_position > 2 ? words[0] : nullptr;
            words[3] = IsPause(&word) ? nullptr : words[3];
            words[4] = !words[3] || IsPause(words[3]) ? nullptr : words[4];
        }
        for (std::size_t i = 0; i < words.size(); ++i)
        {
            const CWord* const w = words[i];
            features[Text + i] = w ? w->m_text.c_str() : !m_groups ? "" : i < 2 ? "BEG" : "END";
            features[Tag + i] = w ? w->m_pos : 0u;
            features[Syllables + i] = w ? LengthOf(w) : 0u;
        }
        const bool countsWord = m_groups && m_groups->counts_word_behind;
        // In the order of the features from Words on. In a group of three words, the second has 2
        // words after it if the word itself counts, otherwise 1.
        const std::uint32_t counts[] = {m_words, m_position, m_words - m_position + countsWord,
                                        m_syllables, m_so_far, m_syllables - m_so_far + (countsWord ? LengthOf(&word) : 0)};
        for (std::size_t i = 0; i < std::size(counts); ++i)
            features[Words + i] = m_groups ? std::min(counts[i], m_groups->most[i]) : counts[i];
        // Starts from the count without its usual limit, so this one may also be the higher of the
        // two.
        if (m_groups && m_groups->most_behind_first != 0 && m_position == 1)
            features[SyllablesAfter] = std::min(counts[5], m_groups->most_behind_first);
    }

private:
    std::uint32_t LengthOf(const CWord* word) const { return m_groups ? m_groups->length_of(*word) : word->m_child_count; }

    void BeginGroup(const CWord& first)
    {
        m_words = m_syllables = m_position = m_so_far = 0;
        // Takes in the word before the pause and stops there. Only pauses already marked are seen;
        // a break chosen later inside the group begins another with new counts.
        for (const CWord* word = &first; word; word = IsPause(word) ? nullptr : word->m_next)
        {
            ++m_words;
            m_syllables += LengthOf(word);
        }
    }

    const std::optional<BreakGroups>& m_groups;
    std::uint32_t m_words, m_syllables;
    std::uint32_t m_position = 0, m_so_far = 0;
};

}

std::uint32_t PredictBreaks(CUtterance& utterance, const CDecisionTree& tree, const BreakSettings& settings)
{
    constexpr std::uint32_t kDistance = 3;
    const std::uint8_t minorMark = settings.weak_mark ? settings.weak_mark : std::uint8_t{BREAK_minor};

    if (!tree.IsLoaded())
        return kBreaksNoTree;

    FeatureSet features{};
    CBreakFeatures seen(utterance, settings.groups);
    CClausePlace clause(utterance);
    // With a weak mark no tree is asked about long breaks: both sums stay 0, and the comparison
    // below can't choose one.
    const CTreeVote major(tree, "LPB", settings.weak_mark ? 0 : settings.trees);
    const CTreeVote minor(tree, "SPB", settings.trees);
    std::uint32_t sinceMajor = 0, sinceMinor = 0;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        // Has to run for words that already have a mark, too, or the positions of those after them
        // would be wrong.
        seen.Step(*word);
        if (settings.knows_clauses)
            clause.Step(features);
        const CWord* const next = word->m_next;
        // Both distances start at 0, so the fourth word is the first that may have a break. The
        // next two words must exist and have no pause behind them.
        const bool mayBreak = settings.rule == BreakRule::Plain || (sinceMajor >= kDistance && sinceMinor >= kDistance && next && next->m_next &&
                                                                    !IsPause(next) && !IsPause(next->m_next));
        if (word->m_break == BREAK_unset && !mayBreak)
            word->m_break = BREAK_none;
        if (word->m_break == BREAK_unset && seen.NeedsBreaks())
        {
            seen.Set(*word, features);
            float forMajor[2], forMinor[2];  // against a break, and for it
            std::uint32_t result = major.Count(features, settings.class_feature, kBreaksBadAnswer, forMajor);
            if (result == 0)
                result = minor.Count(features, settings.class_feature, kBreaksBadAnswer, forMinor);
            if (result != 0)
                return result;
            // A long break wins over a short one, and a tie means none. With a reluctance of 3,
            // one vote against a short break outweighs 3 for it, but not 3.5.
            word->m_break = forMajor[1] > forMajor[0]                         ? std::uint8_t{BREAK_major}
                            : forMinor[1] > settings.reluctance * forMinor[0] ? minorMark
                                                                              : std::uint8_t{BREAK_none};
        }
        // Pauses that came with the text start the distance anew just like chosen ones.
        sinceMajor = word->m_break == BREAK_major ? 0 : sinceMajor + 1;
        sinceMinor = word->m_break == BREAK_minor ? 0 : sinceMinor + 1;
    }
    return 0;
}

std::uint32_t PhraseByTrees(CUtterance& utterance, const CDecisionTree& tree, const BreakSettings& settings)
{
    if (const std::uint32_t result = PredictBreaks(utterance, tree, settings))
        return result;
    BuildPhrases(utterance, PhraseEnd::AtAnyMark);
    return 0;
}

}
