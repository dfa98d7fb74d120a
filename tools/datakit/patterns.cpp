#include "datakit/patterns.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace qlv::datakit {

Bytes WritePatterns(const frontend::PatternTables& t)
{
    CByteWriter out;
    for (const std::size_t count : {t.token_entries.size(), t.word_entries.size(), t.patterns.size(), t.types.size(), t.conditions.size(),
                                    t.lengths.size(), t.texts.size(), t.texts_any_case.size(), t.decimals.size(), t.actions.size(), std::size_t{0}})
    {
        out.U32(static_cast<std::uint32_t>(count));
        out.U32(0);
    }
    const auto write = [&](const auto&... records) { (out.Append(std::as_bytes(std::span(records))), ...); };
    write(t.token_entries, t.word_entries, t.patterns, t.actions, t.conditions, t.decimals, t.texts_any_case, t.texts, t.lengths, t.types, t.pool);
    return out.Take();
}

}
