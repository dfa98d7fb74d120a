// The user dictionary: texts to speak in place of others. A text file in the code of the
// engine's text (CP949), one entry a line:
//
//   {KBS} {케이비에스}
//
// A blank behind "{" or before "}" asks for a word's border there.
#pragma once

#include "korean/text/types/engine_record.h"

#include <string>

namespace qlv::korean {

// Why a file wasn't loaded. The codes from SourceTooLong to EmptySource come as those of the
// replacement when 3 is added.
enum class UserDictCode
{
    Loaded = 0,
    AlreadyLoaded = 1,
    NoFile = 2,
    NoMemory = 3,
    NoEngine = 4,           // or no file name
    TooManyEntries = 5,
    Syntax = 6,
    SourceTooLong = 7,
    SourceWordTooLong = 8,
    EmptySource = 9,
    ReplacementTooLong = 10,
    ReplacementWordTooLong = 11,
    EmptyReplacement = 12,
};
struct UserDictStatus
{
    UserDictCode code = UserDictCode::Loaded;
    int entry = 0;          // the failing one, counted from 1; 0 when the whole file fails
};

UserDictStatus LoadUSRDict(TTSThread* engine, const std::string& path);
void UnLoadUSRDict(TTSThread* engine);

// Loads another file in place of the dictionary at hand. With an empty path there is none.
UserDictStatus ChangeTTSUsrDict(TTSThread* engine, const std::string& path);

void ApplyUSRDict(const TTSThread& engine, TokenList& sentence);

}
