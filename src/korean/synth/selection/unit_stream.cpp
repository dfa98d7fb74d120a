/*
 * Turns the prosody records of a sentence into the targets of the unit search. CRecords makes a
 * working list without the '#' records, and BuildUnitStreamFromPro walks it once from front to
 * back, leaving out what gets no unit and giving the rest their neighbours, position and z-scores.
 * Listed records that get no unit still count as neighbours. That is how a word border shows up in
 * a unit's right, where Unit_Selection looks for it to end a segment.
 */
#include "korean/synth/selection/unit_stream.h"

#include "korean/synth/selection/phone_classes.h"
#include "korean/text/types/engine_record.h"

#include <algorithm>

namespace qlv::korean {

namespace {

constexpr char kVoicedH = 'H';
constexpr char kUnread = '#';  // stands for what can't be spoken

// Voices have no units of their own for sounds voiced between vowels.
char SpokenPhone(char phone)
{
    // The two strings match by position: 'B' is at 2, and so is 'b'.
    constexpr std::string_view kVoiced = "GDBJ", kLenis = "gdbj";
    const std::size_t i = kVoiced.find(phone);
    return i == kVoiced.npos ? phone : kLenis[i];
}

// Points into the caller's records, which must outlive it. Phone and flag are copies, so they can
// differ from the caller's.
class CRecords
{
public:
    explicit CRecords(std::span<const PhonemeProsody> records)
    {
        for (std::size_t i = 0; i < records.size(); ++i)
            if (records[i].phone != kUnread)
                m_records.push_back({&records[i], i, SpokenPhone(records[i].phone), records[i].unitFlag});
    }

    struct Record
    {
        const PhonemeProsody* prosody;
        // Place among the caller's records, '#' included: in "#a" the 'a' has slot 0 here but
        // index 1.
        std::size_t index;
        char phone;
        std::uint8_t unitFlag;
    };
    std::size_t Size() const { return m_records.size(); }
    Record& operator[](std::size_t i) { return m_records[i]; }

    // A silence beyond either end.
    char PhoneAt(std::size_t i) const { return i < m_records.size() ? m_records[i].phone : '$'; }

private:
    std::vector<Record> m_records;
};

// A record with a duration gets a unit. One without is left to its neighbour if it is an obstruent
// before a vowel, or a vowel behind an obstruent; the others keep their unit.
bool ClassifyPhoneForUnit(std::size_t i, CRecords& records)
{
    if (records[i].prosody->duration != 0)
        return true;
    const char phone = records[i].phone;
    if (i + 1 < records.Size() && IsPhoneOf(records.PhoneAt(i + 1), kVowelPhones) &&
        (phone == kVoicedH || IsPhoneOf(phone, kObstruents)))
        return false;
    return i == 0 || !IsPhoneOf(records.PhoneAt(i - 1), kObstruents) || !IsPhoneOf(phone, kVowelPhones);
}

// Steps over one 'H' on each side. To the right of 'a', both "aHni" and "anHi" give near 'n' and
// far 'i', but only the first counts as beside an 'H'.
void SetNeighbours(TargetUnit& unit, std::size_t j, const CRecords& records)
{
    // Before the first record i wraps, which is beyond the end, too.
    const auto next = [&](std::size_t i, std::size_t step, char& near, char& far) {
        near = records.PhoneAt(i + step);
        std::size_t behind = i + 2 * step;
        const bool isBesideH = near == kVoicedH;
        if (isBesideH)
        {
            near = records.PhoneAt(i + 2 * step);
            behind += step;
        }
        else if (records.PhoneAt(behind) == kVoicedH)
            behind += step;
        far = records.PhoneAt(behind);
        return isBesideH;
    };
    const bool isBehindH = next(j, static_cast<std::size_t>(-1), unit.left, unit.farLeft);
    const bool isBeforeH = next(j, 1, unit.right, unit.farRight);
    // With an 'H' on both sides, the left one counts.
    unit.besideH = isBehindH ? 1 : isBeforeH ? 2 : 0;
}

// The end of a word shows only inside a phrase or where the phrase is undecided, its start only
// inside. So word 2 with phrase 3 gives 6, but word 1 with phrase 3 stays 3.
std::uint8_t PositionOf(const PhonemeProsody& record)
{
    constexpr int kInside = 0, kFirst = 1, kLast = 2, kUndecided = 3;
    constexpr std::uint8_t kWordFirst = 5, kWordLast = 6;
    if (record.wordPos == kLast && (record.phrasePos == kInside || record.phrasePos == kUndecided))
        return kWordLast;
    if (record.wordPos == kFirst && record.phrasePos == kInside)
        return kWordFirst;
    return static_cast<std::uint8_t>(record.phrasePos);
}

}

UnitStream BuildUnitStreamFromPro(std::span<const PhonemeProsody> prosody, const SynConfig& config)
{
    CRecords records(prosody);
    UnitStream stream;
    for (std::size_t j = 0; j < records.Size(); ++j)
    {
        const auto& [record, index, phone, unitFlag] = records[j];
        // Hands the flag on before the next record is visited, so the walk has to go forwards.
        if (phone == kVoicedH && unitFlag == 1 && j + 1 < records.Size())
            records[j + 1].unitFlag = 1;
        if (phone == kVoicedH || phone == kWordBorder || !ClassifyPhoneForUnit(j, records))
            continue;

        const auto z = [](auto value, const SynConfig::Statistics& statistics) {
            return static_cast<std::int32_t>(ZScoreOf(static_cast<float>(value), statistics));
        };
        TargetUnit unit;
        unit.phone = phone;
        SetNeighbours(unit, j, records);
        // Clamped before it is multiplied, so a negative duration becomes 0. The z-score is taken
        // from the product, so its statistics must be in samples, too.
        unit.duration = std::clamp(record->duration, 0, kLongestPause) * config.samplingRate;
        unit.durationZ = z(unit.duration, config.duration);
        // A break keeps power 0, and below, a phone without voice keeps its f0 values at 0.
        if (!IsBreak(phone))
            unit.powerZ = z(record->power, config.power);
        if (IsPhoneOf(phone, kVoicedPhones))
        {
            unit.f0StartZ = z(record->f0[0], config.f0);
            unit.f0Z = z(record->f0[1], config.f0);
            unit.f0EndZ = z(record->f0[2], config.f0);
        }
        unit.position = PositionOf(*record);
        unit.flag = unitFlag;
        unit.style = record->style;
        unit.cdbItem = static_cast<std::uint8_t>(record->cdbItem);
        unit.textStart = record->textStart;
        unit.textEnd = record->textEnd;
        unit.record = index;
        stream.push_back(unit);
    }
    return stream;
}

}
