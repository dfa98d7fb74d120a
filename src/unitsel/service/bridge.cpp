#include "unitsel/service/bridge.h"

using namespace qlv::unitsel;

std::int32_t InitializeDiphoneTTS(QLVInventory*, const char*, void*) { return kBridgeNoVoice; }
void ReleaseDiphoneTTS(QLVInventory*) {}
std::int32_t StopDiphoneTTS(IPort*) { return 0; }
std::uint32_t SynthesizeDiphoneTTS(const QLVInventory*, TTSTask*, const char*, void*, std::int32_t, AudioTunnel*)
{
    return kNothingToSpeak;
}
