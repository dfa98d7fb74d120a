#include "datakit/unit_voice.h"

#include <algorithm>
#include <map>
#include <stdexcept>
#include <string_view>

namespace qlv::datakit {
namespace {

constexpr std::size_t kHeaderBytes = 208;
constexpr std::size_t kStoreBytes = 24;
constexpr std::size_t kKeyBytes = 20;
constexpr std::size_t kMostPhones = 65535;  // and diphones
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

Bytes Scrambled(Bytes bytes, std::string_view key)
{
    for (std::size_t i = 0; !key.empty() && i < bytes.size(); ++i)
        bytes[i] ^= static_cast<std::byte>(key[i % key.size()]);
    return bytes;
}

Bytes WritePhones(const UnitVoice& voice)
{
    CByteWriter phones;
    for (const UnitPhone& phone : voice.phones)
    {
        phones.U32(phone.properties);
        phones.U8(phone.language);
        phones.U8(phone.alphabet);
        for (const char c : phone.name + '\0')
            phones.U16(static_cast<std::uint8_t>(c));
    }
    return phones.Take();
}

// The units by diphones, and the diphones themselves.
struct UnitTables
{
    std::vector<const Unit*> order;
    Bytes units, diphones;
    std::size_t diphoneCount = 0;
};

UnitTables WriteUnits(const UnitVoice& voice)
{
    std::map<std::pair<std::uint16_t, std::uint16_t>, std::vector<const Unit*>> diphones;
    for (const Unit& unit : voice.units)
    {
        Check(unit.left < voice.phones.size() && unit.right < voice.phones.size(), "a unit of phones that it hasn't");
        Check(unit.store < voice.stores.size(), "a unit without sound");
        Check(unit.start <= unit.middle && unit.middle <= unit.end, "a unit that ends before it begins");
        diphones[{unit.left, unit.right}].push_back(&unit);
    }
    Check(diphones.size() < kMostPhones, "so many diphones");

    UnitTables tables;
    CByteWriter diphoneTable, unitTable;
    std::uint32_t firstMark = 0;
    std::uint16_t diphone = 0;
    for (const auto& [pair, its] : diphones)
    {
        double duration = 0;
        for (const Unit* const unit : its)
            duration += static_cast<double>(unit->end - unit->start) / voice.sampleRate;
        diphoneTable.U16(pair.first);
        diphoneTable.U16(pair.second);
        diphoneTable.F32(static_cast<float>(duration / static_cast<double>(its.size())));
        diphoneTable.U32(Size32(tables.order));
        diphoneTable.U32(Size32(its));
        for (const Unit* const unit : its)
        {
            if (voice.hasFullRecords)
                WriteFull(unitTable, *unit, Size32(tables.order), diphone, firstMark, voice.sampleRate);
            else
                WritePacked(unitTable, *unit, diphone, firstMark);
            firstMark += static_cast<std::uint32_t>(unit->marks.size());
            tables.order.push_back(unit);
        }
        ++diphone;
    }
    tables.units = unitTable.Take();
    tables.diphones = diphoneTable.Take();
    tables.diphoneCount = diphones.size();
    return tables;
}

// Files and clips by name: two records each.
Bytes WriteRecords(const UnitVoice& voice)
{
    CByteWriter out;
    const auto record = [&](std::uint32_t flags, const Bytes& payload) {
        out.U32(flags | (voice.key.empty() ? 0 : kScrambled));
        out.U32(Size32(payload));
        out.U32(0);
        out.Append(Scrambled(payload, voice.key));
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
    return out.Take();
}

// Where each part begins in the file.
struct Offsets
{
    std::size_t phones = 0, diphones = 0, units = 0, marks = 0, voicing = 0, records = 0;
    std::vector<std::size_t> stores = {};
};

// The header, and behind it the table of stores.
Bytes WriteHeader(const UnitVoice& voice, const UnitTables& tables, const Marks& marks, const Offsets& offsets)
{
    const std::uint32_t scrambled = voice.key.empty() ? 0 : kScrambled;
    CByteWriter out;
    const auto offset = [&](std::size_t value) {
        out.U32(static_cast<std::uint32_t>(value));
        out.U32(0);
    };
    const auto table = [&](std::size_t at, std::size_t count, std::uint32_t flags) {
        offset(at);
        out.U32(static_cast<std::uint32_t>(count));
        out.U32(flags | scrambled);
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
    out.U32(Size32(voice.stores));
    out.U32(voice.language);
    table(offsets.phones, voice.phones.size(), voice.isMale ? 4 : 8);
    table(offsets.diphones, tables.diphoneCount, 0);
    table(offsets.units, tables.order.size(), voice.hasFullRecords ? 0 : 2);
    offset(offsets.marks);
    out.U32(marks.count);
    out.U32(marks.count == 0 ? 1 : voice.hasFullRecords ? 0 : 2);
    offset(marks.count == 0 ? 0 : offsets.voicing);
    out.U32(Size32(marks.voicing));
    out.U32(0);
    out.U32(0);
    out.U32(0);
    offset(offsets.records);
    offset(0);
    out.U32(0);
    out.U32(static_cast<std::uint32_t>(std::max<std::size_t>(voice.key.size(), 1)));
    out.U32(0);
    out.Text(key);
    offset(0);
    offset(0);
    for (std::size_t i = 0; i < voice.stores.size(); ++i)
    {
        offset(offsets.stores[i]);
        offset(voice.stores[i].bytes.size());
        out.U32(scrambled);
        out.U32(0);
    }
    return out.Take();
}

}

Bytes WriteUnitVoice(const UnitVoice& voice)
{
    constexpr std::size_t kNameBytes = 31;
    Check(!voice.name.empty() && voice.name.size() <= kNameBytes, "the name \"" + voice.name + '"');
    Check(voice.key.size() <= kKeyBytes, "so long a key");
    Check(voice.phones.size() < kMostPhones, "so many phones");

    const Bytes phones = WritePhones(voice);
    const UnitTables tables = WriteUnits(voice);
    const Marks marks = WriteMarks(voice, tables.order);

    const std::size_t begin = kHeaderBytes + kStoreBytes * voice.stores.size();
    CByteWriter body;  // all that the header tells the places of
    const auto place = [&](const Bytes& bytes) {
        const std::size_t offset = begin + body.Size();
        body.Append(bytes);
        return offset;
    };
    // The diphones follow the phones at once and begin at a multiple of 16.
    while ((begin + body.Size() + phones.size()) % 16 != 0)
        body.U8(0);
    Offsets offsets;
    offsets.phones = place(Scrambled(phones, voice.key));
    offsets.diphones = place(Scrambled(tables.diphones, voice.key));
    offsets.units = place(Scrambled(tables.units, voice.key));
    offsets.marks = place(marks.times);
    offsets.voicing = place(marks.voicing);
    for (const AudioStore& store : voice.stores)
        offsets.stores.push_back(place(Scrambled(store.bytes, voice.key)));
    offsets.records = place(WriteRecords(voice));

    CByteWriter out;
    out.Append(WriteHeader(voice, tables, marks, offsets));
    Check(out.Size() == begin, "its own header");
    out.Append(body.Get());
    return out.Take();
}

}
