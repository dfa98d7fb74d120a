#include "frontend/text/ordinals.h"

#include "frontend/text/sentences.h"
#include "frontend/text/token_types.h"
#include "util/ascii.h"
#include "util/unicode.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

// "5. 3. - 7. 4.": the dash behind a stop leads to another number.
bool LeadsToNumber(std::string_view behindStop)
{
    const auto skip = [&](std::string_view mark) {
        const bool isThere = behindStop.starts_with(mark);
        behindStop.remove_prefix(isThere ? mark.size() : 0);
        return isThere;
    };
    skip(" ");
    const bool hasDash = skip("-") || skip("\u2013");
    skip(" ");
    return hasDash && !behindStop.empty() && util::IsAsciiDigit(behindStop.front());
}

// " XX wieku", " FC Brno": centuries and short names have ordinals. One letter alone may be a word.
bool BeginsWithCapitals(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    const std::size_t size = std::min(text.find_first_not_of("ABCDEFGHIJKLMNOPQRSTUVWXYZ"), text.size());
    return size >= 2 && (size == text.size() || text[size] == ' ');
}

// " B má výlet": a class at school. These letters are no words in any of the languages, and with a stop they are initials.
bool BeginsWithClass(std::string_view text)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    constexpr std::string_view kClasses = "BCDEF";
    constexpr std::string_view kBehind = " ,)!?";
    return !text.empty() && kClasses.find(text.front()) != std::string_view::npos && (text.size() == 1 || kBehind.find(text[1]) != std::string_view::npos || text.substr(1) == ".");
}

// "1985. IV. 12.": Hungarian writes months so, between year and day.
bool BeginsWithRomanMonth(std::string_view text)
{
    const auto skip = [&](const char* characters) {
        const std::size_t size = std::min(text.find_first_not_of(characters), text.size());
        text.remove_prefix(size);
        return size > 0;
    };
    skip(" ");
    return skip("IVX") && skip(".") && (skip(" "), !text.empty()) && util::IsAsciiDigit(text.front());
}

}

bool IsOrdinal(std::string_view sentence, std::size_t length, const CLetterWalk& at, const CLanguageData* capitalNouns)
{
    constexpr std::size_t kMostDigits = 3;  // "der 100. Besucher", but "1990. Dann" ends a sentence

    const Letter& behind = at.second;
    if (at.before.type != T_NUMBER)
        return false;
    const std::size_t before = sentence.substr(0, length).find_last_not_of("0123456789");
    const std::size_t digits = before == std::string_view::npos ? length : length - before - 1;
    if (behind.type == T_SECTION_SIGN)  // Hungarian laws: "a 12. § szerint"
        return digits <= kMostDigits;
    if (!util::IsAnyLatin(behind.type))
        return digits <= 2 && LeadsToNumber(sentence.substr(length + 1));
    if (BeginsWithRomanMonth(sentence.substr(length + 1)) || (digits <= 2 && BeginsWithCapitals(sentence.substr(length + 1))))
        return true;
    if (digits == 1 && BeginsWithClass(sentence.substr(length + 1)))
        return true;
    return UNICODE_GetLowerCase(behind.code) == behind.code ||
           (capitalNouns && digits <= kMostDigits && !BeginsLikeSentence(*capitalNouns, sentence.substr(length + 1)));
}

}
