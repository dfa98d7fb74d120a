// The unit-selection engine as a service: each text is a task that workers speak in
// the background while the caller fetches its audio.
//
//     CreateTask, SetTaskOption ..., SetTaskText, StartTask,
//     FetchAudioPart until it answers 0 and IsTaskFinished answers 1,
//     DeleteTask; StopTask comes first when the rest isn't wanted.
//
// A test may define these functions itself instead of linking the service.
#pragma once

#include <qlv/export.h>

#include <cstdint>

namespace qlv::unitsel {

constexpr std::int32_t kServiceNotStarted = -10;
constexpr std::int32_t kServiceNoUnits = -12;
constexpr std::int32_t kTaskNoMemory = -1;
constexpr std::int32_t kTaskInUse = -2;
constexpr std::int32_t kTaskBadContentType = -20;
constexpr std::int32_t kTaskBadAccept = -21;
constexpr std::int32_t kTaskNoSpeaker = -22;
constexpr std::int32_t kTaskUnknownOption = -23;
constexpr std::int32_t kTaskQueueFull = -40;

}

typedef struct TTSTask TTSTask;

QLV_C_BEGIN

// Loads the inventory in `directory` by inventory::LoadInventory and starts that many workers of
// each kind. 0, one of the kService codes, or a code of the inventory. Name and extra text
// are not read. An inventory of another kind starts nothing and answers 0.
std::int32_t CreateEngine(const char* name, const char* directory, const char* extra, std::int32_t workers);
std::int32_t ReleaseEngine(void);  // also ends the tasks that are left

TTSTask* CreateTask(void);  // null when memory runs out
void DeleteTask(TTSTask* task);  // at any time; null is allowed

// Options look like headers of a request. A name needs to begin with one of these only:
//   Content-Type  text/plain or application/json, with "charset=utf-8" at most
//   Accept        audio/raw;coding=opus;samplerate=24000;bitrate=24000;speedrate=1.5;f0rate=0.9
//                 where each part may be missing, and "coding" is pcm, silk or opus
//   locale        any
//   speaker       the inventory's own
std::int32_t SetTaskOption(TTSTask* task, const char* name, const char* value);
std::int32_t SetTaskText(TTSTask* task, const char* text);

// What a reply would say of the task: so many names and values, into buffers of 24 bytes
// for names and of the values' lengths.
std::int32_t GetTaskOptionOpen(void);
std::int32_t GetTaskOptionPair(const TTSTask* task, char* const* names, char* const* values);
std::int32_t GetTaskOptionClose(void);

extern const char* const EngineOutputType[4];  // "pcm", "wav", "silk", "opus"

// After any code but 0 the task is finished and has no audio.
std::int32_t StartTask(TTSTask* task);

// Returns when no worker speaks the task any more. One that still waits for its turn is
// spoken first, so that what came before it must be fetched meanwhile.
void StopTask(TTSTask* task);
std::int32_t IsTaskFinished(TTSTask* task);

// Wait until the task has audio or is finished, move it to `buffer` and answer its
// bytes. FetchAudio takes all there is, up to "speedrate" x 8,192,000 bytes;
// FetchAudioPart takes `capacity` bytes at most and leaves the rest for the next call. It answers
// kTaskNoMemory at the end of a task that lacked the memory for the rest of its text.
std::int32_t FetchAudio(TTSTask* task, void* buffer);
std::int32_t FetchAudioPart(TTSTask* task, void* buffer, std::int32_t capacity);

const char* GetEngineVersion(void);
const char* GetInventoryVersion(void);       // null if it has none
std::int32_t GetLanguage(char* buffer);      // the inventory's locale; writes nothing without one
std::int32_t GetSpeakers(char* buffer);      // its speaker, the same way

QLV_C_END
