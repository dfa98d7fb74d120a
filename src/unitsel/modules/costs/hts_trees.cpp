/*
 * Finds the numbers that decision trees give for a label. Load reads questions and trees from
 * text, then the leaves from binary data, and keeps the trees only if both fit together. Find
 * picks the tree for a state and a label and walks from its root, at each node matching the label
 * against the patterns of a question, until it reaches a leaf. ReadLeaves checks all child indices
 * beforehand, so that Find can use them unchecked.
 */
#include "unitsel/modules/costs/hts_trees.h"

#include "unitsel/modules/inventory/text_table.h"
#include "util/ascii.h"
#include "util/byte_reader.h"
#include "util/wildcards.h"

#include <algorithm>
#include <array>
#include <bitset>
#include <charconv>
#include <optional>
#include <unordered_map>
#include <utility>

namespace qlv::unitsel {
namespace {

constexpr auto kIsAround = [] {  // a pattern in a list
    std::array<bool, 256> around{};
    // '\r' is among them, so that lines ending in CR LF don't leave it on their last pattern.
    for (const char c : std::string_view("{}()\", \t\r"))
        around[static_cast<unsigned char>(c)] = true;
    return around;
}();

class CLabel
{
public:
    explicit CLabel(std::string_view text) : m_text(text)
    {
        // Made once per label, as one search tests the same label against many patterns.
        for (std::size_t i = 1; i < text.size(); ++i)
            m_pairs.set(PairOf(&text[i - 1]));
    }

    // Whether it is like one of a list.
    bool FitsAny(std::string_view patterns) const
    {
        const auto isAround = [](char c) { return kIsAround[static_cast<unsigned char>(c)]; };
        for (auto end = patterns.begin();;)
        {
            const auto begin = std::find_if_not(end, patterns.end(), isAround);
            end = std::find_if(begin, patterns.end(), isAround);
            // The list is used up; an empty one fits nothing.
            if (begin == end)
                return false;
            if (const std::string_view pattern(begin, end); MayFit(pattern) && util::HTS_pattern_match(m_text, pattern))
                return true;
        }
    }

private:
    // Most patterns are like "*-a+*": the two characters behind the star tell soon that the label has no such place.
    bool MayFit(std::string_view pattern) const
    {
        // A wildcard in either place, or a pattern of another form, can't be judged here and goes
        // on to the full match.
        const auto isPlain = [](char c) { return c != '*' && c != '?'; };
        return pattern.size() < 3 || pattern[0] != '*' || !isPlain(pattern[1]) || !isPlain(pattern[2]) || m_pairs[PairOf(&pattern[1])];
    }
    // Only the low six bits count, so 'a' and '!' look the same. That can let a pattern through in
    // vain, but never rejects one that fits.
    static std::size_t PairOf(const char* characters) { return (characters[0] & 63u) << 6 | (characters[1] & 63u); }

    std::string_view m_text;
    std::bitset<64 * 64> m_pairs;  // of characters that stand beside each other
};

// The number at the end of "dur_s2_17", or the whole of "-3".
std::optional<std::uint32_t> NumberOf(std::string_view name)
{
    // A quoted name ends in a quote, which would hide the digits.
    while (name.ends_with('"'))
        name.remove_suffix(1);
    const auto digits = std::find_if_not(name.rbegin(), name.rend(), util::IsAsciiDigit).base();
    name.remove_prefix(static_cast<std::size_t>(digits - name.begin()));
    std::uint32_t number = 0;
    // A name without digits at its end, or with a number too large for 32 bits, gives nothing.
    return std::from_chars(name.data(), name.data() + name.size(), number).ec == std::errc() ? std::optional(number) : std::nullopt;
}

// The questions of a file, by their names.
class CQuestionNames
{
public:
    void Add(std::string_view name) { m_names.push_back(name); }

