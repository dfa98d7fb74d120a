// Writes the packed file of a unit-selection voice (".vbk").
#pragma once

#include "datakit/byte_writer.h"

#include <array>
#include <cstdint>
#include <string>
#include <utility>
#include <vector>

namespace qlv::datakit {

// Of the phones' properties.
constexpr std::uint32_t kPhoneVoiced = 1, kPhoneVowel = 2, kPhonePlosive = 4, kPhoneNasal = 8, kPhoneDental = 16,
                        kPhoneFricative = 32, kPhonePalatal = 64, kPhoneR = 128, kPhoneSilence = 256;

struct UnitPhone
{
    std::string name;
    std::uint32_t properties = 0;
    std::uint8_t language = 7;  // en-us; Korean is 118
    std::uint8_t alphabet = 5;  // what front ends write
};

// One recorded diphone. Times are samples of its store.
struct Unit
{
    std::uint16_t left = 0, right = 0;  // phones
    std::uint32_t store = 0;
    std::uint32_t start = 0, middle = 0, end = 0;  // `middle`: where the phones meet

    // Ascending: one period before the start, the start, ..., the end. May be empty.
    std::vector<std::uint32_t> marks = {};
    std::vector<bool> voiced = {};  // for each mark

    // Units that follow each other in a recording have numbers that do; between recordings
    // one is left out.
    std::uint32_t number = 0;
    std::uint16_t f0Start = 0, f0Middle = 0, f0End = 0;  // Hz, up to 1023; 0 where unvoiced
    std::uint16_t leftDuration = 0, rightDuration = 0;   // milliseconds of each half
    std::uint16_t beforeLeft = 0xFFFF, leftContext = 0xFFFF, rightContext = 0xFFFF, afterRight = 0xFFFF;  // phones around
    std::array<std::uint8_t, 16> prosody = {};  // see TProsodicInfo
    float cost = 0;
    bool deprecated = false;
    std::uint8_t domain = 0;

    // Only in full records.
    std::uint16_t sentence = 0;  // from 1, in "bnames"
    std::uint8_t part = 0;
    std::array<float, 12> leftSpectrum = {}, rightSpectrum = {};
};

struct AudioStore
{
    Bytes bytes;  // 16-bit samples at the voice's rate, or an Ogg Opus file
};

struct UnitVoice
{
    std::string name;
    std::uint32_t id = 1;
    std::uint32_t sampleRate = 16000;  // with Opus stores 48000
    std::uint32_t language = 7;
    bool isMale = false;
    std::vector<UnitPhone> phones = {};
    std::vector<Unit> units = {};  // in any order
    std::vector<AudioStore> stores = {};
    std::vector<std::pair<std::string, Bytes>> files = {};  // "domains", "attributes", "phonedist", ...
    std::vector<std::pair<std::string, Bytes>> clips = {};  // sounds by name; one again is a variant

    bool hasFullRecords = false;  // with spectra; else records are packed, and so are marks
    std::string key = {};         // scrambles all when it isn't empty; up to 20 bytes
};

// Throws std::runtime_error for a voice that the format can't hold.
Bytes WriteUnitVoice(const UnitVoice& voice);

}
