#include "lang/eastasian/korean_numbers.h"

#include "frontend/text/rewrite_rules.h"
#include "util/ascii.h"
#include "util/characters.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <string_view>
#include <utility>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

enum KoreanTable : std::uint32_t  // data/ko_KR/tables.txt tells what each holds
{
    kParticles = 20,
    kCounted = 21,
    kDone = 22,
    kChosen = 23,
    kBeforeNumbers = 24,
    kBehindNumbers = 25,
    kBeforeChapters = 26,
    kBehindGenerations = 27,
    kMoney = 28,
    kOpen = 29,
};

constexpr std::size_t kSyllable = 3;  // bytes

// ---- Words ----

constexpr std::string_view kBorders = " .,?!()~/";
constexpr std::size_t kLongestWord = 12 * kSyllable;

// Of longer ones only a part.
std::string_view FirstWord(std::string_view text)
{
    text = text.substr(0, kLongestWord);
    return text.substr(0, text.find_first_of(kBorders));
}
std::string_view LastWord(std::string_view text)
{
    text.remove_suffix(text.ends_with(' ') ? 1 : 0);
    text.remove_prefix(text.size() - std::min(text.size(), kLongestWord));
    return text.substr(text.find_last_of(kBorders) + 1);
}

template<std::size_t count>
bool EndsWithOneOf(std::string_view word, const std::array<std::string_view, count>& ends)
{
    return std::ranges::any_of(ends, [&](std::string_view end) { return word.size() > end.size() && word.ends_with(end); });
}

// Whether the table has the word; there, "*" stands for any beginning or end.
bool IsIn(const Rewriter& match, KoreanTable table, std::string_view word)
{
    const auto find = [&](const std::string& text) { return match.Tables().Find(table, text).has_value(); };
    if (word.empty() || find(std::string(word)))
        return !word.empty();
    for (std::size_t size = kSyllable; size <= word.size(); size += kSyllable)
        if (find(std::string(word.substr(0, size)) + "*") || find("*" + std::string(word.substr(word.size() - size))))
            return true;
    return false;
}

// The same for nouns, which may have a particle behind them.
bool IsNounIn(const Rewriter& match, KoreanTable table, std::string_view word)
{
    for (std::size_t size = word.size() / kSyllable * kSyllable; size > 0; size -= kSyllable)
        if ((size == word.size() || IsIn(match, kParticles, word.substr(size))) && IsIn(match, table, word.substr(0, size)))
            return true;
    return false;
}

// ---- What stands on both sides tells whether a number names ----

constexpr std::array<std::string_view, 4> kTopics = {"은", "는", "이", "가"};
constexpr std::array<std::string_view, 2> kObjects = {"을", "를"};
constexpr std::array<std::string_view, 17> kCopulas = {"입니", "이에요", "이다", "이야", "이고", "이며", "이라고", "이라는", "이었", "이지", "이죠", "이네", "이래", "이요", "인", "일", "요"};

struct Neighbours
{
    std::string_view before, particle, behind;  // 기호, 은 and 누구 in 기호 3번은 누구
};

bool IsOneOfSeveral(const Rewriter& match, const Neighbours& words)
{
    const bool standsBefore = words.particle.empty() && !words.behind.empty();
    if (match.Group(2).find("말고") != std::string_view::npos || (standsBefore && IsIn(match, kBehindNumbers, words.behind)))  // 1번 말고 2번 주세요, 매일 2번 버스
        return true;
    const bool isTopic = standsBefore && EndsWithOneOf(words.before, kTopics);  // 점심은 2번 세트로
    if ((!isTopic && IsNounIn(match, kCounted, words.before)) || EndsWithOneOf(words.before, kObjects))  // 하루 2번, 우승은 2번, 벨을 2번 눌러
        return false;
    if (standsBefore)  // 기호 2번 찍었어, 2번 문제, 2번 눌러, but 2번 갔다, 2번 3알씩
        return IsIn(match, kBeforeNumbers, words.before) || (!IsIn(match, kCounted, words.behind) && IsNounIn(match, kBehindNumbers, words.behind)) || IsIn(match, kChosen, words.behind) ||
               !(IsNounIn(match, kCounted, words.behind) || IsIn(match, kDone, words.behind) || util::IsAsciiDigit(words.behind.front()));
    const bool isRow = match.Group(2).find("번") != std::string_view::npos;
    const bool hasCopula = std::ranges::any_of(kCopulas, [&](std::string_view copula) { return words.particle.starts_with(copula); });
    if (words.particle.empty() || hasCopula)  // 1번, 2번입니다, 번호 2번, 정답은 2번인데
        return isRow || IsNounIn(match, kBeforeNumbers, words.before) || EndsWithOneOf(words.before, kTopics);
    return words.particle == "이" || IsIn(match, kBehindNumbers, words.particle);  // 2번이 좋아, 2번을 푸세요, but 2번씩
}

