// The sounds of kana, from kana.txt, and the trees that read Japanese words with them.
#pragma once

#include "datakit/language.h"
#include "langkit/source.h"

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::langkit {

class CKana
{
public:
    // The marks in readings: behind what the accent falls (in front, there is none), and what makes
    // vowels long.
    static constexpr std::string_view kAccent = "゠", kLong = "ー", kStop = "ッ";

    CKana() = default;
    CKana(const std::vector<SourceSection>& source, const std::set<std::string>& phonemes);

    // Names of phonemes, with "/" between syllables. What isn't known is left out.
    std::string Pronounce(std::string_view katakana) const;

    // By the text: several kana may be one syllable, and marks belong to them.
    const std::map<std::string, std::string, std::less<>>& Syllables() const { return m_syllables; }

private:
    void Add(const std::string& kana, const std::string& names, const std::set<std::string>& phonemes);

    std::map<std::string, std::string, std::less<>> m_syllables;
};

// A word as it is written and read, both in katakana where there are kana.
struct JapaneseReading
{
    std::string text, reading;
    std::uint8_t tag = 0;
    int cost = 0;
};

// The tree that tells the kana of words with other characters, and the sounds of all kana. Of
// words that differ in nothing but their reading, the cheapest counts.
datakit::Bytes CompileReadings(const CKana& kana, std::vector<JapaneseReading> words);

}
