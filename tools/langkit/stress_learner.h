// Learns from words with known stress which letter of others is stressed.
#pragma once

#include "datakit/byte_writer.h"
#include "frontend/words/word_stress.h"

#include <cstddef>
#include <span>

namespace qlv::langkit {

struct StressedWord
{
    frontend::CWordStress::Letters letters;
    std::size_t stressed = 0;  // the place of one
    std::size_t accent = 0;    // as in CWordStress::kMarks
};

// What frontend::CWordStress loads. The same words always give the same.
datakit::Bytes LearnStress(std::span<const StressedWord> words);

}
