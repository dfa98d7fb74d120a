#include "lang/eastasian/korean_phrasing.h"

#include "util/ascii.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <optional>
#include <utility>

namespace qlv::eastasian {
namespace {

constexpr std::string_view kLineEnds = "\r\n";
constexpr std::string_view kBlanks = " \t\r\n\v\f";

std::string_view TakeLine(std::string_view& text)
{
    text.remove_prefix(std::min(text.find_first_not_of(kLineEnds), text.size()));
    const std::string_view line = text.substr(0, text.find_first_of(kLineEnds));
    text.remove_prefix(line.size());
    return line;
}

// Empty at the end of the text.
std::string_view TakeWord(std::string_view& text)
{
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kBlanks));
    text.remove_prefix(word.size());
    return word;
}

// The number that a word begins with.
std::optional<std::int32_t> NumberOf(std::string_view word)
{
    std::int32_t number = 0;
    const bool isNumber = std::from_chars(word.data(), word.data() + word.size(), number).ec == std::errc();
    return isNumber ? std::optional(number) : std::nullopt;
}

std::int32_t TakeNumber(std::string_view& text) { return NumberOf(TakeWord(text)).value_or(0); }

// Counts nodes and words from 0, as the text does from 1.
std::int32_t IndexOf(std::int32_t number) { return std::max(number, 0) - 1; }

// "Var2"
std::int32_t PositionOf(std::string_view variable)
{
    constexpr std::string_view kPrefix = "Var";
    if (!variable.starts_with(kPrefix))
        return 0;
    return IndexOf(NumberOf(variable.substr(kPrefix.size())).value_or(0));
}

std::string WithoutBrace(std::string_view text)
{
    std::string word(text);
    const std::size_t opening = word.find('{');
    const std::size_t brace = opening == std::string::npos ? word.find('}') : opening;
    if (brace != std::string::npos)
        word.erase(brace, 1);
    return word;
}

// What follows "if": "Var2 = { a b } then class = 3" or "Var2=a then class 3".
void TakeCondition(std::string_view& text, TPhrasingModelNode& node)
{
    TPhrasingModelNode::Branch branch;
    const std::string_view variable = TakeWord(text);
    const std::size_t equals = variable.find('=');
    node.position = PositionOf(variable.substr(0, equals));
    if (equals != std::string_view::npos)
    {
        branch.words.emplace(variable.substr(equals + 1));
        TakeWord(text);
    }
    else
    {
        TakeWord(text);
        std::string_view word;
        while (!(word = TakeWord(text)).empty() && word != "then")
            branch.words.emplace(WithoutBrace(word));
    }
    TakeWord(text);
    branch.target = IndexOf(TakeNumber(text));
    node.branches.push_back(std::move(branch));
}

}

bool TPhrasingModel::parseModelData(std::string_view text)
{
    *this = {};
    text = text.substr(0, text.find('\0'));
    if (text.empty())
        return false;
    std::string_view words = TakeLine(text);
    for (std::string_view word; !(word = TakeWord(words)).empty();)
        m_vocabulary.emplace(word);
    std::string_view width = TakeLine(text);
    m_width = TakeNumber(width);

    m_nodes.emplace_back();
    for (std::string_view word; !(word = TakeWord(text)).empty();)
    {
        TPhrasingModelNode& node = m_nodes.back();
        if (const std::optional<std::int32_t> number = NumberOf(word))
        {
            if (*number > 1)
                m_nodes.emplace_back();
        }
        else if (word == "if" || word == "elseif")
            TakeCondition(text, node);
        else if (word == "class")
        {
            TakeWord(text);
            node.default_class = TakeNumber(text);
        }
        else if (word == "else")
            node.default_class = TakeNumber(text);
    }
    return true;
}

void TPhrasingModel::predict(std::span<TPhrasingData> words) const
{
    if (m_nodes.empty())
        return;
    std::vector<std::string> names(words.size());  // empty until the tree asks
    const auto nameAt = [&](std::int64_t index) -> std::string_view {
        if (index < 0 || index >= std::ssize(names))
            return "_null";
        std::string& name = names[static_cast<std::size_t>(index)];
        if (name.empty())
        {
            const TPhrasingData& word = words[static_cast<std::size_t>(index)];
            name = util::WithSmallAscii(word.m_text);
            if (!m_vocabulary.contains(name))
                name = "_" + std::string(word.m_tag);
        }
        return name;
    };
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        if (!words[i].m_may_break)
            continue;
        // No way through the tree is longer than it has nodes, unless it goes in circles.
        const TPhrasingModelNode* node = &m_nodes.front();
        for (std::size_t steps = 0; steps < m_nodes.size(); ++steps)
        {
            if (node->position < 0 || node->position > 2 * std::int64_t{m_width})
                break;
            const std::string_view name = nameAt(static_cast<std::int64_t>(i) + node->position - m_width);
            const auto branch = std::ranges::find_if(node->branches, [&](const auto& b) { return b.words.contains(name); });
            if (branch == node->branches.end() || branch->target < 0 || branch->target >= std::ssize(m_nodes))
                break;
            node = &m_nodes[static_cast<std::size_t>(branch->target)];
        }
        if (node->default_class > 0)
            words[i].m_break = ',';
    }
}

void TPhrasingModel::printNodes() const
{
    for (std::size_t n = 0; n < m_nodes.size(); ++n)
    {
        const TPhrasingModelNode& node = m_nodes[n];
        std::printf("Index %zu\n\n----\n position = %d\n defaultClass = %d\n\n", n, node.position, node.default_class);
        for (std::size_t b = 0; b < node.branches.size(); ++b)
        {
            std::printf(" branchIndex = %zu\n", b);
            for (const std::string& word : node.branches[b].words)
                std::printf("%s ", word.c_str());
            std::printf("\n jump to %d\n", node.branches[b].target);
        }
        std::printf("----\n\n");
    }
}

}
