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

TPackBinDiphoneDB::TPackBinDiphoneDB(const char* voice) : m_file(FindVoice(voice).c_str())
{
    m_open = Open();
}

bool TPackBinDiphoneDB::Open()
{
    const std::span<const std::byte> bytes = m_file.Bytes();
    if (bytes.size() < sizeof m_header)
        return false;
    m_header = util::Load<TBinVoiceHeader>(bytes.data());
    if (m_header.formatVersion != TBinVoiceHeader::kFormatVersion)
        throw std::string("Incompatible vbk version!");
    m_name = m_header.Name();
    return LoadPhones();
}

bool TPackBinDiphoneDB::ReadTable(std::uint64_t begin, std::uint64_t end, bool scrambled, std::vector<std::byte>& table) const
{
    const std::span<const std::byte> bytes = m_file.Bytes();
    if (begin > end || end > bytes.size())
        return false;
    const std::span<const std::byte> stored = bytes.subspan(begin, end - begin);
    table.assign(stored.begin(), stored.end());
    if (!scrambled)
        return true;
    if (m_header.keyLength == 0 || m_header.keyLength > sizeof m_header.scrambleKey)
        return false;
    for (std::size_t i = 0; i < table.size(); ++i)
        table[i] ^= std::byte{m_header.scrambleKey[i % m_header.keyLength]};
    return true;
}

bool TPackBinDiphoneDB::LoadPhones()
{
    std::vector<std::byte> table;
    if (!ReadTable(m_header.phoneTableOffset, m_header.diphoneTableOffset, m_header.phoneFlags & m_header.kScrambled, table))
        return false;
    util::CByteReader in(table);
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

std::uint8_t* TPackBinDiphoneDB::getFileData(const char*, unsigned long* size)
{
    if (size)
        *size = 0;
    return nullptr;
}

}
