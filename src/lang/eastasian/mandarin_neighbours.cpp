#include "lang/eastasian/mandarin_neighbours.h"

#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/tone_digits.h"
#include "util/characters.h"

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <vector>

namespace qlv::eastasian {
namespace {

using Words = std::initializer_list<std::string_view>;
bool IsOneOf(std::string_view text, Words words) { return std::ranges::find(words, text) != words.end(); }

// ---- 一 ----

constexpr std::string_view kDigits = "零〇一二三四五六七八九", kNumerals = "零〇一二三四五六七八九十百千万亿点第";

bool IsNumber(std::string_view text)
{
    for (std::size_t at = 0; at < text.size(); at += kCharacter)
        if (!IsAmong(CharacterAt(text, at), kNumerals))
            return false;
    return !text.empty();
}

void KeepOneInNumbers(std::span<const SpokenWord> words, std::size_t number)
{
    const SpokenWord& word = words[number];
    const bool goesOn = number + 1 < words.size() && !word.is_before_pause;
    const bool isBehindNumber = number > 0 && !words[number - 1].is_before_pause && IsNumber(words[number - 1].text);
    const std::string behind = word.text + (goesOn ? words[number + 1].text : std::string());
    for (std::size_t at = 0; at < word.text.size(); at += kCharacter)
    {
        if (CharacterAt(word.text, at) != "一")
            continue;
        const std::string_view before = at > 0 ? CharacterAt(word.text, at - kCharacter)
                                      : isBehindNumber ? LastCharacter(words[number - 1].text)
                                                       : std::string_view();
        const std::string_view next = CharacterAt(behind, at + kCharacter), second = CharacterAt(behind, at + 2 * kCharacter);
        const bool isDay = (next == "日" || next == "号") && (before == "月" || (at == 0 && number > 0 && words[number - 1].text.ends_with("月")));
        if (isDay || IsAmong(before, kDigits) || before == "十" || before == "第" || IsAmong(next, kDigits) || next == "十" || (next == "点" && IsAmong(second, kDigits)))
            SetTone(*word.sounds, at / kCharacter + 1, '1');
    }
}

// ---- 为 ----

// Whether a verb tells what is done for somebody: 为(地貌学)提供空间, but not 为(最受欢迎)的节目.
bool IsDoneFor(std::span<const SpokenWord> words, std::size_t number)
{
    constexpr std::size_t kFar = 14;  // words

    for (std::size_t i = number; i-- > 0 && !words[i].is_before_pause;)
        if (IsOneOf(words[i].text, {"以", "不以", "并以"}))
            return false;  // 以他为例
    const std::string_view before = number > 0 && !words[number - 1].is_before_pause ? std::string_view(words[number - 1].text) : std::string_view();
    if (IsOneOf(before, {"成", "称", "作", "变", "分", "设", "名", "命名", "列", "评", "定", "改", "译", "视", "升", "升格", "任命", "演变", "约", "皆", "均",
                         "多", "现", "仅", "蔚", "意", "大", "之", "更名", "改名", "更换", "描述", "标记", "定义", "归类", "认定", "评选", "推选", "误认", "得知", "是"}))
        return false;
    constexpr std::string_view kNamed = "名称积数度率量价额长高宽重口";  // 校名为, 面积为
    if (before != "擅长" && IsAmong(LastCharacter(before), kNamed))
        return false;
    const std::span<const SpokenWord> behind = words.subspan(number + 1, std::min(kFar, words.size() - number - 1));
    if (words[number].is_before_pause || behind.empty() || IsOneOf(behind[0].text, {"主", "止", "准", "例", "本", "首", "由", "供", "邻近", "最", "每", "其中"}))
        return false;
    const std::string_view first = behind[0].tag;
    if (first == "m" || behind[0].text == "一个" || behind[0].text == "和")
        return false;
    const bool isAim = before.empty() && first == "a" && behind.size() > 1 && behind[1].tag == "v";  // 为方便使用，
    if (isAim || first == "v" || first == "p" || (first == "r" && !IsOneOf(behind[0].text, {"其", "这", "该", "那", "各", "全", "这个", "那个"})))
        return true;
    for (std::size_t i = 1; i < behind.size() && !behind[i - 1].is_before_pause; ++i)
    {
        if (behind[i].tag != "v")
            continue;
        const bool isLast = i + 1 == behind.size() || behind[i].is_before_pause;
        if (isLast)
            return IsOneOf(behind[i].text, {"服务", "着想", "加油", "报仇", "祈祷", "效力", "代言", "庆祝", "庆生", "打工", "骄傲", "自豪", "高兴", "担心", "操心", "拍摄", "拍照", "配音", "作曲", "辩护", "祈福", "买单", "治病"});
        if (behind[i + 1].text != "的")
            return !IsOneOf(behind[i].text, {"是", "有", "立"});
    }
    return false;
}

}

void ListenToNeighbours(std::span<const SpokenWord> words)
{
    for (std::size_t i = 0; i < words.size(); ++i)
        if (words[i].text == "为")
            SetToneFromEnd(*words[i].sounds, 1, IsDoneFor(words, i) ? '4' : '2');
        else if (words[i].text.find("一") != std::string::npos)
            KeepOneInNumbers(words, i);
}

void ListenToNeighbours(frontend::CUtterance& utterance, const frontend::CLanguageData& data)
{
    std::vector<SpokenWord> words;
    for (frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        const char* const tag = data.m_pos_tags.Find(word->m_pos);
        words.push_back({util::SimplifiedText(word->m_text), tag ? tag : "", IsBeforePause(*word), &word->m_pronunciation});
    }
    ListenToNeighbours(words);
}

}
