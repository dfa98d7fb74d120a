// The text files in which people write a language's rules: sections in square
// brackets, and in them lines of the form "left = right". What follows a "#" between
// blanks is a comment; quotation marks protect both signs.
#pragma once

#include "datakit/byte_writer.h"

#include <charconv>
#include <concepts>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::langkit {

// Lines are numbered from 1; those of the second source that went into a whole from
// kLinesPerSource + 1, and so on.
constexpr int kLinesPerSource = 10'000'000;
constexpr bool IsOneSource(int line, int other) { return line / kLinesPerSource == other / kLinesPerSource; }

// Something in a source that its author must mend.
class SourceError : public std::runtime_error
{
public:
    SourceError(int line, const std::string& what)
        : std::runtime_error("line " + std::to_string(line % kLinesPerSource) + ": " + what), m_source(line / kLinesPerSource)
    {
    }

    // In which source, from 0.
    int Source() const { return m_source; }

private:
    int m_source;
};

struct SourceLine
{
    int number = 0;
    std::string left, right;
    bool has_right = false;  // there was a "="
};

struct SourceSection
{
    int number = 0;
    std::string title;
    std::vector<SourceLine> lines;
};

// Lines before the first section are an error. `source` tells which one it is, from 0.
std::vector<SourceSection> ReadSource(std::string_view text, int source = 0);
std::vector<SourceSection> ReadSourceFile(const std::string& path);  // throws std::runtime_error, too

// The lines of a text in another form, which may have comments nevertheless.
datakit::Bytes WithoutComments(std::string_view text);

// Adds a general source to a special one, as US English to British: in a section that
// both have, the special lines come first, but one with the same left side as a general
// line takes its place.
std::vector<SourceSection> JoinSources(std::vector<SourceSection> special, std::vector<SourceSection> general);

// Adds the file's name to mistakes that `read` finds in it, and throws std::runtime_error.
void ReadNamed(const std::string& file, const std::function<void()>& read);

std::string_view Trim(std::string_view text);

// The text between quotation marks, if it stands between some.
std::string Unquote(std::string_view text);

// Throws SourceError for anything but a number that fits.
template<class T>
T ToNumber(std::string_view text, int line, [[maybe_unused]] int base = 10)
{
    T value{};
    const char* const end = text.data() + text.size();
    std::from_chars_result result{};
    if constexpr (std::floating_point<T>)
        result = std::from_chars(text.data(), end, value);
    else
        result = std::from_chars(text.data(), end, value, base);
    if (result.ec != std::errc() || result.ptr != end)
        throw SourceError(line, "\"" + std::string(text) + "\" is no number that fits here");
    return value;
}

// The words between blanks; quotation marks and round brackets, as in "NUMBER(2 digits)",
// hold a word together.
std::vector<std::string> SplitWords(std::string_view text);

}
