/*
 * Builds a sentence in three strings that grow in step, one entry for each letter, with `count` as
 * their common length until Finish puts zeros behind; so Finish must come last, and once.
 */
#include "lang/eastasian/korean_letters.h"

#include "util/characters.h"
#include "util/hangul.h"

#include <algorithm>

namespace qlv::eastasian {

std::size_t KoreanLetters::AppendMorpheme(std::string_view text, std::uint8_t tag)
{
    const std::size_t before = codes.size();
    for (util::Character character; !text.empty(); text.remove_prefix(character.m_text.size()))
    {
        character = util::FirstCharacter(text);
        if (character.m_text.empty())
        {
            // Codes of this morpheme are taken back, as they have no tags or begins yet.
            codes.resize(before);
            return 0;
        }
        if (util::IsSyllable(character.m_code))
            for (const char code : util::CodesOfSyllable(character.m_code))
                codes += static_cast<char16_t>(code);
    }
    const std::size_t added = codes.size() - before;
    if (added == 0)
        return 0;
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

    // The word must be the last one appended. Its first and last syllables keep their tags: 상원의장
    // has syllables at 0, 3, 6 and 9, and only 의 at 6 changes.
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
