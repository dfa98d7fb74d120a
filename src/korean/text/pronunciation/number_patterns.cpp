#include "korean/text/pronunciation/number_patterns.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/pronunciation/number_shapes.h"
#include "korean/text/pronunciation/numerals.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace qlv::korean {

int sys_opt_colon = 1;
int sys_opt_slash = 2;

namespace {

// Modes that only the steps in here give to ReadNumber.
enum : char
{
    kInExpression = 'n',
    kAsDigits = 'd',
    kNative = 'k',
};

// What the class of a sign becomes when it stands between numbers.
enum : char
{
    kColon = 'c',
    kSlash = 's',
    kDash = 'd',
    kPoint = 'p',
    kSilent = 'x',
};

// How numbers are counted before a word, by the dictionary of counters.
enum : int
{
    kNativeCounter = 1,
    kEnglishCounter = 2,
    kDigitCounter = 3,
    kChineseCounter = 4,
    kNativeCounterTo99 = 5,
};

bool IsNativeCounter(const ElistMorph& counter)
{
    return counter.pronunciationFeature == kNativeCounter || counter.pronunciationFeature == kNativeCounterTo99;
}

bool IsPlain(const ElistMorph* m) { return IsClass(m, '0'); }
bool IsTilde(const ElistMorph* m) { return IsText(m, "~") || IsText(m, "∼"_ks); }

std::string WithoutCommas(std::string text)
{
    std::erase(text, ',');
    return text;
}

// --- Writing phones ---

void Say(ElistMorph* m, std::string phones, int newPos = -1)
{
    if (!m)
        return;
    m->phones = std::move(phones);
    if (newPos >= 0)
        m->pos = newPos;
}

void SayDigits(int speaker, ElistMorph* m)
{
    if (m)
        Say(m, ReadNumber_OneByOne(speaker, m->text, Zero::Gong), pos::NN0);
}

void SayChinese(int speaker, ElistMorph* m, std::string_view suffix = {})
{
    if (!m)
        return;
    std::string phones = ReadChineseNumber1(speaker, WithoutCommas(m->text));
    AppendPTSymbol(phones, suffix);
    Say(m, std::move(phones));
}

// The pause between groups of digits. After 사, 오 and 구 some speakers raise the voice.
std::string PauseAfter(const ElistMorph& digits)
{
    const bool isRaised = !digits.text.empty() && std::string_view("459").find(digits.text.back()) != std::string_view::npos;
    return isRaised ? "E;" : "e;";
}

// --- Expressions of two or three numbers. The sign between stands behind each number ---

void ReadHour(int speaker, ElistMorph& hour)
{
    constexpr int kNoon = 12;
    if (hour.text == "00")
        Say(&hour, "y^O");
    else if (ValueOf(hour.text) <= kNoon)
        Say(&hour, ReadKoreanNumber(speaker, hour.text));
    else
        SayChinese(speaker, &hour);
}

void ReadTimeNumber(int speaker, ElistMorph& hour, ElistMorph& minute, ElistMorph* second)
{
    ReadHour(speaker, hour);
    const bool isFullHour = minute.text == "00";
    Say(hour.next, isFullHour && !second ? "si" : "si/", pos::NBU);
    if (!second)
    {
        if (isFullHour)
            Say(&minute, "");
        else
            SayChinese(speaker, &minute, IsText(minute.next, "분"_ks) ? "" : "buN");
        return;
    }
    SayChinese(speaker, &minute);
    Say(minute.next, "buN/", pos::NBU);
    if (second->text == "00")
        Say(second, "goOgoOco");
    else
        SayChinese(speaker, second, "co");
}

// With the year last, the texts change places: 25.12.2010 and 12.25.2010.
void PutYearFirst(ElistMorph& year, ElistMorph& month, ElistMorph& day)
{
    if (year.text.size() > 2 || month.text.size() > 2 || day.text.size() != 4)
        return;
    constexpr int kDecember = 12;
    std::swap(year.text, day.text);
    if (ValueOf(day.text) <= kDecember)
        std::swap(month.text, day.text);
}

void ReadDateNumber(int speaker, ElistMorph* year, ElistMorph& month, ElistMorph& day)
{
    if (year)
    {
        PutYearFirst(*year, month, day);
        if (year->text.starts_with('0'))
            Say(year, ReadNumber_OneByOne(speaker, year->text, Zero::Gong));
        else
            SayChinese(speaker, year);
        Say(year->next, "ny^N/", pos::NBU);
    }
    SayChinese(speaker, &month);
    if (!month.next)
        return;
    Say(month.next, "w^L/", pos::NBU);
    SayChinese(speaker, &day, "iL");
}

// Two numbers and what is said for the sign between them.
void ReadPair(int speaker, ElistMorph& a, ElistMorph& b, const char* between)
{
    SayChinese(speaker, &a);
    Say(a.next, between, pos::NBU);
    SayChinese(speaker, &b);
}
void ReadScore(int speaker, ElistMorph& a, ElistMorph& b) { ReadPair(speaker, a, b, "d@/"); }
void ReadWithSlash(int speaker, ElistMorph& a, ElistMorph& b) { ReadPair(speaker, a, b, "/s_Lr@s+/"); }
void ReadMonthAndDay(int speaker, ElistMorph& a, ElistMorph& b) { ReadPair(speaker, a, b, "w^L/"); }

// 4/5 of a film is 오 점 만점에 사.
void ReadPoints(int speaker, ElistMorph& a, ElistMorph& b)
{
    ReadPair(speaker, a, b, "z^M/maNz^me/");
    std::swap(a.phones, b.phones);
}

// 3/4 is 사분의 삼.
void ReadFraction(int speaker, ElistMorph& a, ElistMorph& b)
{
    ReadPair(speaker, a, b, "bune/");
    std::swap(a.phones, b.phones);
}

// 3-5: from 3 to 5
void ReadRange(int speaker, ElistMorph& a, ElistMorph& b)
{
    Say(&a, ReadNumber(speaker, a, nullptr, nullptr, kInExpression));
    Say(a.next, "es^/");
    Say(&b, ReadNumber(speaker, b, nullptr, nullptr, kInExpression));
}

void ReadCallNumber(int speaker, ElistMorph* area, ElistMorph& exchange, ElistMorph& line)
{
    if (area)
    {
        SayDigits(speaker, area);
        Say(area->next, speaker == 8 ? PauseAfter(*area) : ";", pos::NN0);
    }
    SayDigits(speaker, &exchange);
    Say(exchange.next, speaker == 0 || speaker == 10 ? "e;" : PauseAfter(exchange), pos::NN0);
    SayDigits(speaker, &line);

    // Another line of the same house: 123-4567~9
    constexpr std::size_t kLongestLine = 4;
    ElistMorph* const sign = line.next;
    ElistMorph* const other = sign ? sign->next : nullptr;
    if ((IsText(sign, "/") || IsTilde(sign)) && IsPlain(other) && other->text.size() <= kLongestLine)
    {
        Say(sign, IsText(sign, "/") ? ";" : "es^/", pos::NN0);
        SayDigits(speaker, other);
    }
}

// "(" with an area code, ")", exchange, "-" and line
void ReadBracketedCallNumber(int speaker, ElistMorph& opening, ElistMorph& area)
{
    Say(&opening, "");
    ElistMorph* const exchange = IsText(area.next, ")") ? area.next->next : nullptr;
    if (exchange && IsText(exchange->next, "-") && exchange->next->next)
        ReadCallNumber(speaker, &area, *exchange, *exchange->next->next);
}

void ReadResidentNumber(int speaker, ElistMorph& birthday)
{
    SayDigits(speaker, &birthday);
    Say(birthday.next, speaker == 8 ? PauseAfter(birthday) : ";", pos::NN0);
    SayDigits(speaker, birthday.next->next);
}

bool ReadJuminID(int speaker, ElistMorph& birthday)
{
    const ElistMorph* const serial = birthday.next->next;
    const std::string_view digits = birthday.text;
    if (!IsPlain(&birthday) || digits.size() != 6 || !IsPlain(serial) || serial->text.size() != 7 ||
        serial->text[0] < '1' || serial->text[0] > '4')
        return false;
    const int month = ValueOf(digits.substr(2, 2)), day = ValueOf(digits.substr(4));
    if (month < 1 || month > 12 || day < 1 || day > 31)
        return false;
    ReadResidentNumber(speaker, birthday);
    return true;
}

// --- Chains: numbers with one kind of sign between ---

struct Chain
{
    std::vector<ElistMorph*> numbers;

