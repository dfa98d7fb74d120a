#include "datakit/hostile.h"

#include <algorithm>
#include <cstdint>
#include <cstring>
#include <random>
#include <vector>

namespace qlv::datakit {
namespace {

constexpr std::size_t kMostCuts = 4000;
constexpr std::size_t kMostPlaces = 800;

// Odd, so that in a large file too every byte of a word has its turn.
std::size_t StepFor(std::size_t size, std::size_t most)
{
    return 2 * (size / most) + 1;
}

}

void AttackLoader(std::span<const std::byte> file, const Loader& load)
{
    // A copy of exactly the damaged size lets the sanitizer see every overrun.
    const auto attack = [&](std::vector<std::byte> bytes) {
        bytes.shrink_to_fit();
        load(bytes);
    };
    const std::vector<std::byte> sound(file.begin(), file.end());

    attack({});
    for (std::size_t missing = 1; missing < file.size(); missing += StepFor(file.size(), kMostCuts))
        attack({sound.begin(), sound.end() - static_cast<std::ptrdiff_t>(missing)});

    const std::size_t step = StepFor(file.size(), kMostPlaces);
    for (std::size_t at = 0; at < file.size(); at += step)
        for (const int value : {0x00, 0x7F, 0x80, 0xFF})
        {
            std::vector<std::byte> bytes = sound;
            bytes[at] = static_cast<std::byte>(value);
            attack(std::move(bytes));
        }

    for (std::size_t at = 0; at + 4 <= file.size(); at += step)
        for (const std::uint32_t value : {0x7FFFFFFFu, 0xFFFFFFFFu, 0x10000u})
        {
            std::vector<std::byte> bytes = sound;
            std::memcpy(&bytes[at], &value, sizeof value);
            attack(std::move(bytes));
        }

    std::mt19937 random(1);
    for (int round = 0; round < 500 && !file.empty(); ++round)
    {
        std::vector<std::byte> bytes = sound;
        for (int i = 0; i < 4; ++i)
            bytes[random() % bytes.size()] = static_cast<std::byte>(random());
        attack(std::move(bytes));
    }
}

}
