// Each clue of a letter has a weight, and their sum competes with those of the word's other vowels (logistic
// regression). Clues that few words share, or that tell little, are left out.
#include "langkit/stress_learner.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>
#include <random>
#include <unordered_map>
#include <vector>

namespace qlv::langkit {

using frontend::CWordStress;

namespace {

constexpr std::size_t kMostWords = 100'000;  // more take time and tell little

// Those that are stressed now and then.
CWordStress::Letters VowelsOf(std::span<const StressedWord> words)
{
    constexpr double kLeast = 0.02;

    std::map<std::uint16_t, std::pair<std::size_t, std::size_t>> counts;  // stressed, all
    for (const StressedWord& word : words)
        for (std::size_t i = 0; i < word.letters.size(); ++i)
        {
            counts[word.letters[i]].first += i == word.stressed;
            ++counts[word.letters[i]].second;
        }
    CWordStress::Letters vowels;
    for (const auto& [letter, count] : counts)
        if (static_cast<double>(count.first) >= kLeast * static_cast<double>(count.second))
            vowels.push_back(letter);
    return vowels;
}

class CStressLearner
{
public:
    CStressLearner(std::span<const StressedWord> words, const CWordStress::Letters& vowels, std::size_t accents)
    {
        std::unordered_map<std::uint32_t, std::uint32_t> uses;
        const std::size_t step = words.size() / kMostWords + 1;
        for (std::size_t i = 0; i < words.size(); i += step)
            AddWord(words[i], vowels, accents, uses);
        for (const auto& [clue, count] : uses)
            if (count >= kFewest)
                m_clues.push_back(clue);
        std::ranges::sort(m_clues);
        std::unordered_map<std::uint32_t, std::uint32_t> places;
        for (std::uint32_t place = 0; place < m_clues.size(); ++place)
            places.emplace(m_clues[place], place);
        for (Word& word : m_words)
            for (std::vector<std::uint32_t>& clues : word.choices)
            {
                std::erase_if(clues, [&](std::uint32_t clue) { return !places.contains(clue); });
                for (std::uint32_t& clue : clues)
                    clue = places.at(clue);
            }
        m_weights.assign(m_clues.size(), 0);
        m_speed.assign(m_clues.size(), 1e-3);
    }

    void Learn()
    {
        constexpr int kRounds = 8;

        std::vector<std::size_t> order(m_words.size());
        std::iota(order.begin(), order.end(), std::size_t{0});
        std::mt19937 random;  // the same each time
        for (int round = 0; round < kRounds; ++round)
        {
            for (std::size_t i = order.size(); i > 1; --i)
                std::swap(order[i - 1], order[random() % i]);
            for (const std::size_t i : order)
                LearnFrom(m_words[i]);
        }
    }

    template<class Take>
    void ForEachWeight(Take take) const
    {
        for (std::size_t i = 0; i < m_clues.size(); ++i)
            take(m_clues[i], m_weights[i]);
    }

private:
    static constexpr std::uint32_t kFewest = 3;

    struct Word
    {
        std::vector<std::vector<std::uint32_t>> choices;  // the clues of each vowel with each accent
        std::size_t stressed;
    };

    void AddWord(const StressedWord& source, const CWordStress::Letters& vowels, std::size_t accents, std::unordered_map<std::uint32_t, std::uint32_t>& uses)
    {
        Word word{{}, ~std::size_t{0}};
        const CWordStress::CClues clues(source.letters, vowels, accents);
        for (std::size_t at = 0; at < source.letters.size(); ++at)
            if (std::ranges::binary_search(vowels, source.letters[at]))
                for (std::size_t accent = 0; accent < accents; ++accent)
                {
                    if (at == source.stressed && accent == source.accent)
                        word.stressed = word.choices.size();
                    const CWordStress::CClues::Row row = clues.Of(at, accent);
                    word.choices.emplace_back(row.begin(), row.end());
                }
        if (word.stressed >= word.choices.size() || word.choices.size() < 2)
            return;
        for (const std::vector<std::uint32_t>& choice : word.choices)
            for (const std::uint32_t clue : choice)
                ++uses[clue];
        m_words.push_back(std::move(word));
    }

    void LearnFrom(const Word& word)
    {
        constexpr double kStep = 0.3, kSure = 0.01;

        std::vector<double> chances;
        for (const std::vector<std::uint32_t>& clues : word.choices)
            chances.push_back(std::accumulate(clues.begin(), clues.end(), 0.0, [&](double sum, std::uint32_t clue) { return sum + m_weights[clue]; }));
        const double most = *std::ranges::max_element(chances);
        for (double& chance : chances)
            chance = std::exp(chance - most);
        const double all = std::accumulate(chances.begin(), chances.end(), 0.0);
        for (std::size_t i = 0; i < chances.size(); ++i)
        {
            const double error = (i == word.stressed) - chances[i] / all;
            if (std::abs(error) < kSure)
                continue;
            for (const std::uint32_t clue : word.choices[i])
            {
                m_speed[clue] += error * error;
                m_weights[clue] += kStep * error / std::sqrt(m_speed[clue]);
            }
        }
    }

    std::vector<Word> m_words;
    std::vector<std::uint32_t> m_clues;
    std::vector<double> m_weights, m_speed;
};

}

datakit::Bytes LearnStress(std::span<const StressedWord> words)
{
    constexpr double kUnit = 256, kMost = 32'767;
    constexpr long kLeast = 20;  // units

    if (words.empty())
        return {};
    const CWordStress::Letters vowels = VowelsOf(words);
    const std::size_t accents = 1 + std::ranges::max(words, {}, &StressedWord::accent).accent;
    CStressLearner learner(words, vowels, accents);
    learner.Learn();
    datakit::CByteWriter out;
    for (const std::uint16_t vowel : vowels)
        out.U16(vowel);
    out.U16(0);
    out.U16(static_cast<std::uint16_t>(accents));
    learner.ForEachWeight([&](std::uint32_t clue, double weight) {
        const long units = std::lround(std::clamp(weight * kUnit, -kMost, kMost));
        if (std::abs(units) < kLeast)
            return;
        out.U32(clue);
        out.U16(static_cast<std::uint16_t>(units));
    });
    return out.Take();
}

}
