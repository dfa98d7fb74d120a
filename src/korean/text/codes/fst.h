// The dictionaries' tries: each maps a key to its rank among all keys in byte order. What
// is stored for the key lies in another file, under that number.
//
// A trie is an array of 8-byte cells. A state is the index of a cell; its transition on
// byte c is the cell c places behind. tools/datakit/korean writes such files.
#pragma once

#include "korean/text/codes/data_files.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace qlv::korean {

constexpr std::uint32_t kNoEntry = 0xFFFFFFFF;

struct FstCell
{
    std::uint32_t labelAndCount;  // the byte, then the number of entries before those behind it
    std::uint32_t base;           // the state reached; 0 free, kNoEntry where a key ends
};

// Made from outside bytes, yet every answer is below GetNumberOfEntry() or kNoEntry.
class CFst
{
public:
    CFst() = default;  // has no entries
    explicit CFst(CFileBytes file);

    std::uint32_t String2Hash(std::string_view key) const { return String2Hash({key}); }

    // A key made of several pieces, without joining them first.
    std::uint32_t String2Hash(std::initializer_list<std::string_view> pieces) const;

    // The longest key that `text` begins with.
    std::uint32_t String2LongestMatchedHash(std::string_view text) const;

    std::uint32_t GetNumberOfEntry() const { return m_entries; }

    std::optional<std::string> Hash2String(std::uint32_t entry) const;

private:
    const FstCell* Step(std::uint32_t state, std::uint8_t byte) const;
    bool IsFinal(std::uint32_t state) const;
    std::uint32_t CountEntries() const;

    // Where they lie in the file: a large one takes long to copy.
    std::span<const FstCell> Cells() const { return {reinterpret_cast<const FstCell*>(m_file.data()), m_file.size() / sizeof(FstCell)}; }

    CFileBytes m_file;
    std::uint32_t m_entries = 0;
};

// Nothing for bytes that hold no cell. A last partial cell is not read.
std::optional<CFst> ReadFST(CFileBytes file);

// Nothing for a file that is missing, either.
std::optional<CFst> LoadFST(const DataFiles& files, const std::string& name);

}
