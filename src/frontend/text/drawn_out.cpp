#include "frontend/text/drawn_out.h"

#include "util/plain_letters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace qlv::frontend {

namespace {

bool IsVowel(const util::Character& letter)
{
    constexpr std::u32string_view kVowels = U"aeiouyаеёиоуыэюяієїαεηιουω";
    return kVowels.find(util::PlainLetter(UNICODE_GetLowerCase(letter.m_code))) != kVowels.npos;
}

}

bool LetterRow::IsDrawnOut() const
{
    constexpr std::size_t kFewest = 3;
    const std::uint32_t last = letters.back().m_code;
    return letters.size() >= kFewest && UNICODE_GetLowerCase(last) == last && !(before.empty() && behind.empty());
}

std::size_t LetterRow::LettersSaid() const
{
    const bool isWord = std::ranges::any_of(before, IsVowel) || std::ranges::any_of(letters, IsVowel) || std::ranges::any_of(behind, IsVowel);
    if (!IsDrawnOut() || !isWord)
        return letters.size();
    return IsVowel(letters.back()) || behind.empty() ? 1 : 2;
}

std::size_t LetterRow::LettersSaidOfLongVowel() const
{
    const bool isLongVowel = IsDrawnOut() && IsVowel(letters.back()) && letters.back().m_code != U'y' && (before.empty() || !IsVowel(before.back()));
    return isLongVowel ? 2 : LettersSaid();
}

std::string LetterRow::TextWith(std::size_t count) const
{
    std::string text;
    for (const auto& part : {before, letters.first(std::min(count, letters.size())), behind})
        for (const util::Character& letter : part)
            text += letter.m_text;
    return text;
}

std::string WithoutDrawing(std::string_view text, const std::function<std::size_t(const LetterRow&)>& said)
{
    if (text.find_first_not_of("ivxlcdm") == text.npos)
        return std::string(text);
    const std::vector<util::Character> characters = util::CharactersOf(text);
    const std::span<const util::Character> all = characters;
    std::string plain;
    for (std::size_t begin = 0, end = 0; begin < all.size(); begin = end)
    {
        const std::uint32_t first = all[begin].m_code, plainFirst = util::PlainLetter(UNICODE_GetLowerCase(first));
        end = begin + 1;
        if (end < all.size() && (all[end].m_code == first || all[end].m_code == plainFirst))
            while (end < all.size() && all[end].m_code == all[begin + 1].m_code)
                ++end;
        const LetterRow row = {all.first(begin), all.subspan(begin, end - begin), all.subspan(end)};
        for (const util::Character& same : row.letters.first(std::min(said(row), row.letters.size())))
            plain += same.m_text;
    }
    return plain;
}

}
