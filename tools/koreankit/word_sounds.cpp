#include "koreankit/word_sounds.h"

#include "koreankit/hangul_text.h"
#include "langkit/source.h"

#include <algorithm>
#include <iterator>
#include <map>

namespace qlv::koreankit {

using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;

CWordSounds::CWordSounds(const SinoKorean& sinoKorean, const datakit::Morphology& morphology)
    : m_sinoKorean(sinoKorean), m_morphology(morphology)
{
}

void CWordSounds::ReadExceptions(const std::string& source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            for (const std::string& word : line.has_right ? std::vector{line.left} : langkit::SplitWords(line.left))
                if (!m_exceptions.emplace(Characters(word), Exception{Characters(line.has_right ? line.right : word), line.number}).second)
                    throw SourceError(line.number, "\"" + word + "\" stands here twice");
}

void CWordSounds::ReadCompounds(const std::string& source)
{
    const std::map<std::string_view, Syllables*> tables = {
        {"two syllables", &m_ofTwo}, {"three syllables", &m_ofThree}, {"behind a consonant", &m_behindConsonant}};
    for (const SourceSection& section : langkit::ReadSource(source))
    {
        const auto table = tables.find(section.title);
        if (table == tables.end())
            throw SourceError(section.number, "no section of compounds is called \"" + section.title + "\"");
        for (const SourceLine& line : section.lines)
        {
            const std::u32string spoken = Characters(line.right);
            if (spoken.size() != 1 || !IsSyllable(spoken[0]))
                throw SourceError(line.number, "\"" + line.right + "\" isn't one syllable");
            for (const std::string& last : langkit::SplitWords(line.left))
                table->second->emplace(Characters(last)[0], spoken[0]);
        }
    }
}

bool CWordSounds::IsWord(const std::u32string& text) const
{
    return m_sinoKorean.contains(text) || m_morphology.morphemes.contains(Utf8(text));
}

// Words in longer ones sound like themselves: 유권자, 엄지손가락. Chinese characters tell whether it
// is the same word; without them, all must be words.
bool CWordSounds::IsPart(const std::u32string& word, std::size_t start, std::size_t length) const
{
    const std::u32string part = word.substr(start, length);
    const auto whole = m_sinoKorean.find(word), known = m_sinoKorean.find(part);
    if (whole != m_sinoKorean.end() && whole->second.size() == word.size())
        return known != m_sinoKorean.end() && known->second == whole->second.substr(start, length);
    const std::u32string rest = start == 0 ? word.substr(length) : word.substr(0, start);
    return rest.size() > 1 && IsWord(part) && IsWord(rest);
}

void CWordSounds::SpeakParts(const std::u32string& word, std::u32string& spoken) const
{
    for (std::size_t length = word.size() - 1; length >= 2; --length)
        for (const std::size_t start : {std::size_t{0}, word.size() - length})
            if (IsPart(word, start, length))
                if (const std::u32string part = word.substr(start, length), sound = Spoken(part); sound != part && sound.size() == length)
                {
                    spoken.replace(start, length, sound);
                    return;
                }
}

char32_t CWordSounds::LastSyllable(const std::u32string& word) const
{
    const auto known = m_sinoKorean.find(word);
    const bool isKnown = known != m_sinoKorean.end() && !known->second.empty();
    const bool isCompound = word.size() > 2 && IsWord(word.substr(0, word.size() - 1));
    const auto find = [&](const Syllables& syllables) {
        const auto found = syllables.find(isKnown ? known->second.back() : word.back());
        return found == syllables.end() ? word.back() : found->second;
    };
    if (word.size() == 2)
        return isKnown ? find(m_ofTwo) : word.back();
    if (isCompound && FinalOf(word.end()[-2]) != U' ')
        if (const char32_t spoken = find(m_behindConsonant); spoken != word.back())
            return spoken;
    return isKnown || isCompound ? find(m_ofThree) : word.back();
}

std::vector<std::pair<char32_t, char32_t>> CWordSounds::SuffixesWithN() const
{
    std::vector<std::pair<char32_t, char32_t>> suffixes;
    std::ranges::copy_if(m_behindConsonant, std::back_inserter(suffixes), [](const auto& suffix) { return IsSyllable(suffix.first); });
    return suffixes;
}

std::u32string CWordSounds::Spoken(const std::u32string& word) const
{
    const auto exception = m_exceptions.find(word);
    return exception == m_exceptions.end() ? ByRule(word) : exception->second.spoken;
}

std::u32string CWordSounds::ByRule(const std::u32string& word) const
{
    std::u32string spoken = word;
    if (word.size() < 2 || !std::ranges::all_of(word, IsSyllable))
        return spoken;
    SpeakParts(word, spoken);
    const bool isSinoKorean = m_sinoKorean.contains(word);
    for (std::size_t i = 1; i < word.size(); ++i)
    {
        const char32_t final = FinalOf(word[i - 1]), initial = InitialOf(word[i]);
        if (isSinoKorean && final == U'ㄹ' && (initial == U'ㄷ' || initial == U'ㅅ' || initial == U'ㅈ'))
            spoken[i] = Tense(word[i]);
        else if ((final == U'ㄷ' || final == U'ㅌ') && (word[i] == U'이' || word[i] == U'히'))
        {
            spoken[i - 1] = WithFinal(word[i - 1], U' ');
            spoken[i] = final == U'ㄷ' && word[i] == U'이' ? U'지' : U'치';
        }
    }
    if (const char32_t last = LastSyllable(word); last != word.back())
        spoken.back() = last;
    return spoken;
}

}
