// The unit-selection engine for callers in C: installed voices, and ports that speak texts
// or markup. A port takes one caller at a time; a null port is answered with success.
//
//     setRootPath(...), initialize(...), loadVoice(...),
//     openTtSPort, portSetCustomAudioPlugin, portSetParameter ..., portSendXml ..., closePort,
//     terminateService
#pragma once

#include "unitsel/service/audio/audio.h"
#include "unitsel/service/port.h"

#include <qlv/export.h>

#include <cstdint>

namespace qlv::unitsel {

// What opens a port's way to the host; the others lead nowhere.
constexpr std::uint32_t kCustomAudio = 7;

// Hosts can read these, but not put a variable of their own in their place.
#define QLV_PROTECTED __attribute__((visibility("protected")))

constexpr int kPortOk = 0;
constexpr int kPortRefused = -1;  // no port, no name, or an unknown operation

}

QLV_C_BEGIN

// Whether the service is started, and for whom.
extern QLV_PROTECTED bool initialized;
extern QLV_PROTECTED const char* appname;

// ---- Service. Loads the modules and finds the voices below the data root; nothing happens
// while it is started.
void initialize(const char* appName);
void terminateService(void);  // unloads all voices; no port may be open

// ---- Voices, in any letter case but for loadVoice and unloadVoice
int loadVoice(const char* name);  // -1 when it is there, 0 when it can't be had
int unloadVoice(const char* name);
std::uint32_t getNumberOfVoices(void);
const char* getVoiceName(int index);
const char* getVoiceLanguage(const char* name);  // null for a voice that isn't installed
const char* getVoiceGender(const char* name);
std::uint32_t getVoiceSRate(const char* name);
bool supportsAudioType(int type);

// The same under the names of an older interface.
const char* getVoiceNameX(int index);
const char* getVoiceLanguageX(const char* name);
const char* getVoiceGenderX(const char* name);
std::uint32_t getVoiceSRateX(const char* name);

// ---- Ports. `initText`, or the file of that name, lists modules and audio settings a line
// each; null stands for all modules.
qlv::unitsel::IPort* openPort(const char* initText);
qlv::unitsel::IPort* openTtSPort(std::uint32_t type, const char* fileName, std::uint32_t sampleRate, std::uint32_t bitRate);
void closePort(qlv::unitsel::IPort* port);
int portSetCustomAudioPlugin(qlv::unitsel::IPort* port, const qlv::unitsel::CustomAudioPlugin* plugin, void* user);

// Setting answers kPortRefused without a port or a name. `value` must not be null.
int portSetParameter(qlv::unitsel::IPort* port, const char* name, const char* value);
int portSetEncoding(qlv::unitsel::IPort* port, const char* encoding);
int portSetBoolParameter(qlv::unitsel::IPort* port, const char* name, bool value);
int portSetIntParameter(qlv::unitsel::IPort* port, const char* name, int value);
int portSetFloatParameter(qlv::unitsel::IPort* port, const char* name, float value);

// Texts that are answered last as long as the port.
const char* portGetParameter(qlv::unitsel::IPort* port, const char* name, const char* otherwise);
bool portGetBoolParameter(qlv::unitsel::IPort* port, const char* name, bool otherwise);
int portGetIntParameter(qlv::unitsel::IPort* port, const char* name, int otherwise);
float portGetFloatParameter(qlv::unitsel::IPort* port, const char* name, float otherwise);

// Speak all before they return. A length above 0 is kept as "Content-Length" and means nothing
// else: a text ends with its zero.
int portSendText(qlv::unitsel::IPort* port, const char* text, int length);
int portSendXml(qlv::unitsel::IPort* port, const char* xml, int length);
int portSendTextFile(qlv::unitsel::IPort* port, const char* path);
int portSendXmlFile(qlv::unitsel::IPort* port, const char* path);
int portSendContent(qlv::unitsel::IPort* port, const char* content, int length, int flags);  // flags: see request_port.h

bool portProcessDone(qlv::unitsel::IPort* port);  // does the next step of a job that is sent to go in steps
int portStop(qlv::unitsel::IPort* port);          // ends the job soon; from any thread
int portReset(qlv::unitsel::IPort* port);

// Milliseconds of speech so far, or minus the code of a job that failed. Stops the port.
std::int64_t portGetAudioDuration(qlv::unitsel::IPort* port);
int portAddLexicon(qlv::unitsel::IPort* port, const char* id, const char* unused);

// One door for several operations: 1 closes the port, 2 sends `argument` with `value` as flags,
// 3 asks whether all is done, 4 resets, 5 sets the audio plugin at `argument` for the user
// `value`, or opens the audio with `argument` when that is 0. Any other answers kPortRefused.
std::int64_t portProxy(qlv::unitsel::IPort* port, int operation, void* argument, unsigned long value);

// Adds a line to a log file in the data root; the message "closePort" deletes it.
void tessa_log(int unused, int level, const char* message);

// ---- For a synthesizer outside the library that speaks in place of the modules
void pelmora_audio_callback(void* port, std::int16_t* samples, unsigned long count);  // at 24 kHz
bool pelmora_is_stopping_callback(void* port);

QLV_C_END