bool IsNamed(const Rewriter& match, std::string_view counter, const Neighbours& words)
{
    if (words.before == "제")
        return !match.Group(2).empty();  // patterns know 제3장, but not 제3~5장
    if (counter == "번")
        return !words.particle.starts_with("째") && IsOneOfSeveral(match, words);
    if (counter == "대")
        return words.particle.empty() && !match.Group(1).ends_with('0') && IsNounIn(match, kBehindGenerations, words.behind);  // 3~4대 회장, but 30대 여성
    return counter == "장" && IsIn(match, kBeforeChapters, words.before);
}

// A part of a longer number, a code or a date; and 9-3번 of a train's doors.
bool IsCutOut(const Rewriter& match)
{
    constexpr std::string_view kSigns = ".,-/:~";
    const char before = match.Before().empty() ? ' ' : match.Before().back();
    const std::string_view numbers = match.Group(1), first = numbers.substr(0, numbers.find('-'));
    const std::string_view second = numbers.substr(std::min(first.size() + 1, numbers.size()));
    const bool rises = first.size() == second.size() ? first < second : first.size() < second.size();
    return kSigns.find(before) != kSigns.npos || util::IsAsciiLetter(before) || util::IsAsciiDigit(before) || numbers.front() == '0' ||
           (first.size() < numbers.size() && !rises);
}

void MarkNames(Rewriter& match)
{
    const std::string_view particle = FirstWord(match.After()), rest = match.After().substr(particle.size());
    const Neighbours words = {LastWord(match.Before()), particle, rest.starts_with(' ') ? FirstWord(rest.substr(1)) : std::string_view()};
    match.Require(!IsCutOut(match) && IsNamed(match, match.Group(5), words));
    std::string marked;
    for (const char c : match.Group(1))
    {
        if (util::IsAsciiDigit(c) && (marked.empty() || !util::IsAsciiDigit(marked.back())))
            marked += "№";
        marked += c;
    }
    match.doReplace(marked, 1);
}

// ---- Money ----

void MoveMoney(Rewriter& match)  // $1.5조를 is 1.5조달러를, and $5만을 5만달러를
{
    const std::string_view sign = match.Group(2), particle = match.Group(8);
    std::string amount(match.Group(3));
    amount += match.Tables().Find(kMoney, std::string(sign)).value_or(sign);
    amount += FirstWord(match.After()).empty() ? match.Tables().Find(kOpen, std::string(particle)).value_or(particle) : particle;
    match.doReplace(amount, 0);
}

}

bool SettleNumbers(std::string& text, const frontend::CLexicon& tables)
{
    static const std::array kRules = {
        Rule{regex("(\\d\\d?((~|-|, ?| ~ |번(,|과|이랑|하고|인지| 아니면| 말고| 또는| 혹은)? ?)\\d\\d?)*) ?(번|장|권|대)"), MarkNames},
        Rule{regex("(US)?(\\$|€|£|¥|￡|₩) ?(([0-9,\\.]+(십|백|천)?(만|억|조))+)(달러|유로|원)?(은|을|이|과|으로)?"), MoveMoney},
    };
    const std::string before = std::exchange(text, {});
    text = Rewrite(before, kRules, tables);
    return text != before;
}

}
