#include "koreankit/general_dictionary.h"

#include "koreankit/hangul_text.h"
#include "koreankit/morphemes.h"
#include "util/hangul.h"

#include <algorithm>
#include <charconv>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace qlv::koreankit {

namespace {

using namespace korean;

// The number behind a word tells which endings it takes.
struct WordClass
{
    int number;
    tag::Id tag;
    std::u32string_view irregular;
};
constexpr WordClass kStems[] = {
    {34, tag::PVG, U""}, {35, tag::PVG, U""}, {36, tag::PVG, U""}, {42, tag::PVG, U""}, {43, tag::PVG, U""},
    {44, tag::PVG, U""}, {50, tag::PVG, U"러"}, {52, tag::PVG, U"르"}, {54, tag::PVG, U"우"}, {55, tag::PVG, U"ㄷ"},
    {56, tag::PVG, U"ㅂ"}, {58, tag::PVG, U"ㅂ"}, {60, tag::PVG, U"ㅅ"}, {64, tag::PVG, U""}, {65, tag::PVG, U""},
    {45, tag::PAA, U""}, {47, tag::PAA, U""}, {48, tag::PAA, U""}, {49, tag::PAA, U""}, {51, tag::PAA, U"러"},
    {53, tag::PAA, U"르"}, {57, tag::PAA, U"ㅂ"}, {59, tag::PAA, U"ㅂ"}, {61, tag::PAA, U"ㅅ"}, {62, tag::PAA, U"ㅎ"},
    {66, tag::PAA, U""},
};
constexpr int kNouns[] = {10, 25}, kCounters[] = {9, 24}, kAdverbs = 67;

// Behind a noun these make a verb; the noun itself is listed, not the whole.
constexpr std::u32string_view kVerbSuffixes[] = {U"하", U"되", U"시키", U"당하", U"받"};

bool IsHangul(std::u32string_view text)
{
    for (const char32_t c : text)
        if (!IsSyllable(c))
            return false;
    return !text.empty();
}

struct Entry
{
    std::u32string word;
    int number = 0;
};

std::vector<Entry> ReadEntries(std::string_view dictionary)
{
    std::vector<Entry> entries;
    ForEachLine(dictionary, [&](std::string_view line) {
        const std::size_t stroke = line.find('/');
        if (stroke == line.npos)
            return;
        std::string word(line.substr(0, stroke));
        util::JoinSyllables(word);  // the dictionary writes single letters
        Entry entry{Characters(word)};
        std::from_chars(line.data() + stroke + 1, line.data() + line.size(), entry.number);
        if (IsHangul(entry.word))
            entries.push_back(std::move(entry));
    });
    return entries;
}

template<std::size_t N>
bool IsOneOf(const int (&numbers)[N], int number)
{
    return std::find(numbers, numbers + N, number) != numbers + N;
}

// How often such a word counts before any text is seen.
constexpr double kWeight = 0.02, kRare = 0.001;

void AddNoun(datakit::Morphology& m, const std::u32string& word, tag::Id id, double weight)
{
    AddMorpheme(m, word, Tags(id), word.size() == 1 ? f_n_cm : 0, weight);
}

// 생각하 + 지 may be written 생각지, behind a stop like ㄱ.
void MarkShortForms(datakit::Morphology& m, const std::u32string& noun)
{
    constexpr std::u32string_view kStops = U"ㄱㄷㅂㅅ";
    if (kStops.find(FinalOf(noun.back())) != kStops.npos)
        for (const char* ending : {"지", "다"})
            m.morphemes[Utf8(noun) + ending].pos |= p_sho;
}

using Words = std::unordered_set<std::u32string>;

// What stands in <territory type="KR">대한민국</territory> and its like.
void AddNames(datakit::Morphology& m, std::string_view locale, const AuthoredWords& authored)
{
    ForEachLine(locale, [&](std::string_view line) {
        for (const std::string_view element : {"<territory ", "<exemplarCity>", "<language "})
        {
            const std::size_t start = line.find(element);
            if (start == line.npos)
                continue;
            line.remove_prefix(line.find('>', start) + 1);
            const std::u32string name = Characters(line.substr(0, line.find('<')));
            if (name.size() > 1 && IsHangul(name) && !authored.words.contains(Utf8(name)) && !authored.ignored.contains(Utf8(name)))
                AddMorpheme(m, name, p_nq, 0, kWeight);
        }
    });
}

}

// Lines as "국가:國家:", the usual characters first.
SinoKorean ReadSinoKorean(std::string_view hanja)
{
    SinoKorean words;
    ForEachLine(hanja, [&](std::string_view line) {
        const std::size_t first = line.find(':'), second = line.find(':', first + 1);
        if (!line.starts_with('#') && second != line.npos)
            words[Characters(line.substr(0, first))].push_back(Characters(line.substr(first + 1, second - first - 1)));
    });
    return words;
}

void AddGeneralWords(datakit::Morphology& m, const GeneralSources& sources, const AuthoredWords& authored)
{
    const std::vector<Entry> entries = ReadEntries(sources.words);
    const auto isNew = [&](const std::u32string& word) {
        return !authored.words.contains(Utf8(word)) && !authored.ignored.contains(Utf8(word));
    };
    Words nouns, adjectives;  // the nouns that make adjectives
    for (const Entry& entry : entries)
        if (IsOneOf(kNouns, entry.number) || (IsOneOf(kCounters, entry.number) && entry.word.size() > 1))
            nouns.insert(entry.word);

    for (const std::u32string& noun : nouns)
        // 사회적 is 사회 + 적.
        if (isNew(noun) && !(noun.size() > 2 && noun.back() == U'적' && nouns.contains(noun.substr(0, noun.size() - 1))))
            AddNoun(m, noun, tag::NCN, kWeight);

    for (const Entry& entry : entries)
        for (const WordClass& kind : kStems)
        {
            if (kind.number != entry.number || entry.word.size() < 2)
                continue;
            const std::u32string stem = entry.word.substr(0, entry.word.size() - 1);  // without 다
            std::u32string noun;
            for (const std::u32string_view suffix : kVerbSuffixes)
                if (stem.size() > suffix.size() + 1 && stem.ends_with(suffix))
                    noun = stem.substr(0, stem.size() - suffix.size());
            if (authored.stems.contains(Utf8(stem)))
                continue;
            if (authored.ignored.contains(Utf8(noun)))
                continue;
            if (!noun.empty() && (nouns.contains(noun) || sources.sinoKorean.contains(noun)))
            {
                AddNoun(m, noun, kind.tag == tag::PVG ? tag::NCA : tag::NCS, isNew(noun) ? kWeight : kRare);
                MarkShortForms(m, noun);
                if (kind.tag == tag::PAA)
                    adjectives.insert(noun);
            }
            else
            {
                AddStem(m, stem, kind.tag, stem.back() == U'하' ? std::u32string_view(U"여") : kind.irregular, kWeight);
                if (stem.size() > 2 && stem.back() == U'하')
                    MarkShortForms(m, stem.substr(0, stem.size() - 1));
            }
        }

    for (const Entry& entry : entries)
        // 급격히 is 급격 + 히.
        if (entry.number == kAdverbs && isNew(entry.word) && !(entry.word.back() == U'히' && adjectives.contains(entry.word.substr(0, entry.word.size() - 1))))
            AddMorpheme(m, entry.word, p_mdg, 0, kWeight);
    AddNames(m, sources.locale, authored);
}

}
