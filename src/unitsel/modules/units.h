// What modules and voice tell each other of recorded units: the target that a place in a
// sentence asks for, what is stored of each unit, and the weights of their comparison.
//
// A unit is a diphone: from the middle of its left phone to the middle of its right one.
// F0 is in Hz, log-F0 the natural logarithm of it.
#pragma once

#include "unitsel/modules/diphone_db.h"

#include <array>
#include <cstdint>
#include <string>

namespace qlv::unitsel {

class INode;

// How a phrase ends.
enum PauseType : std::uint8_t
{
    PAUSE_none = 0,
    PAUSE_comma = 1,
    PAUSE_affirmative = 2,
    PAUSE_question = 3,
    PAUSE_whquestion = 4,
    PAUSE_exclamation = 5,
};

// Where a diphone stands in its sentence, in the 16 bytes that voice files store:
//     info[TProsodicInfo::kWordPosFwd], info.Set(TProsodicInfo::kWordPosFwd, 7)
// Counters stop at the largest value of their field.
class TProsodicInfo
{
public:
    struct Field
    {
        std::uint8_t byte, shift, bits;

        constexpr unsigned Largest() const { return (1u << bits) - 1; }
    };
    static constexpr Field kWordBreak{0, 0, 1};      // a word ends inside, or one side is silent
    static constexpr Field kSp{0, 1, 1};             // the left phone's "sp" attribute
    static constexpr Field kWordPosFwd{0, 2, 3};     // from the last word break, 1 at first
    static constexpr Field kWordPosBwd{0, 5, 3};     // from the next one
    static constexpr Field kLeftVowel{1, 0, 1};
    static constexpr Field kRightVowel{1, 1, 1};
    static constexpr Field kVowelDistFwd{1, 2, 3};   // units since the last left vowel
    static constexpr Field kVowelDistBwd{1, 5, 3};   // up to the next right vowel
    static constexpr Field kLeftStress{2, 0, 4};
    static constexpr Field kPrevStress{2, 4, 4};     // of the last stressed phone before; 0 for none
    static constexpr Field kVowelsSinceStress{3, 0, 4};
    static constexpr Field kRightStress{3, 4, 4};
    static constexpr Field kNextStress{4, 0, 4};
    static constexpr Field kVowelsToStress{4, 4, 4};
    static constexpr Field kPrevPauseType{5, 0, 4};
    static constexpr Field kVowelsSincePause{5, 4, 4};
    static constexpr Field kNextPauseType{6, 0, 4};
    static constexpr Field kVowelsToPause{6, 4, 4};
    static constexpr Field kSyllableBreak{9, 7, 1};

    // How well a recorded unit fits at a pause; 0 in targets.
    static constexpr Field kPrevPauseScore{10, 0, 8};
    static constexpr Field kAffirmativeScore{11, 0, 8};
    static constexpr Field kExclamationScore{12, 0, 8};
    static constexpr Field kQuestionScore{13, 0, 8};
    static constexpr Field kWhQuestionScore{14, 0, 8};
    static constexpr Field kCommaScore{15, 0, 8};

    constexpr unsigned operator[](Field field) const { return m_bytes[field.byte] >> field.shift & field.Largest(); }
    constexpr void Set(Field field, unsigned value)
    {
        const unsigned others = m_bytes[field.byte] & ~(field.Largest() << field.shift);
        m_bytes[field.byte] = static_cast<std::uint8_t>(others | (value & field.Largest()) << field.shift);
    }

    bool operator==(const TProsodicInfo&) const = default;

private:
    std::array<std::uint8_t, 16> m_bytes = {};
};
static_assert(sizeof(TProsodicInfo) == 16 && alignof(TProsodicInfo) == 1);

// Weights and penalties of the costs of one place in the sentence. All can be set by
// parameters of their names.
struct TDiphoneCostWeights
{
    float wJSpectral = 0.4f;  // joins: spectrum, F0
    float wJF0 = 0.6f;
    float wTContext = 0.2f;   // target: neighbouring phones
    float wTDur = 0.2f;       // joins: speaking rate
    float wTF0 = 0.6f;        // target: place in the sentence, predicted duration, predicted log-F0
    float wTPDur = 0;
    float wTPF0 = 0;
    float WTarget = 0.5f;     // all of the target cost, all of the join cost
    float WJoin = 0.5f;
    bool includeDeprecated = false;
    float wExternal = 0;      // the cost that the voice itself gives a unit
    float externalJoinCostWeight = 0;
    float bPenalty = 0;       // any join, one after another, one at a vowel or pause
    float bbPenalty = 0;
    float bvPenalty = 0.1f;
    float lvPenalty = 0.1f;   // last vowel before a pause
    float wbPenalty = 0.1f;   // word break too much, missing
    float nwbPenalty = 0.1f;
    float sbPenalty = 0;      // syllable break
    float wDomain = 0.1f;
    bool domainStar = false;  // "wDomain" ends with "*"
    bool NormalizeTargetCost = false;
    std::uint32_t ExpCosts = 0;
    bool xjc = false;
    float edi = 0.5f;         // emphasis
    float wEmphasis = 0.25f;
    float wExclude = 10;      // units that an earlier pass of the search chose
    float wRand = 0;
};

// What one place in a sentence asks for. Phones are ids of the voice, kNoPhone for none.
struct TTargetData
{
    std::uint16_t leftPhone = kNoPhone;
    std::uint16_t rightPhone = kNoPhone;
    std::uint16_t leftContext = kNoPhone;  // before the left phone, and one more
    std::uint16_t leftLeftContext = kNoPhone;
    std::uint16_t rightContext = kNoPhone;
    std::uint16_t rightRightContext = kNoPhone;
    bool wordBoundary = false;  // between the two phones
    bool syllableBoundary = false;

