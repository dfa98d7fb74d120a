#include "lang/eastasian/chinese_gaps.h"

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

char FirstByte(std::string_view text) { return text.empty() ? char{0} : text.front(); }
char LastByte(std::string_view text) { return text.empty() ? char{0} : text.back(); }
std::string_view LastRun(std::string_view text, std::string_view characters) { return text.substr(text.find_last_not_of(characters) + 1); }

// "iPhone 15 128G", "小米14 16+512G", "BR198 08:55"
bool IsModel(std::string_view before, std::string_view behind)
{
    std::string_view name = before.substr(0, before.size() - LastRun(before, kDigits).size());
    name.remove_suffix(name.ends_with(' ') ? 1 : 0);
    const std::size_t end = behind.find_first_not_of(kDigits);
    if (end == behind.npos)
        return false;
    return util::IsAsciiLetter(LastByte(name)) ? util::IsAsciiLetter(behind[end]) || behind[end] == ':' : EndsWithChinese(name) && std::string_view("GT+").find(behind[end]) != std::string_view::npos;
}

// "6车8E 北京": a letter that names a seat. Others belong to what follows: "3D 打印".
bool IsSeat(std::string_view before)
{
    if (!util::IsAsciiCapital(LastByte(before)))
        return false;
    before.remove_suffix(1);
    const std::string_view digits = LastRun(before, kDigits);
    return !digits.empty() && IsAmong(LastCharacter(before.substr(0, before.size() - digits.size())), "车車厢廂排");
}

// ---- Beside numbers, a blank often stands for none at all ----

bool BeginsWithFigure(std::string_view text) { return util::IsAsciiDigit(FirstByte(text)); }
bool BeginsWithNumber(std::string_view text) { return BeginsWithFigure(text) || text.starts_with('$') || IsAmong(CharacterAt(text, 0), "一二两兩三四五六七八九十半"); }
std::string_view BehindCharacters(std::string_view text)
{
    text.remove_prefix(CharactersAtBeginning(text) * kCharacter);
    return text.substr(text.starts_with(' ') ? 1 : 0);
}

// What goes on behind a number, though people put a blank there: "共3 棟大樓", "18:00 開始".
bool GoesOn(std::string_view text)
{
    const bool isIncluded = text.starts_with("包") && IsAmong(CharacterAt(text, kCharacter), "吃食住邮郵水管");  // 包吃住
    return !isIncluded && IsAmong(CharacterAt(text, 0), "個个元圓圆塊块萬万億亿千百十多餘余名人位年月日號号天週周時时分秒點点歲岁次件張张本支枝條条隻只台臺輛辆部間间家戶户層层樓楼期屆届章節节回集頁页度倍成折公平立毫厘米克升斤磅坪噸吨英海里呎吋美港歐欧日蚊"
                                         "瓶杯包盒碗串顆颗粒封棟栋座艘架匹頭头雙双對对套組组片朵棵株門门道份筆笔盤盘箱袋桶罐把根句段場场局排列行格種种類类所班路線线室"
                                         "起止前後后內内外以之的至到在於于由從从和與与及或開开出發发集即準准就去吃上下會会");
}

// "0633次 6車" and "15號 自由座", but "5月 3日" and "3个 苹果"
bool PartsNumbered(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kThing = 3;  // characters
    const std::string_view counter = LastCharacter(before);
    const bool isNumbered = !counter.empty() && util::IsAsciiDigit(LastByte(before.substr(0, before.size() - kCharacter)));
    const std::size_t next = CharactersAtBeginning(behind);
    const bool isThing = next >= kThing || (next == kThing - 1 && BeginsWithFigure(BehindCharacters(behind)));  // 129次 台北 13:00
    return isNumbered && ((IsAmong(counter, "次车車楼樓室座元") && BeginsWithFigure(behind)) || (IsAmong(counter, "次车車号號") && isThing) ||
                          (IsAmong(counter, "點点時时") && next >= kThing && !GoesOn(behind)) ||
                          (IsAmong(counter, "元塊块蚊") && isThing && !IsAmong(CharacterAt(behind, 0), "以起的左上代优優礼禮红紅现現")));  // 30元 當日最高150元
}

