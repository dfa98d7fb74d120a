// The decision trees of a voice, walked as they lie in its file. A tree is a row of nodes: a
// question, what follows when the answer is no, what follows when it is yes.
//
//   question   1 byte     1 N FFFFF S    N numeric, F number of the feature
//              2 or 8     numeric: the limit in the second and third of them, high byte first;
//                         yes up to it
//                         otherwise: a bit for each value that answers yes, S for value 64
//              2          size of the part for no
//   answer     begins with a 0 bit
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace qlv::korean {

enum class QuestionSize : std::size_t
{
    Short = 3,  // without the size of the part for no. Values up to 14,
    Long = 9,   // or up to 64
};

// A damaged tree gives no answer.
std::optional<std::uint8_t> CARTClass(std::span<const std::uint8_t> tree, std::span<const int> features, QuestionSize size);
std::optional<std::uint16_t> CART(std::span<const std::uint8_t> tree, std::span<const int> features);
std::optional<std::array<std::int16_t, 10>> VCART(std::span<const std::uint8_t> tree, std::span<const int> features);

}
