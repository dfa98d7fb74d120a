// The sample voice of recorded diphones as the build made it, through all steps from text to
// speech.
#include "config/config.h"
#include "unitkit/reader.h"
#include "unitsel/service.h"
#include "unitsel/service/audio/audio.h"
#include "unitsel/service/engine.h"

#include <qlv/qlv.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <random>
#include <string>
#include <vector>

using namespace qlv;

namespace {

// Starts the engine with the sample voice for each test and shuts it down afterwards, so settings
// of one test don't reach the next. The constructor uses EXPECT because the ASSERT macros return,
// which a constructor can't do with them.
class UnitVoices : public testing::Test
{
protected:
    UnitVoices()
    {
        EXPECT_EQ(QLVSetVoice(0, QLV_VOICES, '/', "en", "US", "M", 2), 0u);
        EXPECT_EQ(QLVInitialize(), 0u);
    }
    ~UnitVoices() override { QLVFinalize(); }

    // Seconds between the first and the last loud sample.
    static double Speak(const std::string& text)
    {
        std::vector<std::int16_t> speech;
        std::array<std::int16_t, QLV_BLOCK_SAMPLES> block;
        EXPECT_EQ(QLVInputText(text.c_str()), 0u);
        std::uint32_t result;
        // Blocks count only with QLV_OK; other results up to QLV_CHUNK_END carry on without sound.
        // A higher result ends the loop as an error, which the check below reports.
        while ((result = QLVSynthesize(block.data())) != QLV_TEXT_DONE && result <= QLV_CHUNK_END)
            if (result == QLV_OK)
                speech.insert(speech.end(), block.begin(), block.end());
        EXPECT_EQ(result, QLV_TEXT_DONE) << text;
        const auto isLoud = [](int sample) { return std::abs(sample) > 500; };
        const auto first = std::ranges::find_if(speech, isLoud);
        // base() points one behind the last loud sample. If nothing is loud, `first` is the end
        // and `last` the beginning, and the result is 0 rather than a negative time.
        const auto last = std::find_if(speech.rbegin(), speech.rend(), isLoud).base();
        return last > first ? static_cast<double>(last - first) / QLVGetSamplingRate() : 0;
    }
};

}

TEST_F(UnitVoices, SpeakAsLongAsPeopleDo)
{
    struct Case { const char* text; double least, most; };
    // Each range is in seconds and wide enough for different units to be chosen. Punctuation alone
    // must stay silent, so its range is exactly 0.
    for (const Case& c : {Case{"Hello, world.", 0.7, 1.7}, {"Her words were worth a yearning.", 1.3, 2.6}, {"Oh!", 0.1, 0.5}, {"?!...", 0, 0}})
    {
        const double seconds = Speak(c.text);
        EXPECT_GE(seconds, c.least) << c.text;
        EXPECT_LE(seconds, c.most) << c.text;
    }
    const char* const text = "The committee will meet again on Thursday.";
    const double usual = Speak(text);
    QLVVoiceControl(100, 100, 50);
    EXPECT_GT(Speak(text), 1.5 * usual);
    constexpr std::uint32_t k60Percent = 0, k200Percent = 4;
    QLVSetSpeechSpeed(k60Percent);
    // The new speed replaces the earlier control instead of adding to it. If the text usually
    // takes 2 s, 60 percent must give about 3.3 s, give or take 0.4; on top of half the speed it
    // would be 6.7 s. Likewise 200 percent must give about 1 s, whatever was set before.
    EXPECT_NEAR(Speak(text), usual / 0.6, 0.2 * usual);
    QLVSetSpeechSpeed(k200Percent);
    EXPECT_NEAR(Speak(text), usual / 2, 0.1 * usual);
}

// What voices are cut from: whole phrases, with the pauses around them.
TEST(UnitVoiceReader, KnowsWherePhrasesEnd)
{
    unitkit::CReader reader(QLV_VOICES, "en_US");
    std::string read;
    for (const unitkit::ReadPhrase& phrase : reader.Read("Yes, he did. Did he?"))
    {
        // Words are set apart by a blank, but pauses stick to the word before them. The number
        // behind each phrase is its end: 1 at the comma, 2 at the full stop and 3 at the question
        // mark.
        for (const unitkit::ReadPhone& phone : phrase.phones)
            read += (phone.begins_word && phone.name != "_" ? " " : "") + phone.name;
        read += std::to_string(phrase.end) + ' ';
    }
    EXPECT_EQ(read, "_ yehs_1 _ hhiy dihd_2 _ dihd hhiy_3 ");
}

