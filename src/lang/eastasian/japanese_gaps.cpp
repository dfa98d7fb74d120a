#include "lang/eastasian/japanese_gaps.h"

#include "lang/eastasian/gaps.h"
#include "lang/eastasian/japanese_accent.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/kana.h"

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::string_view kBlank = " ", kWideBlank = "　";

// What stands between two words.
enum class Gap { none, blank, emoji, other };

Gap GapOf(std::string_view text)
{
    Gap gap = Gap::none;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (const std::uint32_t code = util::FirstCharacter(text).m_code; IsEmoji(code))
            gap = Gap::emoji;
        else if (IsBlank(code))
            gap = gap == Gap::none ? Gap::blank : gap;
        else if (!BelongsToEmoji(code))
            return Gap::other;
    return gap;
}

// What stands before and behind a blank, up to the next ones.
std::string_view RunBefore(std::string_view text)
{
    for (const std::string_view blank : {kBlank, kWideBlank})
        if (const std::size_t at = text.rfind(blank); at != text.npos)
            text.remove_prefix(at + blank.size());
    return text;
}
std::string_view RunBehind(std::string_view text) { return text.substr(0, std::min(text.find(kBlank), text.find(kWideBlank))); }

bool IsNoun(const CWord& word) { return word.m_pos / 10 * 10 == JOINS_compound || word.m_pos == kPerson; }
bool IsName(const CWord& word) { return word.m_pos == kPerson || word.m_pos == kName || word.m_pos == kUnknownWord; }
bool IsSuffix(const CWord& word)
{
    const int kind = word.m_pos / 10 * 10;
    return kind == JOINS_as_suffix || kind == JOINS_flat || kind == JOINS_on_first || kind == JOINS_as_own;
}

bool MayEndPhrase(const CWord& word) { return IsNoun(word) || IsSuffix(word) || word.m_pos == kSpokenDigit; }
bool BeginsPhrase(const CWord& word)
{
    constexpr std::uint8_t kBeginnings[] = {kVerb, kAdjective, kAdverb, kAdnominal, kConjunction, kInterjection};
    return IsNoun(word) || std::ranges::find(kBeginnings, word.m_pos) != std::end(kBeginnings);
}

bool IsFigure(std::string_view run) { return !run.empty() && run.find_first_not_of("0123456789,.") == run.npos; }

// Whether a blank parts more than the words of one phrase. Each run stands between two blanks, `end` and `beginning` are its
// words beside this one.
bool ArePhrases(std::string_view before, std::string_view end, std::string_view behind, std::string_view beginning)
{
    constexpr std::size_t kShortRun = 2 * 3;  // bytes of two characters
    const auto isKatakana = [](std::string_view text) { return util::IsAllKana(text) && util::HiraganaToKatakana(text) == text; };

    const bool isShort = before.size() <= kShortRun && (behind.size() <= kShortRun || util::IsAsciiDigit(behind.front()));  // 営業 時間, 徒歩 5分
    const bool isLongLoan = isKatakana(end) && isKatakana(beginning);  // ユーザー アカウント
    return !isShort && !isLongLoan && !IsFigure(before) && !IsFigure(behind);  // 3 人, 第 3 回
}

}

void PauseAtGaps(CUtterance& utterance)
{
    const std::string_view sentence = utterance.GetSentence();
    const auto written = [&](std::size_t begin, std::size_t end) { return sentence.substr(std::min(begin, sentence.size()), end - begin); };
    for (CWord* word = utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        const CWord& next = *word->m_next;
        if (word->m_break != BREAK_unset || !word->m_source.IsSet() || !next.m_source.IsSet() || !BeginsPhrase(next))
            continue;
        const auto begin = static_cast<std::size_t>(word->m_source.m_begin), there = static_cast<std::size_t>(next.m_source.m_begin);
        const std::size_t end = std::min(sentence.find_first_not_of("0123456789:", static_cast<std::size_t>(word->m_source.m_end)), sentence.size());  // 18:00 comes from 18
        if (end >= there || there >= sentence.size())
            continue;
        const Gap gap = GapOf(written(end, there));
        const bool parts = gap == Gap::blank && MayEndPhrase(*word) && !(IsName(*word) && IsName(next)) &&  // 山田 太郎
                           ArePhrases(RunBefore(written(0, end)), written(begin, end), RunBehind(sentence.substr(there)), written(there, static_cast<std::size_t>(next.m_source.m_end)));
        if (gap == Gap::emoji || parts)
            word->m_break = BREAK_minor;
    }
}

}
