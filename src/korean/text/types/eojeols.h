// Eojeols (words with what is glued to them, mostly between two blanks) on their way
// through the analyser: the sentence goes in as an EojList and comes out as morphemes.
#pragma once

#include "korean/text/types/control_tags.h"

#include <cstddef>
#include <cstdint>
#include <list>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// What an eojeol takes with it through the analysis.
struct EojeolFeature
{
    int startOffset = 0;           // first and last character, in the caller's text
    int endOffset = 0;
    CtrlTagList controlTags;       // that stand before it
    char mode = 'G';               // how to read it, see normalise/special_patterns.h
    std::int16_t patternMark = 0;  // of the stored prosody; 0 none
};

// A part of an eojeol: either its tag is known beforehand, or it is left to the analyser.
struct KomaPart
{
    std::string text;
    bool isTagged = false;
    std::uint8_t tag = 0;          // of tag::Id
    std::uint16_t nameCode = 0xFFFF;
};

// Bytes of the eojeol that are one morpheme, whatever the dictionary says.
struct ForcedPart
{
    std::size_t start = 0;
    std::size_t length = 0;
    std::uint8_t tag = 0;
};

// What stands at the border behind an eojeol.
enum class BreakCode : std::uint8_t
{
    None = 0,
    Accentual = 1, Intonation = 2, Forbidden = 3,  // asked for by a tag
    NewSetting = 100,   // the next one has other voice settings or another stored pattern
    DigitsNext = 101,   // the next one carries a DigitMark
    DigitsHere = 102,   // this one does
};

struct KomaInput
{
    std::uint32_t index = 0;
    // Place in the sentence text. Blanks don't tell where an eojeol ends: it reaches to the
    // next one's start.
    std::size_t start = 0;
    EojeolFeature feature;
    std::vector<ForcedPart> forced;
    BreakCode breakCode = BreakCode::None;

    // Written by pre-tagging.
    std::string text;
    std::vector<KomaPart> parts;
};

// Pre-tagging joins eojeols: it hands both to the merge callback and then erases the second.
using EojList = std::list<KomaInput>;

// One morpheme of the sentence. Borrows its eojeol from the EojList.
struct TaggedMorph
{
    std::uint32_t eojeol = 0;            // its number in the sentence
    std::string text;                    // KS text
    std::string_view tag;                // a row of TagName
    const KomaInput* input = nullptr;
    bool endsAtBreak = false;            // the last one of an eojeol with a break code
    // How its spelling changed in the written word, see pronunciation/inflection.h.
    std::uint8_t inflectionKind = 0;
    std::uint8_t inflectionRule = 0;
};

using TaggedList = std::vector<TaggedMorph>;

}
