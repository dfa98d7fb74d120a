#include "frontend/words/known_parts.h"

#include "frontend/data/resources.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

constexpr std::size_t kMostBytes = 60;  // in bytes; no other text is searched for parts
constexpr std::size_t kShortestStem = 3, kShortestPart = 4;  // in letters, unless other words have the part, too
constexpr std::size_t kLongPart = 6, kVeryLongPart = 8;

std::size_t LettersIn(std::string_view text) { return static_cast<std::size_t>(std::ranges::count_if(text, [](char byte) { return !util::IsInsideCharacter(byte); })); }

CKnownParts::Names PhonemesIn(std::string_view text)
{
    CKnownParts::Names names;
    ForEachName(text, [&](std::string_view name) { names.emplace_back(name); });
    return names;
}

bool HasStress(std::string_view name) { return name.size() > 1 && util::IsAsciiDigit(name.back()); }
std::string_view WithoutStress(std::string_view name) { return name.substr(0, name.size() - HasStress(name)); }

CKnownParts::Names Append(CKnownParts::Names names, const CKnownParts::Names& more)
{
    names.insert(names.end(), more.begin(), more.end());
    return names;
}

CKnownParts::Names WithStresses(CKnownParts::Names names, const std::map<std::string, std::string, std::less<>>& stresses)
{
    for (std::string& name : names)
        if (const auto found = HasStress(name) ? stresses.find(name.substr(name.size() - 1)) : stresses.end(); found != stresses.end())
            name.replace(name.size() - 1, 1, found->second);
    return names;
}

}

std::uint32_t CKnownParts::Load(const CBlock& text)
{
    constexpr std::string_view kWords = "[words]\n";

    CKnownParts parts;
    std::string_view rest = text.Text(), section;
    for (std::uint32_t number = 1; !rest.starts_with(kWords); ++number)
    {
        const std::size_t end = rest.find('\n');
        if (end == rest.npos)
            return number;
        const std::string_view line = rest.substr(0, end);
        rest.remove_prefix(end + 1);
        if (line.starts_with('['))
            section = line;
        else if (!parts.AddLine(section, line))
            return number;
    }
    rest.remove_prefix(kWords.size());
    parts.m_words = text.Part(text.size() - rest.size(), rest.size());
    *this = std::move(parts);
    return 0;
}

bool CKnownParts::AddLine(std::string_view section, std::string_view line)
{
    const std::size_t equals = std::min(line.find(" ="), line.size());
    const Names left = PhonemesIn(line.substr(0, equals));
    Names right = PhonemesIn(line.substr(std::min(equals + 2, line.size())));
    if (section == "[vowels]" || section == "[no parts]")
    {
        (section == "[vowels]" ? m_vowels : m_never).insert(left.begin(), left.end());
        return right.empty();
    }
    if (left.empty() || left.size() > 2)
        return false;
    if (section == "[endings]")
    {
        Ending ending = {left.size() == 2 ? left[0] : "", std::move(right), ""};
        if (!ending.names.empty() && util::IsAsciiDigit(ending.names.back()[0]))
        {
            ending.stress = ending.names.back();
            ending.names.pop_back();
        }
        // A stem is shorter than its word, so that reading it comes to an end.
        const bool isShorter = ending.instead.size() < left.back().size();
        m_endings[left.back()].push_back(std::move(ending));
        return isShorter;
    }
    if (section == "[between]")
        return m_between.emplace(left[0], std::move(right)).second;
    Stresses* const stresses = section == "[first part]" ? &m_first : section == "[short first part]" ? &m_short_first : section == "[last part]" ? &m_last : nullptr;
    return stresses && right.size() < 2 && stresses->emplace(left[0], right.empty() ? "" : right[0]).second;
}

bool CKnownParts::Has(std::string_view word) const
{
    const std::string_view words = m_words.Text();
    std::size_t low = 0, high = words.size();
    while (low < high)
    {
        const std::size_t middle = low + (high - low) / 2;
        const std::size_t before = middle == 0 ? words.npos : words.rfind('\n', middle - 1);
        const std::size_t begin = before == words.npos || before < low ? low : before + 1;
        const std::size_t end = std::min(words.find('\n', begin), words.size());
        const int order = word.compare(words.substr(begin, end - begin));
        if (order == 0)
            return true;
        if (order < 0)
            high = begin;
        else
            low = end + 1;
    }
    return false;
}

CKnownParts::Names CKnownParts::Read(std::string_view word, const Reader& known) const
{
    if (word.size() > kMostBytes)
        return {};
    const std::string letters = util::SmallLetters(word);
    std::string stem;
    Names names = ReadWithEnding(letters, known, stem);
    return names.empty() ? ReadJoined(letters, known, true) : names;
}

