#include "mandarin/gbk.h"

#include "util/character_map.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <map>

namespace qlv::mandarin {

std::string CodesOf(std::string_view text)
{
    std::string codes;
    for (const util::Character& character : util::CharactersOf(text))
        if (character.m_code < 0x80)
            codes += character.m_text;
        else if (const Code code = util::kGb18030Map[character.m_code])
            Append(codes, code);
    return codes;
}

std::string Gbk(std::string_view text)
{
    std::string codes = CodesOf(text);
    for (std::size_t at = 0; at < codes.size(); at += CodeAt(codes, at) ? 2 : 1)  // 磡 ends with that byte, too
        if (codes[at] == '|')
            codes[at] = kMarker;
    return codes;
}

std::string Utf8(std::string_view text)
{
    static const std::map<Code, std::string> characters = [] {
        constexpr std::uint32_t kFirst = 0x80, kEnd = 0x10000;
        std::map<Code, std::string> map;
        for (std::uint32_t c = kFirst; c < kEnd; ++c)
            if (const Code code = util::kGb18030Map[c])
            {
                char buffer[8];
                UNICODE_to_UTF8(buffer, c);
                map.emplace(code, buffer);
            }
        return map;
    }();
    std::string result;
    for (std::size_t at = 0; at < text.size();)
    {
        const auto character = characters.find(CodeAt(text, at));
        const bool isCharacter = character != characters.end();
        result += isCharacter ? character->second : std::string(1, text[at] == kMarker ? '|' : text[at]);
        at += isCharacter ? 2 : 1;
    }
    return result;
}

}
