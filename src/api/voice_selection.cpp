// From a wish for a voice to the files it consists of.
#include "api/engine.h"
#include "api/voice_files.h"
#include "config/language_facts.h"
#include "config/switches.h"
#include "util/locale.h"
#include "util/locale_tables.h"
#include "util/region_file.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

namespace qlv::api {

// A wish, and what it comes to.
struct _sTypeTTSVoice
{
    std::uint32_t m_mode = 0;
    std::string m_letter;
    std::uint32_t m_number = 0;
    std::string m_locale;
    _eTypeEngine m_engine = ENGINE_none;
    _eTypeLanguage m_language = LANGUAGE_none;
    _sTypeModelFiles m_files;  // directory and separator belong to the wish
};

namespace {

constexpr std::uint32_t kDictionaryMode = 1;

std::uint32_t CheckNumber(const _sTypeTTSVoice& voice)
{
    const config::LanguageFacts& facts = config::FactsOf(voice.m_language);
    const std::string_view numbers = voice.m_letter == "f"   ? facts.voices_f
                                     : voice.m_letter == "m" ? facts.voices_m
                                     : voice.m_letter == "F" ? facts.unit_voices_F
                                                             : facts.unit_voices_M;
    if (voice.m_number >= numbers.size())
        return QLV_BAD_ARGUMENT;
    switch (numbers[voice.m_number])
    {
    case '+': return QLV_OK;
    case 'r': return QLV_VOICE_RESERVED;
    default: return QLV_VOICE_RETIRED;
    }
}

_eTypeEngine EngineOf(std::string_view letter)
{
    if (letter == "f" || letter == "m" || letter == "p")
        return ENGINE_statistical;
    if (letter == "x" || letter == "y")
        return ENGINE_korean;
    return letter == "F" || letter == "M" ? ENGINE_unit_selection : ENGINE_none;
}

// The part of a wish that no related voice can mend.
std::uint32_t SetWish(_sTypeTTSVoice& voice, std::uint32_t mode, const char* language, const char* country,
                      const char* letter, std::uint32_t number)
{
    if (!language || !country || !letter || EngineOf(letter) == ENGINE_none || mode > kDictionaryMode)
        return QLV_BAD_ARGUMENT;
    char locale[12];
    LOCALE_SetLocale(locale, language, country);
    voice.m_mode = mode;
    voice.m_letter = letter;
    voice.m_number = number;
    voice.m_locale = locale;
    if (mode == kDictionaryMode)
        voice.m_locale += "_dict";
    return QLV_OK;
}

auto Names(_sTypeModelFiles& files)
{
    return std::to_array({&files.m_dt, &files.m_qs, &files.m_am, &files.m_cfg, &files.m_pam, &files.m_pb,
                          &files.m_dic, &files.m_lng, &files.m_lng2, &files.m_cart});
}

void ClearNames(_sTypeModelFiles& files)
{
    for (std::string* name : Names(files))
        name->clear();
}

// `base` is the path that all files of a voice begin with.
void NameVoiceFiles(_sTypeModelFiles& files, const std::string& base)
{
    files.m_dt = base + ".dt";
    files.m_qs = base + ".qs";
    files.m_am = base + ".am";
    files.m_cfg = base + ".cfg";
    files.m_pam = base + ".pam";
}

void NameMandarinFiles(_sTypeModelFiles& files, const std::string& base)
{
    files.m_pb = base + ".pb";
    files.m_cart = base + ".cart";
}

bool IsReadable(const std::string& path)
{
    return util::CRegionFile::Open(path.c_str()).has_value();
}

// A name that a voice's file gives must stay in its folder.
bool IsFileName(std::string_view name, char separator)
{
    return name != ".." && name.find_first_of("/\\") == name.npos && name.find(separator) == name.npos;
}

}

std::uint32_t CEngine::_CheckParametricValid(const _sTypeTTSVoice& voice)
{
    if (voice.m_mode == kDictionaryMode)
        return voice.m_letter == "f" && voice.m_number == 1 ? QLV_OK : QLV_VOICE_RETIRED;
    if (voice.m_letter == "p")
        return QLV_OK;
    return CheckNumber(voice);
}

std::uint32_t CEngine::_CheckParametricInstalled(const _sTypeTTSVoice& voice)
{
    const _sTypeModelFiles& files = voice.m_files;
    for (const std::string* name : {&files.m_dt, &files.m_qs, &files.m_am, &files.m_dic, &files.m_lng, &files.m_lng2})
        if (!name->empty() && !IsReadable(*name))
            return QLV_NO_VOICE_FILE;
    return QLV_OK;
}

// Fills in what the wish comes to in its locale.
std::uint32_t CEngine::_CheckVoiceAvailable(_sTypeTTSVoice& voice)
{
    _sTypeModelFiles& files = voice.m_files;
    ClearNames(files);
    voice.m_engine = EngineOf(voice.m_letter);
    voice.m_language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(voice.m_locale.c_str()));
    if (voice.m_language == LANGUAGE_none)
        return QLV_BAD_ARGUMENT;

