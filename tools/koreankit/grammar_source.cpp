#include "koreankit/grammar_source.h"

#include "korean/text/parser/categories.h"
#include "koreankit/hangul_text.h"
#include "koreankit/tag_classes.h"
#include "langkit/source.h"

#include <bit>
#include <iterator>
#include <optional>
#include <set>
#include <string_view>
#include <vector>

namespace qlv::koreankit {

namespace {

using namespace korean;
using datakit::ParserTables;
using langkit::ReadSource;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;
using langkit::SplitWords;

// "*" is any, "N*" any noun and "P*" any predicate.
int CategoryOf(std::string_view name, int line)
{
    if (name == "*")
        return 0;
    for (int pos = 0; pos < pos::Sorted; ++pos)
        if (name == PosName[pos])
            return pos;
    throw SourceError(line, "no part of speech is called \"" + std::string(name) + "\"");
}

// --- categories.txt ---

class CCategorySource
{
public:
    explicit CCategorySource(ParserTables& tables) : m_tables(tables) {}

    void Read(const std::string& source)
    {
        for (const SourceSection& section : ReadSource(source))
            for (const SourceLine& line : section.lines)
                if (section.title == "classes")
                    m_classes.Define(line);
                else if (section.title == "pairs")
                    AddPairs(line);
                else
                    throw SourceError(section.number, "there is no section \"" + section.title + "\"");
    }

private:
    // "noun XSN = first first"
    void AddPairs(const SourceLine& line)
    {
        const std::vector<std::string> pair = SplitWords(line.left), counts = SplitWords(line.right);
        if (pair.size() != 2 || counts.size() != 2)
            throw SourceError(line.number, "needs two parts of speech on each side");
        for (const int first : m_classes.Members(pair[0], line.number))
            for (const int second : m_classes.Members(pair[1], line.number))
            {
                const auto category = [&](const std::string& name) {
                    return name == "first" ? first : name == "second" ? second : CategoryOf(name, line.number);
                };
                m_tables.bigrams.emplace(std::pair(first, second), std::pair(category(counts[0]), category(counts[1])));
            }
    }

