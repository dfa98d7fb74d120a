#include "util/plain_letters.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::util {

namespace {

struct LetterWithAccents
{
    char32_t plain;
    std::u32string_view accented;
};
constexpr auto kLetters = std::to_array<LetterWithAccents>({
    {U'a', U"àáâãäåāăąæ"},
    {U'c', U"çćĉċč"},
    {U'd', U"ďđð"},
    {U'e', U"èéêëēĕėęě"},
    {U'g', U"ĝğġģ"},
    {U'h', U"ĥħ"},
    {U'i', U"ìíîïĩīĭįı"},
    {U'j', U"ĵ"},
    {U'k', U"ķ"},
    {U'l', U"ĺļľŀł"},
    {U'n', U"ñńņňŋ"},
    {U'o', U"òóôõöøōŏőœơ"},
    {U'r', U"ŕŗř"},
    {U's', U"śŝşšșß"},
    {U't', U"ţťŧțþ"},
    {U'u', U"ùúûüũūŭůűųư"},
    {U'w', U"ŵ"},
    {U'y', U"ýÿŷ"},
    {U'z', U"źżž"},
});

}

std::uint32_t PlainLetter(std::uint32_t letter)
{
    if (letter < 0x80)
        return letter;
    const auto found = std::ranges::find_if(kLetters, [&](const LetterWithAccents& known) {
        return known.accented.find(static_cast<char32_t>(letter)) != known.accented.npos;
    });
    return found == kLetters.end() ? letter : found->plain;
}

}
