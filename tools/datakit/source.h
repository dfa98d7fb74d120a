// The text files in which people write a language's rules: sections in square
// brackets, and in them lines of the form "left = right". What follows a "#" between
// blanks is a comment; quotation marks protect both signs.
#pragma once

#include <charconv>
#include <concepts>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::datakit {

// Something in a source that its author must mend.
class SourceError : public std::runtime_error
{
public:
    SourceError(int line, const std::string& what) : std::runtime_error("line " + std::to_string(line) + ": " + what) {}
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

// Lines before the first section are an error.
std::vector<SourceSection> ReadSource(std::string_view text);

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
