// Prepares a text before a voice reads it: spells emoji and some signs out in the
// voice's language, joins surrogate pairs, and replaces letters that voices don't know.
// The functions over it are in <qlv/qlv.h>.
#pragma once

#include <qlv/qlv.h>

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::supervisor {

struct EmojiNames;

class CSuperviser
{
public:
    void InputText(const char* text, const char* language, const char* country);

    // Takes what is left of the text and answers whether there was any. Language and
    // country come back as their codes, null if unknown.
    bool GetUtterance(std::string& text, const char*& language, const char*& country);
    void Clean();

    std::atomic<bool> m_reads_emoji = true;
    std::atomic<bool> m_detects_language = true;  // no voice asks for it yet

    // The passes over a text, in their order. A result beyond 0xFFFFF bytes is cut.
    static std::string TextToText_surrogate_pair(const std::string& text);
    static std::string TextToText_emoji(const std::string& text, const char* language, const char* country);
    static std::string TextToText_mathematics(const std::string& text, const char* language);
    static std::string TextToText_language_dependent(const std::string& text, const char* language);

    // The names of an emoji by its key, null if it has none.
    static const EmojiNames* _GetNames_Emoji(std::uint32_t key);

private:
    std::string m_text;
    const char* m_language = nullptr;
    const char* m_country = nullptr;
};

}
