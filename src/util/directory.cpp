#include "util/directory.h"

#include <string>

#include <sys/stat.h>
#include <unistd.h>

namespace {

mode_t ModeOf(const char* path)
{
    struct stat status{};
    return stat(path, &status) == 0 ? status.st_mode : 0;
}

}

DIR* DIR_Open(const char* path)
{
    return opendir(path);
}

const char* DIR_Read(DIR* directory)
{
    const dirent* const entry = readdir(directory);
    return entry ? entry->d_name : nullptr;
}

int DIR_Close(DIR* directory)
{
    return closedir(directory);
}

int DIR_IsDir(const char* path)
{
    return S_ISDIR(ModeOf(path));
}

int DIR_IsFile(const char* path)
{
    return S_ISREG(ModeOf(path));
}

int DIR_IsExist(const char* path)
{
    return access(path, F_OK) == 0;
}

void DIR_MakeDir(const char* path)
{
    constexpr mode_t kMode = 0777;
    if (DIR_IsExist(path) || mkdir(path, kMode) == 0)
        return;
    const std::string whole = path;
    for (std::size_t i = 1; i < whole.size(); ++i)
    {
        const bool separator = whole[i] == '/' || whole[i] == '\\';
        if (!separator || whole[i - 1] == '.' || whole[i - 1] == ':')
            continue;
        if (const std::string parent = whole.substr(0, i + 1); !DIR_IsExist(parent.c_str()))
            mkdir(parent.c_str(), kMode);
    }
    mkdir(path, kMode);
}
