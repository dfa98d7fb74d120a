#include "mandarin/analysis/english_reader.h"

#include "config/language_id.h"
#include "frontend/words/word_pieces.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

namespace qlv::mandarin {
namespace {

constexpr std::uint8_t kAnyPos = 1;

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

// For labels: without the stress, which is a digit.
void AppendPhone(std::string& reading, std::string_view name)
{
    if (name.empty())
        return;
    if (!reading.empty())
        reading += ' ';
    reading += 'E';
    for (const char c : name)
        if (c < '0' || c > ':')
            reading += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
}

void CHINESE_EnglishPhoneNames(std::string& reading, const frontend::CPhonemeSet& phonemes, std::span<const std::uint16_t> ids)
{
    for (const std::uint16_t id : ids)
        if (const char* name = phonemes.FindName(id))
            AppendPhone(reading, name);
}

}

bool CHIENSE_ENGLISH_G2P_IsValid(const frontend::CLanguageData& data) { return data.m_letter_to_sound[0].IsValid(); }

std::string CHINESE_ENGLISH_G2P_Process(const frontend::CLanguageData& data, std::string_view word)
{
    std::string reading;
    std::vector<std::uint16_t> ids;
    const auto add = [&] { CHINESE_EnglishPhoneNames(reading, data.m_phonemes, ids); };
    const auto spell = [&](std::string_view text) {
        ids = frontend::SpellCharacters(data.m_g2p_readings, text);
        add();
    };
    const auto read = [&](std::string_view text) {
        if (data.m_g2p_last_lexicon.Find(std::string(text).c_str(), kAnyPos, ids))
            return add();
        const std::string names = data.m_letter_to_sound[0].Process(text, LANGUAGE_zh_CN);
        for (std::size_t at = 0; at < names.size();)
        {
            const std::size_t end = std::min(names.find(' ', at), names.size());
            AppendPhone(reading, std::string_view(names).substr(at, end - at));
            at = end + 1;
        }
    };

    const std::string whole(word);
    const auto knows = [&](const frontend::CG2PLexicon& lexicon) { return lexicon.Find(whole.c_str(), kAnyPos, ids); };
    if (std::ranges::any_of(data.m_g2p_lexicons, knows))
        add();
    else if (std::ranges::binary_search(CHINESE_english_abbreviations, word))
        spell(word);
    else if (!data.m_g2p_pronounceability.IsLoaded() || !data.m_g2p_readings.IsLoaded())
        read(word);
    else
        for (const frontend::WordPiece& piece : frontend::CutIntoPieces(data.m_g2p_pronounceability, word))
            piece.is_readable ? read(piece.text) : spell(piece.text);
    return reading;
}

}
