// Ids of languages and phonetic alphabets, as voices and markup name them, and the data
// files of languages.
#pragma once

#include <qlv/export.h>

#include <cstdint>

QLV_C_BEGIN

// Codes behind each other, each with a zero behind it; an empty one ends the list.
extern const char* const ISO_639_1;
extern const char* const LANGS_G2P;              // letters can be turned into phones
extern const char* const LANGS_ENGLISHFORLATIN;  // words in Latin letters are read in English

QLV_C_END

namespace qlv::unitsel {

namespace utils {

class FileMapper;

}

constexpr std::uint8_t kNoLanguage = 13;
constexpr std::uint8_t kNoAlphabet = 5;

// Ignoring case; kNoLanguage for an unknown code. A code that isn't known with its country
// counts without it.
std::uint8_t languageIDFromString(const char* code);
const char* languageIDToString(std::uint8_t id);  // null when the id has no code

constexpr std::uint32_t kLettersToPhones = 1;
constexpr std::uint32_t kEnglishForLatin = 2;
std::uint32_t languageProperties(std::uint8_t id);

std::uint8_t alphabetIDFromString(const char* name);  // ignoring case; kNoAlphabet for an unknown one
const char* alphabetIDToString(std::uint8_t id);

// The file "data/langs/NAME.lang", mapped at the first request and kept; perhaps empty. Null
// without a name, and while the host's descriptors stand in for files.
const utils::FileMapper* getLangFileMap(const char* name);

// A copy of an entry of that file, with a zero behind it, or null. Release it with
// releaseFileData.
std::uint8_t* getLangFileData(const char* name, std::uint8_t index, unsigned long* size);
void releaseFileData(std::uint8_t* data);

}
