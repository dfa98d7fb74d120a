// C streams behind functions that tell success plainly.
#pragma once

#include <qlv/export.h>

#include <cstdio>

QLV_C_BEGIN

// Opens `path`; stores the stream, or null on failure, in `stream` and answers it.
FILE* FOPEN_S(FILE** stream, const char* path, const char* mode);
int FCLOSE(FILE* stream);

QLV_C_END
