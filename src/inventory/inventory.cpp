#include "inventory/inventory.h"

#include "analyzer/language.h"
#include "config/config.h"
#include "config/property.h"
#include "util/region_file.h"

#include <memory>
#include <string>
#include <string_view>

QLVInventory g_TTS_Inventory = {};

namespace {

// Numbers from a file: one that no integer can hold counts as 0.
std::int32_t Truncate(float value)
{
    constexpr float kLimit = 2147483648.0f;
    return value > -kLimit && value < kLimit ? static_cast<std::int32_t>(value) : 0;
}

std::uint32_t EngineOf(const char* synthesisType)
{
    const std::string_view type = synthesisType ? synthesisType : "";
    return type == "UC_T" ? ENGINE_unit_selection : type == "UC_WQLD" ? ENGINE_inventory : ENGINE_statistical;
}

std::uint32_t LoadLanguage(const QLVInventory& inventory, const std::string& folder)
{
    if (ARBITER_GetModelFiles()->m_by_descriptor)
        return qlv::analyzer::GlobalLanguage().Initialize();
    return ILANGUAGE_Initialize(LinguisticAnalysis_GetILanguage(), inventory.language_id, (folder + "lng").c_str());
}

}

std::uint32_t qlv::inventory::LoadInventory(QLVInventory* inventory, const char* directory)
{
    if (!inventory || !directory)
        return QLV_NULL_ARGUMENT;
    std::string folder = directory;
    if (!folder.ends_with('/') && !folder.ends_with('\\'))
        folder += '/';

    const _sTypeModelFiles& files = *ARBITER_GetModelFiles();
    const qlv::util::CRegionStream stream(files.m_by_descriptor ? files.Open(config::FileType::ControlParameters)
                                                                : qlv::util::CRegionFile::Open((folder + "cfg").c_str()));
    const auto parameters = std::make_unique<_TypeCtrlParam>();
    _eTypeLanguage language = LANGUAGE_none;
    if (!stream.Get() || !ARBITER_LoadCtrlParam_1(stream.Get(), &language, parameters.get()))
        return QLV_NO_CONFIG_FILE;
    if (const std::uint32_t result = PROPERTY_Load(stream.Get()))
        return result;

    const char* const type = PROPERTY_Get("_synthesis_type");
    *inventory = {
        .synthesis_type = type,
        .language = PROPERTY_Get("_language"),
        .country = PROPERTY_Get("_country"),
        .locale = PROPERTY_Get("_locale"),
        .variant = PROPERTY_Get("_variant"),
        .voice_name = PROPERTY_Get("_DB_name"),
        .exclusions = PROPERTY_Get("_DB_exclude"),
        .language_id = language,
        .engine = EngineOf(type),
        .gain = parameters->m_gain,
        .lead_in = Truncate(parameters->m_leading_silence),
        .second_lead_in = Truncate(parameters->m_trailing_silence),
        .silence_threshold = Truncate(parameters->m_voicing_threshold),
        .front_end = nullptr,
    };

    _sTypeArbiter& arbiter = *ARBITER_Get();
    arbiter.m_language = language;
    arbiter.m_engine = static_cast<_eTypeEngine>(inventory->engine);
    parameters->m_has_patches = 0;  // they were not read
    parameters->m_patch_count = 0;
    *ARBITER_GetCtrlParam() = *parameters;
    ARBITER_CheckCtrlParamRange();

    const std::uint32_t result = LoadLanguage(*inventory, folder);
    if (result == 0)
        inventory->front_end = LinguisticAnalysis_GetILanguage();
    return result;
}
