// The functions that a host calls.
#include <qlv/qlv.h>

#include "api/back_ends.h"
#include "api/gate.h"
#include "api/globals.h"
#include "frontend/no_memory.h"
#include "inventory/inventory.h"
#include "korean/uc.h"
#include "mandarin/analysis/analysis.h"

#include <algorithm>
#include <new>
#include <optional>

using namespace qlv::api;
using qlv::config::Output;

namespace {

// The call that has the engine to itself, or None. It stays set while that call lends its turn to
// others, which is how a second such call learns that it must go away.
std::atomic<Call> g_atWork = Call::None;
// Guards the state of the engine and its back ends. A long call may let go of it while it waits,
// so holding a turn doesn't mean that nothing is being spoken; only g_atWork tells that.
CTurns g_turns;

// Built on the first call, around the engine; a local static makes that happen once even when two
// threads come first together.
CBackEnds& BackEnds()
{
    static CBackEnds backEnds(Engine());
    return backEnds;
}

// QLVSet_Language reports who is in its way, the other calls report themselves. With Synthesize,
// which is 6, at work, the former gets its base code plus 6, and a second QLVSynthesize gets 8 * 6
// + 93 = 141.
std::uint32_t BusyCode(Call call, Call holder)
{
    return call == Call::SetLanguage ? QLV_BUSY_SET_LANGUAGE + static_cast<std::uint32_t>(holder)
                                     : 8 * static_cast<std::uint32_t>(call) + 93;
}

// For what only sets or asks something.
template<class Work>
auto InTurn(Work work) -> decltype(work())
{
    const std::lock_guard turn(g_turns);
    return work();
}

// Modules have codes of their own for it.
bool IsLackOfMemory(std::uint32_t result)
{
    constexpr std::uint32_t kCodes[] = {
        qlv::mandarin::kNoMemory,     qlv::korean::kUcNoMemory,     qlv::synth::kModelNoMemory,
        qlv::synth::kSstreamNoMemory, qlv::synth::kPstreamNoMemory, static_cast<std::uint32_t>(qlv::unitsel::kTaskNoMemory)};
    return qlv::frontend::IsLackOfMemory(result) || std::ranges::find(kCodes, result) != std::end(kCodes);
}

// The same for work that may need memory.
template<class Work>
std::uint32_t Checked(Work work)
{
    try
    {
        const std::uint32_t result = work();
        return IsLackOfMemory(result) ? std::uint32_t{QLV_NO_MEMORY} : result;
    }
    catch (const std::bad_alloc&)
    {
        return QLV_NO_MEMORY;
    }
}

// For what no second call may disturb.
template<class Work>
std::uint32_t Alone(Call call, Work work)
{
    // The claim has to come before the lock. The other way round, a second call would wait for the
    // turn and not be refused at once.
    const CClaim claim(g_atWork, call);
    if (!claim.Entered())
        return BusyCode(call, claim.Holder());
    std::unique_lock turn(g_turns);
    return Checked([&] { return work(turn); });
}

}

// ---- Choosing a voice

std::uint32_t QLVSetVoice(std::uint32_t mode, const char* directory, char separator, const char* language,
                          const char* country, const char* voice, std::uint32_t number)
{
    // Needs a turn but no claim, so a host may choose the next voice while the present one speaks.
    // The back ends change over in QLVInitialize.
    return InTurn([&] {
        return Checked([&] { return Engine().SetVoice(mode, directory, separator, language, country, voice, number); });
    });
}

std::uint32_t QLVSetVoiceWithFD(std::uint32_t mode, const _VoiceDataFdInfo* files, std::int32_t count,
                                const char* language, const char* country, const char* voice, std::uint32_t number)
{
    return InTurn([&] {
        return Checked([&] { return Engine().SetVoiceWithFD(mode, files, count, language, country, voice, number); });
    });
}

std::uint32_t QLVCheckVoiceAvailable(std::uint32_t mode, const char* directory, char separator, const char* language,
                                     const char* country, const char* voice, std::uint32_t number)
{
    // Takes no turn, since it asks a static function and not the engine object, so it doesn't wait
    // for a voice that speaks.
    return Checked([&] {
        return CEngine::CheckVoiceAvailable(mode, directory, separator, language, country, voice, number);
    });
}

std::uint32_t QLVSet_Language(std::uint32_t language, std::uint32_t voice, std::uint32_t directory)
{
    // Unlike QLVSetVoice this is refused while another claimed call is at work.
    return Alone(Call::SetLanguage, [&](auto&) { return Engine().Set_Language(language, voice, directory); });
}

const char* QLVGetDefaultVoice(std::uint32_t mode, const char* language, const char* country)
{
    return CEngine::GetDefaultVoice(mode, language, country);
}

const char* QLVGetSupportedLocales() { return CEngine::GetSupportedLocales(); }

// ---- Speaking

std::uint32_t QLVInitialize()
{
    return Alone(Call::Initialize, [](auto&) { return BackEnds().Initialize(); });
}

std::uint32_t QLVFinalize()
{
    return Alone(Call::Finalize, [](auto&) { return BackEnds().Finalize(); });
}

std::uint32_t QLVInputText(const char* text)
{
    return Alone(Call::InputText, [&](auto&) { return BackEnds().InputText(text); });
}

std::uint32_t QLVClearText()
{
    // Makes no claim, for it has to reach a text that QLVSynthesize is speaking at that moment.
    InTurn([] { BackEnds().ClearText(); });
    return QLV_OK;
}

std::uint32_t QLVSynthesize(std::int16_t* samples)
{
    // The turn is handed on so that the back end can release it while it waits for audio; without
    // that QLVClearText couldn't interrupt.
    return Alone(Call::Synthesize, [&](auto& turn) { return BackEnds().Synthesize(samples, turn); });
}

