/*
 * Writes pause rules as three tables: the rules, the words with the range of rules that belongs to
 * each, and the texts that both point into by offset. All are filled in one pass over the sorted
 * words, so the rules of a word stand together.
 */
#include "datakit/korean/pause_rules.h"

#include "korean/text/codes/hangul_codes.h"

namespace qlv::datakit {

Bytes WritePauseRules(const std::map<std::string, std::vector<PauseRule>>& rules)
{
    using korean::Ks;
    CByteWriter records, entries, texts;
    std::uint16_t count = 0;
    for (const auto& [word, all] : Sorted<std::vector<PauseRule>>(rules, Ks))
    {
        entries.U32(static_cast<std::uint32_t>(texts.Size()));
        // First and last rule of the word, both inclusive: words with 2 and 3 rules get 0 to 1 and
        // 2 to 4.
        entries.U16(count);
        count = static_cast<std::uint16_t>(count + all->size());
        entries.U16(static_cast<std::uint16_t>(count - 1));
        texts.TextZ(word);
        for (const PauseRule& rule : *all)
        {
            const std::string pattern = Ks(rule.pattern);
            records.U32(static_cast<std::uint32_t>(texts.Size()));
            for (const char byte : {rule.level, static_cast<char>(pattern.size()), rule.kind, rule.excluded})
                records.U8(static_cast<std::uint8_t>(byte));
            texts.TextZ(pattern);
        }
    }
    CByteWriter file;
    file.U32(count);
    file.Append(records.Get());
    file.U32(static_cast<std::uint32_t>(rules.size()));
    file.Append(entries.Get());
    file.U32(static_cast<std::uint32_t>(texts.Size()));
    file.Append(texts.Get());
    return file.Take();
}

}
