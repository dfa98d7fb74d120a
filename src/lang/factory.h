// Makes the object of each language.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <memory>

namespace qlv::lang {

// Answers 0, kLanguageUnknown or kLanguageNotMade. The object works within the context,
// which must live as long.
std::uint32_t Create(std::unique_ptr<frontend::ILanguageDependent>& object, frontend::Context& context, _eTypeLanguage language);

}
