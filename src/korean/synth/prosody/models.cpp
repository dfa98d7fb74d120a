/*
 * Loads a set of trees and phone tables for each speaker the voice has, and answers lookups in
 * them. The trees remain in the file's bytes and are handed out as spans, while the tables are
 * read into vectors and searched by their phones. All sets are in g_models, so references and
 * spans taken from there must not be used beyond the next load or unload.
 */
#include "korean/synth/prosody/models.h"

#include "korean/text/types/engine_record.h"
#include "util/byte_reader.h"

#include <cstdlib>
#include <cstring>
#include <string>

namespace qlv::korean {

namespace {

using ModelsOfSpeakers = std::array<CProsodyModels, kSpeakers>;
ModelsOfSpeakers g_models;

// A count and as many records, sorted by their phones.
template<class Record>
bool LoadTable(const DataFiles& files, const std::string& name, std::vector<Record>& records)
{
    const auto bytes = files(name);
    std::uint32_t count = 0;
    if (!bytes)
        return false;
    util::CByteReader in(*bytes);
    return in.Read(count) && in.Read(count, records);
}

// Binary search, so the file must hold its records in the order of `compare`. The key is compared
// with the start of each record, which is why `phones` has to stay the first member.
template<class Record>
const Record* Find(const std::vector<Record>& records, const PhoneKey& phones, int (*compare)(const void*, const void*))
{
    if (records.empty())
        return nullptr;
    return static_cast<const Record*>(std::bsearch(phones.data(), records.data(), records.size(), sizeof(Record), compare));
}

}

int H_Compare(const void* left, const void* right)
{
    // The keys have no closing zero, so the length must bound the comparison. A zero inside a key
    // ends it early: what follows no longer counts.
    return std::strncmp(static_cast<const char*>(left), static_cast<const char*>(right), std::tuple_size_v<PhoneKey>);
}

int UV_Compare(const void* left, const void* right) { return H_Compare(left, right); }

bool CProsodyModels::Load(const DataFiles& files, int speaker)
{
    const std::string number = std::to_string(speaker);
    std::optional<CFileBytes> file = files("korprd.bin" + number);
    if (!file)
        return false;
    // Kept in the member before anything is taken from it, since the trees below are only spans.
    m_file = std::move(*file);
    util::CByteReader in(m_file);
    // The file begins with 58 numbers: four block sizes, then 51 offsets of duration trees and 3
    // of pitch trees. The four blocks follow in the order of the sizes. Offsets aren't checked
    // here; From gives an empty tree for one that lies outside.
    std::array<std::uint32_t, 4> sizes{};
    for (std::uint32_t& size : sizes)
        if (!in.Read(size))
            return false;
    for (std::uint32_t& tree : m_durationTrees)
        if (!in.Read(tree))
            return false;
    for (std::uint32_t& tree : m_pitchTrees)
        if (!in.Read(tree))
            return false;
    return in.Take(sizes[0], m_hVoicing) && in.Take(sizes[1], m_vowelVoicing) && in.Take(sizes[2], m_durations) &&
           in.Take(sizes[3], m_pitch) && LoadTable(files, "VH.tbl" + number, m_voicedH) &&
           LoadTable(files, "VV.tbl" + number, m_whispered);
}

int CProsodyModels::CountOfVoicedH(const PhoneKey& phones) const
{
    const VoicedH* const found = Find(m_voicedH, phones, H_Compare);
    return found ? found->count : 0;
}

float CProsodyModels::RatioOfWhispered(const PhoneKey& phones) const
{
    const WhisperedVowel* const found = Find(m_whispered, phones, UV_Compare);
    return found ? found->ratio : 0;
}

int LoadKorProsodyData(const DataFiles& files)
{
    // Filled apart from g_models, which takes the sets over only when each valid speaker has
    // loaded. Speakers the voice lacks keep an empty set, and SpeakerOfModels leads away from
    // those.
    ModelsOfSpeakers models;
    for (int speaker = 0; speaker < kSpeakers; ++speaker)
        if (valid_speaker[speaker] && !models[static_cast<std::size_t>(speaker)].Load(files, speaker))
            return error_msg("운율모델 파일을 열 수 없습니다."), 0;
    g_models = std::move(models);
    return 1;
}

void UnLoadKorProsodyData() { g_models = {}; }

int SpeakerOfModels(int speaker)
{
    return speaker >= 0 && speaker < kSpeakers && valid_speaker[speaker] ? speaker : 0;
}

const CProsodyModels& GetProsodyModels(int speaker) { return g_models[static_cast<std::size_t>(SpeakerOfModels(speaker))]; }

}
