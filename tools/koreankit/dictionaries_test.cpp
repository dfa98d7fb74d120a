// The real dictionaries: examples.txt in the folders of data/korean have sentences, and what
// the engine must make of them.
#include "datakit/korean/ks_to_utf8.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/parser.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "koreankit/morphology_source.h"
#include "koreankit/reading.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace qlv;
using namespace qlv::korean;

namespace {

// Borrows the eojeols.
TaggedList Analyse(KTaggerInstance& tagger, const std::string& text, EojList& eojeols)
{
    std::string sentence;
    for (const std::string& word : langkit::SplitWords(text))
    {
        eojeols.emplace_back().start = sentence.size();
        sentence += Ks(word) + ' ';
    }
    TaggedList morphs;
    GetKoreanTaggingResult(tagger, sentence, eojeols, morphs, nullptr);
    return morphs;
}

std::string Tag(KTaggerInstance& tagger, const std::string& text)
{
    EojList eojeols;
    const TaggedList morphs = Analyse(tagger, text, eojeols);
    std::string tags;
    for (std::size_t i = 0; i < morphs.size(); ++i)
    {
        if (i > 0)
            tags += morphs[i].eojeol == morphs[i - 1].eojeol ? "+" : " ";
        tags.append(datakit::Utf8(morphs[i].text)).append("_").append(morphs[i].tag);
    }
    return tags;
}

// The numbers of heads.
std::string Parse(KTaggerInstance& tagger, const std::string& text)
{
    EojList eojeols;
    std::string heads;
    for (const ParsedEojeol& eojeol : GetKoreanParsingResult(Analyse(tagger, text, eojeols)))
        heads += (heads.empty() ? "" : " ") + std::to_string(eojeol.head + 1);
    return heads;
}

std::vector<langkit::SourceLine> Examples(const std::string& folder)
{
    std::vector<langkit::SourceLine> examples;
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(QLV_KOREAN_SOURCES "/" + folder + "/examples.txt"))
        examples.insert(examples.end(), section.lines.begin(), section.lines.end());
    EXPECT_FALSE(examples.empty()) << folder;
    return examples;
}

}

TEST(KoreanDictionaries, TagTheExamples)
{
    ASSERT_EQ(LoadKTaggerEngine(FilesIn(QLV_KOREAN)), 1);
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    for (const langkit::SourceLine& line : Examples("morphology"))
        EXPECT_EQ(Tag(*tagger, line.left), line.right) << "examples.txt, line " << line.number;
    EndKTaggerEngine();
}

TEST(KoreanDictionaries, ParseTheExamples)
{
    ASSERT_TRUE(LoadKTaggerEngine(FilesIn(QLV_KOREAN)) && LoadParserEngine(FilesIn(QLV_KOREAN)));
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    for (const langkit::SourceLine& line : Examples("grammar"))
        EXPECT_EQ(Parse(*tagger, line.left), line.right) << line.left;
    EndParserEngine();
    EndKTaggerEngine();
}

TEST(KoreanDictionaries, ReadTheExamples)
{
    using namespace koreankit;
    ASSERT_TRUE(LoadKTaggerEngine(FilesIn(QLV_KOREAN)) && LoadParserEngine(FilesIn(QLV_KOREAN)) && LoadPronData(FilesIn(QLV_KOREAN)));
    for (const langkit::SourceLine& line : Examples("pronunciation"))
        EXPECT_EQ(Comparable(ReadText(line.left)), Comparable(PhonesOf(line.right))) << line.left;
    UnLoadPronData();
    EndParserEngine();
    EndKTaggerEngine();
}

TEST(KoreanDictionaries, TellWhereASourceIsWrong)
{
    using Sources = koreankit::MorphologySources;
    struct Case { const char* why; std::string Sources::*file; const char* text; };
    const Case cases[] = {
        {"no such tag", &Sources::words, "[NCX]\n"},
        {"an ending without a tag", &Sources::endings, "[endings]\n고 = vaip\n"},
        {"no such condition", &Sources::endings, "[endings]\n고 = ECS w\n"},
        {"nothing but brackets", &Sources::particles, "[particles]\n(이) = JX\n"},
        {"two particles of which one is none", &Sources::particles, "[two particles]\n에 = 는\n"},
        {"no such section", &Sources::connections, "[beside]\n"},
        {"half an exception", &Sources::connections, "[exceptions]\n그_NPP = never\n"},
        {"half a rule", &Sources::rules, "[before]\n이_JCS = 이_JCC\n"},
    };
    for (const Case& c : cases)
    {
        Sources sources;
        sources.*c.file = c.text;
        EXPECT_THROW(koreankit::CompileMorphology(sources), std::runtime_error) << c.why;
    }
}
