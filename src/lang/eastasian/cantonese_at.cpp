#include "lang/eastasian/cantonese_at.h"

#include "lang/eastasian/chinese_tables.h"
#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/chinese_words.h"

#include <algorithm>
#include <string>

namespace qlv::eastasian {

using namespace frontend;

namespace {

const CWord* Next(const CWord* word) { return word && !IsBeforePause(*word) ? word->m_next : nullptr; }
const CWord* Before(const CWord* word) { return word && word->m_prev && !IsBeforePause(*word->m_prev) ? word->m_prev : nullptr; }

// What the tables and tags.txt of data/zh_HK tell of words; nothing of none.
class Places
{
public:
    explicit Places(const CLanguageData& data) : m_data(data) {}

    // The last word of the place that follows: 我朋友屋企, 巴士上面.
    const CWord* FindPlace(const CWord& word) const
    {
        constexpr std::size_t kMost = 4;  // words
        const CWord* place = Next(&word);
        for (std::size_t i = 0; place && !IsPlace(*place); place = Next(place))
            if (++i == kMost || !(IsTagged(place, {"r", "q", "m", "nr"}) || Is(place, kCompanions)))
                return nullptr;
        while (const CWord* const next = Next(place))
            if (!IsPlace(*next) && !IsTagged(next, {"f"}) && !Is(next, kPlaceParts))
                break;
            else
                place = next;
        return place;
    }

    // Who stays somewhere isn't it: 佢而家係屋企, but 嗰度以前係醫院.
    bool IsSaidOfSomebody(const CWord& word) const
    {
        const CWord* subject = Before(&word);
        while (IsTagged(subject, {"t", "d"}) || IsOneOf(subject, {"成日", "日日"}))
            subject = Before(subject);
        return !subject || Is(subject, kSubjects);
    }

    // 讀書嘅學生: only tells which student.
    bool Describes(const CWord* verb) const
    {
        const CWord* behind = Next(verb);
        while (IsOneOf(behind, {"緊", "咗", "過"}))
            behind = Next(behind);
        return IsOneOf(behind, {"嘅"}) && Next(behind) && !IsTagged(Next(behind), {"y", "u"});
    }

    bool Is(const CWord* word, ChineseTable table) const { return word && m_data.m_lexicon.Find(table, word->m_text).has_value(); }
    bool IsTagged(const CWord* word, Words tags) const
    {
        const char* const tag = word ? m_data.m_pos_tags.Find(word->m_pos) : nullptr;
        return tag && std::ranges::find(tags, tag) != tags.end();
    }

private:
    bool IsPlace(const CWord& word) const
    {
        return IsTagged(&word, {"ns"}) || Is(&word, kPlaces) ||
               (IsTagged(&word, {"n"}) && word.m_text.size() > kCharacter && m_data.m_lexicon.Find(kPlaceEnds, std::string(LastCharacter(word.m_text))));
    }

    const CLanguageData& m_data;
};

}

bool MeansAt(const CWord& word, const CLanguageData& data)
{
    const Places places(data);
    const CWord* const place = word.m_text == "係" ? places.FindPlace(word) : nullptr;
    if (!place)
        return false;
    if (places.Is(Before(&word), kStaying))
        return true;
    const CWord* behind = Next(place);
    if (!behind || places.IsTagged(behind, {"y"}))
        return places.IsSaidOfSomebody(word) && !IsOneOf(behind, {"㗎", "咩"});
    while (places.Is(behind, kBetween) && Next(behind))
        behind = Next(behind);
    return places.IsTagged(behind, {"v"}) && !places.Describes(behind) && !places.Is(behind, kMaking);
}

}
