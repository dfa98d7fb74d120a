#include "lang/asian/foreign_names.h"

#include "util/characters.h"

#include <algorithm>

namespace qlv::asian {

std::string RespellName(std::string_view name, const std::function<std::optional<std::string_view>(const std::string& letters)>& find)
{
    constexpr std::size_t kLongestRow = 6;

    const std::string letters = '_' + util::SmallLetters(name) + '_';
    std::string respelled;
    for (std::size_t at = 0; at < letters.size();)
    {
        std::size_t length = std::min(kLongestRow, letters.size() - at);
        auto found = find(letters.substr(at, length));
        while (!found && --length > 0)
            found = find(letters.substr(at, length));
        if (found)
            respelled += *found;
        else if (letters[at] != '_')
            respelled += letters[at];
        at += std::max<std::size_t>(length, 1);
    }
    return respelled;
}

std::string RespellForeignName(const frontend::CLanguageData& data, std::string_view word)
{
    const auto table = static_cast<std::uint32_t>(kForeignLetters.back() - '0');
    if (!data.m_g2p_foreign_letters.IsForeignName(word))
        return std::string(word);
    return RespellName(word, [&](const std::string& letters) { return data.m_lexicon.Find(table, letters); });
}

}
