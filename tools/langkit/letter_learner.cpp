// First each phoneme finds its letter: a letter says nothing, one phoneme, or two. How
// likely each is follows from the words themselves, in several rounds. Then words are
// crossed, and a tree for each letter asks what tells its phonemes apart.
#include "langkit/letter_learner.h"

#include "langkit/source.h"
#include "langkit/stress_learner.h"
#include "langkit/tree_table.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <optional>
#include <random>
#include <set>
#include <unordered_map>

namespace qlv::langkit {

using namespace datakit;
using frontend::CWordStress;

namespace {

std::vector<std::string> LettersOf(std::string_view word)
{
    std::vector<std::string> letters;
    while (!word.empty())
    {
        letters.emplace_back(util::FirstBytes(word));
        word.remove_prefix(letters.back().size());
    }
    return letters;
}

std::string WithoutStress(const std::string& phoneme)
{
    const bool hasStress = phoneme.size() > 1 && util::IsAsciiDigit(phoneme.back());
    return phoneme.substr(0, phoneme.size() - hasStress);
}

// First counts names, then numbers them from 1 in their order.
template<class Less = std::less<std::string>>
class CNames
{
public:
    void Count(const std::string& name, std::size_t times = 1) { m_names[name] += times; }

    // A byte must do, so the rarest may be left out.
    void Number()
    {
        constexpr std::size_t kMost = 254;
        while (m_names.size() > kMost)
            m_names.erase(std::ranges::min_element(m_names, {}, [](const auto& name) { return name.second; }));
        std::size_t number = 0;
        for (auto& name : m_names)
            name.second = ++number;
    }

    std::size_t Size() const { return m_names.size(); }

    // 0 for those left out.
    std::uint8_t Find(const std::string& name) const
    {
        const auto found = m_names.find(name);
        return found == m_names.end() ? std::uint8_t{0} : static_cast<std::uint8_t>(found->second);
    }

    std::vector<std::string> All() const
    {
        std::vector<std::string> names;
        for (const auto& name : m_names)
            names.push_back(name.first);
        return names;
    }

private:
    std::map<std::string, std::size_t, Less> m_names;
};

struct Example
{
    std::vector<std::uint8_t> letters;
    std::vector<std::uint8_t> sounds;  // its phonemes, without their stress
    const SpokenWord* word = nullptr;
    std::vector<std::uint16_t> says;   // each letter, by its place in CSayings
};

// What letters say: "-" for nothing, "k+s" for two phonemes. Millions of letters say the same few.
class CSayings
{
public:
    std::uint16_t Find(const std::string& says)
    {
        const auto [found, isNew] = m_places.try_emplace(says, static_cast<std::uint16_t>(m_all.size()));
        if (isNew)
            m_all.push_back(says);
        return found->second;
    }

    const std::vector<std::string>& All() const { return m_all; }

private:
    std::unordered_map<std::string, std::uint16_t> m_places;
    std::vector<std::string> m_all;
};

// ---- Which letter says which phoneme ----

class CAligner
{
public:
    CAligner(std::size_t letters, std::size_t sounds) : m_sounds(sounds + 1), m_chances((letters + 1) * m_sounds * m_sounds)
    {
        // A first guess. The rounds that follow find the words' own.
        constexpr double kSilent = 0.3, kOne = 1, kTwo = 0.02;
        const auto count = static_cast<double>(sounds);
        for (std::size_t i = 0; i < m_chances.size(); ++i)
        {
            const std::size_t first = i / m_sounds % m_sounds, second = i % m_sounds;
            m_chances[i] = first == 0 ? kSilent : second == 0 ? kOne / count : kTwo / (count * count);
        }
    }

    void Learn(std::span<const Example> examples)
    {
        constexpr double kLeast = 1e-4;  // rarer ones are chance or mistakes
        constexpr std::size_t kEnough = 300'000;

        m_counts.assign(m_chances.size(), 0);
        for (std::size_t i = 0, step = examples.size() / kEnough + 1; i < examples.size(); i += step)
            Count(examples[i]);
        const std::size_t perLetter = m_sounds * m_sounds;
        for (std::size_t first = 0; first < m_counts.size(); first += perLetter)
        {
            const std::span counts = std::span(m_counts).subspan(first, perLetter);
            const double sum = std::accumulate(counts.begin(), counts.end(), 0.0);
            for (std::size_t i = 0; i < perLetter; ++i)
                m_chances[first + i] = counts[i] > 0 && counts[i] >= kLeast * sum ? counts[i] / sum : 0;
        }
    }

