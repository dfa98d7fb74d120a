// An entry of the lists of languages in lang/.
#pragma once

#include "frontend/language_dependent.h"

#include <cstdint>
#include <memory>

namespace qlv::frontend {

struct LanguageMaker
{
    _eTypeLanguage language;
    std::unique_ptr<ILanguageDependent> (*make)(Context& context);
};

// A language with a class of its own.
template<class Language>
std::unique_ptr<ILanguageDependent> Own(Context& context)
{
    return std::make_unique<Language>(context);
}

// One that runs the generic steps; only its letters are its own.
template<_eTypeLexerMode lexerMode>
std::unique_ptr<ILanguageDependent> Generic(Context& context)
{
    return std::make_unique<CLanguageDependent>(context, lexerMode);
}

}
