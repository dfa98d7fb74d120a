// First each phoneme finds its letter: a letter says nothing, one phoneme, or two. How
// likely each is follows from the words themselves, in several rounds. Then a tree for
// each letter asks what tells its phonemes apart.
#include "datakit/letter_learner.h"

#include "util/unicode.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <set>

namespace qlv::datakit {

namespace {

constexpr std::size_t kMostNames = 253;  // a byte's worth, without 0, "-" and "~"

std::vector<std::string> LettersOf(std::string_view word)
{
    std::vector<std::string> letters;
    while (!word.empty())
    {
        // A copy, because the view needn't end with a zero and the converter takes a C string. Six
        // bytes are enough for any UTF-8 sequence.
        const std::string next(word.substr(0, 6));
        // At least one byte is taken, or the loop would never end; at most what is there, when a
        // sequence is cut short.
        const auto size = std::clamp<std::size_t>(static_cast<std::size_t>(UTF8_to_UNICODE(nullptr, next.c_str())), 1, next.size());
        letters.push_back(next.substr(0, size));
        word.remove_prefix(size);
    }
    return letters;
}

// ---- Which letters say which phonemes ----

struct AlignedWord
{
    std::vector<std::uint8_t> letters;    // indexes from 0
    std::vector<std::uint8_t> phonemes;   // without their stress
    // Points into the words given to LearnLetters; its phonemes still have their stress.
    const SpokenWord* source = nullptr;
};

// Learns by expectation maximization: Learn weighs all ways to share out the phonemes of each word
// by the present chances, then makes new chances from these weights. Align afterwards picks the
// single best way for a word.
class CAligner
{
public:
    // Each letter has a row of 1 + P + P * P chances for P phonemes: silent at 0, phoneme p at 1 +
    // p, and p followed by q at 1 + P + p * P + q.
    CAligner(std::size_t letters, std::size_t phonemes)
        : m_phonemes(phonemes), m_chances(letters * (1 + phonemes + phonemes * phonemes)), m_counts(m_chances.size())
    {
        // Shares of the whole kind, split evenly within it: with two phonemes a row is 0.3, twice
        // 0.5 and four times 0.005. They needn't add up to 1, since Learn divides by the sum of
        // the counts.
        constexpr double kSilent = 0.3, kOne = 1, kTwo = 0.02;  // a first guess
        const std::size_t perLetter = m_chances.size() / std::max<std::size_t>(letters, 1);
        for (std::size_t i = 0; i < m_chances.size(); ++i)
            m_chances[i] = i % perLetter == 0 ? kSilent : i % perLetter <= phonemes ? kOne / static_cast<double>(phonemes)
                                                                                 : kTwo / static_cast<double>(phonemes * phonemes);
    }

    // One round. The counts of all words are gathered before any chance changes, so the order of
    // the words gives none of them more say.
    void Learn(std::span<const AlignedWord> words)
    {
        std::ranges::fill(m_counts, 0.0);
        for (const AlignedWord& word : words)
            Count(word);
        const std::size_t perLetter = 1 + m_phonemes + m_phonemes * m_phonemes;
        for (std::size_t first = 0; first < m_counts.size(); first += perLetter)
        {
            const auto begin = m_counts.begin() + static_cast<std::ptrdiff_t>(first), end = begin + static_cast<std::ptrdiff_t>(perLetter);
            const double sum = std::accumulate(begin, end, 0.0);
            // Chances below kLeastChance become 0 and stay so: Count leaves out steps without a
            // chance, so they get no counts in later rounds. A letter that was counted nowhere has
            // a sum of 0 and loses its whole row, without a division by zero.
            for (std::size_t i = first; i < first + perLetter; ++i)
                m_chances[i] = sum > 0 && m_counts[i] / sum >= kLeastChance ? m_counts[i] / sum : 0;
        }
    }

