#include "lang/eastasian/chinese_tables.h"

#include "lang/eastasian/chinese_text.h"

#include <algorithm>
#include <cstddef>

namespace qlv::eastasian {

enum class Edge { Beginning, End };

static bool HasAt(Edge edge, const frontend::CLexicon& tables, ChineseTable table, std::string_view text, ChineseTable exceptions)
{
    constexpr std::size_t kLongest = 4 * kCharacter;
    if (const std::string_view letters = edge == Edge::End ? LastLetters(text) : FirstLetters(text); !letters.empty())
        return tables.Find(table, std::string(letters)).has_value();
    for (std::size_t size = std::min(text.size(), kLongest) / kCharacter * kCharacter; size > 0; size -= kCharacter)
    {
        const std::string word(edge == Edge::End ? text.substr(text.size() - size) : text.substr(0, size));
        if (tables.Find(table, word))
            return true;
        if (exceptions != kNoExceptions && tables.Find(exceptions, word))
            return false;
    }
    return false;
}

bool BeginsWithOneOf(const frontend::CLexicon& tables, ChineseTable table, std::string_view text, ChineseTable exceptions)
{
    return HasAt(Edge::Beginning, tables, table, text, exceptions);
}
bool EndsWithOneOf(const frontend::CLexicon& tables, ChineseTable table, std::string_view text, ChineseTable exceptions)
{
    return HasAt(Edge::End, tables, table, text, exceptions);
}

}
