#include "mandarin/analysis/sentence.h"

#include "lang/eastasian/mandarin_neighbours.h"
#include "mandarin/analysis/normaliser.h"
#include "mandarin/analysis/phrase_breaks.h"
#include "mandarin/analysis/syllables.h"
#include "mandarin/gbk.h"
#include "util/ascii.h"

#include <algorithm>
#include <vector>

namespace qlv::mandarin {
namespace {

bool IsSounding(const CHINESE_WordRecord& word) { return !word.phones.empty(); }
bool IsPause(std::string_view phone) { return phone.size() == 4 && phone.starts_with("pau"); }

// The pause at either end is the longest, those between phrases follow the break levels.
// Silent words at the end leave their break to the last one that sounds.
void WritePauses(MyVector<CHINESE_WordRecord>& words)
{
    const auto last = std::find_if(words.rbegin(), words.rend(), IsSounding).base();
    last[-1].breakLevel = words.back().breakLevel;
    words.erase(last, words.end());

    for (CHINESE_WordRecord& word : words)
        if (IsSounding(word) && &word != &words.back() && word.breakLevel >= kBreakShort)
            word.phones += word.breakLevel == kBreakPause ? "pau2 " : "pau1 ";
    words.back().phones += "pau3 ";
    std::ranges::find_if(words, IsSounding)->phones.insert(0, "pau3 ");
}

// Between words: 不 rises before a fourth tone, and so does 一, which falls before others. Inside words the
// readings know it. "The first" keeps its tone.
void ChangeTones(MyVector<CHINESE_WordRecord>& words)
{
    static const std::string kNot = Gbk("不"), kOne = Gbk("一"), kPowers = Gbk("百千万亿");
    static const std::string kNumbered = Gbk("|月|日|号|楼|班|年级|级|审|季度|期|环|线|");
    for (std::size_t i = 0; i + 1 < words.size(); ++i)
    {
        CHINESE_WordRecord& word = words[i];
        const CHINESE_WordRecord& next = words[i + 1];
        const std::size_t tone = next.phones.find_first_of("12345");
        if (!IsSounding(word) || word.breakLevel >= kBreakShort || tone == std::string::npos)
            continue;
        const bool isFourth = next.phones[tone] == '4';
        const bool isCount = kNumbered.find(kMarker + next.text + kMarker) == std::string::npos && (next.pos != "m" || kPowers.find(next.text.substr(0, 2)) != std::string::npos);
        if (word.text.ends_with(kNot) && isFourth)
            word.phones.end()[-2] = '2';
        else if (word.text == kOne && isCount)
            word.phones.end()[-2] = isFourth ? '2' : '4';
    }
}

void ListenToNeighbours(MyVector<CHINESE_WordRecord>& words, const frontend::CLexicon& tables)
{
    std::vector<eastasian::SpokenWord> spoken;
    for (CHINESE_WordRecord& word : words)
        if (IsSounding(word))
            spoken.push_back({.text = Utf8(word.text), .tag = word.pos, .sounds = word.isSettled ? nullptr : &word.phones});
        else if (!spoken.empty())
            spoken.back().is_before_pause = true;
    eastasian::ListenToNeighbours(spoken, tables);
}

// A third tone rises before another: inside words, or between them.
void RaiseThirdTones(CHINESE_InfoLab& table, bool isInWords)
{
    CHINESE_PhoneRecord* before = nullptr;
    for (CHINESE_PhoneRecord& record : table)
    {
        if (record.tone == '3' && before && before->tone == '3' && (before->wordIndex == record.wordIndex) == isInWords)
            before->tone = '2';
        if (IsPause(record.phone))
            before = nullptr;
        else if (record.tone != 'x')
            before = &record;
    }
}

void AddPhones(CHINESE_InfoLab& table, const CHINESE_WordRecord& word, std::int32_t wordIndex, std::int32_t& syllables)
{
    const auto first = std::ssize(table);
    for (std::string_view rest = word.phones; !rest.empty();)
    {
        const std::string_view phone = rest.substr(0, rest.find(' '));
        rest.remove_prefix(std::min(phone.size() + 1, rest.size()));
        const bool isPause = IsPause(phone), hasTone = !isPause && util::IsAsciiDigit(phone.back());
        table.push_back({.phone = std::string(phone),
                         .tone = hasTone && phone.back() != '0' ? phone.back() : 'x',
                         .syllableIndex = isPause && syllables > 0 ? syllables - 1 : syllables,
                         .wordIndex = wordIndex,
                         .wordBreak = word.breakLevel,
                         .ending = word.ending});
        syllables += hasTone;
    }
    const std::int32_t firstSyllable = table[static_cast<std::size_t>(first)].syllableIndex, lastSyllable = table.back().syllableIndex;
    for (auto record = table.begin() + first; record != table.end(); ++record)
    {
        record->wordSyllables = lastSyllable - firstSyllable + 1;
        record->syllablePosInWord = record->syllableIndex - firstSyllable + 1;
        record->syllablePosFromWordEnd = lastSyllable - record->syllableIndex + 1;
    }
}

// A phrase ends with a word before a pause.
void CountPhrases(CHINESE_InfoLab& table)
{
    const std::int32_t words = table.back().wordIndex + 1;
    for (auto begin = table.begin(); begin != table.end();)
    {
        auto end = begin;
        while (end != table.end() && (end->wordBreak < kBreakPause || (end + 1 != table.end() && end[1].wordIndex == end->wordIndex)))
            ++end;
        end += end != table.end();
        const std::int32_t first = begin->wordIndex, count = end[-1].wordIndex - first + 1;
        for (; begin != end; ++begin)
        {
            begin->ending = end[-1].ending;
            begin->phraseWords = count;
            begin->wordPosInPhrase = begin->wordIndex - first + 1;
            begin->wordPosFromPhraseEnd = count - (begin->wordIndex - first);
            begin->wordsToSentenceEnd = words - begin->wordIndex;
        }
    }
}

}

int CHINESE_ProcessLingAnal(CHINESE_Context& context, std::string_view sentence, CHINESE_InfoLab& table)
{
    MyVector<CHINESE_WordRecord>& words = context.words;
    std::string normalised, marked;
    table.clear();
    ChinesePreprocess_Do(normalised, marked, sentence);
    CHINESE_FillSent(words, normalised, marked);
    if (words.empty())
        return -1;
    CHINESE_TaggingPosTag(words);
    CHINESE_ConversionG2P(context.english, words);
    CHINESE_PredictPhraseBreak(context.crf, words);
    if (context.as_spoken)
        JoinShortPhrases(words);
    if (std::ranges::none_of(words, IsSounding))
        return 0;

    ChangeTones(words);
    ListenToNeighbours(words, context.english.data.m_lexicon);
    WritePauses(words);
    std::int32_t wordIndex = 0, syllables = 0;
    for (const CHINESE_WordRecord& word : words)
        if (IsSounding(word))
            AddPhones(table, word, wordIndex++, syllables);
    CountPhrases(table);
    if (context.as_spoken)
        RaiseThirdTones(table, true);  // first: 总统 keeps its last tone in zóng tǒng xuán jǔ
    RaiseThirdTones(table, false);
    return 0;
}

}
