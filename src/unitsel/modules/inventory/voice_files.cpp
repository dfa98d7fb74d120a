// The files that a voice file holds by name, and what their texts and those beside it say.
#include "unitsel/modules/inventory/packed_voice.h"

#include "config/config.h"
#include "unitsel/modules/inventory/text_table.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cstring>

namespace qlv::unitsel {
namespace {

constexpr std::size_t kLongestName = 5000;

std::string ReadAll(const std::optional<util::CRegionFile>& file)
{
    const auto bytes = file ? file->ReadAll() : std::nullopt;
    return bytes ? std::string(reinterpret_cast<const char*>(bytes->data()), bytes->size()) : "";
}

}

std::uint64_t TPackBinDiphoneDB::StreamBegin() const
{
    return m_header.dataAreaOffset + m_header.dataAreaSize;
}

std::uint64_t TPackBinDiphoneDB::StreamEnd() const
{
    const std::uint64_t size = m_file.Bytes().size();
    return m_header.streamEnd ? std::min(m_header.streamEnd, size) : size;
}

std::optional<TPackBinDiphoneDB::Record> TPackBinDiphoneDB::ReadRecord(std::uint64_t& offset) const
{
    const std::uint64_t end = StreamEnd();
    if (offset >= end)
        return std::nullopt;
    util::CByteReader in(m_file.Bytes().subspan(offset, end - offset));
    Record record = {};
    std::uint64_t length = 0;
    if (!in.Read(record.flags) || !in.Read(length) || !in.Take(length, record.payload) || !ReadTable(offset, 0, record.flags))
        return std::nullopt;
    offset = end - in.Remaining();
    return record;
}

std::string TPackBinDiphoneDB::InClear(const Record& record) const
{
    const auto text = record.payload.first(std::min(record.payload.size(), kLongestName));
    std::string name(reinterpret_cast<const char*>(text.data()), text.size());
    Descramble(std::as_writable_bytes(std::span(name)), Key(record.flags));
    return name;
}

void TPackBinDiphoneDB::LoadTexts()
{
    for (std::uint64_t at = StreamBegin(); const auto name = ReadRecord(at);)
    {
        const auto contents = ReadRecord(at);
        if (!contents)
            break;
        if (const std::string text = InClear(*name).c_str(); !text.empty())
            m_files[text] = *contents;
    }

    const std::string attributes = ReadText("attributes"), domains = ReadText("domains"), names = ReadText("bnames");
    for (std::string_view rest = attributes;;)
    {
        const std::string_view name = ReadWord(rest), value = ReadWord(rest);
        if (value.empty())
            break;
        m_attributes.insert_or_assign(std::string(name), std::string(value));
    }
    for (std::string_view rest = domains;;)
    {
        const std::string_view name = ReadWord(rest);
        std::uint32_t id = 0;
        if (!ReadNumber(rest, id))
            break;
        m_domains.insert_or_assign(std::string(name), id);
    }
    std::vector<std::string> baseNames;
    for (std::string_view rest = names, name = ReadWord(rest); !name.empty(); name = ReadWord(rest))
        baseNames.emplace_back(name);
    m_delegator->SetBaseNames(std::move(baseNames));
}

// Few sentences need them, and they take long to read.
const CPhoneDistances& TPackBinDiphoneDB::Distances()
{
    m_areDistancesRead.Do([this] {
        m_distances.Parse(ReadText("phonedist"), [this](const TPhone& phone) {
            const auto found = m_phoneIds.find(phone);
            return found == m_phoneIds.end() ? kNoPhone : found->second;
        });
    });
    return m_distances;
}

void TPackBinDiphoneDB::LoadExclusions(const std::string& path)
{
    const _sTypeModelFiles& files = *ARBITER_GetModelFiles();
    const bool hasNoFolder = files.m_by_descriptor;
    const std::string units = ReadAll(hasNoFolder ? files.Open(config::FileType::UnitSkips) : util::CRegionFile::Open((path + ".skips").c_str()));
    m_delegator->loadBadUnits(units, m_header.instanceCount);
    if (hasNoFolder)
        return;
    const std::string sentences = ReadAll(util::CRegionFile::Open((path + ".bnskips").c_str()));
    std::set<std::string, std::less<>> names;
    for (std::string_view rest = sentences, name = ReadWord(rest); !name.empty(); name = ReadWord(rest))
        names.emplace(name);
    m_delegator->SkipBaseNames(std::move(names));
}

// From the voice's file, else from files beside it.
void TPackBinDiphoneDB::LoadProsody(const std::string& path)
{
    struct Place
    {
        const char* within;
        const char* beside;
    };
    constexpr std::array<Place, 4> kPlaces = {{{"dur-pdf", ".dur.pdf"}, {"dur-tree", ".tree-dur.inf"}, {"lf0-pdf", ".lf0.pdf"}, {"lf0-tree", ".tree-lf0.inf"}}};
    std::array<std::string_view, kPlaces.size()> files;
    const auto read = [&](const auto& readOne) { std::ranges::transform(kPlaces, m_prosodyFiles, files.begin(), readOne); };
    read([this](const Place& place, std::string& copy) { return ReadText(place.within, copy); });
    const bool isWithin = (!files[0].empty() && !files[1].empty()) || (!files[2].empty() && !files[3].empty());
    if (!isWithin && !ARBITER_GetModelFiles()->m_by_descriptor)
        read([&path](const Place& place, std::string& copy) -> std::string_view { return copy = ReadAll(util::CRegionFile::Open((path + place.beside).c_str())); });
    m_prosody.loadModelData({std::as_bytes(std::span(files[0])), files[1], std::as_bytes(std::span(files[2])), files[3]});
}

std::string_view TPackBinDiphoneDB::ReadText(const char* name, std::string& copy) const
{
    const auto found = m_files.find(std::string_view(name));
    if (found == m_files.end())
        return "";
    const auto& [flags, contents] = found->second;
    const std::string_view text(reinterpret_cast<const char*>(contents.data()), contents.size());
    if (Key(flags).empty())
        return text;
    copy = text;
    Descramble(std::as_writable_bytes(std::span(copy)), Key(flags));
    return copy;
}

std::string TPackBinDiphoneDB::ReadText(const char* name) const
{
    std::string copy;
    return std::string(ReadText(name, copy));
}

std::uint8_t* TPackBinDiphoneDB::getFileData(const char* name, unsigned long* size)
{
    if (size)
        *size = 0;
    const std::string_view path = name;
    const auto found = m_files.find(path.substr(path.find_last_of("/\\") + 1));
    if (found == m_files.end())
        return nullptr;
    const std::span<const std::byte> contents = found->second.payload;
    auto data = std::make_unique<std::uint8_t[]>(contents.size() + 1);
    std::memcpy(data.get(), contents.data(), contents.size());
    Descramble(std::as_writable_bytes(std::span(data.get(), contents.size())), Key(found->second.flags));
    if (size)
        *size = contents.size();
    return data.release();
}

std::uint16_t TPackBinDiphoneDB::getDomainId(const std::string& name)
{
    const auto found = m_domains.find(name);
    return found == m_domains.end() ? 0xFFFF : static_cast<std::uint16_t>(found->second);
}

const char* TPackBinDiphoneDB::getDomainName(std::uint16_t domain)
{
    const auto found = std::ranges::find(m_domains, std::uint32_t{domain}, &decltype(m_domains)::value_type::second);
    return found == m_domains.end() ? nullptr : found->first.c_str();
}

const char* TPackBinDiphoneDB::getAttribute(const char* name)
{
    const auto found = m_attributes.find(std::string_view(name));
    return found == m_attributes.end() ? nullptr : found->second.c_str();
}

const char* TPackBinDiphoneDB::getAttributeName(std::uint32_t index)
{
    return index < m_attributes.size() ? std::next(m_attributes.begin(), index)->first.c_str() : nullptr;
}

float TPackBinDiphoneDB::phoneDistance(std::uint16_t from, std::uint16_t to, PhoneDistanceType type, float otherwise)
{
    const CPhoneDistances::Row* const row = Distances().Find(from);
    const auto found = row ? row->find(to) : CPhoneDistances::Row::const_iterator();
    return row && found != row->end() && type <= DISTANCE_end ? found->second[type] : otherwise;
}

}
