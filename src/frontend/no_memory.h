// The steps of a front end have codes of their own for it.
#pragma once

#include "frontend/labels/label.h"
#include "frontend/utterance.h"

#include <cstdint>

namespace qlv::frontend {

constexpr bool IsLackOfMemory(std::uint32_t result)
{
    return result == kLabelNoMemory || result == kLabelNoPhoneticString || result == kUtteranceNoMemory;
}

}
