#include "util/unicode.h"

#include "util/ascii.h"
#include "util/character_map.h"
#include "util/character_types.h"
#include "util/characters.h"
#include "util/language_id.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <new>
#include <string>
#include <vector>

using namespace qlv::util;

namespace {

constexpr std::uint32_t kNoMemory = 1000001;
constexpr std::uint32_t kNoCharacter = 1000002;
constexpr std::int32_t kLongestCharacter = 6;

constexpr std::uint8_t Byte(char c) { return static_cast<std::uint8_t>(c); }

}

std::int32_t UTF8_GetCharacterSize(const char* text)
{
    return text ? static_cast<std::int32_t>(SizeOfCharacter(*text)) : 0;
}

std::int32_t UTF8_to_UNICODE(std::uint32_t* codePoint, const char* text)
{
    if (!text)
        return 0;
    // No character goes on behind a 0 byte, so the end of a shorter text is never passed.
    const Character character = FirstCharacter({text, kLongestCharacter});
    if (!character.m_text.empty() && codePoint)
        *codePoint = character.m_code;
    return static_cast<std::int32_t>(character.m_text.size());
}

std::int32_t UNICODE_to_UTF8(char* buffer, std::uint32_t codePoint)
{
    constexpr std::array<std::uint32_t, kLongestCharacter> kLimits = {0x80, 0x800, 0x10000, 0x200000, 0x4000000, 0x80000000};
    const auto limit = std::ranges::find_if(kLimits, [=](std::uint32_t end) { return codePoint < end; });  // nearly always one of the first
    if (limit == kLimits.end())
        return 0;
    const auto size = static_cast<std::int32_t>(limit - kLimits.begin()) + 1;
    if (!buffer)
        return size;
    buffer[size] = 0;
    for (std::int32_t i = size - 1; i > 0; --i)
    {
        buffer[i] = static_cast<char>(0x80 | (codePoint & 0x3F));
        codePoint >>= 6;
    }
    const std::uint32_t mark = size == 1 ? 0 : 0xFF00u >> size;
    buffer[0] = static_cast<char>(mark | codePoint);
    return size;
}

std::int32_t UTF8_GetNumberOfUnicodes(const char* text)
{
    std::int32_t count = 0;
    for (; text && *text; ++text)
    {
        const auto size = static_cast<std::int32_t>(SizeOfCharacter(*text));
        count += size > 0;
        for (std::int32_t i = 1; i < size && text[1]; ++i)
            ++text;
    }
    return count;
}

std::int32_t UTF8_GetSizesOfCharacters(std::int32_t* sizes, const char* text, std::int32_t length)
{
    std::int32_t count = 0;
    for (std::int32_t at = 0; text && at < length && text[at]; ++count)
    {
        const std::int32_t size = UTF8_to_UNICODE(nullptr, text + at);
        if (size == 0 || size > length - at)
            return 0;
        sizes[count] = size;
        at += size;
    }
    return count;
}

std::uint32_t UTF8_GetStringInfo(UTF8StringInfo* info, std::int32_t* sizes, const char* text, std::uint32_t length)
{
    if (!text)
        return 0;
    info->m_count = UTF8_GetSizesOfCharacters(sizes, text, static_cast<std::int32_t>(length));
    if (info->m_count == 0)
        return kNoCharacter;
    info->m_starts = static_cast<const char**>(std::calloc(info->m_count, sizeof *info->m_starts));
    info->m_sizes = static_cast<std::int32_t*>(std::calloc(info->m_count, sizeof *info->m_sizes));
    if (!info->m_starts || !info->m_sizes)
    {
        std::free(info->m_starts);
        std::free(info->m_sizes);
        info->m_starts = nullptr;
        info->m_sizes = nullptr;
        return kNoMemory;
    }
    for (std::int32_t i = 0; i < info->m_count; ++i)
    {
        info->m_starts[i] = text;
        info->m_sizes[i] = sizes[i];
        text += sizes[i];
    }
    return 0;
}

std::int32_t UTF8_CopyCharacter_Forward(char* buffer, const char* text)
{
    // A character cut off by the terminator gives what is there of it.
    const std::int32_t size = UTF8_GetCharacterSize(text);
    std::int32_t copied = 0;
    for (; copied < size && text[copied]; ++copied)
        buffer[copied] = text[copied];
    buffer[copied] = 0;
    return size == 1 ? 1 : copied;
}

std::int32_t UTF8_CopyCharacter_Backward(char* buffer, const char* position, std::int32_t available)
{
    buffer[0] = 0;
    for (std::int32_t size = 1; size <= std::min(available, kLongestCharacter); ++size)
    {
        const char* const start = position - size;
        if (IsInsideCharacter(*start))
            continue;
        if (static_cast<std::int32_t>(SizeOfCharacter(*start)) != size)
            return 0;
        std::memcpy(buffer, start, size);
        buffer[size] = 0;
        return size;
    }
    return 0;
}

