// A dictionary of the text side: a trie, NAME.FST, and what it stores for each key,
// NAME.dat.new.
#pragma once

#include "korean/text/codes/data_files.h"
#include "korean/text/codes/fst.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

namespace qlv::korean {

struct StoredDictionary
{
    CFst keys;
    CFileBytes data;
};

std::optional<StoredDictionary> ReadDictionary(const DataFiles& files, const std::string& name);

// One that stores a byte for each key.
class CByteDictionary
{
public:
    bool Load(const DataFiles& files, const std::string& name);
    std::optional<std::uint8_t> Find(std::initializer_list<std::string_view> key) const;

private:
    StoredDictionary m_stored;
};

}
