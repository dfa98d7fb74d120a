#include "util/files.h"

FILE* FOPEN_S(FILE** stream, const char* path, const char* mode)
{
    return *stream = std::fopen(path, mode);
}

int FCLOSE(FILE* stream)
{
    return std::fclose(stream);
}