    // How many phonemes each letter says; empty if they can't be shared out.
    std::vector<std::uint8_t> Align(const AlignedWord& word)
    {
        const std::size_t letters = word.letters.size(), phonemes = word.phonemes.size();
        // The cell i * (phonemes + 1) + j is for the first i letters having said the first j
        // phonemes. Here it holds the chance of the best way there, in Count the sum over all
        // ways.
        m_forward.assign((letters + 1) * (phonemes + 1), 0);
        m_choices.assign(m_forward.size(), 0);
        m_forward[0] = 1;
        ForEachStep(word, [&](std::size_t from, std::size_t to, std::size_t chance, std::uint8_t size) {
            // Strictly greater, so the first of equal ways stays, and a step with no chance never
            // marks a cell as reached.
            if (const double likely = m_forward[from] * m_chances[chance]; likely > m_forward[to])
            {
                m_forward[to] = likely;
                m_choices[to] = size;
            }
        });
        std::vector<std::uint8_t> sizes;
        // The last cell wasn't reached: there are more than two phonemes to a letter, as five for
        // two letters, or each way needs a step whose chance is 0.
        if (m_forward.back() <= 0)
            return sizes;
        sizes.resize(letters);
        // Walks back from the last cell, each choice telling how many phonemes to step back. With
        // sizes 1, 0, 1 for three letters and two phonemes, j goes from 2 to 1, stays at 1 and
        // ends at 0.
        for (std::size_t i = letters, j = phonemes; i-- > 0;)
            j -= sizes[i] = m_choices[(i + 1) * (phonemes + 1) + j];
        return sizes;
    }

private:
    static constexpr double kLeastChance = 1e-4;

    // Calls `step(from, to, chance, size)` for all ways to give a letter its phonemes.
    template<class Step>
    void ForEachStep(const AlignedWord& word, Step step) const
    {
        const std::size_t phonemes = word.phonemes.size();
        // Each step leads from the row of one letter to the next row. Going by letter, a cell has
        // got all that leads into it before anything leaves it; Count depends on this, and on the
        // reverse when it goes backwards.
        for (std::size_t i = 0; i < word.letters.size(); ++i)
        {
            // With three phonemes, 1 followed by 2 is at first + 1 + 3 + 1 * 3 + 2, the tenth of
            // 13 chances in the row.
            const std::size_t first = word.letters[i] * (1 + m_phonemes + m_phonemes * m_phonemes);
            for (std::size_t j = 0; j <= phonemes; ++j)
            {
                const std::size_t from = i * (phonemes + 1) + j, to = from + phonemes + 1;
                step(from, to, first, std::uint8_t{0});
                if (j < phonemes)
                    step(from, to + 1, first + 1 + word.phonemes[j], std::uint8_t{1});
                if (j + 1 < phonemes)
                    step(from, to + 2, first + 1 + m_phonemes + word.phonemes[j] * m_phonemes + word.phonemes[j + 1], std::uint8_t{2});
            }
        }
    }

    // Adds to m_counts how likely each step is, given the whole word, so each letter in a word
    // adds 1 in all. If a word of two letters and one phoneme has ways with chances 0.06 and 0.02,
    // their steps get 0.75 and 0.25.
    void Count(const AlignedWord& word)
    {
        m_forward.assign((word.letters.size() + 1) * (word.phonemes.size() + 1), 0);
        m_backward = m_forward;
        m_steps.clear();
        // Before the first letter nothing is said, and after the last one everything is: both ends
        // are certain.
        m_forward.front() = m_backward.back() = 1;
        ForEachStep(word, [&](std::size_t from, std::size_t to, std::size_t chance, std::uint8_t) {
            // Only steps that can happen are noted, which also spares the way back from the
            // others.
            if (m_forward[from] > 0 && m_chances[chance] > 0)
            {
                m_forward[to] += m_forward[from] * m_chances[chance];
                m_steps.push_back({from, to, chance});
            }
        });
        // A word that can't be shared out teaches nothing, and its total would be a division by
        // zero.
        if (m_forward.back() <= 0)
            return;
        // In reverse order m_backward[step->to] is complete before it is used.
        for (auto step = m_steps.rbegin(); step != m_steps.rend(); ++step)
        {
            const double onwards = m_chances[step->chance] * m_backward[step->to];
            m_backward[step->from] += onwards;
            // The chance to get to the step, times that of the step and all after it, over the
            // chance of the whole word.
            m_counts[step->chance] += m_forward[step->from] * onwards / m_forward.back();
        }
    }

