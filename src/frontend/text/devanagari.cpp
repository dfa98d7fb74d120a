#include "frontend/text/devanagari.h"

#include "frontend/text/token_types.h"
#include "frontend/utterance.h"
#include "util/characters.h"

#include <array>
#include <cstddef>

namespace qlv::frontend {
namespace {

constexpr std::uint32_t kFirst = 0x900, kNukta = 0x3C, kVirama = 0x4D;

constexpr std::array<const char*, 0x80> kLetters = {
    "", "n~", "n:", "h:", "a", "a", "aa", "i", "ii", "u", "uu", "rx", "lx", "e~", "e", "e",
    "ai", "o~", "o", "o", "au", "k", "kh", "g", "gh", "ng~", "ch", "chh", "j", "jh", "nj~", "t:",
    "t:h", "d", "dh", "nd~", "t", "th", "d:", "d:h", "n", "n", "p", "ph", "b", "bh", "m", "y",
    "r", "r'", "l", "l:", "l~", "v", "sh", "shh", "s", "h", "", "", "~", "", "aa", "i",
    "ii", "u", "uu", "ru", "ruu", "e~", "e", "e", "ai", "o~", "o", "o", "au", "", "", "",
    "om", "", "", "", "", "", "", "", "k~", "kh~", "g~", "j~", "d~", "dh~", "ph~", "y~",
    "", "", "", "", "|", "||", "0", "1", "2", "3", "4", "5", "6", "7", "8", "9",
    "r~", "", "", "", "", "", "", "", "", "", "", "g", "j", "?", "d", "b"};

constexpr bool IsDevanagari(std::uint32_t code) { return code >= kFirst && code < kFirst + kLetters.size(); }
// Vowel signs, the virama and the nukta.
constexpr bool IsDependent(std::uint32_t code) { return code >= kFirst + 0x3A && code <= kFirst + 0x4F; }

constexpr bool IsConsonant(std::uint32_t letter)
{
    return (letter >= 0x15 && letter <= 0x39) || letter == kNukta || (letter >= 0x58 && letter <= 0x5F) || (letter >= 0x7B && letter != 0x7D);
}

}

std::string WriteInIT3(std::string_view text)
{
    std::string written;
    bool isInside = false;  // a run of Devanagari
    while (!text.empty())
    {
        const std::string_view bytes = util::FirstBytes(text);
        const std::uint32_t code = util::FirstCharacter(text).m_code;
        text.remove_prefix(bytes.size());
        if (!IsDevanagari(code))
        {
            isInside = isInside && (code == util::kJoiner || code == util::kNonJoiner);
            written += isInside ? "" : bytes;
            continue;
        }
        isInside = true;
        const std::uint32_t letter = code - kFirst;
        if (letter == kVirama)
            continue;
        written += kLetters[letter];
        if (IsConsonant(letter) && !IsDependent(util::FirstCharacter(text).m_code))
            written += 'a';
    }
    return written;
}

void WriteTokensInIT3(CUtterance& utterance)
{
    for (CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        if (token->m_type == T_DEVANAGARI)
        {
            token->m_text = WriteInIT3(token->m_text);
            token->m_type = T_IT3;
        }
}

}
