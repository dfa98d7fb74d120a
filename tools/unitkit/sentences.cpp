/*
 * Builds random sentences from a word list and keeps those that add the most new or rare pairs of
 * phones. For each sentence to be returned, MakeSentences has MakeUp invent several, reads their
 * phones through `read` and takes the best. The pairs of the chosen one are then counted, which
 * steers the next choice.
 */
#include "unitkit/sentences.h"

#include <cmath>
#include <map>
#include <random>
#include <utility>

namespace qlv::unitkit {
namespace {

// Frequent words come often, as in any text.
std::string MakeUp(const std::vector<std::string>& words, std::mt19937& random)
{
    constexpr unsigned kShortest = 5, kVaried = 6;
    constexpr std::pair<const char*, unsigned> kEnds[] = {{".", 6}, {"?", 2}, {"!", 1}};

    std::string sentence;
    for (unsigned i = 0, count = kShortest + random() % kVaried; i < count; ++i)
    {
        // Of 1000 words, a part of 0 gives rank 0, 0.5 gives 30 and 1 gives 999, so about half of
        // the draws fall on the first 31 words. The list must not be empty.
        const double part = static_cast<double>(random()) / static_cast<double>(std::mt19937::max());
        const auto rank = static_cast<std::size_t>(std::pow(static_cast<double>(words.size()), part)) - 1;
        sentence += (i == 0 ? "" : i == count / 2 && random() % 2 ? ", " : " ") + words[rank];
    }
    // The shares add up to 9: 0 to 5 give ".", 6 and 7 "?", 8 "!".
    unsigned end = random() % 9;
    for (const auto& [mark, share] : kEnds)
        if (end < share)
            return sentence + mark;
        else
            end -= share;
    return sentence;
}

}

std::vector<std::string> MakeSentences(const std::vector<std::string>& words, std::size_t count,
                                       const std::function<std::vector<std::string>(const std::string& text)>& read)
{
    constexpr int kTries = 12;  // of which the best is taken

    // The fixed seed makes the same words and phones give the same sentences again.
    std::mt19937 random(1);
    std::map<std::pair<std::string, std::string>, int> pairs;
    std::vector<std::string> sentences;
    while (sentences.size() < count)
    {
        // Lies below any gain, so the first try is taken even if it has no phones.
        double best = -1;
        std::string chosen;
        std::vector<std::string> itsPhones;
        for (int i = 0; i < kTries; ++i)
        {
            const std::string sentence = MakeUp(words, random);
            std::vector<std::string> phones = read(sentence);
            double gain = 0;
            for (std::size_t p = 1; p < phones.size(); ++p)
            {
                const auto known = pairs.find({phones[p - 1], phones[p]});
                // A new pair counts 1, one chosen twice before 1/5.
                gain += 1 / (1.0 + (known == pairs.end() ? 0 : known->second * known->second));
            }
            // Without this, long sentences would win by length alone.
            gain /= static_cast<double>(phones.size() + 1);
            if (gain <= best)
                continue;
            best = gain;
            chosen = sentence;
            itsPhones = std::move(phones);
        }
        for (std::size_t p = 1; p < itsPhones.size(); ++p)
            ++pairs[{itsPhones[p - 1], itsPhones[p]}];
        sentences.push_back(chosen);
    }
    return sentences;
}

}
