// The procedural front end of mainland Mandarin: reads the sentence of the global front
// end and writes its labels into the label store of the LABEL_ functions. A test may
// define CHINESE_SetAPIs itself instead of linking the module.
#pragma once

#include "analyzer/language.h"

namespace qlv::mandarin {

constexpr std::uint32_t kWrongLanguage = 11000;
constexpr std::uint32_t kAlreadyInitialized = 11001;
constexpr std::uint32_t kNoMemory = 11002;
constexpr std::uint32_t kNothingToSpeak = 11100;

}

QLV_C_BEGIN

void CHINESE_SetAPIs(FrontEndTable* table);

QLV_C_END
