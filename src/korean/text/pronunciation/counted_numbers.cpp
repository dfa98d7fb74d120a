#include "korean/text/pronunciation/counted_numbers.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/ktagger/tags.h"
#include "korean/text/pronunciation/dictionaries.h"
#include "korean/text/pronunciation/junctions.h"
#include "korean/text/pronunciation/number_patterns.h"
#include "korean/text/pronunciation/number_shapes.h"
#include "korean/text/pronunciation/numerals.h"
#include "korean/text/types/reading_modes.h"

#include <algorithm>
#include <optional>

namespace qlv::korean {

bool IsTilde(const ElistMorph* m) { return IsText(m, "~") || IsText(m, "∼"_ks); }

bool IsBeforeWeekday(const ElistMorph& day)
{
    const ElistMorph* const weekday = IsText(day.next, "(") ? day.next->next : nullptr;
    return IsOneOf(weekday, "월,화,수,목,금,토,일"_ks) && IsText(weekday->next, ")");
}

const ElistMorph* TopicOf(const ElistMorph* before) { return IsOneOf(before, "은,는,이,가,도"_ks) ? before->prev : before; }

namespace {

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

}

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

}
