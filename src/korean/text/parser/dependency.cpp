/*
 * Builds the first tree from right to left, so that a node is attached when everything behind it
 * already has its head. The search starts at the right neighbour and climbs from head to head up
 * to the root, testing the grammar rules on the way; where none fits, the node goes to the
 * neighbour or the root. A predicate is pushed with its case frames before its own head is sought,
 * so up to the limit the back of the stack is the nearest one. The stack points into `work`, which
 * must not be moved or resized while it is in use.
 */
#include "korean/text/parser/dependency.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/categories.h"
#include "korean/text/parser/tables.h"
#include "korean/text/parser/tree.h"

#include <algorithm>
#include <string_view>

namespace qlv::korean {

namespace {

constexpr std::size_t kMostPredicates = 20;
constexpr int kClauseEnd = 5;  // statuses of a node
// nodes.cpp sets this status under its own constant kNested; the two numbers must stay equal.
constexpr int kNestedQuote = 200;

// --- One rule ---

bool IsOfCategory(int category, std::uint8_t asked)
{
    switch (asked)
    {
    case 0: return true;
    case pos::AnyNoun: return category >= pos::NBN && category <= pos::NQ;
    case pos::AnyPredicate: return category >= pos::PAA && category <= pos::PVG;
    default: return category == asked;
    }
}

// Into and out of a quotation a link leads only past its closing mark.
bool MayCrossQuotes(const EjelNode& dep, const EjelNode& head)
{
    constexpr std::size_t kQuoteEnd = 2;
    // Quotations are numbered from left to right, and 0 is outside. From quotation 2 to a head
    // outside the difference is 2, which passes unless the node was read inside a nested
    // quotation.
    const int inward = dep.quote - head.quote;
    if (inward == 0)
        return true;
    if (inward > 0)
        return (inward == 1 || dep.status != kNestedQuote) && EndsInClosing(dep, kQuoteEnd);
    return (inward == -1 || head.status != kNestedQuote) && IsOneOf(dep.rightCat, pos::NCN, pos::ETM, pos::MMA, pos::MMD, pos::JCM) &&
           EndsInClosing(head, kQuoteEnd);
}

bool CheckGrammar(const GrammarRule& rule, const EjelNode& dep, const EjelNode& head)
{
    const auto& [depLeft, depRight, headLeft, headRight] = rule.tests;
    return IsOfCategory(dep.leftCat, depLeft.category) && IsOfCategory(dep.rightCat, depRight.category) &&
           IsOfCategory(head.leftCat, headLeft.category) && IsOfCategory(head.rightCat, headRight.category) &&
           (rule.maxDistance == 0 || head.index - dep.index <= rule.maxDistance) && (rule.crossesQuotes || MayCrossQuotes(dep, head));
}

enum TestKind { kAnything, kForm, kMeaning, kRelation, kSplitAt, kHeadForm, kHeadAndComma };

// `isWord`: of the word, not of its particle or ending.
bool CheckInDetail(const GrammarTest& test, const EjelNode& node, bool isWord)
{
    const std::string_view words = test.words;
    const EjelNode* const head = node.head;
    const EjelNode* const child = node.firstChild();
    switch (test.kind)
    {
    case kAnything:
        return true;
    case kForm:
        // Once 결혼하 is split, the verb's node begins with 하, so the word to test is read from its
        // first child, 결혼.
        if (isWord && child && IsOneOf(node.leftCat, pos::XSM, pos::XSV, pos::JP))
            return IsListed(child->leftForm().form, words);
        return IsListed(isWord ? node.leftForm().form : node.rightForm().form, words);
    case kMeaning:
        return std::ranges::any_of(isWord ? node.leftFeatures : node.rightFeatures,
                                   [words](std::string_view feature) { return OccursIn(feature, words); });
    case kRelation:
        // sp, sr and !jcm are no relations: GetDepRelAddr answers -1 for them, which no stored
        // relation can equal, and the tests behind it decide.
        return GetDepRelAddr(words) == node.relation || (words == "sp" && node.mark == EjelNode::kComma) ||
               (words == "sr" && node.mark == EjelNode::kClosingQuote) || (words == "!jcm" && (!child || child->rightCat != pos::JCM));
    case kSplitAt:
        return words == CategoryName(node.splitPos);
    case kHeadForm:
        return head && (OccursIn(head->leftForm().form, words) ||
                        (OccursIn("jp", words) && head->head && head->relation == rel::Intra && head->head->leftCat == pos::JP));
    case kHeadAndComma:
        return head && head->forms.size() == 2 && OccursIn(head->forms[0].form, words) && head->forms[1].form == ",";
    default:
        return false;
    }
}

bool Applies(const GrammarRule& rule, const EjelNode& dep, const EjelNode& head)
{
    return CheckGrammar(rule, dep, head) && CheckInDetail(rule.tests[0], dep, true) && CheckInDetail(rule.tests[1], dep, false) &&
           CheckInDetail(rule.tests[2], head, true) && CheckInDetail(rule.tests[3], head, false);
}

// --- The search for a head ---

// 문화적인 것: the adjective stands between a word and what it belongs to.
bool IsPassedOver(const EjelNode& dep, const EjelNode& x)
{
    // In the example x is 문화적 and its head is 인; FindHeadByRules goes on with the head of 인, here
    // 것. Subjects and adverbs, among others, are not sent past, so they can still belong to the
    // adjective.
    return x.head && x.leftCat == pos::NCN && x.leftFeatures.size() > 0 && *x.leftFeatures.begin() == "@적"_ks && x.head->leftCat == pos::JP &&
           x.head->rightCat == pos::ETM && !IsOneOf(dep.rightCat, pos::XSA, pos::JCD, pos::JCS, pos::JPB, pos::ECS) && dep.leftCat != pos::MDG;
}

// 크고 넓은: what belongs to the first adjective is tested against the second one.
const EjelNode& NodeToTest(const EjelNode& dep, const EjelNode& x)
{
    const bool isAdjective = x.leftCat == pos::PAA || (IsOneOf(x.leftCat, pos::JP, pos::XSM) && dep.index != x.index - 1);
    const bool isJoined = isAdjective && x.head && IsListed(x.rightForm().form, "고,며"_ks) && x.head->index - x.index <= 2 &&
                          x.mark != EjelNode::kComma && IsOneOf(x.head->leftCat, pos::XSM, pos::PAA) && IsOneOf(x.head->rightCat, pos::XSA, pos::ETM);
    return isJoined ? *x.head : x;
}

// Answers null when no rule fits; `dep` has got its relation.
EjelNode* FindHeadByRules(EjelNode& dep, EjelNode& candidate)
{
    // One group climbs the whole chain before the next is tried, so a far head found by an early
    // group beats a near one of a later group. Within a group the nearest head wins, and for one
    // head the first rule that fits.
    for (int group = 0; group < kRuleGroups; ++group)
        for (EjelNode* x = &candidate; x;)
        {
            if (IsPassedOver(dep, *x))
            {
                x = x->head->head;
                continue;
            }
            const std::span<const GrammarRule> rules = GrammarRules(group);
            // Distance and quotations are measured to the tested node as well, yet the head that
            // is answered stays x.
            const EjelNode& tested = NodeToTest(dep, *x);
            const auto rule = std::ranges::find_if(rules, [&](const GrammarRule& r) { return Applies(r, dep, tested); });
            // Never rules this head out for the current group only; a later group tests it again.
            if (rule == rules.end() || rule->relation == rel::Never)
            {
                x = x->head;
                continue;
            }
            dep.relation = static_cast<std::uint8_t>(rule->relation);
            if (group == 0 && !x->isInserted)
                dep.status = -1;
            return x;
        }
    dep.relation = rel::Unknown;
    return nullptr;
}

// 친구와 만나다: the verb asks for somebody to do it with.
bool IsTogether(const EjelNode& dep, const EjelNode& candidate, const PrediStack& predicates)
{
    const bool isActing = IsPrediClass(candidate.leftCat) || (IsOneOf(candidate.leftCat, pos::NCS, pos::NCA) && candidate.relation == rel::Intra);
    // The back is the predicate pushed last; a 6 in the code of one of its frames is a slot for
    // 와/과.
    return dep.rightCat == pos::JCJ && isActing && !predicates.empty() &&
           std::ranges::any_of(predicates.back().frames, [](const CaseFrame& frame) { return frame.code.find('6') != frame.code.npos; });
}

EjelNode* CheckDependency(EjelNode& dep, EjelNode& candidate, const PrediStack& predicates)
{
    if (IsTogether(dep, candidate, predicates))
    {
        dep.rightCat = dep.forms[static_cast<std::size_t>(dep.rightIdx)].pos = pos::JCT;
        dep.relation = rel::JCT;
        // 친구와 결혼하다: the candidate is 결혼, but the link goes to the node of 하 above it.
        return candidate.leftCat == pos::NCA && candidate.head ? candidate.head : &candidate;
    }
    return FindHeadByRules(dep, candidate);
}

EjelNode& HeadWithoutRule(const EjelNode& node, EjelNode& next, EjelNode& root)
{
    // A clause ending leads to the root, except from inside a quotation that the root isn't part
    // of; there it goes no further than the next node.
    if (node.rightCat == pos::ECS)
        return node.quote == 0 || node.quote == root.quote ? root : next;
    // The last of these tests keeps a node before an opening mark from being hung into the
    // quotation.
    const bool belongsToAll = node.rightCat == pos::JX || node.rightForm().form == "에서"_ks || next.forms[0].pos == pos::SL;
    return belongsToAll ? root : next;
}

}

PrediStack AnalyzeDepStruct(ParseWork& work)
{
    PrediStack predicates;
    for (std::size_t i = work.size(); i-- > 0;)
    {
        EjelNode& node = work[i];
        if (IsPrediClass(node.leftCat) && predicates.size() < kMostPredicates && node.rightCat != pos::XSA)
        {
            // The left neighbour goes along because the noun of a split verb is found there: 결혼
            // for 하.
            predicates.push_back({&node, GetNodeCaseframe(i > 0 ? &work[i - 1] : nullptr, node)});
            if (node.rightForm().form == "으며"_ks && node.forms.size() > 1 && IsListed(node.forms.end()[-2].form, "았,었"_ks))
                node.status = kClauseEnd;
        }
        if (i + 1 == work.size())
        {
            node.relation = rel::Root;
            continue;
        }
        EjelNode* const head = CheckDependency(node, work[i + 1], predicates);
        InsertNode(node, head ? *head : HeadWithoutRule(node, work[i + 1], work.back()));
    }
    return predicates;
}

}
