#include "langkit/lexicon.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::langkit {

using namespace datakit;

namespace {

// What [units-many] has, [units-one], [units-two] and [units-few] must have, too: "1 km" would say
// nothing otherwise.
void CheckForms(const Lexicon& lexicon, std::span<const SourceSection> source)
{
    constexpr std::array<std::string_view, 3> kForms = {"-one", "-two", "-few"};
    for (const SourceSection& section : source)
    {
        const std::string name = section.title.substr(0, section.title.find(' '));
        const std::size_t form = std::min(name.rfind('-'), name.size());
        const auto many = lexicon.names.find(name.substr(0, form) + "-many");
        if (many == lexicon.names.end() || std::ranges::find(kForms, name.substr(form)) == kForms.end())
            continue;
        for (const auto& [word, text] : lexicon.tables[many->second].words)
            if (!lexicon.tables[lexicon.names.at(name)].words.contains(word))
                throw SourceError(section.number, "[" + name + "] lacks \"" + word + "\", which [" + many->first + "] has");
    }
}

}

Lexicon CompileLexicon(std::span<const SourceSection> source)
{
    constexpr std::uint32_t kMostTables = 1000;
    constexpr std::uint32_t kAsked = 10;  // places that the engine asks for by number lie below
    struct Title
    {
        std::vector<std::string> words;  // name, perhaps number
        bool any_case;
    };
    std::vector<Title> titles;
    std::uint32_t free = kAsked;  // the first place behind all that have a number
    for (const SourceSection& section : source)
    {
        // [name], [name 5] or [name 5 any case]
        std::vector<std::string> title = SplitWords(section.title);
        const bool anyCase = title.size() > 2 && title[title.size() - 2] == "any" && title.back() == "case";
        title.resize(title.size() - (anyCase ? 2 : 0));
        if (title.size() != 1 && title.size() != 2)
            throw SourceError(section.number, "expected [name], [name number] or [name number any case]");
        if (title.size() == 2)
        {
            const auto number = ToNumber<std::uint32_t>(title[1], section.number);
            if (number >= kMostTables)
                throw SourceError(section.number, "tables end at " + std::to_string(kMostTables - 1));
            free = std::max(free, number + 1);
        }
        titles.push_back({std::move(title), anyCase});
    }

    Lexicon lexicon;
    for (std::size_t i = 0; i < source.size(); ++i)
    {
        const SourceSection& section = source[i];
        const auto& [title, anyCase] = titles[i];
        const std::uint32_t number = title.size() == 2 ? ToNumber<std::uint32_t>(title[1], section.number) : free++;
        lexicon.tables.resize(std::max<std::size_t>(lexicon.tables.size(), number + 1));
        LexiconTable& table = lexicon.tables[number];
        if (!table.words.empty() || !lexicon.names.try_emplace(title[0], number).second)
            throw SourceError(section.number, "the table [" + section.title + "] is already there");
        table.case_sensitive = !anyCase;
        for (const SourceLine& line : section.lines)
            for (const std::string& word : line.has_right ? std::vector{line.left} : SplitWords(line.left))
                // A region's list may repeat a word of the general one.
                if (!table.words.emplace(word, line.right).second && line.has_right)
                    throw SourceError(line.number, "\"" + word + "\" is already there");
    }
    CheckForms(lexicon, source);
    return lexicon;
}

}
