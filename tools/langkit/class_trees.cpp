#include "langkit/class_trees.h"

#include <algorithm>
#include <map>

namespace qlv::langkit {

using datakit::Bytes;
using datakit::CByteWriter;

namespace {

struct Condition
{
    std::uint8_t feature;
    std::string value;
};

// One way to fit a line.
struct Way
{
    std::vector<Condition> conditions;
    std::string answer;
};

std::vector<std::string> SplitAt(std::string_view text, char separator)
{
    std::vector<std::string> parts;
    for (std::size_t begin = 0; begin <= text.size();)
    {
        const std::size_t end = std::min(text.find(separator, begin), text.size());
        parts.emplace_back(Trim(text.substr(begin, end - begin)));
        begin = end + 1;
    }
    return parts;
}

std::vector<Way> ReadWays(const SourceSection& section)
{
    std::map<std::string, std::uint8_t> features;
    std::vector<Way> ways;
    for (const SourceLine& line : section.lines)
    {
        if (!line.has_right)
            throw SourceError(line.number, "expected conditions, \"=\" and the answer");
        if (line.left == "features")
        {
            for (const std::string& part : SplitAt(line.right, ','))
            {
                const std::vector<std::string> words = SplitWords(part);
                if (words.size() != 2)
                    throw SourceError(line.number, "expected a name and its place");
                features[words[0]] = ToNumber<std::uint8_t>(words[1], line.number);
            }
            continue;
        }
        std::vector<Way> fitting = {{{}, line.right}};
        for (const std::string& condition : line.left == "else" ? std::vector<std::string>() : SplitAt(line.left, ','))
        {
            const std::size_t blank = std::min(condition.find(' '), condition.size());
            const auto feature = features.find(condition.substr(0, blank));
            if (feature == features.end())
                throw SourceError(line.number, "there is no feature \"" + condition.substr(0, blank) + "\"");
            std::vector<Way> longer;
            for (const Way& way : fitting)
                for (const std::string& value : SplitAt(std::string_view(condition).substr(blank), '|'))
                    (longer.emplace_back(way)).conditions.push_back({feature->second, value});
            fitting = std::move(longer);
        }
        ways.insert(ways.end(), fitting.begin(), fitting.end());
    }
    if (ways.empty() || !ways.back().conditions.empty())
        throw SourceError(section.number, "the last line of [" + section.title + "] must be \"else = ...\"");
    return ways;
}

Bytes WriteTree(const SourceSection& section)
{
    constexpr std::uint8_t kLeaf = 0xFF;

    const std::vector<Way> ways = ReadWays(section);
    std::map<std::string, std::uint16_t> values;  // their numbers
    std::string pool;
    CByteWriter offsets, nodes;
    const auto number = [&](const std::string& value) {
        const auto [place, isNew] = values.emplace(value, static_cast<std::uint16_t>(values.size()));
        if (isNew)
        {
            offsets.U16(static_cast<std::uint16_t>(pool.size()));
            pool.append(value).push_back('\0');
        }
        return place->second;
    };
    const auto add = [&](std::uint8_t feature, std::size_t no, const std::string& value) {
        nodes.U8(feature);
        nodes.U8(0);
        nodes.U16(static_cast<std::uint16_t>(no));
        nodes.U16(number(value));
    };
    std::size_t count = 0;
    for (const Way& way : ways)
    {
        const std::size_t next = count + way.conditions.size() + 1;
        for (const Condition& condition : way.conditions)
            add(condition.feature, next, condition.value);
        add(kLeaf, 0, way.answer);
        count = next;
    }
    if (std::max(count, pool.size()) > 0xFFFF)
        throw SourceError(section.number, "[" + section.title + "] is too long");

    CByteWriter out;
    out.U16(static_cast<std::uint16_t>(values.size()));
    out.Append(offsets.Get());
    out.U16(static_cast<std::uint16_t>(pool.size()));
    out.Text(pool);
    out.U16(static_cast<std::uint16_t>(count));
    out.Append(nodes.Get());
    return out.Take();
}

}

Bytes CompileClassTrees(const SourceSection& breaks, const SourceSection& accents)
{
    CByteWriter out;
    for (const SourceSection* const section : {&breaks, &accents})
    {
        const Bytes tree = WriteTree(*section);
        if (tree.size() > 0xFFFF)
            throw SourceError(section->number, "[" + section->title + "] is too long");
        out.U16(static_cast<std::uint16_t>(tree.size()));
        out.Append(tree);
    }
    return out.Take();
}

}
