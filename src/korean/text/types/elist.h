// The sentence as the later stages see it: eojeols with their morphemes and heads. The
// parser's result fills it, pronunciation and phrasing write into it, and the phone units
// are made from it.
#pragma once

#include "korean/text/types/control_tags.h"
#include "korean/text/types/eojeols.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace qlv::korean {

struct ElistMorph
{
    std::string text;                       // KS text
    int pos = -1;                           // of pos::Id; -1 unknown

    // One character a phone; nothing until it has been read, empty when it is silent.
    std::optional<std::string> phones;
    std::string phoneCodes;                 // as many: the pos::Id that gave each phone

    int pronunciationFeature = 0;           // of a bound noun: how numbers before it are read
    char readingClass = 0;
    int eojeol = 0;                         // its number in the sentence
    std::uint8_t inflectionKind = 0;        // see pronunciation/inflection.h
    std::uint8_t inflectionRule = 0;
    std::string digits;                     // of a Digit tag that covers it
    char nameFlag = 0;                      // 'N' read as a name, 'U' covered by a Digit tag
    std::int16_t syllables = 0;             // written by the phrasing

    ElistMorph* next = nullptr;             // in its eojeol
    ElistMorph* prev = nullptr;
    ElistMorph* nextInSentence = nullptr;   // across eojeols
    ElistMorph* prevInSentence = nullptr;
};

struct EojeolNode
{
    int index = 0;
    std::string text;                       // KS text
    std::string phones;                     // of the whole eojeol, as in ElistMorph
    std::string phoneCodes;
    char mode = 'G';
    int startOffset = 0;                    // -1 for a sentence of control tags only
    int endOffset = 0;
    int breakLevel = 1;                     // behind it: 0 none, 1 accentual, 2 intonation phrase;
                                            // 3 no break, but no sound change across the border either
    int parserStatus = 0;                   // the phrasing puts the distance to the head here
    CtrlTagList controlTags;
    std::vector<ElistMorph> morphs;
    int leftPos = -1;                       // categories, of pos::Id: of the word,
    int rightPos = -1;                      // and of the particle or ending that binds it
    EojeolNode* head = nullptr;
    EojeolNode* firstChild = nullptr;
    EojeolNode* prevSibling = nullptr;
    EojeolNode* nextSibling = nullptr;
    std::int16_t patternMark = 0;
    bool isName = false;
    BreakCode breakCode = BreakCode::None;
    std::int16_t syllables = 0;             // these two written by the phrasing
    std::int16_t depthStep = 0;

    ElistMorph* firstMorph() { return morphs.empty() ? nullptr : &morphs.front(); }
    ElistMorph* lastMorph() { return morphs.empty() ? nullptr : &morphs.back(); }
};

// Nodes and morphemes point to each other: link them when all are in their places.
using Elist = std::vector<EojeolNode>;

void LinkMorphs(Elist& elist);

}
