// How labels are put together fast: they are long, each phoneme has one, and most of it is said again and again.
#pragma once

#include "frontend/labels/label_cursor.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// How long something in a label stays the same.
enum class LabelLasts : std::uint8_t { Phoneme, Syllable, Word, Phrase };

// Text that grows by many short pieces: most take no call.
class CLabelLine
{
public:
    void Clear() { m_size = 0; }
    std::size_t Size() const { return m_size; }
    void Shorten(std::size_t size) { m_size = size; }
    std::string_view Text() const { return {m_text.data(), m_size}; }

    void Add(char character) { *RoomFor(1) = character; }
    [[gnu::always_inline]] void Add(std::string_view text)
    {
        if (text.size() == 1)
            Add(text[0]);
        else
            text.copy(RoomFor(text.size()), text.size());
    }
    [[gnu::always_inline]] void Add(std::uint32_t number)
    {
        if (number < 10)
            Add(static_cast<char>('0' + number));
        else
            AddLong(number);
    }

private:
    void AddLong(std::uint32_t number)
    {
        char digits[10];
        Add(std::string_view(digits, std::to_chars(digits, digits + sizeof digits, number).ptr));
    }

    char* RoomFor(std::size_t size)
    {
        if (size > m_text.size() - m_size) [[unlikely]]
            m_text.resize(2 * m_text.size() + size);
        m_size += size;
        return m_text.data() + m_size - size;
    }

    std::vector<char> m_text = std::vector<char>(500);
    std::size_t m_size = 0;
};

// Cuts labels into what must be written for each phoneme, and parts that stay for its syllable, word or phrase. These are
// written once.
class CLabelParts
{
public:
    static constexpr std::size_t kParts = 4;

    // Of so many items. `lastsOf` tells how long each stays the same.
    template<class LastsOf>
    CLabelParts(std::size_t items, LastsOf lastsOf)
    {
        // Each part goes up to the last item that doesn't stay longer.
        for (std::size_t i = 0; i < items; ++i)
            for (std::size_t part = static_cast<std::size_t>(lastsOf(i)); part < kParts; ++part)
                m_ends[part] = i + 1;
    }

    std::size_t BeginOf(std::size_t part) const { return part == 0 ? 0 : m_ends[part - 1]; }
    std::size_t EndOf(std::size_t part) const { return m_ends[part]; }
    std::size_t PartOf(std::size_t item) const { return static_cast<std::size_t>(std::ranges::upper_bound(m_ends, item) - m_ends.begin()); }

    // Appends the label of a place that is no pause. `write` appends a part of it.
    template<class WritePart>
    void Write(const CLabelCursor& at, CLabelLine& label, WritePart write)
    {
        const void* const owners[kParts] = {nullptr, at.Syllable(), at.Word(), at.Phrase()};
        write(std::size_t{0}, label);
        for (std::size_t part = 1; part < kParts; ++part)
        {
            if (owners[part] != m_owners[part])
            {
                m_owners[part] = owners[part];
                m_texts[part].Clear();
                write(part, m_texts[part]);
            }
            label.Add(m_texts[part].Text());
        }
    }

private:
    std::array<std::size_t, kParts> m_ends{};
    std::array<const void*, kParts> m_owners{};  // whose texts they are
    std::array<CLabelLine, kParts> m_texts;
};

}
