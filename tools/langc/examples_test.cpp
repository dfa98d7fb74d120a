// Every data/LOCALE/examples.txt: sentences, and the words that the language must make of
// them; words, and how they must sound. It is the language itself that works here, not a
// plain one with its data.
#include "analyzer/language.h"
#include "config/config.h"
#include "datakit/files.h"
#include "frontend/labels/label.h"
#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/text/devanagari.h"
#include "frontend/text/test_words.h"
#include "frontend/words/word_pieces.h"
#include "lang/factory.h"
#include "langc/compile.h"
#include "langc/sounds.h"
#include "langkit/language_folders.h"
#include "langkit/source.h"
#include "mandarin/analysis/normaliser.h"
#include "mandarin/analysis/number_context.h"
#include "mandarin/gbk.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include <unistd.h>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// A language's data file, until all tests are done.
class CCompiledLanguage
{
public:
    static const std::string& FileOf(const std::filesystem::path& folder)
    {
        static std::map<std::filesystem::path, CCompiledLanguage> compiled;
        return compiled.try_emplace(folder, folder).first->second.m_file;
    }

    explicit CCompiledLanguage(const std::filesystem::path& folder) : m_file(std::filesystem::temp_directory_path() / "examples-XXXXXX")
    {
        close(mkstemp(m_file.data()));
        datakit::SaveFile(m_file, langc::CompileLocale(folder.filename(), std::span(&folder, 1)));
    }
    ~CCompiledLanguage() { std::filesystem::remove(m_file); }
    CCompiledLanguage(const CCompiledLanguage&) = delete;
    CCompiledLanguage& operator=(const CCompiledLanguage&) = delete;

private:
    std::string m_file;
};

class CExampleReader
{
public:
    explicit CExampleReader(const std::filesystem::path& folder)
    {
        const std::string locale = folder.filename();
        _sTypeModelFiles files;
        files.m_lng = CCompiledLanguage::FileOf(folder);
        const auto languageData = std::make_shared<CLanguageData>();
        EXPECT_EQ(languageData->Load(files.Open(config::FileType::LanguageData)), 0u);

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
        SetWholeSentence(utterance);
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

    // Whether some of its letters are read one by one.
    bool Spells(std::string_view word) const
    {
        return !std::ranges::all_of(CutIntoPieces(m_context.data->m_g2p_pronounceability, word, {}), &WordPiece::is_readable);
    }

private:
    Context m_context;
    std::unique_ptr<ILanguageDependent> m_language;
};

// The whole way to sounds.
class CSpeaker
{
public:
    CSpeaker(const std::string& locale, const std::string& file) : m_labels(&m_config), m_language(&m_labels)
    {
        config::SetArbiterConfig(&m_config);
        EXPECT_EQ(m_language.Initialize(langkit::LanguageOf(locale), file.c_str()), 0u);
    }
    ~CSpeaker() { config::SetArbiterConfig(nullptr); }
    CSpeaker(const CSpeaker&) = delete;
    CSpeaker& operator=(const CSpeaker&) = delete;

