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
    const auto hasVowel = [](std::span<const util::Character> part) { return std::ranges::any_of(part, IsVowel); };
    if (!IsDrawnOut() || !(hasVowel(before) || hasVowel(letters) || hasVowel(behind)))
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
        const std::uint32_t first = all[begin].m_code;
        const auto isAt = [&](std::size_t at, std::uint32_t letter) { return at < all.size() && all[at].m_code == letter; };
        std::size_t letters = 1;
        end = begin + 1;
        // With another letter in front there are two alike behind it, which few words have.
        if (isAt(end, first) || (end < all.size() && isAt(end + 1, all[end].m_code) && isAt(end, util::PlainLetter(UNICODE_GetLowerCase(first)))))
        {
            while (isAt(end, all[begin + 1].m_code))
                ++end;
            letters = said({all.first(begin), all.subspan(begin, end - begin), all.subspan(end)});
        }
        for (const util::Character& same : all.subspan(begin, std::min(letters, end - begin)))
            plain += same.m_text;
    }
    return plain;
}

}
