/*
 * Fits the dependents of predicates into case frames and moves those that fit another predicate
 * better. GetNodeCaseframe looks frames up by stem. AnalyzeCaseStruct goes through the predicates
 * and their dependents, where ConvertJosaCode turns a particle into a slot code and the gain in
 * score decides between staying and moving. Filled slots and scores stay in the frames, so earlier
 * dependents influence how later ones are judged. Both the tree and the predicates are changed in
 * place.
 */
#include "korean/text/parser/case_frames.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/auxiliaries.h"
#include "korean/text/parser/categories.h"
#include "korean/text/parser/tables.h"

#include <algorithm>
#include <optional>

namespace qlv::korean {

namespace {

// kNoFit lies far below the usual scores, so a dependent without a slot gives a negative gain:
// against a best score of 10 it is -110.
constexpr float kNoFit = -100, kPerSlot = 10;

// --- Looking frames up ---

std::vector<CaseFrame> FindCaseframe(std::string_view stem, int pos, char suffix)
{
    std::vector<CaseFrame> frames;
    // A position in the cut code is the slot number and also the index into isFilled.
    for (const std::string& code : GetCaseFrame(stem, pos, suffix))
        frames.push_back({.word = std::string(stem), .pos = pos, .code = code.substr(0, CaseFrame::kSlots)});
    return frames;
}

struct Suffix
{
    std::string_view form;
    char code;
};

// Also the answer for a form that isn't listed; GetNodeCaseframe then searches with the
// predicate's category instead of the noun's.
constexpr char kNoSuffix = '-';

template<std::size_t N>
char Find(const Suffix (&suffixes)[N], std::string_view form)
{
    const auto found = std::ranges::find(suffixes, form, &Suffix::form);
    return found == std::end(suffixes) ? kNoSuffix : found->code;
}

// --- Fitting them ---

struct Fit
{
    float score = kNoFit;
    CaseFrame* frame = nullptr;
    std::size_t slot = 0;
};

// The first free slot with the particle's code. In a frame 12 an object gets slot 1, and a second
// object finds it filled and gets none. An empty code fits nowhere.
std::optional<std::size_t> FindSlot(const EjelNode& dep, const CaseFrame& frame, const EjelNode& predicate)
{
    const std::string_view code = ConvertJosaCode(dep, predicate.aux, frame.code);
    for (std::size_t i = 0; !code.empty() && i < frame.code.size(); ++i)
        if (frame.code[i] == code[0] && !frame.isFilled[i])
            return i;
    return {};
}

bool Means(const EjelNode& node, std::string_view feature) { return std::ranges::find(node.leftFeatures, feature) != node.leftFeatures.end(); }

Fit CompareFrame(const EjelNode& dep, Predicate& predicate)
{
    constexpr int kFarthest = 15;
    Fit best;
    // A time with 에 takes no slot, nor does a dependent more than 15 places before the predicate.
    if ((IsListed(dep.rightForm().form, "에,에는,에도,에만,에부터"_ks) && Means(dep, "@시간"_ks)) || predicate.node->index - dep.index > kFarthest)
        return best;
    for (CaseFrame& frame : predicate.frames)
        if (const auto slot = FindSlot(dep, frame, *predicate.node); slot && frame.score + kPerSlot > best.score)
            best = {frame.score + kPerSlot, &frame, *slot};
    return best;
}

void Fill(CaseFrame& frame, std::size_t slot)
{
    frame.isFilled[slot] = true;
    frame.score += kPerSlot;
}

// Fills the slot in each frame that has one, not only in the best, so that a frame now behind can
// still win with later dependents.
void MarkingSeen(const EjelNode& dep, Predicate& predicate)
{
    for (CaseFrame& frame : predicate.frames)
        if (const auto slot = FindSlot(dep, frame, *predicate.node))
            Fill(frame, *slot);
}

// Answers the best score.
float SortFrame(std::vector<CaseFrame>& frames)
{
    // Frames of equal score come out in reverse order, anew at each call. `frames` must not be
    // empty, and a Fit found before the sort may point to another frame after it.
    std::ranges::reverse(frames);
    std::ranges::stable_sort(frames, std::ranges::greater{}, &CaseFrame::score);
    return frames.front().score;
}

// --- Verbs that serve as particles: 통하다, 따르다, 위하다 ---

// What to look at next; null ends the predicate's dependents.
struct PatternResult
{
    EjelNode* next = nullptr;
    bool isHandled = false;
};

class CCaseAnalysis
{
public:
    CCaseAnalysis(CTree& tree, PrediStack& predicates) : m_tree(tree), m_predicates(predicates) {}

