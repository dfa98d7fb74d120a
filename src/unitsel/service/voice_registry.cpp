#include "unitsel/service/voice_registry.h"

#include "config/config.h"
#include "unitsel/modules/inventory/packed_voice.h"
#include "unitsel/service/data_root.h"
#include "unitsel/service/languages.h"
#include "unitsel/service/xml/xstring.h"

#include <cstring>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <span>
#include <string_view>

namespace qlv::unitsel {

std::vector<voice_info> voice_infos;

namespace {

constexpr std::string_view kExtension = ".vbk";

std::mutex g_lock;  // of `voices`
std::map<std::string, std::unique_ptr<IDiphoneDB>, std::less<>> voices;

std::optional<voice_info> ReadHeader(const std::optional<util::CRegionFile>& file)
{
    TBinVoiceHeader header;
    if (!file || !file->ReadAt(0, std::as_writable_bytes(std::span(&header, 1))))
        return std::nullopt;
    const char* const language = languageIDToString(static_cast<std::uint8_t>(header.languageId));
    return voice_info{
        .id = header.VoiceId(),
        .name = header.Name(),
        .languageId = header.languageId,
        .language = language ? language : "",
        .gender = header.phoneFlags & header.kMale ? "Male" : header.phoneFlags & header.kFemale ? "Female" : "",
        .sampleRate = header.sampleRate,
    };
}

// Whether a file "...NAME.vbk" holds the voice of that name.
bool IsNamedLike(std::string_view file, const std::string& voice)
{
    file.remove_suffix(kExtension.size());
    return !voice.empty() && file.size() >= voice.size() &&
           utils::xstring::compareNIString(file.data() + file.size() - voice.size(), voice.c_str(),
                                           static_cast<std::uint32_t>(voice.size())) == 0;
}

const voice_info* FindByLanguage(const char* language, const char* variant)
{
    const std::uint8_t id = languageIDFromString(language);
    int number = variant ? utils::xstring::parseSignedInt(variant) : 1;
    const voice_info* found = nullptr;
    for (const voice_info& info : voice_infos)
        if (info.languageId == id)
        {
            found = &info;
            if (number <= 1)
                break;
            --number;
        }
    return found;
}

}

}

using namespace qlv::unitsel;

void initializeDBServices()
{
    voice_infos.clear();
    const _sTypeModelFiles& files = *ARBITER_GetModelFiles();
    if (files.m_by_descriptor)
    {
        if (auto info = ReadHeader(files.Open(qlv::config::FileType::UnitInventory)))
            voice_infos.push_back(*std::move(info));
        return;
    }
    const std::string folder = getRootPath() + std::string("data/voices/");
    std::vector<std::string> names;
    ListFilesX(folder, kExtension.data() + 1, names);
    for (const std::string& name : names)
        if (auto info = ReadHeader(qlv::util::CRegionFile::Open((folder + name).c_str())); info && IsNamedLike(name, info->name))
            voice_infos.push_back(*std::move(info));
}

IDiphoneDB* getDiphoneDBByAttr(const char* language, const char* name, const char* variant, void*, void*)
{
    if (!name || !*name)
    {
        const voice_info* const info = language ? FindByLanguage(language, variant) : nullptr;
        if (!info)
            return nullptr;
        name = info->name.c_str();
    }
    const std::scoped_lock lock(g_lock);
    if (const auto loaded = voices.find(std::string_view(name)); loaded != voices.end())
        return loaded->second.get();
    auto voice = std::make_unique<TPackBinDiphoneDB>(name);
    if (!voice->getName())
        return nullptr;
    return (voices[name] = std::move(voice)).get();
}

IDiphoneDB* getDiphoneDB(int id)
{
    const std::scoped_lock lock(g_lock);
    for (const auto& [name, voice] : voices)
        if (voice->getId() == static_cast<std::uint32_t>(id))
            return voice.get();
    return nullptr;
}

int unloadDiphoneDB(const char* name)
{
    if (!name || !*name)
    {
        unloadAllDiphoneDB();
        return 0;
    }
    const std::scoped_lock lock(g_lock);
    const auto loaded = voices.find(std::string_view(name));
    if (loaded == voices.end())
        return -1;
    voices.erase(loaded);
    return 0;
}

void unloadAllDiphoneDB()
{
    const std::scoped_lock lock(g_lock);
    voices.clear();
}
