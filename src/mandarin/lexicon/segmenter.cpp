/*
 * Splits normalised GBK text into word records by dynamic programming. CHINESE_FillSent alternates
 * between plain text, which it gathers into a run, and the symbols between two markers, which
 * become one word as they stand. AddRun scores the cuts of a run from left to right and then walks
 * the best one backwards, while TearsNumber vetoes words that would break a numeral. AddRun counts
 * in characters and TearsNumber in bytes, two to a character.
 */
#include "mandarin/lexicon/segmenter.h"

#include "mandarin/gbk.h"
#include "mandarin/lexicon/lexicon.h"
#include "mandarin/lexicon/names.h"
#include "mandarin/tables/tables.h"

#include <algorithm>
#include <vector>

namespace qlv::mandarin {
namespace {

std::string PosOf(char tag)
{
    switch (tag)
    {
    case 0: return {};
    case '+': return "nx";
    case '_': return "etc";
    default: return {tag};
    }
}

void AddWord(MyVector<CHINESE_WordRecord>& words, std::string_view source, std::string_view text, char tag)
{
    words.push_back({.sourceText = std::string(source), .text = std::string(text), .pos = PosOf(tag)});
}

// As 四|十分钟, 高三|百米, 第一|百五十 and 百分之|一时 would.
bool TearsNumber(std::string_view run, std::size_t start, std::size_t end, const UsedWord& word)
{
    static const std::string kNumerals = Gbk("零一二两三四五六七八九十百千万亿"), kPowers = Gbk("十百千万亿"), kLarge = Gbk("百千万亿"),
                             kOrdinal = Gbk("第"), kMeasured = Gbk("高宽长深厚"), kBehindLength = Gbk("十百千万点米丈尺层"), kShare = Gbk("分之");
    const Code before = CodeBefore(run, start), first = CodeAt(run, start), last = CodeBefore(run, end), next = CodeAt(run, end);
    const bool endsInNumber = IsAmong(last, kNumerals);
    // Comes before the exemption of 'm', which would let 第一 pass in 第一百五十 if it had that tag.
    if (IsAmong(first, kOrdinal))
        return endsInNumber && IsAmong(next, kLarge);
    if (word.tag == 'm')
        return false;
    // 6 bytes are three characters, and 4 below are two.
    const bool isNumbered = end - start == 6 && word.tag == 'n' && endsInNumber && IsAmong(next, kLarge);  // 数学一, but 数学一百三
    const bool isLength = end - start == 4 && IsAmong(first, kMeasured) && endsInNumber;  // 高三 is a class, too
    const bool isShare = IsAmong(first, kNumerals) && run.substr(0, start).ends_with(kShare);
    // In 四十分钟 the candidate 十分钟 begins with 十 behind 四 and is refused; in 十分好 no numeral stands
    // before 十分, so it passes.
    return isShare || isNumbered || (IsAmong(first, kPowers) && IsAmong(before, kNumerals)) || (isLength && IsAmong(next, kBehindLength));
}

// Cuts a run of Chinese characters.
void AddRun(MyVector<CHINESE_WordRecord>& words, std::string_view run)
{
    constexpr std::size_t kLongest = WordTable::kLongestWord;
    constexpr int kUnknown = -2;  // how often it is used, as a power of 2

    struct End
    {
        int score = 0;             // of the best way to cut all up to here
        std::size_t length = 0;    // of its last word
        char tag = 0;
    };
    std::vector<End> ends(run.size() / 2 + 1);
    for (std::size_t end = 1; end < ends.size(); ++end)
        for (std::size_t length = 1; length <= std::min(kLongest, end); ++length)
        {
            const std::size_t start = end - length;
            const std::string_view text = run.substr(start * 2, length * 2);
            UsedWord word = FindUsedWord(text);
            // The lexicon goes first, so a word that it has keeps its own tag and is never taken
            // for a name.
            if (!word.tag && length > 1)
                word = FindName(text);
            if (length > 1 && (!word.tag || TearsNumber(run, start * 2, end * 2, word)))
                continue;
            const int score = ends[start].score + (word.tag ? word.uses : kUnknown) - kAllUses;
            // A single character is taken without comparison: it makes every position reachable
            // and sets the score that longer words must match. On a tie the longer word wins, as
            // lengths go up.
            if (length == 1 || score >= ends[end].score)
                ends[end] = {score, length, word.tag};
        }

    const std::size_t first = words.size();
    for (std::size_t end = ends.size() - 1; end > 0; end -= ends[end].length)
    {
        const std::string_view word = run.substr((end - ends[end].length) * 2, ends[end].length * 2);
        AddWord(words, word, word, ends[end].tag);
    }
    // The walk found the last word first. Words that were there before this run keep their places.
    std::reverse(words.begin() + static_cast<std::ptrdiff_t>(first), words.end());
}

// What stands before the next marker; it is cut off with that marker.
std::string_view TakeSegment(std::string_view& text)
{
    const std::string_view segment = text.substr(0, text.find(kMarker));
    // Without a marker the segment is the whole text, and min keeps the cut from going past its
    // end.
    text.remove_prefix(std::min(segment.size() + 1, text.size()));
    return segment;
}

}

void CHINESE_FillSent(MyVector<CHINESE_WordRecord>& words, std::string_view normalised, std::string_view marked)
{
    words.clear();
    std::string run;  // goes on behind empty segments
    while (!normalised.empty())
    {
        run += TakeSegment(normalised);
        // Dropped just to keep both texts in step; the plain characters come from `normalised`.
        TakeSegment(marked);
        const std::string_view text = TakeSegment(normalised), source = TakeSegment(marked);
        if (text.empty())
            continue;
        AddRun(words, run);
        run.clear();
        AddWord(words, source, text, CHINESE_LookupLexicon(text));
    }
    AddRun(words, run);
}

}
