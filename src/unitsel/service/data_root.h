// The folder below which the unit-selection engine finds its data: "modules.txt",
// "data/voices/" and "data/langs/".
#pragma once

#include <qlv/export.h>

#include <string>
#include <vector>

QLV_C_BEGIN

// Empty, or a path that ends with one "/".
char* getRootPath(void);

// The folder to which a relative root belongs. The host may write it; it is empty at first.
char* getBinPath(void);

// Drops quotation marks, brackets and blanks around `path`. One that is missing or doesn't
// fit changes nothing.
void setRootPath(const char* path, bool relative);

int get_file_changed_time(const char* path);  // -1: it isn't known

QLV_C_END

namespace qlv::unitsel {

// Adds the names in `directory` that end with "." and the extension, or all names.
void ListFilesX(const std::string& directory, const char* extension, std::vector<std::string>& names);

// The path behind a name that came with a request: markup may only name files below the data
// root. A relative name begins there. Empty for any other.
std::string PathBelowRoot(const char* name);

// The same for a file that the request wants written. Empty also where the engine itself reads,
// and for a file that no request wrote before.
std::string OutputBelowRoot(const char* name);

}