    ParserTables& m_tables;
    CTagClasses m_classes{CategoryOf};
};

// --- rules.txt ---

// "NBN(is 것,거)": a part of speech, and what else is asked.
ParserTables::Test TestOf(const std::string& text, int line)
{
    static const std::map<std::string_view, int> kKinds = {{"is", 1}, {"means", 2}, {"as", 3}, {"before", 4}, {"below", 5}, {"listed before", 6}};
    const std::size_t open = std::min(text.find('('), text.size());
    ParserTables::Test test{CategoryOf(text.substr(0, open), line), 0, {}};
    if (open == text.size())
        return test;
    const std::string asked = text.substr(open + 1, text.size() - open - 2);
    const std::size_t blank = std::min(asked.rfind(' '), asked.size());
    const auto kind = kKinds.find(std::string_view(asked).substr(0, blank));
    if (kind == kKinds.end())
        throw SourceError(line, "can't ask \"" + asked + "\"");
    test.kind = kind->second;
    test.words = asked.substr(std::min(blank + 1, asked.size()));
    if (test.kind == 1)
        test.words = "," + test.words + ",";
    return test;
}

void AddRules(ParserTables& tables, const std::string& source)
{
    const std::vector<std::string> kVerbs = {"P*", "XSV", "XSM", "JP"};
    int group = 0;
    for (const SourceSection& section : ReadSource(source))
    {
        for (const SourceLine& line : section.lines)
        {
            const std::vector<std::string> sides = SplitWords(line.left), result = SplitWords(line.right);
            if (sides.size() != 5 || sides[2] != ">" || result.empty())
                throw SourceError(line.number, "isn't \"word ending > word ending = relation\"");
            const int relation = GetDepRelAddr(result[0]);
            if (relation < 0 || (result.size() != 1 && (result.size() != 3 || result[1] != "within")))
                throw SourceError(line.number, "\"" + line.right + "\" isn't a relation");
            const int distance = result.size() == 3 ? langkit::ToNumber<int>(result[2], line.number) : 0;
            const auto test = [&](const std::string& side) { return TestOf(side, line.number); };
            for (const std::string& head : sides[3] == "V*" ? kVerbs : std::vector{sides[3]})
                tables.rules.push_back({group, relation, distance, {test(sides[0]), test(sides[1]), test(head), test(sides[4])}});
        }
        ++group;
    }
}

// --- meanings.txt and frames.txt ---

std::vector<int> PosOf(const datakit::Morphology& morphology, const std::string& word, PosSet wanted)
{
    const auto found = morphology.morphemes.find(word);
    std::vector<int> all;
    for (PosSet rest = found == morphology.morphemes.end() ? 0 : found->second.pos & wanted; rest; rest &= rest - 1)
        all.push_back(GetPosID(TagName[std::countr_zero(rest)]));
    return all;
}

// Words, or the last characters of words of Chinese origin.
void AddMeanings(ParserTables& tables, const std::string& source, const GrammarSources& sources, const datakit::Morphology& morphology)
{
    std::map<char32_t, std::vector<std::string>> byCharacter;
    const auto add = [&](const std::string& word, const std::string& meaning) {
        for (const int pos : PosOf(morphology, word, p_n | p_pmain | p_d))
            if (std::vector<std::string>& all = tables.meanings[word + "_" + std::string(CategoryName(pos))];
                std::ranges::find(all, meaning) == all.end())
                all.push_back(meaning);
    };
    for (const SourceSection& section : ReadSource(source))
        for (const SourceLine& line : section.lines)
            for (const std::string& word : SplitWords(line.left))
                if (const std::u32string characters = Characters(word); characters.size() == 1 && !IsSyllable(characters[0]))
                    byCharacter[characters[0]].push_back(section.title);
                else
                    add(word, section.title);
    for (const auto& [word, morpheme] : morphology.morphemes)
        if (const auto known = sources.sinoKorean.find(Characters(word)); known != sources.sinoKorean.end() && known->second[0].size() > 1)
            if (const auto meanings = byCharacter.find(known->second[0].back()); meanings != byCharacter.end())
                for (const std::string& meaning : meanings->second)
                    add(word, meaning);
}

// "말하다 = 142 14S"
void AddFrames(ParserTables& tables, const std::string& source, const datakit::Morphology& morphology)
{
    constexpr std::string_view kVerb = "다", kMake = "하다";
    for (const SourceSection& section : ReadSource(source))
        for (const SourceLine& line : section.lines)
            for (const std::string& verb : SplitWords(line.left))
            {
                if (!verb.ends_with(kVerb))
                    throw SourceError(line.number, "\"" + verb + "\" doesn't end in 다");
                const std::vector<std::string> codes = SplitWords(line.right);
                const std::string stem = verb.substr(0, verb.size() - kVerb.size());
                for (const int pos : PosOf(morphology, stem, p_pmain | p_pb | p_jp))
                    tables.frames[verb + std::string(CategoryName(pos)) + "-"] = codes;
                if (!verb.ends_with(kMake))
                    continue;
                const std::string noun = verb.substr(0, verb.size() - kMake.size());
                for (const int pos : PosOf(morphology, noun, p_nca | p_ncs | p_ncn))
                    tables.frames[noun + std::string(CategoryName(pos)) + (pos == pos::NCA ? "0" : "5")] = codes;
            }
}

}

ParserTables CompileGrammar(const GrammarSources& sources, const datakit::Morphology& morphology)
{
    ParserTables tables;
    langkit::ReadNamed("categories.txt", [&] { CCategorySource(tables).Read(sources.categories); });
    langkit::ReadNamed("rules.txt", [&] { AddRules(tables, sources.rules); });
    langkit::ReadNamed("meanings.txt", [&] { AddMeanings(tables, sources.meanings, sources, morphology); });
    langkit::ReadNamed("frames.txt", [&] { AddFrames(tables, sources.frames, morphology); });
    return tables;
}

}
