// Phone units: all that the speech side gets of a sentence.
#pragma once

#include "korean/text/types/control_tags.h"

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::korean {

// An eojeol that has a pronunciation.
struct UPEojeol
{
    std::string phones;              // one character a phone, with break signs
    std::string phoneCodes;          // as many: the pos::Id that gave each phone
    int eojeol = 0;                  // its index in the Elist
    int head = 0;                    // its head's; its own when it has none
    int leftPos = -1;                // of pos::Id
    int rightPos = -1;
    int breakLevel = 0;              // behind it: 0 none, 1 accentual, 2 intonation phrase
    int startOffset = 0;             // first and last character, in the caller's text
    int endOffset = 0;
    CtrlTagList controlTags;         // that stand before it
    std::int16_t patternMark = 0;    // of the stored prosody; 0 none
    bool isName = false;
    int parserStatus = 0;
};

// A phone, or a break sign: "/" accentual, ";" intonation phrase, "!", "?" or "$".
struct UPUnit
{
    char letter = 0;
    int posCode = 0;                 // of pos::Id; 0 on breaks
    int word = 0;                    // counted from 1 over the whole sentence
    int eojeol = 0;                  // as in the entry
    int speed = 100;                 // percent, as the next two
    int pitch = 100;
    int volume = 100;
    int speaker = 0;
    int pause = 0;                   // of a ";", in milliseconds; 0 the usual one
    int startOffset = 0;
    int endOffset = 0;
    bool isMarked = false;           // the first unit behind a Mark tag
    int effect = 0;
    const UPEojeol* entry = nullptr; // where it came from, in the same phrase
};

// An intonation phrase. A sentence of control tags only has one entry and no unit.
struct UPPhrase
{
    std::vector<UPUnit> units;
    std::vector<UPEojeol> entries;   // don't resize once units point here
    int pauseBefore = 0;             // asked for by tags, in milliseconds
    int pauseAfter = 0;
};

// Moving the list or a phrase keeps all pointers good; copying doesn't.
using UPList = std::vector<UPPhrase>;

}
