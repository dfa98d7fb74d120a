#include "lang/eastasian/chinese_sentence.h"

#include "frontend/text/rewrite_rules.h"
#include "lang/eastasian/chinese_dashes.h"
#include "lang/eastasian/chinese_gaps.h"
#include "lang/eastasian/chinese_text.h"
#include "util/ascii.h"

#include <array>
#include <utility>

namespace qlv::eastasian {

using namespace frontend::tn;

namespace {

void ReadMinus(Rewriter& match)  // "f(x)−x" keeps it; elsewhere, as in "Wi－Fi", it is as good as a hyphen
{
    const std::string_view before = match.Before(), after = match.After();
    const auto isOperand = [](char c) { return util::IsAsciiLetter(c) || c == '(' || c == ')'; };
    const bool isBetweenOperands = !before.empty() && !after.empty() && (isOperand(before.back()) || isOperand(after.front())) &&
                                   (isOperand(before.back()) || util::IsAsciiDigit(before.back())) && (isOperand(after.front()) || util::IsAsciiDigit(after.front()));
    const bool isInWord = LastLetters(before).size() > 1 || FirstLetters(after).size() > 1;
    match.doReplace(isBetweenOperands && !isInWord ? "−" : "-", 0);
}

void JoinWeekdays(Rewriter& match)  // "周一 - 周五", "周一9:00-周五18:00", but "开会-周五"
{
    constexpr std::string_view kEnds = "一二三四五六日天点點分";
    match.Require(EndsWithDigit(match.Before()) || IsAmong(LastCharacter(match.Before()), kEnds));
    match.doReplace("到", 1);
}

// "他在《中国日报》上看到": no pause inside a phrase.
void OpenTitle(Rewriter& match)
{
    match.Require(EndsWithChinese(match.Before()));
    match.doReplace(" ", 0);
}
void CloseTitle(Rewriter& match)
{
    constexpr std::string_view kLeaning = "上中里裡裏内內的一等和与與及之这這第";
    match.Require(IsAmong(CharacterAt(match.After(), 0), kLeaning));
    match.doReplace(" ", 0);
}

// "后缀-an": no minus
void DropHyphen(Rewriter& match)
{
    const std::string_view before = match.Before();
    match.Require(before.empty() || (!EndsWithDigit(before) && !util::IsAsciiLetter(before.back()) && before.back() != ')' && before.back() != '-'));
    match.doRemove(1);
}

}

std::string PrepareSentence(std::string_view sentence, const frontend::CLexicon& tables, DateOrder order)
{
    static const std::array kSigns = {
        Rule{regex("丶"), [](Rewriter& match) { match.doReplace("、", 0); }},  // a stroke that looks so
        Rule{regex("－|−"), ReadMinus},
    };
    static const std::array kOthers = {
        Rule{regex("(”|」|』|》)(“|「|『|《)"), [](Rewriter& match) { match.doPushBack("、", 1); }},  // 《呐喊》《彷徨》
        Rule{regex("(\\s*(-|~|～|–|—)\\s*)(周|週|星期|礼拜|禮拜)(一|二|三|四|五|六|日|天)"), JoinWeekdays},
        Rule{regex("《"), OpenTitle},
        Rule{regex("》"), CloseTitle},
        Rule{regex("(-)[a-zA-Z]"), DropHyphen},
        Rule{regex("--+"), [](Rewriter& match) { match.doReplace("，", 0); }},
    };
    std::string prepared = PrepareNumbers(Rewrite(PauseAtGaps(sentence, tables), kSigns, tables), tables, order);
    return PauseAtDashes(Rewrite(std::move(prepared), kOthers, tables), tables);
}

}
