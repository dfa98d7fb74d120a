#include "korean/uc.h"

using namespace qlv::korean;

std::uint32_t _UC_Initialize() { return kUcNotLoaded; }
void _UC_Finalize() {}
void _UC_Stop() {}
std::uint32_t _UC_Synthesize(std::int16_t*, const char*) { return kUcTextRefused; }
void DUDUD_KOREAN_InitializeSilenceData() {}
