#include "lang/eastasian/taiwan.h"

#include "frontend/language_data.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "lang/eastasian/chinese_sentence.h"
#include "lang/eastasian/chinese_text.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/labels.h"
#include "lang/eastasian/mandarin_neighbours.h"
#include "lang/eastasian/taiwan_scores.h"
#include "lang/eastasian/tone_digits.h"
#include "util/characters.h"

#include <string>
#include <utility>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// Parts of speech that rules ask for.
enum TaiwanTag : std::uint8_t { TAG_latin = 21, TAG_adverb = 26, TAG_numeral = 31, TAG_pronoun = 35, TAG_verb = 37 };

constexpr ChineseWords kWords = {
    .lattice = {
        .untagged = [](std::size_t length) { return length <= 3 ? UntaggedWord{8, -6} : UntaggedWord{7, 0}; },
        .first = kTaiwanFirst,
        .pairs = kTaiwanPairs,
    },
    .latin_tag = TAG_latin,
};

bool IsTagged(const CWord* word, std::uint8_t tag) { return word && word->m_pos == tag; }

// The tone of the first syllable; 0 if there is none.
char FirstTone(const CWord* word)
{
    const std::size_t at = word ? word->m_pronunciation.find_first_of("123456") : std::string::npos;
    return at == std::string::npos ? char{0} : word->m_pronunciation[at];
}

bool IsWeekday(const CWord& word)
{
    const auto simplified = [](const CWord* other) { return other ? util::SimplifiedText(other->m_text) : std::string(); };
    const CWord* const next = IsBeforePause(word) ? nullptr : word.m_next;
    return EndsWith(word.m_prev, {"週", "周", "星期"}) && !IsBeforePause(*word.m_prev) &&
           IsMonday(simplified(word.m_prev), word.m_text, simplified(next), simplified(next ? next->m_next : nullptr));
}

void G2P_ToneSandhi_YI_TW(const CWord& word, std::string& pronunciation)
{
    if (IsWeekday(word))
        return;
    // Before verbs as well: 一扔, 一領兵. But what counts or compares leaves it alone: 一是……，二是……
    const CWord* const next = word.m_next;
    const bool isNumber = IsTagged(next, TAG_numeral) || IsTagged(next, TAG_latin) || BeginsWith(next, {"零", "是", "為", "不", "或", "和", "與", "到", "至", "比", "加", "減", "乘", "除", "等於", "的", "點半", "點鐘", "點整"});
    const bool isSome = BeginsWith(next, {"兩", "大", "小", "滿", "整", "長"});  // 一兩下, 一大杯
    if (const char nextTone = FirstTone(next); nextTone != 0 && (!isNumber || isSome))
        SetToneFromEnd(pronunciation, 1, IsOneOf(next, {"號"}) ? '1' : nextTone == '4' ? '2' : '4');
    if (EndsWith(word.m_prev, {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九", "十", "百", "千", "萬", "億", "點", "第"}) || IsBeforePause(word))
        SetToneFromEnd(pronunciation, 1, '1');
}

void ChangeTones(CWord& word)
{
    const CWord* const before = word.m_prev;
    const CWord* const next = word.m_next;
    std::string& pronunciation = word.m_pronunciation;
    const auto setIf = [&](bool condition, char tone) {
        if (condition)
            SetToneFromEnd(pronunciation, 1, tone);
    };
    if (EndsWith(&word, {"不"}))
        setIf(!IsBeforePause(word) && FirstTone(next) == '4', '2');
    else if (word.m_text == "一" && before && before->m_text == "比" && IsTagged(before->m_prev, TAG_numeral))
        return;  // 三比一
    else if (word.m_text == "一")
        G2P_ToneSandhi_YI_TW(word, pronunciation);
    else if (word.m_text == "個")
        setIf(IsTagged(before, TAG_numeral) || IsTagged(before, TAG_pronoun), '5');
    else if (word.m_text == "為何" || word.m_text == "為什麼")
    {
        if (!before || IsBeforePause(*before) || (next && !IsBeforePause(word)))  // why; but 原因為何 asks what it is
            SetTone(pronunciation, 1, '4');
    }
    else if (word.m_text == "為")
        setIf(BeginsWith(next, {"我", "你", "您", "他", "它"}) && next->m_text != "我國", '4');
    else if (word.m_text == "只")  // measures are 隻, but some write them so, too: 三只貓
    {
        const bool isBehindAmount = IsTagged(before, TAG_numeral) || IsOneOf(before, {"這", "那", "哪", "每", "幾", "某"});
        setIf(true, isBehindAmount && !IsTagged(next, TAG_verb) && !IsTagged(next, TAG_adverb) ? '1' : '3');
    }
}

}

// As Taiwan writes: traditional characters, of which others have other forms.
static std::string TaiwaneseText(std::string_view text)
{
    constexpr std::string_view kOthers = "爲羣峯牀綫麪衆温裏啓説衞", kUsual = "為群峰床線麵眾溫裡啟說衛";

    const std::string traditional = util::SimplifiedText(text) == text ? util::TraditionalText(text) : std::string(text);
    std::string written;
    for (std::string_view rest = traditional, character; !rest.empty(); rest.remove_prefix(character.size()))
    {
        character = util::FirstBytes(rest);
        const std::size_t other = character.size() == kCharacter ? kOthers.find(character) : kOthers.npos;
        written += other == kOthers.npos ? character : kUsual.substr(other, kCharacter);
    }
    return written;
}

std::uint32_t CTWChinese::PreTokenize()
{
    const std::uint32_t result = m_utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        text = PrepareSentence(TaiwaneseText(text), Data().m_lexicon);
        return 0;
    });
    return result != 0 ? result : kStepNotHandled;
}

