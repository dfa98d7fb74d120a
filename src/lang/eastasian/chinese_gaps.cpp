#include "lang/eastasian/chinese_gaps.h"

#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/gaps.h"
#include "util/ascii.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>
#include <utility>

namespace qlv::eastasian {
namespace {

constexpr std::string_view kComma = "，";
constexpr std::string_view kDigits = "0123456789";

// A place between two pieces of text, and the tables that tell whether they are phrases.
struct Gap
{
    std::string_view before, behind;
    const frontend::CLexicon& tables;
};

bool EndsWithOneOf(const Gap& gap, ChineseTable table) { return EndsWithOneOf(gap.tables, table, gap.before); }
bool GoesOnWithOneOf(const Gap& gap, ChineseTable table) { return BeginsWithOneOf(gap.tables, table, gap.behind); }
bool GoesOnBehindNumber(const Gap& gap) { return BeginsWithOneOf(gap.tables, kCounted, gap.behind, kNotCounted) || GoesOnWithOneOf(gap, kBehindNumbers); }

// ---- What stands at the edge of a text ----

bool EndsWithLetter(std::string_view text) { return !text.empty() && util::IsAsciiLetter(text.back()); }
bool BeginsWithLetter(std::string_view text) { return !text.empty() && util::IsAsciiLetter(text.front()); }
bool BeginsWithCapital(std::string_view text) { return !text.empty() && util::IsAsciiCapital(text.front()); }

// "3个", "三个", "$3"
bool BeginsWithNumber(std::string_view text) { return BeginsWithDigit(text) || text.starts_with('$') || IsAmong(CharacterAt(text, 0), "一二两兩三四五六七八九十半"); }

std::string_view WithoutLast(std::string_view text, std::string_view characters) { return text.substr(0, text.find_last_not_of(characters) + 1); }
std::string_view WithoutLastBlank(std::string_view text) { return text.substr(0, text.size() - (text.ends_with(' ') ? 1 : 0)); }
std::string_view BehindDigits(std::string_view text) { return text.substr(std::min(text.find_first_not_of(kDigits), text.size())); }
std::string_view BehindChinese(std::string_view text) { return text.substr(CharactersAtBeginning(text) * kCharacter); }

// "12:29"
bool EndsWithTime(std::string_view text)
{
    const std::string_view hour = WithoutLast(text, kDigits);
    return text.size() - hour.size() == 2 && hour.ends_with(':') && EndsWithDigit(hour.substr(0, hour.size() - 1));
}
bool BeginsWithTime(std::string_view text) { return BeginsWithDigit(text) && BehindDigits(text).starts_with(':'); }

// "30元" for "元块": a figure and one of these characters.
bool EndsWithCounted(std::string_view text, std::string_view counters)
{
    return IsAmong(LastCharacter(text), counters) && EndsWithDigit(text.substr(0, text.size() - kCharacter));
}

// "自由座", "台北 13:00": more than what a number counts.
bool BeginsWithThing(std::string_view text)
{
    constexpr std::size_t kThing = 3;  // characters
    const std::size_t size = CharactersAtBeginning(text);
    const std::string_view rest = BehindChinese(text);
    return size >= kThing || (size == kThing - 1 && BeginsWithDigit(rest.substr(rest.starts_with(' ') ? 1 : 0)));
}

// "地點：內湖路"
bool BeginsWithLabel(std::string_view text)
{
    constexpr std::size_t kShortest = 2, kLongest = 5;  // characters
    const std::size_t size = CharactersAtBeginning(text);
    const std::string_view rest = BehindChinese(text);
    return size >= kShortest && size <= kLongest && (rest.starts_with(':') || rest.starts_with("："));
}

// "2.填空题", "2)关闭": what a list goes on with
bool BeginsWithEntry(std::string_view text)
{
    constexpr std::string_view kSigns[] = {".", "．", "、", ")", "）"};
    const std::string_view rest = BehindDigits(text);
    return rest.size() < text.size() && std::ranges::any_of(kSigns, [&](std::string_view sign) { return rest.starts_with(sign) && BeginsWithChinese(rest.substr(sign.size())); });
}

// "6车8E 北京": a letter that names a seat. Others belong to what follows: "3D 打印".
bool EndsWithSeat(std::string_view text)
{
    if (text.empty() || !util::IsAsciiCapital(text.back()))
        return false;
    text.remove_suffix(1);
    return EndsWithDigit(text) && IsAmong(LastCharacter(WithoutLast(text, kDigits)), "车車厢廂排");
}

// "118 g/L 轻度贫血"
bool EndsWithRate(std::string_view text)
{
    const std::string_view number = WithoutLast(text, "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ/");
    return text.substr(number.size()).find('/') != text.npos && EndsWithDigit(WithoutLastBlank(number));
}

// "0912-345-678 陳先生"
bool EndsWithTelephone(std::string_view text)
{
    constexpr std::size_t kLongestOther = 10;
    return text.size() - WithoutLast(text, "0123456789- ").size() > kLongestOther;
}

// ---- Beside numbers, a blank often stands for none at all ----

constexpr std::string_view kMoney = "元块塊蚊", kDates = "年月日号號时時点點";

// "iPhone 15 128G", "小米14 16+512G", "BR198 08:55": the first number belongs to a name.
bool PartsModel(const Gap& gap)
{
    const std::string_view name = WithoutLastBlank(WithoutLast(gap.before, kDigits)), unit = BehindDigits(gap.behind);
    if (EndsWithLetter(name))
        return BeginsWithLetter(unit) || unit.starts_with(':');
    return EndsWithChinese(name) && (unit.starts_with('G') || unit.starts_with('T') || unit.starts_with('+'));
}

// "15:12 4車32號"
bool PartsTimeFromCounted(const Gap& gap) { return EndsWithTime(gap.before) && BeginsWithChinese(BehindDigits(gap.behind)); }

// "0633次 6車" and "15號 自由座", but "5月 3日" and "3个 苹果"
bool PartsNumbered(const Gap& gap)
{
    return (EndsWithCounted(gap.before, "次车車楼樓室座元") && BeginsWithDigit(gap.behind)) ||
           (EndsWithCounted(gap.before, "次车車号號") && BeginsWithThing(gap.behind));
}

// "晚上8點 維園集合", but "8點 開始報名"
bool PartsHour(const Gap& gap)
{
    constexpr std::size_t kPhrase = 3;  // characters
    return EndsWithCounted(gap.before, "点點时時") && CharactersAtBeginning(gap.behind) >= kPhrase && !GoesOnBehindNumber(gap);
}

// "30元 當日最高150元", but "50元 優惠券"
bool PartsAmount(const Gap& gap) { return EndsWithCounted(gap.before, kMoney) && BeginsWithThing(gap.behind) && !GoesOnWithOneOf(gap, kBehindAmounts); }

// "08:00开 上海虹桥" and "12:29到 06车", but "13:00到 15:00"
bool PartsDeparture(const Gap& gap)
{
    constexpr std::size_t kLongest = 2;  // characters
    const std::size_t size = CharactersAtEnd(gap.before);
    if (size == 0 || size > kLongest || !EndsWithTime(WithoutLastBlank(gap.before.substr(0, gap.before.size() - size * kCharacter))))
        return false;
    const bool isPeriod = BeginsWithTime(gap.behind) && IsAmong(LastCharacter(gap.before), "到至");
    return CharactersAtBeginning(gap.behind) > 1 || (BeginsWithDigit(gap.behind) && !isPeriod);
}

// "面粉500g 盐3g" and "草莓3斤装 59元": what has a number each. But "加入200g 面粉", "1月5日 下午3點" and "5月 到8月".
bool PartsEntries(const Gap& gap)
{
    const std::string_view entry = gap.before.substr(gap.before.find_last_of(' ') + 1);
    const bool hasNumber = entry.find_first_of(kDigits) != entry.npos, hasName = BeginsWithChinese(entry) || EndsWithChinese(entry);
    if (!hasNumber || !hasName || IsAmong(LastCharacter(entry), kDates) || IsAmong(LastCharacter(entry), "第在到至于於"))
        return false;
    if (BeginsWithDigit(gap.behind))
        return EndsWithChinese(entry) && IsAmong(CharacterAt(BehindDigits(gap.behind), 0), kMoney);

    std::string_view rest = gap.behind;
    while (BeginsWithChinese(rest) && !BeginsWithNumber(rest))
        rest.remove_prefix(kCharacter);
    return rest.size() < gap.behind.size() && BeginsWithNumber(rest) && !GoesOnWithOneOf(gap, kBehindEntries);
}

// "連兩個手掣 $2,300", but "總共花了 $300" and "牛肉麵 $180"
bool PartsPrice(const Gap& gap)
{
    constexpr std::size_t kThing = 4;  // characters
    const bool isPrice = gap.behind.starts_with('$') || gap.behind.starts_with("NT$") || gap.behind.starts_with("HK$");
    return isPrice && CharactersAtEnd(gap.before) >= kThing && !EndsWithOneOf(gap, kBeforePrices);
}

// "李主任 1月20日上午" and "演唱會 3/15", but "約在 3/15"
bool PartsDay(const Gap& gap)
{
    constexpr std::size_t kName = 3, kLongestMonth = 2;  // characters
    const std::string_view rest = BehindDigits(gap.behind);
    const std::size_t month = gap.behind.size() - rest.size();
    const bool isDay = month > 0 && month <= kLongestMonth && (rest.starts_with("月") || (rest.starts_with('/') && BeginsWithDigit(rest.substr(1))));
    return isDay && CharactersAtEnd(gap.before) >= kName && !EndsWithOneOf(gap, kBeforeDays);
}

// "Switch 9成新 5500": how new something is.
bool PartsState(const Gap& gap)
{
    constexpr std::string_view kState = "成新";
    return (EndsWithLetter(gap.before) && gap.behind.find(kState) <= kCharacter) || (gap.before.ends_with(kState) && BeginsWithNumber(gap.behind));
}

// "班機延誤 改19:40起飛", "第二杯半價 到1/15止"
bool PartsDeed(const Gap& gap)
{
    constexpr std::size_t kShortest = 2;  // characters
    return CharactersAtEnd(gap.before) >= kShortest && !IsAmong(LastCharacter(gap.before), kDates) &&
           GoesOnWithOneOf(gap, kBeforeNumbers) && BeginsWithDigit(BehindChinese(gap.behind));
}

// "09:00~18:00 三重、蘆洲停水" and "17:00 B座停水", but "18:00 開始" and "9:30 AM"
bool PartsTime(const Gap& gap)
{
    constexpr std::size_t kPhrase = 3 * kCharacter;
    if (BeginsWithCapital(gap.behind))
        return BeginsWithChinese(gap.behind.substr(1));
    return BeginsWithChinese(gap.behind) && gap.behind.substr(0, gap.behind.find(' ')).size() >= kPhrase && !GoesOnBehindNumber(gap);
}

// "$28 日租$180", but "花了 $300 買嘢" and "$50 以上"
bool PartsDollars(const Gap& gap)
{
    constexpr std::size_t kShort = 2;  // characters
    const std::size_t size = CharactersAtBeginning(gap.behind);
    const std::string_view rest = BehindChinese(gap.behind);
    return (size > kShort || (size == kShort && (rest.starts_with(' ') || BeginsWithNumber(rest)))) && !GoesOnWithOneOf(gap, kBehindDollars);
}

// A number that ends a phrase: "月租12,000 含水不含電", "蛋餅45 奶茶30", "5500 可面交". But "共3 棟大樓".
bool PartsNumber(const Gap& gap)
{
    constexpr std::size_t kShortest = 2;  // characters
    if (!EndsWithDigit(gap.before))
        return false;
    if (EndsWithTime(gap.before))
        return PartsTime(gap);
    const std::string_view name = WithoutLast(gap.before, "0123456789,.");
    if (name.ends_with('$'))
        return PartsDollars(gap);
    return CharactersAtBeginning(gap.behind) >= kShortest && !GoesOnBehindNumber(gap) &&
           (EndsWithChinese(name) || GoesOnWithOneOf(gap, kConditions));
}

// ---- Any blank ----

// "早安 今天也要加油" and "好的 谢谢", but "营业 时间" and "王小明 先生"
bool PartsWords(const Gap& gap)
{
    constexpr std::size_t kShort = 2;  // characters
    const std::size_t last = CharactersAtEnd(gap.before), next = CharactersAtBeginning(gap.behind);
    const bool areLong = last + next > 2 * kShort, isOneSaidAlone = EndsWithOneOf(gap, kSaidAlone) || GoesOnWithOneOf(gap, kSaidAlone);
    return last >= kShort && (areLong || isOneSaidAlone) && !GoesOnWithOneOf(gap, kBehindNames);
}

bool ArePhrases(const Gap& gap)
{
    constexpr std::size_t kShortest = 2;  // characters
    if (BeginsWithLabel(gap.behind) || BeginsWithEntry(gap.behind) || PartsDay(gap))
        return true;
    if (EndsWithDigit(gap.before) && BeginsWithDigit(gap.behind))
        return PartsModel(gap) || PartsTimeFromCounted(gap);
    if (PartsNumbered(gap) || PartsHour(gap) || PartsAmount(gap) || PartsDeparture(gap) || PartsEntries(gap) ||
        PartsPrice(gap) || PartsNumber(gap) || PartsState(gap))
        return true;
    if (CharactersAtBeginning(gap.behind) < kShortest)
        return PartsDeed(gap);
    if (!EndsWithChinese(gap.before))
        return EndsWithSeat(gap.before) || EndsWithRate(gap.before) || EndsWithTelephone(gap.before);
    return PartsWords(gap);
}

// ---- Other gaps ----

// "谢谢~路上小心", but "周一~周五"
bool IsWave(std::uint32_t code) { return code == '~' || code == 0xFF5E || code == 0x301C; }

bool IsText(std::string_view text) { return BeginsWithChinese(text) || BeginsWithDigit(text) || BeginsWithLetter(text) || text.starts_with('$'); }

// Behind "【京东】" at the beginning; 0 without it.
std::size_t EndOfSender(std::string_view sentence)
{
    constexpr std::size_t kLongest = 12 * kCharacter;
    for (const auto& [opening, closing] : {std::pair<std::string_view, std::string_view>("【", "】"), {"[", "]"}})
        if (sentence.starts_with(opening))
        {
            const std::string_view name = sentence.substr(opening.size());
            const std::size_t end = name.find(closing);
            const bool isName = end <= kLongest && (BeginsWithChinese(name) || closing == "】");
            return isName && IsText(name.substr(end + closing.size())) ? opening.size() + end + closing.size() : 0;
        }
    return 0;
}

// What stands between two pieces of text.
struct Signs
{
    std::size_t size = 0;  // bytes
    bool has_emoji = false, has_wave = false;
};

Signs SignsAtBeginning(std::string_view text)
{
    for (Signs signs;;)
    {
        const std::string_view rest = text.substr(signs.size);
        const std::uint32_t code = util::FirstCharacter(rest).m_code;
        if (rest.empty() || !(IsBlank(code) || IsWave(code) || IsEmoji(code) || (signs.has_emoji && BelongsToEmoji(code))))
            return signs;
        signs.has_emoji = signs.has_emoji || IsEmoji(code);
        signs.has_wave = signs.has_wave || IsWave(code);
        signs.size += util::FirstBytes(rest).size();
    }
}

bool NeedsComma(const Signs& signs, const Gap& gap)
{
    const bool isBehindText = EndsWithChinese(gap.before) || EndsWithDigit(gap.before) || EndsWithLetter(gap.before);
    if (!isBehindText || !IsText(gap.behind))
        return false;
    if (signs.has_emoji)
        return true;
    if (!IsIn(gap.tables, kSaidAlone, "谢谢"))
        return false;  // a file from before there were these tables
    return signs.has_wave ? EndsWithOneOf(gap, kDrawnOut) : ArePhrases(gap);
}

}

std::string PauseAtGaps(std::string_view sentence, const frontend::CLexicon& tables)
{
    constexpr std::size_t kFar = 40 * kCharacter;  // what may tell whether a gap parts phrases

    std::size_t at = EndOfSender(sentence);
    std::string result(sentence.substr(0, at));
    result += at > 0 ? kComma : "";
    while (at < sentence.size())
    {
        const Signs signs = SignsAtBeginning(sentence.substr(at));
        const std::size_t first = at - std::min(at, kFar), size = signs.size > 0 ? signs.size : util::FirstBytes(sentence.substr(at)).size();
        const bool parts = signs.size > 0 && NeedsComma(signs, {sentence.substr(first, at - first), sentence.substr(at + size, kFar), tables});
        result += parts ? kComma : sentence.substr(at, size);
        at += size;
    }
    return result;
}

}
