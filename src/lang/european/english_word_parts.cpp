#include "lang/european/english_word_parts.h"

#include "frontend/language_data.h"
#include "frontend/words/pronunciation.h"
#include "lang/european/english_sounds.h"
#include "util/characters.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace qlv::european {
namespace {

using namespace frontend;
using namespace english;

constexpr std::string_view kVowels = "aeiouy";

bool IsVowel(char c) { return kVowels.find(c) != kVowels.npos; }

const char* SoundOfPast(const CNamedSounds& sounds, std::uint16_t before)
{
    if (sounds.IsAmong(before, D, T))
        return ". ih0 d";
    return sounds.IsAmong(before, F, CH) ? "t" : "d";
}

class CWordParts
{
public:
    CWordParts(const CLanguageData& data, const CNamedSounds& sounds, std::uint32_t endings) : m_data(data), m_sounds(sounds), m_endings(endings) {}

    // Ids of phonemes; empty for a word without known parts.
    std::vector<std::uint16_t> Read(const std::string& word) const
    {
        if (std::vector<std::uint16_t> ids = ReadEnding(word); !ids.empty())
            return ids;
        if (std::vector<std::uint16_t> ids = ReadCompound(word); !ids.empty())
            return ids;
        return ReadBeginning(word);
    }

private:
    using Ids = std::vector<std::uint16_t>;

    Ids Find(const std::string& word) const
    {
        Ids ids;
        if (word.size() > 2)
            FindPronunciation(m_data, word, kAnyPartOfSpeech, ids);
        return ids;
    }

    Ids With(Ids ids, std::string_view ending) const
    {
        constexpr std::uint16_t kVowel = 0x8000;

        Ids more = m_data.m_phonemes.FindAll(ending);
        // A vowel takes the last consonant into its syllable: "buil-ding".
        if (more.size() > 1 && more[0] == kSyllableEnd && (more[1] & kVowel) && ids.size() > 1 && !(ids.back() & kVowel) && ids[ids.size() - 2] != kSyllableEnd)
        {
            more[0] = std::exchange(ids.back(), kSyllableEnd);
            ids.insert(ids.end(), more.begin(), more.end());
            return ids;
        }
        // "painful" and "ly" share their l.
        if (more.size() > 1 && more[0] == kSyllableEnd && !ids.empty() && ids.back() == more[1])
            ids.pop_back();
        ids.insert(ids.end(), more.begin(), more.end());
        return ids;
    }

    // What the stem was before its ending: "making", "hoping", "stopped", "happier".
    Ids FindStem(const std::string& stem, bool beforeVowel) const
    {
        const std::size_t size = stem.size();
        if (size < 2)
            return {};
        const bool isShort = size > 2 && !IsVowel(stem[size - 1]) && stem[size - 1] != 'w' && stem[size - 1] != 'x' &&
                             IsVowel(stem[size - 2]) && !IsVowel(stem[size - 3]);
        std::vector<std::string> stems = {stem};
        if (beforeVowel)
        {
            stems.insert(isShort ? stems.begin() : stems.end(), stem + 'e');
            if (stem[size - 1] == stem[size - 2])
                stems.push_back(stem.substr(0, size - 1));
        }
        if (stem.back() == 'i')
            stems.push_back(stem.substr(0, size - 1) + 'y');
        for (const std::string& before : stems)
            if (Ids ids = Find(before); !ids.empty())
                return ids;
        return ReadCompound(stem);
    }

    Ids ReadEnding(const std::string& word) const
    {
        constexpr std::size_t kLongest = 6;
        const auto without = [&word](std::size_t letters) { return word.substr(0, word.size() - letters); };

        if (word.ends_with("s") && !word.ends_with("ss") && !word.ends_with("us") && !word.ends_with("is"))
            for (const std::string& stem : {word.ends_with("ies") ? without(3) + 'y' : without(1), word.ends_with("es") ? without(2) : std::string()})
                if (Ids ids = Find(stem).empty() ? ReadParts(stem) : Find(stem); !ids.empty())
                    return With(ids, SoundOfPlural(m_sounds, ids.back()));
        if (word.ends_with("ed"))
            if (Ids ids = FindStem(without(2), true); !ids.empty())
                return With(ids, SoundOfPast(m_sounds, ids.back()));
        for (std::size_t letters = std::min(kLongest, word.size()); letters > 0; --letters)
            if (const std::string ending = word.substr(word.size() - letters); const auto names = m_data.m_lexicon.Find(m_endings, ending))
                if (const Ids ids = FindStem(without(letters), IsVowel(ending[0])); !ids.empty())
                    return With(ids, *names);
        return {};
    }

    // "unlearn", and "thegreencafe" in addresses. The table has "un-" and "the-" for them.
    Ids ReadBeginning(const std::string& word) const
    {
        constexpr std::size_t kLongest = 3, kShortestRest = 4;

        for (std::size_t letters = 2; letters <= kLongest && letters + kShortestRest <= word.size(); ++letters)
            if (const auto names = m_data.m_lexicon.Find(m_endings, word.substr(0, letters) + '-'))
            {
                const std::string rest = word.substr(letters);
                Ids more = Find(rest);
                if (more.empty())
                    more = ReadEnding(rest);
                if (more.empty())
                    more = ReadCompound(rest);
                if (!more.empty())
                {
                    Ids ids = m_data.m_phonemes.FindAll(*names);
                    ids.insert(ids.end(), more.begin(), more.end());
                    return ids;
                }
            }
        return {};
    }

    // "bodybuilders": an ending behind another, or behind two words.
    Ids ReadParts(const std::string& stem) const { return stem.size() > 4 && !stem.ends_with('s') ? Read(stem) : Ids(); }

    // The cut next to the middle that leaves two words.
    Ids ReadCompound(const std::string& word) const
    {
        constexpr std::size_t kShortest = 4;

        for (std::size_t distance = 0; distance + kShortest <= word.size() / 2; ++distance)
            for (const std::size_t cut : {word.size() / 2 + distance, (word.size() + 1) / 2 - distance})
                if (cut >= kShortest && cut + kShortest <= word.size())
                    if (Ids first = Find(word.substr(0, cut)); !first.empty())
                        if (const Ids second = Find(word.substr(cut)); !second.empty())
                        {
                            first.push_back(kSyllableEnd);
                            first.insert(first.end(), second.begin(), second.end());
                            return first;
                        }
        return {};
    }

    const CLanguageData& m_data;
    const CNamedSounds& m_sounds;
    std::uint32_t m_endings;
};

}

const char* SoundOfPlural(const CNamedSounds& sounds, std::uint16_t before)
{
    return sounds.IsAmong(before, S, ZH) ? ". ih0 z" : sounds.IsAmong(before, T, P) ? "s" : "z";
}

std::string ReadByParts(const CLanguageData& data, const CNamedSounds& sounds, std::uint32_t endings, std::string_view word)
{
    return data.m_phonemes.FindNames(CWordParts(data, sounds, endings).Read(util::SmallLetters(word)));
}

}
