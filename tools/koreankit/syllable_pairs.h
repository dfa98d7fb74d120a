// How the second of two syllables begins where its letters don't tell: 활동 sounds like 활똥, 부산역
// like 부산녁. What most words with these two say holds for all that no dictionary has.
#pragma once

#include "koreankit/word_sounds.h"

#include <functional>
#include <map>
#include <ostream>
#include <set>
#include <string>

namespace qlv::koreankit {

class CSyllablePairs
{
public:
    // Learns from the dictionary's nouns, most from common ones.
    CSyllablePairs(const datakit::Morphology& morphology, const std::set<std::u32string>& common, const CWordSounds& sounds);

    // How a word would be said if nobody knew it.
    std::u32string Guess(const std::u32string& word) const;

    // As a section of junctions.txt.
    void Write(std::ostream& out) const;

private:
    using Beginnings = std::map<char32_t, float>;

    void Add(const std::u32string& word, const std::u32string& spoken, float weight);
    void AddSuffix(char32_t suffix, const std::function<char32_t(char32_t last)>& spokenBehind);
    char32_t MostUsual(const std::u32string& pair, Beginnings beginnings) const;

    std::map<std::u32string, Beginnings> m_pairs;
    std::map<char32_t, float> m_first, m_last;  // how many words begin and end with a syllable
};

}
