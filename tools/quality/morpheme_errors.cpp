// morpheme-errors DICTIONARIES SENTENCES [N]: how many morphemes our Korean tagger cuts and
// tags as a treebank does, and the N commonest differences.
//
// DICTIONARIES is a folder that build-korean wrote. SENTENCES has a line for each token, with
// tabs between sentence, number of the token, number of the word between blanks, token, and
// morphemes as "text_TAG+text_TAG". All nouns count as one tag. So do 아 and 어 at the start
// of an ending, 은 and ㄴ, 을 and ㄹ, 음 and ㅁ, and 가 + ㅆ for 가 + 았.
#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <sstream>
#include <string>
#include <vector>

using namespace qlv;
using namespace qlv::korean;

namespace {

using Morphs = std::vector<std::string>;  // "text_TAG"

struct Word
{
    std::string text;
    Morphs morphs;
};
using Sentence = std::vector<Word>;

void ReplaceStart(std::string& text, std::string_view from, std::string_view to)
{
    if (text.starts_with(from))
        text.replace(0, from.size(), to);
}

// What both sides write for the same morpheme.
std::string Normalise(std::string text, std::string_view tag)
{
    static const std::set<std::string_view> kNouns = {"NCA", "NCS", "NCD", "NCN", "NQ"};
    if (kNouns.contains(tag))
        tag = "N";
    if (tag.starts_with('E'))
    {
        ReplaceStart(text, "ㅆ", "었");
        ReplaceStart(text, "아", "어");
        ReplaceStart(text, "았", "었");
        for (const auto& [whole, joined] : {std::pair("은", "ㄴ"), {"을", "ㄹ"}, {"음", "ㅁ"}})
            ReplaceStart(text, whole, joined);
    }
    return text + "_" + std::string(tag);
}

Morphs ReadMorphs(const std::string& analysis)
{
    Morphs morphs;
    std::size_t start = 0;
    for (std::size_t at = 1; at <= analysis.size(); ++at)
    {
        if (at < analysis.size() && analysis[at] != '+')
            continue;
        const std::size_t underline = analysis.rfind('_', at - 1);
        if (underline == std::string::npos || underline <= start || !KomaRsc_IsTagName(analysis.substr(underline + 1, at - underline - 1)))
            continue;
        morphs.push_back(Normalise(analysis.substr(start, underline - start), analysis.substr(underline + 1, at - underline - 1)));
        start = at + 1;
    }
    return morphs;
}

std::vector<Sentence> ReadSentences(std::istream& file)
{
    std::vector<Sentence> sentences;
    std::string line, lastSentence, lastWord;
    while (std::getline(file, line))
    {
        std::istringstream fields(line);
        std::string sentence, token, word, text, analysis;
        for (std::string* field : {&sentence, &token, &word, &text, &analysis})
            std::getline(fields, *field, '\t');
        if (sentence != lastSentence)
            sentences.emplace_back();
        if (sentence != lastSentence || word != lastWord)
            sentences.back().emplace_back();
        lastSentence = sentence;
        lastWord = word;
        Word& last = sentences.back().back();
        last.text += text;
        std::ranges::move(ReadMorphs(analysis), std::back_inserter(last.morphs));
    }
    return sentences;
}

std::size_t Common(const Morphs& a, const Morphs& b)
{
    std::vector<std::size_t> best(b.size() + 1);
    for (const std::string& morph : a)
    {
        std::size_t diagonal = 0;
        for (std::size_t j = 0; j < b.size(); ++j)
        {
            const std::size_t above = best[j + 1];
            best[j + 1] = morph == b[j] ? diagonal + 1 : std::max(best[j], above);
            diagonal = above;
        }
    }
    return best.back();
}

std::string Join(const Morphs& morphs)
{
    std::string text;
    for (const std::string& morph : morphs)
        text += (text.empty() ? "" : "+") + morph;
    return text;
}

// Of one analysis in the tagger's own lists.
Morphs MorphsOf(const Candidate& candidate)
{
    Morphs morphs;
    const char* text = candidate.morphs;
    for (const std::uint8_t tag : candidate.tags)
    {
        const std::string_view morph = text;
        morphs.push_back(Normalise(datakit::Utf8(tg2ks(morph)), TagName[tag]));
        text += morph.size() + 1;
    }
    return morphs;
}

struct Difference
{
    int count = 0;
    std::string example;
};

}

