// Words from dictionaries that others made: nouns, stems and adverbs of Debian's
// hunspell-ko, names of places and languages from the Unicode CLDR.
#pragma once

#include "datakit/korean/morphology.h"

#include <set>
#include <string>

namespace qlv::koreankit {

// Whole files.
struct GeneralSources
{
    std::string words;      // ko.dic of hunspell-ko
    std::string sinoKorean; // hanja.txt of libhangul-data, to tell 위대 + 하 from 깨끗하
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
