// Prosodic words: what is spoken as one word, whatever the blanks of the text say. Rhythm and
// melody are made for these.
#pragma once

#include "korean/text/types/engine_record.h"
#include "korean/text/types/up_list.h"

#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

enum class WordBreak { None = 0, Minor = 1, Major = 2 };

struct KWord
{
    int firstPos = 0, lastPos = 0;       // of pos::Id
    std::string phones;                  // see phones.h; without breaks, '@' as 'e' and '%' as 'F'
    int textStart = 0, textEnd = 0;      // first and last byte in the caller's text
    WordBreak breakAfter = WordBreak::None;
    int pauseAfter = 0, pauseBefore = 0; // asked for, in milliseconds; 0 the usual ones
    int speaker = 0;
    int speed = 100, volume = 100, pitch = 100;  // percent
    int cdbItem = 0;                     // of the stored prosody; 0 none
};

std::vector<KWord> ConvertUPlist2KWord(const UPList& phrases);

// '?', '!' or '$', by what the sentence's text ends with.
char ClassOfSentence(std::string_view text);

}
