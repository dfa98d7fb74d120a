// The languages of this folder, for the factory.
#pragma once

#include "frontend/language_maker.h"

#include <span>

namespace qlv::asian {

extern const std::span<const frontend::LanguageMaker> kLanguages;

}
