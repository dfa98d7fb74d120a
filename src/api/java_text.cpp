/*
 * Converts text by hand between the VM's UTF-16 and the engine's UTF-8, one character at a time in
 * both directions. What can't be decoded becomes U+FFFD instead of failing the whole text.
 */
#include "api/java_text.h"

#include "util/unicode.h"

#include <new>

namespace qlv::api {
namespace {

constexpr std::uint32_t kReplacement = 0xFFFD;

}

CJavaText::CJavaText(JNIEnv* env, jstring text) : m_null(!text)
{
    if (m_null)
        return;
    std::u16string units(static_cast<std::size_t>(env->GetStringLength(text)), u'\0');
    env->GetStringRegion(text, 0, static_cast<jsize>(units.size()), reinterpret_cast<jchar*>(units.data()));
    m_text.reserve(units.size());
    for (std::size_t i = 0; i < units.size(); ++i)
    {
        std::uint32_t character = units[i];
        // The length test comes before the look at the next unit, so a high surrogate at the very
        // end counts as unpaired. D83D DE00 gives 0x10000 + (0x3D << 10) + 0x200 = 0x1F600.
        if (util::IsHighSurrogate(character) && i + 1 < units.size() && util::IsLowSurrogate(units[i + 1]))
            character = 0x10000 + ((character - 0xD800) << 10) + (units[++i] - 0xDC00u);
        else if (util::IsHighSurrogate(character) || util::IsLowSurrogate(character))
            character = kReplacement;
        else if (character == 0)
            character = u' ';  // would end the text
        char bytes[7];
        m_text.append(bytes, static_cast<std::size_t>(UNICODE_to_UTF8(bytes, character)));
    }
}

jstring NewJavaString(JNIEnv* env, const char* text)
try
{
    if (!text)
        return nullptr;
    std::u16string units;
    while (*text)
    {
        std::uint32_t character = 0;
        const std::int32_t size = UTF8_to_UNICODE(&character, text);
        // Malformed input still moves on by one byte, or the loop would never end.
        text += size > 0 ? size : 1;
        if (size <= 0 || character > 0x10FFFF)
            character = kReplacement;
        if (character >= 0x10000)
        {
            // U+1F600 gives 0xD800 + 0x3D and 0xDC00 + 0x200. The low ten bits are the same with
            // or without 0x10000.
            units += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
            character = 0xDC00 + (character & 0x3FF);
        }
        units += static_cast<char16_t>(character);
    }
    return env->NewString(reinterpret_cast<const jchar*>(units.data()), static_cast<jsize>(units.size()));
}
catch (const std::bad_alloc&)
{
    return nullptr;
}

}
