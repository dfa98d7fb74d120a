#include "datakit/japanese_dictionary.h"

#include "util/characters.h"

#include <algorithm>
#include <array>
#include <span>
#include <stdexcept>
#include <string_view>
#include <tuple>

namespace qlv::datakit {
namespace {

constexpr std::size_t kLongest = 6, kCharacter = 3;
using Counts = std::array<std::uint32_t, kLongest>;

// Words that begin with one character.
void AppendGroup(std::span<const JapaneseDictionary::Word> group, CByteWriter& out)
{
    Counts counts{};
    CByteWriter words;
    for (const JapaneseDictionary::Word& word : group)
    {
        const std::vector<util::Character> characters = util::CharactersOf(word.text);
        if (characters.empty() || characters.size() > kLongest || std::ranges::any_of(characters, [](const auto& c) { return c.m_text.size() != kCharacter; }))
            throw std::invalid_argument("\"" + word.text + "\" doesn't have one to six kana or kanji");
        ++counts[characters.size() - 1];
        words.U8(word.word_class);
        words.U8(word.cost);
        words.Text(word.text);
    }
    out.Append(ToBytes(counts));
    out.Append(words.Get());
}

}

Bytes WriteJapaneseDictionary(JapaneseDictionary dictionary)
{
    const auto firstOf = [](const JapaneseDictionary::Word& word) { return std::string_view(word.text).substr(0, kCharacter); };
    std::ranges::stable_sort(dictionary.words, {}, [&](const auto& word) { return std::tuple(firstOf(word), word.text.size(), std::string_view(word.text)); });
    CByteWriter places, groups;
    for (std::span<const JapaneseDictionary::Word> rest = dictionary.words; !rest.empty();)
    {
        const auto end = std::ranges::find_if(rest, [&](const auto& word) { return firstOf(word) != firstOf(rest.front()); });
        const auto group = rest.first(static_cast<std::size_t>(end - rest.begin()));
        const auto place = static_cast<std::uint32_t>(groups.Size());
        AppendGroup(group, groups);
        places.U32(util::FirstCharacter(group.front().text).m_code);
        places.U32(place);
        rest = rest.subspan(group.size());
    }

    CByteWriter rest;
    rest.Append(ToBytes(Counts{}));  // no words outside of groups
    rest.U32(static_cast<std::uint32_t>(dictionary.classes.size()));
    rest.U16(dictionary.low);
    rest.U16(dictionary.high);
    for (const auto& row : dictionary.connections)
        for (const std::uint16_t cost : row)
            rest.U16(cost);
    for (const JapaneseDictionary::Class& each : dictionary.classes)
        rest.U16(each.unknown_cost);
    for (const JapaneseDictionary::Class& each : dictionary.classes)
        rest.U8(each.tag);
    rest.U32(static_cast<std::uint32_t>(places.Size() / (2 * sizeof(std::uint32_t))));
    rest.Append(places.Get());
    rest.Append(groups.Get());

    CByteWriter out;
    out.U32(static_cast<std::uint32_t>(rest.Size()));
    out.Append(rest.Get());
    return out.Take();
}

}