CKnownParts::Names CKnownParts::InFirstPart(Names names) const
{
    // "under" leans on other words, but not in "underlag".
    if (std::ranges::none_of(names, HasStress))
        if (const auto vowel = std::ranges::find_if(names, [&](const std::string& name) { return m_vowels.contains(name); }); vowel != names.end())
            *vowel += '1';
    const bool isShort = !m_short_first.empty() && HasOneSyllable(names);
    return WithStresses(std::move(names), isShort ? m_short_first : m_first);
}

bool CKnownParts::HasOneSyllable(const Names& names) const
{
    return std::ranges::count_if(names, [&](const std::string& name) { return m_vowels.contains(WithoutStress(name)); }) == 1;
}

// How a known word sounds with this ending; no names if only other words have it.
CKnownParts::Names CKnownParts::WithEnding(Names names, const Ending& ending) const
{
    const std::size_t dropped = LettersIn(ending.instead);
    if (names.size() <= dropped || std::any_of(names.end() - static_cast<std::ptrdiff_t>(dropped), names.end(), HasStress))
        return {};
    if (!ending.stress.empty() && HasOneSyllable(names))
        for (std::string& name : names)
            if (HasStress(name))
                name.back() = ending.stress[0];
    names.resize(names.size() - dropped);
    const bool hasVowel = std::ranges::any_of(names, [&](const std::string& name) { return m_vowels.contains(WithoutStress(name)); });
    return hasVowel ? Append(std::move(names), ending.names) : Names();
}

// The longest known word with an ending behind it, or in place of its last letters: "møttes" is of "møtte", not
// of "møt". Some words double their last consonant there: "hoteller" of "hotel".
CKnownParts::Names CKnownParts::ReadWithEnding(std::string_view word, const Reader& known, std::string& stem) const
{
    for (std::size_t at = word.size(); at-- > 1;)
    {
        if (LettersIn(word.substr(0, at)) < kShortestStem)
            break;
        // What an ending makes of the stem's own last letter comes first: "r" and "na" melt.
        for (const std::size_t begin : {at - 1, at})
        {
            const auto found = m_endings.find(word.substr(begin));
            if (found == m_endings.end())
                continue;
            for (const Ending& ending : found->second)
            {
                if (begin < at && ending.instead != word.substr(begin, 1))
                    continue;
                stem = std::string(word.substr(0, begin)) + ending.instead;
                if (Names names = WithEnding(known(stem), ending); !names.empty())
                    return names;
            }
        }
        const auto found = word[at - 1] == word[at - 2] ? m_endings.find(word.substr(at)) : m_endings.end();
        if (found == m_endings.end())
            continue;
        stem = word.substr(0, at - 1);
        for (const Ending& ending : found->second)
            if (Names names = ending.instead.empty() ? WithEnding(known(stem), ending) : Names(); !names.empty())
                return names;
    }
    return {};
}

CKnownParts::Names CKnownParts::ReadFirst(std::string_view part, const Reader& known, bool mayBeJoined, int& weight) const
{
    if (m_never.contains(part))
        return {};
    weight = 2;
    Names names = known(std::string(part) + '-');
    if (!names.empty())
        return InFirstPart(std::move(names));
    weight = 1;
    if (LettersIn(part) < kShortestPart)
        return {};
    names = known(std::string(part));
    for (auto letters = m_between.begin(); names.empty() && letters != m_between.end(); ++letters)
        if (part.ends_with(letters->first) && LettersIn(part) > kShortestPart)
            if (names = known(std::string(part.substr(0, part.size() - letters->first.size()))); !names.empty())
                names = Append(std::move(names), letters->second);
    if (!names.empty())
        return InFirstPart(std::move(names));
    return mayBeJoined && LettersIn(part) >= 2 * kShortestPart ? ReadJoined(part, known, false) : Names();
}

CKnownParts::Names CKnownParts::ReadLast(std::string_view part, const Reader& known, int& weight) const
{
    if (IsEnding(part))
        return {};
    std::string stem(part);
    Names names = known(stem);
    if (names.empty())
        names = ReadWithEnding(part, known, stem);
    weight = Has('-' + stem) || LettersIn(part) >= kVeryLongPart ? 2 : 1;
    if (weight == 1 && LettersIn(part) < kLongPart)
        return {};
    return WithStresses(std::move(names), m_last);
}

// Of all places to cut the word, the one whose parts are the usual ones.
CKnownParts::Names CKnownParts::ReadJoined(std::string_view word, const Reader& known, bool mayBeJoined) const
{
    constexpr int kLeast = 3;

    int best = kLeast - 1;
    Names joined;
    for (std::size_t at = 2; at + 2 < word.size(); ++at)
    {
        if (util::IsInsideCharacter(word[at]))
            continue;
        int first = 0, last = 0;
        const Names end = ReadLast(word.substr(at), known, last);
        if (end.empty() || last + 2 <= best)
            continue;
        const Names begin = ReadFirst(word.substr(0, at), known, mayBeJoined, first);
        if (begin.empty() || first + last <= best)
            continue;
        best = first + last;
        joined = Append(begin, end);
    }
    return joined;
}

}
