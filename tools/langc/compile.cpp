#include "langc/compile.h"

#include "lang/factory.h"
#include "langkit/language_folders.h"
#include "langkit/language_source.h"

#include <stdexcept>
#include <utility>

namespace qlv::langc {

namespace {

// The letters that the language's lexer keeps together.
std::uint32_t LexerModeOf(const std::string& locale)
{
    frontend::Context context;
    std::unique_ptr<frontend::ILanguageDependent> language;
    const _eTypeLanguage id = langkit::LanguageOf(locale);
    if (id == LANGUAGE_zh_CN)  // has a front end of its own; the data only read its English words
        return frontend::LEXER_plain;
    if (lang::Create(language, context, id) != 0)
        throw std::runtime_error("the engine knows no language " + locale + "; data/README.md tells how to add one");
    return language->GetLexerMode();
}

}

datakit::Bytes CompileLocale(const std::string& locale, std::span<const std::filesystem::path> folders)
{
    const datakit::Chunks chunks = langkit::CompileLanguage(folders, LexerModeOf(locale));
    for (const auto& [tag, name] : {std::pair{frontend::DataTag::Phonemes, "phonemes.txt"}, {frontend::DataTag::PoSTags, "tags.txt"}})
        if (!chunks.contains(static_cast<std::uint32_t>(tag)))
            throw std::runtime_error(std::string("no engine speaks without ") + name);
    return datakit::WriteLanguage(chunks);
}

}
