// The optional configuration of the unit-selection engine: its data root and named
// parameters for all ports.
#pragma once

#include <qlv/export.h>

#include <map>
#include <string>

namespace qlv::unitsel {

// What ports ask for when neither markup nor host set a parameter.
extern std::map<std::string, std::string, std::less<>> globalconfigs;

}

QLV_C_BEGIN

// Reads "TessarineTtS.cfg" in the directory, which ends with "/" (null is the bin path), or
// else in "/etc/tessatts/". A file that is no XML changes nothing. No port may be at work.
//
//     <config>
//       <rootpath relative="true">data/</rootpath>   relative to the bin path
//       <parameter name="volume">80</parameter>
//     </config>
void loadConfigFile(const char* directory);

QLV_C_END
