#include "langkit/dictionary.h"

#include "datakit/word_dictionary.h"
#include "util/characters.h"

#include <set>

namespace qlv::langkit {

namespace {

std::vector<std::string> UnitsOf(std::string_view word, bool hasSyllables)
{
    std::vector<std::string> units;
    if (hasSyllables)
        for (std::size_t at = 0; at <= word.size();)
        {
            const std::size_t end = std::min(word.find('_', at), word.size());
            units.emplace_back(word.substr(at, end - at));
            at = end + 1;
        }
    else
        for (const util::Character& character : util::CharactersOf(word))
            units.emplace_back(character.m_text);
    return units;
}

}

datakit::Bytes CompileDictionary(std::span<const SourceSection> sections, const std::map<std::string, std::uint8_t>& tags,
                                 const std::function<std::string(const std::string& word, const SourceLine& line)>& pronounce)
{
    constexpr std::size_t kMostParts = 9, kMostUnits = 200;

    std::vector<datakit::DictionaryWord> words;
    std::set<std::string> known;
    for (const SourceSection& section : sections)
    {
        if (section.title != "words" && section.title != "words of syllables")
            throw SourceError(section.number, "expected [words] or [words of syllables]");
        for (const SourceLine& line : section.lines)
        {
            // "word tag score tag score = pronunciation"
            const std::vector<std::string> left = SplitWords(line.left);
            if (left.size() % 2 == 0 || left.size() / 2 > kMostParts)
                throw SourceError(line.number, "expected a word, and up to 9 parts of speech with a score behind each");
            if (!known.insert(left[0]).second)
                continue;
            datakit::DictionaryWord& word = words.emplace_back();
            word.units = UnitsOf(left[0], section.title != "words");
            word.pronunciation = pronounce(left[0], line);
            if (word.units.empty() || word.units.size() > kMostUnits)
                throw SourceError(line.number, "\"" + left[0] + "\" is empty or too long");
            for (std::size_t i = 1; i < left.size(); i += 2)
            {
                const auto tag = tags.find(left[i]);
                if (tag == tags.end())
                    throw SourceError(line.number, "there is no tag \"" + left[i] + "\"");
                word.parts.push_back({tag->second, ToNumber<float>(left[i + 1], line.number)});
            }
        }
    }
    return datakit::WriteWordDictionary(words);
}

}
