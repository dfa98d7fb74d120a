/*
 * Compiles a section of rules into a decision tree that asks one feature after another.
 * ReadFeatures declares the features, ReadRule turns each line into lists of accepted keys and the
 * bytes of a leaf, and "given" lines add conditions to the rules behind them. Compile then lets
 * AddNode divide the rules by their keys, feature by feature in the order of declaration, and
 * writes the nodes with the type of each slot. Errors in the source are thrown as SourceError with
 * the number of the line.
 */
#include "langkit/trees.h"

#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <bit>
#include <optional>

namespace qlv::langkit {

using namespace datakit;

namespace {

using Key = TreeNode::Key;

// One input that the tree can ask for: `slot` is its place in the input, and `type` is the number
// that WriteTree gets for that place. Text and word share a type, as do number and tag, so the
// last two members only change how keys are read.
struct Feature
{
    std::string name;
    std::uint32_t slot = 0;
    std::uint32_t type = 0;
    bool is_word = false;         // a text that may begin a sentence
    std::optional<int> first_tag = {};  // a part of speech, counted from here
};

// The word as it begins a sentence. Empty if its first letter has no capital.
std::string WithCapital(const std::string& word)
{
    const util::Character small = util::FirstCharacter(word);
    // The way back to lower case confirms the guess: for a (0x61), 0x41 is A and its small letter
    // is a again. For ā (0x101) the distance 1 finds Ā (0x100). A digit finds nothing.
    for (const std::uint32_t distance : {0x20u, 0x50u, 1u})  // alphabets have their capitals so far before
        if (small.m_code > distance && UNICODE_GetLowerCase(small.m_code - distance) == small.m_code)
        {
            std::string capital;
            util::AppendCharacter(capital, small.m_code - distance);
            return capital + word.substr(small.m_text.size());
        }
    return {};
}

// The keys that each feature may have; none: any.
struct TreeRule
{
    // One list for each feature, in the order of m_features.
    std::vector<std::vector<Key>> keys;
    std::string leaf;
};

// Parts are trimmed. Empty text gives no parts and a separator at the end adds none, but "a,,b"
// has an empty part in the middle.
std::vector<std::string> SplitList(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    while (!text.empty())
    {
        const std::size_t end = std::min(text.find(separator), text.size());
        parts.emplace_back(Trim(text.substr(0, end)));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return parts;
}

// Reads its section in the constructor and is compiled once, as Compile moves the nodes out. Nodes
// are looked up by pointers to rules, so m_rules must not change once Compile has begun. The map
// of tags is only referred to and must outlive the compiler.
class CTreeCompiler
{
public:
    CTreeCompiler(const SourceSection& section, const std::map<std::string, std::uint8_t>& tags) : m_tags(tags)
    {
        std::string given;  // conditions of all lines that follow
        for (const SourceLine& line : section.lines)
        {
            // Features have to be declared before the first rule: a rule gets as many key lists as
            // there are features at that moment, and AddNode reads one for each feature.
            if (line.left == "features" && line.has_right)
                ReadFeatures(line);
            else if (!line.has_right && line.left.starts_with("given"))
                given = Trim(std::string_view(line.left).substr(5));
            else if (line.has_right)
                ReadRule(line, given);
            else
                throw SourceError(line.number, "expected conditions, \"=\" and what they decide");
        }
        // AddNode takes the leaf of the first rule it is left with, so there must be one.
        if (m_rules.empty())
            throw SourceError(section.number, "a tree needs a rule");
    }

    Bytes Compile()
    {
        std::vector<const TreeRule*> rules;
        for (const TreeRule& rule : m_rules)
            rules.push_back(&rule);
        const std::uint32_t root = AddNode(0, rules);
        std::vector<std::uint32_t> types;
        for (const Feature& feature : m_features)
        {
            // Places without a feature get type 1. Features at 0 and 3 give four types, with 1 at
            // places 1 and 2.
            types.resize(std::max<std::size_t>(types.size(), feature.slot + 1), 1);
            types[feature.slot] = feature.type;
        }
        return WriteTree(types, std::move(m_nodes), root);
    }

private:
    void ReadFeatures(const SourceLine& line)
    {
        const std::map<std::string, std::uint32_t> types = {{"number", 1}, {"tag", 1}, {"signed", 3}, {"text", 4}, {"word", 4}, {"range", 6}};
        for (const std::string& part : SplitList(line.right, ','))
        {
            const std::vector<std::string> words = SplitWords(part);
            // The type ends at a hyphen, so "tag-5" is a tag whose numbers count from 5. The check
            // below refuses such an ending for other types.
            const std::string type = words.size() == 3 ? words[2].substr(0, words[2].find('-')) : "";
            if (!types.contains(type) || (type != "tag" && type != words[2]))
                throw SourceError(line.number, "expected a name, its place and number, signed, text, word, tag or range");
            const auto slot = ToNumber<std::uint32_t>(words[1], line.number);
            // The list of types is as long as the highest place, so this bounds its size.
            if (slot > 1000)
                throw SourceError(line.number, "places end at 1000");
            m_features.push_back({.name = words[0], .slot = slot, .type = types.at(type), .is_word = type == "word"});
            if (type == "tag")
                m_features.back().first_tag = words[2] == type ? 0 : ToNumber<int>(std::string_view(words[2]).substr(type.size() + 1), line.number);
        }
    }

    Key ReadKey(const Feature& feature, const std::string& text, int line) const
    {
        // With first_tag 5, a tag numbered 12 becomes the key 7. Names that m_tags lacks are read
        // as numbers below.
        if (const auto tag = m_tags.find(text); feature.first_tag && tag != m_tags.end())
            return static_cast<std::uint32_t>(tag->second - *feature.first_tag);
        switch (feature.type)
        {
        case 4: return text == "\"\"" ? std::string() : text;
        // Negative numbers keep their bits in an unsigned key: -1 becomes 0xFFFFFFFF.
        case 3: return static_cast<std::uint32_t>(ToNumber<std::int32_t>(text, line));
        case 6:
        {
            // The search starts at 1 so that a leading minus stays with the first number: "-3-5"
            // is from -3 to 5. A single "4" is the range from 4 to 4.
            const std::size_t middle = text.find('-', 1);
            const auto low = ToNumber<std::int32_t>(text.substr(0, middle), line);
            return std::pair(low, middle == std::string::npos ? low : ToNumber<std::int32_t>(text.substr(middle + 1), line));
        }
        default: return ToNumber<std::uint32_t>(text, line);
        }
    }

    void ReadRule(const SourceLine& line, const std::string& given)
    {
        TreeRule rule;
        rule.keys.resize(m_features.size());
        for (const std::string& conditions : {given, line.left})
            for (const std::string& condition : SplitList(conditions, ','))
            {
                // "else" adds no condition of its own, but those from "given" still hold.
                if (condition.empty() || condition == "else")
                    continue;
                const std::size_t blank = std::min(condition.find(' '), condition.size());
                const auto feature = std::ranges::find(m_features, condition.substr(0, blank), &Feature::name);
                if (feature == m_features.end())
                    throw SourceError(line.number, "there is no feature \"" + condition.substr(0, blank) + "\"");
                std::vector<Key>& keys = rule.keys[static_cast<std::size_t>(feature - m_features.begin())];
                // The line's own conditions are read after the given ones, so they replace the
                // keys of the same feature. A feature named without keys accepts anything again.
                keys.clear();
                for (const std::string& key : SplitList(Trim(std::string_view(condition).substr(blank)), '|'))
                {
                    keys.push_back(ReadKey(*feature, key, line.number));
                    if (std::string capital = feature->is_word ? WithCapital(key) : std::string(); !capital.empty())
                        keys.emplace_back(std::move(capital));
                }
            }

        // "text" stands for itself, a part of speech for its number, numbers for floats.
        // Korean trees tell where a morpheme ends, too.
        constexpr std::string_view kEnds = "ends ";
        constexpr char kEndsMorpheme = '\x80';
        // The order decides here: quotes come first, so a text that looks like a tag or number
        // stays a text. The size check keeps a single quote from counting as both ends.
        if (line.right.size() > 1 && line.right.front() == '"' && line.right.back() == '"')
            rule.leaf = Unquote(line.right);
        else if (const auto tag = m_tags.find(line.right); tag != m_tags.end())
            rule.leaf = static_cast<char>(tag->second);
        else if (const auto ended = line.right.starts_with(kEnds) ? m_tags.find(line.right.substr(kEnds.size())) : m_tags.end(); ended != m_tags.end())
            rule.leaf = static_cast<char>(ended->second | kEndsMorpheme);
        else
            for (const std::string& number : SplitWords(line.right))
            {
                const auto bits = std::bit_cast<std::uint32_t>(ToNumber<float>(number, line.number));
                // The highest byte goes first: 1.0 is 0x3F800000 and gives 3F 80 00 00. Several
                // numbers stand one behind the other, four bytes each.
                for (const int shift : {24, 16, 8, 0})
                    rule.leaf += static_cast<char>(bits >> shift);
            }
        if (rule.leaf.empty())
            throw SourceError(line.number, "expected what the line decides");
        m_rules.push_back(std::move(rule));
    }

    // A node for the rules that still fit when the features before `feature` are known.
    // Rules that don't ask for it stand behind the default answer; the walk comes back
    // there when none of the others fits in the end.
    std::uint32_t AddNode(std::size_t feature, const std::vector<const TreeRule*>& rules)
    {
        // Features that none of these rules asks for get no node. Skipping them before the lookup
        // also lets more calls find the same node.
        while (feature < m_features.size() && std::ranges::all_of(rules, [&](const TreeRule* rule) { return rule->keys[feature].empty(); }))
            ++feature;
        const auto [known, isNew] = m_nodeOf.try_emplace({feature, rules}, static_cast<std::uint32_t>(m_nodes.size()));
        if (!isNew)
            return known->second;
        const std::uint32_t index = known->second;
        // The place is taken before the children are added, and is used by index from here on, as
        // m_nodes may move when it grows.
        m_nodes.emplace_back();
        if (feature == m_features.size())
        {
            // Several rules may still fit when no features are left. They keep the order of the
            // source, so the earliest line wins.
            m_nodes[index].leaf = rules.front()->leaf;
            return index;
        }

        // A rule stands under each of its keys. If the first asks for a or b, the second for b and
        // the third for nothing, a leads to the first, b to the first and second, and the default
        // to the third. A rule that asks thus comes before one that doesn't, even if it stands
        // later in the source.
        std::map<Key, std::vector<const TreeRule*>> answers;
        for (const TreeRule* rule : rules)
        {
            if (rule->keys[feature].empty())
                answers[{}].push_back(rule);
            for (const Key& key : rule->keys[feature])
                answers[key].push_back(rule);
        }
        m_nodes[index].feature = m_features[feature].slot;
        for (const auto& [key, fitting] : answers)
        {
            // The child comes first and m_nodes is indexed anew afterwards, because a reference
            // taken before the call could dangle.
            const std::uint32_t child = AddNode(feature + 1, fitting);
            m_nodes[index].answers.push_back({key, child});
        }
        return index;
    }

    const std::map<std::string, std::uint8_t>& m_tags;
    std::vector<Feature> m_features;
    std::vector<TreeRule> m_rules;
    std::vector<TreeNode> m_nodes;
    std::map<std::pair<std::size_t, std::vector<const TreeRule*>>, std::uint32_t> m_nodeOf;  // words of one rule share theirs
};

}

Bytes CompileTree(const SourceSection& section, const std::map<std::string, std::uint8_t>& tags)
{
    // The compiler lives just for this call, so its reference to `tags` and its pointers to rules
    // end with it.
    return CTreeCompiler(section, tags).Compile();
}

}