int main(int argc, char** argv)
{
    if (argc < 3)
    {
        std::cerr << "usage: morpheme-errors DICTIONARIES SENTENCES [N]\n";
        return 2;
    }
    std::ifstream file(argv[2]);
    if (!file || !LoadKTaggerEngine(FilesIn(argv[1])))
    {
        std::cerr << "can't read " << (file ? argv[1] : argv[2]) << "\n";
        return 1;
    }
    const std::vector<Sentence> sentences = ReadSentences(file);
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    std::size_t wanted = 0, found = 0, right = 0, reachable = 0, unknown = 0, bytes = 0;
    std::map<std::string, Difference> differences, missing, unknowns;
    std::chrono::steady_clock::duration time{};
    for (const Sentence& sentence : sentences)
    {
        std::string text;
        EojList eojeols;
        for (const Word& word : sentence)
        {
            eojeols.emplace_back().start = text.size();
            text += Ks(word.text) + ' ';
        }
        TaggedList morphs;
        const auto start = std::chrono::steady_clock::now();
        GetKoreanTaggingResult(*tagger, text, eojeols, morphs, nullptr);
        time += std::chrono::steady_clock::now() - start;
        bytes += text.size();

        std::vector<Morphs> ours(sentence.size());
        for (const TaggedMorph& morph : morphs)
            if (morph.eojeol < ours.size())
                ours[morph.eojeol].push_back(Normalise(datakit::Utf8(morph.text), morph.tag));
        for (std::size_t w = 0; w < sentence.size(); ++w)
        {
            const Word& word = sentence[w];
            const std::size_t same = Common(word.morphs, ours[w]);
            wanted += word.morphs.size();
            found += ours[w].size();
            right += same;
            std::size_t most = same;
            if (w < tagger->results.size())
                for (const Candidate& candidate : tagger->results[w])
                    most = std::max(most, Common(word.morphs, MorphsOf(candidate)));
            reachable += most;
            const auto count = [&](std::map<std::string, Difference>& all, const std::string& what) {
                Difference& difference = all[what];
                ++difference.count;
                difference.example = word.text;
            };
            for (const std::string& morph : ours[w])
                if (morph.ends_with("_UNK"))
                    ++unknown, count(unknowns, morph);
            if (same < word.morphs.size())
                count(differences, Join(word.morphs) + " <> " + Join(ours[w]));
            if (most < word.morphs.size())
                count(missing, Join(word.morphs) + " <> " + Join(ours[w]));
        }
    }
    const auto percent = [&](std::size_t part, std::size_t whole) { return 100.0 * static_cast<double>(part) / static_cast<double>(whole); };
    const auto print = [&](const char* title, const std::map<std::string, Difference>& all) {
        std::vector<std::pair<std::string, Difference>> sorted(all.begin(), all.end());
        std::ranges::stable_sort(sorted, std::greater{}, [](const auto& item) { return item.second.count; });
        std::cout << "\n" << title << "\n";
        for (std::size_t i = 0; i < sorted.size() && i < static_cast<std::size_t>(argc > 3 ? std::stoi(argv[3]) : 0); ++i)
            std::cout << sorted[i].second.count << "\t" << sorted[i].second.example << "\t" << sorted[i].first << "\n";
    };
    print("Chosen otherwise", differences);
    print("Not among the candidates", missing);
    print("Unknown", unknowns);
    std::cout << "\nmorphemes as there: " << percent(right, wanted) << " % of theirs, " << percent(right, found) << " % of ours\n"
              << "among the candidates: " << percent(reachable, wanted) << " %\n"
              << "unknown: " << unknown << "\n"
              << "seconds for a megabyte: " << std::chrono::duration<double>(time).count() * 1e6 / static_cast<double>(bytes) << "\n";
}
