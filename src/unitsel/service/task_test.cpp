#include "unitsel/service/task.h"

#include "inventory/inventory.h"

#include <gtest/gtest.h>

#include <array>
#include <memory>
#include <string>

using namespace qlv::unitsel;

namespace {

struct Deleter
{
    void operator()(TTSTask* task) const { DeleteTask(task); }
};

std::string Describe(const TTSTask* task, int option = 0)
{
    char names[3][24], values[3][200];
    char* namePointers[] = {names[0], names[1], names[2]};
    char* valuePointers[] = {values[0], values[1], values[2]};
    EXPECT_EQ(GetTaskOptionOpen(), 3);
    EXPECT_EQ(GetTaskOptionPair(task, namePointers, valuePointers), 0);
    EXPECT_EQ(GetTaskOptionClose(), 0);
    return std::string(names[option]) + ": " + values[option];
}

}

TEST(Task, ReadsOptions)
{
    struct Case { const char* name; const char* value; std::int32_t result; const char* description; };
    const Case cases[] = {
        {"Accept", "audio/raw;coding=opus;samplerate=16000;bitrate=32000;speedrate=1.5;f0rate=0.9", 0,
         "coding=opus;bitrate=32000;samplerate=16000;speedrate=1.50;f0rate=0.90"},
        {"Accept", "*/*;q=0.8", 0, "coding=pcm;bitrate=24000;samplerate=24000;speedrate=1.50;f0rate=0.90"},
        {"Accept", "audio/raw;coding=o", 0, "coding=opus;bitrate=24000;samplerate=24000;speedrate=1.50;f0rate=0.90"},
        {"Accept", "audio/raw; coding=opus;speedrate=1", 0, "coding=pcm;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=0.90"},
        {"accept-language", "AUDIO/RAW;CODING=SILK;f0rate=1,5;", 0, "coding=silk;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=1.00"},
        {"Accept", "audio/mpeg;coding=opus", kTaskBadAccept, "coding=silk;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=1.00"},
        {"Accept", "audio/raw;samplerate=-1;bitrate", 0, "coding=pcm;bitrate=24000;samplerate=-1;speedrate=1.00;f0rate=1.00"},
        {"Accept", "", 0, "coding=pcm;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=1.00"},
        {"Accept", "audio/raw;coding=wav;=x", 0, "coding=pcm;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=1.00"},
        {"Acc", "*/*", kTaskUnknownOption, nullptr},
        {"Voice", "", kTaskUnknownOption, nullptr},
    };
    const std::unique_ptr<TTSTask, Deleter> task(CreateTask());
    EXPECT_EQ(Describe(task.get()), "Content-Type: audio/raw;coding=pcm;bitrate=24000;samplerate=24000;speedrate=1.00;f0rate=1.00");
    for (const Case& c : cases)
    {
        EXPECT_EQ(SetTaskOption(task.get(), c.name, c.value), c.result) << c.value;
        if (c.description)
        {
            EXPECT_EQ(Describe(task.get()), std::string("Content-Type: audio/raw;") + c.description) << c.value;
        }
    }
    EXPECT_STREQ(EngineOutputType[task->coding], "pcm");
}

TEST(Task, ReadsContentTypes)
{
    struct Case { const char* value; std::int32_t result; ContentType type; };
    for (const Case& c : {Case{"text/plain;charset=utf-8", 0, CONTENT_plain}, {"application/json", 0, CONTENT_json},
                          {"text", 0, CONTENT_plain}, {"", 0, CONTENT_json}, {"text/html", kTaskBadContentType, CONTENT_json},
                          {"text/plain;charset=latin1", kTaskBadContentType, CONTENT_plain},
                          {"text/plain;charset=latin1;charset=UTF", 0, CONTENT_plain},
                          {"text/plain; charset=latin1", 0, CONTENT_plain}, {"text/plainer", kTaskBadContentType, CONTENT_json}})
    {
        const std::unique_ptr<TTSTask, Deleter> task(CreateTask());
        EXPECT_EQ(SetTaskOption(task.get(), "Content-Type", c.value), c.result) << c.value;
        EXPECT_EQ(task->contentType, c.type) << c.value;
    }
}

TEST(Task, KnowsTheInventorysSpeaker)
{
    const std::unique_ptr<TTSTask, Deleter> task(CreateTask());
    char speaker[10] = "x";
    GetSpeakers(speaker);
    EXPECT_STREQ(speaker, "x");
    EXPECT_EQ(Describe(task.get(), 1), "speaker: NONE");
    EXPECT_EQ(Describe(task.get(), 2), "x-tts-inventory-version: ");

    g_TTS_Inventory.variant = "M02";
    g_TTS_Inventory.locale = "en_US";
    EXPECT_EQ(SetTaskOption(task.get(), "speaker", "M02"), 0);
    EXPECT_EQ(SetTaskOption(task.get(), "speaker", "m02"), kTaskNoSpeaker);
    GetSpeakers(speaker);
    EXPECT_STREQ(speaker, "M02");
    GetLanguage(speaker);
    EXPECT_STREQ(speaker, "en_US");
    EXPECT_EQ(Describe(task.get(), 1), "speaker: M02");
    g_TTS_Inventory.variant = "F01";
    EXPECT_EQ(SetTaskOption(task.get(), "speaker", "anybody"), 0);
    g_TTS_Inventory = {};

    EXPECT_EQ(SetTaskOption(task.get(), "locale", "0123456789012345678901234567890123"), 0);
    EXPECT_STREQ(task->locale, "0123456789012345678901234567890");
}
