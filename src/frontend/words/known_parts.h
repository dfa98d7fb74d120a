// Reads words that no lexicon has, but that are made of known ones: "flickorna" of "flicka" with another
// end, "Umweltstandards" of "Umwelt" and "Standard". Linguists write how, see "parts.txt" in data/README.md.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/packed_lexicon.h"
#include "frontend/records.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::frontend {

class CKnownParts
{
public:
    using Names = std::vector<std::string>;  // of phonemes; a digit at the end tells the stress of a vowel

    // The words that others may be made of.
    class IWords
    {
    public:
        virtual ~IWords() = default;
        virtual Names Read(const std::string& word) const = 0;  // how it sounds by itself; no names for an unknown one

        // Most parts of words are no words, and whoever can tell so without reading them saves time.
        virtual bool MayHave(std::uint32_t) const { return true; }  // by its util::HashInAnyCase
        virtual bool Has(const std::string& word) const { return !Read(word).empty(); }
    };

    // Sections with lines "left = right", then a line "[words]", and behind it a packed lexicon of known words,
    // if there are any. Answers 0, or the number of the first line that makes no sense.
    std::uint32_t Load(const CBlock& text);
    bool IsLoaded() const { return !m_vowels.empty(); }

    // Whether such a word is known. Among them are words that are read rightly by their letters; with "+" behind
    // them, those that need their parts; and parts that many words begin or end with, as "pensions-" and "-fond".
    bool Has(const WantedWord& word) const { return m_words.IsLoaded() && m_words.Find(word, kAnyPartOfSpeech) != nullptr; }

    bool MayHave(std::uint32_t hash) const { return m_words.IsLoaded() && m_words.MayHave(hash); }

    // No names for a word that isn't made of known ones.
    Names Read(std::string_view word, const IWords& words) const;

    bool IsEnding(std::string_view letters) const { return m_endings.contains(letters) || m_never.contains(letters); }
    Names InFirstPart(Names names) const;  // with the stress that they have there

private:
    class CWays;
    enum State { Begins, Ends, HasSuffix };  // a part, at a place in a word

    struct Ending
    {
        std::string instead;    // of these last letters, each of which is a phoneme
        Names names;
        std::string stress;     // of a word with one syllable; empty if it stays
        State next = Ends;      // what may follow: a part that begins, or more endings
        bool has_vowel = false;  // at its beginning
    };
    struct LastSound
    {
        std::string letters;    // how the word ends
        std::string sound;
        Names instead;
    };
    using Stresses = std::map<std::string, std::string, std::less<>>;  // what becomes of each

    bool AddLine(std::string_view section, std::string_view line);
    void AddEnding(const Names& left, Names right, State next);
    bool IsVowel(std::string_view name) const;
    bool HasOneSyllable(const Names& names) const;
    bool MayRespell(std::string_view letters, const Ending& ending) const;
    std::vector<std::string> StemsOf(std::string_view letters, const Ending& ending) const;
    void Meet(Names& before, std::string_view letters, Names& behind) const;
    Names WithEnding(Names names, std::string_view letters, const Ending& ending) const;
    Names Melted(const Names& names) const;

    std::set<std::string, std::less<>> m_vowels, m_never, m_need_link, m_before_verbs, m_voiced;
    std::map<std::string, std::vector<Ending>, std::less<>> m_endings;
    std::map<std::string, Names, std::less<>> m_beginnings, m_spelled;
    std::vector<LastSound> m_before_vowels, m_before_consonants;
    Stresses m_first, m_short_first, m_last, m_behind;  // m_behind: of what follows a beginning without any
    std::map<std::string, std::string, std::less<>> m_inside;  // what becomes of a part's first sound behind voiced ones
    std::vector<LastSound> m_last_inside;                      // and of its last one before them
    std::map<std::pair<std::string, std::string>, Names> m_melting;  // two sounds beside each other
    CPackedLexicon m_words;
};

}
