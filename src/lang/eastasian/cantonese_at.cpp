#include "lang/eastasian/cantonese_at.h"

#include "lang/eastasian/chinese_words.h"

#include <algorithm>
#include <string>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// Parts of speech, as data/zh_HK/tags.txt numbers them.
enum Tag : std::uint8_t { kAdverb = 24, kParticle = 27, kPerson = 28, kName = 29, kNoun = 30, kNumber = 31, kMeasure = 33, kPronoun = 34, kTime = 35, kBeside = 36, kVerb = 37, kEnd = 38 };

bool IsTagged(const CWord* word, std::initializer_list<Tag> tags) { return word && std::ranges::find(tags, word->m_pos) != tags.end(); }

const CWord* Next(const CWord* word) { return word && !IsBeforePause(*word) ? word->m_next : nullptr; }
const CWord* Before(const CWord* word) { return word && word->m_prev && !IsBeforePause(*word->m_prev) ? word->m_prev : nullptr; }

bool IsPlace(const CWord& word, const CLexicon& tables)
{
    return word.m_pos == kName || tables.Find(kPlaces, word.m_text).has_value() ||
           (word.m_pos == kNoun && word.m_text.size() > 3 && EndsWith(&word, {"站", "房", "街", "路", "道", "店", "館", "場", "校", "室", "院", "園", "灘", "邨", "村", "城", "廳", "樓"}));
}

// The last word of the place that follows: 我朋友屋企, 巴士上面.
const CWord* FindPlace(const CWord& word, const CLexicon& tables)
{
    constexpr std::size_t kMost = 4;  // words
    const CWord* place = Next(&word);
    for (std::size_t i = 0; place && !IsPlace(*place, tables); place = Next(place))
        if (++i == kMost || !(IsTagged(place, {kPronoun, kMeasure, kNumber, kPerson}) || IsOneOf(place, {"朋友", "阿媽", "阿爸", "老公", "老婆", "同學", "同事", "男朋友", "女朋友"})))
            return nullptr;
    while (const CWord* const next = Next(place))
        if (!IsPlace(*next, tables) && next->m_pos != kBeside && !IsOneOf(next, {"度", "上", "站", "街", "道", "路"}))
            break;
        else
            place = next;
    return place;
}

// Who stays somewhere isn't it: 佢而家係屋企, but 嗰度以前係醫院.
bool IsSaidOfSomebody(const CWord& word)
{
    const CWord* subject = Before(&word);
    while (IsTagged(subject, {kTime, kAdverb}) || IsOneOf(subject, {"成日", "日日"}))
        subject = Before(subject);
    return !subject || IsOneOf(subject, {"我", "你", "佢", "我哋", "你哋", "佢哋", "人", "大家", "個仔", "個女", "老公", "老婆", "阿媽", "阿爸", "屋企人", "仔", "女"});
}

// 讀書嘅學生: only tells which student.
bool Describes(const CWord* verb)
{
    const CWord* behind = Next(verb);
    while (IsOneOf(behind, {"緊", "咗", "過"}))
        behind = Next(behind);
    return IsOneOf(behind, {"嘅"}) && Next(behind) && !IsTagged(Next(behind), {kEnd, kParticle});
}

}

bool MeansAt(const CWord& word, const CLexicon& tables)
{
    const CWord* const place = word.m_text == "係" ? FindPlace(word, tables) : nullptr;
    if (!place)
        return false;
    if (IsOneOf(Before(&word), {"住", "坐", "企", "瞓", "放", "擺", "擠", "留", "匿", "攤", "掛", "貼", "泊", "停", "困", "塞", "跌", "躲", "咗", "低", "返", "埋", "晒", "出現", "發生"}))
        return true;
    const CWord* behind = Next(place);
    if (!behind || IsTagged(behind, {kEnd}))
        return IsSaidOfSomebody(word) && !IsOneOf(behind, {"㗎", "咩"});
    while (IsOneOf(behind, {"唔", "冇", "都", "先", "同", "一齊", "就", "再"}) && Next(behind))
        behind = Next(behind);
    return IsTagged(behind, {kVerb}) && !Describes(behind) &&
           !IsOneOf(behind, {"製造", "製", "造", "出品", "出產", "生產", "入口", "進口", "設計", "流傳", "對", "代表", "相"});
}

}
