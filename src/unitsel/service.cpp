/*
 * Answers the calls of an engine that has no units: CreateEngine fails with a code, no task is
 * made, and a caller's fetch loop ends at once, finished and without audio.
 */
#include "unitsel/service.h"

using namespace qlv::unitsel;

std::int32_t CreateEngine(const char*, const char*, const char*, std::int32_t) { return kServiceNoUnits; }
std::int32_t ReleaseEngine() { return 0; }
TTSTask* CreateTask() { return nullptr; }
std::int32_t SetTaskOption(TTSTask*, const char*, const char*) { return kTaskUnknownOption; }
std::int32_t SetTaskText(TTSTask*, const char*) { return kTaskNoMemory; }
std::int32_t StartTask(TTSTask*) { return kTaskQueueFull; }
void StopTask(TTSTask*) {}
void DeleteTask(TTSTask*) {}
std::int32_t IsTaskFinished(TTSTask*) { return 1; }
std::int32_t FetchAudio(TTSTask*, void*) { return 0; }
std::int32_t FetchAudioPart(TTSTask*, void*, std::int32_t) { return 0; }