    // How many phonemes each letter says; empty if letters and phonemes don't fit.
    std::vector<std::uint8_t> Align(const Example& example)
    {
        const std::size_t letters = example.letters.size(), sounds = example.sounds.size();
        m_forward.assign((letters + 1) * (sounds + 1), 0);
        m_forward.front() = 1;
        std::vector<std::uint8_t> best(m_forward.size());
        ForEachStep(example, [&](std::size_t from, std::size_t to, std::size_t chance, std::uint8_t size) {
            if (const double likely = m_forward[from] * m_chances[chance]; likely > m_forward[to])
            {
                m_forward[to] = likely;
                best[to] = size;
            }
        });
        if (m_forward.back() <= 0)
            return {};
        std::vector<std::uint8_t> sizes(letters);
        for (std::size_t i = letters, j = sounds; i-- > 0;)
            j -= sizes[i] = best[(i + 1) * (sounds + 1) + j];
        return sizes;
    }

private:
    struct Step
    {
        std::size_t from, to, chance;
    };

    // Calls `take(from, to, chance, size)` for all ways to give a letter 0 to 2 sounds.
    // The places count how many letters and sounds are done.
    template<class Take>
    void ForEachStep(const Example& example, Take take) const
    {
        const std::vector<std::uint8_t>& sounds = example.sounds;
        for (std::size_t i = 0; i < example.letters.size(); ++i)
            for (std::size_t j = 0; j <= sounds.size(); ++j)
            {
                const std::size_t chance = example.letters[i] * m_sounds * m_sounds;
                const std::size_t from = i * (sounds.size() + 1) + j, to = from + sounds.size() + 1;
                take(from, to, chance, std::uint8_t{0});
                if (j < sounds.size())
                    take(from, to + 1, chance + sounds[j] * m_sounds, std::uint8_t{1});
                if (j + 1 < sounds.size())
                    take(from, to + 2, chance + sounds[j] * m_sounds + sounds[j + 1], std::uint8_t{2});
            }
    }

    // Adds how likely each way is, among all ways of this word.
    void Count(const Example& example)
    {
        m_forward.assign((example.letters.size() + 1) * (example.sounds.size() + 1), 0);
        m_backward = m_forward;
        m_forward.front() = m_backward.back() = 1;
        m_steps.clear();
        ForEachStep(example, [&](std::size_t from, std::size_t to, std::size_t chance, std::uint8_t) {
            if (m_forward[from] > 0 && m_chances[chance] > 0)
            {
                m_forward[to] += m_forward[from] * m_chances[chance];
                m_steps.push_back({from, to, chance});
            }
        });
        if (m_forward.back() <= 0)
            return;
        for (auto step = m_steps.rbegin(); step != m_steps.rend(); ++step)
        {
            const double onwards = m_chances[step->chance] * m_backward[step->to];
            m_backward[step->from] += onwards;
            m_counts[step->chance] += m_forward[step->from] * onwards / m_forward.back();
        }
    }

    std::size_t m_sounds;           // with 0 for none
    std::vector<double> m_chances;  // by letter, first and second sound
    std::vector<double> m_counts, m_forward, m_backward;
    std::vector<Step> m_steps;
};

// ---- Trees ----

// What the trees may ask for.
struct Feature
{
    char letter;  // as in frontend::CCART_G2P: G letters, P phonemes
    std::int8_t distance;
};
constexpr auto kFeatures = std::to_array<Feature>({
    {'G', 1}, {'G', -1}, {'G', 2}, {'G', -2}, {'G', 3}, {'G', -3}, {'G', 4}, {'G', -4}, {'G', 5}, {'G', -5},
    {'G', 6}, {'G', -6}, {'G', 7}, {'G', 8},
    {'P', -1}, {'P', -2}, {'P', -3}, {'P', -4},
});

// A letter in a word.
struct Sample
{
    std::array<std::uint8_t, kFeatures.size()> values;
    std::uint8_t phoneme;
};

class CTreeGrower
{
public:
    explicit CTreeGrower(double caution) : m_caution(caution) {}