// "12:29"
bool EndsWithTime(std::string_view text)
{
    const std::string_view minutes = LastRun(text, kDigits), hour = text.substr(0, text.size() - minutes.size());
    return minutes.size() == 2 && hour.ends_with(':') && util::IsAsciiDigit(LastByte(hour.substr(0, hour.size() - 1)));
}
bool BeginsWithTime(std::string_view text)
{
    const std::size_t colon = text.find_first_not_of(kDigits);
    return colon != text.npos && colon > 0 && text[colon] == ':';
}

// A number that ends a phrase: "月租12,000 含水不含電", "蛋餅45 奶茶30", "5500 可面交", "09:00~18:00 三重、蘆洲停水".
bool PartsFigure(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kShort = 2, kPhrase = 3;  // characters
    const std::string_view name = before.substr(0, before.size() - LastRun(before, "0123456789,.").size());
    const bool isPrice = name.ends_with('$');
    if (EndsWithTime(before) && util::IsAsciiCapital(FirstByte(behind)))
        return BeginsWithChinese(behind.substr(1));  // 17:00 B座停水, but 9:30 AM
    if (!BeginsWithChinese(behind) || (isPrice ? IsAmong(CharacterAt(behind, 0), "以起至到的左元萬万億亿一优優礼禮现現") : GoesOn(behind)))
        return false;
    if (EndsWithTime(before))
        return behind.substr(0, behind.find(' ')).size() >= kPhrase * kCharacter;
    const std::size_t next = CharactersAtBeginning(behind);
    const std::string_view rest = behind.substr(next * kCharacter);
    if (isPrice)
        return next >= kPhrase || (next == kShort && (rest.starts_with(' ') || BeginsWithNumber(rest)));  // $28 日租$180, but 花了 $300 買嘢
    return next >= kShort && (EndsWithChinese(name) || IsAmong(CharacterAt(behind, 0), "請请勿謝谢可含無无不免限另送附記记已"));
}

// "08:00开 上海虹桥" and "12:29到 06车", but "13:00到 15:00"
bool PartsTimes(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kLongest = 2;  // characters
    const std::size_t last = CharactersAtEnd(before);
    std::string_view time = before.substr(0, before.size() - last * kCharacter);
    time.remove_suffix(time.ends_with(' ') ? 1 : 0);
    return last > 0 && last <= kLongest && EndsWithTime(time) && (CharactersAtBeginning(behind) > 1 || (BeginsWithFigure(behind) && !(BeginsWithTime(behind) && IsAmong(LastCharacter(before), "到至"))));
}

// What has a number each: "面粉500g 盐3g 鸡蛋一个" and "行李12,500含稅 托運23公斤", but "加入200g 面粉", "1月5日 下午3點" and "5月 到8月"
bool PartsEntries(std::string_view before, std::string_view behind)
{
    constexpr std::string_view kHours[] = {"上午", "下午", "晚上", "早上", "中午", "凌晨", "下晝", "朝早", "夜晚"};
    const std::string_view entry = before.substr(before.find_last_of(' ') + 1);
    if (entry.find_first_of(kDigits) == entry.npos || !(BeginsWithChinese(entry) || EndsWithChinese(entry)) || IsAmong(LastCharacter(entry), "年月日号號时時点點第在到至于於"))
        return false;
    if (BeginsWithFigure(behind))
        return EndsWithChinese(entry) && IsAmong(CharacterAt(behind.substr(std::min(behind.find_first_not_of(kDigits), behind.size())), 0), "元块塊蚊");  // 草莓3斤装 59元
    std::size_t end = 0;
    while (BeginsWithChinese(behind.substr(end)) && !BeginsWithNumber(behind.substr(end)))
        end += kCharacter;
    return end > 0 && BeginsWithNumber(behind.substr(end)) && !IsAmong(CharacterAt(behind, 0), "到至或和与與及之的") &&
           std::ranges::none_of(kHours, [&](std::string_view hour) { return behind.starts_with(hour); });
}

