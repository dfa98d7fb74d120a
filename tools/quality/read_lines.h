// What the programs share that show how a language reads text.
#pragma once

#include "analyzer/language.h"
#include "config/config.h"
#include "frontend/labels/label.h"
#include "langkit/language_folders.h"

#include <algorithm>
#include <iostream>
#include <string>

namespace qlv::quality {

struct ReadSentence
{
    std::size_t begin;           // in its line
    const std::string& written;  // before spelling rules changed it
    const analyzer::ILanguage& language;
};

// Reads the standard input with a language and prints a line for each: `show(line, sentence)` adds a sentence to it.
template <typename Show>
int ReadLines(const std::string& program, const char* locale, const char* data_file, Show&& show)
{
    config::CConfig control(nullptr);
    config::SetArbiterConfig(&control);
    frontend::CLabel labels(&control);
    analyzer::ILanguage language(&labels);
    if (const std::uint32_t result = language.Initialize(langkit::LanguageOf(locale), data_file))
    {
        std::cerr << program << ": " << data_file << " can't be loaded for " << locale << ": " << result << '\n';
        return 1;
    }
    for (std::string text; std::getline(std::cin, text);)
    {
        std::string line;
        language.InputText(text.data(), text.size());
        for (std::size_t begin = 0; language.SentenceBreak() == 0;)
        {
            const std::string written = language.GetSentence();
            begin = std::min(text.find(written, begin), text.size());
            if (const std::uint32_t result = language.Process())
                std::cerr << program << ": error " << result << " in: " << written << '\n';
            show(line, ReadSentence{begin, written, language});
            begin += written.size();
            labels.Finalize();
            language.Reset();
        }
        std::cout << line << '\n';
    }
    return 0;
}

}
