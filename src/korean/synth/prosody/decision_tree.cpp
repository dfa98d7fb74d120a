/*
 * Follows a tree directly in the voice's bytes, node by node, until a byte without its top bit
 * begins the answer. The entry points share Walk and differ in how many answer bytes they ask for
 * and how they read them. Damage comes back from Walk as an empty span, which they turn into an
 * empty optional.
 */
#include "korean/synth/prosody/decision_tree.h"

namespace qlv::korean {

namespace {

constexpr std::uint8_t kQuestion = 0x80, kNumeric = 0x40;

std::uint16_t HighFirst(const std::uint8_t* bytes) { return static_cast<std::uint16_t>(bytes[0] << 8 | bytes[1]); }

// Values without a bit answer no: a count may grow beyond them.
bool IsInSet(std::span<const std::uint8_t> question, int value)
{
    // Bits count from the question's end: with nine bytes, value 10 is bit 2 of byte 7, and value
    // 64 is bit 0 of byte 0, beside the feature number. With three bytes, 16 and above answer no.
    const std::size_t last = question.size() - 1;
    const int values = static_cast<int>(last) * 8;
    if (value >= 0 && value < values)
        return question[last - static_cast<std::size_t>(value) / 8] >> value % 8 & 1;
    return value == values && values == 64 && question[0] & 1;
}

// The `answerSize` bytes of the answer; empty for a damaged tree.
std::span<const std::uint8_t> Walk(std::span<const std::uint8_t> tree, std::span<const int> features, std::size_t size,
                                   std::size_t answerSize)
{
    // Each question leads further on, so that this ends.
    while (!tree.empty() && tree[0] & kQuestion)
    {
        const std::size_t feature = tree[0] >> 1 & 31;
        if (tree.size() < size + 2 || feature >= features.size())
            return {};
        // Features are compared as 16 bits: longer counts must not wrap into other answers.
        const int value = features[feature];
        const bool isYes = tree[0] & kNumeric ? value <= static_cast<std::int16_t>(HighFirst(&tree[3]))
                                              : IsInSet(tree.first(size), value);
        // Low byte first, unlike the answers: 05 01 skips 261 bytes. After a no the walk goes on
        // right behind the node.
        const std::size_t skip = isYes ? tree[size] | tree[size + 1] << 8 : 0;
        // The length test above keeps this subtraction from wrapping. At least one byte must
        // remain, since the loop reads tree[0] next.
        if (skip >= tree.size() - size - 2)
            return {};
        tree = tree.subspan(size + 2 + skip);
    }
    return tree.size() < answerSize ? std::span<const std::uint8_t>() : tree.first(answerSize);
}

}

std::optional<std::uint8_t> CARTClass(std::span<const std::uint8_t> tree, std::span<const int> features, QuestionSize size)
{
    const auto answer = Walk(tree, features, static_cast<std::size_t>(size), 1);
    return answer.empty() ? std::nullopt : std::optional(answer[0]);
}

std::optional<std::uint16_t> CART(std::span<const std::uint8_t> tree, std::span<const int> features)
{
    const auto answer = Walk(tree, features, static_cast<std::size_t>(QuestionSize::Long), 2);
    return answer.empty() ? std::nullopt : std::optional(HighFirst(answer.data()));
}

// As an answer begins with a 0 bit, the first of the ten values can't be negative; the others can.
std::optional<std::array<std::int16_t, 10>> VCART(std::span<const std::uint8_t> tree, std::span<const int> features)
{
    std::array<std::int16_t, 10> values;
    const auto answer = Walk(tree, features, static_cast<std::size_t>(QuestionSize::Long), 2 * values.size());
    if (answer.empty())
        return {};
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = static_cast<std::int16_t>(HighFirst(&answer[2 * i]));
    return values;
}

}
