#include "korean/text/normalise/special_patterns.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/reader/token_lists.h"
#include "korean/text/types/reading_modes.h"
#include "util/ascii.h"

#include <algorithm>
#include <string>
#include <string_view>

namespace qlv::korean {

namespace {

// --- Questions about one token; all take null for "there is none" ---

bool Is(const TokenNode* t, std::string_view text) { return t && t->text == text; }
bool Begins(const TokenNode* t, char c) { return t && t->text.starts_with(c); }
bool BeginsWithOneOf(const TokenNode* t, std::string_view characters)
{
    return t && !t->text.empty() && characters.find(t->text[0]) != characters.npos;
}
bool IsDigits(const TokenNode* t) { return t && t->charClass == kDigit; }
bool IsLatin(const TokenNode* t) { return t && t->charClass == kLatin; }
bool IsLatinOrDigits(const TokenNode* t) { return IsLatin(t) || IsDigits(t); }
bool IsAttached(const TokenNode* t) { return t && t->blankSize == 0; }
bool HasSize(const TokenNode* t, std::size_t size) { return t && t->text.size() == size; }

void Mark(TokenNode* first, const TokenNode* end, char mode)
{
    for (TokenNode* t = first; t != end; t = t->next)
        t->mode = mode;
}

// --- Passes over the whole sentence ---

void SeparateBullets(TokenList& sentence)
{
    struct Range { std::string_view first, last; };
    const Range kBullets[] = {{"〓"_ks, "〓"_ks}, {"○"_ks, "▼"_ks}, {"◁"_ks, "▶"_ks},
                              {"⊙"_ks, "‡"_ks}, {"㉠"_ks, "⑮"_ks}, {"㈀"_ks, "⒂"_ks}};
    for (const TokenNode* t = sentence.head(); t; t = t->next)
        if (t->prev && std::ranges::any_of(kBullets, [t](const Range& range) {
                return t->text >= range.first && t->text <= range.last;
            }))
            t->prev->blankSize = 1;
}

// 2025. 1. 3. is one word.
void JoinDates(TokenList& sentence)
{
    constexpr std::size_t kYear = 4, kLongest = 2;
    const auto isShort = [](const TokenNode* t) { return IsDigits(t) && t->text.size() <= kLongest; };
    for (TokenNode* year = sentence.head(); year; year = year->next)
    {
        TokenNode* const month = IsDigits(year) && HasSize(year, kYear) && Is(year->next, ".") ? year->next->next : nullptr;
        TokenNode* const day = isShort(month) && Is(month->next, ".") ? month->next->next : nullptr;
        if (isShort(day))
            for (TokenNode* t = year; t != day; t = t->next)
                t->blankSize = 0;
    }
}

// 10:30, 3시 or 5일: what can begin or end a span of time, which goes from hour to hour or from day to day.
enum class Time { None, Hour, Day };

Time TimeOf(const TokenNode* number, const TokenNode* unit)
{
    if (!IsDigits(number) || !IsAttached(number) || !unit || unit->text.starts_with("시간"_ks))
        return Time::None;
    const std::string_view syllable = std::string_view(unit->text).substr(0, 2);
    return Is(unit, ":") || IsListed(syllable, "시,분"_ks) ? Time::Hour : IsListed(syllable, "일,월"_ks) ? Time::Day : Time::None;
}

Time TimeBefore(const TokenNode* dash)
{
    const TokenNode* const last = dash->prev;
    const TokenNode* const before = last ? last->prev : nullptr;
    return IsDigits(last) && IsAttached(before) && Is(before, ":") ? Time::Hour : TimeOf(before, last);
}

Time TimeBehind(const TokenNode* dash)
{
    const TokenNode* t = dash->next;
    if (t && IsListed(t->text, "오전,오후,새벽,아침,낮,저녁,밤"_ks))
        t = t->next;
    return TimeOf(t, t ? t->next : nullptr);
}

// 10:00 - 오후 5:00 and 9-18시 are written with a dash, and meant like 10:00 ~ 오후 5:00.
void MarkSpansOfTime(TokenList& sentence)
{
    const auto isHour = [](const TokenNode* t) { return IsDigits(t) && IsAttached(t) && t->next && t->next->text.starts_with("시"_ks); };
    for (TokenNode* t = sentence.head(); t; t = t->next)
        if ((Is(t, "-") || Is(t, "―"_ks)) && ((TimeBefore(t) != Time::None && TimeBefore(t) == TimeBehind(t)) || (IsDigits(t->prev) && isHour(t->next))))
            t->text = "~";
}

// 네~ 알겠습니다: the voice lingers, and there is no range.
bool IsDrawnOut(const TokenNode& tilde)
{
    return IsAttached(tilde.prev) && !IsAttached(&tilde) && !IsDigits(tilde.prev) && !IsDigits(tilde.next);
}

// Runs of Latin letters, digits and ASCII signs without a blank: their first token points to
// the last one. A range, as 3 ~ 5, loses its blanks.
void SearchSpecialPattern(TokenList& sentence)
{
    const auto isInRun = [](const TokenNode* t) {
        return t && t->charClass != kKorean && t->charClass != kChinese && !(t->charClass == kSymbol && t->text.size() > 1);
    };
    const auto canJoin = [](const TokenNode* t) {
        return t && (t->charClass == kKorean || t->charClass == kChinese || IsLatinOrDigits(t));
    };
    TokenNode* t = sentence.head();
    while (t)
    {
        if (isInRun(t) && IsAttached(t) && isInRun(t->next))
        {
            TokenNode* end = t->next;
            while (IsAttached(end) && isInRun(end->next))
                end = end->next;
            t->runEnd = end;
            t = end;
        }
        if (!Is(t, "~") || IsDrawnOut(*t))
        {
            t = t->next;
            continue;
        }
        if (canJoin(t->prev))
            t->prev->blankSize = 0;
        if (canJoin(t->next))
            t->blankSize = 0;
        t = t->next;
    }
}

bool IsMathToken(const TokenNode* t)
{
    return IsDigits(t) || BeginsWithOneOf(t, "()*+,-./") || Is(t, "×"_ks) || Is(t, "÷"_ks) || Is(t, "x") || Is(t, "－"_ks);
}

// Two numbers and a sign of multiplication, or numbers on both sides of "=".
void ProcMathExpression(TokenList& sentence)
{
    TokenNode* t = sentence.head();
    while (t)
    {
        if (!IsDigits(t) && !BeginsWithOneOf(t, "+-(") && !Is(t, "－"_ks))
        {
            t = t->next;
            continue;
        }
        TokenNode* const first = t;
        int numbers = 0, results = 0;
        bool isProduct = false, isEquation = false;
        for (; IsMathToken(t) || (Begins(t, '=') && numbers > 0); t = t->next)
        {
            if (!isEquation && t->charClass == kSymbol && t != first && t->text == t->prev->text)
                return;  // "--" and the like: no formula, but a line
            isEquation |= Begins(t, '=');
            (isEquation ? results : numbers) += IsDigits(t);
            isProduct |= BeginsWithOneOf(t, "x*") && t->prev && t->prev->blankSize <= 99 && t->next;
        }
        if (isEquation ? results > 0 : numbers >= 2 && isProduct)
        {
            Mark(first, t, mode::Arithmetic);
            for (TokenNode* marked = first; marked != t; marked = marked->next)
                marked->runEnd = nullptr;
        }
    }
}

// One syllable that stands in the middle of car numbers.
bool is_Car_Hanguel(const TokenNode* t)
{
    return t && t->charClass == kKorean &&
           IsListed(t->text, "가,나,다,라,마,바,사,아,자,차,카,타,파,하,거,너,더,러,머,허,고,노,도,로,모,구,누,두,루,무"_ks);
}

// Sizes of up to `most` number tokens from `t` on, which moves behind them.
std::string SizesOfNumbers(TokenNode*& t, int most)
{
    std::string sizes;
    for (; most > 0 && IsDigits(t); --most, t = t->next)
        sizes += std::to_string(t->text.size()) + ' ';
    return sizes;
}

// These two move `behind` behind what they take.

// 12가3456, 123가4567
bool TakeCarNumber(TokenNode* first, TokenNode*& behind)
{
    TokenNode* syllable = first;
    const std::string head = SizesOfNumbers(syllable, 2);
    if ((head != "2 " && head != "3 " && head != "1 1 ") || !is_Car_Hanguel(syllable))
        return false;
    TokenNode* end = syllable->next;
    const std::string tail = SizesOfNumbers(end, 5);
    if ((tail != "4 " && tail != "1 1 1 1 ") || (BeginsWithOneOf(end, ",.") && IsAttached(end) && end->next))
        return false;
    syllable->prev->blankSize = syllable->blankSize = 1;
    Mark(first, end, mode::CarNumber);
    behind = end;
    return true;
}

// 3 1 4: single digits with blanks between
bool TakeDigitList(TokenNode* first, TokenNode*& behind)
{
    int count = 0;
    TokenNode* t = first;
    while (IsDigits(t) && HasSize(t, 1))
    {
        const bool isLast = IsAttached(t);
        if (isLast && BeginsWithOneOf(t->next, ",.") && IsAttached(t->next) && t->next->next)
            break;  // in 1 2 3,4 the 3 belongs to what follows
        ++count;
        t = t->next;
        if (isLast)
            break;
    }
    if (count < 2 || IsAttached(first))
        return false;
    Mark(first, t, mode::Digits);
    behind = t;
    return true;
}

// 010 2345 6789, and codes in such groups: 845 2231 9087, 1234 5678 9012 3456. But 1998 2002 2006 are years, 1000 1500 2000 prices.
bool TakeGroupsOfDigits(TokenNode* first, TokenNode*& behind)
{
    constexpr std::size_t kGroup = 4;
    const auto isPart = [](const TokenNode* t, std::size_t least, std::size_t most) { return IsDigits(t) && t->text.size() >= least && t->text.size() <= most; };
    const bool hasArea = isPart(first, 2, 3) && Begins(first, '0') && isPart(first->next, kGroup - 1, kGroup);
    std::size_t groups = 1;
    TokenNode* last = first;
    for (; last->next && !IsAttached(last) && isPart(last->next, groups == 1 && hasArea ? kGroup - 1 : kGroup, kGroup); last = last->next)
        ++groups;
    bool areAmounts = true;
    for (const TokenNode* t = first; t != last->next; t = t->next)
        areAmounts = areAmounts && (t->text.starts_with("19") || t->text.starts_with("20") || t->text.ends_with("00"));
    if (areAmounts)
        return false;
    if (hasArea ? groups != 3 : groups != (isPart(first, kGroup, kGroup) ? 4 : 3) || !isPart(first, kGroup - 1, kGroup))
        return false;
    behind = last->next;
    Mark(first, behind, mode::Digits);
    return true;
}

void ProcDigitListCarNumber(TokenList& sentence)
{
    for (TokenNode* t = sentence.head(); t;)
    {
        TokenNode* behind = t->next;
        if (IsDigits(t) && !IsAttached(t->prev) && !TakeCarNumber(t, behind) && !TakeGroupsOfDigits(t, behind))
            TakeDigitList(t, behind);
        t = behind;
    }
}

void ProcControlTagApply(TokenList& sentence)
{
    bool areNumbersNative = false, areSignsSpoken = false;
    for (TokenNode* t = sentence.head(); t; t = t->next)
    {
        for (const CtrlTagNode& tag : t->controlTags)
        {
            if (tag.id == ctrl::DigitMark)
            {
                t->mode = mode::Digits;
                break;
            }
            if (tag.id == ctrl::KoreanNumbers || tag.id == ctrl::EndKoreanNumbers)
                areNumbersNative = tag.id == ctrl::KoreanNumbers;
            if (tag.id == ctrl::KoreanSymbols || tag.id == ctrl::EndKoreanSymbols)
                areSignsSpoken = tag.id == ctrl::KoreanSymbols;
        }
        if (areNumbersNative && t->charClass == kDigit)
            t->mode = mode::NativeNumber;
        if (areSignsSpoken && t->charClass == kSymbol)
            t->mode = mode::SpokenSign;
    }
}

// --- Patterns that fill a run. Each answers the pattern's last token, or null ---

struct Run
{
    TokenNode* first;
    TokenNode* last;
};

// Without the signs around it. False when less than two tokens are left.
bool TrimSigns(Run& run)
{
    while (run.first != run.last && run.first->charClass == kSymbol)
        run.first = run.first->next;
    while (run.first != run.last && run.last->charClass == kSymbol)
        run.last = run.last->prev;
    return run.first != run.last;
}

// Latin letters and digits, or one of the signs, up to before `end`.
bool HoldsOnly(const TokenNode* first, const TokenNode* end, std::string_view signs)
{
    for (const TokenNode* t = first; t != end; t = t->next)
        if (!IsLatinOrDigits(t) && !BeginsWithOneOf(t, signs))
            return false;
    return true;
}

TokenNode* ProcEmailAddress(Run run)
{
    if (!TrimSigns(run))
        return nullptr;
    TokenNode* at = run.first;
    while (at != run.last && !Begins(at, '@'))
        at = at->next;
    if (at == run.last || !HoldsOnly(run.first, at, ".-_+%") || !HoldsOnly(at->next, run.last, ".-_"))
        return nullptr;
    Mark(run.first, run.last->next, mode::Address);
    for (TokenNode* t = run.first; t != run.last; t = t->next)
        if (BeginsWithOneOf(t, ".@"))
            t->blankSize = 1;  // its parts are spoken one by one
    return run.last;
}

// What stands behind http:// or www. ; null for other beginnings.
TokenNode* HostOf(const TokenNode* first)
{
    if (IsListed(first->text, "HTTP,http,FTP,ftp"))
    {
        TokenNode* t = first->next;
        for (const char* sign : {":", "/", "/"})
        {
            if (!Is(t, sign))
                return nullptr;
            t = t->next;
        }
        return t;
    }
    return IsListed(first->text, "WWW,www") && Is(first->next, ".") ? first->next->next : nullptr;
}

TokenNode* ProcSiteAddress(Run run)
{
    if (!TrimSigns(run))
        return nullptr;
    const TokenNode* t = HostOf(run.first);
    if (!t)
        return nullptr;
    for (; t && t != run.last; t = t->next)
    {
        if (Is(t, "#") && IsLatin(t->prev) && IsLatin(t->next))
            break;
        if (!IsLatinOrDigits(t) && !BeginsWithOneOf(t, ".-_:/&@"))
            return nullptr;
    }
    Mark(run.first, run.last->next, mode::Address);
    for (TokenNode* part = run.first; part != run.last; part = part->next)
        if (BeginsWithOneOf(part, "@.") || (Begins(part, '/') && !Begins(part->next, '/')))
            part->blankSize = 1;
    return run.last;
}

TokenNode* ProcFilename(Run run)
{
    TokenNode* const begin = run.first;
    if (!TrimSigns(run))
        return nullptr;
    bool hasSeparator = false, hasDot = false;
    const TokenNode* t = run.first;
    for (; t != run.last; t = t->next)
    {
        if (IsLatinOrDigits(t))
            continue;
        if (BeginsWithOneOf(t, "\\/"))
            hasSeparator = true;
        else if (Begins(t, '.'))
            hasDot = true;
        else if (!BeginsWithOneOf(t, "_-+="))
            break;
    }
    if (hasSeparator)
        return nullptr;
    TokenNode* const last = run.last;
    const bool isMp3 = Is(last, "3") && Is(last->prev, "mp") && Is(last->prev->prev, ".");
    if (!isMp3 && !(t == last && hasDot && Is(last->prev, ".") && IsFileExtension(last->text)))
        return nullptr;
    Mark(begin, last->next, mode::FileName);
    for (TokenNode* part = begin; part != last; part = part->next)
    {
        const bool isDecimalPoint = IsDigits(part->next) && (!part->prev || IsDigits(part->prev));
        if ((Begins(part, '.') && !isDecimalPoint) || (Begins(part, '/') && !Begins(part->next, '/')))
            part->blankSize = 1;
    }
    return last;
}

// (02)123-4567
TokenNode* ProcPhoneNumber(Run run)
{
    TokenNode* const area = run.first->next;
    TokenNode* const closing = area ? area->next : nullptr;
    TokenNode* const exchange = closing ? closing->next : nullptr;
    TokenNode* const dash = exchange ? exchange->next : nullptr;
    TokenNode* const line = dash ? dash->next : nullptr;
    if (!Is(run.first, "(") || !IsDigits(area) || !Is(closing, ")") || !Is(dash, "-") || !line ||
        exchange->text.size() < 3 || line->text.size() < 3)
        return nullptr;
    TokenNode* const behind = line->next;
    if (Is(behind, ","))
        behind->blankSize = 1;
    else if ((Is(behind, "~") || Is(behind, "∼"_ks)) && IsDigits(behind->next) && HasSize(behind->next, 1) &&
             Is(behind->next->next, ","))
        behind->next->next->blankSize = 1;
    closing->blankSize = 0;
    Mark(run.first, behind, mode::PhoneNumber);
    return line;
}

// 800101-1234567, the last six digits perhaps hidden
TokenNode* ProcJuminNumber(TokenList& sentence, Run run)
{
    const auto number = [&run](std::size_t at) { return (run.first->text[at] - '0') * 10 + run.first->text[at + 1] - '0'; };
    TokenNode* const dash = run.first->next;
    TokenNode* const serial = dash->next;
    if (!IsDigits(run.first) || !HasSize(run.first, 6) || !Is(dash, "-") || !IsAttached(dash) || !IsDigits(serial) ||
        serial->text[0] > '4' || number(2) < 1 || number(2) > 12 || number(4) < 1 || number(4) > 31)
        return nullptr;
    TokenNode* last = serial;
    if (!HasSize(serial, 7))
    {
        last = serial->next;
        if (!last)
            return nullptr;
        if (!HasSize(serial, 1) || util::WithSmallAscii(last->text) != "xxxxxx")
        {
            constexpr int kHidden = 6;
            const TokenNode* star = last;
            for (int i = 0; i < kHidden; ++i, star = star->next)
                if (!Is(star, "*"))
                    return nullptr;
            if (Begins(star, '*'))
                return nullptr;
            while (last->next != star)
                MergeWithNextToken(sentence, *last);
            last->text = "xxxxxx";
            last->charClass = kLatin;
        }
    }
    run.first->runEnd = last;
    Mark(run.first, last->next, mode::ResidentNumber);
    return last;
}

// Lines drawn with signs are silent, and long runs fall apart into words.
TokenNode* ProcRepeatedPattern(Run run)
{
    if (IsDigits(run.first) && run.first->text.size() <= 3 && Is(run.first->next, ",") && IsAttached(run.first->next) &&
        IsDigits(run.first->next->next))
        return run.last;  // 1,234

    int tokens = 0;
    TokenNode* const end = run.last->next;
    for (TokenNode* t = run.first; t != end;)
    {
        TokenNode* last = t;
        int repeats = 1;
        if (t->charClass == kSymbol && HasSize(t, 1))
            for (; last != run.last && IsAttached(last) && last->next->text == t->text; ++repeats)
                last = last->next;
        tokens += repeats;
        const bool isDash = repeats == 2 && Is(t, "-") && last->next;
        const bool isAddress = repeats == 2 && Is(t, "/") && Begins(t->prev, ':');
        const bool isGrade = repeats == 2 && Is(t, "+") && t != run.first && IsLatinOrDigits(t->prev) &&
                             !(IsAttached(last) && IsLatinOrDigits(last->next));  // C++, 1++
        TokenNode* const behind = last->next;
        if (repeats > 1 && !isDash && !isAddress && !isGrade)
        {
            for (; t != behind; t = t->next)
                t->text.clear();
            if (behind && behind->charClass != kSymbol)
                last->blankSize = 1;
        }
        t = behind;
    }
    constexpr int kLongRun = 12;
    if (tokens < kLongRun)
        return nullptr;
    for (TokenNode* t = run.first; t != run.last; t = t->next)
        if (t->next->text != t->text)
            t->blankSize = 1;
    return run.last;
}

// Foreign words, and not one Korean.
bool IsEnglishSentence(const TokenList& sentence)
{
    bool hasWords = false;
    for (const TokenNode* t = sentence.head(); t; t = t->next)
    {
        if (t->charClass == kKorean)
            return false;
        hasWords |= t->charClass == kLatin && t->mode != mode::Arithmetic;
    }
    return hasWords;
}

}

bool IsFileExtension(std::string_view word)
{
    return IsListed(util::WithSmallAscii(word), "alz,asf,asp,bat,bin,bmp,cab,csv,dic,dbx,dll,doc,docx,enc,exe,gif,gul,htm,html,hwp,hwpx,lib,ini,jpeg,jpg,"
                                                "midi,mov,mpg,ogg,pdf,png,ppt,pptx,tar,tgz,txt,wav,xls,xlsx,xml,zip");
}

void ProcSpecialPattern(TTSThread& engine, TokenList& sentence)
{
    SeparateBullets(sentence);
    JoinDates(sentence);
    MarkSpansOfTime(sentence);
    SearchSpecialPattern(sentence);
    ProcMathExpression(sentence);
    ProcDigitListCarNumber(sentence);
    ProcControlTagApply(sentence);
    for (TokenNode* t = sentence.head(); t; t = t->next)
    {
        if (!t->runEnd)
            continue;
        const Run run = {t, t->runEnd};
        TokenNode* last = ProcEmailAddress(run);
        if (!last)
            last = ProcSiteAddress(run);
        if (!last)
            last = ProcFilename(run);
        if (!last)
            last = ProcPhoneNumber(run);
        if (!last)
            last = ProcJuminNumber(sentence, run);
        if (!last)
            last = ProcRepeatedPattern(run);
        if (last)
            t = last;
    }
    constexpr std::string_view kSettled = "LNXYZ";
    if (kSettled.find(engine.sentenceClass) == kSettled.npos && IsEnglishSentence(sentence))
        engine.sentenceClass = 'F';
}

}
