// The tones in a pronunciation such as "ZH ONG1 G UO2": each digit in it is one.
#pragma once

#include "util/ascii.h"

#include <cstddef>
#include <string>
#include <string_view>

namespace qlv::eastasian {

constexpr bool IsTone(char c) { return util::IsAsciiDigit(c); }

// Of the syllable `number`, from 1, its tone; 0 if there are fewer.
inline char ToneOf(std::string_view pronunciation, std::size_t number = 1)
{
    for (const char c : pronunciation)
        if (IsTone(c) && --number == 0)
            return c;
    return 0;
}

inline void SetTone(std::string& pronunciation, std::size_t number, char tone)
{
    for (char& c : pronunciation)
        if (IsTone(c) && --number == 0)
        {
            c = tone;
            return;
        }
}

// The same from the end: 1 is the last syllable.
inline char ToneFromEnd(std::string_view pronunciation, std::size_t number = 1)
{
    for (std::size_t i = pronunciation.size(); i-- > 0;)
        if (IsTone(pronunciation[i]) && --number == 0)
            return pronunciation[i];
    return 0;
}

inline void SetToneFromEnd(std::string& pronunciation, std::size_t number, char tone)
{
    for (std::size_t i = pronunciation.size(); i-- > 0;)
        if (IsTone(pronunciation[i]) && --number == 0)
        {
            pronunciation[i] = tone;
            return;
        }
}

}
