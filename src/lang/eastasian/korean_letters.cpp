#include "lang/eastasian/korean_letters.h"

#include "util/hangul.h"

#include <algorithm>
#include <vector>

namespace qlv::eastasian {

std::size_t KoreanLetters::AppendMorpheme(std::string_view text, std::uint8_t tag)
{
    constexpr std::uint32_t kBadText = 0xFFFFFFFF;

    std::vector<std::uint16_t> letters(text.size() * 3 + 1);
    const std::uint32_t added = HANGUL_Utf8ToJaso(letters.data(), std::string(text).c_str(), static_cast<std::uint32_t>(text.size()));
    if (added == kBadText || added == 0)
        return 0;
    codes.append(letters.begin(), letters.begin() + added);
    tags.append(added, static_cast<char>(tag));
    begins += '\1';
    begins.append(added - 1, '\0');
    count = codes.size();
    return added;
}

void KoreanLetters::TakeInnerParticles(std::size_t begin)
{
    constexpr char16_t kUi = u't';
    constexpr std::size_t kSyllable = 3;

    for (std::size_t at = begin + kSyllable; at + kSyllable < count; at += kSyllable)
        if (codes[at] == kSilentInitial && codes[at + 1] == kUi && codes[at + 2] == kNoFinal)
            std::fill_n(tags.begin() + static_cast<std::ptrdiff_t>(at), kSyllable, static_cast<char>(kNameTag));
}

void KoreanLetters::AppendBorder(bool isPause)
{
    codes += isPause ? kPhraseBorder : kWordBorder;
    tags += static_cast<char>(kBorderTag);
    begins += '\0';
    count = codes.size();
}

void KoreanLetters::Finish()
{
    codes.append(kPadding, u'\0');
    tags.append(kPadding, '\0');
    begins.append(kPadding, '\0');
}

}