std::uint32_t QLVSynthesizeLabel(std::int16_t* samples)
{
    // Claims as Synthesize, as does QLVPhoneticize, so the three exclude one another and share the
    // busy code 141. This one keeps its turn to the end.
    return Alone(Call::Synthesize, [&](auto&) { return Engine().SynthesizeLabel(samples); });
}

std::uint32_t QLVPhoneticize(char** text)
{
    // The engine gets a callback instead of the lock and so decides only when to give way.
    return Alone(Call::Synthesize, [&](auto& turn) { return Engine().Phoneticize(text, [&] { GiveWay(turn); }); });
}

std::uint32_t QLVGetNumberOfGeneratedPcms()
{
    return InTurn([] { return BackEnds().GetNumberOfGeneratedPcms(); });
}

void QLVResetNumberOfGeneratedPcms()
{
    InTurn([] { BackEnds().ResetNumberOfGeneratedPcms(); });
}

void QLVEnable_TTSOnly()
{
    InTurn([] { Engine().GetConfig().EnableOnly(Output::Speech); });
}
void QLVEnable_TTPOnly()
{
    InTurn([] { Engine().GetConfig().EnableOnly(Output::PhoneticText); });
}
void QLVEnable_AvatarOnly()
{
    InTurn([] { Engine().GetConfig().EnableOnly(Output::Avatar); });
}

// ---- How the voice sounds

void QLVSetSpeechSpeed(std::uint32_t level)
{
    InTurn([=] { Engine().SetSpeechSpeed(level); });
}
std::uint32_t QLVVoiceControl(std::int32_t pitch, std::int32_t spectrum, std::int32_t speed)
{
    return InTurn([=] { return Engine().VoiceControl(pitch, spectrum, speed); });
}
void QLVVoiceSelect(std::uint32_t type)
{
    InTurn([=] { Engine().VoiceSelect(type); });
}
void QLVSetCtrlParam_SpeechSpeed(float offset)
{
    InTurn([=] { Engine().SetCtrlParam_SpeechSpeed(offset); });
}
void QLVSetCtrlParam_Pitch(float offset)
{
    InTurn([=] { Engine().SetCtrlParam_Pitch(offset); });
}
void QLVSetCtrlParam_Spectrum(float offset)
{
    InTurn([=] { Engine().SetCtrlParam_Spectrum(offset); });
}
void QLVSetFramePeriod(std::int32_t samples)
{
    InTurn([=] { Engine().SetFramePeriod(samples); });
}
std::int32_t QLVGetFramePeriod()
{
    return InTurn([] { return Engine().GetFramePeriod(); });
}
std::int32_t QLVGetSamplingRate()
{
    return InTurn([] { return Engine().GetSamplingRate(); });
}
std::uint32_t QLVGetVolume()
{
    return InTurn([] { return Engine().GetVolume(); });
}

// ---- WAV files

void QLVSetWaveHeader(void* header, std::int32_t dataBytes)
{
    InTurn([=] { Engine().SetWaveHeader(header, dataBytes); });
}
std::uint32_t QLVSaveWave(const char* path, const std::int16_t* samples, std::int32_t dataBytes)
{
    return InTurn([=] { return Engine().SaveWave(path, samples, dataBytes); });
}
std::uint32_t QLVSaveWave_Header(void* stream, std::int32_t dataBytes)
{
    return InTurn([=] { return Engine().SaveWave_Header(stream, dataBytes); });
}
std::uint32_t QLVSaveWave_Pcm(void* stream, const std::int16_t* samples, std::int32_t count)
{
    return InTurn([=] { return Engine().SaveWave_Pcm(stream, samples, count); });
}

// ---- Properties and versions

std::uint32_t QLVLoadProperty(char** value, const char* key, const char* directory, char separator, const char* language,
                              const char* country, const char* voice, std::uint32_t number)
{
    return Checked([&] {
        return CEngine::LoadProperty(value, key, directory, separator, language, country, voice, number);
    });
}
std::uint32_t QLVLoadProperty_1(char** value, const char* key, const char* directory, const char* file)
{
    return Checked([&] { return CEngine::LoadProperty_1(value, key, directory, file); });
}
std::uint32_t QLVLoadInventory(QLVInventory* inventory, const char* directory)
{
    // The result type is spelled out because both returns must agree on it. The claim is optional
    // since only a back end that needs the inventory has to be stopped for the load.
    return InTurn([&]() -> std::uint32_t {
        std::optional<CClaim> claim;
        if (BackEnds().NeedsInventory())
        {
            // Here the claim is taken under the turn, the reverse of Alone. That can't lock up,
            // because a claim that fails is reported and not waited for. Being declared outside
            // the block, it lasts until the load is over.
            if (!claim.emplace(g_atWork, Call::Initialize).Entered())
                return QLV_BUSY_INITIALIZE;
            BackEnds().Stop();
        }
        return Checked([&] { return qlv::inventory::LoadInventory(inventory, directory); });
    });
}

const char* QLVGetProperty(const char* key)
{
    return InTurn([=] { return PROPERTY_Get(key); });
}
// Refuses whatever it is given and looks at neither argument.
std::uint32_t QLVSetProperty(const char*, const char*) { return QLV_PROPERTIES_ARE_FIXED; }
// This and the next two go through QLVGetProperty and so take their turn there.
const char* QLVGetInventoryVersion() { return QLVGetProperty("version"); }
const char* QLVGetLanguage() { return QLVGetProperty("_language"); }
const char* QLVGetCountry() { return QLVGetProperty("_country"); }

std::uint32_t QLVGetVersion() { return CEngine::GetVersion(); }
const char* QLVGetVersion_String() { return CEngine::GetVersion_String(); }
