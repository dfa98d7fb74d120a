#include "lang/eastasian/cantonese.h"

#include "frontend/language_data.h"
#include "frontend/steps.h"
#include "frontend/words/endings.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "lang/eastasian/cantonese_at.h"
#include "lang/eastasian/cantonese_scores.h"
#include "lang/eastasian/chinese_sentence.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/labels.h"
#include "lang/eastasian/mandarin_neighbours.h"
#include "lang/eastasian/tone_digits.h"
#include "util/characters.h"

#include <string_view>

namespace qlv::eastasian {

using namespace frontend;

namespace {

// Parts of speech that rules ask for.
constexpr std::uint8_t kLatinTag = 18, kWalkTag = 37;

constexpr ChineseWords kWords = {
    .lattice = {
        .untagged = [](std::size_t length) { return length == 1 ? UntaggedWord{3, -6} : length <= 3 ? UntaggedWord{14, -6} : UntaggedWord{7, 0}; },
        .first = kCantoneseFirst,
        .pairs = kCantonesePairs,
        .is_padded = true,
    },
    .latin_tag = kLatinTag,
};

// 行 is read otherwise for rows and trades than for walking.
constexpr std::string_view kRow = "H O4 NG_C", kWalk = "H A4 NG_C";
constexpr std::string_view kThis = "N I1";  // 呢 before a number: 呢一刻
constexpr std::string_view kAt = "H AI2";   // 喺

// Phonemes by their numbers; all others begin a syllable.
constexpr bool IsVowel(std::uint16_t id) { return id > 0x1200 && id <= 0x12FF; }
constexpr bool IsCoda(std::uint16_t id) { return id >= 0x1300 && id <= 0x13FF; }
constexpr bool IsNasal(std::uint16_t id) { return (id >= 0x11C1 && id <= 0x11C6) || (id >= 0x11E1 && id <= 0x11E6); }  // also a syllable by itself

bool IsBehindNumber(std::string_view text, std::size_t at)
{
    constexpr std::string_view kNumbers[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九", "十", "百", "千", "萬", "万", "億", "亿", "兆"};
    return std::ranges::any_of(kNumbers, [&](std::string_view number) { return text.substr(0, at).ends_with(number); });
}

// Cantonese as it is spoken, or Chinese as newspapers write it, whose words sound as in books; empty for short texts that don't tell.
const char* StyleOf(const CUtterance& utterance)
{
    constexpr std::string_view kSpoken[] = {"唔", "佢", "嘅", "咗", "喺", "嗰", "啲", "冇", "嚟", "㗎", "咁", "噉", "嘢", "乜", "咩", "哋", "畀", "瞓", "啱", "睇", "攞", "揾", "搵", "諗", "喎", "囉", "嘞",
                                            "攰", "靚", "邊個", "邊度", "點解", "而家", "依家", "宜家", "屋企", "返工", "返學", "尋日", "琴日", "尋晚", "琴晚", "聽日", "聽晚"};
    constexpr std::size_t kLongEnough = 10;  // characters
    std::size_t length = 0;
    bool isWritten = false;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        if (IsOneOf(word, {"係", "呢", "呀", "啦", "喇", "啊"}) || std::ranges::any_of(kSpoken, [&](std::string_view spoken) { return word->m_text.find(spoken) != std::string::npos; }))
            return "spoken";
        isWritten = isWritten || IsOneOf(word, {"的", "是", "在", "不", "了", "這", "那", "他", "她", "它", "他們", "她們", "我們", "沒有", "也", "於", "與", "並", "將", "及", "該", "此", "之", "以", "被", "而", "則", "已", "曾", "仍", "須", "均", "亦"});
        length += word->m_text.size() / 3;
    }
    return isWritten || length >= kLongEnough ? "written" : "";
}

// Whether it asks 得唔得: yes or no, but with a word.
bool HasChoice(const CUtterance& utterance)
{
    constexpr std::string_view kNot = "唔";
    std::string text;
    for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        text += word->m_text;
    for (std::size_t at = 0; (at = text.find(kNot, at)) != std::string::npos; at += kNot.size())
        if (const std::string_view before = std::string_view(text).substr(0, at), behind = std::string_view(text).substr(at + kNot.size());
            !behind.empty() && before.ends_with(util::FirstBytes(behind)))
            return true;
    return false;
}

// 呀, 㗎 and 咋 fall low where a question wonders whether something is true: 你識佢呀？ but 佢係邊個呀？
void LowerParticle(const CUtterance& utterance, const CLanguageData& data, const CWord& word, std::string& pronunciation)
{
    constexpr std::string_view kHigh = "A3", kLow = "A4";
    if (word.m_next || utterance.m_sentence_type != SENTENCE_question || !IsOneOf(&word, {"呀", "㗎", "咋"}))
        return;
    if (const std::size_t at = pronunciation.rfind(kHigh); at != std::string::npos && !HasChoice(utterance) && !IsWordQuestion(utterance, data))
        pronunciation.replace(at, kHigh.size(), kLow);
}

// In traditional characters, but 吓 and 晒 are Cantonese words of their own, not only short for 嚇 and 曬.
std::string CantoneseText(std::string_view text)
{
    std::string written;
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (const std::string_view character = util::FirstBytes(text); character == "吓" || character == "晒")
            written += character;
        else
            written += util::TraditionalText(character);
    return written;
}

}

std::uint32_t CHKCantonese::PreTokenize()
{
    const std::uint32_t result = m_utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        text = PrepareSentence(CantoneseText(text), Data().m_lexicon, DateOrder::DayFirst);
        return 0;
    });
    return result != 0 ? result : kStepNotHandled;  // the data knows what many type carelessly
}

