// The inventory of a voice that lies in one packed file, read in place.
//
// packed_voice.cpp opens it and knows its phones, voice_units.cpp finds units, voice_audio.cpp
// reads what was recorded, and voice_files.cpp what else the file holds.
#pragma once

#include "unitsel/modules/costs/prosody_model.h"
#include "unitsel/modules/diphone_db.h"
#include "unitsel/modules/inventory/audio_reader.h"
#include "unitsel/modules/inventory/phone_distances.h"
#include "unitsel/modules/inventory/stored_units.h"
#include "unitsel/service/file_mapper.h"
#include "util/once.h"

#include <array>
#include <cstddef>
#include <map>
#include <memory>
#include <optional>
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
    ~TPackBinDiphoneDB() override;

    std::uint32_t getId() override { return m_header.VoiceId(); }
    const char* getName() override { return m_open ? m_name.c_str() : nullptr; }
    std::uint32_t getSampleRate() override { return m_header.sampleRate; }
    std::uint8_t getLanguageID() override;

    std::uint16_t getNumberOfPhones() override { return static_cast<std::uint16_t>(m_phones.size()); }
    const TPhone* getPhones() override { return m_phones.data(); }
    std::uint16_t getPhoneId(const char** text, std::uint8_t language, std::uint8_t alphabet) override;
    const char* getPhoneName(std::uint16_t phone) override;
    bool getPhoneInfo(std::uint16_t phone, TPhoneInfo& info) override;
    float phoneDistance(std::uint16_t from, std::uint16_t to, PhoneDistanceType type, float otherwise) override;

    std::uint16_t getDiphone(std::uint16_t left, std::uint16_t right) const;
    std::uint16_t queryDiphone(TTargetData* target) override;
    bool getDiphone(std::uint16_t diphone, TTargetData& target) override;
    std::uint32_t getNumberOfInstances(std::uint16_t diphone) override;
    void* getDiphoneInstance(std::uint16_t diphone, std::uint32_t index) override;
    void* getDiphoneInstance(std::uint32_t instance) override;
    bool getInstance(void* instance, TInstanceData& data) override;
    std::uint16_t getInstDiphone(void* instance) override { return m_delegator->getDiphoneIndex(instance); }
    IInstanceDelegator* getInstanceDelegator() override { return m_delegator.get(); }

    float getTargetCost(void* instance, const TTargetData* target, TCostComponents* components) override;
    float getSpectralCost(void* a, void* b, bool boundaryJoin) override;
    float getF0Cost(void* a, void* b, bool boundaryJoin) override;
    float getRateCost(void* a, void* b, bool boundaryJoin) override;

    void* getSmiley(const char* name, std::uint32_t variant) override;
    void releaseSmiley(void* smiley) override;
    std::uint32_t readSmileyData(std::int16_t* samples, std::uint32_t count, void* smiley) override;
    std::uint32_t fillAudioData(void* instance, double duration, double* margin, std::int16_t* samples,
                                std::uint32_t capacity, void* readers) override;
    void* startAudioDataRead() override;
    void endAudioDataRead(void* readers) override;
    std::uint32_t getInstPitchMarks(void* instance, float* marks, std::uint32_t count, char* voiced) override;

    std::uint8_t* getFileData(const char* name, unsigned long* size) override;
    std::uint16_t getDomainId(const std::string& name) override;
    const char* getDomainName(std::uint16_t domain) override;
    const char* getAttribute(const char* name) override;
    const char* getAttributeName(std::uint32_t index) override;
    void predictProsody(std::vector<TProsodyData>& phones) override { m_prosody.predict(phones, m_phoneInfos); }

private:
    // A part of the file in clear and aligned for its records: in place, or a copy.
    struct Table
    {
        std::span<const std::byte> bytes;
        std::vector<std::byte> copy;
    };

    // One piece of the stream behind the tables.
    struct Record
    {
        static constexpr std::uint32_t kIsName = 2;  // of what comes next; a clip's

        std::uint32_t flags;
        std::span<const std::byte> payload;
    };

    struct Opened {};
    TPackBinDiphoneDB(const std::string& path, Opened);

    bool Open();
    bool LoadPhones();
    bool LoadUnits();
    bool LoadMarks();
    bool LoadStores();
    void LoadTexts();
    void LoadExclusions(const std::string& path);
    void LoadProsody(const std::string& path);

    bool Has(std::uint64_t offset, std::uint64_t size) const;
    std::optional<Table> ReadTable(std::uint64_t offset, std::uint64_t size, std::uint32_t flags) const;
    std::span<const std::uint8_t> Key(std::uint32_t flags) const;  // none for what isn't scrambled

    // The records behind the tables. A name comes before what it names.
    std::uint64_t StreamBegin() const;
    std::uint64_t StreamEnd() const;
    std::optional<Record> ReadRecord(std::uint64_t& offset) const;  // and moves behind it
    std::string InClear(const Record& record) const;
    // An embedded file: in place, or a copy of a scrambled one.
    std::string_view ReadText(const char* name, std::string& copy) const;
    std::string ReadText(const char* name) const;
    const CPhoneDistances& Distances();

    utils::FileMapper m_file;
    bool m_open = false;
    TBinVoiceHeader m_header = {};
    std::string m_name;

    // By phone id. Of records with the same key the first one counts.
    std::vector<TPhone> m_phones;
    std::vector<TPhoneInfo> m_phoneInfos;
    std::map<TPhone, std::uint16_t> m_phoneIds;
    std::size_t m_longestName = 0;
    CPhoneDistances m_distances;  // ask Distances()
    util::COnce m_areDistancesRead;

    Table m_diphoneTable, m_instanceTable;
    std::span<const StoredDiphone> m_diphones;  // sorted by their phones
    std::size_t m_instanceSize = sizeof(FullUnit);
    std::unique_ptr<TDiphoneInstanceDataDelegator> m_delegator;

    std::span<const std::byte> m_marks, m_voicing;
    std::vector<Record> m_stores;
    void* m_readers = nullptr;  // for callers that bring none

    std::map<std::string, Record, std::less<>> m_files;
    std::map<std::string, std::uint32_t, std::less<>> m_domains;
    std::map<std::string, std::string, std::less<>> m_attributes;
    std::array<std::string, 4> m_prosodyFiles;  // as far as they don't lie in the voice's in clear
    THTSProsodyModel m_prosody;
};

}
