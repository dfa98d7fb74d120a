#include "datakit/lexicon.h"

#include "util/unicode.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace qlv::datakit {

Bytes WriteLexicon(std::span<const LexiconTable> tables)
{
    constexpr std::uint32_t kRecord = 12;
    auto records = static_cast<std::uint32_t>(tables.size());
    CByteWriter heads;
    heads.U32(records);
    for (const LexiconTable& table : tables)
    {
        heads.U32(records);
        heads.U32(static_cast<std::uint32_t>(table.words.size()));
        heads.U32(table.case_sensitive);
        records += static_cast<std::uint32_t>(table.words.size());
    }

    CByteWriter texts;
    std::map<std::string, std::uint32_t> written;  // where each value stands: many are alike
    for (const LexiconTable& table : tables)
    {
        std::vector<std::pair<std::string, std::string>> words(table.words.begin(), table.words.end());
        if (!table.case_sensitive)
            std::ranges::sort(words, [](const auto& a, const auto& b) { return STRICMP(a.first.c_str(), b.first.c_str()) < 0; });
        for (const auto& [word, value] : words)
        {
            heads.U32(static_cast<std::uint32_t>(records * kRecord + texts.Size()));
            texts.TextZ(word);
            const auto [place, isNew] = written.try_emplace(value, static_cast<std::uint32_t>(records * kRecord + texts.Size()));
            heads.U32(place->second);
            if (isNew)
                texts.Text(value);
            heads.U32(static_cast<std::uint32_t>(value.size()));
        }
    }
    heads.Append(texts.Get());
    return heads.Take();
}

}