    struct Step
    {
        std::size_t from, to, chance;
    };

    std::size_t m_phonemes;
    std::vector<double> m_chances, m_counts;  // by letter: silent, one phoneme, two
    // Work space for one word, kept as members so that not every word allocates anew.
    std::vector<double> m_forward, m_backward;
    // For each cell, how many phonemes the last letter took on the best way there.
    std::vector<std::uint8_t> m_choices;
    std::vector<Step> m_steps;
};

// ---- Trees ----

// What the trees may ask for.
struct Feature
{
    char letter;  // as in frontend::CCART_G2P: G letters, P phonemes
    // Negative is towards the begin of the word. For P, -1 is the last phoneme heard, not that of
    // the letter before, which may be silent.
    std::int8_t distance;
};
// Phonemes are asked for backwards only, as later ones aren't known yet when a word is read from
// left to right. Of equally good questions the feature that stands first here wins.
constexpr auto kFeatures = std::to_array<Feature>({
    {'G', 1}, {'G', -1}, {'G', 2}, {'G', -2}, {'G', 3}, {'G', -3}, {'G', 4}, {'G', -4}, {'G', 5}, {'G', -5}, {'G', 6},
    {'P', -1}, {'P', -2}, {'P', -3}, {'P', -4},
});

// A letter in a word.
struct Sample
{
    // In the order of kFeatures. Letters count from 1, and one more than the number of letters
    // means outside the word; phonemes are as indexOf gives them.
    std::array<std::uint8_t, kFeatures.size()> values;
    std::uint8_t phoneme;
};

// Grows a tree from the root down: each node takes the question that saves the most bits at that
// place, and splits its samples by it until no question is worth its cost.
class CTreeGrower
{
public:
    struct Node
    {
        LetterTrees::Question question = {};
        // 0 is free for this because node 0 is the root and nobody's child.
        std::uint32_t yes = 0, no = 0;  // 0: a leaf
        // The commonest here. Set in inner nodes too, so that any node can serve as a leaf.
        std::uint8_t phoneme = 0;
    };

    // Reorders the samples. Without any, the tree is a single leaf with phoneme 0.
    std::vector<Node> Grow(std::span<Sample> samples)
    {
        m_nodes.clear();
        m_information.resize(samples.size() + 1);
        // Starts at 1, because the logarithm of 0 would spoil the entry; entry 0 stays 0, which is
        // what an absent phoneme must add.
        for (std::size_t n = 1; n < m_information.size(); ++n)
            m_information[n] = static_cast<double>(n) * std::log2(static_cast<double>(n));
        GrowFrom(samples);
        return std::move(m_nodes);
    }

private:
    // What a question must save, in bits: so much, and so much for each value it knows.
    static constexpr double kCostOfQuestion = 1, kCostOfValue = 1;

    struct Split
    {
        // Try replaces a split only by a greater gain, so starting from 0 it takes none that
        // doesn't pay for itself.
        double gain = 0;
        std::size_t feature = 0;
        std::array<bool, 256> isYes = {};
    };

