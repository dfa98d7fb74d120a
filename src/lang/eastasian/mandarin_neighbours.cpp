#include "lang/eastasian/mandarin_neighbours.h"

#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/tone_digits.h"
#include "util/characters.h"

#include <algorithm>
#include <cstddef>
#include <iterator>
#include <ranges>
#include <vector>

namespace qlv::eastasian {
namespace {

template<std::size_t count>
bool IsOneOf(std::string_view text, const std::string_view (&words)[count]) { return std::ranges::find(words, text) != std::end(words); }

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
    const bool isBehindWord = number > 0 && !words[number - 1].is_before_pause;
    const bool isBehindNumber = isBehindWord && IsNumber(words[number - 1].text);
    const auto textBehind = [&](std::size_t at) { return goesOn && at < words.size() ? std::string_view(words[at].text) : std::string_view(); };
    const bool isMonday = isBehindWord && IsMonday(words[number - 1].text, word.text, textBehind(number + 1), textBehind(number + 2));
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
        const bool isScore = word.text == "一" && number > 1 && words[number - 1].text == "比" && IsNumber(words[number - 2].text);  // 三比一战胜
        const bool isSum = word.text == "一" && goesOn && IsOneOf(words[number + 1].text, {"等于", "加", "减", "乘", "乘以", "除", "除以"});
        const bool isListed = next == "为" || next == "是";  // 一为英国籍，另一为法国籍
        if (isDay || isScore || isSum || isListed || (at == 0 && isMonday) || IsAmong(before, kDigits) || before == "十" || before == "第" || IsAmong(next, kDigits) || next == "十" || (next == "点" && (IsAmong(second, kDigits) || IsAmong(second, "半钟整"))))
            SetTone(*word.sounds, at / kCharacter + 1, '1');
    }
}

// ---- 为 ----