    const std::string language = LanguagePath(files.m_directory, files.m_separator, voice.m_locale);
    NameVoiceFiles(files, VoicePath(language, voice.m_letter, voice.m_number));
    files.m_lng = language + ".lng";
    if (voice.m_language == LANGUAGE_zh_CN)
        NameMandarinFiles(files, language);

    // A file that can't be read or lacks the key leaves the name as it is.
    std::optional<std::string> name;
    _LoadProperty(name, "language-data", files.m_cfg);
    if (name && !IsFileName(*name, files.m_separator))
        return QLV_NO_VOICE_FILE;
    if (name)
        files.m_lng = files.m_directory + files.m_separator + *name;

    if (voice.m_engine == ENGINE_statistical)
    {
        if (gCtrl_bLimit_ValidVoices)
            if (const std::uint32_t result = _CheckParametricValid(voice); result != QLV_OK)
                return result;
        return _CheckParametricInstalled(voice);
    }
    if (voice.m_engine == ENGINE_korean)
    {
        if (voice.m_language != LANGUAGE_ko_KR)
            return QLV_BAD_ARGUMENT;
        return IsReadable(files.m_am + files.m_separator + "TTSDBJJ.dat") ? QLV_OK : QLV_NO_VOICE_FILE;
    }

    if (const std::uint32_t result = CheckNumber(voice); result != QLV_OK)
        return result;
    const std::string inventory = InventoryPath(files.m_am, files.m_separator);
    files.m_cfg = inventory + "cfg";
    files.m_lng = inventory + "lng";
    name.reset();
    _LoadProperty(name, "_DB_name", files.m_cfg);
    if (name && !IsFileName(*name, files.m_separator))
        return QLV_NO_VOICE_FILE;
    if (name)
        files.m_dt = inventory + "data" + files.m_separator + "voices" + files.m_separator + *name + ".vbk";
    return IsReadable(files.m_cfg) && IsReadable(files.m_lng) && IsReadable(files.m_dt) ? QLV_OK : QLV_NO_VOICE_FILE;
}

std::uint32_t CEngine::_SetVoice(_sTypeTTSVoice& voice)
{
    std::uint32_t result = _CheckVoiceAvailable(voice);
    if (result != QLV_OK)
    {
        const char* const* locale = LOCALE_GetDefaultLocales(voice.m_locale.c_str());
        voice.m_letter = "f";
        voice.m_number = 0;
        for (; locale && *locale && result != QLV_OK; ++locale)
        {
            voice.m_locale = *locale;
            result = _CheckVoiceAvailable(voice);
        }
    }
    if (result == QLV_OK)
        Use(voice);
    return result;
}

void CEngine::Use(_sTypeTTSVoice& voice)
{
    m_config.GetArbiter()->m_language = voice.m_language;
    m_config.GetArbiter()->m_engine = voice.m_engine;
    *m_config.GetModelFiles() = std::move(voice.m_files);
}

