// Latin letters without their accents, for languages that lack them: "Gödel" is read like "Godel".
#pragma once

#include <cstdint>

namespace qlv::util {

// Of small letters. Those without an accent, and other scripts, stay as they are.
std::uint32_t PlainLetter(std::uint32_t letter);

}
