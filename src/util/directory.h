// Directories, and what stands behind a path.
#pragma once

#include <qlv/export.h>

#include <dirent.h>

QLV_C_BEGIN

DIR* DIR_Open(const char* path);
const char* DIR_Read(DIR* directory);  // the next name, valid until the next call; null at the end
int DIR_Close(DIR* directory);

// 1 or 0; 0 also for a path that can't be examined.
int DIR_IsDir(const char* path);
int DIR_IsFile(const char* path);
int DIR_IsExist(const char* path);

// Makes the directory and its missing parents. Ask DIR_IsDir how it went.
void DIR_MakeDir(const char* path);

QLV_C_END
