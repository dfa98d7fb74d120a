/*
 * Puts blanks into Korean text that was typed without them. Until LoadSMSDB has succeeded,
 * SMSToSpeech hands back a plain copy. After that, SpacedText judges the text as a whole by the
 * length of its words, has it spaced line by line, and merges the writer's own blanks back in.
 */
#include <qlv/korean_tools.h>

#include "korean/text/normalise/word_spacing.h"
#include "korean/text/types/engine_record.h"
#include "util/strings.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace qlv::korean {

namespace {

constexpr std::string_view kBlanks = " \t\r\n";
bool g_SMSDB_bValid = false;

bool IsBlank(char character) { return kBlanks.find(character) != kBlanks.npos; }

bool HasLongWords(std::string_view text)
{
    constexpr double kLongWord = 8;  // bytes
    std::size_t words = 0, bytes = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (!IsBlank(text[i]))
        {
            ++bytes;
            words += i == 0 || IsBlank(text[i - 1]);
        }
    // Text of blanks alone has no words and would pass as 0 >= 0. 24 bytes in 2 words pass, 12
    // bytes in 3 words don't.
    return words > 0 && static_cast<double>(bytes) >= kLongWord * static_cast<double>(words);
}

// The spaced line may have lost blanks that the writer did set.
std::string PutBackBlanks(std::string_view line, std::string_view spaced)
{
    std::string merged;
    // The place in line. Only characters that aren't blank move it, so both texts must hold the
    // same ones in the same order. "ab c" and "a bc" merge into "a b c".
    std::size_t i = 0;
    for (const char character : spaced)
    {
        const bool wasBlank = i < line.size() && IsBlank(line[i]);
        if (wasBlank && i > 0 && !IsBlank(character) && !merged.empty() && !IsBlank(merged.back()))
            merged += ' ';
        merged += character;
        if (IsBlank(character))
            continue;
        while (i < line.size() && IsBlank(line[i]))
            ++i;
        ++i;
    }
    return merged;
}

std::string SpacedText(std::string_view text)
{
    if (!g_SMSDB_bValid || !HasLongWords(text))
        return std::string(text);
    std::string result;
    while (!text.empty())
    {
        const std::string_view line = text.substr(0, text.find('\n'));
        // The last line may lack its line feed, so no more is cut off than is left.
        text.remove_prefix(std::min(line.size() + 1, text.size()));
        std::string spaced;
        result += RunFixSpace(line, spaced) == Spacing::Spaced ? PutBackBlanks(line, spaced) : std::string(line);
        result += '\n';
    }
    return result;
}

}

}

using namespace qlv::korean;

std::int32_t LoadSMSDB()
try
{
    // Clears the flag first, so a load that fails or throws leaves it false.
    UnLoadSMSDB();
    g_SMSDB_bValid = LoadFixSpace(FilesIn(start_dir + "table")) == 1;
    return g_SMSDB_bValid;
}
catch (const std::bad_alloc&)
{
    return 0;
}

void UnLoadSMSDB()
{
    if (g_SMSDB_bValid)
        UnLoadFixSpace();
    g_SMSDB_bValid = false;
}

// Returns 1 on each path shown here, so success is seen in *spaced: it is null if the text was
// null or memory ran out. The caller releases it with free.
std::int32_t SMSToSpeech(char** spaced, const char* text)
try
{
    if (!spaced)
        return 1;
    *spaced = nullptr;
    *spaced = text ? STRDUP(SpacedText(text).c_str()) : nullptr;
    return 1;
}
catch (const std::bad_alloc&)
{
    return 1;
}

// Needs room for length + 2 bytes. The first byte stays where it was, too: "bc" with length 2
// becomes "bbc".
void RightShift(char* text, std::int32_t length)
{
    std::memmove(text + 1, text, static_cast<std::size_t>(length));
    text[length + 1] = 0;
}
