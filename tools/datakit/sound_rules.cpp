#include "datakit/sound_rules.h"

#include "lang/eastasian/korean_sound_rules.h"

#include <stdexcept>

namespace qlv::datakit {

namespace {

constexpr std::size_t kLongest = 255;

// Texts behind the units, at even places; the same ones share theirs.
class CPool
{
public:
    explicit CPool(std::size_t begin) : m_begin(begin) {}

    template<class Text>
    std::uint32_t Add(const Text& text)
    {
        if (text.size() > kLongest)
            throw std::length_error("a rule for so many letters doesn't fit");
        CByteWriter stored;
        for (const auto unit : text)
            sizeof unit == 1 ? stored.U8(static_cast<std::uint8_t>(unit)) : stored.U16(static_cast<std::uint16_t>(unit));
        stored.U8(0);
        if (stored.Size() % 2 != 0)
            stored.U8(0);
        const auto [place, isNew] = m_places.try_emplace(stored.Get(), static_cast<std::uint32_t>(m_begin + m_bytes.Size()));
        if (isNew)
            m_bytes.Append(stored.Get());
        return place->second;
    }
    std::uint32_t AddHalved(const std::u16string& text) { return Add(text) / 2; }

    const Bytes& Get() const { return m_bytes.Get(); }

private:
    std::size_t m_begin;
    CByteWriter m_bytes;
    std::map<Bytes, std::uint32_t> m_places;
};

}

Bytes WriteSoundRules(const std::map<std::string, std::vector<SoundRule>>& tables)
{
    constexpr std::size_t kUnit = 12;

    std::map<std::string, std::map<std::u16string, std::vector<const SoundRule*>>> entries;
    std::size_t entryCount = 0, ruleCount = 0;
    for (const auto& [name, rules] : tables)
    {
        for (const SoundRule& rule : rules)
            entries[name][rule.letters].push_back(&rule);
        entryCount += entries[name].size();
        ruleCount += rules.size();
    }

    const std::size_t firstRule = tables.size() + entryCount;
    CPool pool((firstRule + ruleCount) * kUnit);
    CByteWriter heads, stored, rules;
    std::size_t entry = tables.size(), rule = firstRule;
    for (const auto& [name, ofTable] : entries)
    {
        heads.U32(pool.Add(name));
        heads.U32(static_cast<std::uint32_t>(entry));
        heads.U32(static_cast<std::uint32_t>(ofTable.size()));
        entry += ofTable.size();
        for (const auto& [letters, same] : ofTable)
        {
            if (same.size() > kLongest)
                throw std::length_error("too many rules for the same letters");
            stored.U32(pool.AddHalved(letters));
            stored.U32(static_cast<std::uint32_t>(rule));
            stored.U8(static_cast<std::uint8_t>(letters.size()));
            stored.U8(static_cast<std::uint8_t>(same.size()));
            stored.U16(&same == &ofTable.begin()->second ? eastasian::CG2PRules::kAscending : 0);
            rule += same.size();
            for (const SoundRule* own : same)
            {
                rules.U32(pool.Add(own->tags));
                rules.U32(pool.AddHalved(own->spoken));
                rules.U16(own->weight);
                rules.U8(static_cast<std::uint8_t>(own->tags.size()));
                rules.U8(static_cast<std::uint8_t>(own->spoken.size()));
            }
        }
    }

    CByteWriter all;
    all.U32(static_cast<std::uint32_t>(tables.size()));
    all.Append(heads.Get());
    all.Append(stored.Get());
    all.Append(rules.Get());
    all.Append(pool.Get());
    return all.Take();
}

}