    std::optional<std::uint32_t> Find(std::string_view name)
    {
        // Most trees ask in the order of the file.
        if (m_next < m_names.size() && m_names[m_next] == name)
            return m_next++;
        // The map is filled only when the guess above fails, and only with names added since the
        // last time. Of two questions with the same name, it keeps the first.
        for (; m_indexed < m_names.size(); ++m_indexed)
            m_places.emplace(m_names[m_indexed], m_indexed);
        const auto found = m_places.find(name);
        if (found == m_places.end())
            return std::nullopt;
        // The guess goes on from here, so one jump in the order costs just one lookup.
        m_next = found->second + 1;
        return found->second;
    }

private:
    std::vector<std::string_view> m_names;
    std::unordered_map<std::string_view, std::uint32_t> m_places;  // of the first so many
    std::uint32_t m_indexed = 0, m_next = 0;
};

}

void CHtsTrees::Load(std::span<const std::byte> leaves, std::string_view text, std::size_t means, bool hasWeight)
{
    // 3 means with a weight make 7 numbers per leaf. This must be set before ReadLeaves, which
    // measures the data by it.
    m_leafSize = 2 * means + hasWeight;
    m_questions.clear();
    m_trees.clear();
    // The trees come first, because the leaves are counted per tree. Trees read before a failure
    // are dropped.
    if (!ReadTrees(text) || !ReadLeaves(leaves))
        m_trees.clear();
}

bool CHtsTrees::ReadTrees(std::string_view text)
{
    CQuestionNames questions;
    const auto child = [](std::string_view name) -> std::optional<Child> {
        const auto number = NumberOf(name);
        const bool isLeaf = name.starts_with('"');
        // Leaves count from 1 in the text and from 0 here: "dur_s2_17" in quotes is leaf 16. A 0
        // would wrap around, so it is refused.
        if (!number || (isLeaf && *number == 0))
            return std::nullopt;
        return Child{isLeaf, isLeaf ? *number - 1 : *number};
    };
    while (!text.empty())
    {
        std::string_view line = text.substr(0, text.find('\n'));
        // The last line may lack its line break; the minimum then keeps the cut within the text.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::string_view whole = line, first = ReadWord(line);
        if (first == "QS")
        {
            questions.Add(ReadWord(line));
            m_questions.push_back(line);
        }
        else if (const std::size_t state = whole.find('[', whole.find('}')); first.starts_with('{') && state != whole.npos)
        {
            // For "{*}[2]" the labels are "{*}" and the state is 2. The bracket is sought behind
            // the closing brace, so one within the patterns doesn't count.
            Tree tree = {.labels = whole.substr(0, state), .state = 0, .nodes = {}, .root = {}, .leaves = {}};
            std::string_view number = whole.substr(state + 1);
            if (!ReadNumber(number, tree.state))
                return false;
            m_trees.push_back(std::move(tree));
        }
        else if (first.starts_with('"') && !m_trees.empty())
        {
            // A line that starts with a leaf is a whole tree without questions.
            const auto leaf = child(first);
            if (!leaf)
                return false;
            m_trees.back().root = *leaf;
        }
        else if (const std::string_view question = ReadWord(line); !question.empty())
        {
            const auto id = NumberOf(first);
            const auto asked = questions.Find(question);
            // The order matters: each call takes a word off the line, and the child for "no"
            // stands before the one for "yes".
            const auto no = child(ReadWord(line)), yes = child(ReadWord(line));
            // A node's number is also its place in the vector, so nodes must come as 0, -1, -2
            // without gaps. Questions must stand before the trees that ask them.
            if (m_trees.empty() || id != m_trees.back().nodes.size() || !asked || !no || !yes)
                return false;
            m_trees.back().nodes.push_back({*asked, *no, *yes});
        }
    }
    return !m_trees.empty();
}

bool CHtsTrees::ReadLeaves(std::span<const std::byte> bytes)
{
    util::CByteReader in(bytes);
    std::vector<std::uint32_t> counts;
    if (!in.Read(static_cast<std::uint32_t>(m_trees.size()), counts))
        return false;
    for (std::size_t i = 0; i < m_trees.size(); ++i)
    {
        Tree& tree = m_trees[i];
        // The size is compared with what remains before anything is read, in 64 bits so that a
        // huge count can't wrap. A tree needs at least one leaf, as Find falls back on the first.
        if (counts[i] == 0 || std::uint64_t{counts[i]} * m_leafSize > in.Remaining() / sizeof(float) ||
            !in.Read(static_cast<std::uint32_t>(counts[i] * m_leafSize), tree.leaves))
            return false;
        const auto exists = [&](const Child& child) { return child.index < (child.isLeaf ? counts[i] : tree.nodes.size()); };
        if (!exists(tree.root))
            return false;
        for (const Node& node : tree.nodes)
            if (!exists(node.no) || !exists(node.yes))
                return false;
    }
    return true;
}

// Needs a Load that succeeded, as there must be a first tree to fall back on. The result points
// into the leaves and lasts only until the next Load.
std::span<const float> CHtsTrees::Find(int state, std::string_view text) const
{
    const CLabel label(text);
    // The first tree that fits wins, so their order in the text matters. If none does, the first
    // of all is used, even if it has another state.
    const auto found = std::ranges::find_if(m_trees, [&](const Tree& tree) { return tree.state == state && label.FitsAny(tree.labels); });
    const Tree& tree = found == m_trees.end() ? m_trees.front() : *found;
    Child at = tree.root;
    for (std::size_t steps = 0; !at.isLeaf; ++steps)
    {
        // A walk that visits no node twice has reached a leaf after as many steps as there are
        // nodes.
        if (steps == tree.nodes.size())
            return std::span(tree.leaves).first(m_leafSize);  // a damaged tree leads in circles
        const Node& node = tree.nodes[at.index];
        at = label.FitsAny(m_questions[node.question]) ? node.yes : node.no;
    }
    return std::span(tree.leaves).subspan(at.index * m_leafSize, m_leafSize);
}

}
