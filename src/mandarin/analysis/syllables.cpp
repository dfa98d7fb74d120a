#include "mandarin/analysis/syllables.h"

#include "mandarin/gbk.h"
#include "mandarin/tables/tables.h"

#include <algorithm>

namespace qlv::mandarin {
namespace {

constexpr std::uint32_t kPosEtc = 256;  // other parts of speech go by their letter

std::uint32_t NumberOfPos(std::string_view pos)
{
    return pos == "etc" ? kPosEtc : pos.size() == 1 ? static_cast<std::uint8_t>(pos[0]) : 0u;
}

std::string_view TextOf(std::uint16_t syllable)
{
    const char* text = CHINESE_GetPszPhoneme(syllable);
    return text ? text : std::string_view();
}

// A word in full-width letters as ASCII; empty for any other.
std::string FoldLatin(std::string_view word)
{
    std::string folded;
    for (std::size_t at = 0; at < word.size(); at += 2)
    {
        const Code code = CodeAt(word, at);
        if (code < FullWidth('@') || code >= 0xA400)
            return {};
        folded += static_cast<char>(code & 0x7F);
    }
    return folded;
}

std::string ReadChineseWord(std::string_view word, std::string_view pos)
{
    std::string syllables;
    const auto exception = kExceptionWords.Find(word);
    for (std::size_t at = 0; at < word.size(); at += 2)
    {
        const Code code = CodeAt(word, at);
        std::uint16_t syllable = exception ? kExceptionSyllables[exception->character + at / 2] : std::uint16_t{0};
        if (syllable == 0)
            syllable = FindReading(kCharacterReadings, code);
        std::string_view text = syllable ? TextOf(syllable) : CHINESE__Predictg2p(word.substr(at, 2), pos);
        if (text.empty())
            text = TextOf(FindReading(kRareReadings, code));
        syllables.append(text) += ' ';
    }
    return syllables;
}

// An initial and a final with its tone, or what has only one of them. What follows a
// character without a reading is silent.
std::string CutSyllables(std::string_view syllables)
{
    constexpr std::size_t kWithInitial = 4;

    std::string phones;
    while (!syllables.empty() && syllables[0] != ' ')
    {
        const std::string_view syllable = syllables.substr(0, syllables.find(' '));
        syllables.remove_prefix(std::min(syllable.size() + 1, syllables.size()));
        const std::size_t initial = syllable.size() == kWithInitial ? 1 : 0;
        if (initial)
            phones.append(syllable.substr(0, initial)) += ' ';
        phones.append(syllable.substr(initial)) += ' ';
    }
    return phones;
}

}

const char* CHINESE_GetPszPhoneme(std::uint16_t number)
{
    return number >= 1 && number <= kSyllables ? kSyllableTexts[number - 1] : nullptr;
}

std::string_view CHINESE__Predictg2p(std::string_view character, std::string_view pos)
{
    const Code code = character.size() == 2 ? CodeAt(character, 0) : Code{0};
    const std::uint32_t posNumber = NumberOfPos(pos);
    const std::uint16_t syllable = posNumber ? FindReading(kPolyphoneReadings, std::uint32_t{code} << 16 | posNumber) : std::uint16_t{0};
    return TextOf(syllable ? syllable : FindReading(kDefaultReadings, code));
}

void CHINESE_ConversionG2P(const EnglishReaders& english, MyVector<CHINESE_WordRecord>& words)
{
    for (CHINESE_WordRecord& word : words)
    {
        const std::string latin = FoldLatin(word.text);
        word.syllables = latin.empty() ? ReadChineseWord(word.text, word.pos) : CHINESE_ReadEnglishWord(english, latin);
        word.phones = CutSyllables(word.syllables);
    }
}

}
