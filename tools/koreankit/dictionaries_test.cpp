// The real dictionaries: data/korean/morphology/examples.txt has sentences, and what the
// tagger must make of them.
#include "datakit/korean/readable.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
#include "koreankit/morphology_source.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>
#include <string>

using namespace qlv;
using namespace qlv::korean;

namespace {

std::string Tag(KTaggerInstance& tagger, const std::string& text)
{
    std::string sentence;
    EojList eojeols;
    for (const std::string& word : langkit::SplitWords(text))
    {
        eojeols.emplace_back().start = sentence.size();
        sentence += Ks(word) + ' ';
    }
    TaggedList morphs;
    GetKoreanTaggingResult(tagger, sentence, eojeols, morphs, nullptr);
    std::string tags;
    for (std::size_t i = 0; i < morphs.size(); ++i)
    {
        if (i > 0)
            tags += morphs[i].eojeol == morphs[i - 1].eojeol ? "+" : " ";
        tags.append(datakit::Utf8(morphs[i].text)).append("_").append(morphs[i].tag);
    }
    return tags;
}

}

TEST(KoreanDictionaries, TagTheExamples)
{
    ASSERT_EQ(LoadKTaggerEngine(FilesIn(QLV_KOREAN)), 1);
    std::ifstream file(QLV_EXAMPLES);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    const std::unique_ptr<KTaggerInstance> tagger = CreateKTaggerInstance();
    int examples = 0;
    for (const langkit::SourceSection& section : langkit::ReadSource(text))
        for (const langkit::SourceLine& line : section.lines)
        {
            EXPECT_EQ(Tag(*tagger, line.left), line.right) << "examples.txt, line " << line.number;
            ++examples;
        }
    EXPECT_GT(examples, 0);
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
