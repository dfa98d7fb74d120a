// Numbers that Malay reads digit by digit, by the words beside them, and dates.
#include "frontend/text/rewrite_rules.h"
#include "lang/asian/malay.h"
#include "util/ascii.h"

#include <algorithm>
#include <initializer_list>

namespace qlv::asian {
namespace {

using frontend::tn::regex;
using frontend::tn::Rewriter;
using frontend::tn::Rule;

constexpr std::string_view kDigits[] = {"kosong", "satu", "dua", "tiga", "empat", "lima", "enam", "tujuh", "lapan", "sembilan"};

// `readsSigns`: those of web addresses, but for the mark that ends the text.
std::string ReadDigits(std::string_view text, bool readsSigns)
{
    std::string read;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const char c = text[i];
        const bool isInside = i + 1 < text.size();
        if (util::IsAsciiDigit(c))
            read.append(" ").append(kDigits[c - '0']).append(" ");
        else if (readsSigns && c == '.' && isInside)
            read += "  dot   ";
        else if (readsSigns && c == '-')
            read += "  tanda sempang   ";
        else if (readsSigns && c == '?' && isInside)
            read += "  tanda tanya   ";
        else
            read += c;
    }
    return read;
}

// "05" is a month, but no day.
bool IsDay(std::string_view day)
{
    return (day.size() == 1 && day != "0") || (day.size() == 2 && day >= "10" && day <= "31");
}
bool IsMonth(std::string_view month)
{
    return (month.size() == 1 && month != "0") || (month.size() == 2 && month >= "01" && month <= "12");
}

// 25/12/2019
void ReadDate(Rewriter& date)
{
    date.doCheck(IsDay, 1);
    date.doCheck(IsMonth, 3);
    date.doReplace("tahun", 4);
}

}

std::string RewriteMalay(std::string_view text, std::string_view sentence)
{
    static const Rule kRules[] = {{regex("(\\d+)(/)(\\d+)(/)(\\d+)"), ReadDate}};
    const auto hasOneOf = [&](std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words, [&](std::string_view word) { return sentence.find(word) != sentence.npos; });
    };
    const bool isNumber = hasOneOf({"telefon", "Tel:", "nombor", "Nombornya"}), isAddress = hasOneOf({".com", "http:", "https:", "ftp:"});
    if (isNumber || isAddress || hasOneOf({"No."}))
        return ReadDigits(text, isAddress && !isNumber);
    return Rewrite(std::string(text), kRules);
}

}
