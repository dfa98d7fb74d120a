/*
 * Orders phones and finds their mouth shapes, gives the answers of a voice that lacks a feature,
 * and decodes the id and name in a voice file's header. The defaults follow one pattern: an
 * invalid id, null, zero or false, with the caller's output left untouched. A voice overrides
 * those for which it has data, and callers can ask any voice anything without knowing which.
 */
#include "unitsel/modules/diphone_db.h"

#include "unitsel/service/languages.h"
#include "util/ascii.h"
#include "util/byte_reader.h"

#include <algorithm>
#include <cstring>
#include <iterator>
#include <string_view>
#include <tuple>

namespace qlv::unitsel {

// Pauses come before all other phones, as false sorts before true. Two of them with different
// languages have equal keys, so neither is less, and a sorted container takes them for one phone.
bool TPhone::operator<(const TPhone& other) const
{
    // One key for all pauses. It keeps the order of all other phones intact.
    const auto key = [](const TPhone& phone) {
        const bool pause = phone.name == "_";
        return std::make_tuple(!pause, pause ? 0 : phone.language, pause ? 0 : phone.alphabet, std::string_view(phone.name));
    };
    return key(*this) < key(other);
}

// Example: "'a1" loses its mark and its digit, and "a" is found in "Aa" at place 2. A lone digit
// is a name, so "3" stays and gives 5.
void TPhone::viseme(std::uint16_t& id, std::string& phoneme) const
{
    // By the first character; the place is the viseme.
    constexpr std::string_view kShapes[] = {"", "@V{", "Aa", "OQo", "Ee", "3", "HIJijy", "Uuw", "Y", "C", "B", "W",
                                            "GXhx", "Rr", "Ll", "sz", "SZ", "DT", "fv", "Ndnt", "cgkq", "Mbmp"};
    phoneme = name;
    std::erase_if(phoneme, [](char c) { return c == '\'' || c == '%'; });
    if (phoneme.size() > 1 && util::IsAsciiDigit(phoneme.back()))
        phoneme.pop_back();
    // The empty entry at 0 matches nothing and only keeps the place. Empty names and characters in
    // no entry, such as "_", end up at 0 too.
    const auto* const shape = std::ranges::find_if(kShapes, [&phoneme](std::string_view s) { return !phoneme.empty() && s.find(phoneme[0]) != s.npos; });
    id = shape == std::end(kShapes) ? 0 : static_cast<std::uint16_t>(shape - kShapes);
}

// The text pointer isn't moved, so a caller that loops over a text has to stop at kNoPhone.
std::uint16_t IDiphoneDB::getPhoneId(const char**, std::uint8_t, std::uint8_t) { return kNoPhone; }
const char* IDiphoneDB::getPhoneName(std::uint16_t) { return nullptr; }
bool IDiphoneDB::getPhoneInfo(std::uint16_t, TPhoneInfo&) { return false; }

std::uint16_t IDiphoneDB::queryDiphone(TTargetData*) { return kNoDiphone; }
bool IDiphoneDB::getDiphone(std::uint16_t, TTargetData&) { return false; }
std::uint32_t IDiphoneDB::getNumberOfInstances(std::uint16_t) { return 0; }
void* IDiphoneDB::getDiphoneInstance(std::uint16_t, std::uint32_t) { return nullptr; }
void* IDiphoneDB::getDiphoneInstance(std::uint32_t) { return nullptr; }
bool IDiphoneDB::getInstance(void*, TInstanceData&) { return false; }
void* IDiphoneDB::getSentence(void*) { return nullptr; }

void* IDiphoneDB::getSmiley(const char*, std::uint32_t) { return nullptr; }
void IDiphoneDB::releaseSmiley(void*) {}
std::uint32_t IDiphoneDB::readSmileyData(std::int16_t*, std::uint32_t, void*) { return 0; }
std::uint32_t IDiphoneDB::fillAudioData(void*, double, double*, std::int16_t*, std::uint32_t, void*) { return 0; }
void* IDiphoneDB::startAudioDataRead() { return nullptr; }
void IDiphoneDB::endAudioDataRead(void*) {}
// The only default that is a real value: a voice with another rate must override it.
std::uint32_t IDiphoneDB::getSampleRate() { return 44100; }

// Without a table of distances the caller's own estimate stands.
float IDiphoneDB::phoneDistance(std::uint16_t, std::uint16_t, PhoneDistanceType, float otherwise) { return otherwise; }
// Costs of 0 favour no unit over another. The components aren't filled in.
float IDiphoneDB::getTargetCost(void*, const TTargetData*, TCostComponents*) { return 0; }
float IDiphoneDB::getSpectralCost(void*, void*, bool) { return 0; }
float IDiphoneDB::getF0Cost(void*, void*, bool) { return 0; }
float IDiphoneDB::getRateCost(void*, void*, bool) { return 0; }

std::uint16_t IDiphoneDB::getInstDiphone(void*) { return kNoDiphone; }
std::uint32_t IDiphoneDB::getInstPitchMarks(void*, float*, std::uint32_t, char*) { return 0; }
void* IDiphoneDB::getInstIntensity(void*) { return nullptr; }

const char* IDiphoneDB::getName() { return nullptr; }
IInstanceDelegator* IDiphoneDB::getInstanceDelegator() { return nullptr; }
void IDiphoneDB::log(void*, void*, std::uint32_t, std::uint32_t) {}
// Fits memory from new[]. A voice whose getFileData allocates in another way must override this as
// well.
void IDiphoneDB::releaseFileData(std::uint8_t* data) { delete[] data; }
float IDiphoneDB::getJoinCost(void*, void*) { return 0; }

std::uint8_t IDiphoneDB::getLanguageID()
{
    // The first phone speaks for the whole voice. The count is checked first, as there may be no
    // phone to read.
    return getNumberOfPhones() > 0 ? getPhones()->language : kNoLanguage;
}

std::uint16_t IDiphoneDB::getDomainId(const std::string&) { return 0; }
const char* IDiphoneDB::getDomainName(std::uint16_t) { return nullptr; }
const char* IDiphoneDB::getAttribute(const char*) { return nullptr; }
const char* IDiphoneDB::getAttributeName(std::uint32_t) { return nullptr; }
// The predictions leave the entries as they came, so values set beforehand remain.
void IDiphoneDB::predictPauses(std::vector<TPhrasingData>&) {}
void IDiphoneDB::predictProsody(std::vector<TProsodyData>&) {}
void* IDiphoneDB::getNeuralEngine() { return nullptr; }

std::uint32_t TBinVoiceHeader::VoiceId() const
{
    // The id is stored XORed with the first four bytes of the key; the same operation again
    // restores it.
    return maskedVoiceId ^ util::Load<std::uint32_t>(scrambleKey);
}

std::string TBinVoiceHeader::Name() const
{
    // At most 31 bytes are read, so a name that fills the field without a closing zero still ends
    // inside it.
    return {voiceName, strnlen(voiceName, sizeof voiceName - 1)};
}

}