    std::size_t signs() const { return numbers.size() - 1; }
    ElistMorph& operator[](std::size_t i) const { return *numbers[i]; }
    ElistMorph* behind() const { return numbers.back()->next; }

    // The first `count` numbers have neither a comma nor a point.
    bool IsPlainPair() const { return numbers.size() == 2 && IsPlain(numbers[0]) && IsPlain(numbers[1]); }
    bool IsPlainTriple() const
    {
        return numbers.size() == 3 && std::ranges::all_of(numbers, [](const ElistMorph* m) { return IsPlain(m); });
    }
};

Chain FindChain(ElistMorph& first, std::string_view signs, char signClass)
{
    Chain chain{{&first}};
    for (ElistMorph* sign = first.next; sign && signs.find(sign->readingClass) != signs.npos && IsNumber(sign->next);
         sign = sign->next->next)
    {
        sign->readingClass = signClass;
        chain.numbers.push_back(sign->next);
    }
    return chain;
}

// Each number by itself, and `between` for the signs that are read.
void ReadChain(int speaker, const Chain& chain, char mode, const char* between, int signPos = -1)
{
    for (std::size_t i = 0; i < chain.numbers.size(); ++i)
    {
        ElistMorph& number = chain[i];
        Say(&number, ReadNumber(speaker, number, nullptr, nullptr, mode));
        if (i < chain.signs())
            Say(number.next, number.next->readingClass == kSilent ? "" : between, signPos);
    }
}

// --- 12:30 ---

bool IsNumberColonPattern(int speaker, ElistMorph& first)
{
    const Chain chain = FindChain(first, ":", kColon);
    if (chain.signs() == 0)
        return false;
    if (chain.IsPlainPair())
    {
        ElistMorph& a = chain[0];
        ElistMorph& b = chain[1];
        const bool hasZero = (a.text.size() == 2 && a.text[0] == '0') || b.text.starts_with('0');
        if (IsTime(a.text, b.text) && (hasZero || sys_opt_colon == 1) && !IsClass(b.next, 'N'))
        {
            ReadTimeNumber(speaker, a, b, nullptr);
            return true;
        }
        if (sys_opt_colon == 2)
        {
            ReadScore(speaker, a, b);
            return true;
        }
        constexpr std::size_t kLong = 3;
        if (sys_opt_colon == 0 || (a.text.size() > kLong && b.text.size() > kLong))
            a.next->readingClass = kSilent;
    }
    else if (chain.IsPlainTriple() && IsTime3(chain[0].text, chain[1].text, chain[2].text))
    {
        ReadTimeNumber(speaker, chain[0], chain[1], &chain[2]);
        return true;
    }
    ReadChain(speaker, chain, kInExpression, "d@/");
    return true;
}

// --- 12/25 ---

// 8/5(월), 8.5(월)
bool IsBeforeWeekday(const ElistMorph& day)
{
    const ElistMorph* const weekday = IsText(day.next, "(") ? day.next->next : nullptr;
    return IsOneOf(weekday, "월,화,수,목,금,토,일"_ks) && IsText(weekday->next, ")");
}

// The noun that something is said of: 확률은, or 확률 by itself.
const ElistMorph* TopicOf(const ElistMorph* before) { return IsOneOf(before, "은,는,이,가,도"_ks) ? before->prev : before; }

// 5/6에 만나자, 5/5는 어린이날 and 3/8은 여성의 날, but 1/3에 불과하다 and 2/3는 찬성했다
bool IsDateByParticle(const ElistMorph& month, const ElistMorph& day)
{
    constexpr int kUsualPart = 5, kTenth = 10;
    const ElistMorph* const particle = day.next;
    if (IsText(particle, "에"_ks))
        return !IsOneOf(particle->nextInSentence, "불과,불과하,달하,해당,해당하,그치,이르,육박,육박하,못,가깝"_ks);
    const int value = ValueOf(day.text);
    return IsOneOf(particle, "까지,부터"_ks) || (IsOneOf(particle, "은,는"_ks) && ((value > kUsualPart && value != kTenth) || ValueOf(month.text) >= value));
}

// What stands behind the numbers tells a date.
bool ReadSlashDate(int speaker, ElistMorph& month, ElistMorph& day)
{
    ElistMorph* const behind = day.next;
    if (IsBeforeWeekday(day))
    {
        ReadDateNumber(speaker, nullptr, month, day);
        return true;
    }
    if (IsText(behind, "일"_ks))
    {
        ReadMonthAndDay(speaker, month, day);
        return true;
    }
    if (IsDateByParticle(month, day))
    {
        ReadDateNumber(speaker, nullptr, month, day);
        return true;
    }
    if (!IsText(behind, "~") && !IsText(behind, "-"))
        return false;
    if (IsText(behind, "-"))
        Say(behind, "es^/");
    ElistMorph* const other = behind->next;
    ElistMorph* const otherDay = IsNumber(other) && IsClass(other->next, '/') && IsNumber(other->next->next)
        ? other->next->next : nullptr;
    if (otherDay && IsValidMonthDay(other->text, otherDay->text))
    {
        ReadMonthAndDay(speaker, month, day);
        ReadDateNumber(speaker, nullptr, *other, *otherDay);
    }
    else if (IsPlain(other))
    {
        ReadMonthAndDay(speaker, month, day);
        SayChinese(speaker, other, "iL");
    }
    else
        ReadDateNumber(speaker, nullptr, month, day);
    return true;
}

// 산 12-3번지, 옥천리 12/3
bool IsAddress(const ElistMorph* before)
{
    constexpr std::size_t kShort = 3;
    if (!before || before->text.size() <= kShort)
        return false;
    const std::string_view text = before->text;
    return text.ends_with("번지"_ks) || IsListed(text.substr(text.size() - 2), "군,읍,면,동,리"_ks);
}

bool IsFraction(const ElistMorph* before, const ElistMorph& a, const ElistMorph& b)
{
    if (IsClass(before, 'N') || a.text.starts_with('0') || b.text.starts_with('0'))
        return false;
    const std::size_t longest = std::max(a.text.size(), b.text.size());
    const bool isProper = ValueOf(a.text) < ValueOf(b.text);
    if (longest == 1)
        return isProper;
    if (longest == 2 && isProper && IsOneOf(b.next, "달러,원"_ks))
        return true;
    return IsListed(b.text, "10,100,1000") && a.text.size() < b.text.size();
}

// 1/2컵, 1/4L, 1/3이, 2/3 이상, 확률은 1/6: words on either side tell that these are parts of something.
bool IsPartOfSomething(const ElistMorph* before, const ElistMorph& last)
{
    const ElistMorph* const behind = last.nextInSentence;
    const auto isListed = [](const std::string& key) { return GetPronNBUFeature(key) == kChineseCounter; };
    const ElistMorph* const topic = TopicOf(before);
    return IsPos(behind, pos::NBU) || IsPos(behind, pos::SU) || (behind && IsParticle(behind->pos)) || (IsClass(behind, 'E') && IsUnit(*behind)) ||
           (behind && isListed("/+" + behind->text)) || (topic && isListed(topic->text + "+/_NBU"));
}

bool IsNumberSlashPattern(int speaker, ElistMorph& first, ElistMorph* before)
{
    const Chain chain = FindChain(first, "/", kSlash);
    if (chain.signs() == 0)
        return false;
    if (chain.IsPlainPair())
    {
        ElistMorph& a = chain[0];
        ElistMorph& b = chain[1];
        if (IsText(b.nextInSentence, "분기"_ks))
        {
            a.next->readingClass = kSilent;
            return false;
        }
        const ElistMorph* const topic = TopicOf(before);
        const bool hasZero = (a.text.size() == 2 && a.text[0] == '0') || b.text.starts_with('0');
        constexpr int kSmall = 99;
        if (IsValidMonthDay(a.text, b.text, true, true) || hasZero || sys_opt_slash == 1)
            ReadDateNumber(speaker, nullptr, a, b);
        else if (IsValidMonthDay(a.text, b.text) && ReadSlashDate(speaker, a, b))
            ;
        else if ((IsOneOf(topic, "별점,평점,점수,만족도"_ks) || IsText(b.next, "점"_ks)) && IsListed(b.text, "5,10,100"))
            ReadPoints(speaker, a, b);
        else if (IsText(b.nextInSentence, "박자"_ks) || (!IsAddress(before) && IsFraction(before, a, b) && IsPartOfSomething(before, b)))
            ReadFraction(speaker, a, b);
        else if (!IsAddress(before) && IsValidMonthDay(a.text, b.text))
            ReadDateNumber(speaker, nullptr, a, b);  // 3/5 마감
        else if (IsOneOf(topic, "혈압,월세,보증금"_ks))
            ReadPair(speaker, a, b, "e/");  // 120에 80
        else if (IsAddress(before) || ValueOf(a.text) <= kSmall || ValueOf(b.text) <= kSmall)
            ReadWithSlash(speaker, a, b);
        else if (IsFraction(before, a, b) || sys_opt_slash == 2)
            ReadFraction(speaker, a, b);
        else
            ReadChain(speaker, chain, kInExpression, "/");
        return true;
    }
    if (chain.IsPlainTriple() && IsDate3(chain[0].text, chain[1].text, chain[2].text))
        ReadDateNumber(speaker, &chain[0], chain[1], chain[2]);
    else
        ReadChain(speaker, chain, kInExpression, "/");
    return true;
}

// --- 3-2 ---

// Words around a score.
bool IsScore(const ElistMorph& b, const ElistMorph* before, const ElistMorph* behind)
{
    const std::string_view DASI_DAE_STR1 = "가볍게,각각,여유,크게"_ks;
    const std::string_view DASI_DAE_STR2 = "패하,물리치,뒤지,지,물리치,누르,이기,꺾,되,달아나,앞서,잡,따,마치,맞서,짜릿하,끝나,비기,따내,내주,가져오"_ks;
    const std::string_view DASI_DAE_STR3 = "일축,완패,완파,완승,제압,승리,대승,역전,역전패,역전승,압도,격파,유리,패배,무승부,"
                                           "대파,연장,동점,균형,세트"_ks;
    const std::string_view DASI_DAE_STR4 = "볼카운트,스코어"_ks;
    const std::string_view DASI_DAE_STR5 = "세트,게임"_ks;
    if (b.next && !IsText(b.next, ",") &&
        (IsOneOf(behind, DASI_DAE_STR1) || IsOneOf(behind, DASI_DAE_STR3) ||
         (IsOneOf(behind, DASI_DAE_STR2) && (IsPos(behind, pos::PAA) || IsPos(behind, pos::PVG)))))
        return true;
    // Headlines leave the particle out: 토트넘 3-1 승리
    if (IsOneOf(behind, "승,승리,패,패배,무승부,역전승,역전패,완승,완패,대승,대패,신승,석패"_ks))
        return true;
    // 한국 3-2 일본, but 역삼동 3-2 한빛빌라
    if (!b.next && IsPos(before, pos::NQ) && IsPos(behind, pos::NQ) && !IsAddress(before) && !before->text.ends_with("로"_ks) && !before->text.ends_with("길"_ks))
        return true;
    return (IsPos(behind, pos::NN) && IsOneOf(behind->next, DASI_DAE_STR5)) || IsOneOf(before, DASI_DAE_STR4);
}

// 세네 개
bool ReadNeighbours(int speaker, ElistMorph& a, ElistMorph& b)
{
    const int first = ValueOf(a.text);
    if (first > 9 || ValueOf(b.text) != first + 1)
        return false;
    Say(&a, ReadNumber(speaker, a, nullptr, nullptr, kNative));
    Say(a.next, "");
    Say(&b, ReadNumber(speaker, b, nullptr, nullptr, kNative));
    return true;
}

// 3-4개, 10-20명. False when nothing behind them is counted.
bool ReadBetweenNumber(int speaker, ElistMorph& a, ElistMorph& b)
{
    if ((IsPlain(&a) && a.text.starts_with('0')) || (IsPlain(&b) && b.text.starts_with('0')))
        return false;
    if (!IsPlain(&a) || !IsPlain(&b))
    {
        ReadRange(speaker, a, b);
        return true;
    }
    constexpr std::size_t kLong = 4;
    const ElistMorph* const counter = b.next;
    const bool isCounted = IsPos(counter, pos::NBU) || IsPos(counter, pos::SU) || IsText(counter, "여"_ks) ||
                           (IsPos(counter, pos::F) && counter->phones && counter->text.size() <= kLong);
    if (!isCounted || a.text.size() > kLong || b.text.size() > kLong)
        return false;

    if (IsPos(counter, pos::NBU) && IsNativeCounter(*counter) && ReadNeighbours(speaker, a, b))
        return true;
    // 1998-99 ends with 1999. 101-1203호 is the number of a flat.
    const std::size_t shown = a.text.size() == kLong && b.text.size() <= 2 ? b.text.size() : a.text.size();
    const bool isRising = ValueOf(std::string_view(a.text).substr(a.text.size() - shown)) < ValueOf(b.text);
    Say(&a, ReadNumber(speaker, a, nullptr, nullptr, kInExpression));
    Say(a.next, isRising && !IsOneOf(counter, "호,번지"_ks) ? "es^/" : "/dasi/");
    Say(&b, ReadNumber(speaker, b, nullptr, nullptr, kInExpression));
    return true;
}

bool IsNumberDashPattern(int speaker, ElistMorph& first, ElistMorph* before, ElistMorph* behind)
{
    const bool isUnderscore = IsClass(first.next, '_');
    const Chain chain = FindChain(first, "-_", kDash);
    if (chain.signs() == 0)
        return false;
    const auto isCode = [](const ElistMorph* m) { return m->text.size() > 1 && m->text.starts_with('0'); };
    const bool areDigits = chain.signs() >= 2 || std::ranges::any_of(chain.numbers, isCode) ||
                           (isUnderscore && IsPlain(&chain[0]) && IsPlain(&chain[1]));
    ElistMorph* const counter = chain.behind();
    if (chain.IsPlainPair())
    {
        ElistMorph& a = chain[0];
        ElistMorph& b = chain[1];
        const bool isCounted = IsPos(counter, pos::NBU);
        if (ReadJuminID(speaker, a))
            return true;
        if (IsPhonenum(a.text, b.text) && (!isCounted || IsText(counter, "번"_ks)))
        {
            ReadCallNumber(speaker, nullptr, a, b);
            return true;
        }
        if (IsScore(b, before, behind))
        {
            ReadScore(speaker, a, b);
            return true;
        }
        const bool isCountedTwice = IsPos(before, pos::NBU) && counter && before->text == counter->text;
        if (isCountedTwice || IsClass(counter, 'N'))
        {
            ReadRange(speaker, a, b);
            return true;
        }
    }
    else if (chain.IsPlainTriple())
    {
        if (IsFirstCallNum(chain[0].text) && IsPhonenum(chain[1].text, chain[2].text))
        {
            ReadCallNumber(speaker, &chain[0], chain[1], chain[2]);
            return true;
        }
        if (IsDate3(chain[0].text, chain[1].text, chain[2].text))
        {
            ReadDateNumber(speaker, &chain[0], chain[1], chain[2]);
            return true;
        }
    }
    if (chain.signs() == 1 && ReadBetweenNumber(speaker, chain[0], chain[1]))
        return true;
    if (areDigits)
        ReadChain(speaker, chain, kAsDigits, isUnderscore ? ";" : "e;", pos::NN0);
    else
        ReadChain(speaker, chain, kInExpression, "dasi/");
    return true;
}

// --- 2010.12.25 ---

// 24.12.25: with two digits each it is no version. '24.1.5 has a mark.
bool IsShortDate(const Chain& chain)
{
    const bool isMarked = IsOneOf(chain[0].prev, "',‘,’"_ks);
    return chain[0].text.size() == 2 && IsValidMonthDay(chain[1].text, chain[2].text, !isMarked, !isMarked);
}

bool IsNumberPointPattern(int speaker, ElistMorph& first)
{
    const Chain chain = FindChain(first, ".", kPoint);
    if (chain.signs() == 0)
        return false;
    if (chain.IsPlainTriple() && (IsDate3(chain[0].text, chain[1].text, chain[2].text) || IsShortDate(chain)))
        ReadDateNumber(speaker, &chain[0], chain[1], chain[2]);
    else
        ReadChain(speaker, chain, kAsDigits, "z^M");
    return true;
}

// --- 800101-1234567, found before the analysis ---

bool IsNumberSpecialPattern(int speaker, ElistMorph& birthday, char mode)
{
    ElistMorph* const serial = birthday.next->next;
    if (mode != mode::ResidentNumber || !serial)
        return false;
    ReadResidentNumber(speaker, birthday);
    if (serial->text.size() != 7)
        Say(serial->next, "");
    return true;
}

// --- A number alone ---

bool IsEngNumber(const ElistMorph& number, const ElistMorph* before)
{
    if (!before || number.text.size() != 1)
        return false;
    const bool isLetter = IsPos(before, pos::F) && IsClass(before, 'E') && before->text.size() == 1 && before->next == &number;
    return isLetter || GetPronNBUFeature(before->text + "-") == kEnglishCounter;
}

// MP3, 4G and the like.
bool IsInEnglishName(const ElistMorph& number, const ElistMorph* before, const ElistMorph* behind)
{
    if (IsPos(before, pos::F) && IsClass(before, 'E') && IsOneOf(before, "mp,MP,POP,IPv"))
        return true;
    if (!IsClass(behind, 'E'))
        return false;
    const bool isShared = behind->text.size() == 6 && std::ranges::equal(behind->text, std::string_view("shared"), {},
                                                                         [](char c) { return static_cast<char>(c | 0x20); });
    return IsText(behind, "G") || (number.text == "3" && IsText(behind, "gp")) || (number.text == "4" && isShared);
}

// 119에 신고, but 119명
bool IsEmergencyNumber(std::string_view digits, const ElistMorph* behind)
{
    const bool counts = (IsPos(behind, pos::NBU) && !IsText(behind, "번"_ks)) || IsPos(behind, pos::SU);
    return behind && !counts && IsListed(digits, "112,113,114,119") &&
           (!behind->nextInSentence || IsText(behind, ",") || IsClass(behind, 'K') || IsClass(behind, '[') ||
            IsClass(behind, 'E') || behind->text.starts_with("님"_ks));
}

// 인증번호는 [482913], (우) 13561, 제품번호 SM-G991N: digits that count nothing.
bool IsCodeNumber(const ElistMorph& number, const ElistMorph* behind)
{
    constexpr std::size_t kShortest = 4;
    const auto isLatin = [](const ElistMorph* m) { return IsPos(m, pos::F); };
    const bool isAmongLetters = isLatin(number.next) || isLatin(number.prev);
    if (!IsPlain(&number) || (number.text.size() < kShortest && !isAmongLetters) || IsPos(behind, pos::NBU) || IsPos(behind, pos::SU) || IsPos(behind, pos::NN))
        return false;
    // What is written together with a code is a particle, the copula or a sign: 전화번호 3000여 개
    if (number.next && !isLatin(number.next) && !IsParticle(number.next->pos) && number.next->pos != pos::JP && !IsSign(number.next->pos))
        return false;
    const auto isOfCode = [&number](const ElistMorph& m) { return m.eojeol == number.eojeol && (m.pos == pos::F || m.pos == pos::NN); };
    const ElistMorph* before = number.prevInSentence;
    while (before && (isOfCode(*before) || IsSign(before->pos) || IsParticle(before->pos)))
        before = before->prevInSentence;
    const bool isAfterPlaces = IsText(before, "자리"_ks) && (!behind || IsSign(behind->pos) || behind->pos == pos::JP);  // not 이 자리에 5000 관중
    return before && (isAfterPlaces || before->text.ends_with("번호"_ks) || IsOneOf(before, "코드,암호,비번,우,끝자리,앞자리,뒷자리,생년월일"_ks));
}

// The key of a counter's own reading behind a word.
std::string CounterBehind(const std::string& word, const ElistMorph& counter)
{
    return counter.pos < 0 ? std::string() : word + "+" + counter.text + "_" + PosName[counter.pos];
}

// What stands on both sides of 3번. 1번, 2번 and 3번 in a row share it.
struct Neighbours
{
    const ElistMorph* before;
    const ElistMorph* behind;
    bool areOfRow = false;
};

Neighbours NeighboursOf(const ElistMorph* before, const ElistMorph& counter)
{
    Neighbours found = {before, counter.nextInSentence};
    const auto isLink = [&](const ElistMorph* m) { return (IsText(m, ",") || IsOneOf(m, "과,이랑,하고"_ks)) && IsText(m->prev, counter.text) && m->prev->prev; };
    for (; isLink(found.before); found.areOfRow = true)
        found.before = found.before->prev->prev->prevInSentence;
    const auto isLinked = [&](const ElistMorph* number) { return IsNumber(number) && IsText(number->next, counter.text); };
    for (; IsText(found.behind, ",") && isLinked(found.behind->nextInSentence); found.areOfRow = true)
        found.behind = found.behind->nextInSentence->next->nextInSentence;
    return found;
}

// A number may name one of several: 3번 문제, 기호 3번, 성경 3장. It counts in 하루 3번, 우승은 3번 and 벨을 3번 누르다.
bool IsNamed(const ElistMorph* previous, const ElistMorph& counter)
{
    const auto [before, behind, areOfRow] = NeighboursOf(previous, counter);
    const ElistMorph* const topic = TopicOf(before) == before ? nullptr : TopicOf(before);
    const auto isRead = [&](const ElistMorph* noun, int as) { return noun && GetPronNBUFeature(CounterBehind(noun->text, counter)) == as; };
    const bool isTimes = IsText(&counter, "번"_ks);
    if (IsText(before, "제"_ks))
        return true;
    if (IsOneOf(before, "을,를"_ks) || isRead(before, kNativeCounter) || isRead(topic, kNativeCounter))
        return false;
    if (isRead(before, kChineseCounter) || (behind && behind->pos != pos::JP && GetPronNBUFeature(counter.text + "+" + behind->text) == kChineseCounter))
        return true;
    if (!behind || IsSign(behind->pos) || behind->pos == pos::JP || IsText(behind, "이요"_ks))  // 입구는 3번, 범위는 3장
        return (topic || areOfRow) && (isTimes || isRead(topic, kChineseCounter));
    return isTimes && ((areOfRow && IsPos(behind, pos::NN)) || IsPos(behind, pos::JCS) || (IsPos(behind, pos::NCN) && !isRead(behind, kNativeCounter)));  // 둘 다, 3번이, 3번 세탁기
}

// 세 개, but 삼 원.
bool IsKoreanNumber(const ElistMorph* before, const ElistMorph* behind, std::string_view digits)
{
    if (!behind || IsNamed(before, *behind) || (IsText(before, ",") && before->next) ||
        ((IsText(before, "-") || IsTilde(before)) && IsPos(before->prevInSentence, pos::NN)))
        return false;
    const int value = ValueOf(digits);
    const bool isHour = IsOneOf(behind, "시,시반"_ks);
    if ((IsText(behind, "시"_ks) && value > 12) || (IsText(behind, "시간"_ks) && value > 23) ||
        (!IsText(behind, "살"_ks) && value > 98))
        return false;
    const ElistMorph* const counted = behind->nextInSentence;
    if (IsText(behind, "번"_ks) && IsText(before, ",") && IsNumber(before->prev))
        return false;
    // 2대 1로, but 차 2대 100만 원
    if (IsText(behind, "대"_ks) && IsPos(counted, pos::NN) && (!counted->next || IsParticle(counted->next->pos)) && !IsPos(counted->nextInSentence, pos::NBU))
        return false;
    // 5장 12절 of a book, but 표 5장
    if (IsText(behind, "장"_ks) && IsPos(counted, pos::NN) && IsText(counted->next, "절"_ks))
        return false;
    // 10대와 20대: people of that age, but 차 20대
    if (IsText(behind, "대"_ks) && value >= 10 && value % 10 == 0 && !IsPos(before, pos::NCN))
        return false;
    return (isHour && value < 13) || IsNativeCounter(*behind);
}

// 2024.8.5 ~ 8.9, 2024.8.5(월) ~ 8.9(금)
bool EndsDates(const ElistMorph& last)
{
    const ElistMorph* m = IsTilde(last.prevInSentence) ? last.prevInSentence->prevInSentence : nullptr;
    for (int i = 0; i < 3 && m && (i > 0 || IsText(m, ")")); ++i)
        m = m->prev;  // the weekday and its brackets
    const auto before = [](const ElistMorph* number) { return number && IsText(number->prev, ".") ? number->prev->prev : nullptr; };
    const ElistMorph* const month = before(m);
    const ElistMorph* const year = before(month);
    return year && IsDate3(year->text, month->text, m->text);
}

// 8.5, of which other words tell that it is a date
bool IsDate(const ElistMorph& number)
{
    const std::size_t point = number.text.find('.');
    return point != std::string::npos && IsValidMonthDay(number.text.substr(0, point), number.text.substr(point + 1)) &&
           (IsBeforeWeekday(number) || EndsDates(number));
}

std::string ReadDate(int speaker, std::string_view number)
{
    const std::size_t point = number.find('.');
    std::string phones = ReadChineseNumber1(speaker, number.substr(0, point));
    AppendPTSymbol(phones, "w^L/");
    std::string day = ReadChineseNumber1(speaker, number.substr(point + 1));
    AppendPTSymbol(day, "iL");
    return phones + day;
}

// 6.3 대선, 4.15 총선
std::string ReadElection(int speaker, std::string number)
{
    std::erase(number, '.');
    return ReadNumber_OneByOne(speaker, number, Zero::Gong);
}

std::string ReadDecimal(int speaker, std::string_view number)
{
    const std::size_t point = std::min(number.find('.'), number.size());
    std::string phones = ReadChineseNumber1(speaker, number.substr(0, point));
    AppendPTSymbol(phones, "z^M/");
    AppendPTSymbol(phones, ReadNumber_OneByOne(speaker, number.substr(std::min(point + 1, number.size())), Zero::Yeong));
    return phones;
}

// What a counter asks for; looked up when first needed.
void FindCounterFeature(const ElistMorph& number, const ElistMorph* before, ElistMorph& counter)
{
    if (counter.pronunciationFeature != 0 || counter.pos < 0)
        return;
    const std::string key = counter.text + "_" + PosName[counter.pos];
    // What is written together with a number counts, also where it has another tag: 1~2시간
    if (counter.pos == pos::NBU || (counter.pos == pos::NCN && counter.prev == &number))
        counter.pronunciationFeature = GetPronNBUFeature(counter.text);
    if (counter.pronunciationFeature == 0)
        counter.pronunciationFeature = GetPronNBUFeature(key);
    if (counter.pronunciationFeature == 0 && before && before->eojeol != number.eojeol)
        counter.pronunciationFeature = GetPronNBUFeature(CounterBehind(before->text, counter));
}

// Without commas, nor the zero of 09시 05분.
std::string DigitsToSay(const ElistMorph& number, const ElistMorph* behind)
{
    std::string digits = WithoutCommas(number.text);
    if (digits.size() == 2 && digits[0] == '0' && IsPos(behind, pos::NBU) && IsOneOf(behind, "월,일,시,분,초"_ks))
        digits.erase(0, 1);
    return digits;
}

std::string ReadCode(int speaker, ElistMorph& number, std::string_view digits)
{
    number.pos = pos::NN0;
    return ReadNumber_OneByOne(speaker, digits, Zero::Gong);
}

// Where the mode settles it.
std::optional<std::string> ReadInMode(int speaker, ElistMorph& number, const std::string& digits, ElistMorph* before, char mode)
{
    constexpr std::size_t kLongestAmount = 2;  // of a car: 십이 가 삼 사 오 육

    const bool isCode = digits.starts_with('0');
    const std::string pause = before && before->next ? "/" : "";
    switch (mode)
    {
    case kAsDigits:
        if (IsPlain(&number))
            return ReadCode(speaker, number, digits);
        [[fallthrough]];
    case kInExpression:
        return isCode ? ReadCode(speaker, number, digits) : ReadChineseNumber1(speaker, digits);
    case kNative:
        return ReadKoreanNumber(speaker, digits);
    case mode::Digits:
        number.pos = pos::NN0;
        return pause + ReadChineseNumber3(digits, Zero::Gong);
    case mode::CarNumber:
        return isCode || digits.size() != kLongestAmount ? ReadCode(speaker, number, digits) : ReadChineseNumber1(speaker, digits);
    case mode::PhoneNumber:
        if (!before || !before->text.starts_with('('))
            return {};
        ReadBracketedCallNumber(speaker, *before, number);
        return number.phones.value_or("");
    case mode::NativeNumber:
        return pause + ReadKoreanNumber2(speaker, digits);
    default:
        return {};
    }
}

bool IsSaidInEnglish(const ElistMorph& number, const ElistMorph* before, const ElistMorph* behind, char mode)
{
    if (!IsPlain(&number))
        return false;
    const bool isFactor = IsText(before, "x") && before->phones == "gopagi" && IsPlain(before->prevInSentence);
    return IsInEnglishName(number, before, behind) ||
           (IsEngNumber(number, before) && mode != mode::FileName && mode != mode::FileExtension && !isFactor);
}

// By what it counts.
std::string ReadBefore(int speaker, const ElistMorph& number, const std::string& digits, const ElistMorph* before, ElistMorph& counter)
{
    FindCounterFeature(number, before, counter);
    if (IsKoreanNumber(before, &counter, digits))
    {
        if (digits == "1" && IsText(&counter, "번째"_ks))
            return "c^T";  // 첫 번째
        if (IsClass(before, 'N') || (IsText(&counter, "페이지"_ks) && IsPos(&counter, pos::NBU)))
            return ReadChineseNumber1(speaker, digits);
        return ReadKoreanNumber(speaker, digits, counter.pronunciationFeature == kNativeCounterTo99 ? NativeUpTo::NinetyNine : NativeUpTo::TwentyNine);
    }
    if (counter.pronunciationFeature == kEnglishCounter)
        return ReadEnglishCardinal1(digits);
    if (counter.pronunciationFeature == kDigitCounter)
        return ReadNumber_OneByOne(speaker, digits, Zero::Gong);

    const bool isMoney = IsText(&counter, "원"_ks);
    const bool isRoad = IsText(&counter, "번"_ks) && IsOneOf(counter.nextInSentence, "국도,지방"_ks);
    if (speaker != 10 && IsText(&counter, "자"_ks))
        return ReadKoreanNumber(speaker, digits);
    const bool isSlurred = (isMoney && (speaker == 0 || speaker == 10)) || (isRoad && speaker == 10);
    return ReadChineseNumber1(speaker, digits, isSlurred ? ChineseStyle::Slurred : ChineseStyle::Careful);
}

// --- Numbers of two morphemes ---

// 3,500천, and what is too long for one morpheme
bool IsLongNumberPattern(int speaker, ElistMorph& first, char mode)
{
    constexpr std::size_t kLongestToken = 24;

    ElistMorph& rest = *first.next;
    if (mode == mode::Digits || mode == mode::CarNumber || mode == mode::NativeNumber)
        return false;
    if (IsClass(&first, '1') && IsClass(&rest, 'N') && IsText(&rest, "천"_ks))
    {
        Say(&first, "");
        Say(&rest, ReadChineseNumber1(speaker, WithoutCommas(first.text) + "000"));
        return true;
    }
    if (!IsPlain(&first) || first.text.size() != kLongestToken || !IsPlain(&rest))
        return false;
    SayDigits(speaker, &first);
    Say(&rest, "/" + ReadNumber_OneByOne(speaker, rest.text, Zero::Gong), pos::NN0);
    return true;
}

// 3, 4시쯤 is 세네 시쯤. 1, 2번 문제 are two problems, and 1, 2권 two books.
bool IsNumberCommaPattern(int speaker, ElistMorph& first)
{
    ElistMorph* const second = first.next->nextInSentence;
    ElistMorph* const counter = IsPlain(second) ? second->next : nullptr;
    if (!IsPlain(&first) || !counter || IsText(first.prevInSentence, "제"_ks) || IsText(first.prevInSentence, ","))
        return false;
    FindCounterFeature(*second, nullptr, *counter);
    const bool countsOnly = counter->pronunciationFeature == kNativeCounterTo99 && !IsOneOf(counter, "권,번째"_ks);
    return (countsOnly || IsOneOf(counter, "시,시간,달,잔"_ks)) && ReadNeighbours(speaker, first, *second);
}

// 1~2시간 is 한두 시간, 3~5명 세 명에서 다섯 명. Others are read one by one: 5~10분
bool IsNumberTildePattern(int speaker, ElistMorph& first)
{
    ElistMorph* const last = first.next->next;
    ElistMorph* const counter = IsNumber(last) ? last->next : nullptr;
    if (!IsPlain(&first) || !IsPlain(last) || !counter)
        return false;
    FindCounterFeature(*last, nullptr, *counter);
    if (!IsKoreanNumber(first.prevInSentence, counter, first.text))
        return false;
    if (ReadNeighbours(speaker, first, *last))
        return true;
    Say(&first, ReadBefore(speaker, first, first.text, nullptr, *counter));
    Say(first.next, ReadKoreanByRule(C2ToN(counter->text + std::string("에서"_ks)), -1) + "/", pos::NBU);
    Say(last, ReadBefore(speaker, *last, last->text, nullptr, *counter));
    return true;
}

}

