#include "koreankit/morphology_source.h"

#include "koreankit/hangul_text.h"
#include "koreankit/morphemes.h"
#include "korean/text/ktagger/names.h"
#include "langkit/source.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <map>
#include <set>

namespace qlv::koreankit {

namespace {

using namespace korean;
using datakit::Morphology;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;
using langkit::SplitWords;

tag::Id TagOf(const std::string& name, int line)
{
    const std::optional<tag::Id> id = FindTag(name);
    if (!id)
        throw SourceError(line, "there is no tag \"" + name + "\"");
    return *id;
}


// How often a word counts that someone wrote down by hand, before any text is seen.
constexpr double kAuthored = 0.5, kRare = 0.02;

// What stands on the right of a particle or an ending: tags, then small and capital letters.
struct Conditions
{
    PosSet tags = 0;
    std::string letters;
    bool Has(char letter) const { return letters.find(letter) != letters.npos; }
};

Conditions ReadConditions(const SourceLine& line)
{
    Conditions conditions;
    for (const std::string& word : SplitWords(line.right))
        if (const std::optional<tag::Id> id = FindTag(word))
            conditions.tags |= Tags(*id);
        else
            conditions.letters += word;
    if (conditions.tags == 0)
        throw SourceError(line.number, "\"" + line.left + "\" has no tag");
    return conditions;
}

// (이)나 and (으)면: the syllable in brackets, and what follows.
struct Optional
{
    char32_t syllable = 0;  // 0 without brackets
    std::u32string rest;
};

Optional ReadOptional(const SourceLine& line)
{
    std::u32string text = Characters(line.left);
    if (text.size() > 2 && text[0] == U'(' && text[2] == U')')
        return {text[1], text.substr(3)};
    return {0, text};
}

// --- Particles ---

constexpr Features kBehindVowel = f_p_v, kBehindConsonant = f_p_c | f_p_l;

void AddParticle(Morphology& m, const SourceLine& line)
{
    const Conditions conditions = ReadConditions(line);
    const Optional particle = ReadOptional(line);
    const Features copula = conditions.Has('+') ? f_p_r_i : 0;
    if (particle.syllable)
    {
        AddMorpheme(m, particle.rest, conditions.tags, copula | kBehindVowel, kAuthored);
        AddMorpheme(m, Join(particle.syllable, particle.rest), conditions.tags, copula | kBehindConsonant, kAuthored);
        return;
    }
    Features behind = (conditions.Has('V') ? kBehindVowel : 0) | (conditions.Has('C') ? kBehindConsonant : 0) |
                      (conditions.Has('L') ? f_p_l : 0);
    if (conditions.Has('C') && line.left == "으로")
        behind = f_p_c;
    AddMorpheme(m, particle.rest, conditions.tags, copula | (behind ? behind : f_p_pc), kAuthored);
}

// The analyser finds one particle a word, so two of them count as one there. Behind the
// tagger a rule takes them apart.
void AddTwoParticles(Morphology& m, const SourceLine& line)
{
    for (const std::string& first : SplitWords(line.left))
        for (const std::string& second : SplitWords(line.right))
        {
            const Morphology::Morpheme &a = m.morphemes[first], &b = m.morphemes[second];
            const auto tagOf = [&](const Morphology::Morpheme& particle, const std::string& text) {
                for (const tag::Id id : {tag::JCD, tag::JCS, tag::JX, tag::JCO, tag::JCM})
                    if (particle.pos & Tags(id))
                        return id;
                if (particle.pos & p_jcj)
                    return tag::JCT;  // 과는: not "and", but "with"
                throw SourceError(line.number, "\"" + text + "\" is no particle by itself");
            };
            const tag::Id firstTag = tagOf(a, first);
            const tag::Id secondTag = second == "이" || second == "가" ? tag::JCS : tagOf(b, second);
            const std::u32string before = Characters(first);
            const std::string both = Utf8(before.substr(0, before.size() - 1) + Join(before.back(), Characters(second)));
            const std::string apart = "+" + first + "_" + TagName[firstTag] + "+" + second;
            const Features behind = a.features & f_p_pc;
            AddMorpheme(m, Characters(both), Tags(secondTag), behind, kAuthored);
            for (const std::string sign : {"", ",_SP", "._SF", "?_SF", "!_SF"})
            {
                const std::string end = std::string("_") + TagName[secondTag] + (sign.empty() ? "" : "+" + sign);
                m.postRules.push_back({.keyKind = Morphology::PostRule::LastTag,
                                       .key = sign.empty() ? TagName[secondTag] : sign.substr(sign.size() - 2),
                                       .kind = 'e', .match = "+" + both + end, .replacement = apart + end});
            }
        }
}

// --- Endings ---

// Before these a final ㄹ goes: 사는, 사시, 사오.
bool DropsL(char32_t first)
{
    if (!IsSyllable(first))
        return first == U'ㄴ' || first == U'ㄹ' || first == U'ㅂ';
    return InitialOf(first) == U'ㄴ' || InitialOf(first) == U'ㅅ' || first == U'오';
}

void AddEnding(Morphology& m, const SourceLine& line)
{
    const Conditions conditions = ReadConditions(line);
    const Optional ending = ReadOptional(line);
    const std::string stems = "vaip";
    const bool isAny = conditions.letters.find_first_of(stems) == conditions.letters.npos;
    const auto follows = [&](char letter) { return isAny || conditions.Has(letter); };
    const Features common = (follows('v') ? f_e_l_v : 0) | (follows('a') ? f_e_l_j : 0) | (follows('i') ? f_e_l_i | f_e_l_ix : 0) |
                            (follows('p') ? f_e_l_p : 0) | (conditions.Has('+') ? f_e_r_p : 0);
    constexpr Features kConsonant = f_e_c | f_e_s;

    if (ending.syllable == U'아')
    {
        AddMorpheme(m, Join(U'아', ending.rest), conditions.tags, common | f_e_pc | f_e_ir, kAuthored);
        AddMorpheme(m, Join(U'어', ending.rest), conditions.tags, common | f_e_pc | f_e_ir | (follows('a') || follows('v') ? f_e_l_p : 0), kAuthored);
        return;
    }
    const char32_t first = ending.rest[0];
    if (ending.syllable == U'으')
    {
        // 학교 + 이 + ㄴ is no 학굔.
        const bool isConsonant = ending.rest.size() == 1 && !IsSyllable(first);
        AddMorpheme(m, ending.rest, conditions.tags, (isConsonant ? common & ~f_e_l_ix : common) | f_e_v | f_e_hx | (DropsL(first) ? f_e_lx : f_e_l), kAuthored);
        AddMorpheme(m, Join(U'으', ending.rest), conditions.tags, (common & ~f_e_l_ix) | kConsonant | f_e_ir, kAuthored);
        return;
    }
    Features behind = (conditions.Has('V') ? f_e_v : 0) | (conditions.Has('C') ? kConsonant : 0);
    if (!behind)
        behind = f_e_v | kConsonant | (DropsL(first) ? 0 : f_e_l);
    if (DropsL(first) && (behind & f_e_v))
        behind |= f_e_lx;
    if (IsSyllable(first) && (InitialOf(first) == U'ㄱ' || InitialOf(first) == U'ㄷ' || InitialOf(first) == U'ㅈ'))
        behind |= f_e_hc;  // 간편케 is 간편하 + 게
    AddMorpheme(m, ending.rest, conditions.tags, common | behind, kAuthored);
}

// --- Words ---

void AddWords(Morphology& m, const SourceSection& section, AuthoredWords& authored)
{
    const std::vector<std::string> title = SplitWords(section.title);
    const std::string kind = title.size() > 1 ? title[1] : "";
    const bool isIgnored = section.title == "ignored", hasShortForms = kind == "short";
    const double weight = kind == "rare" ? kRare : kAuthored;
    const PosSet tags = isIgnored ? 0 : Tags(TagOf(title.at(0), section.number));
    for (const SourceLine& line : section.lines)
        for (const std::string& entry : SplitWords(line.left))
        {
            const std::size_t stroke = entry.find('/');
            const std::u32string word = Characters(entry.substr(0, stroke));
            const std::u32string irregular = stroke == entry.npos ? U"" : Characters(entry.substr(stroke + 1));
            if (isIgnored)
                authored.ignored.insert(Utf8(word));
            else if (tags & (p_n0 | p_mdi))
                authored.words.insert(Utf8(word));
            else if (tags & (p_pvd | p_pad | p_pb))
                authored.stems.insert(Utf8(word));
            if (tags & p_p)
                AddStem(m, word, static_cast<tag::Id>(std::countr_zero(tags)), irregular, weight);
            else if (!isIgnored)
                AddMorpheme(m, word, tags, (hasShortForms ? f_n_ir : 0) | ((tags & p_n0) && word.size() == 1 ? f_n_cm : 0), weight);
        }
}

// --- Persons ---

// Particles behind a title. Others leave the name beside it to the analyser.
constexpr const char* kBehindTitle[] = {"", "은", "는", "이", "가", "을", "를", "의", "에게", "도", "와", "과", "께서"};

void AddNames(Morphology& m, const std::vector<SourceSection>& sections, AuthoredWords& authored)
{
    std::map<std::string, std::vector<std::string>> lists;
    for (const SourceSection& section : sections)
        if (FindTag(section.title))
            AddWords(m, section, authored);
        else
            for (const SourceLine& line : section.lines)
                std::ranges::move(SplitWords(line.left), std::back_inserter(lists[section.title]));

    const auto set = [&](const std::string& name, NameClass kind) { m.names.emplace(name, static_cast<std::uint8_t>(kind)); };
    for (const std::string& name : lists["surnames"])
        set(name, NameClass::Surname);
    for (const std::string& name : lists["ambiguous surnames"])
        set(name, NameClass::AmbiguousSurname);
    for (const std::string& first : lists["given names begin"])
        for (const std::string& last : lists["given names end"])
        {
            set(first + last, NameClass::GivenName);
            for (const std::string& surname : lists["long surnames"])
                set(surname + first + last, NameClass::FourSyllables);
        }
    for (const std::string& title : lists["titles"])
        for (const std::string particle : kBehindTitle)
        {
            const bool isBehindVowel = FinalOf(Characters(title).back()) == U' ';
            const auto known = m.morphemes.find(particle);
            if (!particle.empty() && !(known->second.features & (isBehindVowel ? f_p_v : f_p_c)))
                continue;
            Morphology::PreAnalysis& ready = m.preAnalyses[title + particle];
            ready.parts = {{title, title == "씨" ? tag::XSN : tag::NCN, kTitleBesideNames}};
            if (!particle.empty())
                ready.parts.push_back({particle, static_cast<tag::Id>(std::countr_zero(known->second.pos & (p_j | p_jx)))});
        }
}

// --- Connections ---

class CConnectionSource
{
public:
    explicit CConnectionSource(CompiledMorphology& compiled) : m_compiled(compiled), m_morphology(compiled.morphology) {}

