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
    const auto isSpace = [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); };
    const auto begin = std::find_if_not(text.begin(), text.end(), isSpace), end = std::find_if(begin, text.end(), isSpace);
    const std::string_view word(begin, end);
    text = {end, text.end()};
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