    struct Node
    {
        LetterTrees::Question question = {};
        std::uint32_t yes = 0, no = 0;  // 0: a leaf
        std::uint8_t phoneme = 0;
    };

    std::vector<Node> Grow(std::span<Sample> samples)
    {
        m_nodes.clear();
        m_information.resize(samples.size() + 1);
        for (std::size_t n = 1; n < m_information.size(); ++n)
            m_information[n] = static_cast<double>(n) * std::log2(static_cast<double>(n));
        GrowFrom(samples);
        return std::move(m_nodes);
    }

private:
    // What a question must save, in bits, for each value that it tells from the first.
    // With less, trees learn single words by heart and guess others worse.
    static constexpr double kCostOfValue = 1.2;

    struct Split
    {
        double gain = 0;
        std::size_t feature = 0;
        std::array<bool, 256> isYes = {};
    };

    std::uint32_t GrowFrom(std::span<Sample> samples)
    {
        const auto place = static_cast<std::uint32_t>(m_nodes.size());
        m_nodes.emplace_back();

        // The phonemes here, by their number in this node.
        std::array<std::uint32_t, 256> counts{};
        for (const Sample& sample : samples)
            ++counts[sample.phoneme];
        m_classes = 0;
        for (std::size_t phoneme = 0; phoneme < counts.size(); ++phoneme)
            if (counts[phoneme] != 0)
                m_classOf[phoneme] = m_classes++;
        m_nodes[place].phoneme = static_cast<std::uint8_t>(std::ranges::max_element(counts) - counts.begin());
        if (m_classes < 2)
            return place;

        Split best;
        for (std::size_t feature = 0; feature < kFeatures.size(); ++feature)
            Try(samples, feature, best);
        if (best.gain <= 0)
            return place;

        const auto rest = std::ranges::stable_partition(samples, [&](const Sample& sample) { return best.isYes[sample.values[best.feature]]; });
        const std::span<Sample> yes = samples.first(samples.size() - rest.size());
        LetterTrees::Question question{kFeatures[best.feature].letter, kFeatures[best.feature].distance};
        for (std::size_t value = 1; value < 256; ++value)
            if (best.isYes[value])
                question.Include(static_cast<std::uint8_t>(value));
        m_nodes[place].question = question;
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
        if (m_values.size() < 2)
            return;
        std::ranges::sort(m_values);
        SortValues(samples.size());

        m_left.assign(m_classes, 0);
        m_all.assign(m_classes, 0);
        for (const std::uint8_t value : m_values)
            for (std::size_t c = 0; c < m_classes; ++c)
                m_all[c] += m_table[value * m_classes + c];
        double whole = m_information[samples.size()];
        for (const std::uint32_t n : m_all)
            whole -= m_information[n];

        const double cost = m_caution + kCostOfValue * static_cast<double>(m_values.size() - 1);
        std::size_t size = 0;
        for (std::size_t i = 0; i + 1 < m_values.size(); ++i)
        {
            const std::uint8_t value = m_values[i];
            size += m_sums[value];
            double parts = m_information[size] + m_information[samples.size() - size];
            for (std::size_t c = 0; c < m_classes; ++c)
            {
                m_left[c] += m_table[value * m_classes + c];
                parts -= m_information[m_left[c]] + m_information[m_all[c] - m_left[c]];
            }
            if (whole - parts - cost <= best.gain)
                continue;
            best.gain = whole - parts - cost;
            best.feature = feature;
            // Values that were never seen here go with the greater part.
            best.isYes.fill(size * 2 > samples.size());
            for (std::size_t k = 0; k < m_values.size(); ++k)
                best.isYes[m_values[k]] = k <= i;
        }
    }