    std::uint32_t GrowFrom(std::span<Sample> samples)
    {
        // An index and not a reference, since the nodes added further down may move the vector.
        const auto place = static_cast<std::uint32_t>(m_nodes.size());
        m_nodes.emplace_back();

        // The phonemes here, by their number in this node.
        std::array<std::uint32_t, 256> counts{};
        for (const Sample& sample : samples)
            ++counts[sample.phoneme];
        // Only phonemes that occur get a number, which keeps the tables of Try small in deep
        // nodes.
        m_classes = 0;
        for (std::size_t phoneme = 0; phoneme < counts.size(); ++phoneme)
            if (counts[phoneme] != 0)
                m_classOf[phoneme] = m_classes++;
        // Of equally common phonemes, the one with the lowest number.
        m_nodes[place].phoneme = static_cast<std::uint8_t>(std::ranges::max_element(counts) - counts.begin());
        if (m_classes < 2)
            return place;

        Split best;
        for (std::size_t feature = 0; feature < kFeatures.size(); ++feature)
            Try(samples, feature, best);
        if (best.gain <= 0)
            return place;

        // Brings the samples that say yes to the front and returns the others. Try never puts all
        // seen values on one side, so both parts have samples and the recursion ends.
        const auto rest = std::ranges::stable_partition(samples, [&](const Sample& sample) { return best.isYes[sample.values[best.feature]]; });
        const std::span<Sample> yes = samples.first(samples.size() - rest.size());
        LetterTrees::Question question{kFeatures[best.feature].letter, kFeatures[best.feature].distance};
        // Starts at 1, as no sample has the value 0.
        for (std::size_t value = 1; value < 256; ++value)
            if (best.isYes[value])
                question.Include(static_cast<std::uint8_t>(value));
        m_nodes[place].question = question;
        // The calls overwrite m_classes, m_classOf and the tables, so nothing of them may be used
        // from here on. Yes is grown first and its root stands right after this node.
        const std::uint32_t yesNode = GrowFrom(yes), noNode = GrowFrom(std::span(rest.begin(), rest.end()));
        m_nodes[place].yes = yesNode;
        m_nodes[place].no = noNode;
        return place;
    }

    // Puts the values of a feature in a row, so that those with similar phonemes stand
    // together, and cuts the row where it tells most.
    void Try(std::span<const Sample> samples, std::size_t feature, Split& best)
    {
        m_values.clear();
        m_sums.assign(256, 0);
        // Isn't cleared, as that would cost too much for each feature and node: a row is set to 0
        // when its value turns up for the first time.
        m_table.resize(256 * m_classes);
        for (const Sample& sample : samples)
        {
            const std::uint8_t value = sample.values[feature];
            if (m_sums[value]++ == 0)
            {
                m_values.push_back(value);
                std::fill_n(m_table.begin() + static_cast<std::ptrdiff_t>(value * m_classes), m_classes, 0);
            }
            ++m_table[value * m_classes + m_classOf[sample.phoneme]];
        }
        // All samples agree here, so the feature can't tell them apart.
        if (m_values.size() < 2)
            return;
        // Gives the values a fixed order to begin with, so that ties in SortValues don't depend on
        // the order of the samples.
        std::ranges::sort(m_values);
        SortValues(samples.size());

        std::vector<std::uint32_t>& left = m_left;
        left.assign(m_classes, 0);
        m_all.assign(m_classes, 0);
        for (const std::uint8_t value : m_values)
            for (std::size_t c = 0; c < m_classes; ++c)
                m_all[c] += m_table[value * m_classes + c];
        // The bits it takes to tell the phonemes of all samples: N log N less n log n for each
        // phoneme. Four samples with two phonemes, two of each, need 8 - 2 - 2 = 4.
        double whole = m_information[samples.size()];
        for (const std::uint32_t n : m_all)
            whole -= m_information[n];

        // Features with many values can split samples by mere luck, so they must save more: with
        // two values 3 bits, with ten 11.
        const double cost = kCostOfQuestion + kCostOfValue * static_cast<double>(m_values.size());
        std::size_t size = 0;
        // Moves one value after the other to the left side and stops before the last, so that the
        // right side is never empty.
        for (std::size_t i = 0; i + 1 < m_values.size(); ++i)
        {
            const std::uint8_t value = m_values[i];
            size += m_sums[value];
            // The same sum for both sides together. If two values split the four samples above
            // cleanly, nothing is left to tell: the gain is 4 - 0 - 3 = 1, and the question is
            // taken.
            double parts = m_information[size] + m_information[samples.size() - size];
            for (std::size_t c = 0; c < m_classes; ++c)
            {
                left[c] += m_table[value * m_classes + c];
                parts -= m_information[left[c]] + m_information[m_all[c] - left[c]];
            }
            if (whole - parts - cost <= best.gain)
                continue;
            best.gain = whole - parts - cost;
            best.feature = feature;
            // Values that were never seen here go with the greater part.
            best.isYes.fill(size * 2 > samples.size());
            // Overrides the filling for the values that were seen: yes up to the cut, no after it.
            for (std::size_t k = 0; k < m_values.size(); ++k)
                best.isYes[m_values[k]] = k <= i;
        }
    }

