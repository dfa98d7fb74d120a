/*
 * Loads a trie with its data and finds a key's byte at the number the trie gives the key, so Load
 * has to succeed before Find is used.
 */
#include "korean/text/codes/stored_dictionary.h"

#include <utility>

namespace qlv::korean {

std::optional<StoredDictionary> ReadDictionary(const DataFiles& files, const std::string& name)
{
    std::optional<CFst> keys = LoadFST(files, name + ".FST");
    std::optional<CFileBytes> data = files(name + ".dat.new");
    if (!keys || !data)
        return {};
    return StoredDictionary{std::move(*keys), std::move(*data)};
}

bool CByteDictionary::Load(const DataFiles& files, const std::string& name)
{
    std::optional<StoredDictionary> stored = ReadDictionary(files, name);
    // Find indexes the data without a check of its own, so every entry needs its byte here.
    if (!stored || stored->data.size() < stored->keys.GetNumberOfEntry())
        return false;
    // Reached only on success; a failed load keeps the earlier dictionary.
    m_stored = std::move(*stored);
    return true;
}

std::optional<std::uint8_t> CByteDictionary::Find(std::initializer_list<std::string_view> key) const
{
    const std::uint32_t entry = m_stored.keys.String2Hash(key);
    if (entry == kNoEntry)
        return {};
    return std::to_integer<std::uint8_t>(m_stored.data.data()[entry]);
}

}
