#include "langkit/lexicon.h"

#include <algorithm>

namespace qlv::langkit {

using namespace datakit;

Lexicon CompileLexicon(std::span<const SourceSection> source)
{
    constexpr std::uint32_t kMostTables = 1000;
    Lexicon lexicon;
    std::uint32_t number = 0;
    for (const SourceSection& section : source)
    {
        // [name], [name 5] or [name 5 any case]
        std::vector<std::string> title = SplitWords(section.title);
        const bool anyCase = title.size() > 2 && title[title.size() - 2] == "any" && title.back() == "case";
        title.resize(title.size() - (anyCase ? 2 : 0));
        if (title.size() == 2)
        {
            number = ToNumber<std::uint32_t>(title[1], section.number);
            if (number >= kMostTables)
                throw SourceError(section.number, "tables end at " + std::to_string(kMostTables - 1));
        }
        else if (title.size() != 1)
            throw SourceError(section.number, "expected [name], [name number] or [name number any case]");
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
        ++number;
    }
    return lexicon;
}

}
