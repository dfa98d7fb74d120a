// Speaks the text of a task: the front end reads it sentence by sentence, and a request port
// turns each sentence into sound, which the task's sink takes.
#pragma once

#include <qlv/qlv.h>

#include <cstdint>

struct AudioTunnel;
struct TTSTask;

namespace qlv::unitsel {

class IPort;

constexpr std::int32_t kBridgeNoVoice = 5;
constexpr std::uint32_t kNothingToSpeak = 57;

}

QLV_C_BEGIN

// Starts the unit-selection engine for an inventory and loads its voice. 0, kBridgeNoVoice or QLV_NO_MEMORY.
std::int32_t InitializeDiphoneTTS(QLVInventory* inventory, const char* directory, void* unused);
void ReleaseDiphoneTTS(QLVInventory* inventory);

// 0 when all was spoken, kNothingToSpeak, or the code with which the front end gave up.
std::uint32_t SynthesizeDiphoneTTS(const QLVInventory* inventory, TTSTask* task, const char* text, void* scratch,
                                   std::int32_t scratchBytes, AudioTunnel* pcm);

// Ends what the port speaks, from any thread. The port must not be closed meanwhile.
std::int32_t StopDiphoneTTS(qlv::unitsel::IPort* port);

QLV_C_END
