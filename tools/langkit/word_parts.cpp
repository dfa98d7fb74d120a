#include "langkit/word_parts.h"

#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <set>

namespace qlv::langkit {

namespace {

using Names = frontend::CKnownParts::Names;

constexpr std::size_t kLeastWords = 3;  // that have a part

bool HasMainStress(const std::string& name) { return name.ends_with('1') || name.ends_with('3'); }

std::string WithoutStress(const std::string& name) { return name.substr(0, name.size() - (name.size() > 1 && util::IsAsciiDigit(name.back()))); }

template<class Range>
bool SoundLike(const Names& names, const Range& others) { return std::ranges::equal(names, others, {}, WithoutStress, WithoutStress); }

// Whether the word ends with the sounds of its last part, and has its stress before them.
bool EndsWith(const Names& word, const Names& part)
{
    const auto rest = static_cast<std::ptrdiff_t>(word.size()) - static_cast<std::ptrdiff_t>(part.size());
    return rest > 1 && SoundLike(part, std::ranges::subrange(word.begin() + rest, word.end())) &&
           std::any_of(word.begin(), word.begin() + rest, HasMainStress) && std::none_of(word.begin() + rest, word.end(), HasMainStress);
}

}

SpokenWords CommonParts(const SpokenWords& words, const frontend::CKnownParts& rules)
{
    std::map<std::string, std::map<Names, std::size_t>> first;
    std::map<std::string, std::size_t> last;
    for (const auto& [word, names] : words)
        for (std::size_t at = 2; at + 1 < word.size(); ++at)
        {
            const std::string end = word.substr(at);
            const auto part = util::IsInsideCharacter(word[at]) || rules.IsEnding(end) ? words.end() : words.find(end);
            if (part == words.end() || !EndsWith(names, part->second))
                continue;
            ++last[end];
            ++first[word.substr(0, at)][Names(names.begin(), names.end() - static_cast<std::ptrdiff_t>(part->second.size()))];
        }

    SpokenWords parts;
    for (const auto& [part, count] : last)
        if (count >= kLeastWords)
            parts['-' + part] = words.at(part);
    for (const auto& [part, ways] : first)
    {
        const auto& [names, count] = *std::ranges::max_element(ways, {}, [](const auto& way) { return way.second; });
        const auto whole = words.find(part);  // sounds as a part like by itself, but its stress may differ
        if (count >= kLeastWords && !rules.IsEnding(part))
            parts[part + '-'] = whole == words.end() || SoundLike(names, whole->second) ? names : whole->second;
    }
    return parts;
}

}
