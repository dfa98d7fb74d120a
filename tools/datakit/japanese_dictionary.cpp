#include "datakit/japanese_dictionary.h"

#include "util/characters.h"

#include <algorithm>
#include <array>
#include <stdexcept>

namespace qlv::datakit {

Bytes WriteJapaneseDictionary(JapaneseDictionary dictionary)
{
    constexpr std::size_t kLongest = 6, kCharacter = 3;

    std::ranges::stable_sort(dictionary.words, [](const JapaneseDictionary::Word& a, const JapaneseDictionary::Word& b) {
        return a.text.size() != b.text.size() ? a.text.size() < b.text.size() : a.text < b.text;
    });
    std::array<std::uint32_t, kLongest> counts{};
    CByteWriter words;
    for (const JapaneseDictionary::Word& word : dictionary.words)
    {
        const std::vector<util::Character> characters = util::CharactersOf(word.text);
        if (characters.empty() || characters.size() > kLongest || std::ranges::any_of(characters, [](const auto& c) { return c.m_text.size() != kCharacter; }))
            throw std::invalid_argument("\"" + word.text + "\" doesn't have one to six kana or kanji");
        ++counts[characters.size() - 1];
        words.U8(word.word_class);
        words.U8(word.cost);
        words.Text(word.text);
    }

    CByteWriter rest;
    for (const std::uint32_t count : counts)
        rest.U32(count);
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
    rest.Append(words.Get());

    CByteWriter out;
    out.U32(static_cast<std::uint32_t>(rest.Size()));
    out.Append(rest.Get());
    return out.Take();
}

}
