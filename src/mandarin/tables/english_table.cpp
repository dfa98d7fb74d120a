/*
 * Looks up English words by binary search: their sounds in one long text of sorted lines, and
 * words to be spelled in a sorted array. FindLine serves both sound tables and needs no index of
 * where the lines begin. It ignores the case of ASCII letters, whereas IsSpelledWord wants the
 * exact form. The sounds come back as views into the tables, so nothing is copied or has to be
 * freed.
 */
#include "mandarin/tables/english_table.h"

#include "mandarin/tables/tables.h"
#include "util/ascii.h"

#include <algorithm>
#include <string>

namespace qlv::mandarin {
namespace {

// Sorted.
constexpr std::string_view CHINESE_english_abbreviations[] = {
    "ABB",   "ABC",   "ACM",   "ADB",   "AI",    "AIA",   "AIG",   "AMD",   "AOL",   "AR",    "ATM",   "AV",    "BA",    "BBC",   "BBS",
    "BMW",   "BP",    "BT",    "BYD",   "CATV",  "CBA",   "CBD",   "CBS",   "CCTV",  "CDMA",  "CEO",   "CFO",   "CGTN",  "CIA",   "CNBC",
    "CNN",   "CNNIC", "CNPC",  "CNTV",  "CPI",   "CPU",   "CT",    "CTO",   "DHL",   "DIY",   "DJ",    "DNA",   "DVD",   "EA",    "EMS",
    "EQ",    "ERP",   "ESPN",  "EU",    "FAO",   "FBI",   "GDP",   "GE",    "GM",    "GPRS",  "GPS",   "GRE",   "HBO",   "HIV",   "HP",
    "HR",    "HSBC",  "HTC",   "HTML",  "HTTP",  "IBM",   "ICBC",  "ICU",   "ID",    "IDC",   "IEEE",  "IMF",   "IOC",   "IP",    "IPO",
    "IQ",    "ISBN",  "ISDN",  "IT",    "KFC",   "KTV",   "LED",   "LG",    "LV",    "MBA",   "MIT",   "MP",    "MTV",   "MV",    "NBA",
    "NBC",   "NEC",   "NGO",   "NHK",   "OA",    "OECD",  "OEM",   "PC",    "PK",    "POS",   "PPT",   "PPTV",  "PVC",   "QQ",    "SUV",
    "TCL",   "TNT",   "TV",    "UBS",   "UFO",   "UN",    "UPS",   "USB",   "VIP",   "VR",    "WCDMA", "WHO",   "WTO",   "YMCA",  "iOS",
};
// The binary search relies on this order. It goes by bytes, so iOS stands behind YMCA.
static_assert(std::ranges::is_sorted(CHINESE_english_abbreviations));

// Finds the line that begins with a word, by halves: lines are sorted.
std::string_view FindLine(std::string_view lines, std::string_view word)
{
    const std::string wanted = util::WithSmallAscii(word);
    while (!lines.empty())
    {
        // The middle mostly falls inside a line, so the search steps back to where that line
        // begins. In "a x\nb y\n" the middle is 4, the newline before it is at 3, and the line
        // tried is "b y".
        const std::size_t before = lines.substr(0, lines.size() / 2).rfind('\n');
        const std::size_t begin = before == lines.npos ? 0 : before + 1, end = lines.find('\n', begin);
        const std::string_view line = lines.substr(begin, end - begin);
        const std::string_view found = line.substr(0, line.find(' '));
        if (found == wanted)
            return line.substr(found.size() + 1);
        // Drops the tried line with one side of it. The last line needs its newline, too, for
        // `end` to be a position.
        lines = wanted < found ? lines.substr(0, begin) : lines.substr(end + 1);
    }
    return {};
}

}

std::string_view FindWordInSyllables(std::string_view word) { return FindLine(kEnglishSyllables, word); }
std::string_view FindWordInPhonemes(std::string_view word) { return FindLine(kEnglishPhonemes, word); }
bool IsSpelledWord(std::string_view word) { return std::ranges::binary_search(CHINESE_english_abbreviations, word); }

}
