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
constexpr std::int32_t kTaskNoLock = -2;
constexpr std::int32_t kTaskBadContentType = -20;
constexpr std::int32_t kTaskBadAccept = -21;
constexpr std::int32_t kTaskNoSpeaker = -22;
constexpr std::int32_t kTaskUnknownOption = -23;
constexpr std::int32_t kTaskQueueFull = -40;

}

typedef struct TTSTask TTSTask;

QLV_C_BEGIN

// Loads the inventory in `directory` by api::LoadInventory and starts that many workers of
// each kind. 0, one of the kService codes, or a code of the inventory. Name and extra text
// are not read.
std::int32_t CreateEngine(const char* name, const char* directory, const char* extra, std::int32_t workers);
std::int32_t ReleaseEngine(void);

TTSTask* CreateTask(void);  // null when memory runs out
std::int32_t SetTaskOption(TTSTask* task, const char* name, const char* value);
std::int32_t SetTaskText(TTSTask* task, const char* text);
std::int32_t StartTask(TTSTask* task);
void StopTask(TTSTask* task);  // waits until no worker uses the task
void DeleteTask(TTSTask* task);
std::int32_t IsTaskFinished(TTSTask* task);

// Wait until the task has audio or is finished, move it to `buffer` and answer its
// bytes. FetchAudio takes all there is, up to "speedrate" x 8,192,000 bytes;
// FetchAudioPart takes `capacity` bytes at most and leaves the rest for the next call.
std::int32_t FetchAudio(TTSTask* task, void* buffer);
std::int32_t FetchAudioPart(TTSTask* task, void* buffer, std::int32_t capacity);

QLV_C_END
