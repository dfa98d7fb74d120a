// The text files in which people write a language's rules: sections in square
// brackets, and in them lines of the form "left = right". What follows a "#" between
// blanks is a comment; quotation marks protect both signs.
#pragma once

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

// The words between blanks; quotation marks and round brackets, as in "NUMBER(2 digits)",
// hold a word together.
std::vector<std::string> SplitWords(std::string_view text);

}