std::uint8_t UTF8_GetLowerCase_ISO8859(const char** text, std::uint32_t language)
{
    constexpr std::uint32_t kUkrainian = 0x1900;  // no front end has it

    const char* const at = *text;
    const std::uint8_t lead = Byte(at[0]);
    if (lead == 0)
        return 0;
    *text = at + 1;
    if (IsAsciiCapital(lead))
        return AsciiSmall(lead);
    switch (lead)
    {
    case 0xC3: case 0xC4: case 0xC5: case 0xC8: case 0xCE: case 0xCF: case 0xD0: case 0xD1: case 0xD2: break;
    default: return lead;
    }
    if (at[1] == 0)
        return 0;
    *text = at + 2;
    std::uint32_t letter = 0;
    if (UTF8_to_UNICODE(&letter, at) != 2)
        return 0;
    if (letter >= 0x400 && letter < 0x460)
        return static_cast<std::uint8_t>(language == kUkrainian ? kKoi8Map[letter] : 0xA0 + (letter - 0x400));
    const bool central = language == LANGUAGE_hu_HU || language == LANGUAGE_cs_CZ || language == LANGUAGE_sk_SK || language == LANGUAGE_pl_PL;
    if (!central && (letter == U'Š' || letter == U'š'))
        return 0xA8;
    if (!central && (letter == U'Ž' || letter == U'ž'))
        return 0xB8;
    return static_cast<std::uint8_t>(kLetterMap[letter]);
}

namespace {

// Compares the characters at two cursors without regard to case. If they are
// equal, the cursors stand behind them afterwards. Inline, because cursors in
// registers make it twice as fast.
[[gnu::always_inline]] inline int CompareAndStep(const char*& a, const char*& b)
{
    const std::uint8_t leadA = Byte(*a), leadB = Byte(*b);
    if (leadA == 0 || leadB == 0)  // no character, not even a long form of 0, equals the end
        return (leadA > 0) - (leadB > 0);
    std::uint32_t x = AsciiSmall(leadA), y = AsciiSmall(leadB);
    std::int32_t sizeA = 1, sizeB = 1;
    if (leadA == leadB && (leadA & 0xE0) == 0xC0 && a[1] == b[1] && IsInsideCharacter(a[1]))
    {
        sizeA = sizeB = 2;  // the same letter needs no decoding
        x = y = 0;
    }
    else if ((leadA | leadB) >= 0x80)
    {
        const auto decode = [](const char* text, std::uint32_t& small) {
            const Character letter = FirstCharacter({text, kLongestCharacter});
            if (Byte(*text) >= 0x80)
                small = UNICODE_GetLowerCase(letter.m_code);
            return static_cast<std::int32_t>(letter.m_text.size());
        };
        sizeA = decode(a, x);
        sizeB = decode(b, y);
        if (sizeA == 0 || sizeB == 0)
        {
            x = leadA;
            y = leadB;
            sizeA = sizeB = 1;
        }
    }
    if (x != y)
        return x < y ? -1 : 1;
    a += sizeA;
    b += sizeB;
    return 0;
}

[[gnu::noinline]] int CompareFrom(const char* a, const char* b)
{
    while (*a || *b)
        if (const int order = CompareAndStep(a, b))
            return order;
    return 0;
}

}

int STRICMP(const char* a, const char* b)
{
    if (a == b)
        return 0;
    if (!a || !b)
        return a ? 1 : -1;
    // Most texts differ in their first letters, which are plain.
    for (;; ++a, ++b)
    {
        const std::uint8_t x = AsciiSmall(Byte(*a)), y = AsciiSmall(Byte(*b));
        if ((x | y) >= 0x80)
            return CompareFrom(a, b);
        if (x != y || x == 0)
            return (x > y) - (x < y);
    }
}

int qlv::util::CompareInAnyCase(const char* a, const char* b, std::size_t& same)
{
    const char* const start = b;
    int order = 0;
    while ((*a || *b) && order == 0)
        order = CompareAndStep(a, b);
    same = static_cast<std::size_t>(b - start);
    return order;
}

int STRNICMP(const char* a, const char* b, std::int32_t n)
{
    if (a == b)
        return 0;
    if (!a || !b)
        return a ? 1 : -1;
    const char* const startA = a;
    const char* const startB = b;
    while ((a - startA < n || b - startB < n) && (*a || *b))
        if (const int order = CompareAndStep(a, b))
            return order;
    return 0;
}

int STRIRSTR(const char* text, std::uint32_t length, const char* suffix, std::uint32_t suffixLength)
{
    return suffixLength > 0 && length > suffixLength && STRICMP(text + length - suffixLength, suffix) == 0;
}

int STRILSTR(const char* text, std::uint32_t length, const char* prefix, std::uint32_t prefixLength)
{
    return prefixLength > 0 && length > prefixLength &&
           STRNICMP(text, prefix, static_cast<std::int32_t>(prefixLength)) == 0;
}

int UNICODE_STRCMP(const std::uint32_t* a, const std::uint32_t* b)
{
    if (a == b)
        return 0;
    if (!a || !b)
        return a ? 1 : -1;
    for (; *a == *b; ++a, ++b)
        if (*a == 0)
            return 0;
    return *a < *b ? -1 : 1;
}

