#include "lang/eastasian/mandarin.h"

#include "frontend/labels/text_writers.h"
#include "frontend/language_data.h"
#include "frontend/text/sentences.h"
#include "frontend/words/syllables.h"
#include "frontend/words/tree_models.h"
#include "lang/eastasian/chinese_rules.h"
#include "lang/eastasian/chinese_sentence.h"
#include "lang/eastasian/chinese_words.h"
#include "lang/eastasian/labels.h"
#include "lang/eastasian/mainland_text.h"
#include "lang/eastasian/mandarin_neighbours.h"
#include "lang/eastasian/mandarin_scores.h"
#include "lang/eastasian/mandarin_tones.h"
#include "util/ascii.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>

namespace qlv::eastasian {

using namespace frontend;

namespace {

constexpr std::size_t kRhythmTree = 2;

constexpr ChineseWords kWords = {
    .lattice = {
        .untagged = [](std::size_t length) { return length <= 3 ? UntaggedWord{9, -10} : UntaggedWord{5, 0}; },
        .first = kMandarinFirst,
        .pairs = kMandarinPairs,
        .is_padded = true,
    },
    .latin_tag = TAG_latin,
};

bool IsPause(const CWord* word) { return word && IsBeforePause(*word); }
bool IsLatin(const CWord* word) { return word && word->m_pos == TAG_latin; }
bool IsHan(const CWord* word) { return word && word->m_pos != TAG_latin; }

}

std::uint32_t CCNChinese::Sentence_End(std::string_view text, std::size_t& length)
{
    length = FindSentenceEnd(text, {.most_letters = 255, .keeps_words = false, .counts_gaps = true}, this);
    return 0;
}

std::uint32_t CCNChinese::PreTokenize()
{
    return m_utterance.RewriteSentence([&](std::string& text) -> std::uint32_t {
        text = RewriteChinese(PrepareSentence(MainlandText(text, Data().m_lexicon), Data().m_lexicon), Data().m_lexicon);
        return 0;
    });
}

std::uint32_t CCNChinese::Normalize_AddNewWords(const _sTypeParameterForAddNewWords& run)
{
    return AddChineseWords(m_context, run, kWords);
}

// ---- Pronunciation ----

// Better parts of speech for words that sound by them.
static void PoS_Verify(const Window& words)
{
    CWord& word = *words[3];
    const CWord* const before = words[2];
    const CWord* const next = words[4];
    if (word.m_text == "的" && IsOneOf(before, {"美"}) && IsOneOf(next, {"官方"}))
        word.m_pos = TAG_noun;
    else if (word.m_text == "着" && IsOneOf(before, {"穿"}) && IsOneOf(next, {"要", "也"}))
        word.m_pos = TAG_noun;
    else if (word.m_text == "长")
    {
        if (before && before->m_pos == TAG_adverb && before->m_text != "不")
            word.m_pos = TAG_adjective;
        else if (next && next->m_pos == TAG_adjective)
            word.m_pos = TAG_verb;
        else if (next && next->m_pos == TAG_verb && !IsPause(&word))
            word.m_pos = TAG_adjective;
    }
}

std::uint32_t CCNChinese::G2P()
{
    if (CWord* const last = m_utterance.m_words.m_last)
        last->m_break = BREAK_major;
    ListenToNeighbours(m_utterance, Data());
    std::map<const CWord*, std::string> usual;  // the dictionary's readings of words that sound by their neighbours
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        PoS_Verify(WindowOf(*word));
        if (std::string reading = ReadByNeighbours(m_context, *word); !reading.empty())
        {
            for (char& c : reading)
                c = util::AsciiCapital(c);
            usual.emplace(word, std::exchange(word->m_pronunciation, std::move(reading)));
        }
    }
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        ChangeMandarinTones(*word, word->m_pronunciation, usual.contains(word));
        const bool isEnding = word->m_text == "儿" && EndsWith(word->m_prev, {"味", "边", "堆", "点", "卷", "盖", "号"});
        SetTonedPhonemes(m_utterance, Data(), *word, isEnding ? "RR" : word->m_pronunciation);
        if (!word->m_first_phoneme && usual.contains(word))
            SetTonedPhonemes(m_utterance, Data(), *word, usual[word]);
    }
    RemoveSilentWords(m_utterance);
    return 0;
}

std::uint32_t CCNChinese::Syllabify()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
        if (IsLatin(word))
            CutLatinWord(m_utterance, *this, *word, {'7', '8', '9'});
        else
            CutBehindVowels(m_utterance, *this, *word);
    return 0;
}

// ---- Phrases ----

