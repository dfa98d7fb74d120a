#include "langkit/lexicon.h"

#include <algorithm>
#include <set>
#include <string>
#include <utility>

namespace qlv::langkit {

namespace {

// "[units 5 of korean/pronunciation/signs.txt units]"
void Borrow(SourceSection& table, const std::filesystem::path& data)
{
    constexpr std::string_view kOf = " of ";
    const std::size_t of = table.title.find(kOf);
    if (of == table.title.npos)
        return;
    const std::vector<std::string> place = SplitWords(table.title.substr(of + kOf.size()));
    table.title.resize(of);
    if (place.size() != 2)
        throw SourceError(table.number, "expected a file and a section behind \"of\"");
    if (!std::filesystem::exists(data / place[0]))
        throw SourceError(table.number, "there is no " + place[0]);
    const std::vector<SourceSection> lender = ReadSourceFile(data / place[0]);
    const auto section = std::ranges::find(lender, place[1], &SourceSection::title);
    if (section == lender.end())
        throw SourceError(table.number, "there is no [" + place[1] + "] in " + place[0]);

    // Lines of our own come first.
    std::set<std::string> known;
    for (const SourceLine& line : table.lines)
        for (const std::string& word : line.has_right ? std::vector{line.left} : SplitWords(line.left))
            known.insert(word);
    for (const SourceLine& line : section->lines)
        for (const std::string& word : SplitWords(line.left))
            if (known.insert(Unquote(word)).second)
                table.lines.push_back({table.number, Unquote(word), line.right, true});
}

// "[counters with particles]": each word also with each of them behind it.
void AddEndings(SourceSection& table, const std::vector<SourceSection>& tables)
{
    constexpr std::string_view kWith = " with ";
    const std::size_t with = table.title.find(kWith);
    if (with == table.title.npos)
        return;
    const std::string name = table.title.substr(with + kWith.size());
    table.title.resize(with);
    const auto endings = std::ranges::find_if(tables, [&](const SourceSection& other) { return SplitWords(other.title).at(0) == name; });  // it may have a number
    if (endings == tables.end())
        throw SourceError(table.number, "there is no table [" + name + "]");

    std::vector<SourceLine> all;
    std::set<std::string> known;
    const auto add = [&](const SourceLine& line, const std::string& word) {
        if (known.insert(word).second)
            all.push_back({line.number, word, line.right, true});
    };
    for (const SourceLine& line : table.lines)
        for (const std::string& word : line.has_right ? std::vector{line.left} : SplitWords(line.left))
            add(line, word);
    const std::vector<SourceLine> words = all;
    for (const SourceLine& word : words)
        for (const SourceLine& line : IsBeginning(word.left) ? std::vector<SourceLine>{} : endings->lines)
            for (const std::string& ending : SplitWords(line.left))
                add(word, word.left + ending);
    table.lines = std::move(all);
}

}

void FillBorrowedTables(std::vector<SourceSection>& tables, const std::filesystem::path& data)
{
    for (SourceSection& table : tables)
    {
        // "with" stands behind "of ...".
        const std::size_t with = std::min(table.title.find(" with "), table.title.size());
        const std::string ending = table.title.substr(with);
        table.title.resize(with);
        Borrow(table, data);
        table.title += ending;
        AddEndings(table, tables);
    }
}

}
