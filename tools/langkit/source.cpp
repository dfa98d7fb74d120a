#include "langkit/source.h"

#include "datakit/files.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <utility>

namespace qlv::langkit {

namespace {

constexpr std::string_view kBlanks = " \t\r";

// Where a sign stands by itself between blanks and outside quotation marks, or npos.
std::size_t FindAlone(std::string_view line, char sign)
{
    bool isQuoted = false;
    for (std::size_t i = 0; i < line.size(); ++i)
    {
        if (line[i] == '"')
            isQuoted = !isQuoted;
        const auto isBlank = [&](std::size_t place) { return place >= line.size() || kBlanks.find(line[place]) != std::string_view::npos; };
        if (line[i] == sign && !isQuoted && isBlank(i + 1) && (i == 0 || isBlank(i - 1)))
            return i;
    }
    return std::string_view::npos;
}

}

std::string_view Trim(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

std::string Unquote(std::string_view text)
{
    const bool isQuoted = text.size() >= 2 && text.front() == '"' && text.back() == '"';
    return std::string(isQuoted ? text.substr(1, text.size() - 2) : text);
}

std::vector<SourceSection> ReadSource(std::string_view text, int source)
{
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";  // some editors put it there
    if (text.starts_with(kByteOrderMark))
        text.remove_prefix(kByteOrderMark.size());

    std::vector<SourceSection> sections;
    for (int number = source * kLinesPerSource + 1; !text.empty(); ++number)
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, end);
        text.remove_prefix(std::min(end + 1, text.size()));
        line = Trim(line.substr(0, FindAlone(line, '#')));
        if (line.empty())
            continue;
        if (line.front() == '[' && line.back() == ']')
        {
            sections.push_back({number, std::string(Trim(line.substr(1, line.size() - 2))), {}});
            continue;
        }
        if (sections.empty())
            throw SourceError(number, "a section such as [name] must come first");
        const std::size_t middle = FindAlone(line, '=');
        const bool hasRight = middle != std::string_view::npos;
        sections.back().lines.push_back({number, std::string(Trim(line.substr(0, middle))),
                                         std::string(hasRight ? Trim(line.substr(middle + 1)) : std::string_view()), hasRight});
    }
    return sections;
}

std::vector<SourceSection> ReadSourceFile(const std::string& path) { return ReadSource(datakit::LoadFile(path)); }

datakit::Bytes WithoutComments(std::string_view text)
{
    datakit::CByteWriter plain;
    while (!text.empty())
    {
        const std::size_t end = std::min(text.find('\n'), text.size());
        const std::string_view line = text.substr(0, end);
        if (const std::string_view said = Trim(line.substr(0, FindAlone(line, '#'))); !said.empty())
            plain.Text(std::string(said) + '\n');
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return plain.Take();
}

std::vector<SourceSection> JoinSources(std::vector<SourceSection> special, std::vector<SourceSection> general)
{
    std::vector<SourceSection> others;
    for (SourceSection& section : special)
    {
        const auto known = std::ranges::find(general, section.title, &SourceSection::title);
        if (known == general.end())
        {
            others.push_back(std::move(section));
            continue;
        }
        std::unordered_map<std::string_view, SourceLine*> places;
        for (SourceLine& line : known->lines)
            places.emplace(line.left, &line);
        std::vector<SourceLine> lines;
        std::vector<std::pair<SourceLine*, SourceLine>> replaced;
        for (SourceLine& line : section.lines)
            if (const auto place = places.find(line.left); place != places.end())
                replaced.emplace_back(place->second, std::move(line));
            else
                lines.push_back(std::move(line));
        for (auto& [place, line] : replaced)
            *place = std::move(line);
        std::ranges::move(known->lines, std::back_inserter(lines));
        known->lines = std::move(lines);
    }
    std::ranges::move(others, std::back_inserter(general));
    return general;
}

void ReadNamed(const std::string& file, const std::function<void()>& read)
{
    try
    {
        read();
    }
    catch (const SourceError& error)
    {
        throw std::runtime_error(file + ", " + error.what());
    }
}

std::vector<std::string> SplitWords(std::string_view text)
{
    std::vector<std::string> words;
    std::string word;
    bool isQuoted = false;
    int depth = 0;
    for (const char c : text)
    {
        // A bracket counts where it follows something; by itself it is a sign.
        if (c == '"')
            isQuoted = !isQuoted;
        else if (!isQuoted && c == '(' && !word.empty())
            ++depth;
        else if (!isQuoted && c == ')' && depth > 0)
            --depth;
        if (!isQuoted && depth == 0 && kBlanks.find(c) != std::string_view::npos)
        {
            if (!word.empty())
                words.push_back(std::move(word));
            word.clear();
        }
        else
            word += c;
    }
    if (!word.empty())
        words.push_back(std::move(word));
    return words;
}

}
