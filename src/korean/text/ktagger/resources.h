// The analyser's dictionaries: one set for the whole process, read-only while it is loaded.
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/ktagger/tags.h"

#include <initializer_list>
#include <optional>
#include <span>
#include <string_view>

namespace qlv::korean {

// All answer 1 for success. A failed load leaves nothing behind; so does one while a set is
// loaded, which stays.
int KomaRsc_Load(const DataFiles& files);
int KomaRsc_UnLoad();
int KomaRsc_ReLoad(const DataFiles& files);
int KomaRsc_IsValid();

// What the morpheme dictionary says of a TG text, or of one in pieces: nothing at all for a
// text that it lacks. 0 without dictionaries.
int KomaRsc_GetPos3(std::initializer_list<std::string_view> key, PosSet& pos, Features& features);
inline int KomaRsc_GetPos3(std::string_view key, PosSet& pos, Features& features)
{
    return KomaRsc_GetPos3({key}, pos, features);
}

// The logarithm of a morpheme's probability as this tag, if the dictionary has one.
std::optional<double> KomaRsc_GetProbability(std::string_view morph, int tag);

// Loose: when nothing else explains an eojeol.
enum class Connection { Strict, Loose };

// Whether the second morpheme may stand behind the first. Tag SPACE with an empty text is
// the edge of the eojeol.
bool KomaRsc_IsConnectable(Connection mode, std::string_view prevText, int prevTag, std::string_view curText, int curTag);

// A ready analysis of a text, which may hold blanks. Here texts are KS text.
struct PrePart
{
    char text[22];
    std::uint8_t nameCode;
    std::uint8_t tag;
};
struct PreEntry
{
    bool isFree;         // counts whatever stands behind the text
    std::size_t length;  // of the text, in bytes
    std::span<const PrePart> parts;
};

// The longest one that `text` begins with.
std::optional<PreEntry> KomaRsc_LookupPreData(std::string_view text);

// What a KS text can be in a person's name: a NameClass of name_recognition.h, or 0.
std::uint8_t KomaRsc_GetName(std::string_view text);

}