    void Run()
    {
        for (m_current = 0; m_current < m_predicates.size(); ++m_current)
        {
            // The steps below read frames.front(), so there must be one.
            if (predicate().frames.empty())
                continue;
            for (EjelNode* dep = predicate().node->firstChild(); dep;)
                dep = Check(*dep);
        }
    }

private:
    Predicate& predicate() { return m_predicates[m_current]; }

    // Answers the dependent to go on with.
    EjelNode* Check(EjelNode& dep)
    {
        // Kept to notice a move: under a new head the next sibling would be a child of that head,
        // so the walk ends.
        const EjelNode* const head = dep.head;
        // Whether dep may fill a slot. The last condition leaves out 연구를 in 연구를 하다, whose frames
        // are those of 연구 itself.
        const bool takesSlot = !IsOneOf(dep.relation, rel::MDG, rel::Intra) && !IsOneOf(dep.rightCat, pos::ECS, pos::JPB, pos::JX) &&
                               dep.rightForm().form != "처럼"_ks && !IsNounClass(dep.rightCat) &&
                               !(dep.leftCat == pos::NCA && dep.leftForm().form == predicate().frames.front().word);
        if (takesSlot)
        {
            const PatternResult result = SpecialPattern(dep);
            if (!result.next || result.isHandled)
                return result.next;
            // Anything but a particle ends the walk for this predicate, not just for this
            // dependent.
            if (!IsJosaAllClass(dep.rightCat))
                return nullptr;
            // An empty optional lets dep go on below; a null pointer inside it ends the walk.
            if (const std::optional<EjelNode*> next = FitIn(dep))
                return *next;
        }
        if (IsOneOf(dep.rightCat, pos::JCS, pos::JX, pos::ECS) || (IsOneOf(dep.leftCat, pos::NCD, pos::MDG) && dep.relation == rel::MDG))
        {
            const PatternResult result = SpecialPattern(dep);
            if (!result.next || result.isHandled)
                return result.next;
            MakeWaitingMove(dep);
        }
        return dep.head == head ? NextSibling(dep) : nullptr;
    }

    void MakeWaitingMove(EjelNode& dep)
    {
        if (const int from = m_tree.CheckCrossPool2(dep); from != 0)
            Attach2Predi(m_tree, dep, from);
    }

    // Looks for the predicate that it fits best. Answers where to go on if it has moved, or
    // should have.
    std::optional<EjelNode*> FitIn(EjelNode& dep)
    {
        constexpr float kClearlyBetter = 3;
        // Sorted first, because the Fit points into this vector. The gain is the rise of the best
        // score: with frames at 10 and 0, a slot in the first gives 20 - 10 = 10, one in the
        // second alone 10 - 10 = 0.
        const float before = SortFrame(predicate().frames);
        const Fit fit = CompareFrame(dep, predicate());
        const float gain = fit.score - before;
        // Here just the fitting frame is filled, and no other predicate is tried.
        if (fit.frame && predicate().frames.front().pos == pos::PB && gain > 0)
        {
            Fill(*fit.frame, fit.slot);
            return {};
        }
        if (gain <= kClearlyBetter && m_current > 0)
        {
            if (Predicate* const better = FindBetter(dep, gain))
            {
                // The slot is filled before the move, and stays so if ModifyDep refuses it.
                MarkingSeen(dep, *better);
                return m_tree.ModifyDep(dep, *better->node) ? nullptr : NextSibling(dep);
            }
            MakeWaitingMove(dep);
        }
        if (fit.frame)
            MarkingSeen(dep, predicate());
        return {};
    }

    // A predicate further right, the nearest first.
    Predicate* FindBetter(const EjelNode& dep, float gain)
    {
        Predicate* best = nullptr;
        // Another predicate must gain more than staying does, and more than 0. On a tie the nearer
        // one is kept.
        float bestGain = std::max(gain, 0.0F);
        for (std::size_t j = m_current; j-- > 0;)
        {
            Predicate& other = m_predicates[j];
            if (other.frames.empty() || !m_tree.IsNoCrossing2(dep, *other.node, dep.head->index))
                continue;
            const float before = SortFrame(other.frames), itsGain = CompareFrame(dep, other).score - before;
            if (itsGain > bestGain)
            {
                best = &other;
                bestGain = itsGain;
            }
            // This predicate has still been weighed; those beyond its comma are not.
            if (other.node->mark == EjelNode::kComma)
                break;
        }
        return best;
    }

