#include "lang/eastasian/korean_letters.h"

#include "util/characters.h"
#include "util/hangul.h"

#include <vector>

namespace qlv::eastasian {

bool JoinSyllables(std::string& text)
{
    constexpr char kLead = '\xE1';  // of all these letters
    constexpr std::uint32_t kInitials = 0x1100, kVowels = 0x1161, kFinals = 0x11A7;

    if (text.find(kLead) == text.npos)
        return false;
    std::string joined;
    std::uint32_t open = 0;  // a syllable that may get another letter
    const auto close = [&] {
        if (open)
            util::AppendCharacter(joined, open);
        open = 0;
    };
    bool hasJoined = false;
    for (std::string_view rest = text; !rest.empty(); rest.remove_prefix(util::FirstBytes(rest).size()))
    {
        const std::uint32_t code = util::FirstCharacter(rest).m_code;
        const bool isOpenInitial = open >= kInitials && open < kInitials + util::kHangulInitialCount;
        const bool isOpenSyllable = util::IsSyllable(open) && util::LettersOfSyllable(open).final == 0;
        if (isOpenInitial && code >= kVowels && code < kVowels + util::kHangulVowelCount)
        {
            open = util::SyllableOf({open - kInitials, code - kVowels, 0});
            hasJoined = true;
        }
        else if (isOpenSyllable && code > kFinals && code < kFinals + util::kHangulFinalCount)
            open += code - kFinals;
        else
        {
            close();
            if (code >= kInitials && code < kInitials + util::kHangulInitialCount)
                open = code;
            else
                joined += util::FirstBytes(rest);
        }
    }
    close();
    if (hasJoined)
        text = std::move(joined);
    return hasJoined;
}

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