    // By their place on the line along which their shares of phonemes differ most.
    void SortValues(std::size_t samples)
    {
        constexpr int kRounds = 6;

        m_shares.assign(m_values.size() * m_classes, 0);
        m_mean.assign(m_classes, 0);
        for (std::size_t i = 0; i < m_values.size(); ++i)
            for (std::size_t c = 0; c < m_classes; ++c)
            {
                const double n = m_table[m_values[i] * m_classes + c];
                m_shares[i * m_classes + c] = n / m_sums[m_values[i]];
                m_mean[c] += n / static_cast<double>(samples);
            }
        for (std::size_t i = 0; i < m_shares.size(); ++i)
            m_shares[i] -= m_mean[i % m_classes];

        const auto scoreOf = [&](std::size_t i) {
            return std::inner_product(m_line.begin(), m_line.end(), m_shares.begin() + static_cast<std::ptrdiff_t>(i * m_classes), 0.0);
        };
        const auto widest = std::ranges::max_element(m_values, {}, [&](std::uint8_t value) { return m_sums[value]; });
        const auto first = m_shares.begin() + (widest - m_values.begin()) * static_cast<std::ptrdiff_t>(m_classes);
        m_line.assign(first, first + static_cast<std::ptrdiff_t>(m_classes));
        for (int round = 0; round < (m_classes > 2 ? kRounds : 0); ++round)
        {
            m_next.assign(m_classes, 0);
            for (std::size_t i = 0; i < m_values.size(); ++i)
            {
                const double weight = scoreOf(i) * m_sums[m_values[i]];
                for (std::size_t c = 0; c < m_classes; ++c)
                    m_next[c] += weight * m_shares[i * m_classes + c];
            }
            const double length = std::sqrt(std::inner_product(m_next.begin(), m_next.end(), m_next.begin(), 0.0));
            if (length <= 0)
                break;
            for (std::size_t c = 0; c < m_classes; ++c)
                m_line[c] = m_next[c] / length;
        }
        std::array<double, 256> scores;
        for (std::size_t i = 0; i < m_values.size(); ++i)
            scores[m_values[i]] = scoreOf(i);
        std::ranges::stable_sort(m_values, {}, [&](std::uint8_t value) { return scores[value]; });
    }