    // The words of a text of one sentence, and their sounds.
    std::vector<std::pair<std::string, std::string>> Speak(const std::string& text)
    {
        EXPECT_EQ(m_language.InputText(text.data(), text.size()), 0u);
        EXPECT_EQ(m_language.SentenceBreak(), 0u) << text;
        m_language.Process();  // without generated data some end before there are labels
        std::vector<std::pair<std::string, std::string>> words;
        for (const CWord* word = m_language.GetUtterance().m_words.m_first; word; word = word->m_next)
            words.emplace_back(word->m_text, langc::SoundsOf(*word, m_language.GetLanguageData()));
        m_labels.Finalize();
        m_language.Reset();
        return words;
    }

private:
    config::CConfig m_config{nullptr};
    CLabel m_labels;
    analyzer::ILanguage m_language;
};

constexpr const char* kSounds = "sounds";  // the section

std::vector<std::filesystem::path> FoldersWithExamples()
{
    std::vector<std::filesystem::path> folders;
    for (const auto& folder : std::filesystem::directory_iterator(QLV_DATA))
        if (std::filesystem::exists(folder.path() / "examples.txt") && folder.path().filename().string().find('_') != std::string::npos)
            folders.push_back(folder.path());
    return folders;
}

// What the first voice of mainland Mandarin makes of a text, which has a front end of its own.
class CMandarinReader
{
public:
    CMandarinReader()
    {
        _sTypeModelFiles files;
        files.m_lng = CCompiledLanguage::FileOf(std::filesystem::path(QLV_DATA) / "zh_CN");
        EXPECT_EQ(m_data.Load(files.Open(config::FileType::LanguageData)), 0u);
    }
    std::string Read(const std::string& text) const
    {
        CUtterance utterance;
        utterance.SetUtterance(text.data(), text.size());
        SetWholeSentence(utterance);
        std::string normalised, marked;
        mandarin::ChinesePreprocess_Do(normalised, marked, mandarin::CodesOf(mandarin::SettleNumbers(utterance, m_data)));
        std::erase(normalised, mandarin::kMarker);
        return mandarin::Utf8(normalised);
    }

private:
    CLanguageData m_data;
};

// Letters and characters alone, and one way to write what means the same.
std::string Heard(std::string_view text)
{
    constexpr std::pair<std::string_view, std::string_view> kSame[] = {{"至", "到"}, {"幺", "一"}, {"壹", "一"}, {"二百", "两百"}, {"二千", "两千"}};
    constexpr std::uint32_t kFullWidth = U'Ａ' - U'A';
    const std::string simplified = util::SimplifiedText(text);
    std::string heard;
    for (std::string_view rest = simplified; !rest.empty(); rest.remove_prefix(util::FirstBytes(rest).size()))
    {
        std::uint32_t code = util::FirstCharacter(rest).m_code;
        code -= code > kFullWidth ? kFullWidth : 0;
        if (code >= 0x4E00 || (code < 0x80 && util::IsAsciiLetter(static_cast<char>(code))))
            util::AppendCharacter(heard, code);
    }
    for (const auto& [other, usual] : kSame)
        for (std::size_t at = 0; (at = heard.find(other, at)) != heard.npos;)
            heard.replace(at, other.size(), usual);
    return heard;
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
            if (section.title == kSounds)
                break;
            EXPECT_EQ(reader.Read(line.left), WriteInIT3(line.right)) << GetParam().filename() << ", line " << line.number;
            ++count;
        }
    EXPECT_GT(count, 0);
}

// A pattern that moves a sign to its number could do so again with the next one: "7 pm 8 pm", "2022 $7".
TEST_P(Examples, KeepSignsAtTheirNumbers)
{
    constexpr const char* kAmounts[][2] = {{"7€", "8€"}, {"€7", "€8"}, {"$7", "$8"}, {"US$7", "US$8"}, {"USD 7", "USD 8"}, {"7 EUR", "8 EUR"}, {"7 $", "8 $"},
                                           {"7%", "8%"}, {"7 pm", "8 pm"}, {"7:30 PM", "8:30 PM"}, {"2022", "$8"}, {"2022", "€8"}, {"7€", "8"}, {"7 kg", "8 kg"}, {"7°C", "8°C"}};
    CExampleReader reader(GetParam());
    const auto read = [&reader](const std::string& text) {
        std::string words = reader.Read(text);
        std::erase_if(words, [](char c) { return c == ' ' || c == ',' || c == ';' || c == '_'; });
        return words;
    };
    for (const auto& [first, second] : kAmounts)
        EXPECT_EQ(read(std::string(first) + ' ' + second), read(first) + read(second)) << first << " " << second;
}

// Many words come from packages: only a whole language has them.
TEST_P(Examples, SoundAsWritten)
{
    const std::string locale = GetParam().filename(), file = QLV_VOICES "/qlv_" + locale + ".lng";
    if (!std::filesystem::exists(file))
        GTEST_SKIP() << "voice-" << locale << " isn't built";
    CSpeaker speaker(locale, file);
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(GetParam() / "examples.txt"))
        for (const langkit::SourceLine& line : section.lines)
        {
            if (section.title != kSounds)
                break;
            std::string said;
            for (const auto& [word, sounds] : speaker.Speak(line.left))
                said += (said.empty() ? "" : " | ") + sounds;
            EXPECT_EQ(said, line.right) << locale << ", line " << line.number << ": " << line.left << " (as voice-" << locale << " was last built)";
        }
}

TEST(ChineseExamples, HoldForAllVoices)
{
    const std::filesystem::path data = QLV_DATA;
    const CMandarinReader mandarin;
    CExampleReader classes(data / "zh_CN_classes"), taiwan(data / "zh_TW"), cantonese(data / "zh_HK");
    for (const langkit::SourceSection& section : langkit::ReadSourceFile(data / "chinese/examples.txt"))
        for (const langkit::SourceLine& line : section.lines)
        {
            std::set<std::string> right;
            for (std::size_t at = 0, end = 0; end < line.right.size(); at = end + 1)
            {
                end = std::min(line.right.find('|', at), line.right.size());
                right.insert(Heard(line.right.substr(at, end - at)));
            }
            const std::string traditional = util::TraditionalText(line.left);
            for (const auto& [locale, said] : {std::pair{"zh_CN", mandarin.Read(line.left)}, {"zh_CN_classes", classes.Read(line.left)},
                                               {"zh_TW", taiwan.Read(traditional)}, {"zh_HK", cantonese.Read(traditional)}})
                EXPECT_TRUE(right.contains(Heard(said))) << locale << ", line " << line.number << ": " << line.left << " is " << said;
        }
}

