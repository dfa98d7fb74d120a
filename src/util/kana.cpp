#include "util/kana.h"

#include "util/characters.h"

#include <algorithm>
#include <vector>

namespace qlv::util {

namespace {

constexpr std::u32string_view kVoiceable = U"うかきくけこさしすせそたちつてとはひふへほ";
constexpr std::u32string_view kHalfVoiceable = U"はひふへほ";
constexpr std::uint32_t kToKatakana = 0x60;
constexpr std::uint32_t kVoicedMark = 0x3099, kHalfVoicedMark = 0x309A;

constexpr bool IsHiragana(std::uint32_t code) { return code >= 0x3041 && code <= 0x3096; }
constexpr bool IsKatakana(std::uint32_t code) { return code >= 0x30A1 && code <= 0x30FC; }

constexpr std::uint32_t AsHiragana(std::uint32_t code) { return IsKatakana(code) ? code - kToKatakana : code; }

enum class Mark { None, Plain, Voiced };

constexpr Mark MarkOf(std::uint32_t code)
{
    switch (code)
    {
    case U'ゝ': case U'ヽ': case U'々': return Mark::Plain;
    case U'ゞ': case U'ヾ': return Mark::Voiced;
    default: return Mark::None;
    }
}

// Calls `take` for each character; bytes that are none have the code 0.
template<class Take>
void ForEachCharacter(std::string_view text, Take take)
{
    while (!text.empty())
    {
        Character character = FirstCharacter(text);
        if (character.m_text.empty())
            character.m_text = text.substr(0, 1);
        take(character);
        text.remove_prefix(character.m_text.size());
    }
}

}

std::uint32_t GetVoicedCharacter(std::uint32_t code)
{
    constexpr std::uint32_t kFirstWa = U'ワ', kLastWo = U'ヲ', kFirstVa = U'ヷ';
    if (code >= kFirstWa && code <= kLastWo)
        return kFirstVa + code - kFirstWa;
    const std::uint32_t letter = AsHiragana(code);
    if (letter == U'う')
        return code + (U'ゔ' - U'う');
    return kVoiceable.find(letter) != kVoiceable.npos ? code + 1 : code;
}

std::string ComposeKana(std::string_view text)
{
    std::string composed;
    std::uint32_t last = 0;
    std::size_t begin = 0;  // of the last character, in what is composed
    ForEachCharacter(text, [&](const Character& character) {
        std::uint32_t joined = last;
        if (character.m_code == kVoicedMark)
            joined = GetVoicedCharacter(last);
        else if (character.m_code == kHalfVoicedMark && kHalfVoiceable.find(AsHiragana(last)) != kHalfVoiceable.npos)
            joined = last + 2;
        if (joined != last)
        {
            composed.resize(begin);
            AppendCharacter(composed, joined);
            last = 0;
            return;
        }
        begin = composed.size();
        composed += character.m_text;
        last = character.m_code;
    });
    return composed;
}

std::string HiraganaToKatakana(std::string_view text)
{
    std::string katakana;
    ForEachCharacter(text, [&](const Character& character) {
        if (IsHiragana(character.m_code))
            AppendCharacter(katakana, character.m_code + kToKatakana);
        else
            katakana += character.m_text;
    });
    return katakana;
}

bool IsAllKana(std::string_view text)
{
    bool isAll = true;
    ForEachCharacter(text, [&](const Character& character) { isAll = isAll && (IsHiragana(character.m_code) || IsKatakana(character.m_code)); });
    return isAll;
}

std::string RepeatMarked(std::string_view text)
{
    constexpr std::ptrdiff_t kMostRepeated = 3;

    std::vector<Character> characters;
    ForEachCharacter(text, [&](const Character& character) { characters.push_back(character); });

    std::string result;
    std::vector<std::uint32_t> last;  // what marks repeat
    for (auto at = characters.begin(); at != characters.end();)
    {
        const Mark mark = MarkOf(at->m_code);
        if (mark == Mark::None)
        {
            result += at->m_text;
            if (at->m_code != 0)
                last.push_back(at->m_code);
            ++at;
            continue;
        }
        const auto end = std::find_if(at, at + std::min(kMostRepeated, characters.end() - at),
                                      [&](const Character& character) { return MarkOf(character.m_code) != mark; });
        const std::ptrdiff_t repeated = std::min(end - at, std::ssize(last));
        for (auto code = last.end() - repeated; code != last.end(); ++code)
        {
            const std::uint32_t voiced = mark == Mark::Voiced ? GetVoicedCharacter(*code) : *code;
            AppendCharacter(result, voiced);
            if (repeated < kMostRepeated)
                *code = voiced;
        }
        at += std::max<std::ptrdiff_t>(repeated, 1);
    }
    return result;
}

}
