#include "unitsel/modules/inventory/packed_voice.h"

#include "unitsel/service/data_root.h"
#include "util/byte_reader.h"
#include "util/directory.h"

#include <algorithm>
#include <string_view>

namespace qlv::unitsel {
namespace {

std::string FindVoice(const std::string& voice)
{
    const std::string below = getRootPath() + ("data/voices/" + voice);
    for (const std::string& path : {below + ".vbk", below, voice})
        if (DIR_IsExist(path.c_str()))
            return path;
    return "";
}

TPhoneInfo DescribePhone(std::uint32_t properties)
{
    const auto bit = [properties](int number) { return (properties >> number & 1) != 0; };
    return {properties, bit(0), bit(1), bit(2), bit(3), bit(4), bit(5), bit(6), bit(7), bit(8)};
}

}

TPackBinDiphoneDB::TPackBinDiphoneDB(const char* voice) : TPackBinDiphoneDB(FindVoice(voice), {}) {}

TPackBinDiphoneDB::TPackBinDiphoneDB(const std::string& path, Opened) : m_file(path.c_str())
{
    m_open = Open();
    if (!m_open)
        return;
    LoadTexts();
    LoadExclusions(path);
    LoadProsody(path);
    m_readers = startAudioDataRead();
}

TPackBinDiphoneDB::~TPackBinDiphoneDB()
{
    endAudioDataRead(m_readers);
}

bool TPackBinDiphoneDB::Open()
{
    // Buffers grow with the rate, so a damaged one must not ask for gigabytes.
    constexpr std::uint32_t kLowestRate = 1000, kHighestRate = 192'000;

    const std::span<const std::byte> bytes = m_file.Bytes();
    if (bytes.size() < sizeof m_header)
        return false;
    m_header = util::Load<TBinVoiceHeader>(bytes.data());
    if (m_header.formatVersion != TBinVoiceHeader::kFormatVersion)
        throw std::string("Incompatible vbk version!");
    m_name = m_header.Name();
    return m_header.sampleRate >= kLowestRate && m_header.sampleRate <= kHighestRate && LoadPhones() && LoadUnits() && LoadMarks() && LoadStores();
}

bool TPackBinDiphoneDB::Has(std::uint64_t offset, std::uint64_t size) const
{
    return offset <= m_file.Bytes().size() && size <= m_file.Bytes().size() - offset;
}

std::span<const std::uint8_t> TPackBinDiphoneDB::Key(std::uint32_t flags) const
{
    return {m_header.scrambleKey, flags & TBinVoiceHeader::kScrambled ? m_header.keyLength : 0};
}

std::optional<TPackBinDiphoneDB::Table> TPackBinDiphoneDB::ReadTable(std::uint64_t offset, std::uint64_t size, std::uint32_t flags) const
{
    constexpr std::uintptr_t kAlignment = 8;

    const bool isScrambled = flags & TBinVoiceHeader::kScrambled;
    if (!Has(offset, size) || (isScrambled && (m_header.keyLength == 0 || m_header.keyLength > sizeof m_header.scrambleKey)))
        return std::nullopt;
    Table table;
    table.bytes = m_file.Bytes().subspan(offset, size);
    if (isScrambled || reinterpret_cast<std::uintptr_t>(table.bytes.data()) % kAlignment != 0)
    {
        table.copy.assign(table.bytes.begin(), table.bytes.end());
        Descramble(table.copy, Key(flags));
        table.bytes = table.copy;
    }
    return table;
}

bool TPackBinDiphoneDB::LoadPhones()
{
    const std::uint64_t begin = m_header.phoneTableOffset, end = m_header.diphoneTableOffset;
    const std::optional<Table> table = begin <= end ? ReadTable(begin, end - begin, m_header.phoneFlags) : std::nullopt;
    if (!table)
        return false;
    util::CByteReader in(table->bytes);
    for (std::uint32_t id = 0; id < (m_header.phoneCount & 0xFFFF); ++id)
    {
        std::uint32_t properties = 0;
        TPhone phone = {};
        std::uint16_t character = 0;
        if (!in.Read(properties) || !in.Read(phone.language) || !in.Read(phone.alphabet))
            return false;
        do
        {
            if (!in.Read(character))
                return false;
            character &= 0xFF;
            if (character)
                phone.name += static_cast<char>(character);
        } while (character);

        // Ids are places in the table: a skipped record leaves its place to the next one.
        if (!m_phoneIds.try_emplace(phone, id).second)
            continue;
        m_longestName = std::max(m_longestName, phone.name.size());
        m_phones.resize(id + 1, phone);
        m_phoneInfos.resize(id + 1, DescribePhone(properties));
    }
    return true;
}

std::uint8_t TPackBinDiphoneDB::getLanguageID()
{
    const auto language = static_cast<std::uint8_t>(m_header.languageId);
    return language ? language : IDiphoneDB::getLanguageID();
}

std::uint16_t TPackBinDiphoneDB::getPhoneId(const char** text, std::uint8_t language, std::uint8_t alphabet)
{
    if (!text || !*text)
        return kNoPhone;
    const std::string_view name = std::string_view(*text).substr(0, std::string_view(*text).find('|'));
    TPhone phone = {language, alphabet, std::string(name.substr(0, m_longestName))};
    for (; !phone.name.empty(); phone.name.pop_back())
        if (const auto known = m_phoneIds.find(phone); known != m_phoneIds.end())
        {
            *text += phone.name.size();
            return known->second;
        }
    return kNoPhone;
}

const char* TPackBinDiphoneDB::getPhoneName(std::uint16_t phone)
{
    return phone < m_phones.size() ? m_phones[phone].name.c_str() : "";
}

bool TPackBinDiphoneDB::getPhoneInfo(std::uint16_t phone, TPhoneInfo& info)
{
    if (phone >= m_phoneInfos.size())
        return false;
    info = m_phoneInfos[phone];
    return true;
}

}
