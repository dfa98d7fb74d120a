// Every data/LOCALE/examples.txt: sentences, and the words that the language must make of
// them. It is the language itself that works here, not a plain one with its data.
#include "config/config.h"
#include "datakit/files.h"
#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/text/devanagari.h"
#include "frontend/text/test_words.h"
#include "lang/factory.h"
#include "langc/compile.h"
#include "langkit/language_folders.h"
#include "langkit/source.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <memory>
#include <string>
#include <vector>

#include <unistd.h>

using namespace qlv;
using namespace qlv::frontend;

namespace {

class CExampleReader
{
public:
    explicit CExampleReader(const std::filesystem::path& folder)
    {
        const std::string locale = folder.filename();
        std::string file = std::filesystem::temp_directory_path() / "examples-XXXXXX";
        close(mkstemp(file.data()));
        const datakit::Bytes data = langc::CompileLocale(locale, std::span(&folder, 1));
        datakit::SaveFile(file, data);

        _sTypeModelFiles files;
        files.m_lng = file;
        const auto languageData = std::make_shared<CLanguageData>();
        EXPECT_EQ(languageData->Load(files.Open(config::FileType::LanguageData)), 0u);
        std::filesystem::remove(file);

        m_context.data = languageData;
        m_context.language = langkit::LanguageOf(locale);
        EXPECT_EQ(lang::Create(m_language, m_context, m_context.language), 0u);
        m_language->_SetPhonemeInfo();
        EXPECT_EQ(m_language->_Load(), 0u);
    }

    // The words of the text, which counts as one sentence.
    std::string Read(const std::string& text)
    {
        constexpr std::uint32_t (ILinguisticProcess::*kSteps[])() = {
            &ILinguisticProcess::PreTokenize,  &ILinguisticProcess::Tokenize,  &ILinguisticProcess::PostTokenize,
            &ILinguisticProcess::PreNormalize, &ILinguisticProcess::Normalize, &ILinguisticProcess::PostNormalize,
        };

        CUtterance& utterance = m_context.utterance;
        CGenericSteps generic(m_context, *m_language);
        utterance.SetUtterance(text.data(), text.size());
        SetWholeSentence(utterance, text.size());
        std::string words;
        for (const auto step : kSteps)
        {
            std::uint32_t result = (m_language.get()->*step)();
            if (result == kStepNotHandled)
                result = (generic.*step)();
            if (result != 0 && result != kStepNotHandled)
                words = "error " + std::to_string(result) + " ";
        }
        words += WordsIn(utterance);
        m_language->Reset();
        utterance.CleanSentence();
        return words;
    }

private:
    Context m_context;
    std::unique_ptr<ILanguageDependent> m_language;
};

std::vector<std::filesystem::path> FoldersWithExamples()
{
    std::vector<std::filesystem::path> folders;
    for (const auto& folder : std::filesystem::directory_iterator(QLV_DATA))
        if (std::filesystem::exists(folder.path() / "examples.txt"))
            folders.push_back(folder.path());
    return folders;
}

class Examples : public testing::TestWithParam<std::filesystem::path> {};

}

TEST_P(Examples, AreReadAsWritten)
{
    CExampleReader reader(GetParam());
    int count = 0;
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(GetParam() / "examples.txt"))
        for (const langkit::SourceLine& line : section.lines)
        {
            EXPECT_EQ(reader.Read(line.left), WriteInIT3(line.right)) << GetParam().filename() << ", line " << line.number;
            ++count;
        }
    EXPECT_GT(count, 0);
}

INSTANTIATE_TEST_SUITE_P(In, Examples, testing::ValuesIn(FoldersWithExamples()),
                         [](const auto& folder) { return folder.param.filename().string(); });
