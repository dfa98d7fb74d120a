#include "langc/compile.h"

#include "lang/factory.h"
#include "langkit/language_folders.h"
#include "langkit/language_source.h"

#include <stdexcept>
#include <utility>

namespace qlv::langc {

namespace {

// What the language's class asks of its data.
struct Demands
{
    std::uint32_t lexer_mode = frontend::LEXER_plain;  // which letters its lexer keeps together
    std::string sounds;
};

Demands DemandsOf(const std::string& locale)
{
    frontend::Context context;
    std::unique_ptr<frontend::ILanguageDependent> language;
    const _eTypeLanguage id = langkit::LanguageOf(locale);
    if (id == LANGUAGE_zh_CN)  // has a front end of its own; the data only read its English words
        return {};
    if (lang::Create(language, context, id) != 0)
        throw std::runtime_error("the engine knows no language " + locale + "; data/README.md tells how to add one");
    return {language->GetLexerMode(), std::string(language->GetSoundNames())};
}

void CheckSounds(const std::string& names, const datakit::Bytes& phonemes)
{
    frontend::CPhonemeSet known;
    known.Load(std::span(phonemes));
    frontend::ForEachName(names, [&](std::string_view name) {
        if (known.Find(name) == 0)
            throw std::runtime_error("phonemes.txt lacks \"" + std::string(name) + "\", which rules of the language ask for");
    });
}

}

datakit::Bytes CompileLocale(const std::string& locale, std::span<const std::filesystem::path> folders)
{
    const Demands demands = DemandsOf(locale);
    const datakit::Chunks chunks = langkit::CompileLanguage(folders, demands.lexer_mode);
    for (const auto& [tag, name] : {std::pair{frontend::DataTag::Phonemes, "phonemes.txt"}, {frontend::DataTag::PoSTags, "tags.txt"}})
        if (!chunks.contains(static_cast<std::uint32_t>(tag)))
            throw std::runtime_error(std::string("no engine speaks without ") + name);
    CheckSounds(demands.sounds, chunks.at(static_cast<std::uint32_t>(frontend::DataTag::Phonemes)));
    return datakit::WriteLanguage(chunks);
}

}
