// Makes a voice of recorded units for the Korean concatenative engine. No free recordings of
// Korean exist, so that a statistical voice reads the sentences:
//
//     build-korean-voice DICTIONARIES TEXT VOICE SPEAKER OUTPUT [SENTENCES]
//
// DICTIONARIES is the folder that build-korean fills; OUTPUT gets a copy of them and the voice's
// own files. VOICE is the path that the files of the statistical voice begin with, which is a
// woman's. SPEAKER is "woman", or "man" for her voice made lower and darker.
#include "config/config.h"
#include "datakit/korean/prosody_models.h"
#include "datakit/files.h"
#include "korean/synth/prosody/generation.h"
#include "korean/synth/prosody/models.h"
#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/ktagger.h"
#include "korean/text/parser/tables.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/sentence/sentences.h"
#include "korean/text/sentence/text_analysis.h"
#include "koreanvoice/inventory_maker.h"
#include "koreanvoice/prosody_learner.h"
#include "koreanvoice/reading_text.h"
#include "util/region_file.h"

#include <algorithm>
#include <atomic>
#include <exception>
#include <filesystem>
#include <iostream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>

using namespace qlv;
using namespace qlv::koreanvoice;

namespace {

// The steps of the engine before its search for units, so that the voice has just what the search
// will ask for.
class CPlanner
{
public:
    explicit CPlanner(const std::string& dictionaries)
    {
        config::SetArbiterConfig(&m_config);
        datakit::KoreanFiles prosody;
        datakit::WriteProsodyFiles(datakit::FlatProsody(), prosody);
        const korean::DataFiles files = korean::FilesIn(dictionaries);
        if (!korean::LoadKTaggerEngine(files) || !korean::LoadParserEngine(files) || !korean::LoadPronData(files) ||
            !korean::LoadKorProsodyData(datakit::InMemory(prosody)))
            throw std::runtime_error("a dictionary is missing in " + dictionaries);
    }

    void Plan(const std::string& text, std::vector<PlannedSentence>& sentences)
    {
        korean::InitTextData(m_engine, korean::Ks(text), 0, false);
        korean::TextResult result;
        korean::UPList phrases;
        while ((result = korean::TextAnalysis(m_engine, phrases)) != korean::TextResult::Done)
        {
            if (result == korean::TextResult::Unreadable)
                continue;
            PlannedSentence sentence;
            sentence.records = korean::ProsodyGeneration(phrases, m_engine);
            sentence.phrases = std::move(phrases);
            sentence.sentenceClass = sentence.records.back().phone;
            sentence.units = korean::BuildUnitStreamFromPro(sentence.records, {});
            if (sentence.units.size() > 2)
                sentences.push_back(std::move(sentence));
        }
        korean::CloseTextData(m_engine);
    }

private:
    config::CConfig m_config{nullptr};  // which the engine asks for its silences
    korean::TTSThread m_engine;
};

recording::Manner MannerOf(std::string_view speaker)
{
    if (speaker == "woman")
        return {};
    if (speaker == "man")
        return {.lower = 60, .darker = 0.06f};
    throw std::runtime_error("the speaker is a woman or a man");
}

std::vector<CutSentence> ReadAll(const std::string& voice, const recording::Manner& manner, const std::vector<PlannedSentence>& sentences)
{
    std::vector<CutSentence> cut(sentences.size());
    std::atomic<std::size_t> next = 0;
    std::exception_ptr error;
    std::atomic_flag hasFailed;
    const auto work = [&] {
        try
        {
            CSpeaker speaker(voice, manner);
            for (std::size_t i; (i = next++) < sentences.size();)
                cut[i] = ReadAndCut(speaker, sentences[i]);
        }
        catch (...)
        {
            if (!hasFailed.test_and_set())
                error = std::current_exception();
        }
    };
    {
        std::vector<std::jthread> threads;
        for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i)
            threads.emplace_back(work);
    }
    if (error)
        std::rethrow_exception(error);
    return cut;
}

void Build(const std::string& dictionaries, const char* text, const std::string& voice, const recording::Manner& manner,
           const std::filesystem::path& output, std::size_t count)
{
    const auto sentencesText = util::CRegionFile::ReadText(text);
    if (!sentencesText)
        throw std::runtime_error(std::string(text) + " can't be read");
    std::vector<PlannedSentence> sentences;
    CPlanner planner(dictionaries);
    for (const std::string& sentence : ChooseSentences(*sentencesText, count))
        planner.Plan(sentence, sentences);

    const std::vector<CutSentence> cut = ReadAll(voice, manner, sentences);
    datakit::KoreanFiles files;
    MakeInventory(cut, files);
    CProsodyLearner learner;
    for (std::size_t i = 0; i < cut.size(); ++i)
        learner.Add(sentences[i], cut[i].spoken);
    datakit::WriteProsodyFiles(learner.Learn(), files);

    std::filesystem::create_directories(output / "table");
    for (const auto& dictionary : std::filesystem::recursive_directory_iterator(dictionaries))
        if (dictionary.is_regular_file())
            datakit::CopyFile(dictionary, output / std::filesystem::relative(dictionary, dictionaries));
    for (const auto& [name, bytes] : files)
        datakit::SaveFile(output / name, bytes);
}

}

int main(int argc, char** argv)
try
{
    if (argc != 6 && argc != 7)
    {
        std::cerr << "usage: build-korean-voice DICTIONARIES TEXT VOICE SPEAKER OUTPUT [SENTENCES]\n";
        return 2;
    }
    constexpr std::size_t kSentences = 1500;
    Build(argv[1], argv[2], argv[3], MannerOf(argv[4]), argv[5], argc == 7 ? std::stoul(argv[6]) : kSentences);
}
catch (const std::exception& error)
{
    std::cerr << "build-korean-voice: " << error.what() << "\n";
    return 1;
}
