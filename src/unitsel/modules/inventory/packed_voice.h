// The inventory of a voice that lies in one packed file, read in place.
#pragma once

#include "unitsel/modules/diphone_db.h"
#include "unitsel/service/file_mapper.h"

#include <cstddef>
#include <map>
#include <span>
#include <string>
#include <vector>

namespace qlv::unitsel {

class TPackBinDiphoneDB final : public IDiphoneDB
{
public:
    // Opens "data/voices/NAME.vbk" or "data/voices/NAME" below the data root, or the file at
    // the path NAME, or whatever the host handed over instead. Without such a file, or with a
    // damaged one, getName answers null. One of another format throws a std::string.
    explicit TPackBinDiphoneDB(const char* voice);

    std::uint32_t getId() override { return m_header.VoiceId(); }
    const char* getName() override { return m_open ? m_name.c_str() : nullptr; }
    std::uint32_t getSampleRate() override { return m_header.sampleRate; }
    std::uint8_t getLanguageID() override;

    std::uint16_t getNumberOfPhones() override { return static_cast<std::uint16_t>(m_phones.size()); }
    const TPhone* getPhones() override { return m_phones.data(); }
    std::uint16_t getPhoneId(const char** text, std::uint8_t language, std::uint8_t alphabet) override;
    const char* getPhoneName(std::uint16_t phone) override;
    bool getPhoneInfo(std::uint16_t phone, TPhoneInfo& info) override;

    std::uint8_t* getFileData(const char* name, unsigned long* size) override;

private:
    bool Open();
    bool LoadPhones();

    // The bytes from `begin` to `end` in clear, or false when the file lacks them.
    bool ReadTable(std::uint64_t begin, std::uint64_t end, bool scrambled, std::vector<std::byte>& table) const;

    utils::FileMapper m_file;
    bool m_open = false;
    TBinVoiceHeader m_header = {};
    std::string m_name;

    // By phone id. Of records with the same key the first one counts.
    std::vector<TPhone> m_phones;
    std::vector<TPhoneInfo> m_phoneInfos;
    std::map<TPhone, std::uint16_t> m_phoneIds;
    std::size_t m_longestName = 0;
};

}