    // By their place on the line along which their shares of phonemes differ most.
    void SortValues(std::size_t samples)
    {
        // Power iteration, which turns m_line towards the direction with the greatest variance.
        // The order matters, not the exact direction, so a few rounds do.
        constexpr int kRounds = 6;

        std::vector<double>& shares = m_shares;
        shares.assign(m_values.size() * m_classes, 0);
        m_mean.assign(m_classes, 0);
        for (std::size_t i = 0; i < m_values.size(); ++i)
            for (std::size_t c = 0; c < m_classes; ++c)
            {
                const double n = m_table[m_values[i] * m_classes + c];
                // Shares and not counts, or frequent values would differ from rare ones by their
                // number alone.
                shares[i * m_classes + c] = n / m_sums[m_values[i]];
                m_mean[c] += n / static_cast<double>(samples);
            }
        // Each row becomes its distance from the average of all samples.
        for (std::size_t i = 0; i < shares.size(); ++i)
            shares[i] -= m_mean[i % m_classes];

        const auto scoreOf = [&](std::size_t i) {
            return std::inner_product(m_line.begin(), m_line.end(), shares.begin() + static_cast<std::ptrdiff_t>(i * m_classes), 0.0);
        };
        // The commonest value gives the first direction, as its shares rest on the most samples.
        const auto widest = std::ranges::max_element(m_values, {}, [&](std::uint8_t value) { return m_sums[value]; });
        const auto first = shares.begin() + (widest - m_values.begin()) * static_cast<std::ptrdiff_t>(m_classes);
        m_line.assign(first, first + static_cast<std::ptrdiff_t>(m_classes));
        // With two phonemes what one gains the other loses, so all rows are on one line already
        // and no round is needed.
        for (int round = 0; round < (m_classes > 2 ? kRounds : 0); ++round)
        {
            m_next.assign(m_classes, 0);
            for (std::size_t i = 0; i < m_values.size(); ++i)
            {
                // Each value counts as often as it occurs, so rare ones can't turn the line much.
                const double weight = scoreOf(i) * m_sums[m_values[i]];
                for (std::size_t c = 0; c < m_classes; ++c)
                    m_next[c] += weight * shares[i * m_classes + c];
            }
            const double length = std::sqrt(std::inner_product(m_next.begin(), m_next.end(), m_next.begin(), 0.0));
            // All rows are at right angles to the line or zero. Dividing would fail, and all
            // scores are 0, so the values stay in ascending order.
            if (length <= 0)
                break;
            for (std::size_t c = 0; c < m_classes; ++c)
                m_line[c] = m_next[c] / length;
        }
        // Worked out before sorting, because scoreOf goes by the position in m_values, which the
        // sort changes.
        std::array<double, 256> scores;
        for (std::size_t i = 0; i < m_values.size(); ++i)
            scores[m_values[i]] = scoreOf(i);
        std::ranges::stable_sort(m_values, {}, [&](std::uint8_t value) { return scores[value]; });
    }

