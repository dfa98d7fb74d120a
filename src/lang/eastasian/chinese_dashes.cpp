#include "lang/eastasian/chinese_dashes.h"

#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"

#include <cstddef>

namespace qlv::eastasian {
namespace {

// Whether the text goes on with what it just said: "呢個-呢個係".
bool IsSaidAgain(std::string_view before, std::string_view after)
{
    for (std::size_t size = 2 * kCharacter; size <= before.size() && size <= after.size(); size += kCharacter)
        if (after.starts_with(before.substr(before.size() - size)))
            return true;
    return false;
}

bool PartsClauses(std::string_view before, std::string_view after, const frontend::CLexicon& tables)
{
    constexpr std::size_t kClause = 3, kLongClause = 6;  // characters

    const std::size_t soFar = CharactersAtEnd(before), left = CharactersAtBeginning(after);
    if (soFar > 0 && (after.starts_with("《") || after.starts_with("「") || after.starts_with("“")))
        return true;  // 故事片-《祝福》
    if (soFar == 0 || left == 0)
        return false;
    if (soFar == 1 && IsAmong(LastCharacter(before), "我你您他她佢"))
        return true;  // 我-刚才说了
    return (soFar >= kClause && BeginsWithOneOf(tables, kClauseBeginnings, after)) || IsSaidAgain(before, after) || (soFar > 1 && EndsWithOneOf(tables, kClauseEnds, before)) ||
           (soFar >= kLongClause && left >= kLongClause && !EndsWithOneOf(tables, kNameEnds, before));
}

}

std::string PauseAtDashes(std::string_view sentence, const frontend::CLexicon& tables)
{
    std::string result;
    for (std::size_t at = 0; at < sentence.size();)
    {
        const std::string_view character = util::FirstBytes(sentence.substr(at));
        const bool isDash = character == "-" || character == "–";
        const std::string_view before = sentence.substr(0, at);
        at += character.size();
        result += isDash && PartsClauses(before, sentence.substr(at), tables) ? "，" : character;
    }
    return result;
}

}
