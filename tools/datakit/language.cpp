#include "datakit/language.h"

#include "datakit/pair_code.h"
#include "frontend/records.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <cstring>
#include <stdexcept>
#include <tuple>

namespace qlv::datakit {

namespace {

using Compare = int (*)(const char*, const char*);

Compare CompareBy(bool caseSensitive) { return caseSensitive ? std::strcmp : STRICMP; }

// For fields of 16 bits.
std::uint16_t Fit(std::size_t value, const char* what)
{
    if (value > 0xFFFF)
        throw std::length_error(std::string("there are too many ") + what);
    return static_cast<std::uint16_t>(value);
}

void AppendPhonemes(CByteWriter& out, std::span<const std::uint16_t> phonemes)
{
    for (const std::uint16_t phoneme : phonemes)
        out.U16(phoneme);
    out.U16(0);
}

void SortWords(std::vector<Pronunciation>& words, bool caseSensitive)
{
    std::ranges::stable_sort(words, [&](const Pronunciation& a, const Pronunciation& b) {
        return CompareBy(caseSensitive)(a.word.c_str(), b.word.c_str()) < 0;
    });
}

}

namespace {

// Copies a tree without repeating a branch.
class CBranchMerger
{
public:
    CBranchMerger(std::vector<TreeNode>& from, std::vector<TreeNode>& to) : m_from(from), m_to(to), m_places(from.size(), kNowhere) {}

    // Answers the new place of a node, which it takes with all below it.
    std::uint32_t Add(std::uint32_t node)
    {
        if (m_places[node] != kNowhere)
            return m_places[node];
        TreeNode& branch = m_from[node];
        for (TreeNode::Answer& answer : branch.answers)
            answer.node = Add(answer.node);
        const auto [known, isNew] = m_known.try_emplace(branch, Size32(m_to));
        if (isNew)
            m_to.push_back(std::move(branch));
        return m_places[node] = known->second;
    }

private:
    static constexpr std::uint32_t kNowhere = 0xFFFFFFFF;

