// Reads the texts that a voice carries beside its units: words and numbers between white space.
#pragma once

#include <algorithm>
#include <charconv>
#include <string_view>
#include <system_error>

namespace qlv::unitsel {

// Takes the next word off the text; empty at its end.
inline std::string_view ReadWord(std::string_view& text)
{
    constexpr std::string_view kSpace = " \t\n\v\f\r";

    text.remove_prefix(std::min(text.find_first_not_of(kSpace), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(kSpace));
    text.remove_prefix(word.size());
    return word;
}

// The same for a number. False for anything else, which leaves `number` alone.
template<class Number>
bool ReadNumber(std::string_view& text, Number& number)
{
    std::string_view word = ReadWord(text);
    if (word.size() > 1 && word[0] == '+')
        word.remove_prefix(1);
    return std::from_chars(word.data(), word.data() + word.size(), number).ec == std::errc();
}

}
