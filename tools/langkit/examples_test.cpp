// Every data/LOCALE/examples.txt: sentences, and the words that the language's patterns
// must make of them.
#include "frontend/text/test_words.h"
#include "langkit/language_source.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <fstream>
#include <iterator>

using namespace qlv;

TEST(Examples, AreReadAsWritten)
{
    int count = 0;
    for (const auto& folder : std::filesystem::directory_iterator(QLV_DATA))
    {
        std::ifstream file(folder.path() / "examples.txt");
        if (!file)
            continue;
        const std::filesystem::path path = folder.path();
        const datakit::Chunks chunks = datakit::CompileLanguage(std::span(&path, 1), 1);
        const auto chunk = [&](frontend::DataTag tag) { return std::span(chunks.at(static_cast<std::uint32_t>(tag))); };
        frontend::CTokenPattern patterns;
        frontend::CDFA reader;
        frontend::CLexicon lexicon;
        ASSERT_EQ(patterns.Load(chunk(frontend::DataTag::Patterns)), 0u);
        ASSERT_TRUE(lexicon.Load(chunk(frontend::DataTag::Lexicon)));
        reader.Load(chunk(frontend::DataTag::Normalizer));

        const std::string source{std::istreambuf_iterator<char>(file), {}};
        for (const datakit::SourceSection& section : datakit::ReadSource(source))
            for (const datakit::SourceLine& line : section.lines)
            {
                EXPECT_EQ(frontend::WordsOf(line.left, patterns, reader, lexicon), line.right) << path << ", line " << line.number;
                ++count;
            }
    }
    EXPECT_GT(count, 0);
}
