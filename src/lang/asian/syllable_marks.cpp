#include "lang/asian/syllable_marks.h"

#include <algorithm>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

constexpr std::string_view kEnd = ".";
constexpr std::size_t kSyllableTree = 1;

// The tree tells vowels apart only by their digits: "k a0 l" is "k V0 l" to it.
std::string WithoutVowels(std::string_view names, std::string_view vowels)
{
    std::string pattern;
    for (std::size_t at = 0; at < names.size(); ++at)
    {
        const bool isVowel = vowels.find(names[at]) != vowels.npos;
        pattern += isVowel ? 'V' : names[at];
        if (isVowel && (at = names.find_first_of("0123456789", at)) == names.npos)
            break;
        if (isVowel)
            pattern += names[at];
    }
    return pattern;
}

}

std::string MarkSyllables(const CLanguageData& data, std::string_view names, std::string_view vowels)
{
    std::vector<std::string_view> all;
    ForEachName(names, [&](std::string_view name) { all.push_back(name); });
    if (std::ranges::find(all, kEnd) != all.end())
        return std::string(names);

    const std::string ends = data.m_letter_to_sound[kSyllableTree].Syllabify(WithoutVowels(names, vowels));
    std::size_t at = 0;
    std::string marked;
    ForEachName(ends, [&](std::string_view end) {
        if (at + 1 < all.size())
            marked.append(all[at++]).append(end == "1" ? " . " : " ");
    });
    for (; at < all.size(); ++at)
        marked.append(all[at]).append(at + 1 < all.size() ? " " : "");
    return marked;
}

void SetMarkedPhonemes(CUtterance& utterance, const CPhonemeSet& set, CWord& word, std::string_view names)
{
    std::vector<std::uint16_t> ids;
    ForEachName(names, [&](std::string_view name) {
        if (const std::uint16_t id = name == kEnd ? kSyllableEnd : set.Find(name))
            ids.push_back(id);
    });
    utterance.SetPhonemesToWord(word, ids);
}

}
