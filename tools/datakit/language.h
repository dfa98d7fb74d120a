// Writes the data file of a language and the tables in it: what frontend::CLanguageData
// loads. Automata, the lexicon and the patterns have files of their own here.
#pragma once

#include "datakit/byte_writer.h"
#include "frontend/language_data.h"

#include <compare>
#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <variant>
#include <vector>

namespace qlv::datakit {

using Chunks = std::map<std::uint32_t, Bytes>;  // by frontend::DataTag

Bytes WriteLanguage(const Chunks& chunks);

Bytes WritePhonemes(const std::map<std::string, std::uint16_t>& ids);
Bytes WriteLabels(const std::map<std::uint16_t, std::string>& names);
Bytes WritePoSTags(const std::map<std::uint8_t, std::string>& names);
Bytes WritePoSLexicon(const std::map<std::string, std::uint8_t>& words, std::uint8_t others, bool caseSensitive = true);

struct Pronunciation
{
    std::string word;
    std::vector<std::uint16_t> phonemes = {};
    std::uint8_t pos = 1;  // 1: any
};

Bytes WriteG2PLexicon(std::vector<Pronunciation> words, bool caseSensitive = true);
Bytes PackG2PLexicon(std::vector<Pronunciation> words, bool caseSensitive = true);  // smaller, with up to 254 different phonemes
Bytes WriteG2PReadings(const std::map<std::string, std::vector<std::uint16_t>>& characters);

// A node of a decision tree: a question with its answers, or a leaf.
struct TreeNode
{
    // A number, a text, a first and a last number, or nothing: whatever else it may be.
    using Key = std::variant<std::monostate, std::uint32_t, std::string, std::pair<std::int32_t, std::int32_t>>;
    struct Answer
    {
        Key key;
        std::uint32_t node = 0;

        auto operator<=>(const Answer&) const = default;
    };

    std::uint32_t feature = 0;
    std::vector<Answer> answers = {};
    std::string leaf = {};  // for a node without answers

    auto operator<=>(const TreeNode&) const = default;
};

// `types` has the question type of each feature, as frontend::CDecisionTree knows them. Branches that are
// the same are written once, and none that doesn't hang on the root.
Bytes WriteTree(std::span<const std::uint32_t> types, std::vector<TreeNode> nodes, std::uint32_t root = 0);

}