    double m_caution;
    std::vector<Node> m_nodes;
    std::vector<double> m_information;  // n log n
    std::size_t m_classes = 0;
    std::array<std::size_t, 256> m_classOf{};
    std::vector<std::uint8_t> m_values;
    std::vector<std::uint32_t> m_sums, m_table, m_left, m_all;
    std::vector<double> m_shares, m_mean, m_line, m_next;
};

// ---- From words to trees ----

constexpr const char* kSilent = "-";
constexpr const char* kBoundary = "~";  // no letter or no phoneme, outside of the word

// Names behind the stressed vowel end so, which tells the trees that it is past. The engine reads it as a blank.
constexpr char kPastStress = '+';

bool HasMainStress(const std::string& phoneme) { return phoneme.ends_with('1') || phoneme.ends_with('3'); }

// What each letter says in words that can be read letter by letter.
std::vector<Example> AlignWords(std::span<const SpokenWord> words, const CNames<IsBeforeInAnyCase>& letters, bool tellsPast, CSayings& sayings)
{
    constexpr int kRounds = 6;

    CNames sounds;
    for (const SpokenWord& word : words)
        for (const std::string& phoneme : SplitWords(word.phonemes))
            sounds.Count(WithoutStress(phoneme));
    sounds.Number();

    std::vector<Example> examples;
    for (const SpokenWord& word : words)
    {
        Example example{.letters = {}, .sounds = {}, .word = &word, .says = {}};
        for (const std::string& letter : LettersOf(word.word))
            example.letters.push_back(letters.Find(letter));
        for (const std::string& phoneme : SplitWords(word.phonemes))
            example.sounds.push_back(sounds.Find(WithoutStress(phoneme)));
        if (std::ranges::count(example.letters, 0) == 0 && std::ranges::count(example.sounds, 0) == 0)
            examples.push_back(std::move(example));
    }

    CAligner aligner(letters.Size(), sounds.Size());
    for (int round = 0; round < kRounds; ++round)
        aligner.Learn(examples);
    for (Example& example : examples)
    {
        const std::vector<std::string> phonemes = SplitWords(example.word->phonemes);
        auto phoneme = phonemes.begin();
        bool isPast = false;
        for (const std::uint8_t size : aligner.Align(example))
        {
            std::string says = size == 0 ? kSilent : size == 1 ? phoneme[0] : phoneme[0] + "+" + phoneme[1];
            if (tellsPast && isPast && size > 0)
                says += kPastStress;
            example.says.push_back(sayings.Find(says));
            isPast |= std::any_of(phoneme, phoneme + size, HasMainStress);
            phoneme += size;
        }
    }
    std::erase_if(examples, [](const Example& example) { return example.says.empty(); });
    return examples;
}

// Puts the mark before the letter that says the stressed phoneme, and learns to find it.
Bytes MarkStress(std::vector<Example>& examples, const std::array<std::uint8_t, CWordStress::kMarks.size()>& marks, CSayings& sayings)
{
    const std::uint16_t silent = sayings.Find(kSilent);
    const auto sayingsWith = [&](char digit) {
        std::vector<bool> found;
        for (std::string says : sayings.All())
        {
            std::ranges::replace(says, '+', ' ');
            found.push_back(std::ranges::any_of(SplitWords(says), [&](const std::string& phoneme) { return phoneme.ends_with(digit); }));
        }
        return found;
    };
    const std::array<std::vector<bool>, CWordStress::kMarks.size()> stressed = {sayingsWith('1'), sayingsWith('3')};
    std::vector<StressedWord> words;
    for (Example& example : examples)
    {
        const auto says = std::ranges::find_if(example.says, [&](std::uint16_t one) { return stressed[0][one] || stressed[1][one]; });
        if (says == example.says.end())
            continue;
        const std::size_t accent = stressed[1][*says];
        const auto place = says - example.says.begin();
        words.push_back({CWordStress::LettersOf(example.word->word), static_cast<std::size_t>(place), accent});
        example.letters.insert(example.letters.begin() + place, marks[accent]);
        example.says.insert(says, silent);
    }
    return LearnStress(words);
}

// Words that could exist as well: they begin as one and go on as another behind letters that both
// have and say alike. With them trees guess unknown words better.
void AddCrossedWords(std::vector<Example>& examples)
{
    constexpr std::size_t kMost = 100'000, kLongest = 24, kEnough = 500'000;
    constexpr std::size_t kAlike = 3;
    constexpr std::size_t kEvery = 3;  // so many places pass before the next crossing

    if (examples.size() > kEnough)
        return;
    struct Place
    {
        std::size_t example, letter;
    };
    const auto before = [](const Example& example, std::size_t letter) {
        std::string alike;
        for (std::size_t i = letter - kAlike; i < letter; ++i)
            for (const int byte : {example.letters[i] + 0, example.says[i] & 0xFF, example.says[i] >> 8})
                alike += static_cast<char>(byte);
        return alike;
    };
    std::unordered_map<std::string, std::vector<Place>> places;
    std::set<std::vector<std::uint8_t>> known;
    const std::size_t count = examples.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        known.insert(examples[i].letters);
        for (std::size_t letter = kAlike; letter < examples[i].letters.size(); ++letter)
            places[before(examples[i], letter)].push_back({i, letter});
    }

