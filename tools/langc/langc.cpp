// Makes the data file of a language from its sources, see data/README.md:
//
//     langc en_US qlv_en_US.lng data/en_US [FOLDER...]
#include "analyzer/language.h"
#include "langkit/language_source.h"
#include "util/locale.h"

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <utility>
#include <vector>

using namespace qlv;

namespace {

// The letters that the language's lexer keeps together.
std::uint32_t LexerModeOf(const char* locale)
{
    frontend::ILanguage owner;
    std::unique_ptr<frontend::ILanguageDependent> language;
    const auto id = static_cast<_eTypeLanguage>(LOCALE_GetTTSLanguage(locale));
    if (frontend::ILanguageDependent::Create(language, owner, id) != 0)
        throw std::runtime_error(std::string("there is no language ") + locale);
    return language->GetLexerMode();
}

}

int main(int argc, char** argv)
{
    if (argc < 4)
    {
        std::fprintf(stderr, "usage: langc LOCALE OUTPUT FOLDER...\n");
        return 2;
    }
    try
    {
        const std::vector<std::filesystem::path> folders(argv + 3, argv + argc);
        const datakit::Chunks chunks = datakit::CompileLanguage(folders, LexerModeOf(argv[1]));
        for (const auto& [tag, name] : {std::pair{frontend::DataTag::Phonemes, "phonemes.txt"}, {frontend::DataTag::PoSTags, "tags.txt"}})
            if (!chunks.contains(static_cast<std::uint32_t>(tag)))
                throw std::runtime_error(std::string("no engine speaks without ") + name);
        const datakit::Bytes file = datakit::WriteLanguage(chunks);
        std::ofstream out(argv[2], std::ios::binary);
        out.write(reinterpret_cast<const char*>(file.data()), static_cast<std::streamsize>(file.size()));
        if (!out.flush())
            throw std::runtime_error(std::string("can't write ") + argv[2]);
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "langc: %s\n", error.what());
        return 1;
    }
}