void CCNChinese::Rhyme()
{
    constexpr std::size_t kClass = 32;
    constexpr std::uint32_t kMost = 7;

    const CDecisionTree& tree = Data().m_trees[kRhythmTree];
    if (!tree.IsLoaded())
        return;
    const CTreeVote vote(tree, "Rhyme", 54);
    std::array<TreeFeature, 33> features{};
    std::uint32_t place = 0, behind = m_utterance.m_words.m_count;
    CWord* first = m_utterance.m_words.m_first;  // of the group
    for (CWord* word = first; word; word = word->m_next, --behind)
    {
        const Window words = WindowOf(*word);
        for (std::size_t i = 0; i < words.size(); ++i)
        {
            const CWord* const w = words[i];
            features[2 + i] = w ? w->m_text.c_str() : i < 3 ? "BEG" : "END";
            features[9 + i] = w ? w->m_child_count : 0;
            features[16 + i] = w ? w->m_pos : 0u;
        }
        features[30] = std::min(++place, kMost);
        features[31] = std::min(behind, kMost);
        float votes[2];
        if (vote.Count(features, kClass, kBreaksBadAnswer, votes) != 0)
            return;
        const bool endsHere = votes[0] < votes[1] || IsPause(word) || !word->m_next;
        std::rotate(&features[23], &features[24], &features[26]);  // what was decided for the three words before
        features[25] = std::uint32_t{endsHere};
        if (!endsHere)
            continue;

        // Behind a Latin word, all syllables are told by their words.
        std::uint32_t left = 0, at = 0;
        for (const CWord* w = first; w != word->m_next; w = w->m_next)
            left += w->m_child_count;
        for (; first != word->m_next; first = first->m_next)
        {
            if (IsLatin(first))
                return;
            for (CSyllable* syllable = first->m_first_child; syllable; syllable = syllable->m_next_sibling)
            {
                syllable->m_rhythm_place = ++at;
                syllable->m_rhythm_place_from_end = left--;
            }
        }
    }
}

std::uint32_t CCNChinese::PhraseBreak()
{
    Rhyme();
    return PredictBreaks(m_utterance, Data().m_trees[kBreakTree], {
        .reluctance = 0.99f,
        .groups = BreakGroups{.most = {20, 15, 15, 50, 25, 20}, .most_behind_first = 25, .longest_unbroken = 12},
        .weak_mark = kWeakBreak,
    });
}

// Pauses around several Latin words in a row.
static bool IsBesideLatinWords(CWord& word)
{
    const Window w = WindowOf(word);
    const auto areFour = [&](bool (*kind)(const CWord*)) { return kind(w[0]) && kind(w[1]) && kind(w[2]) && kind(w[3]); };
    if (areFour(IsHan))
        return IsLatin(w[4]) && w[5] && w[6] && ((IsLatin(w[5]) && (IsLatin(w[6]) || w[6]->m_text == "点")) || w[5]->m_text == "点") &&
               std::ranges::none_of(w, IsPause);
    if (!areFour(IsLatin) || !IsHan(w[4]))
        return false;
    const auto isWord = [](const CWord* next) { return IsHan(next) && next->m_pos != TAG_numeral; };
    return (isWord(w[4]) && isWord(w[5]) && isWord(w[6]) && w[4]->m_text != "冒号") || IsOneOf(w[4], {"回", "退"});
}

std::uint32_t CCNChinese::PostPhraseBreak()
{
    SettleBreaks(m_utterance, [](CWord& word, std::uint32_t soFar) {
        CWord* const next = word.m_next;
        if (word.m_break == kWeakBreak && !IsLatin(&word))
        {
            word.m_break = BREAK_none;
            const std::uint32_t toMark = SyllablesUpTo(next, {kWeakBreak, BREAK_minor, BREAK_major});
            const std::uint32_t toPause = SyllablesUpTo(next, {BREAK_minor, BREAK_major});
            const bool isWanted = (toMark + soFar >= 13 && toMark >= 5 && soFar >= 5) || (toPause > 4 && soFar > 8);
            if (isWanted && word.m_pos != TAG_numeral)
                word.m_break = BREAK_minor;
            else if (isWanted && IsOneOf(next, {"上", "的", "为", "是", "给", "时", "间", "內"}) && toMark > 4)
                next->m_break = BREAK_minor;
        }
        if (IsBesideLatinWords(word))
            word.m_break = BREAK_minor;
        if (next && next->m_break == kWeakBreak && IsOneOf(next, {"而", "并", "来"}))
        {
            next->m_break = BREAK_none;
            if (soFar > 4)
                word.m_break = BREAK_minor;
        }
    });
    return 0;
}

std::uint32_t CCNChinese::GenerateLabel() { return WriteLabels(m_context, kMandarinLabels); }

std::uint32_t CCNChinese::GenerateXML()
{
    return WriteXml(m_context, [](std::string& text, const CPhoneme&, std::string_view name) { text += name; });
}

}
