// Finds the stress of inflected words, for languages whose endings move it, as Turkish: "geldí", but "gélmedi". Linguists
// write how, see "endings.txt" in data/README.md.
#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CInflection
{
public:
    // Sections with lines "left = right", nothing else. Answers 0, or the number of the first line, from 1, that makes
    // no sense; then the object stays as it was. Borrows sorted stems: their text must outlive it.
    std::uint32_t Load(std::string_view text);
    bool IsLoaded() const { return !m_stems.empty() || !m_sorted_stems.empty(); }
    // The loaded text with its stems in order: they are looked up where they lie.
    std::string WithSortedStems(std::string_view text) const;

    // A word in small letters, spelled the way it sounds: with marks on long vowels, and on the stressed one if it isn't
    // where unknown words have it. An apostrophe before the endings goes: "ankara'da". Some stems are only those of names.
    std::string Respell(std::string_view word, bool isName = false) const;
    // Whether it is a form of a listed stem.
    bool Knows(std::string_view word) const;

private:
    class CWalk;
    struct Ending
    {
        std::u32string before;                // one of these must stand before it; empty: anything
        std::vector<std::u32string> letters;  // the choices for each
        std::size_t stress = 0;               // the vowel before this place of it gets it, from 1; 0 for none
        std::size_t next = 0;                 // the state behind it
    };
    struct Stem
    {
        std::string word;                     // without marks
        std::string respelled;                // empty if it is spelled so
        std::size_t state = 0;                // what may stand behind it
        bool isName = false;                  // else it is another word, or none
    };

    std::optional<Stem> ReadStem(std::string_view line) const;
    bool AddLine(std::string_view section, std::string_view left, std::string_view right);
    bool AddEnding(std::vector<Ending>& endings, std::u32string_view letters, std::size_t next) const;
    std::size_t StateNamed(std::string_view name);
    std::u32string Plain(std::u32string_view word) const;
    std::u32string RespellKnown(std::u32string_view word, std::size_t longest, bool isName) const;
    std::vector<Stem> StemsNamed(std::u32string_view word) const;
    void Stress(std::u32string& word, std::size_t end) const;

    std::map<char32_t, std::u32string> m_classes;
    std::map<char32_t, char32_t> m_plain;     // of marked vowels
    std::map<char32_t, char32_t> m_stressed;  // of the others
    std::map<char32_t, char32_t> m_last;      // last letters of stems, by what they are before vowels
    std::map<std::string, std::size_t, std::less<>> m_states = {{"", 0}, {"others", 1}, {"long others", 2}};
    std::vector<std::vector<Ending>> m_endings{3};  // by the state in which they may follow
    std::vector<Stem> m_stems;                // sorted by word
    std::string_view m_sorted_stems;          // instead: lines
};

}
