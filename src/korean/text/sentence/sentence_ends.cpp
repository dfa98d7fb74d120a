#include "korean/text/sentence/sentence_ends.h"

#include "korean/text/normalise/special_patterns.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/reader/characters.h"
#include "util/ascii.h"

#include <algorithm>

namespace qlv::korean {

namespace {

bool IsClosingQuote(KsChar c)
{
    return c == '\'' || c == '"' || c == CharAt("’"_ks, 0) || c == CharAt("”"_ks, 0);
}

// A source of the user dictionary reaches over the mark, which the text holds just before
// the read position.
bool IsReplacedText(const TTSThread& engine, KsChar c)
{
    std::string mark;
    AppendChar(mark, c);
    const std::string_view text = engine.textData->text;
    const std::string_view before = text.substr(0, engine.textData->readPosition - mark.size());
    const std::string_view behind = text.substr(engine.textData->readPosition);
    return std::ranges::any_of(engine.userDictionary, [&](const USRDictEntry& entry) {
        const std::string_view source = entry.source;
        if (!entry.hasSentenceEnd)
            return false;
        for (std::size_t at = 0; (at = FindKs(source, mark, at)) != source.npos; at += mark.size())
            if (before.ends_with(source.substr(0, at)) && behind.starts_with(source.substr(at + mark.size())))
                return true;
        return false;
    });
}

bool IsDomain(std::string_view text)
{
    constexpr std::string_view kDomains[] = {"com", "net", "co.kr", "or.kr", "ac.kr", "go.kr", "org", "edu", "gov"};
    return std::ranges::any_of(kDomains, [text](std::string_view domain) { return text.starts_with(domain); });
}

// Whether the mark stands inside open brackets, or right behind closed ones.
enum class Bracket { None, Open, Closed };
Bracket LastBracket(const SentTokenNode* token)
{
    for (; token; token = token->prev)
        if (token->text.size() == 1)
        {
            if (std::string_view("([{<").find(token->text) != std::string_view::npos)
                return Bracket::Open;
            if (std::string_view(")]}>").find(token->text) != std::string_view::npos)
                return Bracket::Closed;
        }
    return Bracket::None;
}

// 2025. 1. 3.: the stop at `stop` stands behind the year or the month.
bool IsInDate(std::string_view text, std::size_t stop)
{
    const auto digitsBefore = [text](std::size_t end) {
        std::size_t count = 0;
        while (count < end && util::IsAsciiDigit(text[end - 1 - count]))
            ++count;
        return count;
    };
    constexpr std::size_t kYear = 4, kShort = 2;
    if (const std::size_t month = digitsBefore(stop); month > 0 && month <= kShort)
    {
        const std::size_t before = text.substr(0, stop - month).find_last_not_of(' ');
        if (before == text.npos || text[before] != '.')
            return false;
        stop = before;
    }
    if (digitsBefore(stop) != kYear)
        return false;
    for (const int most : {12, 31})
    {
        const std::size_t start = text.find_first_not_of(' ', stop + 1);
        int value = 0;
        for (stop = std::min(start, text.size()); stop < text.size() && util::IsAsciiDigit(text[stop]) && stop - start <= kShort; ++stop)
            value = value * 10 + (text[stop] - '0');
        const bool isBehindMonth = most == 31;
        if (value < 1 || value > most || stop - start > kShort || (!isBehindMonth && text.substr(stop, 1) != "."))
            return false;
    }
    return true;
}

// Mr. Kim, No. 5: the stop behind `word` belongs to it.
bool IsAbbreviation(const SentTokenNode& word, std::string_view behind)
{
    const std::size_t next = behind.find_first_not_of(' ');
    return IsTitle(word.text) ||
           (next != behind.npos && util::IsAsciiDigit(behind[next]) && IsListed(word.text, "No,NO,no,Vol,vol,Fig,fig,Ch,p,pp"));
}

bool IsSentEndPeriod(SentTokenNode& stop, KsChar next, std::string_view behind)
{
    const SentTokenNode* const before = stop.prev;
    const char nextClass = AsiaCharClass(next);
    if (before && (before->charClass == kLatin || before->charClass == kDigit))
    {
        if (next == ' ' || next == '\t')
            return !IsAbbreviation(*before, behind);
        if (before->charClass == kDigit && next != '\n' && next != '\r')
            return false;  // 3.14, and numbered lines
        if (before->charClass == kLatin)
        {
            const SentTokenNode* const first = before->prev;
            const bool isInitial = before->text.size() == 1 && util::IsAsciiCapital(before->text[0]);
            if (isInitial && (!first || first->blankSize != 0 || first->text.starts_with('.') || first->text.starts_with('(')))
                return false;  // U.S.
            if (before->blankSize == 0 && (nextClass == kLatin || nextClass == kDigit))
                return false;  // ab.cd
        }
    }
    if (IsClosingQuote(next))
        return false;
    if (next == '\n' || next == '\r')
        return true;
    if (next == ',' || next == '.' || next == ')')
        return false;
    if (const Bracket bracket = LastBracket(before); bracket != Bracket::None)
        return bracket == Bracket::Closed;
    if (nextClass != kKorean)
        return !IsFileExtension(behind.substr(0, static_cast<std::size_t>(std::ranges::find_if_not(behind, util::IsAsciiLetter) - behind.begin())));  // 이력서.pdf

    // A word follows at once: either the blank was forgotten, or the stop joins two nouns.
    constexpr std::size_t kLongWord = 10;
    if (!before || before->text.size() > kLongWord)
        return true;
    const std::string_view word = before->text;
    const bool isSea = word.size() >= 4 && word.ends_with("바다"_ks);
    if (word.ends_with("다"_ks) && !isSea && !IsListed(word, "캐나다,사이다,레이다,수다"_ks))
        return true;
    if (word.size() >= 3)
        stop.text = "·"_ks;
    return false;
}

bool IsSentEndQuestion(const SentTokenNode& mark, KsChar next)
{
    return !IsClosingQuote(next) && !(next == ')' && mark.prev && mark.prev->text.starts_with('('));
}

bool IsSentEndSpecialSymbol(const SentTokenNode& mark, KsChar next)
{
    if (mark.text == "○"_ks || mark.text == "◎"_ks || mark.text == "▲"_ks)
        return true;
    if (mark.text == "…"_ks)
        return next != CharAt(mark.text, 0);
    return mark.text == "―"_ks && mark.prev && mark.prev->blankSize > 99;
}

}

bool IsPreSentEnd(const TTSThread& engine, SentTokenNode& tail, KsChar c)
{
    if (c == 0)
        return true;
    if (AsiaCharClass(c) != kSymbol || IsReplacedText(engine, c))
        return false;
    const TextData& data = *engine.textData;
    const KsChar next = GetCharSkipCtrlTag(engine, data.readPosition);
    switch (c)
    {
    case '.':
    {
        const std::string_view behind = std::string_view(data.text).substr(data.readPosition);
        return !IsDomain(behind) && !IsInDate(data.text, data.readPosition - 1) && IsSentEndPeriod(tail, next, behind);
    }
    case '?': return IsSentEndQuestion(tail, next);
    case '!': return !IsClosingQuote(next);
    default: return IsSentEndSpecialSymbol(tail, next);
    }
}

bool IsSentEndIndirectQuote(const SentTokenNode& token)
{
    if (token.charClass != kSymbol || !IsClosingQuote(CharAt(token.text, 0)))
        return false;
    const SentTokenNode* const mark = token.prev;
    if (!mark || mark->charClass != kSymbol || std::string_view("?.!").find(mark->text[0]) == std::string_view::npos)
        return false;
    return !token.next || token.next->charClass != kKorean || !IsListed(token.next->text, "고,라고"_ks);
}

}
