// How words sound by rules that their letters don't show: 활동 is 활똥, 성격 성껵, 정신력 정신녁
// and 굳히 구치.
#pragma once

#include "koreankit/general_dictionary.h"

#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

namespace qlv::koreankit {

class CWordSounds
{
public:
    struct Exception
    {
        std::u32string spoken;
        int line;
    };

    // Borrows both.
    CWordSounds(const SinoKorean& sinoKorean, const datakit::Morphology& morphology);

    // The files of data/korean/pronunciation. Throw langkit::SourceError.
    void ReadCompounds(const std::string& source);
    void ReadExceptions(const std::string& source);  // words.txt

    // As one would spell what is heard; the word itself when its letters tell it.
    std::u32string Spoken(const std::u32string& word) const;
    // The same for a word that were no exception.
    std::u32string ByRule(const std::u32string& word) const;
    const std::unordered_map<std::u32string, Exception>& Exceptions() const { return m_exceptions; }
    // Syllables that stand behind any word and get a ㄴ if it ends in a consonant: 역 and 녁.
    std::vector<std::pair<char32_t, char32_t>> SuffixesWithN() const;

private:
    using Syllables = std::unordered_map<char32_t, char32_t>;  // spoken, by Chinese character or by syllable

    bool IsPart(const std::u32string& word, std::size_t start, std::size_t length, bool mustBeUsual) const;
    bool IsNoun(const std::u32string& word) const;
    bool IsLastWord(const std::u32string& word, std::size_t begin) const;
    bool IsSuffix(const std::u32string& word) const;
    std::size_t Border(const std::u32string& word) const;
    char32_t LastSyllable(const std::u32string& word) const;
    std::u32string SpokenSimple(const std::u32string& word, bool isSinoKorean) const;
    std::u32string SpokenCompound(const std::u32string& word, std::size_t border) const;

    const SinoKorean& m_sinoKorean;
    const datakit::Morphology& m_morphology;
    std::unordered_map<std::u32string, Exception> m_exceptions;
    Syllables m_ofTwo, m_ofThree;  // syllables or more
    Syllables m_behindConsonant, m_behindL;
    std::unordered_map<std::u32string, std::u32string> m_lastWords;
};

}
