/*
 * Holds the active configuration behind a global pointer and gives C callers access to it. A
 * CConfig owns the arbiter, the file table, the control parameters and the patches, and links them
 * by pointers. SetArbiterConfig has to install one before an ARBITER_ function that uses the
 * global pointer is called. Opening a voice's file goes through the file table, by descriptor or
 * by path.
 */
#include "config/config.h"

#include "config/property.h"

#include <algorithm>
#include <utility>

// Each text gets 31 digits '0' and a terminator, the last one 13. Other filling would change the
// hash of a default block.
_TypeCtrlParam::_TypeCtrlParam()
{
    // Texts that nobody reads, but that files carry and the hash covers.
    for (char(&text)[32] : m_texts)
    {
        std::ranges::fill(text, '0');
        text[sizeof text - 1] = 0;
    }
    std::ranges::fill(m_last_text, '0');
    m_last_text[sizeof m_last_text - 1] = 0;
}

std::optional<qlv::util::CRegionFile> _sTypeModelFiles::Open(qlv::config::FileType type) const
{
    using enum qlv::config::FileType;
    if (m_by_descriptor)
    {
        // Types count from 1 and slots from 0, so TokenSet (2) is in slot 1. An unused slot has
        // type 0 and fails the comparison below.
        const _VoiceDataFdInfo& region = m_descriptors[static_cast<std::size_t>(type) - 1];
        if (region.type != static_cast<std::uint32_t>(type))
            return std::nullopt;
        return qlv::util::CRegionFile::Open(region.fd, region.offset, region.length);
    }
    const std::string* path = nullptr;
    switch (type)
    {
    case DecisionTrees:
    // By path the two share m_dt, which for a unit-selection voice names the inventory. By
    // descriptor they have slots of their own.
    case UnitInventory: path = &m_dt; break;
    case TokenSet: path = &m_qs; break;
    case Pdfs: path = &m_am; break;
    case ControlParameters: path = &m_cfg; break;
    case LanguageData: path = &m_lng; break;
    case MandarinLetterToSound: path = &m_cart; break;
    case MandarinPhraseBreak: path = &m_pb; break;
    case UnitSkips: return std::nullopt;  // lies beside the inventory, whose reader names it
    }
    return qlv::util::CRegionFile::Open(path->c_str());
}

namespace qlv::config {
namespace {

// Not owned: whoever installs a configuration must keep it alive until another takes its place.
CConfig* g_config = nullptr;

}

CConfig* SetArbiterConfig(CConfig* config)
{
    return std::exchange(g_config, config);
}

CConfig* GetArbiterConfig() { return g_config; }

// The arbiter points at members of this same object, which a copy would still point back to; hence
// the class can't be copied.
CConfig::CConfig(CProperty* properties) : m_properties(properties)
{
    m_arbiter.m_model_files = &m_model_files;
    m_arbiter.m_ctrl_param = &m_ctrl_param;
}

// The arbiter borrows the vector's memory, so patches must be replaced through here or its pointer
// would go stale.
void CConfig::SetPatches(std::vector<std::byte> patches)
{
    m_patches = std::move(patches);
    m_arbiter.m_patches = m_patches.empty() ? nullptr : m_patches.data();
}

// The counts are cleared along with the data, so that nothing is led to read patches that are
// gone.
void CConfig::FreePatches()
{
    SetPatches({});
    m_ctrl_param.m_has_patches = 0;
    m_ctrl_param.m_patch_count = 0;
    m_ctrl_param.m_patch_bytes = 0;
}

}

using qlv::config::CConfig;
using qlv::config::g_config;

namespace {

// Changes the mode through a member of the active configuration and answers its arbiter, which
// lets the wrappers below stay one line each.
_sTypeArbiter* Apply(void (CConfig::*change)())
{
    (g_config->*change)();
    return g_config->GetArbiter();
}

}

_sTypeArbiter* ARBITER_Get() { return g_config->GetArbiter(); }
_sTypeModelFiles* ARBITER_GetModelFiles() { return g_config->GetModelFiles(); }
_TypeCtrlParam* ARBITER_GetCtrlParam() { return g_config->GetCtrlParam(); }
std::uint32_t ARBITER_IsEnabled_TTS() { return g_config->IsEnabled_TTS(); }
std::uint32_t ARBITER_IsEnabled_TTP() { return g_config->IsEnabled_TTP(); }
std::uint32_t ARBITER_IsEnabled_Avatar() { return g_config->IsEnabled_Avatar(); }
_sTypeArbiter* ARBITER_Enable_TTS() { return Apply(&CConfig::Enable_TTS); }
_sTypeArbiter* ARBITER_Enable_TTP() { return Apply(&CConfig::Enable_TTP); }
_sTypeArbiter* ARBITER_Enable_Avatar() { return Apply(&CConfig::Enable_Avatar); }
_sTypeArbiter* ARBITER_Disable_TTS() { return Apply(&CConfig::Disable_TTS); }
_sTypeArbiter* ARBITER_Disable_TTP() { return Apply(&CConfig::Disable_TTP); }
_sTypeArbiter* ARBITER_Disable_Avatar() { return Apply(&CConfig::Disable_Avatar); }

std::uint32_t ARBITER_CheckIntegrity()
{
    const _sTypeArbiter& arbiter = *g_config->GetArbiter();
    return g_config->CheckIntegrity(arbiter.m_language, *arbiter.m_ctrl_param, arbiter.m_patches,
                                    g_config->GetProperties());
}

std::uint32_t ARBITER_LoadCtrlParam() { return g_config->LoadCtrlParam(); }
std::uint32_t ARBITER_LoadCtrlParam_1(FILE* stream, _eTypeLanguage* language, _TypeCtrlParam* block)
{
    // Without a place for patches they aren't kept. This call works on the caller's block and
    // doesn't touch the active configuration.
    return CConfig::LoadCtrlParam_1(stream, language, block, nullptr);
}
std::uint32_t ARBITER_LoadCtrlParam_2(FILE* stream) { return g_config->LoadCtrlParam_2(stream); }
std::uint32_t ARBITER_SaveCtrlParam(const char* path) { return g_config->SaveCtrlParam(path); }
std::uint32_t ARBITER_SaveCtrlParam_1(FILE* stream)
{
    return CConfig::SaveCtrlParam_1(stream, g_config->GetArbiter()->m_language, *g_config->GetCtrlParam());
}
void ARBITER_CheckCtrlParamRange() { g_config->CheckCtrlParamRange(); }
