// words.txt and names.txt
#include "koreankit/authored_parts.h"
#include "koreankit/hangul_text.h"
#include "koreankit/morphemes.h"
#include "korean/text/ktagger/names.h"
#include "langkit/source.h"

#include <algorithm>
#include <bit>
#include <iterator>
#include <map>
#include <optional>
#include <vector>

namespace qlv::koreankit {

using namespace korean;
using datakit::Morphology;
using langkit::SourceError;
using langkit::SourceLine;
using langkit::SourceSection;
using langkit::SplitWords;

namespace {

// A title is a tag, which `short` or `rare` may follow, or it is just `ignored`. Behind a stroke
// an entry may carry its irregular kind, which only stems use.
void AddSection(Morphology& m, const SourceSection& section, AuthoredWords& authored)
{
    const std::vector<std::string> title = SplitWords(section.title);
    const std::string kind = title.size() > 1 ? title[1] : "";
    // `short` has no effect on stems, as it only sets a feature of other morphemes; `rare` lowers
    // or raises the weight of both to kRareWeight.
    const bool isIgnored = section.title == "ignored", hasShortForms = kind == "short";
    const double weight = kind == "rare" ? kRareWeight : kAuthoredWeight;
    // A set of bits. Where a single tag is wanted below, countr_zero turns the lowest bit back
    // into its number.
    const PosSet tags = isIgnored ? 0 : Tags(TagOf(title.at(0), section.number));
    for (const SourceLine& line : section.lines)
        for (const std::string& entry : SplitWords(line.left))
        {
            // Without a stroke this is npos, and substr then takes the whole entry as the word.
            const std::size_t stroke = entry.find('/');
            const std::u32string word = Characters(entry.substr(0, stroke));
            const std::u32string irregular = stroke == entry.npos ? U"" : Characters(entry.substr(stroke + 1));
            // Notes the word for the caller, in one of the three sets at most, as the first
            // condition that fits wins.
            if (isIgnored)
                authored.ignored.insert(Utf8(word));
            else if (tags & (p_n1 | p_mdi))
                authored.words.insert(Utf8(word));
            else if (tags & (p_pvd | p_pad | p_pb))
                authored.stems.insert(Utf8(word));
            // The analyser takes ㅋㅋ for signs unless it is told.
            if (word.size() > 1 && std::ranges::all_of(word, [](char32_t c) { return c >= U'ㄱ' && c <= U'ㅎ'; }))
                m.preAnalyses[Utf8(word)] = {true, {{Utf8(word), static_cast<tag::Id>(std::countr_zero(tags))}}};
            else if (tags & p_p)
                AddStem(m, word, static_cast<tag::Id>(std::countr_zero(tags)), irregular, weight);
            else if (!isIgnored)
                AddMorpheme(m, word, tags, (hasShortForms ? f_n_ir : 0) | ((tags & p_n0) && word.size() == 1 ? f_n_cm : 0), weight);
        }
}

// Particles behind a title. Others leave the name beside it to the analyser.
constexpr const char* kBehindTitle[] = {"", "은", "는", "이", "가", "을", "를", "의", "에게", "도", "와", "과", "께서"};

}

// The error carries `line`, so pass the number of the line that names the tag.
tag::Id TagOf(const std::string& name, int line)
{
    const std::optional<tag::Id> id = FindTag(name);
    if (!id)
        throw SourceError(line, "there is no tag \"" + name + "\"");
    return *id;
}

// Sections go into `m` one after another, so those before a faulty one have already been added
// when the error is thrown.
void AddWords(Morphology& m, std::string_view source, AuthoredWords& authored)
{
    for (const SourceSection& section : langkit::ReadSource(source))
        AddSection(m, section, authored);
}

// The particles must already be in `m.morphemes`: one that is missing there is skipped, and a
// title would be left with its bare form only.
void AddNames(Morphology& m, std::string_view source)
{
    AuthoredWords authored;  // names don't keep others away
    std::map<std::string, std::vector<std::string>> lists;
    // A section named by a tag holds ordinary entries. The others are gathered by title, and
    // sections with the same title add up to one list.
    for (const SourceSection& section : langkit::ReadSource(source))
        if (FindTag(section.title))
            AddSection(m, section, authored);
        else
            for (const SourceLine& line : section.lines)
                std::ranges::move(SplitWords(line.left), std::back_inserter(lists[section.title]));

    const auto set = [&](const std::string& name, NameClass kind) { m.names.emplace(name, static_cast<std::uint8_t>(kind)); };
    // Asking for a list that no section has filled gives an empty one, so a missing section adds
    // nothing.
    for (const std::string& name : lists["surnames"])
        set(name, NameClass::Surname);
    for (const std::string& name : lists["ambiguous-surnames"])
        set(name, NameClass::AmbiguousSurname);
    // Joins each beginning with each ending: 2 beginnings and 3 endings make 6 given names, and 2
    // long surnames make 12 entries more.
    for (const std::string& first : lists["given-names-begin"])
        for (const std::string& last : lists["given-names-end"])
        {
            set(first + last, NameClass::GivenName);
            for (const std::string& surname : lists["long-surnames"])
                set(surname + first + last, NameClass::FourSyllables);
        }
    for (const std::string& title : lists["titles"])
        for (const std::string particle : kBehindTitle)
        {
            // The title's last syllable decides which particles fit: 씨 ends in a vowel, so a
            // particle needs f_p_v there; behind a final consonant it needs f_p_c.
            const bool isBehindVowel = FinalOf(Characters(title).back()) == U' ';
            const auto known = m.morphemes.find(particle);
            // The bare title passes without a look at the morphemes. For a real particle that gets
            // past this line, `known` is a valid entry, which the last step relies on.
            if (!particle.empty() && (known == m.morphemes.end() || !(known->second.features & (isBehindVowel ? f_p_v : f_p_c))))
                continue;
            // The parts are assigned and not appended, so a title that is listed twice still ends
            // up with one reading.
            Morphology::PreAnalysis& ready = m.preAnalyses[title + particle];
            // A particle's entry may have other parts of speech as well, so the mask below keeps
            // only the tags of particles before the lowest is taken.
            ready.parts = {{title, title == "씨" ? tag::XSN : tag::NCN, kTitleBesideNames}};
            if (!particle.empty())
                ready.parts.push_back({particle, static_cast<tag::Id>(std::countr_zero(known->second.pos & (p_j | p_jx)))});
        }
}

}