// One voice speaks several texts at once, each as if it were alone.
TEST(UnitVoiceTasks, DontDisturbEachOther)
{
    // This test drives the engine without the fixture, so it brings its own configuration and puts
    // the former one back at the end.
    config::CConfig config{nullptr};
    config::CConfig* const former = config::SetArbiterConfig(&config);
    constexpr const char* kTexts[] = {"Hello, world.", "How many of them are there?", "The bridge was closed, but nobody told us.", "No!"};
    // Reads a task to its end, which is a part of 0 bytes, and deletes it. A task must not be used
    // after this.
    const auto hear = [](TTSTask* task) {
        std::vector<char> audio, part(10000);
        while (const std::int32_t bytes = FetchAudioPart(task, part.data(), 10000))
            audio.insert(audio.end(), part.begin(), part.begin() + bytes);
        DeleteTask(task);
        return audio;
    };
    const auto start = [](const char* text) {
        TTSTask* const task = CreateTask();
        EXPECT_EQ(SetTaskText(task, text), 0);
        EXPECT_EQ(StartTask(task), 0);
        return task;
    };
    ASSERT_EQ(CreateEngine("", QLV_VOICES "/qlv_en_US_M02.am/belib", "", 4), 0);
    char speaker[8] = "";
    GetSpeakers(speaker);
    EXPECT_STREQ(speaker, "M02");
    // What each text sounds like when its task is finished before the next one starts; the rounds
    // below are measured against it.
    std::vector<std::vector<char>> alone;
    for (const char* text : kTexts)
        alone.push_back(hear(start(text)));
    for (int round = 0; round < 5; ++round)
    {
        // All tasks are started before the first is read, so the later ones are under way while
        // nobody fetches their audio. Any state they shared could show up as a difference in the
        // bytes.
        std::vector<TTSTask*> tasks;
        for (const char* text : kTexts)
            tasks.push_back(start(text));
        for (std::size_t i = 0; i < tasks.size(); ++i)
            EXPECT_TRUE(hear(tasks[i]) == alone[i]) << kTexts[i];
    }
    // Equal results would prove nothing if all were empty. The long sentence must have more than
    // twice the audio of the short one, which no empty result can fulfil.
    EXPECT_GT(alone[2].size(), 2 * alone[0].size());
    ReleaseEngine();
    config::SetArbiterConfig(former);
}

// Requests may come from anywhere. A host that has heard enough cuts them short.
TEST_F(UnitVoices, SurviveHostileRequests)
{
    using namespace unitsel;
    constexpr const char* kNames[] = {"pitch", "rate", "volume", "duration_modifier", "pitch_modifier", "alt", "pruning", "exclude", "domain", "wDomain",
                                      "wJF0", "WTarget", "WJoin", "bPenalty", "NormalizeTargetCost", "smooth_factor", "trim", "sent_end_silence",
                                      "sent_mid_silence", "max_sil_duartion", "sil_duration", "chunking", "unitid", "trim_left", "trim_right", "contour", "duration",
                                      "id", "name", "sil", "time", "strength", "src", "background", "visemes", "level", "type", "lang", "alias", "alphabet", "writeDebugXML"};
    // Limits of number types, things that aren't numbers, wrong units, paths and half-finished
    // lists. None holds a quote, an ampersand or a less-than sign, so the markup around them stays
    // intact.
    constexpr const char* kValues[] = {"0", "1", "-1", "32767", "-32768", "4294967295", "99999999999", "1e38", "-1e38", "nan", "inf", "", "x-loud", "500ms", "-5ms",
                                       "(0%,0) (50%,1e9)", "(0%,120) (100%,200)", "hh|ax|l|ow1|,", "/dev/zero", "../../../etc/passwd", "*", "true", "1 2 3 4 5 6 7 8 9"};
    constexpr const char* kElements[] = {"ph", "diphone", "break", "audio", "mark", "phrase", "emphasis", "prosody", "div", "phoneme", "voice"};
    // The fixed seed makes each run send the same requests, so that a failure can be repeated.
    // Plain remainders are used because the results of the standard distributions differ between
    // libraries.
    std::mt19937 random(1);
    const auto pick = [&random](const auto& list) { return std::string(list[random() % std::size(list)]); };
    const auto attributes = [&] {
        std::string text;
        // Up to three attributes, and the same name may come twice.
        for (unsigned i = random() % 4; i > 0; --i)
            text += " " + pick(kNames) + "=\"" + pick(kValues) + "\"";
        return text;
    };
    std::size_t samples = 0, all = 0;
    // The first function counts 16-bit samples and reports all bytes as taken. The last one
    // returns 0 from 10 million samples on, which is 625 s at 16 kHz, so that an enormous pause or
    // duration doesn't hold up the test.
    const CustomAudioPlugin plugin = {[](void* user, const void*, std::uint32_t bytes, const AudioFormat*) {
                                          *static_cast<std::size_t*>(user) += bytes / 2;
                                          return bytes;
                                      },
                                      [](void*, std::uint32_t, void*, long) {},
                                      [](void* user) { return static_cast<int>(*static_cast<std::size_t*>(user) < 10'000'000); }};
    for (int request = 0; request < 300; ++request)
    {
        std::string xml = "<speak><s lang=\"en-us\"" + attributes() + ">";
        for (unsigned i = random() % 12; i > 0; --i)
        {
            const std::string element = pick(kElements);
            xml += "<" + element + attributes() + ">";
            // About half of the elements hold a word with given phones, so that there is something
            // to say. The list of phones ends in a comma in only one case of three.
            if (random() % 2)
                xml += "<div text=\"w\"><phoneme alphabet=\"custom\" alias=\"hh|ax|l|ow1|" + std::string(random() % 3 ? "" : ",") + "\">w</phoneme></div>";
            xml += "</" + element + ">";
        }
        // Starts again for each request, because the limit in the plugin holds for a single one.
        samples = 0;
        IPort* const port = openTtSPort(kCustomAudio, nullptr, 16000, 0);
        portSetCustomAudioPlugin(port, &plugin, &samples);
        portSetParameter(port, "Voice-Name", "en_US_M02");
        xml += "</s></speak>";
        portSendXml(port, xml.c_str(), static_cast<int>(xml.size()));
        closePort(port);
        all += samples;
    }
    // An engine that turned everything down would survive, too. The sum asks for more than 3333
    // samples per request on average, about 0.2 s.
    EXPECT_GT(all, 1'000'000u) << "most of them say something";
}
