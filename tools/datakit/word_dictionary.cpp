/*
 * Builds a trie of the given words and hands it to WriteTree as a decision tree. Each word walks
 * down from the root, adds nodes where its units are new, and ends in a leaf that holds the text
 * EntryOf makes of it.
 */
#include "datakit/word_dictionary.h"

#include "datakit/language.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <map>

namespace qlv::datakit {

namespace {

std::string EntryOf(const DictionaryWord& word)
{
    // Each count is a single character: 2 units and 1 part begin "2 1 ", while 10 units give ':',
    // the character after '9'.
    std::string entry = {static_cast<char>('0' + word.units.size()), ' ', static_cast<char>('0' + word.parts.size()), ' '};
    for (const DictionaryWord::Part& part : word.parts)
    {
        char text[16];
        // The score goes out as the bits of its float, so nothing is rounded: 1.0 becomes
        // 3F800000.
        std::snprintf(text, sizeof text, "%02X %08X ", part.pos, std::bit_cast<std::uint32_t>(part.score));
        entry += text;
    }
    return entry + (word.parts.empty() ? "  " : " ") + word.pronunciation;
}

}

Bytes WriteWordDictionary(std::span<const DictionaryWord> words)
{
    constexpr std::uint32_t kText = 4;

    // A node asks for the unit at its depth. Where a word ends, anything else may follow.
    std::vector<TreeNode> nodes(1);
    std::vector<std::map<std::string, std::uint32_t>> children(1);
    std::size_t longest = 1;
    const auto addNode = [&](std::size_t depth) {
        nodes.push_back({.feature = static_cast<std::uint32_t>(depth)});
        children.emplace_back();
        return static_cast<std::uint32_t>(nodes.size() - 1);
    };
    for (const DictionaryWord& word : words)
    {
        std::uint32_t at = 0;
        for (std::size_t i = 0; i < word.units.size(); ++i)
        {
            // The 0 only holds the place. addNode may move the maps, so the new number is stored
            // through a fresh lookup.
            const auto [child, isNew] = children[at].try_emplace(word.units[i], 0);
            if (isNew)
            {
                const std::uint32_t added = addNode(i + 1);
                children[at][word.units[i]] = added;
                nodes[at].answers.push_back({word.units[i], added});
                at = added;
            }
            else
                at = child->second;
        }
        const std::uint32_t leaf = addNode(0);
        nodes[leaf].leaf = EntryOf(word);
        nodes[at].answers.push_back({{}, leaf});
        // One more than the units, as the node behind the last unit asks too.
        longest = std::max(longest, word.units.size() + 1);
    }
    return WriteTree(std::vector<std::uint32_t>(longest, kText), std::move(nodes));
}

}
