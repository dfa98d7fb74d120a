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

// "iPhone 15 128G"
bool IsModel(std::string_view before, std::string_view behind)
{
    std::string_view name = before.substr(0, before.size() - LastRun(before, kDigits).size());
    name.remove_suffix(name.ends_with(' ') ? 1 : 0);
    const std::size_t end = behind.find_first_not_of(kDigits);
    return util::IsAsciiLetter(LastByte(name)) && end != behind.npos && util::IsAsciiLetter(behind[end]);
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

// "0633次 6車" and "15號 自由座", but "5月 3日" and "3个 苹果"
bool PartsNumbered(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kThing = 3;  // characters
    const std::string_view counter = LastCharacter(before);
    const bool isNumbered = !counter.empty() && util::IsAsciiDigit(LastByte(before.substr(0, before.size() - kCharacter)));
    return isNumbered && ((IsAmong(counter, "次车車楼樓室座元") && util::IsAsciiDigit(FirstByte(behind))) || (IsAmong(counter, "次车車号號") && CharactersAtBeginning(behind) >= kThing));
}

// Words that are whole sentences in chats: "好的 谢谢", but "营业 时间".
bool IsSaidAlone(std::string_view word)
{
    constexpr std::string_view kWords[] = {"谢谢", "謝謝", "好的", "好呀", "好啊", "好喔", "好吧", "收到", "早安", "晚安", "午安", "你好", "您好", "再见", "再見", "拜拜", "没事", "沒事", "明白",
                                           "了解", "对的", "對的", "是的", "不用", "抱歉", "加油", "辛苦", "哈哈", "多謝", "唔該", "早晨", "早唞", "在吗", "在嗎"};
    return std::ranges::find(kWords, word) != std::end(kWords);
}

bool ArePhrases(std::string_view before, std::string_view behind)
{
    constexpr std::size_t kShort = 2, kTelephone = 10;  // characters
    constexpr std::string_view kTitles[] = {"先生", "小姐", "女士", "太太", "老师", "老師", "同学", "同學"};

    if (util::IsAsciiDigit(LastByte(before)) && util::IsAsciiDigit(FirstByte(behind)))
        return IsModel(before, behind);
    if (PartsNumbered(before, behind))
        return true;
    const std::size_t next = CharactersAtBeginning(behind);
    if (next < kShort)
        return false;
    if (!EndsWithChinese(before))
        return IsSeat(before) || LastRun(before, "0123456789- ").size() > kTelephone;  // 0912-345-678 陳先生
    const std::size_t last = CharactersAtEnd(before);
    return last >= kShort && (last + next > 2 * kShort || IsSaidAlone(before.substr(before.size() - kShort * kCharacter)) || IsSaidAlone(behind.substr(0, kShort * kCharacter))) && std::ranges::none_of(kTitles, [&](std::string_view title) { return behind.starts_with(title); });
}

// "谢谢~路上小心", but "周一~周五"
bool IsWave(std::uint32_t code) { return code == '~' || code == 0xFF5E || code == 0x301C; }
bool IsDrawnOut(std::string_view text) { return IsAmong(LastCharacter(text), "呀啊啦喇喔哦呢吧吗嗎耶嘛哈哟喲呦噢哇了好谢謝见見咯囉喎㗎啫"); }

bool IsText(std::string_view text) { return BeginsWithChinese(text) || util::IsAsciiDigit(FirstByte(text)) || util::IsAsciiLetter(FirstByte(text)); }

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
        const std::string_view before = text.substr(0, begin), behind = text.substr(at);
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
