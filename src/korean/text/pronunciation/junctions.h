// Joins pronunciations: the sounds at a seam change each other, as in 십 + 륙 = 심뉵.
#pragma once

#include <string>
#include <string_view>

namespace qlv::korean {

// Phones, and beside each one the part of speech (pos::Id) that gave it.
struct Pronunciation
{
    std::string phones;
    std::string codes;

    bool operator==(const Pronunciation&) const = default;
};

// What kind of seam it is.
enum class Seam
{
    NoInsertion = -1,  // no ㄴ comes in
    Plain = 0,
    Tense = 1,         // what follows tends to become tense
    InsertN = 2,
};

// Appends `add` to `phones`. An empty side changes nothing.
void AppendPTSymbol(std::string& phones, std::string_view add, Seam seam = Seam::Plain);
void AppendPTSymbol(Pronunciation& word, const Pronunciation& add, Seam seam = Seam::Plain);

}
