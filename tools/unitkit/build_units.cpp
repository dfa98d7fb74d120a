// Builds a voice of recorded units as its voice.txt tells, see data/README.md:
//
//     build-units en_US_M02 data/units/en_US_M02/voice.txt PACKAGES_FOLDER VOICES_FOLDER
//
// The language's own files must be in the folder of voices already.
#include "datakit/control_file.h"
#include "datakit/files.h"
#include "unitkit/joined_diphones.h"
#include "unitkit/prosody_trees.h"
#include "unitkit/sentences.h"
#include "unitkit/spoken_units.h"
#include "unitsel/service/languages.h"
#include "util/byte_reader.h"
#include "util/locale.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <future>
#include <span>
#include <thread>

using namespace qlv;

namespace {

// So that all voices are as loud as the language's own.
float GainFor(const datakit::UnitVoice& voice)
{
    constexpr double kLoudness = 2700;

    // Both begin at 1, so that a voice without samples doesn't divide by 0. Among many samples the
    // extra one has no weight.
    double sum = 1, count = 1;
    // The stores hold bytes, two for each sample. An odd one at the end is left out.
    for (const datakit::AudioStore& store : voice.stores)
        for (std::size_t i = 0; i + 1 < store.bytes.size(); i += 2, ++count)
            sum += std::pow(util::Load<std::int16_t>(&store.bytes[i]), 2.0);
    // A voice whose root mean square is 1350 gets a gain of 2.
    return static_cast<float>(kLoudness / std::sqrt(sum / count));
}

// The voice needs its name and all its sound by now: the variant is cut from the name, and the
// gain is measured in the stores.
datakit::ControlFile MakeConfig(const std::string& locale, const datakit::UnitVoice& voice)
{
    // The places are fixed: "en_US" gives "en" and "US", and "en_US_M02" leaves "M02" behind the
    // locale and its underscore. A language code of three letters would be cut wrongly.
    datakit::ControlFile file{.language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str())),
                              .properties = {{"_DB_name", voice.name}, {"_synthesis_type", "UC_T"}, {"_locale", locale},
                                             {"_language", locale.substr(0, 2)}, {"_country", locale.substr(3)},
                                             {"_variant", voice.name.substr(locale.size() + 1)}, {"version", "1.0"}}};
    file.parameters.m_sampling_rate = voice.sampleRate;
    file.parameters.m_gain = GainFor(voice);
    file.parameters.m_speeds = {0.6f, 0.8f, 1, 1.5f, 2, 2.5f, 3, 3.5f, 4};  // both as ratios, unlike in other voices
    file.parameters.m_pitch = 1;
    file.parameters.m_leading_silence = 10;   // milliseconds in front of what is louder than
    file.parameters.m_voicing_threshold = 100;
    return file;
}

std::vector<std::string> ReadWords(const std::filesystem::path& file)
{
    // What comes later in the file is not read, so the words that matter most belong at its
    // beginning.
    constexpr std::size_t kMost = 5000;

    std::ifstream in(file);
    std::vector<std::string> words;
    for (std::string word; words.size() < kMost && in >> word;)
        words.push_back(word);
    if (words.empty())
        throw std::runtime_error("there are no words in " + file.string());
    return words;
}

// All phrases, spoken on all cores.
std::vector<recording::Recording> Speak(const std::string& voice, _eTypeLanguage language, const std::vector<unitkit::ReadPhrase>& phrases)
{
    // Made in full size before the threads start: each of them writes only to the places that it
    // drew, so no lock is needed, and a recording has the index of its phrase.
    std::vector<recording::Recording> recordings(phrases.size());
    std::atomic<std::size_t> next = 0;
    const auto work = [&] {
        // One speaker for each thread, since it gathers labels and states while it speaks.
        recording::CSpeaker speaker(voice, {.language = language, .slower = 1, .quieter = 1});
        // The counter gives each index to one thread only. It ends above the number of phrases,
        // because each thread draws one index too many before it stops.
        for (std::size_t i; (i = next++) < phrases.size();)
        {
            std::vector<std::string> labels;
            for (const unitkit::ReadPhone& phone : phrases[i].phones)
                labels.push_back(phone.label);
            recordings[i] = speaker.Speak(labels);
        }
    };
    std::vector<std::future<void>> workers;
    // hardware_concurrency may return 0 when it doesn't know the number of cores.
    for (unsigned i = 0; i < std::max(std::thread::hardware_concurrency(), 1u); ++i)
        workers.push_back(std::async(std::launch::async, work));
    // get() throws again what a worker threw, such as a voice that can't be loaded. The other
    // futures then wait for their threads when they are destroyed. They were declared last and so
    // go first, while the phrases, the counter and the recordings that the threads use still
    // exist.
    for (std::future<void>& worker : workers)
        worker.get();
    return recordings;
}

// What the language's own voice reads, and how that sounds.
struct Reading
{
    // Both lists have the same length and order: recordings[i] is how phrases[i] sounds.
    std::vector<unitkit::ReadPhrase> phrases;
    std::vector<recording::Recording> recordings;
};

