// What a speaker's files know about rhythm and melody, one set for each speaker of the voice:
//
//   korprd.binN   decision trees: which ㅎ is voiced, which vowel is whispered, how long each
//                 phone lasts, how the pitch moves through a syllable
//   VH.tblN       sounds around a ㅎ that is voiced
//   VV.tblN       sounds around a vowel that is whispered
#pragma once

#include "korean/text/codes/data_files.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::korean {

using PhoneKey = std::array<char, 3>;    // phones in a row

struct VoicedH
{
    PhoneKey phones;                     // before the ㅎ, behind it and behind that
    char unused;
    std::int32_t count;
};

struct WhisperedVowel
{
    PhoneKey phones;                     // the vowel in the middle
    char unused[5];
    float ratio;
};

class CProsodyModels
{
public:
    static constexpr std::size_t kPhones = 51, kVowelClasses = 3;

    bool Load(const DataFiles& files, int speaker);

    // Empty for a tree that lies outside the file's.
    std::span<const std::uint8_t> HVoicing() const { return m_hVoicing; }
    std::span<const std::uint8_t> VowelVoicing() const { return m_vowelVoicing; }
    std::span<const std::uint8_t> Duration(std::size_t phone) const { return From(m_durations, m_durationTrees[phone]); }
    std::span<const std::uint8_t> Pitch(std::size_t vowelClass) const { return From(m_pitch, m_pitchTrees[vowelClass]); }

    int CountOfVoicedH(const PhoneKey& phones) const;        // 0 when it isn't listed
    float RatioOfWhispered(const PhoneKey& phones) const;

private:
    using Trees = std::span<const std::uint8_t>;
    static Trees From(Trees trees, std::uint32_t offset) { return trees.subspan(offset < trees.size() ? offset : trees.size()); }

    CFileBytes m_file;
    Trees m_hVoicing, m_vowelVoicing, m_durations, m_pitch;
    std::array<std::uint32_t, kPhones> m_durationTrees{};
    std::array<std::uint32_t, kVowelClasses> m_pitchTrees{};
    std::vector<VoicedH> m_voicedH;
    std::vector<WhisperedVowel> m_whispered;
};

// 1 when all speakers that the voice has were loaded, else 0; none stays loaded then.
int LoadKorProsodyData(const DataFiles& files);
void UnLoadKorProsodyData();

// A text may name speakers that the voice doesn't have: they speak as the first one.
int SpeakerOfModels(int speaker);
const CProsodyModels& GetProsodyModels(int speaker);

// Their first three characters, as strcmp would.
int H_Compare(const void* left, const void* right);
int UV_Compare(const void* left, const void* right);

}
