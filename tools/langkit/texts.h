// Texts that patterns use by name (the section [texts] of patterns.txt, see data/README.md). Shared
// patterns say with them what each language has its own words for.
#pragma once

#include "langkit/source.h"

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::langkit {

// A line names what the language lacks. Lines of shared folders are left out then.
struct MissingName : SourceError
{
    using SourceError::SourceError;
};

class CTexts
{
public:
    // `isReading` tells which names are rules for numbers or tables: these come before texts.
    CTexts(std::span<const SourceSection> sections, std::function<bool(const std::string&)> isReading);

    // "before {comma} NUMBER" and "{decimals 1 3}" with the texts in place of their names. Numbers
    // behind a name take the place of 1, 2 ... in its text. Throws SourceError.
    std::string Fill(std::string_view text, int line) const;

    std::optional<std::string> Find(std::string_view name) const;

private:
    std::string Fill(std::string_view text, int line, int depth) const;

    std::map<std::string, std::string, std::less<>> m_texts;
    std::function<bool(const std::string&)> m_isReading;
};

}