    std::vector<TreeNode>& m_from;
    std::vector<TreeNode>& m_to;
    std::vector<std::uint32_t> m_places;
    std::map<TreeNode, std::uint32_t> m_known;
};

}

Bytes WriteLanguage(const Chunks& chunks)
{
    CByteWriter out;
    for (const auto& [tag, data] : chunks)
    {
        out.U32(tag);
        out.U32(Size32(data));
        out.Append(data);
    }
    out.U32(static_cast<std::uint32_t>(frontend::DataTag::End));
    return out.Take();
}

Bytes WritePhonemes(const std::map<std::string, std::uint16_t>& ids)
{
    CByteWriter out, names;
    out.U16(Fit(ids.size(), "phonemes"));
    for (const auto& [name, id] : ids)
    {
        out.U16(Fit(ids.size() * 4 + names.Size(), "phonemes"));
        out.U16(id);
        names.TextZ(name);
    }
    out.Append(names.Get());
    return out.Take();
}

Bytes WriteLabels(const std::map<std::uint16_t, std::string>& names)
{
    CByteWriter out, texts;
    out.U16(Fit(names.size(), "labels"));
    for (const auto& [id, name] : names)
    {
        out.U16(id);
        out.U16(Fit(names.size() * 4 + texts.Size(), "labels"));
        texts.TextZ(name);
    }
    out.Append(texts.Get());
    return out.Take();
}

Bytes WritePoSTags(const std::map<std::uint8_t, std::string>& names)
{
    CByteWriter out, entries;
    out.U32(Size32(names));
    for (const auto& [pos, name] : names)
    {
        // Offsets point four bytes before the entry, to a field that nobody reads.
        out.U32(static_cast<std::uint32_t>(names.size() * 4 + entries.Size()));
        entries.U8(pos);
        entries.TextZ(name);
    }
    out.Append(entries.Get());
    return out.Take();
}

Bytes WritePoSLexicon(const std::map<std::string, std::uint8_t>& words, std::uint8_t others, bool caseSensitive)
{
    std::vector<std::pair<std::string, std::uint8_t>> sorted(words.begin(), words.end());
    std::ranges::sort(sorted, [&](const auto& a, const auto& b) { return CompareBy(caseSensitive)(a.first.c_str(), b.first.c_str()) < 0; });

    CByteWriter out, entries;
    out.U32(Size32(sorted));
    out.U8(others);
    out.U8(caseSensitive);
    out.U16(0);
    for (const auto& [word, pos] : sorted)
    {
        out.U32(static_cast<std::uint32_t>(sorted.size() * 4 + entries.Size()));
        entries.U8(pos);
        entries.TextZ(word);
    }
    out.Append(entries.Get());
    return out.Take();
}

Bytes WriteG2PLexicon(std::vector<Pronunciation> words, bool caseSensitive)
{
    SortWords(words, caseSensitive);
    constexpr std::size_t kEntry = 12;
    CByteWriter out, phonemes, texts;
    std::map<std::vector<std::uint16_t>, std::uint32_t> places;  // words that sound the same share their phonemes
    for (const Pronunciation& word : words)
        if (places.try_emplace(word.phonemes, static_cast<std::uint32_t>(words.size() * kEntry + phonemes.Size())).second)
            AppendPhonemes(phonemes, word.phonemes);

    out.U32(Size32(words));
    out.U32(caseSensitive);
    for (const Pronunciation& word : words)
    {
        out.U32(static_cast<std::uint32_t>(words.size() * kEntry + phonemes.Size() + texts.Size()));
        out.U32(places.at(word.phonemes));
        out.U32(word.pos);
        texts.TextZ(word.word);
    }
    out.Append(phonemes.Get());
    out.Append(texts.Get());
    return out.Take();
}

Bytes PackG2PLexicon(std::vector<Pronunciation> words, bool caseSensitive)
{
    using frontend::CPackedLexicon;
    constexpr std::size_t kGroup = 16, kMostShared = CPackedLexicon::kHasPos - 1;

    SortWords(words, caseSensitive);
    struct Entry { bool begins_group; std::size_t shared; };
    std::vector<Entry> entries;
    std::vector<std::vector<std::uint16_t>> rests, phonemes;
    std::string_view before;
    std::size_t size = 0;
    for (const Pronunciation& word : words)
    {
        // Words of one spelling stay together.
        const bool beginsGroup = entries.empty() || (size >= kGroup && CompareBy(caseSensitive)(before.data(), word.word.c_str()) != 0);
        if (beginsGroup)
        {
            before = {};
            size = 0;
        }
        const auto shared = static_cast<std::size_t>(std::ranges::mismatch(before.substr(0, kMostShared), word.word).in1 - before.begin());
        entries.push_back({beginsGroup, shared});
        std::vector<std::uint16_t>& rest = rests.emplace_back();
        if (!beginsGroup)
            for (const char letter : std::string_view(word.word).substr(shared))
                rest.push_back(static_cast<std::uint8_t>(letter));
        phonemes.push_back(word.phonemes);
        before = word.word;
        ++size;
    }
    const PairCodes restCodes = EncodePairs(rests), phonemeCodes = EncodePairs(phonemes);

    CByteWriter groups;
    std::vector<std::size_t> begins;
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        if (entries[i].begins_group)
            begins.push_back(groups.Size());
        const bool hasPos = words[i].pos != frontend::kAnyPartOfSpeech;
        groups.U8(static_cast<std::uint8_t>(entries[i].shared | (hasPos ? CPackedLexicon::kHasPos : 0)));
        if (hasPos)
            groups.U8(words[i].pos);
        if (entries[i].begins_group)
            groups.TextZ(words[i].word);
        else
            groups.Text(restCodes.rows[i]);
        groups.Text(phonemeCodes.rows[i]);
    }