    void Read(const SourceSection& section)
    {
        if (section.title == "classes")
            for (const SourceLine& line : section.lines)
                m_classes[line.left] = Members(line.right, line.number);
        else if (section.title == "behind")
            Connect(section, Morphology::Always);
        else if (section.title == "loosely behind")
            Connect(section, Morphology::Loose);
        else if (section.title == "before")
            ForEachPair(section, [&](int earlier, int later) { m_compiled.neighbours.emplace(earlier, later); });
        else if (section.title == "only behind")
            ForEachPair(section, [&](int later, int earlier) { m_compiled.onlyBehind[later].insert(earlier); });
        else if (section.title == "auxiliaries")
            AddAuxiliaries(section);
        else if (section.title == "exceptions")
            AddExceptions(section);
        else
            throw SourceError(section.number, "there is no section \"" + section.title + "\"");
    }

private:
    std::set<int> Members(const std::string& names, int line) const
    {
        std::set<int> members;
        for (const std::string& name : SplitWords(names))
            if (const auto known = m_classes.find(name); known != m_classes.end())
                members.insert(known->second.begin(), known->second.end());
            else
                members.insert(name == "edge" ? tag::SPACE : TagOf(name, line));
        return members;
    }

    template<class Action>
    void ForEachPair(const SourceSection& section, Action action) const
    {
        for (const SourceLine& line : section.lines)
            for (const int earlier : Members(line.left, line.number))
                for (const int later : Members(line.right, line.number))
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
            if (pair.size() != 2 || (line.right != "never" && line.right != "always"))
                throw SourceError(line.number, "an exception looks like \"그_NPP edge = never\"");
            for (std::string& morpheme : pair)
            {
                if (morpheme == "edge")
                    morpheme = TagName[tag::SPACE];
                TagOf(morpheme.substr(morpheme.rfind('_') + 1), line.number);
            }
            for (const char* mode : {"S", "L"})
                m_morphology.connectionExceptions[pair[0] + pair[1] + mode] = line.right == "always";
        }
    }

    CompiledMorphology& m_compiled;
    Morphology& m_morphology;
    std::map<std::string, std::set<int>> m_classes;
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

CompiledMorphology CompileMorphology(const MorphologySources& sources)
{
    CompiledMorphology compiled;
    Morphology& m = compiled.morphology;
    AuthoredWords authored;
    for (const SourceSection& section : langkit::ReadSource(sources.words))
        AddWords(m, section, authored);
    AddGeneralWords(m, sources.general, authored);
    for (const SourceSection& section : langkit::ReadSource(sources.endings))
        for (const SourceLine& line : section.lines)
            AddEnding(m, line);
    for (const SourceSection& section : langkit::ReadSource(sources.particles))
        for (const SourceLine& line : section.lines)
            section.title == "two particles" ? AddTwoParticles(m, line) : AddParticle(m, line);
    AddNames(m, langkit::ReadSource(sources.names), authored);
    CConnectionSource connections(compiled);
    for (const SourceSection& section : langkit::ReadSource(sources.connections))
        connections.Read(section);
    for (const SourceSection& section : langkit::ReadSource(sources.rules))
        for (const SourceLine& line : section.lines)
            AddRule(m, line);
    return compiled;
}

}
