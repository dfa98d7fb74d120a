// How units lie in a voice file, and which of them the voice excludes.
#pragma once

#include "unitsel/modules/units.h"

#include <cstddef>
#include <cstdint>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::unitsel {

struct StoredDiphone
{
    std::uint16_t leftPhone, rightPhone;
    float duration;  // seconds, of most of its units
    std::uint32_t firstInstance;
    std::uint32_t instanceCount;

    auto Phones() const { return std::pair(leftPhone, rightPhone); }
};
static_assert(sizeof(StoredDiphone) == 16);

// A unit in a voice that stores spectra.
struct FullUnit
{
    std::uint32_t id, id2;
    std::uint8_t deprecated, domainId, storageId, subIndex;
    std::uint16_t sentenceId;  // from 1
    std::uint16_t diphoneIndex;
    double startTime, midTime, endTime;
    std::uint16_t f0Start, f0Mid, f0End;
    std::uint16_t midIndex;
    float externalCost;
    std::uint16_t leftDuration, rightDuration;
    std::uint16_t leftContext, rightContext, leftLeftContext, rightRightContext;
    TProsodicInfo prosodic;
    std::uint32_t pitchMarksIndex, pitchMarksLength;
    float leftSpectrum[12], rightSpectrum[12];
};
static_assert(sizeof(FullUnit) == 184 && offsetof(FullUnit, leftSpectrum) == 88);

// A unit in any other voice. Its id is its place in the table.
struct PackedUnit
{
    std::uint32_t idWord;   // deprecated 1 bit, id2 21, midIndex 10
    std::uint32_t f0Word;   // F0 at start, middle and end 10 bits each, storage 2
    std::uint16_t markWord; // domain 6 bits, number of pitch marks 10
    std::uint16_t diphoneIndex;
    std::uint32_t pitchMarksIndex;
    std::uint32_t startSample, midSample, endSample;
    float externalCost;
    std::uint16_t leftDuration, rightDuration;
    std::uint16_t leftContext, rightContext, leftLeftContext, rightRightContext;
    TProsodicInfo prosodic;
};
static_assert(sizeof(PackedUnit) == 60);

// Reads full units. Units are excluded by their second id.
class TDiphoneInstanceDataDelegator : public IInstanceDelegator
{
public:
    std::uint32_t getId(void* unit) override { return Of(unit).id; }
    std::uint32_t getId2(void* unit) override { return Of(unit).id2; }
    std::uint16_t getStorageId(void* unit) override { return Of(unit).storageId; }
    double getStartTime(void* unit) override { return Of(unit).startTime; }
    double getEndTime(void* unit) override { return Of(unit).endTime; }
    double getMidTime(void* unit) override { return Of(unit).midTime; }
    double getDuration(void* unit) override { return Of(unit).endTime - Of(unit).startTime; }
    std::uint16_t getLeftDuration(void* unit) override { return Of(unit).leftDuration; }
    std::uint16_t getRightDuration(void* unit) override { return Of(unit).rightDuration; }
    std::uint16_t getLeftContext(void* unit) override { return Of(unit).leftContext; }
    std::uint16_t getLeftLeftContext(void* unit) override { return Of(unit).leftLeftContext; }
    std::uint16_t getRightContext(void* unit) override { return Of(unit).rightContext; }
    std::uint16_t getRightRightContext(void* unit) override { return Of(unit).rightRightContext; }
    std::uint16_t getSentenceId(void* unit) override { return Of(unit).sentenceId; }
    std::uint16_t getSentencePos(void*) override { return 0xFFFF; }
    std::uint32_t getPitchMarksLength(void* unit) override { return Of(unit).pitchMarksLength; }
    const TProsodicInfo* getProsodicInfo(void* unit) override { return &Of(unit).prosodic; }
    float getExternalCost(void* unit) override { return Of(unit).externalCost; }
    char* debugInfo(void* unit, char* buffer) override;
    bool isGood(void* unit) override;
    bool canBreakLeft(void* unit) override { return !Has(m_noLeftBreak, getId2(unit)); }
    bool canBreakRight(void* unit) override { return !Has(m_noRightBreak, getId2(unit)); }
    bool isDeprecated(void* unit) override { return Of(unit).deprecated != 0; }
    std::uint16_t getMidIndex(void* unit) override { return Of(unit).midIndex; }
    std::uint16_t getF0Start(void* unit) override { return Of(unit).f0Start; }
    std::uint16_t getF0Mid(void* unit) override { return Of(unit).f0Mid; }
    std::uint16_t getF0End(void* unit) override { return Of(unit).f0End; }
    std::uint16_t getDomainId(void* unit) override { return Of(unit).domainId; }
    const float* getRightSpectrum(void* unit) override { return Of(unit).rightSpectrum; }
    const float* getLeftSpectrum(void* unit) override { return Of(unit).leftSpectrum; }