Reading ReadAloud(const unitkit::VoiceSource& facts, const std::string& locale, const std::filesystem::path& words, const std::filesystem::path& voices)
{
    unitkit::CReader reader(voices, locale);
    // Lets MakeSentences find out which phones a text would have, by the same reader that reads
    // the chosen sentences afterwards.
    const auto phonesOf = [&reader](const std::string& text) {
        std::vector<std::string> names;
        for (const unitkit::ReadPhrase& phrase : reader.Read(text))
            for (const unitkit::ReadPhone& phone : phrase.phones)
                names.push_back(phone.name);
        return names;
    };
    std::vector<unitkit::ReadPhrase> phrases;
    for (const std::string& sentence : unitkit::MakeSentences(ReadWords(words), facts.sentences, phonesOf))
        std::ranges::move(reader.Read(sentence), std::back_inserter(phrases));

    // Checked before anything is spoken, so that a phone missing in voice.txt stops the build
    // early and by its name.
    for (const unitkit::ReadPhrase& phrase : phrases)
        for (const unitkit::ReadPhone& phone : phrase.phones)
            if (std::ranges::find(facts.phones, phone.name, &datakit::UnitPhone::name) == facts.phones.end())
                throw std::runtime_error("[phones] lacks \"" + phone.name + '"');

    const auto language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale.c_str()));
    std::vector<recording::Recording> recordings = Speak(voices / ("qlv_" + locale + "_f00"), language, phrases);
    return {std::move(phrases), std::move(recordings)};
}

// For voices without diphones: their units come from the same recordings that the trees learn
// from.
datakit::UnitVoice CutUnits(const unitkit::VoiceSource& facts, const Reading& reading)
{
    unitkit::CUnitCutter cutter(facts);
    for (std::size_t i = 0; i < reading.phrases.size(); ++i)
        cutter.Add(reading.phrases[i], reading.recordings[i]);
    return cutter.Finish();
}

unitkit::CProsodyTrees LearnProsody(const unitkit::VoiceSource& facts, const Reading& reading)
{
    const auto& [phrases, recordings] = reading;
    unitkit::CProsodyTrees trees(facts.phones, facts.rise);
    for (std::size_t begin = 0, end = 0; end < phrases.size(); begin = end)
    {
        // Phrases that a comma joins are learned from together. If three phrases end with a comma,
        // a comma and a full stop, `end` goes from 0 to 3 and all of them make one group. A comma
        // after the very last phrase ends the group too, because nothing follows.
        while (phrases[end++].end == unitsel::PAUSE_comma && end < phrases.size())
            continue;
        trees.Add(std::span(phrases).subspan(begin, end - begin), std::span(recordings).subspan(begin, end - begin));
    }
    return trees;
}

// The mean of logarithms, as pitch is heard in ratios: 100 and 200 Hz give 141 and not 150. Units
// without a pitch in their middle don't count, and if there are no others the result is 1.
double MeanPitch(const datakit::UnitVoice& voice)
{
    double sum = 0, count = 0;
    for (const datakit::Unit& unit : voice.units)
        if (unit.f0Middle > 0)
        {
            sum += std::log(unit.f0Middle);
            ++count;
        }
    return std::exp(sum / std::max(count, 1.0));
}

void Build(const std::string& name, const std::filesystem::path& source, const std::filesystem::path& packages, const std::filesystem::path& voices)
{
    // "en_US_M02" belongs to the locale "en_US", which the list of languages knows as "en-US".
    const std::string locale = name.substr(0, name.rfind('_'));
    std::string code = locale;
    std::ranges::replace(code, '_', '-');
    const std::uint8_t language = unitsel::languageIDFromString(code.c_str());
    const unitkit::VoiceSource facts = unitkit::ReadVoiceSource(source, language);
    const Reading reading = ReadAloud(facts, locale, source.parent_path() / facts.words, voices);
    const unitkit::CProsodyTrees trees = LearnProsody(facts, reading);
    datakit::UnitVoice voice = facts.diphones.empty() ? CutUnits(facts, reading)
                                                      : unitkit::MakeDiphoneVoice(facts, unitkit::ReadDiphoneRecordings(packages / facts.diphones));
    // Added behind what the voice already holds: a voice of diphones brings its distances between
    // phones in the same list.
    std::ranges::move(trees.LearnDurations(), std::back_inserter(voice.files));
    // The trees learn from the language's own voice, but diphones come from another speaker. The
    // mean pitch of their units goes along, so the units must be finished first. Units that were
    // cut from the reading itself pass 0.
    std::ranges::move(trees.LearnLogF0(facts.diphones.empty() ? 0 : MeanPitch(voice)), std::back_inserter(voice.files));
    voice.files.push_back({"attributes", datakit::ToBytes(facts.options)});
    // Set before the voice and its configuration are written, because MakeConfig takes the variant
    // from the name.
    voice.name = name;
    voice.language = language;

    const std::filesystem::path folder = voices / ("qlv_" + name + ".am") / "belib";
    // Makes the folders above it as well, and doesn't mind those that exist from an earlier build.
    std::filesystem::create_directories(folder / "data/voices");
    datakit::SaveFile(folder / "data/voices" / (name + ".vbk"), datakit::WriteUnitVoice(voice));
    datakit::SaveFile(folder / "cfg", datakit::WriteControlFile(MakeConfig(locale, voice)));
    datakit::CopyFile(voices / ("qlv_" + locale + ".lng"), folder / "lng");
}

}

int main(int argc, char** argv)
{
    if (argc != 5)
    {
        std::fprintf(stderr, "usage: build-units LOCALE_VOICE VOICE_FILE PACKAGES_FOLDER VOICES_FOLDER\n");
        // 2 for a wrong call, 1 for a build that failed.
        return 2;
    }
    try
    {
        Build(argv[1], argv[2], argv[3], argv[4]);
    }
    catch (const std::exception& e)
    {
        std::fprintf(stderr, "%s: %s\n", argv[2], e.what());
        return 1;
    }
    return 0;
}
