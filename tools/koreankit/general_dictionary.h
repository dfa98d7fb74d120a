// Words from dictionaries that others made: nouns, stems and adverbs of Debian's
// hunspell-ko, names of places and languages from the Unicode CLDR.
#pragma once

#include "datakit/korean/morphology.h"

#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace qlv::koreankit {

// Words of Chinese origin, with the characters that they are written with, the most usual first.
using SinoKorean = std::unordered_map<std::u32string, std::vector<std::u32string>>;
SinoKorean ReadSinoKorean(std::string_view hanja);  // hanja.txt of libhangul-data

struct GeneralSources
{
    std::string words;      // ko.dic of hunspell-ko
    SinoKorean sinoKorean;  // tells 위대 + 하 from 깨끗하
    std::string locale;     // ko.xml of the CLDR
};

// What people have judged by themselves.
struct AuthoredWords
{
    std::set<std::string> words;    // nouns, adverbs and others that stand alone
    std::set<std::string> stems;    // of verbs and adjectives
    std::set<std::string> ignored;  // no words at all
};

void AddGeneralWords(datakit::Morphology& morphology, const GeneralSources& sources, const AuthoredWords& authored);

}