    // Copies of what the voice knows of the diphone.
    TPhone leftPhoneRec = {1, 0, "_"};
    TPhone rightPhoneRec = {1, 0, "_"};
    TPhoneInfo leftInfo = {};
    TPhoneInfo rightInfo = {};
    float diphoneDuration = 0.1f;  // seconds
    std::uint32_t instanceCount = 0;

    // Predictions. Durations of whole phones are in frames of 5 ms.
    float leftDurMean = 0, leftDurVari = 0;
    float rightDurMean = 0, rightDurVari = 0;
    float lf0StartMean = 0, lf0MidMean = 0, lf0EndMean = 0;
    float lf0StartVari = 0, lf0MidVari = 0, lf0EndVari = 0;

    TProsodicInfo prosodic;
    bool freeLeftPhone = false;  // a similar phone will do
    bool freeRightPhone = false;
    TDiphoneCostWeights weights;
    std::uint32_t emphasis = 0;  // 0 none, 1 reduced, 2 moderate, 3 strong
    bool emphasisChanged = false;
};

// What is stored of a recorded unit.
struct TInstanceData
{
    std::uint16_t leftLeftContext = 0, leftContext = 0, rightContext = 0, rightRightContext = 0;
    std::uint32_t id = 0;
    std::uint32_t id2 = 0;   // the next unit of the same recording has the next one
    float duration = 0;      // seconds
    std::uint16_t leftDuration = 0, rightDuration = 0;  // of each half, in milliseconds
    float logF0Start = 0, logF0Mid = 0, logF0End = 0;   // minus infinity where no F0 is stored
    TProsodicInfo prosodic = {};
    bool deprecated = false;
    float externalCost = 0;
};

// The parts of a target cost, unweighted.
struct TCostComponents
{
    float prosodic, context, penalties, prosodyDuration, prosodyF0;
};

// One phone of a sentence for the prediction of duration and log-F0. Texts may be null.
struct TProsodyData
{
    std::uint16_t phone = kNoPhone;
    const char* name = nullptr;
    const char* wordText = nullptr;
    const char* pos = nullptr;  // part of speech
    bool wordStart = false, wordEnd = false, syllableStart = false, syllableEnd = false, silence = false;
    const char* sentenceType = nullptr;
    INode* node = nullptr;

    // The predictions; the duration is in frames of 5 ms.
    float durationMean = 0, durationVari = 0;
    float lf0MidMean = 0, lf0MidVari = 0;
    float lf0StartMean = 0, lf0StartVari = 0;
    float lf0EndMean = 0, lf0EndVari = 0;
    std::string full = {};  // the label that they were found by
};

// Reads the fields of stored units, whose layout only the voice knows. The order of the
// operations is fixed: modules may be built apart.
class IInstanceDelegator
{
public:
    static constexpr std::size_t kDebugInfoSize = 256;

    virtual ~IInstanceDelegator() = default;
    virtual std::uint32_t getId(void*) { return 0; }
    virtual std::uint32_t getId2(void*) { return 0; }
    virtual std::uint16_t getStorageId(void*) { return 0; }  // the audio store with its sound
    virtual double getStartTime(void*) { return 0; }         // seconds in the store
    virtual double getEndTime(void*) { return 0; }
    virtual double getMidTime(void*) { return 0; }           // where the two phones meet
    virtual double getDuration(void*) { return 0; }
    virtual std::uint16_t getLeftDuration(void*) { return 0; }
    virtual std::uint16_t getRightDuration(void*) { return 0; }
    virtual std::uint16_t getLeftContext(void*) { return 0; }
    virtual std::uint16_t getLeftLeftContext(void*) { return 0; }
    virtual std::uint16_t getRightContext(void*) { return 0; }
    virtual std::uint16_t getRightRightContext(void*) { return 0; }
    virtual std::uint16_t getSentenceId(void*) { return 0; }
    virtual std::uint16_t getSentencePos(void*) { return 0; }
    virtual std::uint32_t getPitchMarksLength(void*) { return 0; }
    virtual const TProsodicInfo* getProsodicInfo(void*) { return nullptr; }
    virtual float getExternalCost(void*) { return 0; }
    virtual char* debugInfo(void*, char* /*buffer*/) { return nullptr; }  // of kDebugInfoSize bytes
    virtual bool isGood(void*) { return true; }  // false: never to be chosen
    virtual bool canBreakLeft(void*) { return true; }
    virtual bool canBreakRight(void*) { return true; }
    virtual bool isDeprecated(void*) { return false; }
    virtual void setDeprecated(void*, bool) {}
    virtual std::uint16_t getMidIndex(void*) { return 0xFFFF; }  // of the pitch mark where the phones meet
    virtual std::uint16_t getF0Start(void*) { return 0; }
    virtual std::uint16_t getF0Mid(void*) { return 0; }
    virtual std::uint16_t getF0End(void*) { return 0; }
    virtual std::uint16_t getInstDiphIdx(void*) { return 0xFFFF; }
    virtual std::uint16_t getDomainId(void*) { return 0xFFFF; }
    virtual const float* getRightSpectrum(void*) { return nullptr; }  // 12 values
    virtual const float* getLeftSpectrum(void*) { return nullptr; }
};

}
