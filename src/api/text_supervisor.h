// Prepares a text before a voice reads it: spells emoji and some signs out in the
// voice's language, joins surrogate pairs, and replaces letters that voices don't know.
#pragma once

#include <qlv/export.h>

#include <atomic>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::api {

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

QLV_C_BEGIN

// The supervisor of the process. A call that meets another one at work does nothing.
void SUPERVISER_InputText(const char* text, const char* language, const char* country);

// 1 and a text that SUPERVISER_ReleaseUtterance frees, 0 when there is none.
std::uint32_t SUPERVISER_GetUtterance(char** text, std::uint32_t* length, const char** language, const char** country);
void SUPERVISER_ReleaseUtterance(char* text);
void SUPERVISER_Clean(void);
void SUPERVISER_Set_LanguageDetect(std::int32_t on);
void SUPERVISER_Set_TextToText_Emoji(std::int32_t on);

// For texts of one's own, on any thread. The first two join surrogate pairs in place.
// The new text belongs to the caller, who frees it; null when no emoji is in the text.
char* SUPERVISER_GetText(char* text, const char* language, const char* country);
std::uint32_t SUPERVISER_GetText_surrogate_pair(char* text, std::uint32_t length);
char* SUPERVISER_GetText_emoji(const char* text, const char* language, const char* country);

QLV_C_END
