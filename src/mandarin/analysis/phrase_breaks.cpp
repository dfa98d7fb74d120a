#include "mandarin/analysis/phrase_breaks.h"

#include "mandarin/gbk.h"
#include "mandarin/lexicon/lexicon.h"

#include <algorithm>
#include <vector>

namespace qlv::mandarin {
namespace {

// Words that begin a phrase if they are conjunctions where they stand.
bool IsBreakConjunction(const std::string& word)
{
    static const std::string kWords[] = {
        Gbk("即使"), Gbk("但是"), Gbk("跟"),   Gbk("与"),   Gbk("同"),   Gbk("及"),   Gbk("而"),   Gbk("况"),   Gbk("况且"), Gbk("何况"),
        Gbk("乃至"), Gbk("则"),   Gbk("乃"),   Gbk("就"),   Gbk("于是"), Gbk("至于"), Gbk("说到"), Gbk("此外"), Gbk("像"),   Gbk("如"),
        Gbk("一般"), Gbk("比方"), Gbk("然而"), Gbk("偏偏"), Gbk("只是"), Gbk("不过"), Gbk("致"),   Gbk("不料"), Gbk("岂知"), Gbk("原来"),
        Gbk("因为"), Gbk("由于"), Gbk("以便"), Gbk("因此"), Gbk("所以"), Gbk("是故"), Gbk("以致"), Gbk("或"),   Gbk("抑"),   Gbk("如果"),
        Gbk("若是"), Gbk("假如"), Gbk("假使"), Gbk("倘若"), Gbk("要是"), Gbk("好比"), Gbk("如同"), Gbk("似乎"), Gbk("等于"), Gbk("不如"),
        Gbk("不及"), Gbk("虽然"), Gbk("固然"), Gbk("尽管"), Gbk("纵然"),
    };
    return std::ranges::find(kWords, word) != std::end(kWords);
}

// As "not ..., but ...": a pause if one word stands between them.
bool IsPair(const std::string& word, const std::string& other)
{
    static const std::pair<std::string, std::string> kPairs[] = {
        {Gbk("不是"), Gbk("就是")}, {Gbk("与其"), Gbk("不如")}, {Gbk("若"), Gbk("则")}, {Gbk("虽然"), Gbk("可")}, {Gbk("非"), Gbk("即")},
    };
    return std::ranges::any_of(kPairs, [&](const auto& pair) { return pair.first == word && pair.second == other; });
}

bool IsLongPauseMark(Code code)
{
    static const std::string kMarks = Gbk("；：？！—");
    return IsAmong(code, kMarks);
}

bool IsPauseMark(Code code)
{
    static const std::string kMarks = Gbk("，、（）");
    return IsLongPauseMark(code) || IsAmong(code, kMarks);
}

// Several marks may stand in one word: 」，
Code PauseMarkIn(std::string_view marks)
{
    for (std::size_t at = 0; at < marks.size(); at += 2)
        if (const Code code = CodeAt(marks, at); IsPauseMark(code))
            return code;
    return Code{0};
}

std::string LabelOf(const CRF_Model& model, const MyVector<CHINESE_WordRecord>& words, std::ptrdiff_t i)
{
    constexpr std::string_view kPlaces = "abcdef";  // from the second word before to the third one behind
    constexpr std::ptrdiff_t kBefore = 2;

    MyVectorAddr<std::string> sequence(1);
    for (std::ptrdiff_t n = 0; n < std::ssize(kPlaces); ++n)
    {
        const CHINESE_WordRecord* neighbour = GetValueMyVector(words, i - kBefore + n);
        sequence[0].push_back(kPlaces[static_cast<std::size_t>(n)] + (neighbour ? neighbour->pos : std::string()));
    }
    MyVector<std::string> labels;
    EvalCRF(model, sequence, labels);
    return labels[0];
}

bool IsNumber(const CHINESE_WordRecord& word)
{
    static const std::string kNumerals = Gbk("零一二两三四五六七八九十百千万亿点");
    for (std::size_t at = 0; at < word.text.size(); at += 2)
        if (kNumerals.find(word.text.substr(at, 2)) == std::string::npos)
            return false;
    return !word.text.empty();
}

// As 叫我, 对我, 但如果, 采用与(它类似的), 一则, 五百欧元.
bool BelongTogether(const CHINESE_WordRecord& word, const CHINESE_WordRecord& next)
{
    static const std::string kWith[] = {Gbk("与"), Gbk("跟"), Gbk("同")}, kItem = Gbk("则");
    const bool isWith = std::ranges::find(kWith, next.text) != std::end(kWith);
    const bool isCounted = next.pos == "q" || next.pos == "n" || next.pos == "etc" || next.text == kItem;
    static const std::string kTo = Gbk("对");
    return word.pos == "p" || ((word.pos == "v" || word.text == kTo) && next.pos == "r") || (word.pos == "c" && next.pos == "c") || ((word.pos == "v" || word.pos == "d") && isWith) ||
           (IsNumber(word) && !next.phones.empty() && isCounted);
}

// As 上 in (在桌子)上, also behind the blank that a title leaves.
bool IsBeforePlace(const MyVector<CHINESE_WordRecord>& words, std::ptrdiff_t i)
{
    static const std::string kBlank = Gbk("　");
    const CHINESE_WordRecord* next = GetValueMyVector(words, i + 1);
    if (next && next->sourceText == kBlank)
        next = GetValueMyVector(words, i + 2);
    return next && next->pos == "f" && next->text.size() == kBlank.size();
}

// What certain words around the end of a word ask for, whatever the model says.
std::int32_t LevelByWords(const std::string& before, const CHINESE_WordRecord& word, const CHINESE_WordRecord& next, std::int32_t level)
{
    static const std::string kParticles[] = {Gbk("吧"), Gbk("吗"), Gbk("们")}, kHaveBeen = Gbk("去过"), kSo = Gbk("这么");
    constexpr std::size_t kLongest = 4;  // bytes: only words of one or two characters count

    const auto begins = [&](const std::string& particle) { return next.text.size() <= kLongest && next.text.starts_with(particle); };
    if (IsPair(before, next.text))
        return kBreakPause;
    if (std::ranges::any_of(kParticles, begins))
        return kBreakNone;
    if ((before.empty() || before.size() > kLongest) && word.text == kHaveBeen && next.text == kSo)
        return kBreakPause;
    if (BelongTogether(word, next))
        return kBreakNone;
    if (next.pos == "c" && IsBreakConjunction(next.text))
        return kBreakPause;
    return level;
}

}

void CHINESE_TaggingPosTag(MyVector<CHINESE_WordRecord>& words)
{
    for (CHINESE_WordRecord& word : words)
        if (word.pos.empty())
            word.pos = CHINESE__PredictPosTag(word.sourceText);
}

std::string CHINESE__PredictPosTag(std::string_view word)
{
    const Code code = word.size() == 2 ? CodeAt(word, 0) : Code{0};
    if (IsLetter(code))
        return "nx";
    if (IsDigit(code))
        return "m";
    const char tag = IsSymbol(code) ? '_' : code ? CHINESE_LookupLexicon(word) : '\0';
    return tag == '_' ? "etc" : std::string(1, tag ? tag : 'n');
}

void CHINESE_PredictPhraseBreak(const CRF_Model& model, MyVector<CHINESE_WordRecord>& words)
{
    CHINESE_WordRecord* sounding = nullptr;  // the last one
    for (std::ptrdiff_t i = 0; i < std::ssize(words); ++i)
    {
        CHINESE_WordRecord& word = words[static_cast<std::size_t>(i)];
        const CHINESE_WordRecord* before = GetValueMyVector(words, i - 1);
        const CHINESE_WordRecord* next = GetValueMyVector(words, i + 1);
        if (!word.phones.empty())
            sounding = &word;
        else if (const Code mark = PauseMarkIn(word.sourceText))
        {
            // The mark itself is silent: the word before it makes the pause.
            word.breakLevel = kBreakPause;
            if (sounding)
            {
                sounding->breakLevel = kBreakPause;
                sounding->ending = IsLongPauseMark(mark) ? frontend::PhraseEnding::Semicolon : frontend::PhraseEnding::Comma;
            }
            continue;
        }
        word.breakLevel = model.labelNames.empty() || LabelOf(model, words, i) == "1" ? kBreakNone : kBreakPause;
        if (IsBeforePlace(words, i))
            word.breakLevel = kBreakNone;
        else if (next)
            word.breakLevel = LevelByWords(before ? before->text : std::string(), word, *next, word.breakLevel);
    }
}

void JoinShortPhrases(MyVector<CHINESE_WordRecord>& words)
{
    // Characters before and behind a pause that no mark asks for.
    struct Least { std::size_t before, behind; };
    constexpr Least kUsual = {9, 5}, kBeforeAnd = {18, 8}, kBetweenNouns = {40, 8};
    static const std::string kAnd[] = {Gbk("和"), Gbk("与"), Gbk("跟"), Gbk("同"), Gbk("及"), Gbk("或"), Gbk("及其"), Gbk("以及")};
    constexpr std::size_t kCharacter = 2;
    const auto isNoun = [](const CHINESE_WordRecord& word) { return word.pos == "n"; };

    // From the end, as the next mark tells how much is behind.
    std::vector<std::size_t> behind(words.size() + 1);
    for (std::size_t i = words.size(); i-- > 0;)
        behind[i] = PauseMarkIn(words[i].sourceText) ? 0 : behind[i + 1] + (words[i].phones.empty() ? 0 : words[i].text.size() / kCharacter);

    std::size_t before = 0;
    for (std::size_t i = 0; i + 1 < words.size(); ++i)
    {
        CHINESE_WordRecord& word = words[i];
        const CHINESE_WordRecord& next = words[i + 1];
        before += word.phones.empty() ? 0 : word.text.size() / kCharacter;
        const bool isBeforeAnd = std::ranges::find(kAnd, next.text) != std::end(kAnd);
        const bool isName = word.text.size() == kCharacter && next.text.size() == kCharacter;  // 李明, which no list has
        const Least least = isBeforeAnd ? kBeforeAnd : isNoun(word) && isNoun(next) ? kBetweenNouns : kUsual;
        if (behind[i] > 0 && behind[i + 1] > 0 && (isName || before < least.before || behind[i + 1] < least.behind))
            word.breakLevel = kBreakNone;
        if (word.breakLevel == kBreakPause)
            before = 0;
    }
}

}
