#include "datakit/unit_voice.h"

#include <algorithm>
#include <map>
#include <stdexcept>

namespace qlv::datakit {
namespace {

constexpr std::size_t kHeaderBytes = 208;
constexpr std::size_t kStoreBytes = 24;
constexpr std::size_t kKeyBytes = 20;
constexpr std::uint32_t kScrambled = 1;
constexpr std::uint32_t kNameRecord = 2;

void Check(bool holds, const std::string& what)
{
    if (!holds)
        throw std::runtime_error("a unit voice can't hold " + what);
}

// An unsigned number for some bits of a word.
std::uint32_t Bits(std::uint32_t value, int count, int shift, const char* what)
{
    Check(value >> count == 0, what);
    return value << shift;
}

// Collects bits, the first one highest.
class CBitWriter
{
public:
    void Put(std::uint32_t value, int count)
    {
        while (count-- > 0)
        {
            if (m_free == 0)
            {
                m_bytes.push_back(std::byte{0});
                m_free = 8;
            }
            m_bytes.back() |= static_cast<std::byte>((value >> count & 1) << --m_free);
        }
    }
    Bytes Take() { return std::move(m_bytes); }

private:
    Bytes m_bytes;
    int m_free = 0;
};

struct Marks
{
    Bytes times, voicing;
    std::uint32_t count = 0;
};

Marks WriteMarks(const UnitVoice& voice, const std::vector<const Unit*>& units)
{
    constexpr int kDistanceBits = 11;

    CBitWriter distances, voicing;
    CByteWriter times;
    Marks marks;
    for (const Unit* const unit : units)
    {
        if (unit->marks.empty())
            continue;
        Check(unit->marks.front() <= unit->start && std::ranges::is_sorted(unit->marks), "marks in that order");
        Check(unit->voiced.size() == unit->marks.size(), "marks that don't say whether they are voiced");
        for (std::size_t i = 0; i < unit->marks.size(); ++i)
        {
            const std::uint32_t distance = i == 0 ? unit->start - unit->marks[0] : unit->marks[i] - unit->marks[i - 1];
            if (voice.hasFullRecords)
                times.F32(static_cast<float>((static_cast<double>(unit->marks[i]) - unit->start) / voice.sampleRate));
            else
                distances.Put(Bits(distance, kDistanceBits, 0, "marks so far apart"), kDistanceBits);
            voicing.Put(unit->voiced[i], 1);
        }
        marks.count += static_cast<std::uint32_t>(unit->marks.size());
    }
    marks.times = voice.hasFullRecords ? times.Take() : distances.Take();
    marks.voicing = voicing.Take();
    return marks;
}

// The mark where the phones meet.
std::uint32_t MiddleMark(const Unit& unit)
{
    if (unit.marks.empty())
        return 0;
    const auto distance = [&](std::uint32_t mark) { return std::max(mark, unit.middle) - std::min(mark, unit.middle); };
    return static_cast<std::uint32_t>(std::ranges::min_element(unit.marks, {}, distance) - unit.marks.begin());
}

void WriteContext(CByteWriter& out, const Unit& unit)
{
    for (const std::uint16_t value : {unit.leftDuration, unit.rightDuration, unit.leftContext, unit.rightContext,
                                      unit.beforeLeft, unit.afterRight})
        out.U16(value);
    out.Append(std::as_bytes(std::span(unit.prosody)));
}

void WritePacked(CByteWriter& out, const Unit& unit, std::uint16_t diphone, std::uint32_t firstMark)
{
    out.U32(unit.deprecated | Bits(unit.number, 21, 1, "so many units") | Bits(MiddleMark(unit), 10, 22, "so many marks"));
    out.U32(Bits(unit.f0Start, 10, 0, "so high an F0") | Bits(unit.f0Middle, 10, 10, "so high an F0") |
            Bits(unit.f0End, 10, 20, "so high an F0") | Bits(unit.store, 2, 30, "so many stores"));
    out.U16(static_cast<std::uint16_t>(Bits(unit.domain, 6, 0, "so many domains") |
                                       Bits(static_cast<std::uint32_t>(unit.marks.size()), 10, 6, "so many marks")));
    out.U16(diphone);
    for (const std::uint32_t value : {firstMark, unit.start, unit.middle, unit.end})
        out.U32(value);
    out.F32(unit.cost);
    WriteContext(out, unit);
}

void WriteFull(CByteWriter& out, const Unit& unit, std::uint32_t id, std::uint16_t diphone, std::uint32_t firstMark, double rate)
{
    out.U32(id);
    out.U32(unit.number);
    out.U8(unit.deprecated);
    out.U8(unit.domain);
    out.U8(static_cast<std::uint8_t>(Bits(unit.store, 8, 0, "so many stores")));
    out.U8(unit.part);
    out.U16(unit.sentence);
    out.U16(diphone);
    for (const std::uint32_t sample : {unit.start, unit.middle, unit.end})
        out.F64(sample / rate);
    for (const std::uint16_t f0 : {unit.f0Start, unit.f0Middle, unit.f0End})
        out.U16(f0);
    out.U16(static_cast<std::uint16_t>(Bits(MiddleMark(unit), 16, 0, "so many marks")));
    out.F32(unit.cost);
    WriteContext(out, unit);
    out.U32(firstMark);
    out.U32(static_cast<std::uint32_t>(unit.marks.size()));
    for (const auto* spectrum : {&unit.leftSpectrum, &unit.rightSpectrum})
        for (const float value : *spectrum)
            out.F32(value);
}

}

Bytes WriteUnitVoice(const UnitVoice& voice)
{
    constexpr std::size_t kNameBytes = 31, kPhones = 65535;
    Check(!voice.name.empty() && voice.name.size() <= kNameBytes, "the name \"" + voice.name + '"');
    Check(voice.key.size() <= kKeyBytes, "so long a key");
    Check(voice.phones.size() < kPhones, "so many phones");
    const bool isScrambled = !voice.key.empty();
    const auto scramble = [&](Bytes bytes) {
        for (std::size_t i = 0; isScrambled && i < bytes.size(); ++i)
            bytes[i] ^= static_cast<std::byte>(voice.key[i % voice.key.size()]);
        return bytes;
    };

    CByteWriter phones;
    for (const UnitPhone& phone : voice.phones)
    {
        phones.U32(phone.properties);
        phones.U8(phone.language);
        phones.U8(phone.alphabet);
        for (const char c : phone.name + '\0')
            phones.U16(static_cast<std::uint8_t>(c));
    }

    std::map<std::pair<std::uint16_t, std::uint16_t>, std::vector<const Unit*>> diphones;
    for (const Unit& unit : voice.units)
    {
        Check(unit.left < voice.phones.size() && unit.right < voice.phones.size(), "a unit of phones that it hasn't");
        Check(unit.store < voice.stores.size(), "a unit without sound");
        Check(unit.start <= unit.middle && unit.middle <= unit.end, "a unit that ends before it begins");
        diphones[{unit.left, unit.right}].push_back(&unit);
    }
    std::vector<const Unit*> units;
    CByteWriter diphoneTable, unitTable;
    std::uint32_t firstMark = 0;
    for (const auto& [pair, its] : diphones)
    {
        double duration = 0;
        for (const Unit* const unit : its)
            duration += static_cast<double>(unit->end - unit->start) / voice.sampleRate;
        const auto diphone = static_cast<std::uint16_t>(diphoneTable.Size() / 16);
        diphoneTable.U16(pair.first);
        diphoneTable.U16(pair.second);
        diphoneTable.F32(static_cast<float>(duration / static_cast<double>(its.size())));
        diphoneTable.U32(static_cast<std::uint32_t>(units.size()));
        diphoneTable.U32(static_cast<std::uint32_t>(its.size()));
        for (const Unit* const unit : its)
        {
            if (voice.hasFullRecords)
                WriteFull(unitTable, *unit, static_cast<std::uint32_t>(units.size()), diphone, firstMark, voice.sampleRate);
            else
                WritePacked(unitTable, *unit, diphone, firstMark);
            firstMark += static_cast<std::uint32_t>(unit->marks.size());
            units.push_back(unit);
        }
    }
    Check(diphones.size() < kPhones, "so many diphones");
    const Marks marks = WriteMarks(voice, units);

    // The tables behind the header, then the sounds.
    const std::size_t storeTable = kHeaderBytes;
    CByteWriter body;  // from the end of the table of stores on
    const std::size_t bodyOffset = storeTable + kStoreBytes * voice.stores.size();
    const auto place = [&](const Bytes& bytes) {
        const std::size_t offset = bodyOffset + body.Size();
        body.Append(bytes);
        return static_cast<std::uint32_t>(offset);
    };
    // The diphones follow the phones at once and begin at a multiple of 16.
    while ((bodyOffset + body.Size() + phones.Size()) % 16 != 0)
        body.U8(0);
    const std::uint32_t phoneOffset = place(scramble(phones.Get()));
    const std::uint32_t diphoneOffset = place(scramble(diphoneTable.Get()));
    const std::uint32_t unitOffset = place(scramble(unitTable.Get()));
    const std::uint32_t markOffset = place(marks.times);
    const std::uint32_t voicingOffset = place(marks.voicing);
    std::vector<std::uint32_t> storeOffsets;
    for (const AudioStore& store : voice.stores)
        storeOffsets.push_back(place(scramble(store.bytes)));
    const std::uint32_t recordOffset = place({});

    const auto record = [&](std::uint32_t flags, const Bytes& payload) {
        body.U32(flags | (isScrambled ? kScrambled : 0));
        body.U32(static_cast<std::uint32_t>(payload.size()));
        body.U32(0);
        body.Append(scramble(payload));
    };
    const auto pairs = [&](const auto& named, std::uint32_t flags) {
        for (const auto& [name, bytes] : named)
        {
            CByteWriter text;
            text.TextZ(name);  // with the zero, or the name would stand for longer ones
            record(flags, text.Get());
            record(0, bytes);
        }
    };
    pairs(voice.files, 0);
    pairs(voice.clips, kNameRecord);

    CByteWriter out;
    const auto offset = [&](std::uint32_t value) {
        out.U32(value);
        out.U32(0);
    };
    const auto table = [&](std::uint32_t at, std::size_t count, std::uint32_t flags) {
        offset(at);
        out.U32(static_cast<std::uint32_t>(count));
        out.U32(flags | (isScrambled ? kScrambled : 0));
    };
    std::string name = voice.name, key = voice.key;
    name.resize(32);
    key.resize(kKeyBytes);
    const auto keyWord = [&](std::size_t i) { return std::uint32_t{static_cast<std::uint8_t>(key[i])} << 8 * i; };
    out.U32(6u << 24);
    out.U32(kHeaderBytes);
    out.Text(name);
    out.U32(voice.sampleRate);
    out.U32(voice.id ^ (keyWord(0) | keyWord(1) | keyWord(2) | keyWord(3)));
    out.U32(static_cast<std::uint32_t>(voice.stores.size()));
    out.U32(voice.language);
    table(phoneOffset, voice.phones.size(), voice.isMale ? 4 : 8);
    table(diphoneOffset, diphones.size(), 0);
    table(unitOffset, units.size(), voice.hasFullRecords ? 0 : 2);
    offset(markOffset);
    out.U32(marks.count);
    out.U32(marks.count == 0 ? 1 : voice.hasFullRecords ? 0 : 2);
    offset(marks.count == 0 ? 0 : voicingOffset);
    out.U32(static_cast<std::uint32_t>(marks.voicing.size()));
    out.U32(0);
    out.U32(0);
    out.U32(0);
    offset(recordOffset);
    offset(0);
    out.U32(0);
    out.U32(static_cast<std::uint32_t>(std::max<std::size_t>(voice.key.size(), 1)));
    out.U32(0);
    out.Text(key);
    offset(0);
    offset(0);
    for (std::size_t i = 0; i < voice.stores.size(); ++i)
    {
        offset(storeOffsets[i]);
        offset(static_cast<std::uint32_t>(voice.stores[i].bytes.size()));
        out.U32(isScrambled);
        out.U32(0);
    }
    Check(out.Size() == bodyOffset, "its own header");
    out.Append(body.Get());
    return out.Take();
}

}