std::uint32_t CEngine::SetVoice(std::uint32_t mode, const char* directory, char separator, const char* language,
                                const char* country, const char* letter, std::uint32_t number)
{
    _sTypeTTSVoice voice;
    if (!directory || SetWish(voice, mode, language, country, letter, number) != QLV_OK)
        return QLV_BAD_ARGUMENT;
    voice.m_files = *m_config.GetModelFiles();
    voice.m_files.m_directory = directory;
    voice.m_files.m_separator = separator;
    voice.m_files.m_by_descriptor = 0;
    return _SetVoice(voice);
}

std::uint32_t CEngine::SetVoiceWithFD(std::uint32_t mode, const _VoiceDataFdInfo* records, std::int32_t count,
                                      const char* language, const char* country, const char* letter,
                                      std::uint32_t number)
{
    _sTypeTTSVoice voice;
    if (!records || SetWish(voice, mode, language, country, letter, number) != QLV_OK)
        return QLV_BAD_ARGUMENT;
    voice.m_engine = EngineOf(voice.m_letter);
    voice.m_language = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(voice.m_locale.c_str()));

    _sTypeModelFiles& files = voice.m_files;
    files = *m_config.GetModelFiles();
    ClearNames(files);
    files.m_directory.clear();
    files.m_separator = 0;
    files.m_by_descriptor = 1;
    files.m_descriptors = {};  // the host may have closed the former ones
    for (const _VoiceDataFdInfo& record : std::span(records, static_cast<std::size_t>(std::max(count, 0))))
        if (record.type >= 1 && record.type <= config::kFileTypes)
            files.m_descriptors[record.type - 1] = {nullptr, record.type, record.fd, record.offset, record.length};
    Use(voice);
    return QLV_OK;
}

std::uint32_t CEngine::CheckVoiceAvailable(std::uint32_t mode, const char* directory, char separator,
                                           const char* language, const char* country, const char* letter,
                                           std::uint32_t number)
{
    _sTypeTTSVoice voice;
    if (!directory || SetWish(voice, mode, language, country, letter, number) != QLV_OK)
        return QLV_BAD_ARGUMENT;
    voice.m_files.m_directory = directory;
    voice.m_files.m_separator = separator;
    return _CheckVoiceAvailable(voice);
}

// The road of hosts that know one fixed folder. Language, engine and descriptor mode
// stay as they are; the voice's own file tells its language.
std::uint32_t CEngine::Set_Language(std::uint32_t language, std::uint32_t voice, std::uint32_t directory)
{
    // A language that has no files there takes the Korean ones.
    const config::LanguageFacts& facts = config::FactsOf(static_cast<_eTypeLanguage>(language));
    const auto row = std::ranges::find(util::kTtsLanguages, language, &util::TtsLanguage::id);
    const bool here = row != util::kTtsLanguages.end() && facts.is_in_fixed_folder;

    std::string base = directory == 1 ? "/mnt/sdcard/QLV/qlv_" : "/system/tts/lang_QLV/qlv_";
    base += here ? row->locale : "ko_KR";
    _sTypeModelFiles& files = *m_config.GetModelFiles();
    ClearNames(files);
    NameVoiceFiles(files, voice < 100 ? VoicePath(base, "f", voice) : VoicePath(base, "m", voice - 100));
    files.m_lng = base + ".lng";
    if (language == LANGUAGE_zh_CN)
        NameMandarinFiles(files, base);
    if (facts.has_dictionary_there)
        files.m_dic = base + ".dic";
    return QLV_OK;
}

const char* CEngine::GetDefaultVoice(std::uint32_t mode, const char* /*language*/, const char* /*country*/)
{
    return mode == kDictionaryMode ? "f01" : "f00";
}

const char* CEngine::GetSupportedLocales()
{
    return LOCALE_GetSupported();
}

}
