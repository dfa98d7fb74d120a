/*
 * Writes the pronunciation files: phones by word, two dictionaries of small numbers, the contexts
 * of a dropped ㅎ, the pauses and the counts of English letter pairs. Phones are found by the
 * number of their key, so keys and offsets come from the same sorted list.
 */
#include "datakit/korean/pronunciations.h"

#include "korean/text/codes/hangul_codes.h"
#include "util/numbers.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace qlv::datakit {

KoreanFiles WritePronunciations(const Pronunciations& pronunciations)
{
    using korean::Ks;
    KoreanFiles files;
    const auto sorted = Sorted<std::string>(pronunciations.words, Ks);
    CByteWriter offsets, texts;
    for (const auto& [key, phones] : sorted)
    {
        offsets.U32(static_cast<std::uint32_t>(texts.Size()));
        texts.TextZ(*phones);
    }
    // Closes the last text, so that each one lies between two offsets.
    offsets.U32(static_cast<std::uint32_t>(texts.Size()));
    offsets.Append(texts.Get());
    files["pron_new.FST"] = WriteKeys(sorted);
    files["pron_new.dat.new"] = offsets.Take();
    WriteByteDictionary(pronunciations.counters, "pronsd0", Ks, files);
    WriteByteDictionary(pronunciations.insertedN, "pronsd1", Ks, files);

    constexpr std::size_t kFinals = 4;
    if (pronunciations.droppedH.size() > kFinals)
        throw std::invalid_argument("only four finals can have a dropped ㅎ behind them");
    CByteWriter contexts, groups;
    std::size_t count = 0;
    for (const Pronunciations::DroppedH& dropped : pronunciations.droppedH)
    {
        std::vector<std::string> all = dropped.contexts;
        std::sort(all.begin(), all.end());
        for (const std::string& context : all)
        {
            if (context.size() != 2)
                throw std::invalid_argument("no two phones: \"" + context + "\"");
            contexts.TextZ(context);
        }
        count += all.size();
        // The groups keep the first and last context in one byte each, both inclusive, so the
        // highest number is 255.
        if (all.empty() || count > 256)
            throw std::invalid_argument("a final needs phones around it, and all together have at most 256");
        groups.Text({&dropped.final, 1});
        groups.Text({&dropped.result, 1});
        groups.U8(static_cast<std::uint8_t>(count - all.size()));
        groups.U8(static_cast<std::uint8_t>(count - 1));
    }
    // Low byte first this is 0, 0, 1, 0: a range from 1 to 0, which is empty.
    for (std::size_t i = pronunciations.droppedH.size(); i < kFinals; ++i)
        groups.U32(1u << 16);  // no final, and none of the contexts
    CByteWriter dropped;
    dropped.U32(static_cast<std::uint32_t>(count));
    dropped.Append(contexts.Get());
    dropped.Append(groups.Get());
    files["0pronB.dat.new"] = dropped.Take();

    files["cdp.dat.new"] = WritePauseRules(pronunciations.pauses);

    CByteWriter pairs;
    for (const auto& [letters, number] : pronunciations.letterPairs)
    {
        // The other two bytes stay 0 but go through XOR_MASK as well. A key with fewer than two
        // bytes throws std::out_of_range.
        std::array<char, 4> pair{letters.at(0), letters.at(1)};
        XOR_MASK(pair.data(), pair.size());
        pairs.Text({pair.data(), pair.size()});
        // High byte first: 0x0102 becomes 0, 0, 1, 2.
        for (int bits = 24; bits >= 0; bits -= 8)
            pairs.U8(static_cast<std::uint8_t>(number >> bits));
    }
    files["english.bg"] = pairs.Take();
    return files;
}

}
