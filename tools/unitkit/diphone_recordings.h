// Reads the diphones that a speaker of Festival recorded: one file holds each of them as
// filters, pitch mark by pitch mark, and what remains of the sound when they are taken off.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace qlv::unitkit {

using Spectrum = std::array<float, 12>;  // cepstrum without the loudness

struct DiphoneRecording
{
    std::string name;  // "k-ae", or "s_-_t" for both within a syllable
    std::vector<std::int16_t> samples;
    std::vector<std::uint32_t> marks;  // samples; from one period before the start on
    std::vector<Spectrum> spectra;     // at each mark
    std::size_t middle = 0;            // the mark where the phones meet
};

constexpr std::uint32_t kDiphoneRate = 16000;

// Throws std::runtime_error for a file that it can't read.
std::vector<DiphoneRecording> ReadDiphoneRecordings(const std::filesystem::path& file);

}
