/*
 * Lays out a Morphology as the binary files of the analyser and tagger, one writer for each kind
 * of data, all adding to the same KoreanFiles. Where a dictionary of keys goes with a data file,
 * both come from one sorted list, so that the number of a key is also the number of its entry.
 * Variable data stands behind tables of fixed size that point into it by offset or by number.
 * Input that breaks a checked limit throws before any file is returned.
 */
#include "datakit/korean/morphology.h"

#include "datakit/korean/dictionary.h"
#include "korean/text/codes/hangul_codes.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace qlv::datakit {

namespace {

using namespace korean;

std::string Tg(const std::string& utf8) { return ks2tg(Ks(utf8)); }

void Check(bool isSound, const std::string& what)
{
    if (!isSound)
        throw std::invalid_argument(what);
}

void WriteMorphemes(const Morphology& morphology, KoreanFiles& files)
{
    // The keys and the offsets must both follow this order, since nothing in a record names its
    // key.
    const auto sorted = Sorted(morphology.morphemes, Tg);
    CByteWriter offsets, records;
    for (const auto& [key, morpheme] : sorted)
    {
        // Offsets count from the first record, not from the start of the file.
        offsets.U32(static_cast<std::uint32_t>(records.Size()));
        // Counts only the bytes for parts of speech and features. The probabilities behind them go
        // uncounted and reach up to the next offset.
        records.U8(static_cast<std::uint8_t>(std::popcount(morpheme->pos) + std::popcount(morpheme->features)));
        // Each round clears the lowest set bit, so a set of 0b1010 gives the bytes 1 and 3.
        // Features get 64 added to stay apart: their bit 0 gives 64.
        for (PosSet rest = morpheme->pos; rest; rest &= rest - 1)
            records.U8(static_cast<std::uint8_t>(std::countr_zero(rest)));
        for (Features rest = morpheme->features; rest; rest &= rest - 1)
            records.U8(static_cast<std::uint8_t>(64 + std::countr_zero(rest)));
        for (const auto& [tag, probability] : morpheme->probabilities)
        {
            // The tag is negated in a byte, so tag 5 is written as 251.
            records.U8(static_cast<std::uint8_t>(-tag));
            records.F64(probability);
        }
    }
    // One offset more than there are morphemes, so that the last record has an end too.
    offsets.U32(static_cast<std::uint32_t>(records.Size()));
    offsets.Append(records.Get());
    files["quib.FST"] = WriteKeys(sorted);
    files["quib.dat.new"] = offsets.Take();
}

void WriteConnections(const Morphology& morphology, KoreanFiles& files)
{
    CByteWriter table;
    for (int earlier = 0; earlier < tag::Count; ++earlier)
        for (int later = 0; later < tag::Count; ++later)
        {
            const auto found = morphology.connections.find({earlier, later});
            // The cell of a pair is earlier * tag::Count + later. A pair that isn't in the map
            // becomes Never.
            table.U8(found == morphology.connections.end() ? Morphology::Never : found->second);
        }
    files["Connect.idx"] = table.Take();
    WriteByteDictionary(morphology.connectionExceptions, "Connect", Tg, files);
}

void WritePreAnalyses(const Morphology& morphology, KoreanFiles& files)
{
    const auto sorted = Sorted(morphology.preAnalyses, Ks);
    CByteWriter entries, parts;
    std::size_t count = 0;
    for (const auto& [key, analysis] : sorted)
    {
        // The length of the key goes into one byte, and the number of the first part into two.
        Check(key.size() < 256 && count + analysis->parts.size() < 65536, "too many or too long ready analyses");
        entries.U8(analysis->isFree);
        entries.U8(static_cast<std::uint8_t>(key.size()));
        entries.U16(static_cast<std::uint16_t>(analysis->parts.size()));
        // Number of the first part among the parts of all analyses: after analyses with 2 and 3
        // parts the next one begins at 5.
        entries.U16(static_cast<std::uint16_t>(count));
        for (const Morphology::Part& part : analysis->parts)
        {
            std::string text = Ks(part.text);
            // At most 21 bytes, so that the padding to 22 leaves at least one 0 byte at the end.
            Check(text.size() < 22, "too long in a ready analysis: " + part.text);
            text.resize(22);
            parts.Text(text);
            parts.U8(part.nameCode);
            parts.U8(part.tag);
        }
        count += analysis->parts.size();
    }
    entries.Append(parts.Get());
    files["pre.FST"] = WriteKeys(sorted);
    files["pre.dat.new"] = entries.Take();
}

void WriteTagProbabilities(const Morphology& morphology, KoreanFiles& files)
{
    CByteWriter index, values;
    values.F64(0);  // number 0 stands for none
    std::uint16_t count = 1;
    // Gives the value the next free number, which is its place among the values.
    const auto add = [&](double value) {
        values.F64(value);
        return count++;
    };
    // Single tags must come before the pairs: their numbers have only one byte, while those of
    // pairs have 12 bits.
    for (int tag = 0; tag < tag::Count; ++tag)
    {
        const auto found = morphology.tags.find(tag);
        index.U8(static_cast<std::uint8_t>(found == morphology.tags.end() ? 0 : add(found->second)));
    }
    for (int earlier = 0; earlier < tag::Count; ++earlier)
        for (int later = 0; later < tag::Count; ++later)
        {
            // The low 12 bits are the number of a value, 0x1000 says that there is one between
            // eojeols, 0x2000 one inside. With both, the number is that of the first and the other
            // stands right behind it: values 5 and 6 give 0x3005. A lone inner value 7 gives
            // 0x2007.
            std::uint16_t entry = 0;
            const auto between = morphology.tagsBetween.find({earlier, later});
            const auto inside = morphology.tagsInside.find({earlier, later});
            if (between != morphology.tagsBetween.end())
                entry = static_cast<std::uint16_t>(0x1000 | add(between->second));
            if (inside != morphology.tagsInside.end())
            {
                // Must be added even when its number isn't written, as it is then found only by
                // standing behind the value between eojeols.
                const std::uint16_t at = add(inside->second);
                entry = static_cast<std::uint16_t>(0x2000 | (entry ? entry : at));
            }
            // The highest number given is count - 1, so 0xFFF still fits below the two flags.
            Check(count <= 0x1000, "too many pairs of tags");
            index.U16(entry);
        }
    index.U16(count);
    files["CnxtUniProb.idx"] = index.Take();
    files["CnxtUniProb.dat.new"] = values.Take();
}

void WritePostRules(const Morphology& morphology, KoreanFiles& files)
{
    std::string strings;
    // Appends the text with a 0 byte and returns where it begins. Equal texts are stored again
    // each time.
    const auto add = [&](const std::string& utf8) {
        const auto at = static_cast<std::uint32_t>(strings.size());
        strings += Ks(utf8) + '\0';
        return at;
    };
    // By group, then key. Rules of one key keep their order.
    std::vector<const Morphology::PostRule*> rules;
    for (const Morphology::PostRule& rule : morphology.postRules)
        rules.push_back(&rule);
    const auto keyOf = [](const Morphology::PostRule* rule) { return std::pair(rule->keyKind, Ks(rule->key)); };
    // Stable, because rules of one key have to keep the order in which they were given.
    std::stable_sort(rules.begin(), rules.end(), [&](const auto* a, const auto* b) { return keyOf(a) < keyOf(b); });
    Check(rules.size() < 32768, "too many rules behind the tagger");

    CByteWriter keys, records;
    std::uint32_t count = 0, ends[3] = {};
    for (std::size_t first = 0, last; first < rules.size(); first = last)
    {
        // Finds the run of rules with the same group and key. The file gets its first and last
        // number, both inclusive.
        last = first + 1;
        while (last < rules.size() && keyOf(rules[last]) == keyOf(rules[first]))
            ++last;
        keys.U32(add(rules[first]->key));
        keys.U16(static_cast<std::uint16_t>(first));
        keys.U16(static_cast<std::uint16_t>(last - 1));
        ++count;
        // Also sets the ends of the later groups, so that a group without keys ends where the one
        // before it does. Two keys in group 0, none in 1 and three in 2 give 2, 2, 5.
        for (int group = rules[first]->keyKind; group < 3; ++group)
            ends[group] = count;
    }
    for (const Morphology::PostRule* rule : rules)
    {
        records.U8(static_cast<std::uint8_t>(rule->kind));
        for (const Morphology::PostRule::Neighbour* neighbour : {&rule->previous, &rule->next})
        {
            records.U8(neighbour->isNot ? '!' : ' ');
            records.U8(static_cast<std::uint8_t>(neighbour->test));
            records.U8(static_cast<std::uint8_t>(neighbour->operand));
        }
        // Fills the bytes before the four offsets up to eight: one for the kind and three for each
        // neighbour come before it.
        records.U8(0);
        for (const std::string* text : {&rule->match, &rule->previous.text, &rule->next.text, &rule->replacement})
            records.U32(add(*text));
    }
    CByteWriter file;
    for (const std::uint32_t end : ends)
        file.U32(end);
    file.U32(count);
    file.Append(keys.Get());
    file.U32(static_cast<std::uint32_t>(rules.size()));
    file.Append(records.Get());
    file.U32(static_cast<std::uint32_t>(strings.size()));
    file.Text(strings);
    files["post.dat"] = file.Take();
}

}

KoreanFiles WriteMorphology(const Morphology& morphology)
{
    KoreanFiles files;
    WriteMorphemes(morphology, files);
    WriteConnections(morphology, files);
    WritePreAnalyses(morphology, files);
    WriteByteDictionary(morphology.names, "name", Ks, files);
    WriteTagProbabilities(morphology, files);
    WritePostRules(morphology, files);
    return files;
}

}