std::uint32_t CTWChinese::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& run)
{
    return AddChineseWords(m_context, run, kWords);
}

std::uint32_t CTWChinese::G2P()
{
    if (CWord* const last = m_utterance.m_words.m_last)
        last->m_break = BREAK_major;
    ListenToNeighbours(m_utterance, Data());
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (std::string chosen = ReadByNeighbours(m_context, *word); !chosen.empty())
            word->m_pronunciation = std::move(chosen);
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        ChangeTones(*word);
        SetTonedPhonemes(m_utterance, Data(), *word, word->m_pronunciation);
    }
    RemoveSilentWords(m_utterance);
    return 0;
}

std::uint32_t CTWChinese::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_pos == TAG_latin)
            CutLatinWord(m_utterance, *this, *word, {'9', '9', '9'});
        else
            CutBehindVowels(m_utterance, *this, *word);
    return 0;
}

std::uint32_t CTWChinese::PhraseBreak()
{
    const std::uint32_t result = PredictBreaks(m_utterance, Data().m_trees[kBreakTree], {
        .groups = BreakGroups{.counts_word_behind = false, .most = {20, 15, 15, 50, 25, 25}, .longest_unbroken = 12},
        .weak_mark = kWeakBreak,
    });
    if (result == 0)
        Get_BreakType();
    return result;
}

void CTWChinese::Get_BreakType()
{
    SettleBreaks(m_utterance, [](CWord& word, std::uint32_t soFar) {
        CWord* const next = word.m_next;
        if (word.m_break == kWeakBreak)
        {
            word.m_break = BREAK_none;
            const std::uint32_t toMark = SyllablesUpTo(next, {kWeakBreak, BREAK_minor, BREAK_major});
            const std::uint32_t toPause = SyllablesUpTo(next, {BREAK_minor, BREAK_major});
            const bool isTorn = soFar < 20 && IsOneOf(next, {"和", "與", "及", "或", "跟", "以及"});  // 弟弟|和妹妹
            const bool isWanted = !isTorn && ((toMark + soFar >= 13 && toMark >= 5 && soFar >= 5) || (toPause >= 5 && soFar >= 9));
            if (isWanted && IsOneOf(next, {"上", "的", "為", "是", "給", "時", "間", "內"}))
                next->m_break = toMark > 4 ? std::uint8_t{BREAK_minor} : next->m_break;
            else if (isWanted && word.m_pos != TAG_numeral)
                word.m_break = BREAK_minor;
        }
        if (next && next->m_break == kWeakBreak && IsOneOf(next, {"而", "並", "來"}))
        {
            next->m_break = BREAK_none;
            if (soFar > 4)
                word.m_break = BREAK_minor;
        }
    });
}

std::uint32_t CTWChinese::GenerateLabel() { return WriteLabels(m_context, kTaiwanLabels); }

}
