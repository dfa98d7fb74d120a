// How the tree that judges single characters answers where a morpheme ends, and what it sees of
// earlier answers.
#pragma once

#include <array>
#include <cstdint>
#include <iterator>

namespace qlv::eastasian {

constexpr std::uint8_t kEndsMorpheme = 0x80;  // above the tag

// What trees see of the last morpheme: the class of the answer that ended it.
constexpr std::uint8_t kFirstClassed = 0x91;
inline constexpr std::array<std::uint8_t, 87> kAnswerClasses = [] {
    struct Row { std::uint8_t answer, tagClass; };
    constexpr Row kRows[] = {
        {0x91, 17}, {0x92, 81}, {0x93, 82}, {0x94, 85}, {0x95, 38}, {0x96, 98}, {0x97, 97},
        {0xA1, 33}, {0xA2, 98}, {0xA3, 97}, {0xA4, 103}, {0xA5, 101}, {0xA6, 38}, {0xA7, 98}, {0xA8, 97}, {0xA9, 103}, {0xAA, 101},
        {0xB1, 49}, {0xB2, 50}, {0xC1, 65},
        {0xD1, 81}, {0xD2, 82}, {0xD3, 83}, {0xD4, 85}, {0xD5, 85},
        {0xE1, 97}, {0xE2, 98}, {0xE3, 97}, {0xE4, 103}, {0xE5, 101}, {0xE6, 81}, {0xE7, 103}};
    std::array<std::uint8_t, 87> classes = {};
    for (const Row& row : kRows)
        classes[row.answer - kFirstClassed] = row.tagClass;
    return classes;
}();

constexpr std::uint8_t ClassOfAnswer(std::uint8_t answer)
{
    return answer >= kFirstClassed && answer - kFirstClassed < std::ssize(kAnswerClasses) ? kAnswerClasses[answer - kFirstClassed] : std::uint8_t{0};
}

}
