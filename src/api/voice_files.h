// How the files of a voice are named.
#pragma once

#include <cstdint>
#include <string>

namespace qlv::api {

inline std::string TwoDigits(std::uint32_t number)
{
    return (number < 10 ? "0" : "") + std::to_string(number);
}

// What a language's files begin with: "/voices/qlv_en_US".
inline std::string LanguagePath(const std::string& directory, char separator, const std::string& locale)
{
    return directory + separator + "qlv_" + locale;
}

// What a voice's files begin with: "/voices/qlv_en_US_f01".
inline std::string VoicePath(const std::string& languagePath, const std::string& letter, std::uint32_t number)
{
    return languagePath + "_" + letter + TwoDigits(number);
}

// The folder in which a unit-selection voice keeps its inventory, with a separator behind.
inline std::string InventoryPath(const std::string& voice, char separator)
{
    return voice + separator + "belib" + separator;
}

}
