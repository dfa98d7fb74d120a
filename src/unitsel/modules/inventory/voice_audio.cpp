// What a voice recorded: the sound of units, their pitch marks, and clips by name.
#include "unitsel/modules/inventory/packed_voice.h"

#include "unitsel/service/xml/xstring.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cmath>

namespace qlv::unitsel {
namespace {

using Readers = std::vector<std::unique_ptr<IAudioReader>>;  // by audio store; null where none can read

constexpr std::uint64_t kMarkBits = 11;  // of a packed one

// Bits of a table from the highest one on; those behind its end are 0.
std::uint32_t ReadBits(std::span<const std::byte> table, std::uint64_t at, std::uint64_t count)
{
    std::uint32_t value = 0;
    for (const std::uint64_t end = at + count; at < end; ++at)
    {
        const bool isSet = at / 8 < table.size() && (std::to_integer<unsigned>(table[at / 8]) >> (7 - at % 8) & 1);
        value = value << 1 | isSet;
    }
    return value;
}

}

bool TPackBinDiphoneDB::LoadMarks()
{
    const std::uint32_t flags = m_header.pitchMarkFlags;
    const std::uint64_t count = m_header.pitchMarkCount;
    const std::uint64_t size = flags & TBinVoiceHeader::kNoPitchMarks       ? 0
                               : flags & TBinVoiceHeader::kPackedPitchMarks ? (count * kMarkBits + 7) / 8
                                                                            : count * sizeof(float);
    const std::uint64_t voicingSize = m_header.voicingOffset ? m_header.voicingSize : 0;
    if ((size > 0 && !Has(m_header.pitchMarkOffset, size)) || (voicingSize > 0 && !Has(m_header.voicingOffset, voicingSize)))
        return false;
    // Some voices count a packed table in words of 32 bits, so all of those can hold marks.
    if (size > 0)
        m_marks = m_file.Bytes().subspan(m_header.pitchMarkOffset);
    m_marks = m_marks.first(std::min<std::uint64_t>(m_marks.size(), count * sizeof(std::uint32_t)));
    m_voicing = voicingSize > 0 ? m_file.Bytes().subspan(m_header.voicingOffset, voicingSize) : std::span<const std::byte>();
    return true;
}

bool TPackBinDiphoneDB::LoadStores()
{
    struct StoredStore
    {
        std::uint64_t offset, size;
        std::uint32_t flags, reserved;
    };
    const std::uint64_t count = m_header.audioStoreCount;
    if (!Has(sizeof m_header, count * sizeof(StoredStore)))
        return false;
    for (std::uint64_t i = 0; i < count; ++i)
    {
        const auto store = util::Load<StoredStore>(&m_file.Bytes()[sizeof m_header + i * sizeof(StoredStore)]);
        if (!ReadTable(store.offset, 0, store.flags) || !Has(store.offset, store.size))
            return false;
        m_stores.push_back({store.flags, m_file.Bytes().subspan(store.offset, store.size)});
    }
    return true;
}

void* TPackBinDiphoneDB::startAudioDataRead()
{
    if (m_stores.empty())
        return nullptr;
    auto readers = std::make_unique<Readers>();
    for (const Record& store : m_stores)
        readers->push_back(getAudioReader(store.payload, Key(store.flags), m_header.sampleRate));
    return readers.release();
}

void TPackBinDiphoneDB::endAudioDataRead(void* readers)
{
    delete static_cast<Readers*>(readers);
}

std::uint32_t TPackBinDiphoneDB::fillAudioData(void* instance, double duration, double* margin, std::int16_t* samples,
                                               std::uint32_t capacity, void* readers)
{
    constexpr double kMargin = 1 / 44.1;  // seconds, when no mark says where the period before begins

    *margin = 0;
    const auto* const stores = static_cast<const Readers*>(readers ? readers : m_readers);
    const std::size_t store = m_delegator->getStorageId(instance);
    if (!stores || store >= stores->size() || !(*stores)[store])
        return 0;
    IAudioReader& reader = *(*stores)[store];
    const double start = m_delegator->getStartTime(instance);
    const double end = duration > 0 ? start + duration : m_delegator->getEndTime(instance);
    if (!std::isfinite(start) || !std::isfinite(end))
        return 0;
    float firstMark = 0;
    const bool hasMarks = getInstPitchMarks(instance, &firstMark, 1, nullptr) > 0;
    const double first = std::max(start + (hasMarks ? firstMark : -kMargin), 0.0);
    const double rate = reader.getSampleRate();
    const double from = std::floor(rate * first) / rate;
    *margin = start - from;
    return reader.readAtTime(from, end + kMargin - from, samples, capacity);
}

std::uint32_t TPackBinDiphoneDB::getInstPitchMarks(void* instance, float* marks, std::uint32_t count, char* voiced)
{
    const std::uint64_t first = m_delegator->getPitchMarksIndex(instance);
    const bool isPacked = m_header.pitchMarkFlags & TBinVoiceHeader::kPackedPitchMarks;
    const std::uint64_t stored = m_marks.empty() ? m_header.pitchMarkCount : m_marks.size() * 8 / (isPacked ? kMarkBits : 32);
    count = static_cast<std::uint32_t>(std::min<std::uint64_t>({count, m_delegator->getPitchMarksLength(instance), stored - std::min(first, stored)}));
    double time = 0;
    for (std::uint32_t i = 0; i < count; ++i)
    {
        if (m_marks.empty())
            marks[i] = 0;
        else if (!isPacked)
            marks[i] = util::Load<float>(&m_marks[(first + i) * sizeof(float)]);
        else
        {
            // The first one lies before the unit, each other one behind the one before it.
            const double distance = ReadBits(m_marks, (first + i) * kMarkBits, kMarkBits) / static_cast<double>(m_header.sampleRate);
            time += i == 0 ? -distance : distance;
            marks[i] = static_cast<float>(time);
        }
        if (voiced)
            voiced[i] = static_cast<char>(ReadBits(m_voicing, first + i, 1));
    }
    return count;
}

void* TPackBinDiphoneDB::getSmiley(const char* name, std::uint32_t variant)
{
    if (!name)
        return nullptr;
    std::optional<Record> found;
    bool isNamed = false;  // the record before names the clip
    for (std::uint64_t at = StreamBegin(); const auto record = ReadRecord(at);)
    {
        if (isNamed)
        {
            found = record;
            if (variant-- == 0)
                break;
        }
        const std::string text = record->flags & Record::kIsName ? InClear(*record) : "";
        isNamed = !text.empty() && utils::xstring::compareNIString(text.c_str(), name, static_cast<std::uint32_t>(text.size())) == 0;
    }
    return found ? getAudioReader(found->payload, Key(found->flags), m_header.sampleRate).release() : nullptr;
}

void TPackBinDiphoneDB::releaseSmiley(void* smiley)
{
    delete static_cast<IAudioReader*>(smiley);
}

std::uint32_t TPackBinDiphoneDB::readSmileyData(std::int16_t* samples, std::uint32_t count, void* smiley)
{
    return smiley ? static_cast<IAudioReader*>(smiley)->read(samples, count) : 0;
}

}
