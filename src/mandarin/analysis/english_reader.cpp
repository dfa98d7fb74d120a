#include "mandarin/analysis/english_reader.h"

#include "config/language_id.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/word_pieces.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace qlv::mandarin {
namespace {

// Names of firms, broadcasters and the like that would pass for words. Sorted.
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
static_assert(std::ranges::is_sorted(CHINESE_english_abbreviations));

// For labels: in capitals behind an 'E', without the stress, which is a digit.
std::string CHINESE_EnglishPhoneNames(std::string_view names)
{
    std::string phones;
    frontend::ForEachName(names, [&](std::string_view name) {
        phones += phones.empty() ? "E" : " E";
        for (const char c : name)
            if (c < '0' || c > ':')
                phones += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
    });
    return phones;
}

}

bool CHIENSE_ENGLISH_G2P_IsValid(const frontend::CLanguageData& data) { return data.m_letter_to_sound[0].IsValid(); }

std::string CHINESE_ENGLISH_G2P_Process(const frontend::CLanguageData& data, std::string_view word)
{
    std::vector<std::uint16_t> ids;
    const bool isSpelled = std::ranges::binary_search(CHINESE_english_abbreviations, word) &&
                           !frontend::FindPronunciation(data, word, frontend::kAnyPartOfSpeech, ids);
    return CHINESE_EnglishPhoneNames(isSpelled ? data.m_phonemes.FindNames(frontend::SpellCharacters(data.m_g2p_readings, word))
                                               : frontend::ReadLatinWord(data, word, LANGUAGE_zh_CN));
}

}
