// How labels are put together fast: they are long, each phoneme has one, and most of it is said again and again.
#pragma once

#include "frontend/labels/label_cursor.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// How long something in a label stays the same.
enum class LabelLasts : std::uint8_t { Phoneme, Syllable, Word, Phrase };

// Text that grows by many short pieces: most take no call.
class CLabelLine
{
public:
    CLabelLine() = default;
    CLabelLine(const CLabelLine&) = delete;
    CLabelLine& operator=(const CLabelLine&) = delete;

    void Clear() { m_end = m_room.data(); }
    std::size_t Size() const { return static_cast<std::size_t>(m_end - m_room.data()); }
    void Shorten(std::size_t size) { m_end = m_room.data() + size; }
    std::string_view Text() const { return {m_room.data(), Size()}; }

    void Add(std::string_view text) { Copy(text, RoomFor(text.size())); }

    // Two at once, as values have a text before or behind them.
    [[gnu::always_inline]] void Add(std::string_view first, std::string_view second)
    {
        char* const to = RoomFor(first.size() + second.size());
        Copy(first, to);
        Copy(second, to + first.size());
    }

    // What a value shows: a number its digits, valid until the next one, and nothing `otherwise`.
    [[gnu::always_inline]] std::string_view TextOf(const LabelValue& value, std::string_view otherwise)
    {
        return value.kind == LabelValue::Name ? std::string_view(value.text, value.number) : value.kind == LabelValue::Number ? DigitsOf(value.number) : otherwise;
    }

private:
    std::string_view DigitsOf(std::uint32_t number)
    {
        if (number < 10)
            return std::string_view("0123456789").substr(number, 1);
        return {m_digits.data(), std::to_chars(m_digits.data(), m_digits.data() + m_digits.size(), number).ptr};
    }

    [[gnu::always_inline]] static void Copy(std::string_view text, char* to)
    {
        const std::size_t size = text.size();
        if (size == 1)
            *to = text[0];
        else if (size == 2 || size == 3)
        {
            std::memcpy(to, text.data(), 2);
            to[size - 1] = text[size - 1];
        }
        else
            text.copy(to, size);
    }

    char* RoomFor(std::size_t size)
    {
        if (size > static_cast<std::size_t>(m_limit - m_end)) [[unlikely]]
            Grow(size);
        m_end += size;
        return m_end - size;
    }

    void Grow(std::size_t size)
    {
        const std::size_t used = Size();
        m_room.resize(2 * m_room.size() + size);
        m_end = m_room.data() + used;
        m_limit = m_room.data() + m_room.size();
    }

    std::vector<char> m_room = std::vector<char>(500);
    char* m_end = m_room.data();  // of the text in there
    char* m_limit = m_end + m_room.size();
    std::array<char, 10> m_digits;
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