bool ReadNumberPattern(int speaker, ElistMorph& number, char mode, ElistMorph* before, ElistMorph* behind)
{
    if (!number.next)
        return false;
    if (IsNumberSpecialPattern(speaker, number, mode))
        return true;
    switch (number.next->readingClass)
    {
    case ':': return IsNumberColonPattern(speaker, number);
    case '/': return IsNumberSlashPattern(speaker, number, before);
    case '_':
    case '-': return IsNumberDashPattern(speaker, number, before, behind);
    case '.': return IsNumberPointPattern(speaker, number);
    case ',': return IsNumberCommaPattern(speaker, number);
    default: return IsTilde(number.next) ? IsNumberTildePattern(speaker, number) : IsLongNumberPattern(speaker, number, mode);
    }
}

std::string ReadNumber(int speaker, ElistMorph& number, ElistMorph* before, ElistMorph* behind, char mode)
{
    const std::string digits = DigitsToSay(number, behind);
    if (digits.find('.') != digits.npos)
        return IsDate(number)                                                ? ReadDate(speaker, digits)
            : IsOneOf(number.nextInSentence, "대선,총선,지방,지방선거"_ks) ? ReadElection(speaker, digits)
                                                                             : ReadDecimal(speaker, digits);
    if (std::optional<std::string> phones = ReadInMode(speaker, number, digits, before, mode))
        return *phones;
    if (IsEmergencyNumber(digits, behind) || IsCodeNumber(number, behind))
        return ReadCode(speaker, number, digits);
    if (IsSaidInEnglish(number, before, behind, mode))
        return ReadEnglishCardinal1(digits);
    if (digits == "0")
        return ReadNumber_OneByOne(speaker, digits, Zero::Yeong);
    if (digits.starts_with('0') || mode == mode::Numbered || mode == mode::FileName || mode == mode::Address)
        return ReadCode(speaker, number, digits);
    return behind ? ReadBefore(speaker, number, digits, before, *behind) : ReadChineseNumber1(speaker, digits);
}

std::string ReadNumberSimple(int speaker, const ElistMorph& number, std::string_view prefix)
{
    const std::string digits = WithoutCommas(number.text);
    std::string phones(prefix);
    AppendPTSymbol(phones, digits.find('.') != digits.npos ? ReadDecimal(speaker, digits) : ReadChineseNumber1(speaker, digits));
    return phones;
}

void ReadTimeNumberSimple(int speaker, ElistMorph& hour, std::string_view suffix)
{
    ReadHour(speaker, hour);
    ElistMorph* const minute = hour.next ? hour.next->next : nullptr;
    const bool isFullHour = !minute || minute->text == "00";
    Say(hour.next, isFullHour ? "si" : "si/", pos::NBU);
    if (!minute)
        return;
    if (isFullHour)
        Say(minute, std::string(suffix));
    else
        SayChinese(speaker, minute, std::string("buN").append(suffix));
}

}