const char* UNICODE_GetUTF8_DIGIT(std::uint32_t number)
{
    static constexpr const char* kNumbers[] = {
        "0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13", "14",
        "15", "16", "17", "18", "19", "20", "21", "22", "23", "24", "25", "26", "27", "28", "29"};
    return number < std::size(kNumbers) ? kNumbers[number] : nullptr;
}

namespace {

// The letters from `first` on, each as a text of its own.
constexpr std::array<std::array<char, 2>, 26> Letters(char first)
{
    std::array<std::array<char, 2>, 26> letters{};
    for (std::size_t i = 0; i < letters.size(); ++i)
        letters[i][0] = static_cast<char>(first + i);
    return letters;
}

}

const char* UNICODE_GetUTF8_BASICLATIN_UpperCase(std::uint32_t letter)
{
    static constexpr auto kLetters = Letters('A');
    return letter < kLetters.size() ? kLetters[letter].data() : nullptr;
}

const char* UNICODE_GetUTF8_BASICLATIN_LowerCase(std::uint32_t letter)
{
    static constexpr auto kLetters = Letters('a');
    return letter < kLetters.size() ? kLetters[letter].data() : nullptr;
}

std::uint32_t UNICODE_GetLowerCase(std::uint32_t codePoint)
{
    const std::uint16_t folded = kFoldMap[codePoint];
    return folded ? folded : codePoint;
}

std::uint32_t UNICODE_GetType(std::uint32_t* codePoint, std::uint8_t flags)
{
    if (flags & 1)
        if (const std::uint16_t ordinary = kNormalMap[*codePoint])
            *codePoint = ordinary;
    return kTypeMap[*codePoint];
}

std::uint32_t UNICODE_AnalyzeComponents(const char* text, UnicodeComponents* components)
{
    if (!text || !components)
        return 0;
    *components = {};
    while (*text)
    {
        auto [bytes, codePoint] = FirstCharacter({text, kLongestCharacter});
        text += std::max<std::size_t>(bytes.size(), 1);
        if (bytes.empty())
            continue;
        const std::uint32_t type = UNICODE_GetType(&codePoint, 1);
        std::uint32_t* counter = &components->m_others;
        if (IsAnyGreek(type))
            counter = &components->m_greek;
        else if (IsIdeograph(type))
            counter = &components->m_han;
        else if (IsLatin(type))
            counter = &components->m_latin;
        else
            switch (type)
            {
            case T_NUMBER: counter = &components->m_digits; break;
            case T_HANGUL: case CHARACTER_hangul_jamo: case CHARACTER_hangul_compatibility_jamo:
            case CHARACTER_hangul_jamo_extended_a: case CHARACTER_hangul_jamo_extended_b: case CHARACTER_hangul_half_width_jamo:
                counter = &components->m_hangul;
                break;
            case T_CYRILLIC: counter = &components->m_cyrillic; break;
            case T_HANJA: counter = &components->m_han; break;
            case T_HIRAGANA: case T_KATAKANA: counter = &components->m_kana; break;
            case T_DEVANAGARI: counter = &components->m_devanagari; break;
            case T_ARABIC: counter = &components->m_arabic; break;
            case T_THAI: counter = &components->m_thai; break;
            default: break;
            }
        ++*counter;
    }
    return 1;
}

std::uint32_t Sort_tree(void* context, std::uint32_t count, SortCompare compare, SortSwap swap, void* user,
                        std::uint32_t verify, std::uint32_t allowEqual)
{
    std::vector<std::uint32_t> order;  // order[i]: the element that belongs at i
    std::vector<std::uint32_t> place;  // place[e]: where element e stands now
    std::vector<std::uint32_t> holds;  // the reverse: holds[p] stands at p
    try
    {
        order.resize(count);
        place.resize(count);
        holds.resize(count);
        for (std::uint32_t i = 0; i < count; ++i)
            order[i] = place[i] = holds[i] = i;
        std::stable_sort(order.begin(), order.end(),
                         [&](std::uint32_t i, std::uint32_t j) { return compare(context, i, j, user) < 0; });
    }
    catch (const std::bad_alloc&)
    {
        return 0;
    }
    if (!allowEqual)
        for (std::uint32_t i = 1; i < count; ++i)
            if (compare(context, order[i - 1], order[i], user) == 0)
                return 0;

    for (std::uint32_t target = 0; target < count; ++target)
    {
        const std::uint32_t element = order[target], from = place[element];
        if (from == target)
            continue;
        swap(context, from, target);
        const std::uint32_t displaced = holds[target];
        holds[from] = displaced;
        place[displaced] = from;
        holds[target] = element;
        place[element] = target;
    }
    for (std::uint32_t i = 1; verify && i < count; ++i)
    {
        const int order2 = compare(context, i - 1, i, user);
        if (order2 > 0 || (order2 == 0 && !allowEqual))
            return 0;
    }
    return 1;
}
