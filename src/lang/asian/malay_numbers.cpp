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
void ReadDigits(std::string_view text, bool readsSigns, std::string& read)
{
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const char c = text[i];
        const bool isInside = i + 1 < text.size();
        if (util::IsAsciiDigit(c))
            read.append(" ").append(kDigits[c - '0']).append(" ");
        else if (readsSigns && c == '.' && isInside)
            read += "  dot   ";
        else if (readsSigns && c == '/' && i > 0 && text[i - 1] != '/' && isInside && text[i + 1] != '/')
            read += "  garis miring   ";
        else if (readsSigns && c == '-')
            read += "  tanda sempang   ";
        else if (readsSigns && c == '?' && isInside)
            read += "  tanda tanya   ";
        else
            read += c;
    }
}

// 012-3456 and 482913 are telephone numbers or codes. Few digits count something, and so do thousands, "RM 12990",
// "kepada 15250" and "12500 pelanggan".
bool IsCode(std::string_view before, std::string_view word, std::string_view behind)
{
    constexpr std::ptrdiff_t kFewest = 4, kMostOfCounts = 5;

    if (before.ends_with("RM ") || before.ends_with("kepada "))
        return false;
    word = word.substr(0, word.find_last_not_of(".,;:!?)") + 1);
    const auto digits = std::ranges::count_if(word, [](char c) { return util::IsAsciiDigit(c); });
    const auto hyphens = std::ranges::count(word, '-');
    if (digits < kFewest || digits + hyphens != std::ssize(word))
        return false;
    if (digits <= kMostOfCounts && word[0] != '0' && behind.size() > 1 && util::IsAsciiSmall(behind[1]))
        return false;  // the patterns know what isn't counted
    return word[0] == '0' || (digits > kFewest && hyphens == 0 && !word.ends_with("000"));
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
    const auto hasOneOf = [](std::string_view where, std::initializer_list<std::string_view> words) {
        return std::ranges::any_of(words, [&](std::string_view word) { return where.find(word) != where.npos; });
    };
    const bool isNumbered = hasOneOf(sentence, {"telefon", "Tel:", "nombor", "Nombornya"}), isListed = hasOneOf(sentence, {"No."});

    std::string read;
    for (std::size_t at = 0; at < text.size();)
    {
        const std::size_t end = std::min(text.find(' ', at), text.size()), next = std::min(end + 1, text.size());
        const std::string_view word = text.substr(at, end - at);
        const bool isAddress = !isNumbered && hasOneOf(word, {".com", "http:", "https:", "ftp:"});
        // Groups of a number that blanks part are read together, later.
        const auto isDigit = [&](std::size_t i) { return i < text.size() && util::IsAsciiDigit(text[i]); };
        const bool isWhole = !isDigit(next) && (at < 2 || !isDigit(at - 2));
        if (isAddress || ((isNumbered || isListed) && isWhole && IsCode(text.substr(0, at), word, text.substr(end))))
            ReadDigits(word, isAddress, read);
        else
            read += word;
        read += text.substr(end, next - end);
        at = next;
    }
    return Rewrite(read, kRules);
}

}
