// The real dictionaries: data/korean/morphology/examples.txt has sentences, and what the
// tagger must make of them.
#include "datakit/korean/readable.h"
#include "korean/text/codes/hangul_codes.h"
#include "korean/text/ktagger/ktagger.h"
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
