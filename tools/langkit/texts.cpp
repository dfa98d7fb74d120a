/*
 * Expands named texts inside the commands that patterns write between braces. The constructor
 * collects the [texts] lines, and Fill replaces a command that begins with a known name by its
 * text, first putting the given items in place of the numbers there. The result is filled again,
 * so texts may use other texts. ForCommands does the scanning for both steps, and commands it has
 * no text for stay as they were written.
 */
#include "langkit/texts.h"

#include "util/ascii.h"

#include <algorithm>
#include <cctype>
#include <utility>
#include <vector>

namespace qlv::langkit {

namespace {

bool IsItem(const std::string& word) { return std::ranges::all_of(word, util::IsAsciiDigit); }

// "{cardinal 2}" for the second of `items`. Only commands that read tokens name any.
std::string WithItems(std::vector<std::string> command, std::span<const std::string> items, int line)
{
    // The command must have a first word, which ForCommands ensures. Digits behind "say" and "tag"
    // are words to keep, not items.
    if (command[0] != "say" && command[0] != "tag")
        for (std::string& word : command)
        {
            if (!IsItem(word))
                continue;
            // Items count from 1. With the items 5 and 7, "{cardinal 2}" becomes "{cardinal 7}"
            // and "{cardinal 3}" throws.
            const auto number = ToNumber<std::size_t>(word, line);
            if (number < 1 || number > items.size())
                throw SourceError(line, "a text in [texts] names item " + word + ", but the pattern gives it " + std::to_string(items.size()));
            word = items[number - 1];
            // The first word may just have been replaced by a number. With the items 5 and 7, "{1
            // first 2}" becomes "{5 first 2}", and its last 2 stays.
            if (IsItem(command[0]))
                break;  // {1 first 2}: two letters
        }
    std::string text;
    for (const std::string& word : command)
        text += (text.empty() ? "{" : " ") + word;
    return text + "}";
}

// Calls `change` for all between "{" and "}", and copies the rest.
std::string ForCommands(std::string_view text, const std::function<std::string(std::vector<std::string>, std::string_view)>& change)
{
    std::string changed;
    while (!text.empty())
    {
        const std::size_t open = std::min(text.find('{'), text.size());
        const std::size_t close = text.find('}', open);
        changed += text.substr(0, open);
        text.remove_prefix(open);
        // Without a closing brace the rest is copied as it stands, by the append behind the loop.
        if (text.empty() || close == std::string_view::npos)
            break;
        const std::string_view command = text.substr(0, close - open + 1);
        std::vector<std::string> words = SplitWords(command.substr(1, command.size() - 2));
        // "{}" has no words and is copied, so `change` can rely on a first word.
        changed += words.empty() ? std::string(command) : change(std::move(words), command);
        text.remove_prefix(command.size());
    }
    return changed.append(text);
}

}

CTexts::CTexts(std::span<const SourceSection> sections, std::function<bool(const std::string&)> isReading) : m_isReading(std::move(isReading))
{
    for (const SourceSection& section : sections)
        if (section.title == "texts")
            for (const SourceLine& line : section.lines)
                if (!line.has_right || !std::isalpha(static_cast<unsigned char>(line.left[0])) || !m_texts.emplace(line.left, line.right).second)
                    throw SourceError(line.number, "expected \"name = text\" with a new name");
}

std::optional<std::string> CTexts::Find(std::string_view name) const
{
    const auto text = m_texts.find(name);
    return text == m_texts.end() ? std::nullopt : std::optional(text->second);
}

std::string CTexts::Fill(std::string_view text, int line) const { return Fill(text, line, 0); }

std::string CTexts::Fill(std::string_view text, int line, int depth) const
{
    // Texts that name each other in a circle would recurse forever. The depth grows by one for
    // each text put in, so the eleventh inside another throws.
    if (depth > 10)
        throw SourceError(line, "a text in [texts] names itself");
    return ForCommands(text, [&](std::vector<std::string> command, std::string_view written) -> std::string {
        const auto named = m_texts.find(command[0]);
        // A rule for numbers or tables wins only with exactly one word behind its name; otherwise
        // a text of the same name is used.
        if (named == m_texts.end() || (command.size() == 2 && m_isReading(command[0])))
            return std::string(written);
        // The span points into `command`, which this call owns and which outlives the nested Fill.
        const std::span<const std::string> items = std::span(command).subspan(1);
        return Fill(items.empty() ? named->second : ForCommands(named->second, [&](std::vector<std::string> inner, std::string_view) {
            return WithItems(std::move(inner), items, line);
        }), line, depth + 1);
    });
}

}
