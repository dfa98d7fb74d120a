// The two codes of Korean text. The text side keeps the KS code: CP949, one byte for
// ASCII, two for everything else, the high byte first. The analyser works in the TG code
// (johab), where initial, vowel and final consonant of a syllable have bits of their own:
//
//     1 iiiii mmmmm fffff     가 = 1 00010 00011 00001 = 0x8861
//
// A part may be missing: the ending ㄴ of 간 is a code with a final only.
#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

namespace qlv::korean {

// Texts, never longer than the input. What has no code in the other one becomes "？"; a
// lead byte at the very end is dropped. ks2tg reads a lone consonant letter as a final.
std::string ks2tg(std::string_view ks);
std::string tg2ks(std::string_view tg);

// The same from file to file, up to the end or a byte 0xFF. Lone consonants become
// initials here.
void stream_ks2tg(FILE* input, FILE* output);
void stream_tg2ks(FILE* input, FILE* output);

// A word of the source, written in UTF-8, in KS code. Knows every character of CP949;
// others become "？".
std::string Ks(std::string_view utf8);

// What a host wants to hear, in KS code. Syllables that EUC-KR lacks stay, as in 됬어요, and é is
// e; what has no code at all is left out.
std::string KsOfHost(std::string_view text);

// --- One character at a time ---

// What the functions below hand to each other:
//   0                      nothing complete yet
//   up to 0x7F             an ASCII byte
//   0x0100 to 0xFFFF       a TG code
//   kKsValue + code        a KS code
//   kFiller + i, m, f      a syllable spelled out in letters, by their KS codes' low bytes
//   kJamoRows + i, m, f    the same by rows of the letter tables, counted from 0xA1
constexpr std::uint32_t kKsValue = 0x8FFB0000;
constexpr std::uint32_t kFiller = 0xD4000000;
constexpr std::uint32_t kJamoRows = 0x8F000000;
constexpr std::uint32_t kNoCode = 0xFF000000;

struct KsDecoder
{
    std::uint8_t pending = 0;
    bool spelled = false;       // a syllable is being spelled out,
    bool letter = false;        // the next byte is a letter's low byte,
    std::uint32_t letters = 0;  // and these have been read
};

// Take the next byte; answer a value once a character is complete.
std::uint32_t new_get_ks(std::uint8_t byte, KsDecoder& state);
std::uint32_t new_get_tg(std::uint8_t byte, std::uint8_t& pending);

enum class CodeDirection { ToKs, ToTg };

// One decoded value in the other code, with a terminator.
void new_CodeConv(std::uint32_t value, char (&output)[3], CodeDirection direction);

std::uint32_t convTG(std::uint32_t value);
std::uint32_t convKS(std::uint32_t tg);

// Single codes. The word_ pair knows KS X 1001 only, not the syllables that CP949 adds.
std::uint32_t new_word_ks2tg(std::uint32_t ks);
std::uint32_t new_word_tg2ks(std::uint32_t tg);
std::uint32_t word_ks2tg(std::uint32_t ks);
std::uint32_t word_tg2ks(std::uint32_t tg);
std::uint32_t word_2h3(std::uint32_t value);

// The syllables in KS code order with their TG codes. Both tables ascend.
struct SyllableTables
{
    std::uint16_t KscSyll2TG[2350];  // 0xB0A1 to 0xC8FE
    std::uint16_t ExtSyll2TG[8822];  // the ones that CP949 adds
};
const SyllableTables& Syllables();

}
