/*
 * Keeps the root folder of the engine's data and turns names from outside into paths below it.
 * setRootPath cleans a path and stores it in a fixed buffer that the other functions read, so it
 * has to come first. PathBelowRoot resolves a name and refuses what lies elsewhere;
 * OutputBelowRoot builds on it and also protects the engine's own files and those that aren't XML.
 */
#include "unitsel/service/data_root.h"

#include "util/directory.h"
#include "util/region_file.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <new>
#include <span>
#include <string_view>

namespace {

constexpr std::size_t kPathSize = 5000;
constexpr std::string_view kAround = "<>\"*? \t\n\r";
// Slashes are stripped only at the end, because one at the start makes a path absolute.
constexpr std::string_view kBehind = "/\\<>\"*? \t\n\r";

std::array<char, kPathSize> g_root = {};
std::array<char, kPathSize> g_bin = {};

// What the engine reads below the root, now or later. The rest of an inventory is always there.
constexpr auto kOwnNames = std::to_array<std::string_view>({"data", "modules.txt", "TessarineTtS.cfg"});

// All that requests write begins so.
bool IsXml(const std::string& path)
{
    constexpr std::string_view kXml = "<?xml";
    std::array<char, kXml.size()> start;
    const auto file = qlv::util::CRegionFile::Open(path.c_str());
    return file && file->ReadAt(0, std::as_writable_bytes(std::span(start))) && std::ranges::equal(start, kXml);
}

}

char* getRootPath()
{
    return g_root.data();
}

char* getBinPath()
{
    return g_bin.data();
}

void setRootPath(const char* path, bool relative)
{
    const std::string_view given = path ? path : "";
    const std::size_t begin = given.find_first_not_of(kAround);
    // A path with nothing left in it changes nothing: the earlier root stays.
    if (begin == given.npos)
        return;
    std::string root = (relative ? getBinPath() : "") + std::string(given.substr(begin));

    // The first character alone is no folder.
    const std::size_t last = root.find_last_not_of(kBehind);
    // A path such as "/" clears the root, while " /data// " becomes "/data/".
    if (last == root.npos || last == 0)
        root.clear();
    else
        root.replace(last + 1, root.npos, "/");
    // A path that doesn't fit with its final zero is dropped whole, since a shortened one would
    // name another folder.
    if (root.size() < g_root.size())
        std::memcpy(g_root.data(), root.c_str(), root.size() + 1);
}

int get_file_changed_time(const char*)
{
    return -1;
}

namespace qlv::unitsel {

void ListFilesX(const std::string& directory, const char* extension, std::vector<std::string>& names)
{
    DIR* const folder = DIR_Open(directory.c_str());
    // A folder that can't be opened counts as empty, but a lack of memory must not look like that.
    if (!folder && errno == ENOMEM)
        throw std::bad_alloc();
    if (!folder)
        return;
    // Without an extension the suffix is empty, and each name ends with it.
    const std::string suffix = extension ? std::string(".") + extension : "";
    while (const char* name = DIR_Read(folder))
        if (std::string_view(name).ends_with(suffix))
            names.emplace_back(name);
    DIR_Close(folder);
}

std::string PathBelowRoot(const char* name)
{
    std::error_code error;  // the paths are empty after one
    const std::filesystem::path root = std::filesystem::canonical(getRootPath(), error);
    // The file itself needn't exist yet. An absolute name replaces the root here and is then
    // refused, unless it leads below the root anyway.
    const std::filesystem::path path = std::filesystem::weakly_canonical(root / name, error);
    const auto [endOfRoot, rest] = std::ranges::mismatch(root, path);
    // Compares folder by folder, so with a root of /a/b the path /a/bc isn't below it. The root
    // itself is refused too, as nothing remains of the path.
    return !root.empty() && endOfRoot == root.end() && rest != path.end() ? path.string() : "";
}

std::string OutputBelowRoot(const char* name)
{
    const std::string path = PathBelowRoot(name);
    const bool isOwn = std::ranges::any_of(kOwnNames, [&path](std::string_view own) {
        const std::string place = PathBelowRoot(std::string(own).c_str());
        // The slash keeps a name like "database" from being taken for something in "data".
        return path == place || (!place.empty() && path.starts_with(place + '/'));
    });
    // A new file may be written, and an existing one only if it begins like an earlier output.
    return isOwn || (DIR_IsExist(path.c_str()) && !IsXml(path)) ? "" : path;
}

}
