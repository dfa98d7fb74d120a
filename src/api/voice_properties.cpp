// Single properties read from the file of a voice that needn't be loaded.
#include "api/engine.h"
#include "api/voice_files.h"
#include "util/locale.h"
#include "util/region_file.h"
#include "util/strings.h"

#include <memory>

namespace qlv::api {
namespace {

std::uint32_t CopyForCaller(char** target, const std::optional<std::string>& value)
{
    if (value)
        *target = STRDUP(value->c_str());
    return value && !*target ? QLV_NO_MEMORY : QLV_OK;
}

}

// A file without the key leaves `value` alone.
std::uint32_t CEngine::_LoadProperty(std::optional<std::string>& value, const char* key, const std::string& path)
{
    const std::optional<util::CRegionFile> file = util::CRegionFile::Open(path.c_str());
    if (!file)
        return QLV_NO_CONFIG_FILE;
    const util::CRegionStream stream(file);
    const auto block = std::make_unique<_TypeCtrlParam>();
    _eTypeLanguage language = LANGUAGE_none;
    if (!stream.Get() || !config::CConfig::LoadCtrlParam_1(stream.Get(), &language, block.get(), nullptr) ||
        block->m_has_properties != 1)
        return QLV_OK;
    config::CProperty properties;
    const std::uint32_t result = properties.Load(stream.Get());
    if (const char* const text = properties.GetProperty(key))
        value = text;
    return result;
}

std::uint32_t CEngine::LoadProperty(char** value, const char* key, const char* directory, char separator,
                                    const char* language, const char* country, const char* voice, std::uint32_t number)
{
    if (!value)
        return QLV_NO_RESULT_POINTER;
    *value = nullptr;
    if (!key || !language || !country || !voice)
        return QLV_NULL_ARGUMENT;
    char locale[12];
    if (LOCALE_SetLocale(locale, language, country) == 0)
        return QLV_UNKNOWN_LOCALE;
    if (!directory || !*directory)
        return QLV_OK;

    const std::string base = LanguagePath(directory, separator, locale);
    std::string path;
    switch (voice[0])
    {
    case 'f':
    case 'm':
    case 'p':
    case 'x':
    case 'y': path = VoicePath(base, voice, number) + ".cfg"; break;
    case 'd': path = VoicePath(base + "_dict", "f", number) + ".cfg"; break;
    case 'F':
    case 'M': path = InventoryPath(VoicePath(base, voice, number) + ".am", separator) + "cfg"; break;
    default: return QLV_UNKNOWN_VOICE_LETTER;
    }
    std::optional<std::string> text;
    const std::uint32_t result = _LoadProperty(text, key, path);
    return result == QLV_OK ? CopyForCaller(value, text) : result;
}

std::uint32_t CEngine::LoadProperty_1(char** value, const char* key, const char* directory, const char* file)
{
    if (!value)
        return QLV_NO_RESULT_POINTER;
    *value = nullptr;
    if (!key || !directory || !file)
        return QLV_NULL_ARGUMENT;
    std::optional<std::string> text;
    const std::uint32_t result = _LoadProperty(text, key, std::string(directory) + "/" + file);
    return result == QLV_OK ? CopyForCaller(value, text) : result;
}

std::uint32_t CEngine::SetProperty(const char* /*key*/, const char* /*value*/)
{
    return QLV_PROPERTIES_ARE_FIXED;
}

}
