#include "unitsel/modules/costs/hts_trees.h"

#include "unitsel/modules/inventory/text_table.h"
#include "util/byte_reader.h"
#include "util/wildcards.h"

#include <optional>
#include <unordered_map>
#include <utility>

namespace qlv::unitsel {
namespace {

// Whether a label is like one of a list.
bool FitsAny(std::string_view label, std::string_view patterns)
{
    constexpr std::string_view kAround = "{}()\", \t\r";

    while ((patterns = patterns.substr(std::min(patterns.find_first_not_of(kAround), patterns.size()))) != "")
    {
        const std::string_view pattern = patterns.substr(0, patterns.find_first_of(kAround));
        if (util::HTS_pattern_match(label, pattern))
            return true;
        patterns.remove_prefix(pattern.size());
    }
    return false;
}

// The number at the end of "dur_s2_17", or the whole of "-3".
std::optional<std::uint32_t> NumberOf(std::string_view name)
{
    while (name.ends_with('"'))
        name.remove_suffix(1);
    name.remove_prefix(name.find_last_not_of("0123456789") + 1);
    std::uint32_t number = 0;
    return ReadNumber(name, number) ? std::optional(number) : std::nullopt;
}

}

void CHtsTrees::Load(std::span<const std::byte> leaves, std::string text, std::size_t means, bool hasWeight)
{
    m_leafSize = 2 * means + hasWeight;
    m_questions.clear();
    m_trees.clear();
    m_text = std::move(text);
    if (!ReadTrees() || !ReadLeaves(leaves))
        m_trees.clear();
}

bool CHtsTrees::ReadTrees()
{
    std::string_view text = m_text;
    std::unordered_map<std::string_view, std::uint32_t> questions;
    const auto child = [](std::string_view name) -> std::optional<Child> {
        const auto number = NumberOf(name);
        const bool isLeaf = name.starts_with('"');
        if (!number || (isLeaf && *number == 0))
            return std::nullopt;
        return Child{isLeaf, isLeaf ? *number - 1 : *number};
    };
    while (!text.empty())
    {
        std::string_view line = text.substr(0, text.find('\n'));
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        const std::string_view whole = line, first = ReadWord(line);
        if (first == "QS")
        {
            questions.emplace(ReadWord(line), m_questions.size());
            m_questions.push_back(line);
        }
        else if (const std::size_t state = whole.find('[', whole.find('}')); first.starts_with('{') && state != whole.npos)
        {
            Tree tree = {.labels = whole.substr(0, state), .state = 0, .nodes = {}, .root = {}, .leaves = {}};
            std::string_view number = whole.substr(state + 1);
            if (!ReadNumber(number, tree.state))
                return false;
            m_trees.push_back(std::move(tree));
        }
        else if (first.starts_with('"') && !m_trees.empty())
        {
            const auto leaf = child(first);
            if (!leaf)
                return false;
            m_trees.back().root = *leaf;
        }
        else if (const std::string_view question = ReadWord(line); !question.empty())
        {
            const auto id = NumberOf(first);
            const auto asked = questions.find(question);
            const auto no = child(ReadWord(line)), yes = child(ReadWord(line));
            if (m_trees.empty() || id != m_trees.back().nodes.size() || asked == questions.end() || !no || !yes)
                return false;
            m_trees.back().nodes.push_back({asked->second, *no, *yes});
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

std::span<const float> CHtsTrees::Find(int state, std::string_view label) const
{
    const auto fits = [label](Patterns patterns) { return FitsAny(label, patterns); };
    const auto found = std::ranges::find_if(m_trees, [&](const Tree& tree) { return tree.state == state && fits(tree.labels); });
    const Tree& tree = found == m_trees.end() ? m_trees.front() : *found;
    Child at = tree.root;
    for (std::size_t steps = 0; !at.isLeaf; ++steps)
    {
        if (steps == tree.nodes.size())
            return std::span(tree.leaves).first(m_leafSize);  // a damaged tree leads in circles
        const Node& node = tree.nodes[at.index];
        at = fits(m_questions[node.question]) ? node.yes : node.no;
    }
    return std::span(tree.leaves).subspan(at.index * m_leafSize, m_leafSize);
}

}