// Hosts tell the first voice how digits are read.
TEST(ChineseExamples, LeaveTagsAlone)
{
    const CMandarinReader mandarin;
    EXPECT_EQ(Heard(mandarin.Read("电话[Ph_#]13912345678[/Ph_#]号，#1号")), "电话一三九一二三四五六七八号第一号");
    EXPECT_EQ(Heard(mandarin.Read("［ＤＧ＿＃］１１０［／ＤＧ＿＃］")), "一一零");
}

// Digits and signs in any order, beside words that tell what a number is.
TEST(ChineseExamples, SurviveAnyText)
{
    const std::filesystem::path data = QLV_DATA;
    const CMandarinReader mandarin;
    CExampleReader classes(data / "zh_CN_classes"), taiwan(data / "zh_TW"), cantonese(data / "zh_HK");
    constexpr std::string_view kPieces[] = {"1", "0", "25", "3000", "13812345678", "-", "/", ".", ":", "(", ")", "#", "**", "+", " ", ",", "，", "、", "《", "》", "~", "%", "[DG_#]", "[/DG_#]",
                                            "号", "日", "年", "月", "度", "满", "赛", "电话", "码", "起码", "放假", "后", "位", "线", "和", "日本", "w", "QQ"};
    std::mt19937 random(1);
    for (int round = 0; round < 3000; ++round)
    {
        std::string text;
        for (auto count = 1 + random() % 12; count > 0; --count)
            text += kPieces[random() % std::size(kPieces)];
        for (const std::string& said : {mandarin.Read(text), classes.Read(text), taiwan.Read(text), cantonese.Read(text)})
            for (std::string_view rest = said; !rest.empty(); rest.remove_prefix(util::FirstBytes(rest).size()))
                ASSERT_FALSE(util::FirstCharacter(rest).m_text.empty()) << text;
    }
}

// Headlines are read, abbreviations are spelled.
TEST(Capitals, AreReadAsWords)
{
    struct Case { const char* locale; std::vector<const char*> read; std::vector<const char*> spelled; };
    const Case kCases[] = {
        {"de_DE", {"BLEIBT", "SETZT", "KOMMT"}, {"GPU", "ADHS"}},
        {"fr_FR", {"TEMPS", "PRODUITS", "VRAIMENT"}, {"SNCF"}},
        {"pl_PL", {"PRZEZ", "GDZIE", "WSZYSTKO"}, {"PKB"}},
        {"cs_CZ", {"JSEM", "DNES"}, {"DPH"}},
        {"nb_NO", {"TAKK", "HJEM"}, {"NRK"}},
    };
    for (const Case& c : kCases)
    {
        const CExampleReader reader(std::filesystem::path(QLV_DATA) / c.locale);
        for (const char* word : c.read)
            EXPECT_FALSE(reader.Spells(word)) << word;
        for (const char* word : c.spelled)
            EXPECT_TRUE(reader.Spells(word)) << word;
    }
}

// "Das E-Auto": a letter sounds by itself though it may be silent in words.
TEST_P(Examples, LeaveNoLetterSilent)
{
    CSpeaker speaker(GetParam().filename(), CCompiledLanguage::FileOf(GetParam()));
    std::set<std::string> letters;
    for (char letter = 'a'; letter <= 'z'; ++letter)
        letters.insert({std::string(1, letter), std::string(1, util::AsciiCapital(letter))});
    if (std::filesystem::exists(GetParam() / "letters.txt"))
        for (const langkit::SourceSection& section : langkit::ReadSourceFile(GetParam() / "letters.txt"))
            for (const langkit::SourceLine& line : section.lines)
            {
                if (section.title != "letters")
                    continue;
                const std::vector<std::string> named = langkit::SplitWords(line.left);
                letters.insert(named.begin(), named.end());
            }
    for (const std::string& letter : letters)
        for (const std::string& text : {letter, letter + "-A", "A-" + letter})
        {
            const auto words = speaker.Speak(text);
            EXPECT_FALSE(words.empty()) << text;
            for (const auto& [word, sounds] : words)
                EXPECT_FALSE(sounds.empty()) << word << " in " << text;
        }
}

INSTANTIATE_TEST_SUITE_P(In, Examples, testing::ValuesIn(FoldersWithExamples()),
                         [](const auto& folder) { return folder.param.filename().string(); });
