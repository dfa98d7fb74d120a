// Syllables of TG text, read and rewritten by their letters.
#pragma once

#include "korean/text/codes/letters.h"
#include "korean/text/ktagger/short_text.h"

#include <string_view>

namespace qlv::korean {

constexpr std::uint32_t TgCodeAt(std::string_view text, std::size_t at)
{
    return static_cast<std::uint8_t>(text[at]) << 8 | static_cast<std::uint8_t>(text[at + 1]);
}

constexpr void ConvertToPhoneme(std::uint32_t code, JamoTriple& letters)
{
    letters = {static_cast<std::uint8_t>(code >> 10 & 31), static_cast<std::uint8_t>(code >> 5 & 31),
               static_cast<std::uint8_t>(code & 31)};
}

// The letters of the two bytes at `at`; nothing when the text ends before.
constexpr JamoTriple LettersAt(std::string_view text, std::size_t at)
{
    JamoTriple letters;
    if (at < text.size() && text.size() - at >= 2)
        ConvertToPhoneme(TgCodeAt(text, at), letters);
    return letters;
}

// A syllable as text.
struct TgSyllable
{
    char bytes[2];
    operator std::string_view() const { return {bytes, 2}; }
};

constexpr TgSyllable ConvertToTGSyllable(const JamoTriple& letters)
{
    const std::uint16_t code = TgCode(letters);
    return {{static_cast<char>(code >> 8), static_cast<char>(code)}};
}

// Writes a syllable over the one at `at`, or behind the text's end. False when there is no
// place for it.
[[nodiscard]] inline bool CopySyllable(CShortText& text, std::size_t at, const JamoTriple& letters)
{
    const TgSyllable syllable = ConvertToTGSyllable(letters);
    if (at + 2 > text.size())
        return text.Append(syllable);
    std::memcpy(text.data() + at, syllable.bytes, 2);
    return true;
}

// Sets of letters, to ask for several at once. An empty one stands for any letter.
struct LetterSet
{
    std::uint32_t initials = 0, medials = 0, finals = 0;

    constexpr bool Has(const JamoTriple& j) const
    {
        const auto has = [](std::uint32_t set, std::uint8_t letter) { return set == 0 || (set >> letter & 1); };
        return has(initials, j.initial) && has(medials, j.medial) && has(finals, j.final);
    }
};

namespace letters {

constexpr std::uint32_t Set(std::u32string_view all, std::uint8_t (*code)(char32_t))
{
    std::uint32_t set = 0;
    for (const char32_t letter : all)
        set |= 1u << code(letter);
    return set;
}

}

consteval std::uint32_t Initials(std::u32string_view all) { return letters::Set(all, InitialCode); }
consteval std::uint32_t Medials(std::u32string_view all) { return letters::Set(all, MedialCode); }
consteval std::uint32_t Finals(std::u32string_view all) { return letters::Set(all, FinalCode); }
constexpr std::uint32_t kOpen = 1u << kNoFinal;  // no final consonant
// Every initial but these.
consteval std::uint32_t InitialsBut(std::u32string_view all) { return 0x1FFFFCu & ~Initials(all); }

// A syllable written in the source, taken apart when that is compiled.
struct SyllableLiteral
{
    consteval SyllableLiteral(char32_t syllable) : letters(LettersOf(syllable)) {}
    JamoTriple letters;
};

// The same initial and vowel, whatever comes behind.
constexpr bool BeginsLike(const JamoTriple& j, SyllableLiteral syllable)
{
    return j.initial == syllable.letters.initial && j.medial == syllable.letters.medial;
}
constexpr bool Is(const JamoTriple& j, SyllableLiteral syllable) { return j == syllable.letters; }

}