    CByteWriter out;
    out.U32(Size32(begins));
    out.U32(CPackedLexicon::kFlag | CPackedLexicon::kHasBits | std::uint32_t{caseSensitive});
    std::vector<std::uint8_t> bits(CPackedLexicon::SizeOfBits(words.size()));
    for (const Pronunciation& word : words)
        CPackedLexicon::AllBitsOf(util::HashInAnyCase(word.word), bits.size(), [&](std::size_t bit) {
            bits[bit / 8] |= static_cast<std::uint8_t>(1 << bit % 8);
            return true;
        });
    out.U32(Size32(bits));
    for (const std::uint8_t byte : bits)
        out.U8(byte);
    out.Append(restCodes.table);
    out.Append(phonemeCodes.table);
    const std::size_t first = out.Size() + begins.size() * 4;
    for (const std::size_t begin : begins)
        out.U32(static_cast<std::uint32_t>(first + begin));
    out.Append(groups.Get());
    return out.Take();
}

Bytes WriteG2PReadings(const std::map<std::string, std::vector<std::uint16_t>>& characters)
{
    constexpr std::size_t kEntry = 8;
    CByteWriter out, keys, phonemes;
    for (const auto& [character, reading] : characters)
        keys.TextZ(character);
    out.U32(Size32(characters));
    std::size_t key = characters.size() * kEntry;
    for (const auto& [character, reading] : characters)
    {
        out.U32(static_cast<std::uint32_t>(characters.size() * kEntry + keys.Size() + phonemes.Size()));
        out.U16(Fit(key, "letters"));
        out.U16(0);
        key += character.size() + 1;
        AppendPhonemes(phonemes, reading);
    }
    out.Append(keys.Get());
    out.Append(phonemes.Get());
    return out.Take();
}

Bytes WriteTree(std::span<const std::uint32_t> types, std::vector<TreeNode> branches, std::uint32_t root)
{
    constexpr std::uint32_t kNone = 0xFFFFFFFF;  // a leaf has no question, a default answer no key
    std::vector<TreeNode> nodes;
    root = CBranchMerger(branches, nodes).Add(root);

    CByteWriter nodeTable, answerTable, rangeTable, pool;
    std::uint32_t answers = 0, ranges = 0;
    std::map<std::string, std::uint32_t> places;  // texts and leaves, each with a 0 byte
    const auto placeOf = [&](const std::string& text) {
        const auto [place, isNew] = places.try_emplace(text, static_cast<std::uint32_t>(pool.Size()));
        if (isNew)
            pool.TextZ(text);
        return place->second;
    };

    for (TreeNode& node : nodes)
    {
        if (node.answers.empty())
        {
            nodeTable.U32(kNone);
            nodeTable.U32(placeOf(node.leaf));
            nodeTable.U32(Size32(node.leaf));
            continue;
        }
        nodeTable.U32(node.feature);
        nodeTable.U32(answers);
        nodeTable.U32(Size32(node.answers));
        answers += Size32(node.answers);

        // In the order of std::variant the default comes first, as it must.
        std::ranges::stable_sort(node.answers, [isSigned = types[node.feature] == 3](const TreeNode::Answer& a, const TreeNode::Answer& b) {
            const auto* x = std::get_if<std::uint32_t>(&a.key);
            const auto* y = std::get_if<std::uint32_t>(&b.key);
            return isSigned && x && y ? static_cast<std::int32_t>(*x) < static_cast<std::int32_t>(*y) : a.key < b.key;
        });
        for (const auto& [key, child] : node.answers)
        {
            if (const auto* number = std::get_if<std::uint32_t>(&key))
                answerTable.U32(*number);
            else if (const auto* text = std::get_if<std::string>(&key))
                answerTable.U32(placeOf(*text));
            else if (const auto* range = std::get_if<std::pair<std::int32_t, std::int32_t>>(&key))
            {
                answerTable.U32(ranges++);
                rangeTable.U32(static_cast<std::uint32_t>(range->first));
                rangeTable.U32(static_cast<std::uint32_t>(range->second));
            }
            else
                answerTable.U32(kNone);
            answerTable.U32(child);
        }
    }

    CByteWriter out;
    for (const std::uint32_t word : {0u, 0u, root, Size32(types), 0u, Size32(nodes), 0u, answers, 0u, ranges, 0u, 0u, 0u})
        out.U32(word);
    for (const std::uint32_t type : types)
        out.U32(type);
    for (const CByteWriter* part : {&nodeTable, &answerTable, &rangeTable, &pool})
        out.Append(part->Get());
    return out.Take();
}

}