    // This one and its siblings behind it belong to the verb above.
    PatternResult HandOn(EjelNode* first)
    {
        if (m_current > 0 && first)
        {
            const EjelNode& verb = *predicate().node;
            // A copy, because attaching a node may change the list of children that is being
            // walked.
            const std::vector<EjelNode*> rest(std::ranges::find(first->head->children, first), first->head->children.end());
            for (EjelNode* const node : rest)
                Attach2Predi(m_tree, *node, verb.head->index);
        }
        return {nullptr, true};
    }

    static EjelNode* SkipTopic(EjelNode* node)
    {
        return node && node->rightCat == pos::JX && IsListed(node->rightForm().form, "은,는"_ks) ? NextSibling(*node) : node;
    }

    // Answers &dep for the usual treatment, another node to go on there, and null to end the walk.
    // The check for empty sources must come first, as sources.front() is read below.
    PatternResult SpecialPattern(EjelNode& dep)
    {
        if (dep.sources.empty())
            return {};
        const EjelNode& verb = *predicate().node;
        const std::string_view lemma = predicate().frames.front().word, ending = verb.rightForm().form;
        const std::string_view word = dep.leftForm().form, particle = dep.rightForm().form;
        EjelNode* const next = NextSibling(dep);

        // 통하다 and 앞두다 count in any form, 위하다 here only as 위한. 위해 falls under isFor, which takes 가기
        // 위해 as well as an object.
        const bool isThrough = IsListed(lemma, "통하다,앞두다"_ks) ||
                               (IsListed(lemma, "포함,위하다"_ks) && verb.rightCat == pos::ETM && ending == "ㄴ"_ks);
        const bool isFor = lemma == "위하다"_ks && verb.rightCat == pos::ECS && ending == "아"_ks;
        if ((isThrough && dep.rightCat == pos::JCO) || (isFor && IsOneOf(dep.rightCat, pos::ETN, pos::JCO)))
            return HandOn(SkipTopic(next));
        if (lemma == "따르다"_ks && dep.index + 1 == verb.index && particle == "에"_ks)
        {
            if (Means(dep, "@구체"_ks))
                return {&dep};
            return HandOn(next && ending == "면"_ks && next->rightForm().form == "일"_ks ? NextSibling(*next) : next);
        }
        // 에 이어, 이와 같은 and 언제부터인가: dep stays, and the siblings behind it go to the verb above.
        if ((lemma == "잇다"_ks && verb.rightCat == pos::ECS && IsListed(ending, "어,어서"_ks) && IsListed(particle, "은,는,에"_ks)) ||
            (lemma == "같다"_ks && ending == "은"_ks && word == "이"_ks && particle == "와"_ks) ||
            IsListed(dep.sources.front()->text, "언제부터인가,언제부턴가"_ks))
            return HandOn(next);
        if (verb.leftFeatures.size() > 0 && *verb.leftFeatures.begin() == "동사화"_ks && IsListed(particle, "으로,로"_ks))
            return {next, true};
        if (IsListed(word, "전제,상대"_ks) && particle == "로"_ks)
        {
            const auto& siblings = dep.head->children;
            const bool hasObject = std::any_of(siblings.begin(), std::ranges::find(siblings, &dep),
                                               [](const EjelNode* node) { return node->rightCat == pos::JCO; });
            // With an object on either side of 상대로 in the list of children, the next one is passed
            // over and takes no slot of the verb.
            if (next && next->rightCat == pos::JCO && hasObject)
                return {NextSibling(*next), true};
            return {&dep};
        }
        // Passed over, or 때문에 would compete for a slot with code 3.
        if (IsListed(word, "때문,까닭,동시"_ks) && IsListed(particle, "에,에는,에도,에만"_ks))
            return {next, true};
        return {&dep};
    }

