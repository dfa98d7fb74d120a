// The small tables of a language: names of phonemes and parts of speech, and the parts
// of speech of words. Load answers false for damaged tables and leaves the object as it
// was. All look-ups may run on several threads.
#pragma once

#include "frontend/data/block.h"
#include "frontend/data/packed_lexicon.h"
#include "util/number_map.h"

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace qlv::frontend {

// Calls `take` for each name between blanks.
template<class Take>
void ForEachName(std::string_view names, Take take)
{
    for (std::size_t at = 0; (at = names.find_first_not_of(' ', at)) != std::string_view::npos;)
    {
        const std::size_t end = std::min(names.find(' ', at), names.size());
        take(names.substr(at, end - at));
        at = end;
    }
}

class CPhonemeSet
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    std::uint16_t Find(std::string_view name) const;  // 0 for an unknown name
    const char* FindName(std::uint16_t id) const;     // null for an unknown id

    // Lists of them, with a blank between names. What the set lacks is left out.
    std::vector<std::uint16_t> FindAll(std::string_view names) const;
    std::string FindNames(std::span<const std::uint16_t> ids) const;

private:
    // The letters of a name as one number; none for long ones.
    static std::optional<std::uint64_t> KeyOf(std::string_view name);

    CBlock m_block;
    util::CNumberMap m_names;  // where they stand, by id
    util::CNumberMap m_ids;    // by the keys of names
};

// What labels call the phonemes.
class CLabelSet
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    const char* Find(std::uint16_t id) const;  // null for a phoneme without a name

private:
    CBlock m_block;
    util::CNumberMap m_names;  // where they stand, by id
};

class CPoSTagSet
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    const char* Find(std::uint8_t pos) const;  // null for one without a name

private:
    CBlock m_block;
    std::array<std::size_t, 256> m_names{};  // where they stand; 0 for none
};

class CGPoS
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // The part of speech of a word; the table's own for words that it lacks.
    std::uint8_t Find(const char* word) const;

private:
    CBlock m_block;
};

// Pronunciations of words, as phoneme ids.
class CG2PLexicon
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty() || m_packed.IsLoaded(); }

    // Writes over `ids`. Words of the same spelling may differ by part of speech: the
    // wanted one comes first, then one for any. False if there is neither. Whoever asks
    // with kAnyPartOfSpeech takes any of them, if need be.
    bool Find(const WantedWord& word, std::uint8_t pos, std::vector<std::uint16_t>& ids) const;
    bool MayHave(std::uint32_t hash) const { return m_packed.IsLoaded() ? m_packed.MayHave(hash) : IsLoaded(); }
    bool Has(const WantedWord& word, std::uint8_t pos) const { return m_packed.IsLoaded() ? m_packed.Find(word, pos) != nullptr : FindPhonemes(word.text, pos) != nullptr; }

private:
    const char* FindPhonemes(const char* word, std::uint8_t pos) const;  // where they are stored, or null

    CBlock m_block;
    CPackedLexicon m_packed;  // instead
};

// The names of letters and digits.
class CG2PCharReading
{
public:
    bool Load(CBlock block);
    bool IsLoaded() const { return !m_block.empty(); }

    // Appends to `ids`; false for a character without a name.
    bool Find(std::string_view character, std::vector<std::uint16_t>& ids) const;

private:
    CBlock m_block;
};

}
