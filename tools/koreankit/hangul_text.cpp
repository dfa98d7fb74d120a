#include "koreankit/hangul_text.h"

#include "util/unicode.h"

#include <algorithm>

namespace qlv::koreankit {

std::u32string Characters(std::string_view utf8)
{
    const std::string text(utf8);
    std::u32string characters;
    for (std::size_t at = 0; at < text.size();)
    {
        std::uint32_t c = U'\uFFFD';
        at += static_cast<std::size_t>(std::max(util::DecodeCharacter(c, text.c_str() + at), 1));
        characters += c;
    }
    return characters;
}

std::string Utf8(std::u32string_view characters)
{
    std::string utf8;
    for (const char32_t c : characters)
    {
        char bytes[7];
        utf8.append(bytes, static_cast<std::size_t>(UNICODE_to_UTF8(bytes, c)));
    }
    return utf8;
}

}