// "班機延誤 改19:40起飛", "第二杯半價 到1/15止"
bool BeginsWithDeed(std::string_view text) { return IsAmong(CharacterAt(text, 0), "改满滿约約共限到另含電电每") && BeginsWithFigure(text.substr(kCharacter)); }

// "連兩個手掣 $2,300", but "總共花了 $300" and "牛肉麵 $180"
bool PartsPrice(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kThing = 4;  // characters
    return (behind.starts_with('$') || behind.starts_with("NT$") || behind.starts_with("HK$")) && CharactersAtEnd(before) >= kThing &&
           !IsAmong(LastCharacter(before), "了咗係是要需只約约收費费價价共額额到至俾畀買买賣卖以用付每於于為为過过超達达折減减送滿满省賺赚各僅仅算本金");
}

// ---- Any blank ----

// Words that are whole sentences in chats: "好的 谢谢", but "营业 时间".
bool IsSaidAlone(std::string_view word)
{
    constexpr std::string_view kWords[] = {"谢谢", "謝謝", "好的", "好呀", "好啊", "好喔", "好吧", "收到", "早安", "晚安", "午安", "你好", "您好", "再见", "再見", "拜拜", "没事", "沒事", "明白",
                                           "了解", "对的", "對的", "是的", "不用", "抱歉", "加油", "辛苦", "哈哈", "多謝", "唔該", "早晨", "早唞", "在吗", "在嗎"};
    return std::ranges::find(kWords, word) != std::end(kWords);
}

// "李主任 1月20日上午" and "演唱會 3/15", but "約在 3/15"
bool PartsDay(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kName = 3;  // characters
    const std::size_t end = behind.find_first_not_of(kDigits);
    return end != behind.npos && end > 0 && end <= 2 && CharactersAtEnd(before) >= kName && !IsAmong(LastCharacter(before), "在於于到至從从由是為为約约自") &&
           (behind.substr(end).starts_with("月") || (behind[end] == '/' && util::IsAsciiDigit(FirstByte(behind.substr(end + 1)))));
}

// "118 g/L 轻度贫血"
bool EndsWithRate(std::string_view text)
{
    constexpr std::string_view kUnits = "abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ/";
    const std::string_view unit = LastRun(text, kUnits);
    text.remove_suffix(unit.size());
    text.remove_suffix(text.ends_with(' ') ? 1 : 0);
    return unit.find('/') != unit.npos && util::IsAsciiDigit(LastByte(text));
}

// "下午2點 地點：內湖路"
bool BeginsWithLabel(std::string_view text)
{
    constexpr std::size_t kLongest = 5;  // characters
    const std::size_t size = CharactersAtBeginning(text);
    const std::string_view rest = text.substr(size * kCharacter);
    return size > 1 && size <= kLongest && (rest.starts_with(':') || rest.starts_with("："));
}

