// Writes dictionaries of the Korean engine: NAME.FST with the keys, NAME.dat.new with what
// is stored for each.
#pragma once

#include "datakit/byte_writer.h"
#include "datakit/korean/fst.h"
#include "korean/text/codes/data_files.h"

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace qlv::datakit {

using KoreanFiles = std::map<std::string, Bytes>;  // by their names

// For loaders. Borrows the files: they must outlive the answer.
inline korean::DataFiles InMemory(const KoreanFiles& files)
{
    return [&files](const std::string& name) {
        const auto found = files.find(name);
        return found == files.end() ? std::nullopt : std::optional(found->second);
    };
}

// The entries in the order of their keys, which `code` turns from UTF-8 into the engine's code.
template<class T>
std::vector<std::pair<std::string, const T*>> Sorted(const std::map<std::string, T>& entries,
                                                      const std::function<std::string(const std::string&)>& code)
{
    std::vector<std::pair<std::string, const T*>> sorted;
    for (const auto& [key, value] : entries)
        sorted.emplace_back(code(key), &value);
    std::sort(sorted.begin(), sorted.end());
    return sorted;
}

template<class T>
Bytes WriteKeys(const std::vector<std::pair<std::string, const T*>>& sorted)
{
    std::vector<std::string> keys;
    for (const auto& [key, value] : sorted)
        keys.push_back(key);
    return WriteFst(keys);
}

// A byte for each key.
template<class T>
void WriteByteDictionary(const std::map<std::string, T>& entries, const std::string& name,
                         const std::function<std::string(const std::string&)>& code, KoreanFiles& files)
{
    const auto sorted = Sorted(entries, code);
    CByteWriter data;
    for (const auto& [key, value] : sorted)
        data.U8(static_cast<std::uint8_t>(*value));
    files[name + ".FST"] = WriteKeys(sorted);
    files[name + ".dat.new"] = data.Take();
}

}
