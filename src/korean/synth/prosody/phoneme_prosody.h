// What the waveform side gets of a sentence: a record for each phone and each pause.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace qlv::korean {

struct PhonemeProsody
{
    char phone = 0;                             // see phones.h. The first record is a '$', the last one '$', '?' or '!'
    std::array<std::int32_t, 3> f0Pos{};        // where the pitch targets lie, ms
    std::int32_t duration = 0;                  // ms
    std::int32_t power = 0;                     // 0 for breaks
    std::array<std::int32_t, 3> f0{};           // start, middle and end, Hz; 0 none
    float speedRatio = 1;                       // 1 unchanged, as the next two
    float volumeRatio = 1;
    std::array<float, 3> pitchRatio = {1, 1, 1};
    std::int32_t speaker = 0;
    std::int32_t wordPos = 0;                   // 0 inside a word, 1 first, 2 last; 100 the sentence's edges
    std::int32_t phrasePos = 0;                 // 0 inside a phrase, 1 first, 2 last, 7 both; 100 the sentence's edges
    std::uint16_t cdbItem = 0;                  // of the stored prosody; 0 none
    std::uint8_t style = 0;                     // kind of sentence, 0 to 5
    std::uint8_t unitFlag = 0;
    std::int32_t textStart = 0, textEnd = 0;    // first and last byte of the word in the caller's text
};
static_assert(sizeof(PhonemeProsody) == 80);

using SentenceProsody = std::vector<PhonemeProsody>;

}