bool ArePhrases(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kShort = 2, kTelephone = 10;  // characters
    constexpr std::string_view kTitles[] = {"先生", "小姐", "女士", "太太", "老师", "老師", "同学", "同學"};

    if (BeginsWithLabel(behind) || PartsDay(before, behind))
        return true;
    if (util::IsAsciiDigit(LastByte(before)) && BeginsWithFigure(behind))
        return IsModel(before, behind) || (EndsWithTime(before) && BeginsWithChinese(behind.substr(std::min(behind.find_first_not_of(kDigits), behind.size()))));  // 15:12 4車32號
    if (PartsNumbered(before, behind) || PartsTimes(before, behind) || PartsEntries(before, behind) || PartsPrice(before, behind) || (util::IsAsciiDigit(LastByte(before)) && PartsFigure(before, behind)))
        return true;
    constexpr std::string_view kState = "成新";  // Switch 9成新 5500
    if ((util::IsAsciiLetter(LastByte(before)) && behind.find(kState) <= kCharacter) || (before.ends_with(kState) && BeginsWithNumber(behind)))
        return true;
    const std::size_t next = CharactersAtBeginning(behind);
    if (next < kShort)
        return CharactersAtEnd(before) >= kShort && BeginsWithDeed(behind) && !IsAmong(LastCharacter(before), "年月日号號时時点點");
    if (!EndsWithChinese(before))
        return IsSeat(before) || EndsWithRate(before) || LastRun(before, "0123456789- ").size() > kTelephone;  // 0912-345-678 陳先生
    const std::size_t last = CharactersAtEnd(before);
    return last >= kShort && (last + next > 2 * kShort || IsSaidAlone(before.substr(before.size() - kShort * kCharacter)) || IsSaidAlone(behind.substr(0, kShort * kCharacter))) && std::ranges::none_of(kTitles, [&](std::string_view title) { return behind.starts_with(title); });
}

// "谢谢~路上小心", but "周一~周五"
bool IsWave(std::uint32_t code) { return code == '~' || code == 0xFF5E || code == 0x301C; }
bool IsDrawnOut(std::string_view text) { return IsAmong(LastCharacter(text), "呀啊啦喇喔哦呢吧吗嗎耶嘛哈哟喲呦噢哇了好谢謝见見咯囉喎㗎啫"); }

bool IsText(std::string_view text) { return BeginsWithChinese(text) || BeginsWithFigure(text) || util::IsAsciiLetter(FirstByte(text)) || text.starts_with('$'); }

// Behind "【京东】" at the beginning; 0 without it.
std::size_t EndOfSender(std::string_view sentence)
{
    constexpr std::size_t kLongest = 12 * kCharacter;
    for (const auto& [opening, closing] : {std::pair<std::string_view, std::string_view>("【", "】"), {"[", "]"}})
        if (sentence.starts_with(opening))
        {
            const std::string_view name = sentence.substr(opening.size());
            const std::size_t end = name.find(closing);
            return (BeginsWithChinese(name) || closing == "】") && end <= kLongest && IsText(name.substr(end + closing.size())) ? opening.size() + end + closing.size() : 0;
        }
    return 0;
}

}

std::string PauseAtGaps(std::string sentence)
{
    constexpr std::size_t kFar = 40 * kCharacter;  // what may tell whether a gap parts phrases

    const std::string_view text = sentence;
    std::string result;
    std::size_t done = EndOfSender(text);
    if (done > 0)
        (result += text.substr(0, done)) += kComma;
    for (std::size_t at = done; at < text.size();)
    {
        const std::size_t begin = at;
        bool hasEmoji = false, hasWave = false;
        for (; at < text.size(); at += util::FirstBytes(text.substr(at)).size())
            if (const std::uint32_t code = util::FirstCharacter(text.substr(at)).m_code; IsEmoji(code))
                hasEmoji = true;
            else if (IsWave(code))
                hasWave = true;
            else if (!IsBlank(code) && !(hasEmoji && BelongsToEmoji(code)))
                break;
        if (at == begin)
        {
            at += util::FirstBytes(text.substr(at)).size();
            continue;
        }
        const std::size_t first = begin - std::min(begin, kFar);
        const std::string_view before = text.substr(first, begin - first), behind = text.substr(at, kFar);
        const bool isBehindText = EndsWithChinese(before) || util::IsAsciiDigit(LastByte(before)) || util::IsAsciiLetter(LastByte(before));
        if (isBehindText && IsText(behind) && (hasEmoji || (hasWave ? IsDrawnOut(before) : ArePhrases(before, behind))))
        {
            (result += text.substr(done, begin - done)) += kComma;
            done = at;
        }
    }
    if (done == 0)
        return sentence;
    return result += text.substr(done);
}

}