std::uint32_t CHKCantonese::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& run)
{
    // Characters may come from several tokens, Latin words may not.
    _sTypeParameterForAddNewWords joined = run;
    if (run.m_run_token->m_type == T_HANJA)
        joined.m_run_words = 1;
    return AddChineseWords(m_context, joined, kWords);
}

std::uint32_t CHKCantonese::G2P()
{
    ListenToNeighbours(m_utterance, Data());  // 為 has the tones of Mandarin then
    const char* const style = StyleOf(m_utterance);
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        std::string& pronunciation = word->m_pronunciation;
        if (std::string chosen = ReadByNeighbours(m_context, *word, style); !chosen.empty())
            pronunciation = std::move(chosen);
        const std::size_t row = word->m_text.find("行"), walk = pronunciation.find(kWalk);
        if (word->m_text == "為")
            SetToneFromEnd(pronunciation, 1, ToneFromEnd(pronunciation) == '4' || IsOneOf(word->m_next, {"咗", "免", "求"}) ? '6' : '4');
        if (word->m_text == "行")
            pronunciation = word->m_pos == kWalkTag ? kWalk : kRow;
        else if (row != std::string::npos && walk != std::string::npos && IsBehindNumber(word->m_text, row))
            pronunciation.replace(walk, kWalk.size(), kRow);
        else if (word->m_text == "呢" && !IsBeforePause(*word) && BeginsWith(word->m_next, {"一", "兩", "三", "四", "五", "六", "七", "八", "九", "十", "幾"}))
            pronunciation = kThis;
        else if (MeansAt(*word, Data()))
            pronunciation = kAt;
        LowerParticle(m_utterance, Data(), *word, pronunciation);
        m_utterance.SetPhonemesToWord(Data().m_phonemes, *word, pronunciation);
    }
    RemoveSilentWords(m_utterance);
    return 0;
}

std::uint32_t CHKCantonese::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_pos == kLatinTag)
            CutLatinWord(m_utterance, *this, *word, {0, 1, 2});
        else
            CutWord(m_utterance, *word, [](std::uint16_t id) { return IsVowel(id) || IsNasal(id); }, [](const SyllablePlace& at) {
                const std::uint16_t id = at.phoneme.m_id;
                return IsCoda(id) || IsNasal(id) || (IsVowel(id) && !IsCoda(at.next[0]) && !IsNasal(at.next[0]));
            });
    return 0;
}

std::uint32_t CHKCantonese::PhraseBreak()
{
    const std::uint32_t result = PredictBreaks(m_utterance, Data().m_trees[kBreakTree], {
        .groups = BreakGroups{.most = {20, 15, 15, 50, 25, 25}, .longest_unbroken = 12},
        .weak_mark = kWeakBreak,
    });
    if (result == 0)
        Get_BreakType();
    return result;
}

void CHKCantonese::Get_BreakType()
{
    SettleBreaks(m_utterance, [](CWord& word, std::uint32_t soFar) {
        if (word.m_break != kWeakBreak)
            return;
        CWord* const next = word.m_next;
        const std::uint32_t behind = SyllablesUpTo(next, {kWeakBreak, BREAK_minor, BREAK_major});
        const bool isWanted = soFar >= 9 || (next && behind + soFar >= 13 && soFar >= 5 && behind >= 5);
        word.m_break = BREAK_none;
        if (isWanted && IsOneOf(next, {"上", "的", "為", "是", "給"}))
            next->m_break = behind > 4 ? std::uint8_t{BREAK_minor} : next->m_break;
        else if (isWanted)
            word.m_break = BREAK_minor;
    });
}

std::uint32_t CHKCantonese::GenerateLabel() { return WriteLabels(m_context, kCantoneseLabels); }

}
