// From words for a language and a country to the engine's language ids, and the
// locales to try when a voice is missing. The tables stand in locale_tables.h.
#pragma once

#include <qlv/export.h>

#include <cstdint>

QLV_C_BEGIN

std::uint32_t LOCALE_GetNumberOfTTSLangauges(void);

// The tags of all languages, each followed by ";": "ces-CZE;dan-DNK;...".
const char* LOCALE_GetSupported(void);

// The code of a language ("English", "eng", "en") or country; null if unknown.
const char* LOCALE_GetLanguageName(const char* word);
const char* LOCALE_GetContryName(const char* word);

// Writes "en_US" for "english" and "usa" and answers the length; an empty text
// and 0 if either is unknown. Needs 12 bytes.
std::uint32_t LOCALE_SetLocale(char* buffer, const char* language, const char* country);

// The language id of a locale, LANGUAGE_none if there is none.
std::uint32_t LOCALE_GetTTSLanguage(const char* locale);

// A list that null ends; null itself for an unknown locale.
const char* const* LOCALE_GetDefaultLocales(const char* locale);

QLV_C_END