// Whether a verb tells what is done for somebody: 为(地貌学)提供空间, but not 为(最受欢迎)的节目.
bool IsDoneFor(std::span<const SpokenWord> words, std::size_t number, const frontend::CLexicon& tables)
{
    constexpr std::size_t kFar = 14;  // words

    for (std::size_t i = number; i-- > 0 && !words[i].is_before_pause;)
        if (IsIn(tables, kAppointing, words[i].text) || IsOneOf(words[i].text, {"以", "不以", "并以"}))
            return false;  // 以他为例, 任命他为助理
    const bool goesOn = number > 0 && !words[number - 1].is_before_pause;
    const std::string before = goesOn ? words[number - 1].text : std::string();
    if (IsIn(tables, kBeing, before))
        return false;
    if (!IsIn(tables, kTitles, before) && IsIn(tables, kMeasured, std::string(LastCharacter(before))))
        return false;
    std::span<const SpokenWord> behind = words.subspan(number + 1, std::min(kFar, words.size() - number - 1));
    if (words[number].is_before_pause || behind.empty())
        return false;
    behind = behind.first(std::min<std::size_t>(std::ranges::find(behind, true, &SpokenWord::is_before_pause) - behind.begin() + 1, behind.size()));
    if (IsIn(tables, kRoles, behind[0].text))
        return false;
    if (IsIn(tables, kDoing, before))
        return true;

    const auto isVerb = [&](std::size_t i) {
        const bool isAttribute = i + 1 < behind.size() && IsOneOf(behind[i + 1].text, {"的", "者", "使", "性", "型", "式"});  // 导演的作品, 保持者
        const bool endsClause = i + 2 == behind.size() && behind[i + 1].text == "的";                      // 为游戏设计的
        return (behind[i].tag == "v" || IsIn(tables, kDeeds, behind[i].text)) && (!isAttribute || endsClause);
    };
    // 为生活所迫, 为病痛所苦, but 为两所学校捐款
    for (std::size_t i = 1; i + 1 < behind.size(); ++i)
        if (behind[i].text == "所" && behind[i - 1].tag != "m" && (isVerb(i + 1) || behind[i + 1].tag == "a"))
            return false;
    // 为台湾制作成本最高的电影, but 为出价最高的人卖命
    const auto most = std::ranges::find_if(behind, [](const SpokenWord& word) { return word.text.starts_with("最"); });
    const std::size_t mostAt = static_cast<std::size_t>(most - behind.begin());
    if (mostAt > 0 && most != behind.end() && behind[mostAt - 1].tag == "n" && std::ranges::none_of(std::views::iota(mostAt, behind.size()), isVerb))
        return false;
    const bool isPerson = IsOneOf(before, {"我", "你", "您", "他", "她", "我们", "你们", "他们", "她们", "自己", "曾", "还", "又"});
    const std::string_view first = behind[0].tag;
    if (!isPerson && (first == "m" || behind[0].text == "一个" || behind[0].text == "和"))
        return std::ranges::any_of(std::views::iota(std::size_t{1}, behind.size()), [&](std::size_t i) { return behind[i - 1].text == "而" && isVerb(i); });
    const bool isAim = before.empty() && (behind[0].text == "纪念" || (first == "a" && behind.size() > 1 && behind[1].tag == "v"));  // 为方便使用，
    // "，为直立植物。" tells what something is, but not "，为提高产量，" or "，为提高产量提供保障。"
    const bool isLastClause = before.empty() && number > 0 && number + 1 + behind.size() == words.size();
    const bool isNoun = behind.size() == 1 && !before.empty() && !isPerson && !IsIn(tables, kDeeds, behind[0].text);  // 上卷为理论，下卷为实践
    const bool isKind = behind.size() == 2 && !before.empty() && !isPerson && IsIn(tables, kKinds, behind[1].text);  // 两者为合作关系
    const bool isAction = isVerb(0) && !isNoun && !isKind && (!isLastClause || std::ranges::any_of(std::views::iota(std::size_t{1}, behind.size()), isVerb));
    constexpr std::string_view kPointing = "其这该那各全某本此每";  // 为该国的语言
    const bool isSomebody = first == "r" && behind[0].text != "我国" && !IsAmong(CharacterAt(behind[0].text, 0), kPointing);
    if (isAim || isAction || first == "p" || isSomebody)
        return true;
    for (std::size_t i = 1; i < behind.size(); ++i)
    {
        if (behind[i].text == "而" && i + 1 < behind.size())
            return true;  // 为钱而工作
        if (!isVerb(i))
            continue;
        if (!isPerson && i + 2 == behind.size() && IsIn(tables, kKinds, behind[i + 1].text))
            return false;
        if (i + 1 == behind.size())
            return isPerson || number == 0 || IsIn(tables, kDeeds, behind[i].text) || IsIn(tables, kHelped, behind[0].text);
        return !IsOneOf(behind[i].text, {"是", "有", "立"});
    }
    return false;
}

}

bool IsMonday(std::string_view before, std::string_view word, std::string_view next, std::string_view second)
{
    constexpr std::string_view kCounters = "个次天节封杯束本场部篇张条份首只堂期回趟遍顿瓶盒位件间家点款道页碗项名块把支包箱台辆样对套";
    if (!word.starts_with("一") || !IsOneOf(before, {"每周", "上周", "下周", "这周", "本周", "每星期", "上星期", "下星期", "这星期"}))
        return false;
    if (word.size() > kCharacter)
        return IsOneOf(word.substr(kCharacter), {"上午", "下午", "早", "早上", "大早", "晚上"});
    if (next == "到" || next == "至")
        return second.starts_with("周") || second.starts_with("星期") || IsOneOf(second, {"五", "六", "日"});
    return next.empty() || (next.size() > kCharacter && !IsAmong(CharacterAt(next, 0), kCounters));
}

void ListenToNeighbours(std::span<const SpokenWord> words, const frontend::CLexicon& tables)
{
    for (std::size_t i = 0; i < words.size(); ++i)
        if (words[i].sounds && words[i].text == "为")
            SetToneFromEnd(*words[i].sounds, 1, IsDoneFor(words, i, tables) ? '4' : '2');
        else if (words[i].sounds && words[i].text.find("一") != std::string::npos)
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
    ListenToNeighbours(words, data.m_lexicon);
}

}