    std::mt19937 random;  // the same each time
    for (std::size_t i = 0; count > 0 && i < kMost; ++i)
    {
        Example crossed = examples[random() % count];
        for (std::size_t letter = kAlike; letter < crossed.letters.size(); ++letter)
        {
            if (random() % kEvery != 0)
                continue;
            const std::vector<Place>& alike = places.at(before(crossed, letter));
            const Place& place = alike[random() % alike.size()];
            const auto goOnAs = [&](auto& row, const auto& other) {
                row.resize(letter);
                row.insert(row.end(), other.begin() + static_cast<std::ptrdiff_t>(place.letter), other.end());
            };
            goOnAs(crossed.letters, examples[place.example].letters);
            goOnAs(crossed.says, examples[place.example].says);
        }
        if (crossed.letters.size() <= kLongest && known.insert(crossed.letters).second)
            examples.push_back(std::move(crossed));
    }
}

// What a tree could know of each letter of a word, sorted by letter.
void AddSamples(const std::vector<std::uint8_t>& letters, const std::vector<std::uint8_t>& phonemes, const CNames<>& names,
                std::vector<std::vector<Sample>>& samples)
{
    const auto outside = static_cast<std::uint8_t>(samples.size() + 1);
    const std::uint8_t silent = names.Find(kSilent), none = names.Find(kBoundary);
    std::vector<std::uint8_t> heard;
    for (std::size_t at = 0; at < letters.size(); ++at)
    {
        Sample& sample = samples[letters[at] - 1u].emplace_back();
        sample.phoneme = phonemes[at];
        for (std::size_t i = 0; i < kFeatures.size(); ++i)
        {
            const auto [letter, distance] = kFeatures[i];
            const bool isLetter = letter == 'G';
            const std::vector<std::uint8_t>& known = isLetter ? letters : heard;
            const std::size_t place = (isLetter ? at : heard.size()) + static_cast<std::size_t>(distance);  // huge before the word
            sample.values[i] = place < known.size() ? known[place] : isLetter ? outside : none;
        }
        if (phonemes[at] != silent)
            heard.push_back(phonemes[at]);
    }
}

// Answers where the tree begins.
CTreeTable::Node AddTree(std::span<const CTreeGrower::Node> nodes, CTreeTable& table)
{
    std::vector<CTreeTable::Node> places(nodes.size());
    for (std::size_t i = nodes.size(); i-- > 0;)  // what a question leads to stands behind it
    {
        const CTreeGrower::Node& node = nodes[i];
        const std::optional<CTreeTable::Node> asked = node.yes == 0 ? std::nullopt : table.Ask(node.question, places[node.yes], places[node.no]);
        places[i] = asked ? *asked : table.Leaf(node.phoneme);
    }
    return places.front();
}

}

LetterTrees LearnLetters(std::span<const SpokenWord> words, double caution, Bytes* stress)
{
    CNames<IsBeforeInAnyCase> letters;
    for (const SpokenWord& word : words)
        for (const std::string& letter : LettersOf(word.word))
            if (letter != kBoundary)
                letters.Count(letter);
    const std::string mark(CWordStress::kMarks[0]), secondMark(CWordStress::kMarks[1]);
    if (stress)
        for (const std::string& one : {mark, secondMark})
            letters.Count(one, words.size());
    letters.Number();
    CSayings sayings;
    std::vector<Example> examples = AlignWords(words, letters, !stress, sayings);
    if (stress)
        *stress = MarkStress(examples, {letters.Find(mark), letters.Find(secondMark)}, sayings);
    AddCrossedWords(examples);

    CNames phonemes;
    for (const char* always : {kSilent, kBoundary})
        phonemes.Count(always, words.size() + 1);
    std::vector<std::size_t> counts(sayings.All().size());
    for (const Example& example : examples)
        for (const std::uint16_t saying : example.says)
            ++counts[saying];
    for (std::size_t saying = 0; saying < counts.size(); ++saying)
        phonemes.Count(sayings.All()[saying], counts[saying]);
    phonemes.Number();
    std::vector<std::uint8_t> numbers;
    for (const std::string& name : sayings.All())
        numbers.push_back(phonemes.Find(name));

    std::vector<std::vector<Sample>> samples(letters.Size());
    std::vector<std::uint8_t> says;
    for (const Example& example : examples)
    {
        says.clear();
        for (const std::uint16_t saying : example.says)
            says.push_back(numbers[saying]);
        if (std::ranges::count(says, 0) == 0)
            AddSamples(example.letters, says, phonemes, samples);
    }

    LetterTrees trees{.letters = letters.All(), .phonemes = phonemes.All()};
    CTreeTable table(trees);
    CTreeGrower grower(caution);
    for (std::vector<Sample>& ofLetter : samples)
        trees.roots.push_back(AddTree(grower.Grow(ofLetter), table));
    return trees;
}

}
