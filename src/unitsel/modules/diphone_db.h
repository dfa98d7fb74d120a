// What a unit-selection voice answers: its phones, the recorded units and their costs, and
// the audio. One voice is shared by all ports and isn't changed once it is open.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

namespace qlv::unitsel {

class IInstanceDelegator;
struct TCostComponents;
struct TInstanceData;
struct TPhrasingData;
struct TProsodyData;
struct TTargetData;

constexpr std::uint16_t kNoPhone = 0xFFFF;
constexpr std::uint16_t kNoDiphone = 0xFFFF;

// What identifies a phone: ids of the language and the phonetic alphabet, and its name.
struct TPhone
{
    std::uint8_t language;
    std::uint8_t alphabet;
    std::string name;

    // The pause "_" is the same phone in all languages.
    bool operator<(const TPhone& other) const;

    // The shape of the mouth, 0 to 21, and the phone's name without signs of stress.
    void viseme(std::uint16_t& id, std::string& phoneme) const;
};

struct TPhoneInfo
{
    std::uint32_t properties = 0;
    bool voiced = false, vowel = false, plosive = false, nasal = false, dental = false, fricative = false, palatal = false,
         r = false, silence = false;
};

// Where two phones are compared. A diphone begins in the middle of its left phone, so a
// stand-in for that one is sought by its end, and one for the right phone by its start.
enum PhoneDistanceType
{
    DISTANCE_start = 0,
    DISTANCE_middle = 1,
    DISTANCE_end = 2,
};

// Units are opaque pointers; the delegator reads their fields. The order of the operations
// is fixed: modules may be built apart. A voice needs to provide what is abstract here; the
// rest answers that it has nothing.
class IDiphoneDB
{
public:
    virtual ~IDiphoneDB() = default;
    virtual std::uint32_t getId() = 0;

    // ---- Phones. getPhoneId reads the longest name at *text and moves *text behind it.
    virtual std::uint16_t getNumberOfPhones() = 0;
    virtual const TPhone* getPhones() = 0;
    virtual std::uint16_t getPhoneId(const char** text, std::uint8_t language, std::uint8_t alphabet);
    virtual const char* getPhoneName(std::uint16_t phone);
    virtual bool getPhoneInfo(std::uint16_t phone, TPhoneInfo& info);

    // ---- Diphones and their recorded units
    virtual std::uint16_t queryDiphone(TTargetData* target);
    virtual bool getDiphone(std::uint16_t diphone, TTargetData& target);
    virtual std::uint32_t getNumberOfInstances(std::uint16_t diphone);
    virtual void* getDiphoneInstance(std::uint16_t diphone, std::uint32_t index);
    virtual void* getDiphoneInstance(std::uint32_t instance);
    virtual bool getInstance(void* instance, TInstanceData& data);
    virtual void* getSentence(void* instance);

    // ---- Audio
    virtual void* getSmiley(const char* name, std::uint32_t variant);
    virtual void releaseSmiley(void* smiley);
    virtual std::uint32_t readSmileyData(std::int16_t* samples, std::uint32_t count, void* smiley);

    // Writes the unit's audio with a margin in front; `margin` receives its seconds. Without
    // a duration above 0 the unit's own end counts. Null readers stand for the voice's own,
    // which only one thread may use.
    virtual std::uint32_t fillAudioData(void* instance, double duration, double* margin, std::int16_t* samples,
                                        std::uint32_t capacity, void* readers);
    virtual void* startAudioDataRead();
    virtual void endAudioDataRead(void* readers);
    virtual std::uint32_t getSampleRate();

    // ---- Costs
    virtual float phoneDistance(std::uint16_t from, std::uint16_t to, PhoneDistanceType type, float otherwise);
    virtual float getTargetCost(void* instance, const TTargetData* target, TCostComponents* components);
    virtual float getSpectralCost(void* a, void* b, bool boundaryJoin);
    virtual float getF0Cost(void* a, void* b, bool boundaryJoin);
    virtual float getRateCost(void* a, void* b, bool boundaryJoin);

    // ---- Of one unit. Marks are seconds from its start.
    virtual std::uint16_t getInstDiphone(void* instance);
    virtual std::uint32_t getInstPitchMarks(void* instance, float* marks, std::uint32_t count, char* voiced);
    virtual void* getInstIntensity(void* instance);

    virtual const char* getName();
    virtual IInstanceDelegator* getInstanceDelegator();
    virtual void log(void* a, void* b, std::uint32_t c, std::uint32_t d);

    // A copy of an embedded file, or null; release it with releaseFileData.
    virtual std::uint8_t* getFileData(const char* name, unsigned long* size) = 0;
    virtual void releaseFileData(std::uint8_t* data);

    virtual float getJoinCost(void* a, void* b);
    virtual std::uint8_t getLanguageID();
    virtual std::uint16_t getDomainId(const std::string& name);
    virtual const char* getDomainName(std::uint16_t domain);

    // The voice's defaults for options of requests: its attributes in the order of their
    // names; null past the last one.
    virtual const char* getAttribute(const char* name);
    virtual const char* getAttributeName(std::uint32_t index);

    virtual void predictPauses(std::vector<TPhrasingData>& words);
    virtual void predictProsody(std::vector<TProsodyData>& phones);
    virtual void* getNeuralEngine();
};

// How a voice file (".vbk") begins. All numbers are little-endian, offsets count from the
// file's start.
struct TBinVoiceHeader
{
    static constexpr std::uint8_t kFormatVersion = 6;
    static constexpr std::uint32_t kScrambled = 1;       // of phoneFlags, diphoneFlags, instanceFlags
    static constexpr std::uint32_t kMale = 4;            // of phoneFlags
    static constexpr std::uint32_t kFemale = 8;
    static constexpr std::uint32_t kPackedInstances = 2; // of instanceFlags
    static constexpr std::uint32_t kNoPitchMarks = 1;    // of pitchMarkFlags
    static constexpr std::uint32_t kPackedPitchMarks = 2;

    std::uint8_t reserved0[3];
    std::uint8_t formatVersion;
    std::uint32_t headerSize;
    char voiceName[32];  // 31 bytes count
    std::uint32_t sampleRate;
    std::uint32_t maskedVoiceId;
    std::uint32_t audioStoreCount;
    std::uint32_t languageId;
    std::uint64_t phoneTableOffset;
    std::uint32_t phoneCount;
    std::uint32_t phoneFlags;
    std::uint64_t diphoneTableOffset;
    std::uint32_t diphoneCount;
    std::uint32_t diphoneFlags;
    std::uint64_t instanceTableOffset;
    std::uint32_t instanceCount;
    std::uint32_t instanceFlags;
    std::uint64_t pitchMarkOffset;
    std::uint32_t pitchMarkCount;
    std::uint32_t pitchMarkFlags;
    std::uint64_t voicingOffset;
    std::uint32_t voicingSize;
    std::uint8_t reserved132[12];
    std::uint64_t dataAreaOffset;
    std::uint64_t dataAreaSize;
    std::uint32_t reserved160;
    std::uint32_t keyLength;
    std::uint32_t reserved168;
    std::uint8_t scrambleKey[20];
    std::uint64_t streamEnd;
    std::uint64_t reserved200;

    std::uint32_t VoiceId() const;
    std::string Name() const;
};
static_assert(sizeof(TBinVoiceHeader) == 208 && offsetof(TBinVoiceHeader, scrambleKey) == 172 &&
              offsetof(TBinVoiceHeader, streamEnd) == 192);

}
