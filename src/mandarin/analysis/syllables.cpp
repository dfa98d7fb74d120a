#include "mandarin/analysis/syllables.h"

#include "mandarin/gbk.h"
#include "mandarin/lexicon/names.h"
#include "mandarin/tables/tables.h"

#include <algorithm>

namespace qlv::mandarin {
namespace {

constexpr std::uint32_t kPosEtc = 256;  // other parts of speech go by their letter

std::uint32_t NumberOfPos(std::string_view pos)
{
    return pos == "etc" ? kPosEtc : pos.size() == 1 ? static_cast<std::uint8_t>(pos[0]) : 0u;
}

std::string_view TextOf(std::uint16_t syllable)
{
    return syllable ? kSyllableTexts[syllable - 1] : std::string_view();
}

// A word in full-width letters as ASCII; empty for any other.
std::string FoldLatin(std::string_view word)
{
    std::string folded;
    for (std::size_t at = 0; at < word.size(); at += 2)
    {
        const Code code = CodeAt(word, at);
        if (code < FullWidth('@') || code >= 0xA400)
            return {};
        folded += static_cast<char>(code & 0x7F);
    }
    return folded;
}

std::string ReadChineseWord(std::string_view word, std::string_view pos)
{
    std::string syllables;
    const auto exception = kExceptionWords.Find(word);
    const bool isName = !exception && word.size() > 2 && !FindUsedWord(word).tag;
    if (isName)
        pos = {};  // as characters sound by themselves
    for (std::size_t at = 0; at < word.size(); at += 2)
    {
        const Code code = CodeAt(word, at);
        std::uint16_t syllable = exception ? kExceptionSyllables[exception->character + at / 2] : isName ? SyllableInName(word, at) : std::uint16_t{0};
        if (syllable == 0)
            syllable = FindReading(kCharacterReadings, code);
        std::string_view text = syllable ? TextOf(syllable) : CHINESE__Predictg2p(word.substr(at, 2), pos);
        if (text.empty())
            text = TextOf(FindReading(kRareReadings, code));
        syllables.append(text) += ' ';
    }
    return syllables;
}

// 得 begins no complement behind a noun, or behind a verb with its object: 肉得切薄, 骑车得戴头盔.
bool MeansMust(const CHINESE_WordRecord& before, const CHINESE_WordRecord& next, const CHINESE_WordRecord* secondNext)
{
    static const std::string kObjects = Gbk("户车房票货钱饭菜药水酒茶学课班书字信婚家门路山船机店院城国卡证澡脸牙头发觉歌舞球棋牌架烟病针血伞床地树花鱼肉面话雨雪会试考研意戏照衣鞋帽"),
                             kAlsoVerbs = Gbk("炸夹卡雕锯酸气辣"), kVerbal = Gbk("|布置|规划|计划|装饰|搭配|策划|护理|绿化|打扮|装修|设计|表现|训练|"), kSpans = Gbk("天年夜"),
                             kPaying = Gbk("|花|押|谢谢|"), kDegrees = Gbk("|很|太|真|更|最|挺|极|非常|十分|特别|比较|格外|这么|那么|如此|偏|像|跟|");
    constexpr std::size_t kPair = 4;  // bytes
    const Code last = CodeBefore(before.text, before.text.size());
    const bool isNoun = FindUsedWord(before.text).tag == 'n' && kVerbal.find(kMarker + before.text + kMarker) == std::string::npos && !(before.text.size() < kPair && IsAmong(last, kAlsoVerbs));
    const bool hasObject = before.text.size() >= kPair && before.pos == "v" && IsAmong(last, kObjects);
    const bool isSpan = next.pos == "m" && IsAmong(CodeBefore(next.text, next.text.size()), kSpans);
    const bool isPredicate = next.pos == "v" || next.pos == "p" || next.pos == "r" || next.pos == "t" || next.pos == "d" || (next.pos == "a" && secondNext && secondNext->pos == "v") || isSpan || kPaying.find(kMarker + next.text + kMarker) != std::string::npos;
    return (isNoun || hasObject) && isPredicate && kDegrees.find(kMarker + next.text + kMarker) == std::string::npos;
}

// As the words around it tell; empty if they don't.
std::string ReadBesideNeighbours(const MyVector<CHINESE_WordRecord>& words, std::size_t number)
{
    const auto isLatin = [](const CHINESE_WordRecord& word) { return IsLetterOrDigit(CodeAt(word.text, 0)); };
    const auto isMark = [&](const CHINESE_WordRecord* word) { return !word || (IsSymbol(CodeAt(word->text, 0)) && !isLatin(*word)); };
    const auto neighbour = [&](int steps) {
        const int step = steps < 0 ? -1 : 1;
        std::ptrdiff_t at = static_cast<std::ptrdiff_t>(number);
        const CHINESE_WordRecord* word = nullptr;
        for (; steps != 0; steps -= word && isMark(word) ? 0 : step)
            word = GetValueMyVector(words, at += step);
        return word;
    };
    const auto isPause = [&](int step) { return isMark(GetValueMyVector(words, static_cast<std::ptrdiff_t>(number) + step)); };
    const auto pause = [&](int step) { return isPause(step) ? "2" : "255"; };

    const CHINESE_WordRecord& word = words[number];
    if (std::ranges::none_of(kNeighbourRules, [&](const NeighbourRule& rule) { return std::string_view(rule.word) == word.text; }))
        return {};
    const CHINESE_WordRecord* const before = neighbour(-1);
    const CHINESE_WordRecord* const next = neighbour(1);
    const auto textOf = [](const CHINESE_WordRecord* w) { return w ? w->text : std::string(); };
    const auto tagOf = [&](const CHINESE_WordRecord* w) { return !w ? std::string() : isLatin(*w) ? "nx" : w->pos; };
    const std::string found[NeighbourRule::Places] = {textOf(next), textOf(before), word.pos, tagOf(next), tagOf(before), pause(-1), pause(1), textOf(neighbour(2)), textOf(neighbour(3)), textOf(neighbour(-2))};
    for (const NeighbourRule& rule : kNeighbourRules)
    {
        bool fits = std::string_view(rule.word) == word.text;
        for (std::size_t place = 0; fits && place < NeighbourRule::Places; ++place)
            if (const std::string_view choices = rule.choices[place]; !choices.empty())
                fits = choices.find(kMarker + found[place] + kMarker) != choices.npos;
        if (!fits)
            continue;
        std::string syllables;
        for (const std::uint16_t syllable : rule.syllables)
            if (syllable)
                syllables.append(TextOf(syllable)) += ' ';
        return syllables;
    }
    static const std::string kMust = Gbk("得");
    return word.text == kMust && before && next && !isPause(-1) && !isPause(1) && MeansMust(*before, *next, neighbour(2)) ? "dei3 " : std::string();
}

// An initial and a final with its tone, or what has only one of them. What follows a
// character without a reading is silent.
std::string CutSyllables(std::string_view syllables)
{
    constexpr std::size_t kWithInitial = 4;

    std::string phones;
    while (!syllables.empty() && syllables[0] != ' ')
    {
        const std::string_view syllable = syllables.substr(0, syllables.find(' '));
        syllables.remove_prefix(std::min(syllable.size() + 1, syllables.size()));
        const std::size_t initial = syllable.size() == kWithInitial ? 1 : 0;
        if (initial)
            phones.append(syllable.substr(0, initial)) += ' ';
        phones.append(syllable.substr(initial)) += ' ';
    }
    return phones;
}

// 儿 only colours the last syllable of words that no table has with it: 旁边儿, 聊天儿.
void JoinEr(MyVector<CHINESE_WordRecord>& words)
{
    static const std::string kEr = Gbk("儿"), kColoured = Gbk("边口里上下面头角天底旁院屋门弯圈滚条根枝叶瓣仁汤汁丝块片珠皮腿脖绢带名号盆瓶盒杯盘慢悄偷远乖便闷嘴同板");
    constexpr std::string_view kColour = "er5 ";

    for (std::size_t i = words.size(); i-- > 1;)
    {
        CHINESE_WordRecord& before = words[i - 1];
        if (words[i].text != kEr || !IsAmong(CodeBefore(before.text, before.text.size()), kColoured))
            continue;
        before.text += kEr;
        before.syllables += kColour;
        before.phones += kColour;
        words.erase(words.begin() + static_cast<std::ptrdiff_t>(i));
    }
}

}

const char* CHINESE_GetPszPhoneme(std::uint16_t number)
{
    return number >= 1 && number <= kNumberedSyllables ? kSyllableTexts[number - 1] : nullptr;
}

std::string_view CHINESE__Predictg2p(std::string_view character, std::string_view pos)
{
    const Code code = character.size() == 2 ? CodeAt(character, 0) : Code{0};
    const std::uint32_t posNumber = NumberOfPos(pos);
    const std::uint16_t syllable = posNumber ? FindReading(kPolyphoneReadings, std::uint32_t{code} << 16 | posNumber) : std::uint16_t{0};
    return TextOf(syllable ? syllable : FindReading(kDefaultReadings, code));
}

void CHINESE_ConversionG2P(const EnglishReaders& english, MyVector<CHINESE_WordRecord>& words)
{
    for (std::size_t i = 0; i < words.size(); ++i)
    {
        CHINESE_WordRecord& word = words[i];
        const std::string latin = FoldLatin(word.text);
        word.syllables = latin.empty() ? ReadBesideNeighbours(words, i) : CHINESE_ReadEnglishWord(english, latin);
        word.isSettled = !word.syllables.empty();
        if (word.syllables.empty())
            word.syllables = ReadChineseWord(word.text, word.pos);
        word.phones = CutSyllables(word.syllables);
    }
    JoinEr(words);
}

}
