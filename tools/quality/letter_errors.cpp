// Counts how many words sound wrong when they are read by their letters alone. Every
// tenth word of a lexicon is kept back, the others teach how letters sound:
//
//     letter-errors build/data/en_US/words.txt
//
// With a second argument it also prints each wrong word, what came out and what is right.
#include "frontend/data/letter_to_sound.h"
#include "langkit/letter_learner.h"
#include "langkit/source.h"
#include "util/ascii.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <numeric>
#include <string>
#include <vector>

using namespace qlv;
using langkit::SpokenWord;

namespace {

constexpr std::uint32_t kLetterTrees = 0xAB000405;

std::vector<SpokenWord> ReadWords(const char* path)
{
    std::vector<SpokenWord> words;
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(path))
        for (const langkit::SourceLine& line : section.lines)
        {
            // Further pronunciations of a word follow the usual one.
            const std::string word = langkit::SplitWords(line.left).at(0);
            if (!words.empty() && words.back().word == word)
                continue;
            words.push_back({word, langkit::SplitWords(line.right)});
            std::erase(words.back().phonemes, ".");
        }
    return words;
}

// How many names must be changed, added or removed to make one list of the other.
std::size_t Distance(const std::vector<std::string>& from, const std::vector<std::string>& to)
{
    std::vector<std::size_t> row(to.size() + 1);
    std::iota(row.begin(), row.end(), std::size_t{0});
    for (std::size_t i = 0; i < from.size(); ++i)
    {
        std::size_t diagonal = row[0]++;
        for (std::size_t j = 0; j < to.size(); ++j)
        {
            const std::size_t changed = diagonal + (from[i] != to[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({changed, row[j] + 1, row[j + 1] + 1});
        }
    }
    return row.back();
}

std::string Join(const std::vector<std::string>& names)
{
    std::string text;
    for (const std::string& name : names)
        text += (text.empty() ? "" : " ") + name;
    return text;
}

std::string WithoutStress(std::string names)
{
    std::erase_if(names, util::IsAsciiDigit);
    return names;
}

}

int main(int argc, char** argv)
{
    if (argc < 2)
    {
        std::fprintf(stderr, "usage: letter-errors WORDS_FILE [show]\n");
        return 2;
    }
    try
    {
        std::vector<SpokenWord> teachers, pupils;
        for (std::size_t i = 0; const SpokenWord& word : ReadWords(argv[1]))
            (i++ % 10 == 0 ? pupils : teachers).push_back(word);

        frontend::CCART letters;
        if (const std::uint32_t result = letters.Load(kLetterTrees, datakit::WriteLetterTrees(langkit::LearnLetters(teachers))))
            throw std::runtime_error("the trees don't load: " + std::to_string(result));

        std::size_t wrong = 0, wrongButForStress = 0, phonemes = 0, wrongPhonemes = 0;
        for (const SpokenWord& word : pupils)
        {
            const std::string said = Join(langkit::SplitWords(letters.Process(word.word, 0))), right = Join(word.phonemes);
            wrong += said != right;
            wrongButForStress += WithoutStress(said) != WithoutStress(right);
            phonemes += word.phonemes.size();
            wrongPhonemes += Distance(langkit::SplitWords(said), word.phonemes);
            if (argc > 2 && said != right)
                std::printf("%s: %s, not %s\n", word.word.c_str(), said.c_str(), right.c_str());
        }
        const auto percent = [](std::size_t part, std::size_t all) { return 100.0 * static_cast<double>(part) / static_cast<double>(std::max<std::size_t>(all, 1)); };
        std::printf("%zu words: %.1f %% wrong, %.1f %% apart from stress; %.1f %% of the phonemes wrong\n", pupils.size(),
                    percent(wrong, pupils.size()), percent(wrongButForStress, pupils.size()), percent(wrongPhonemes, phonemes));
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "letter-errors: %s\n", error.what());
        return 1;
    }
}