    virtual std::uint16_t getDiphoneIndex(void* unit) { return Of(unit).diphoneIndex; }
    virtual std::uint32_t getPitchMarksIndex(void* unit) { return Of(unit).pitchMarksIndex; }
    virtual std::uint32_t getInstanceDataSaize() { return sizeof(FullUnit); }

    // Names of the recorded sentences, the first for sentence 1, and of those to leave out.
    void SetBaseNames(std::vector<std::string> names) { m_baseNames = std::move(names); }
    void SkipBaseNames(std::set<std::string, std::less<>> names) { m_skippedNames = std::move(names); }

    // Lines of up to three numbers: a unit, counted from 1, whether it must not be joined on
    // its left, and on its right. A unit alone is never used.
    void loadBadUnits(std::string_view lines, std::uint32_t instanceCount);

protected:
    static bool Has(const std::vector<bool>& set, std::uint32_t id) { return id < set.size() && set[id]; }
    bool IsBad(std::uint32_t id2) const { return Has(m_bad, id2); }

private:
    static const FullUnit& Of(const void* unit) { return *static_cast<const FullUnit*>(unit); }

    std::vector<std::string> m_baseNames;
    std::set<std::string, std::less<>> m_skippedNames;
    std::vector<bool> m_bad, m_noLeftBreak, m_noRightBreak;
};

class TDiphoneInstanceDataPackedDelegator final : public TDiphoneInstanceDataDelegator
{
public:
    TDiphoneInstanceDataPackedDelegator(double sampleRate, const void* table)
        : m_sampleRate(sampleRate), m_table(static_cast<const PackedUnit*>(table)) {}

    std::uint32_t getId(void* unit) override { return static_cast<std::uint32_t>(&Of(unit) - m_table); }
    std::uint32_t getId2(void* unit) override { return Of(unit).idWord >> 1 & 0x1FFFFF; }
    std::uint16_t getStorageId(void* unit) override { return static_cast<std::uint16_t>(Of(unit).f0Word >> 30); }
    double getStartTime(void* unit) override { return Of(unit).startSample / m_sampleRate; }
    double getEndTime(void* unit) override { return Of(unit).endSample / m_sampleRate; }
    double getMidTime(void* unit) override { return Of(unit).midSample / m_sampleRate; }
    double getDuration(void* unit) override { return (Of(unit).endSample - Of(unit).startSample) / m_sampleRate; }
    std::uint16_t getLeftDuration(void* unit) override { return Of(unit).leftDuration; }
    std::uint16_t getRightDuration(void* unit) override { return Of(unit).rightDuration; }
    std::uint16_t getLeftContext(void* unit) override { return Of(unit).leftContext; }
    std::uint16_t getLeftLeftContext(void* unit) override { return Of(unit).leftLeftContext; }
    std::uint16_t getRightContext(void* unit) override { return Of(unit).rightContext; }
    std::uint16_t getRightRightContext(void* unit) override { return Of(unit).rightRightContext; }
    std::uint16_t getSentenceId(void*) override { return 0xFFFF; }
    std::uint32_t getPitchMarksLength(void* unit) override { return Of(unit).markWord >> 6; }
    const TProsodicInfo* getProsodicInfo(void* unit) override { return &Of(unit).prosodic; }
    float getExternalCost(void* unit) override { return Of(unit).externalCost; }
    char* debugInfo(void*, char*) override { return nullptr; }
    bool isGood(void* unit) override { return !IsBad(getId2(unit)); }
    bool isDeprecated(void* unit) override { return Of(unit).idWord & 1; }
    std::uint16_t getMidIndex(void* unit) override { return static_cast<std::uint16_t>(Of(unit).idWord >> 22); }
    std::uint16_t getF0Start(void* unit) override { return Of(unit).f0Word & 0x3FF; }
    std::uint16_t getF0Mid(void* unit) override { return Of(unit).f0Word >> 10 & 0x3FF; }
    std::uint16_t getF0End(void* unit) override { return Of(unit).f0Word >> 20 & 0x3FF; }
    std::uint16_t getDomainId(void* unit) override { return Of(unit).markWord & 0x3F; }
    const float* getRightSpectrum(void*) override { return nullptr; }
    const float* getLeftSpectrum(void*) override { return nullptr; }
    std::uint16_t getDiphoneIndex(void* unit) override { return Of(unit).diphoneIndex; }
    std::uint32_t getPitchMarksIndex(void* unit) override { return Of(unit).pitchMarksIndex; }

private:
    static const PackedUnit& Of(const void* unit) { return *static_cast<const PackedUnit*>(unit); }

    double m_sampleRate;
    const PackedUnit* m_table;
};

}
