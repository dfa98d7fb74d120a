#include "korean/text/pronunciation/number_patterns.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/counted_numbers.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/foreign_words.h"
#include "korean/text/pronunciation/junctions.h"
#include "korean/text/pronunciation/letter_code.h"
#include "korean/text/pronunciation/letter_to_sound.h"
#include "korean/text/pronunciation/morphemes.h"
#include "korean/text/pronunciation/number_shapes.h"
#include "korean/text/pronunciation/numerals.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <vector>

namespace qlv::korean {

int sys_opt_colon = 1;
int sys_opt_slash = 2;

namespace {

// What the class of a sign becomes when it stands between numbers.
enum : char
{
    kJoinedByColon = 'c',
    kJoinedBySlash = 's',
    kJoinedByDash = 'd',
    kJoinedByPoint = 'p',
    kSilent = 'x',
};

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
    const Chain chain = FindChain(first, ":", kJoinedByColon);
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
    const Chain chain = FindChain(first, "/", kJoinedBySlash);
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
    const Chain chain = FindChain(first, "-_", kJoinedByDash);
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
    const Chain chain = FindChain(first, ".", kJoinedByPoint);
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

void ReadBracketedCallNumber(int speaker, ElistMorph& opening, ElistMorph& area)
{
    Say(&opening, "");
    ElistMorph* const exchange = IsText(area.next, ")") ? area.next->next : nullptr;
    if (exchange && IsText(exchange->next, "-") && exchange->next->next)
        ReadCallNumber(speaker, &area, *exchange, *exchange->next->next);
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
