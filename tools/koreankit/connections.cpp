// connections.txt and rules.txt
#include "koreankit/authored_parts.h"
#include "koreankit/tag_classes.h"
#include "langkit/source.h"

#include <map>
#include <set>
#include <vector>

namespace qlv::koreankit {

using namespace korean;
using datakit::Morphology;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;
using langkit::SplitWords;

namespace {

class CConnectionSource
{
public:
    explicit CConnectionSource(CompiledMorphology& compiled) : m_compiled(compiled), m_morphology(compiled.morphology) {}

    void Read(const SourceSection& section)
    {
        if (section.title == "classes")
            for (const SourceLine& line : section.lines)
                m_classes.Define(line);
        else if (section.title == "behind")
            Connect(section, Morphology::Always);
        else if (section.title == "loosely behind")
            Connect(section, Morphology::Loose);
        else if (section.title == "before")
            ForEachPair(section, [&](int earlier, int later) { m_compiled.neighbours.emplace(earlier, later); });
        else if (section.title == "only behind")
            ForEachPair(section, [&](int later, int earlier) { m_compiled.onlyBehind[later].insert(earlier); });
        else if (section.title == "only before")
            ForEachPair(section, [&](int earlier, int later) { m_compiled.onlyBefore[earlier].insert(later); });
        else if (section.title == "auxiliaries")
            AddAuxiliaries(section);
        else if (section.title == "exceptions")
            AddExceptions(section);
        else
            throw SourceError(section.number, "there is no section \"" + section.title + "\"");
    }

private:
    template<class Action>
    void ForEachPair(const SourceSection& section, Action action) const
    {
        for (const SourceLine& line : section.lines)
            for (const int earlier : m_classes.Members(line.left, line.number))
                for (const int later : m_classes.Members(line.right, line.number))
                    action(earlier, later);
    }

    void Connect(const SourceSection& section, Morphology::Strength strength)
    {
        ForEachPair(section, [&](int earlier, int later) {
            Morphology::Strength& now = m_morphology.connections[{earlier, later}];
            now = static_cast<Morphology::Strength>(now | strength);
        });
    }

    void AddAuxiliaries(const SourceSection& section)
    {
        for (const SourceLine& line : section.lines)
            for (const std::string& ending : SplitWords(line.left))
                for (const std::string& auxiliary : SplitWords(line.right))
                    m_morphology.morphemes[ending + auxiliary].pos |= p_sevv | p_sevj;
    }

    // Lines as "그_NPP edge = never".
    void AddExceptions(const SourceSection& section)
    {
        for (const SourceLine& line : section.lines)
        {
            std::vector<std::string> pair = SplitWords(line.left);
            const bool isLoose = line.right == "loosely", isAllowed = isLoose || line.right == "always";
            if (pair.size() != 2 || (!isAllowed && line.right != "never"))
                throw SourceError(line.number, "an exception looks like \"그_NPP edge = never\"");
            for (std::string& morpheme : pair)
            {
                if (morpheme == "edge")
                    morpheme = TagName[tag::SPACE];
                TagOf(morpheme.substr(morpheme.rfind('_') + 1), line.number);
            }
            m_morphology.connectionExceptions[pair[0] + pair[1] + "L"] = isAllowed;
            if (!isLoose)
                m_morphology.connectionExceptions[pair[0] + pair[1] + "S"] = isAllowed;
        }
    }

    CompiledMorphology& m_compiled;
    Morphology& m_morphology;
    CTagClasses m_classes{[](const std::string& name, int line) -> int {
        return name == "edge" ? tag::SPACE : name == "end" ? tag::SentenceEnd : TagOf(name, line);
    }};
};

// Lines as "이_JCS = 이_JCC : 되_PVG 아니_PAA".
void AddRule(Morphology& m, const SourceLine& line)
{
    const std::size_t colon = line.right.find(" : "), underline = line.left.rfind('_');
    if (colon == line.right.npos || underline == line.left.npos)
        throw SourceError(line.number, "a rule looks like \"이_JCS = 이_JCC : 되_PVG\"");
    std::string next = "^";
    for (const std::string& word : SplitWords(line.right.substr(colon + 3)))
        next += word + '^';
    m.postRules.push_back({.keyKind = Morphology::PostRule::LastTag,
                           .key = line.left.substr(underline + 1),
                           .kind = 'e',
                           .match = line.left,
                           .replacement = line.right.substr(0, colon),
                           .next = {.test = 'f', .operand = 'y', .text = next}});
}

}

void AddConnections(CompiledMorphology& compiled, std::string_view source)
{
    CConnectionSource connections(compiled);
    for (const SourceSection& section : langkit::ReadSource(source))
        connections.Read(section);
}

void AddRules(Morphology& m, std::string_view source)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        for (const SourceLine& line : section.lines)
            AddRule(m, line);
}

}