    CTree& m_tree;
    PrediStack& m_predicates;
    std::size_t m_current = 0;
};

}

std::vector<CaseFrame> GetNodeCaseframe(const EjelNode* left, const EjelNode& predicate)
{
    // 하 and 되 are in both tables, and 하 has '0' here but '5' for adjectives, so the suffix's
    // category must choose the table.
    static const Suffix verbs[] = {{"하"_ks, '0'}, {"되"_ks, '1'}, {"받"_ks, '2'}, {"시키"_ks, '3'}, {"당하"_ks, '4'}};
    static const Suffix adjectives[] = {{"하"_ks, '5'}, {"되"_ks, '1'}, {"답"_ks, '6'}, {"스럽"_ks, '7'}, {"롭"_ks, '8'}};
    const std::string& word = predicate.leftForm().form;
    const auto find = [&](char suffix) {
        return left ? FindCaseframe(left->leftForm().form, suffix == kNoSuffix ? predicate.leftCat : left->leftCat, suffix) : std::vector<CaseFrame>();
    };
    if (predicate.leftCat == pos::XSV)
        return find(Find(verbs, word));
    if (predicate.leftCat == pos::XSM)
        return find(Find(adjectives, word));
    if (predicate.leftCat == pos::PVG && left && IsListed(word, "하,되,시키"_ks) && IsOneOf(left->rightCat, pos::JCO, pos::JCS))
    {
        // 연구를 하다 is like 연구하다.
        char suffix = kNoSuffix;
        // 연구를 하다 gets '0', 연구를 시키다 '3' and 연구가 되다 '1'. If the noun has no such frame, the verb's
        // own entry is used below, such as 하다.
        if (left->leftCat == pos::NCA)
            suffix = left->rightCat == pos::JCS ? '1' : word == "하"_ks ? '0' : word == "시키"_ks ? '3' : kNoSuffix;
        if (std::vector<CaseFrame> frames = find(suffix); !frames.empty())
            return frames;
    }
    return FindCaseframe(word + std::string("다"_ks), predicate.leftCat, kNoSuffix);
}

std::string_view ConvertJosaCode(const EjelNode& node, const AuxCodeList& aux, std::string_view codes)
{
    const auto isShift = [](int code) { return IsOneOf(code, aux::EoJi, aux::AJi, aux::GeHa, aux::GoSip, aux::EoHa, aux::AHa); };
    // Only the first of these auxiliaries counts.
    const auto first = std::ranges::find_if(aux, isShift);
    const int shift = first == aux.end() ? -1 : *first;
    const bool isPassive = IsOneOf(shift, aux::EoJi, aux::AJi), isCausative = shift == aux::GeHa;
    const bool hasObject = codes.find('2') != codes.npos;
    const std::string_view particle = node.rightForm().form;
    const auto has = [particle](std::string_view part) { return OccursIn(part, particle); };
    switch (node.rightCat)
    {
    case pos::JCS: case pos::JCC:
        // Slots are those of the bare verb. In 만들어지다 the subject is the thing made, so it takes
        // the object's slot 2 if the frame has one.
        return isPassive && hasObject ? "2" : isCausative ? "3" : "1";
    case pos::JCO:
        if (isCausative)
            return hasObject ? "2" : "1";
        // In 음식을 좋아하다 the object is what would be the subject of 좋다, hence 1.
        return IsOneOf(shift, aux::EoHa, aux::AHa) ? "1" : "2";
    case pos::JCT: case pos::JCJ:
        return "6";
    case pos::JPB:
        return "z";
    case pos::JCQ:
        return "0";
    case pos::JX:
        return "x";
    case pos::ECS:
        return "S";
    case pos::JCD:
        // The order matters: 에게서 contains 에게, 로부터 begins with 로, and 에게 and 에서 begin with 에, so
        // the longer ones are tested first.
        if (has("에게서"_ks) || has("로부터"_ks))
            return "9";
        if (has("에게"_ks) || has("한테"_ks) || has("에겐"_ks) || particle.starts_with("게"_ks) || particle.starts_with("께"_ks) ||
            particle.starts_with("보고"_ks))
            return isCausative ? "1" : "4";
        if (has("에서"_ks) || particle == "에선"_ks || particle.starts_with("서"_ks))
            return "7";
        if (particle.starts_with("에"_ks) || has("만에"_ks))
            return "3";
        if (has("으로"_ks) || particle.starts_with("로"_ks))
            return "5";
        return particle.starts_with("보다"_ks) ? "8" : "x";
    default:
        return {};
    }
}

void AnalyzeCaseStruct(CTree& tree, PrediStack& predicates) { CCaseAnalysis(tree, predicates).Run(); }

void Attach2Predi(CTree& tree, EjelNode& dep, int from)
{
    // Climbs from this node, itself included, to the nearest predicate. If there is none, or the
    // new link would cross others, dep keeps its head and relation.
    EjelNode* x = &tree.work.at(static_cast<std::size_t>(from));
    while (x && !IsPrediClass(x->leftCat))
        x = x->head;
    if (!x || !tree.IsNoCrossing(dep, *x))
        return;
    tree.GiveDependency(dep, *x);
    dep.relation = rel::Mod;
}

}