    std::vector<Node> m_nodes;
    std::vector<double> m_information;  // n log n
    std::size_t m_classes = 0;
    // Holds for the phonemes of the present node; other entries are left over from earlier ones.
    std::array<std::size_t, 256> m_classOf{};
    std::vector<std::uint8_t> m_values;
    // m_sums is by value, m_table by value and then class, m_left and m_all by class. All are
    // overwritten with every feature tried.
    std::vector<std::uint32_t> m_sums, m_table, m_left, m_all;
    std::vector<double> m_shares, m_mean, m_line, m_next;
};

}

// Builds the alphabets, turns words into indexes, aligns letters with phonemes, names what each
// letter says, and grows a tree from the samples of each letter.
LetterTrees LearnLetters(std::span<const SpokenWord> words)
{
    // "AA1" becomes "AA"; a digit that stands alone is kept as it is. Alignment doesn't need
    // stress, and without it there are fewer chances to learn from the same words.
    const auto withoutStress = [](const std::string& phoneme) {
        const bool isVowel = phoneme.size() > 1 && phoneme.back() >= '0' && phoneme.back() <= '9';
        return phoneme.substr(0, phoneme.size() - isVowel);
    };
    const auto isBefore = [](const std::string& a, const std::string& b) { return STRICMP(a.c_str(), b.c_str()) < 0; };

    // Letters that STRICMP finds equal share one entry, and so one tree.
    std::set<std::string, decltype(isBefore)> letterSet(isBefore);
    std::map<std::string, std::uint8_t> plainPhonemes;
    for (const SpokenWord& word : words)
    {
        for (const std::string& letter : LettersOf(word.word))
            letterSet.insert(letter);
        // The number is the size before the insertion, so new phonemes count up from 0 and known
        // ones keep theirs.
        for (const std::string& phoneme : word.phonemes)
            plainPhonemes.try_emplace(withoutStress(phoneme), static_cast<std::uint8_t>(plainPhonemes.size()));
    }
    // "~" is the name for nothing here, so it can't be a letter; words that have it are aligned
    // without it.
    letterSet.erase("~");

    LetterTrees trees;
    // In the order of the set, so a position in it is also the index into trees.letters, `samples`
    // and trees.roots.
    trees.letters.assign(letterSet.begin(), letterSet.end());
    std::vector<AlignedWord> aligned;
    for (const SpokenWord& word : words)
    {
        AlignedWord next{.letters = {}, .phonemes = {}, .source = &word};
        for (const std::string& letter : LettersOf(word.word))
            if (const auto at = letterSet.find(letter); at != letterSet.end())
                next.letters.push_back(static_cast<std::uint8_t>(std::distance(letterSet.begin(), at)));
        for (const std::string& phoneme : word.phonemes)
            next.phonemes.push_back(plainPhonemes.at(withoutStress(phoneme)));
        aligned.push_back(std::move(next));
    }

    constexpr int kRounds = 6;
    CAligner aligner(trees.letters.size(), plainPhonemes.size());
    for (int round = 0; round < kRounds; ++round)
        aligner.Learn(aligned);

    // What each letter says, by name.
    std::map<std::string, std::size_t> names;
    // One entry for each aligned word, in the same order. It stays empty when the word can't be
    // shared out, which then gives no samples.
    std::vector<std::vector<std::string>> spoken;
    for (const AlignedWord& word : aligned)
    {
        std::vector<std::string>& says = spoken.emplace_back();
        auto phoneme = word.source->phonemes.begin();
        for (const std::uint8_t size : aligner.Align(word))
        {
            // Takes the phonemes with their stress again, so "AA0" and "AA1" are different answers
            // of the tree. Two for one letter become a single name, as "K+S".
            says.push_back(size == 0 ? "-" : size == 1 ? phoneme[0] : phoneme[0] + "+" + phoneme[1]);
            phoneme += size;
            ++names[says.back()];
        }
    }
    // Silence always has a place, so it mustn't take one of those given out by count.
    names.erase("-");
    std::vector<std::pair<std::size_t, std::string>> byCount;
    for (const auto& [name, count] : names)
        byCount.emplace_back(count, name);
    std::ranges::sort(byCount, std::greater());
    // The rarest names are dropped. With "-" and "~" there are at most 255, which indexOf can
    // number from 1 in a byte.
    byCount.resize(std::min(byCount.size(), kMostNames));
    trees.phonemes = {"-", "~"};
    for (const auto& [count, name] : byCount)
        trees.phonemes.push_back(name);
    // indexOf searches by halves and needs this order; it also fixes the numbers, so nothing may
    // be added afterwards.
    std::ranges::sort(trees.phonemes);

    const auto indexOf = [&](const std::string& name) {
        const auto at = std::ranges::lower_bound(trees.phonemes, name);
        return at != trees.phonemes.end() && *at == name ? static_cast<std::uint8_t>(at - trees.phonemes.begin() + 1) : std::uint8_t{0};
    };
    const std::uint8_t silent = indexOf("-"), none = indexOf("~");
    std::vector<std::vector<Sample>> samples(trees.letters.size());
    for (std::size_t i = 0; i < aligned.size(); ++i)
    {
        std::vector<std::uint8_t> phonemes;
        for (const std::string& name : spoken[i])
            phonemes.push_back(indexOf(name));
        // Leaves out the whole word and not just the letter, as its neighbours would have a gap
        // among the phonemes heard.
        if (std::ranges::count(phonemes, 0) != 0)
            continue;  // says something that is too rare
        std::vector<std::uint8_t> heard;
        const std::vector<std::uint8_t>& letters = aligned[i].letters;
        for (std::size_t at = 0; at < phonemes.size(); ++at)
        {
            Sample& sample = samples[letters[at]].emplace_back();
            sample.phoneme = phonemes[at];
            for (std::size_t f = 0; f < kFeatures.size(); ++f)
            {
                const std::size_t place = at + static_cast<std::size_t>(kFeatures[f].distance);  // before the word: huge
                // Used for phonemes only, whose distances are all negative: -2 asks for the last
                // but one in `heard`.
                const auto back = static_cast<std::size_t>(-kFeatures[f].distance);
                if (kFeatures[f].letter == 'G')
                    sample.values[f] = static_cast<std::uint8_t>((place < letters.size() ? letters[place] : letterSet.size()) + 1);
                else
                    sample.values[f] = back <= heard.size() ? heard[heard.size() - back] : none;
            }
            // Silent letters leave no trace, so the phoneme before is the last one really said,
            // however many silent letters lie between.
            if (phonemes[at] != silent)
                heard.push_back(phonemes[at]);
        }
    }

    // Shared by the trees of all letters: equal questions are stored once and known by their
    // number.
    std::map<LetterTrees::Question, std::uint16_t> questions;
    CTreeGrower grower;
    for (std::vector<Sample>& ofLetter : samples)
    {
        // Grow counts its nodes from 0, so `root` is added to every link to make it an index into
        // trees.nodes.
        const auto root = static_cast<std::uint32_t>(trees.nodes.size());
        trees.roots.push_back(root);
        for (const CTreeGrower::Node& node : grower.Grow(ofLetter))
        {
            LetterTrees::Node& out = trees.nodes.emplace_back();
            out.phoneme = node.phoneme;
            const auto known = questions.find(node.question);
            // When the numbers run out, the node answers with its commonest phoneme instead. The
            // nodes below it are still added, or the links of those after them would be off.
            if (node.yes == 0 || (known == questions.end() && questions.size() == LetterTrees::Node::kLeaf))
                continue;  // a leaf, or no number is left for its question
            out.question = known != questions.end() ? known->second : static_cast<std::uint16_t>(questions.size());
            if (known == questions.end())
            {
                questions.emplace(node.question, out.question);
                trees.questions.push_back(node.question);
            }
            out.yes = root + node.yes;
            out.no = root + node.no;
        }
    }
    return trees;
}

}
