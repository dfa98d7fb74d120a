// The unit-selection voices: which are installed, and those that are loaded.
#pragma once

#include "unitsel/modules/diphone_db.h"

#include <qlv/export.h>

#include <cstdint>
#include <string>
#include <vector>

namespace qlv::unitsel {

struct voice_info
{
    std::uint32_t id;
    std::string name;
    std::uint32_t languageId;
    std::string language;  // empty for a language without a code
    std::string gender;    // "Male", "Female" or empty
    std::uint32_t sampleRate;
};

// In the order in which they were found; new after each scan.
extern std::vector<voice_info> voice_infos;

}

// Loading may happen on several threads at once. Scanning and unloading need the engine at
// rest: ports hold on to the voices that they were given.
QLV_C_BEGIN

// Scans "data/voices/" for files that are named like the voice in them, or takes the voice
// that the host handed over as a descriptor.
void initializeDBServices(void);

// The voice of that name. Without a name the installed voice of the language counts whose
// number `variant` says, from 1; the last one if there are fewer. Null if there is none.
// A file of another format throws a std::string.
qlv::unitsel::IDiphoneDB* getDiphoneDBByAttr(const char* language, const char* name, const char* variant, void* unused1,
                                             void* unused2);
qlv::unitsel::IDiphoneDB* getDiphoneDB(int id);  // among those that are loaded

int unloadDiphoneDB(const char* name);  // -1 if it isn't loaded; without a name all go
void unloadAllDiphoneDB(void);

QLV_C_END
