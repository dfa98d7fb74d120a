/*
 * Marks a minor break on a word when the sentence, as it was written, has a blank or an emoji
 * between it and the next word. PauseAtGaps takes the words in pairs and looks at what stands in
 * front of the place where the second one begins. An emoji is enough for a pause; a blank also
 * needs a word that may end a phrase and runs of text that are long enough or hold the right
 * figures. Classes, readings and places of the words must be known before, and words without a
 * place are passed over.
 */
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

// What stands at the end of a text, in front of a word.
struct Gap
{
    std::string_view before;  // the text without it
    bool is_blank = false, has_emoji = false;
};

// Takes characters off the end one by one, in any mixture: 橋, 🍺 and a blank leave 橋 with both
// flags set. What only belongs to an emoji is taken off too, but sets no flag.
Gap GapAtEnd(std::string_view text)
{
    for (Gap gap = {text};;)
    {
        const std::string_view last = util::LastBytes(gap.before);
        const std::uint32_t code = util::FirstCharacter(last).m_code;
        if (last.empty() || !(IsBlank(code) || IsEmoji(code) || BelongsToEmoji(code)))
            return gap;
        gap.is_blank = gap.is_blank || IsBlank(code);
        gap.has_emoji = gap.has_emoji || IsEmoji(code);
        gap.before.remove_suffix(last.size());
    }
}

// The text from the last blank on, and that up to the next one.
std::string_view RunBefore(std::string_view text)
{
    std::size_t size = 0;
    for (std::string_view rest = text, last; !(last = util::LastBytes(rest)).empty() && !IsBlank(util::FirstCharacter(last).m_code); rest.remove_suffix(last.size()))
        size += last.size();
    return text.substr(text.size() - size);
}
std::string_view RunBehind(std::string_view text)
{
    std::size_t size = 0;
    for (std::string_view rest = text; !rest.empty() && !IsBlank(util::FirstCharacter(rest).m_code); rest = text.substr(size))
        size += util::FirstBytes(rest).size();
    return text.substr(0, size);
}

// Dividing by 10 and multiplying again drops the last digit, so 34 counts as 30 and ten classes
// are compared at once.
bool IsNoun(const CWord& word) { return word.m_pos / 10 * 10 == JOINS_compound || word.m_pos == kPerson; }
bool IsName(const CWord& word) { return word.m_pos == kPerson || word.m_pos == kName || word.m_pos == kUnknownWord; }
bool IsSuffix(const CWord& word)
{
    const int kind = word.m_pos / 10 * 10;
    return kind == JOINS_as_suffix || kind == JOINS_flat || kind == JOINS_on_first || kind == JOINS_as_own;
}

// 見合わせ and 貸出し, but 食べる
bool IsStem(const CWord& word)
{
    // The reading is in katakana and may end with the accent mark, which would hide the last
    // syllable. カシ゠ is judged by シ and is a stem; タベル ends with ル as whole verbs do.
    constexpr std::string_view kAccent = "゠", kWholeVerbs = "ウクスツヌフムユルグズブ";
    std::string_view text = word.m_text;
    text.remove_suffix(text.ends_with(kAccent) ? kAccent.size() : 0);
    return word.m_pos == kVerb && !text.empty() && kWholeVerbs.find(util::LastBytes(text)) == kWholeVerbs.npos;
}

bool MayEndPhrase(const CWord& word, const CWord& next)
{
    const bool endsBeforeNoun = IsStem(word) || word.m_pos == JOINS_if_short;  // 運転見合わせ 再開見込み, 7日以内 未使用品
    return IsNoun(word) || IsSuffix(word) || word.m_pos == kSpokenDigit || (endsBeforeNoun && IsNoun(next));
}
// Other classes, such as particles, get no pause in front of them, not even behind an emoji.
bool BeginsPhrase(const CWord& word)
{
    constexpr std::uint8_t kBeginnings[] = {kVerb, kAdjective, kAdverb, kAdnominal, kConjunction, kInterjection};
    return IsNoun(word) || std::ranges::find(kBeginnings, word.m_pos) != std::end(kBeginnings);
}

bool BeginsWithFigure(std::string_view run) { return !run.empty() && util::IsAsciiDigit(run.front()); }
bool IsFigure(std::string_view run) { return !run.empty() && run.find_first_not_of("0123456789,.") == run.npos; }
// Hiragana changes in the conversion, so only katakana comes back as it was.
bool IsKatakana(std::string_view character) { return util::IsAllKana(character) && util::HiraganaToKatakana(character) == character; }

// "お米5kg", but "3月"
bool HasAmount(std::string_view run)
{
    constexpr std::string_view kDates = "年月日時分第";
    return run.find_first_of("0123456789") != run.npos && kDates.find(util::LastBytes(run)) == kDates.npos;
}

// Whether a blank between two runs of text parts more than the words of one phrase.
bool ArePhrases(std::string_view before, std::string_view behind, bool isBeforeNoun)
{
    // Kana and common kanji take three bytes each, Latin letters only one, so a Latin run of six
    // letters is still short.
    constexpr std::size_t kShortRun = 2 * 3, kLongName = 5 * 3;  // bytes of so many characters
    // Has to come before the tests for a leading digit: the 3 of "3 人" begins with one too, and
    // would be parted from its noun.
    if (IsFigure(before) || IsFigure(behind) || (IsKatakana(util::LastBytes(before)) && IsKatakana(util::FirstBytes(behind))))
        return false;  // 3 人, 第 3 回, ユーザー アカウント
    if (BeginsWithFigure(before))
        return isBeforeNoun;  // 7号車 指定席
    // 新大阪行き has 15 bytes and just reaches the limit, 参加費 has 9.
    if (BeginsWithFigure(behind))
        return HasAmount(before) || before.size() >= kLongName;  // お米5kg 1,980円 and 新大阪行き 7号車, but 参加費 500円
    // One longer run is enough: 営業 and 時間 have 6 bytes each and stay together.
    return before.size() > kShortRun || behind.size() > kShortRun;  // 営業 時間
}

}

void PauseAtGaps(CUtterance& utterance)
{
    const std::string_view sentence = utterance.GetSentence();
    for (CWord* word = utterance.m_words.m_first; word && word->m_next; word = word->m_next)
    {
        const CWord& next = *word->m_next;
        const auto place = static_cast<std::size_t>(next.m_source.m_begin);
        if (word->m_break != BREAK_unset || !word->m_source.IsSet() || !next.m_source.IsSet() || place >= sentence.size() || !BeginsPhrase(next))
            continue;
        const Gap gap = GapAtEnd(sentence.substr(0, place));
        // One stretch of text can give several words, and then the first doesn't begin in front of
        // the gap. Behind this check gap.before isn't empty.
        if (static_cast<std::size_t>(word->m_source.m_begin) >= gap.before.size())
            continue;  // both come from one place
        // The classes are those of the two words at the gap, but the runs reach to the next blanks
        // and may hold several words.
        const bool parts = gap.is_blank && MayEndPhrase(*word, next) && !(IsName(*word) && IsName(next)) &&  // 山田 太郎
                           ArePhrases(RunBefore(gap.before), RunBehind(sentence.substr(place)), IsNoun(next));
        if (gap.has_emoji || parts)
            word->m_break = BREAK_minor;
    }
}

}
