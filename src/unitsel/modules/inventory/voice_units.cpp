// Which units a voice has for two phones, and how they compare.
#include "unitsel/modules/inventory/packed_voice.h"

#include "unitsel/modules/costs/cost_functions.h"
#include "unitsel/service/languages.h"

#include <algorithm>
#include <cmath>

namespace qlv::unitsel {
namespace {

template<class T>
std::span<const T> Records(std::span<const std::byte> table)
{
    return {reinterpret_cast<const T*>(table.data()), table.size() / sizeof(T)};
}

}

bool TPackBinDiphoneDB::LoadUnits()
{
    const bool isPacked = m_header.instanceFlags & TBinVoiceHeader::kPackedInstances;
    m_instanceSize = isPacked ? sizeof(PackedUnit) : sizeof(FullUnit);
    auto diphones = ReadTable(m_header.diphoneTableOffset, std::uint64_t{m_header.diphoneCount} * sizeof(StoredDiphone),
                              m_header.diphoneFlags);
    auto instances = ReadTable(m_header.instanceTableOffset, std::uint64_t{m_header.instanceCount} * m_instanceSize,
                               m_header.instanceFlags);
    if (!diphones || !instances || m_header.diphoneCount > kNoDiphone)
        return false;
    m_diphoneTable = std::move(*diphones);
    m_instanceTable = std::move(*instances);
    m_diphones = Records<StoredDiphone>(m_diphoneTable.bytes);
    m_delegator = isPacked ? std::make_unique<TDiphoneInstanceDataPackedDelegator>(m_header.sampleRate, m_instanceTable.bytes.data())
                           : std::make_unique<TDiphoneInstanceDataDelegator>();
    return true;
}

std::uint16_t TPackBinDiphoneDB::getDiphone(std::uint16_t left, std::uint16_t right) const
{
    const auto find = [this](std::uint16_t a, std::uint16_t b) {
        const auto found = std::ranges::lower_bound(m_diphones, std::pair(a, b), {}, &StoredDiphone::Phones);
        return found != m_diphones.end() && found->Phones() == std::pair(a, b) ? static_cast<std::uint16_t>(found - m_diphones.begin())
                                                                               : kNoDiphone;
    };
    const std::uint16_t diphone = find(left, right);
    if (diphone != kNoDiphone || left >= m_phones.size() || right >= m_phones.size())
        return diphone;

    // Two phones of the same foreign language: the voice's own ones of those names will do.
    const std::uint8_t own = m_phones[0].language;
    TPhone a = m_phones[left], b = m_phones[right];
    if (own == kNoLanguage || a.language == own || a.language != b.language)
        return kNoDiphone;
    a.language = b.language = own;
    const auto ownA = m_phoneIds.find(a), ownB = m_phoneIds.find(b);
    return ownA != m_phoneIds.end() && ownB != m_phoneIds.end() ? find(ownA->second, ownB->second) : kNoDiphone;
}

std::uint16_t TPackBinDiphoneDB::queryDiphone(TTargetData* target)
{
    std::uint16_t best = getDiphone(target->leftPhone, target->rightPhone);
    if (best != kNoDiphone || (!target->freeLeftPhone && !target->freeRightPhone))
        return best;

    const bool left = target->freeLeftPhone;
    const CPhoneDistances::Row* const row = Distances().Find(left ? target->leftPhone : target->rightPhone);
    if (!row)
        return kNoDiphone;
    float bestDistance = 0;
    for (const auto& [phone, distances] : *row)
    {
        const float distance = distances[left ? DISTANCE_end : DISTANCE_start];
        if (best != kNoDiphone && !(distance < bestDistance))
            continue;
        const std::uint16_t diphone = left ? getDiphone(phone, target->rightPhone) : getDiphone(target->leftPhone, phone);
        if (diphone == kNoDiphone)
            continue;
        best = diphone;
        bestDistance = distance;
    }
    return best;
}

bool TPackBinDiphoneDB::getDiphone(std::uint16_t diphone, TTargetData& target)
{
    if (diphone >= m_diphones.size())
        return false;
    const StoredDiphone& stored = m_diphones[diphone];
    if (stored.leftPhone >= m_phones.size() || stored.rightPhone >= m_phones.size())
        return false;
    target.leftPhone = stored.leftPhone;
    target.rightPhone = stored.rightPhone;
    target.leftPhoneRec = m_phones[stored.leftPhone];
    target.rightPhoneRec = m_phones[stored.rightPhone];
    target.leftInfo = m_phoneInfos[stored.leftPhone];
    target.rightInfo = m_phoneInfos[stored.rightPhone];
    target.diphoneDuration = stored.duration;
    target.instanceCount = getNumberOfInstances(diphone);
    target.weights = {};
    return true;
}

std::uint32_t TPackBinDiphoneDB::getNumberOfInstances(std::uint16_t diphone)
{
    if (diphone >= m_diphones.size())
        return 0;
    const StoredDiphone& stored = m_diphones[diphone];
    return std::min(stored.instanceCount, m_header.instanceCount - std::min(stored.firstInstance, m_header.instanceCount));
}

void* TPackBinDiphoneDB::getDiphoneInstance(std::uint16_t diphone, std::uint32_t index)
{
    return index < getNumberOfInstances(diphone) ? getDiphoneInstance(m_diphones[diphone].firstInstance + index) : nullptr;
}

void* TPackBinDiphoneDB::getDiphoneInstance(std::uint32_t instance)
{
    // Units are read only; the interface hands them on without const.
    return instance < m_header.instanceCount ? const_cast<std::byte*>(&m_instanceTable.bytes[instance * m_instanceSize]) : nullptr;
}

bool TPackBinDiphoneDB::getInstance(void* instance, TInstanceData& data)
{
    TDiphoneInstanceDataDelegator& unit = *m_delegator;
    const auto logF0 = [](std::uint16_t f0) { return std::log(static_cast<float>(f0)); };
    data = {
        .leftLeftContext = unit.getLeftLeftContext(instance),
        .leftContext = unit.getLeftContext(instance),
        .rightContext = unit.getRightContext(instance),
        .rightRightContext = unit.getRightRightContext(instance),
        .id = unit.getId(instance),
        .id2 = unit.getId2(instance),
        .duration = static_cast<float>(unit.getEndTime(instance) - unit.getStartTime(instance)),
        .leftDuration = unit.getLeftDuration(instance),
        .rightDuration = unit.getRightDuration(instance),
        .logF0Start = logF0(unit.getF0Start(instance)),
        .logF0Mid = logF0(unit.getF0Mid(instance)),
        .logF0End = logF0(unit.getF0End(instance)),
        .prosodic = *unit.getProsodicInfo(instance),
        .deprecated = unit.isDeprecated(instance),
        .externalCost = unit.getExternalCost(instance),
    };
    return true;
}

float TPackBinDiphoneDB::getTargetCost(void* instance, const TTargetData* target, TCostComponents* components)
{
    TInstanceData data;
    return getInstance(instance, data) ? TCostFunctions::Target(*target, data, m_phoneInfos, components) : 0;
}

// Halves of one diphone, which share its boundary, differ in F0 only.

float TPackBinDiphoneDB::getSpectralCost(void* a, void* b, bool boundaryJoin)
{
    const float* const end = boundaryJoin ? nullptr : m_delegator->getRightSpectrum(a);
    const float* const start = boundaryJoin ? nullptr : m_delegator->getLeftSpectrum(b);
    return end && start ? TCostFunctions::Spectral(end, start) : 0;
}

float TPackBinDiphoneDB::getF0Cost(void* a, void* b, bool boundaryJoin)
{
    return boundaryJoin ? TCostFunctions::F0(m_delegator->getF0Mid(a), m_delegator->getF0Mid(b))
                        : TCostFunctions::F0(m_delegator->getF0End(a), m_delegator->getF0Start(b));
}

float TPackBinDiphoneDB::getRateCost(void* a, void* b, bool boundaryJoin)
{
    return boundaryJoin ? 0 : TCostFunctions::Duration(m_delegator->getRightDuration(a), m_delegator->getLeftDuration(b));
}

}
