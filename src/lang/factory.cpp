/*
 * Searches the tables of makers one after the other and lets the first entry for the language
 * build its object.
 */
#include "lang/factory.h"

#include "lang/asian/languages.h"
#include "lang/eastasian/languages.h"
#include "lang/european/languages.h"

#include <algorithm>

namespace qlv::lang {

using namespace frontend;

std::uint32_t Create(std::unique_ptr<ILanguageDependent>& object, Context& context, _eTypeLanguage language)
{
    // Cleared first, so that after a failure the caller holds null and not the object of an
    // earlier language.
    object.reset();
    for (const std::span<const LanguageMaker> makers : {european::kLanguages, eastasian::kLanguages, asian::kLanguages})
        if (const auto maker = std::ranges::find(makers, language, &LanguageMaker::language); maker != makers.end())
        {
            object = maker->make(context);
            return object ? 0 : kLanguageNotMade;
        }
    return kLanguageUnknown;
}

}
