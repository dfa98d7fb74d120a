#include "frontend/text/typed_text.h"

#include "frontend/text/letter_walk.h"
#include "frontend/text/ssml.h"
#include "frontend/text/token_types.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace qlv::frontend {
namespace {

constexpr std::string_view kGaps = " \t\r\n";
constexpr std::string_view kInch = "\u2033";

// The letters that a text begins with.
std::string_view FirstLetters(std::string_view text)
{
    std::size_t size = 0;
    for (Letter letter = ReadLetter(text); letter.IsLetter(); letter = ReadLetter(text.substr(size)))
        size += letter.size;
    return text.substr(0, size);
}

// "좋아요", but not "보고서": only sentences end with these syllables.
bool EndsKoreanSentence(std::string_view text)
{
    constexpr std::string_view kEndings[] = {"다", "요", "죠", "까"};
    constexpr std::size_t kTwoSyllables = 6;  // bytes
    return text.size() >= kTwoSyllables && ReadLetter(text.substr(text.size() - kTwoSyllables)).type == T_HANGUL &&
           std::ranges::any_of(kEndings, [&](std::string_view ending) { return text.ends_with(ending); });
}

// Whether one sentence ends with the mark at `offset`, and the next begins right behind it. `begin` is that of the run
// without blanks around it.
bool IsBetweenSentences(std::string_view text, std::size_t begin, std::size_t offset)
{
    constexpr std::size_t kLongestRun = 100;
    constexpr auto kSites = std::to_array<std::string_view>({"Com", "De", "Io", "Net", "Org", "Uk"});  // "Booking.Com"; some are words, too
    constexpr auto kFiles = std::to_array<std::string_view>(
        {"Csv", "Doc", "Docx", "Exe", "Gif", "Htm", "Html", "Jpeg", "Jpg", "Js", "Json", "Pdf", "Png", "Txt", "Xls", "Xlsx", "Xml", "Zip"});

    const std::string_view behind = text.substr(offset + 1, kLongestRun);
    const Letter first = ReadLetter(behind);
    if (offset - begin > kLongestRun)
        return false;
    if (EndsKoreanSentence(text.substr(begin, offset - begin)))
        return first.type == T_HANGUL || first.IsCapital();
    if (!first.IsCapital())
        return false;
    const Letter second = ReadLetter(behind.substr(first.size));
    if (!second.IsSmall() && !second.IsGap())  // "Report.PDF"
        return false;

    // "B.Sc" and "J.K.Rowling" are read as they stand.
    const std::string_view before = text.substr(begin, offset - begin);
    const std::size_t last = before.size() - util::LastBytes(before).size();
    const std::string_view word = FirstLetters(behind);
    const bool isCapital = ReadLetter(before).IsCapital();
    const bool isShort = isCapital && FirstLetters(before).size() <= 2;  // "Dr.Weber"
    if (last == before.size() || !ReadLetter(before.substr(last)).IsSmall() || isShort || std::ranges::count(kFiles, word) > 0 ||
        (isCapital && std::ranges::count(kSites, word) > 0))
        return false;

    // "200 v.Chr."
    const std::string_view rest = behind.substr(word.size());
    const std::size_t stop = before.find_last_of('.'), lastWord = stop == before.npos ? 0 : stop + 1;
    if (rest.starts_with('.') && last == lastWord)
        return false;

    // "Console.WriteLine", "java.util.List", while "at 5 p.m.He left" and "Bis Montag.Danke" are two.
    const bool hasCapitalInside = util::SmallLetters(word.substr(first.size)) != word.substr(first.size);
    const bool isInPath = lastWord > 0 && last > lastWord && !isCapital && !before.starts_with("www.");
    if (text[offset] == '.' && (hasCapitalInside || isInPath))
        return false;

    // "www.Shop.de/Hilfe", "Anna.Weber@web.de"
    std::string_view run = text.substr(begin, 2 * kLongestRun);
    run = run.substr(0, run.find_first_of(kGaps));
    return run.size() < 2 * kLongestRun && run.find_first_of("@/\\_=#<>[]{}(&") == run.npos &&
           !(rest.starts_with('.') && ReadLetter(rest.substr(1)).IsSmall());
}

// Where markup ends that begins here: "<break time="300ms"/>", but "<3" is none.
std::size_t SizeOfTag(std::string_view text)
{
    if (text.size() < 2 || !(util::IsAsciiLetter(static_cast<std::uint8_t>(text[1])) || text[1] == '/' || text[1] == '!' || text[1] == '?'))
        return 0;
    const std::size_t end = text.find_first_of("<>", 1);
    return end == text.npos || text[end] == '<' ? 0 : end + 1;
}

}

void MendTyping(std::string& text)
{
    constexpr std::string_view kQuotationMarks[] = {"\u201C", "\u201D", "\u201E"};

    if (text.find_first_of(".!?\"&") == text.npos)
        return;
    std::string mended;
    std::size_t done = 0, begin = 0;  // what is mended, and where the run without blanks begins
    bool isQuoted = false;
    const auto replace = [&](std::size_t at, std::size_t size, std::string_view by) {
        mended.append(text, done, at - done).append(by);
        done = at + size;
    };
    const std::string_view all = text;
    const auto meetQuotationMark = [&](std::size_t at, std::size_t size) {
        if (!isQuoted && at > 0 && util::IsAsciiDigit(static_cast<std::uint8_t>(text[at - 1])) && !all.substr(at + size).starts_with('"'))
            replace(at, size, kInch);
        else
            isQuoted = !isQuoted;
    };
    for (std::size_t at = 0; at < text.size(); ++at)
        switch (text[at])
        {
        case '<':
            if (const std::size_t size = SizeOfTag(all.substr(at)))
            {
                at += size - 1;
                begin = at + 1;
            }
            break;
        case ' ': case '\t': case '\r': case '\n':
            isQuoted = isQuoted && !all.substr(at).starts_with("\n\n");  // a quotation of several paragraphs closes the last one
            begin = at + 1;
            break;
        case '"':
            meetQuotationMark(at, 1);
            break;
        case '&':
            if (std::uint32_t code = 0; const std::size_t size = DecodeEntity(all.substr(at), code))
            {
                if (code == '"')
                    meetQuotationMark(at, size);
                at += size - 1;
            }
            break;
        case '.': case '!': case '?':
            if (IsBetweenSentences(all, begin, at))
            {
                replace(at + 1, 0, " ");
                begin = at + 1;
            }
            break;
        case '\xE2':
            isQuoted ^= std::ranges::any_of(kQuotationMarks, [&](std::string_view mark) { return all.substr(at).starts_with(mark); });
            break;
        default: break;
        }
    if (done > 0)
        text = mended.append(text, done);
}

}
