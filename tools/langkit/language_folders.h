// The folders of data/, see data/README.md.
#pragma once

#include "util/language_id.h"
#include "util/locale.h"

#include <filesystem>
#include <string>

namespace qlv::langkit {

// Languages have folders named after their locale; others, as "slavic", are shared by several.
inline bool IsSharedFolder(const std::filesystem::path& folder) { return folder.filename().string().find('_') == std::string::npos; }

// Mandarin has two front ends, so two folders are for one locale.
inline std::string LocaleOf(const std::string& folder) { return folder == "zh_CN_classes" ? "zh_CN" : folder; }

inline _eTypeLanguage LanguageOf(const std::string& folder)
{
    return folder == "zh_CN_classes" ? LANGUAGE_zh_CN_classes : static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(folder.c_str()));
}

}
