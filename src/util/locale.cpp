#include "util/locale.h"

#include "util/locale_tables.h"
#include "util/strings.h"
#include "util/unicode.h"

#include <string>

using namespace qlv::util;

namespace {

template<class Table>
const char* FindCode(const Table& table, const char* word)
{
    const auto row = std::ranges::lower_bound(
        table, word, [](const char* a, const char* b) { return STRICMP(a, b) < 0; },
        [](const CodeOfName& entry) { return entry.name; });
    return row != table.end() && word && STRICMP(row->name, word) == 0 ? row->code : nullptr;
}

}

std::uint32_t LOCALE_GetNumberOfTTSLangauges()
{
    return kTtsLanguages.size();
}

const char* LOCALE_GetSupported()
{
    static const std::string tags = [] {
        std::string all;
        for (const TtsLanguage& language : kTtsLanguages)
            all.append(language.tag).append(";");
        return all;
    }();
    return tags.c_str();
}

const char* LOCALE_GetLanguageName(const char* word)
{
    return FindCode(kLanguageNames, word);
}

const char* LOCALE_GetContryName(const char* word)
{
    return FindCode(kCountryNames, word);
}

std::uint32_t LOCALE_SetLocale(char* buffer, const char* language, const char* country)
{
    const char* const languageCode = LOCALE_GetLanguageName(language);
    const char* const countryCode = LOCALE_GetContryName(country);
    buffer[0] = 0;
    return languageCode && countryCode ? SPRINTF(buffer, 12, "%s_%s", languageCode, countryCode) : 0;
}

std::uint32_t LOCALE_GetTTSLanguage(const char* locale)
{
    const auto row = std::ranges::lower_bound(kTtsLanguages, std::string_view(locale), {}, &TtsLanguage::locale);
    return row != kTtsLanguages.end() && row->locale == locale ? row->id : LANGUAGE_none;
}

const char* const* LOCALE_GetDefaultLocales(const char* locale)
{
    const auto row = std::ranges::lower_bound(kDefaultLocales, std::string_view(locale), {}, &DefaultLocales::locale);
    return row != kDefaultLocales.end() && row->locale == locale ? row->fallbacks.data() : nullptr;
}
