/*
 * Moves dependents in an existing dependency tree to better heads, by rules about particular words
 * and categories. Run first ties a speaker to a verb of saying at the end, then goes from the last
 * node but one back to the first, so that what stands to the right of a node has had its turn
 * before it. Repair picks the rules, which climb the chain of heads to find a new one and in
 * general ask m_tree whether the new arc would cross others. Nodes are changed in place and point
 * at each other, so m_work must keep its size meanwhile.
 */
#include "korean/text/parser/repairs.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/case_frames.h"
#include "korean/text/parser/categories.h"

#include <algorithm>
#include <string_view>

namespace qlv::korean {

namespace {

constexpr int kTopic = 5;  // a status
// How many nodes from the start of the sentence are tried as a speaker who isn't a child of the
// verb yet.
constexpr int kFirstNodes = 4;

constexpr bool IsVerb(int category) { return IsOneOf(category, pos::XSV, pos::PVG, pos::JP); }

bool EndsIn(const EjelNode& node, std::string_view forms) { return IsListed(node.rightForm().form, forms); }
bool IsTopicMarked(const EjelNode& node) { return EndsIn(node, "은,는"_ks); }

bool IsAnimal(const EjelNode& node)
{
    return std::ranges::any_of(node.leftFeatures, [](std::string_view feature) { return IsListed(feature, "@사람,@유정,@단체,@나라"_ks); });
}

// A verb of saying.
bool IsIntelliPredi(const EjelNode& node)
{
    return std::ranges::find(node.leftFeatures, "@지적행위"_ks) != node.leftFeatures.end() || IsListed(node.leftForm().form, "전하,밝히,울먹이"_ks);
}

// The nearest dependent, but for a noun that is one word with its verb.
const EjelNode* FirstDependent(const EjelNode& node)
{
    const EjelNode* const child = node.firstChild();
    return child && child->relation == rel::Intra ? NextSibling(*child) : child;
}

// Whether it says what someone said.
bool IsReferECS(const EjelNode& node)
{
    // An Intra child is part of the verb itself, so the quoted clause is looked for behind it.
    // That clause ends in ECS with a quoting ending, or starts with the two forms 것 and 으로, as in
    // 할 것으로 밝혔다.
    const EjelNode* const child = FirstDependent(node);
    return child && ((child->rightCat == pos::ECS && EndsIn(*child, "ㄴ다고,는다고,다고,다며,라며,라고"_ks)) ||
                     (child->forms.size() > 1 && child->forms[0].form == "것"_ks && child->forms[1].form == "으로"_ks));
}

// Lists of nouns end here.
bool IsRightBnd(const EjelNode& node)
{
    // Read without a test, so a node must have at least one form.
    const ParsedForm& first = node.forms[0];
    return first.form == "가운데"_ks || (first.pos == pos::NBN && IsListed(first.form, "등,따위,중,순"_ks)) ||
           (first.pos == pos::NCD && first.form == "사이"_ks) || node.mark == EjelNode::kComma ||
           (node.rightCat == pos::NBN && EndsIn(node, "등"_ks)) || IsOneOf(node.rightCat, pos::ECS, pos::JCJ, pos::MDJW);
}

bool FindCommonSM(const EjelNode& a, const EjelNode& b)
{
    // These three features are too broad to make two nouns alike: a shared @사람 is enough, a shared
    // @행위 isn't.
    return std::ranges::any_of(a.leftFeatures, [&b](std::string_view feature) {
        return !IsListed(feature, "@all,@행위,@추상"_ks) && std::ranges::find(b.leftFeatures, feature) != b.leftFeatures.end();
    });
}

class CRepairs
{
public:
    explicit CRepairs(CTree& tree) : m_tree(tree), m_work(tree.work) {}

    void Run()
    {
        // A single node has nothing to depend on, and an empty list has no back().
        if (m_work.size() < 2)
            return;
        FindSpeaker(m_work.back());
        // Leaves out the last node, so m_work[i + 1] exists in all the rules. Three nodes give i =
        // 1, then 0.
        for (std::size_t i = m_work.size() - 1; i-- > 0;)
            Repair(m_work[i], i);
    }

private:
    // --- Attaching ---

    void Attach(EjelNode& node, EjelNode* target, rel::Id relation = rel::Mod)
    {
        // Without a target, or when the arc would cross, the node keeps its head and relation.
        // Callers can pass on a null from Climb, but don't learn whether anything changed.
        if (!target || !m_tree.IsNoCrossing(node, *target))
            return;
        m_tree.GiveDependency(node, *target);
        node.relation = relation;
    }

    // The first node from `x` up that fits.
    template<class Test>
    static EjelNode* Climb(EjelNode* x, Test fits)
    {
        // Tries `x` itself first, and ends with null when the chain of heads runs out.
        while (x && !fits(*x))
            x = x->head;
        return x;
    }

    // Not a clause that stands before its noun, unless that is far away.
    static bool IsFree(const EjelNode& node, const EjelNode& from) { return node.rightCat != pos::ETM || node.index - from.index > 2; }

    void Attach2Verb(EjelNode& node, std::size_t from)
    {
        // Starts at the neighbour, not at the node's present head. Attach2Predi is asked just when
        // the chain holds no verb; one that is found but lies across another arc leaves the node
        // as it was.
        EjelNode& next = m_work[from];
        if (EjelNode* const verb = Climb(&next, [](const EjelNode& x) { return IsVerb(x.leftCat); }))
            Attach(node, verb);
        else if (m_tree.IsNoCrossing(node, next))
            Attach2Predi(m_tree, node, next.index);
    }

    void Attach2ClosePredi(EjelNode& node)
    {
        // Behind these words even a near predicate in ETM will do. Other words pass it over: for
        // node 3, one at 4 or 5 is skipped and one at 6 is taken, as 6 - 3 is above 2.
        const bool takesAny = IsListed(node.leftForm().form, "줄,남짓,듯,만큼,동안,지,데,채"_ks);
        Attach(node, Climb(node.head, [&](const EjelNode& x) { return IsPrediClass(x.leftCat) && (takesAny || IsFree(x, node)); }));
    }

    void Attach2CloseVerb(EjelNode& node)
    {
        // A free verb settles it, even if Attach then refuses the arc; other predicates are tried
        // just when there is none.
        if (EjelNode* const verb = Climb(node.head, [&](const EjelNode& x) { return IsVerb(x.leftCat) && IsFree(x, node); }))
            Attach(node, verb);
        else
            Attach2ClosePredi(node);
    }

    void Attach2SecondPredi(EjelNode& node)
    {
        // Starts one step above the present head, so that the predicate there is passed over.
        if (node.head)
            Attach(node, Climb(node.head->head, [&](const EjelNode& x) { return IsPrediClass(x.leftCat) && IsFree(x, node); }));
    }

    void Attach2LastNoun(EjelNode& node, rel::Id relation)
    {
        EjelNode* const head = node.head;
        if (!head || !head->head)
            return;
        EjelNode& above = *head->head;
        // In the first case the head is a clause before a noun, and the node moves up to that
        // noun. In the second, a noun in 적 and a JP in ETM describe the noun together, as in 역사적인
        // 사건, so the target lies one step further: from 역사적 over 인 to 사건. That last head may be
        // null, and then Attach does nothing.
        if (!IsNounClass(head->leftCat) && head->rightCat == pos::ETM)
            Attach(node, &above, relation);
        else if (head->leftCat == pos::NCN && head->forms[0].form.ends_with("적"_ks) && above.leftCat == pos::JP && above.rightCat == pos::ETM &&
                 m_tree.IsNoCrossing(node, above))
            Attach(node, above.head, relation);
    }

    // --- Reported speech ---

    void FindSpeaker(EjelNode& root)
    {
        if (!IsPrediClass(root.leftCat) || root.rightCat != pos::EF || !IsIntelliPredi(root) || !IsReferECS(root))
            return;
        const auto speaks = [](const EjelNode& node) { return IsJosaAllClass(node.rightCat) && IsTopicMarked(node) && IsAnimal(node); };
        // A speaker who already belongs to the verb needs just the status. One found here keeps
        // the wider search below from running.
        for (EjelNode* const child : root.children)
            if (child->relation != rel::Intra && speaks(*child))
            {
                child->status = kTopic;
                return;
            }
        // The second test keeps the root from becoming its own speaker: of three nodes, 0 and 1
        // are tried.
        for (std::size_t i = 0; i < kFirstNodes && i + 1 < m_work.size(); ++i)
            if (speaks(m_work[i]) && m_tree.IsNoCrossing(m_work[i], root))
            {
                m_tree.GiveDependency(m_work[i], root);
                m_work[i].status = kTopic;
                return;
            }
    }

    void FindInnerSpeaker(EjelNode& verb)
    {
        const auto isTopic = [](const EjelNode* node) { return node->rightCat == pos::JX && IsTopicMarked(*node); };
        if (std::ranges::any_of(verb.children, isTopic))
            return;
        for (std::size_t i = 0; i < kFirstNodes && static_cast<int>(i) < verb.index; ++i)
        {
            // An ECS that comes before a fitting topic ends the search, so nodes behind a finished
            // clause aren't tried.
            if (m_work[i].rightCat == pos::ECS)
                return;
            if (isTopic(&m_work[i]) && m_tree.IsNoCrossing(m_work[i], verb))
                return m_tree.GiveDependency(m_work[i], verb);
        }
    }

    // --- Lists of nouns ---

    // 대조적인 것과: belongs to what is unlike it.
    bool CorrectJCTErr(EjelNode& node)
    {
        EjelNode* const head = node.head;
        if (!head || !head->head || head->leftForm().form != "대조적"_ks)
            return false;
        EjelNode& above = *head->head;
        // 대조적 must have a JP above it that is one word with it, or end in 으로 itself. Then the node
        // isn't part of a list but names the thing compared.
        if (!(above.leftCat == pos::JP && above.relation == rel::Intra) && !EndsIn(*head, "으로"_ks))
            return false;
        node.rightCat = pos::JCT;
        m_tree.GiveDependency(node, above);
        node.relation = rel::JCT;
        return true;
    }

    // Marks nouns further right that are like `noun`, and answers the best one. Marks stay on
    // nodes that the second walk doesn't reach.
    EjelNode* FindPartner(const EjelNode& noun, EjelNode& node, EjelNode& next)
    {
        // The same word beats a noun that shares a feature, even a nearer one. With an alike noun
        // at 4 and the same word at 6, the second walk first holds 4, then answers 6.
        constexpr int kSame = 10, kAlike = 8;
        if (IsRightBnd(next))
            return &next;
        EjelNode* x = &next;
        // A neighbour that makes up a verb with the node right behind it, as 공부 with 하, isn't a
        // member of the list, so marking starts at the head of that verb.
        if (EjelNode* const verb = next.head; verb && verb->index == next.index + 1 && verb->head &&
            (verb->leftCat == pos::XSV || (verb->leftCat == pos::XSM && verb->rightCat == pos::ETM)))
            x = verb->head;
        for (; x && !IsRightBnd(*x); x = x->head)
        {
            if (!IsNounClass(x->leftCat))
                continue;
            // `noun` gives the meaning, but the arc will start at `node`, so that is the one
            // tested for crossing.
            if (x->leftForm().form == noun.leftForm().form && x->leftCat == noun.leftCat && m_tree.IsNoCrossing(node, *x))
            {
                x->scratch = kSame;
                break;
            }
            if (x->leftCat != pos::ETN && FindCommonSM(noun, *x) && m_tree.IsNoCrossing(node, *x))
                x->scratch = kAlike;
        }
        EjelNode* best = nullptr;
        int highest = 0;
        // Starts at `next` again, wherever marking began. The nearest of equal marks wins, and
        // marks that are passed are wiped so that they don't count for another noun.
        for (x = &next; x && !IsRightBnd(*x); x = x->head)
        {
            if (x->scratch == kSame)
                return x;
            if (x->scratch > highest)
            {
                highest = x->scratch;
                best = x;
            }
            x->scratch = 0;
        }
        return best;
    }

    // 사과, 배: each belongs to the next one.
    bool FindFriend(EjelNode& node, std::size_t i)
    {
        // True tells the caller to skip its fallback, which suits a node that isn't a noun as well
        // as one that found a partner.
        if (!IsNounClass(node.leftCat))
            return true;
        EjelNode* const partner = FindPartner(node, node, m_work[i + 1]);
        if (!partner)
            return false;
        m_tree.GiveDependency(node, *partner);
        node.relation = rel::Para;
        return true;
    }

    // 사과 등 과일
    bool FindFriendOfList(EjelNode& node, std::size_t i)
    {
        if (i == 0)
            return false;
        EjelNode& noun = m_work[i - 1];
        if (!IsNounClass(noun.leftCat))
            return true;
        // The noun before decides what is alike, but the list word gets the partner: 등 goes to 과일,
        // then 사과 to 등.
        EjelNode* const partner = FindPartner(noun, node, m_work[i + 1]);
        if (!partner)
            return false;
        m_tree.GiveDependency(node, *partner);
        node.relation = rel::Func;
        // The two are neighbours, so this arc can't cross another one.
        m_tree.GiveDependency(noun, node);
        noun.relation = rel::Para;
        return true;
    }

    void AttachList(EjelNode& node, std::size_t i)
    {
        if (!FindFriendOfList(node, i))
            Attach2LastNoun(node, rel::Para);
    }

    void AttachListed(EjelNode& node, std::size_t i)
    {
        if (!FindFriend(node, i))
            Attach2LastNoun(node, rel::Para);
    }

    // --- All nodes but the last ---

    void Repair(EjelNode& node, std::size_t i)
    {
        // A verb of saying skips the two moves in the other branch, but the rules further down
        // still see it.
        if (IsPrediClass(node.leftCat) && node.rightCat == pos::ECS && IsIntelliPredi(node) && IsReferECS(node))
            FindInnerSpeaker(node);
        else if (node.head && !IsJosaAllClass(node.head->rightCat))
        {
            if (node.rightCat == pos::JCM)
                Attach2LastNoun(node, rel::JCM);
            else if (node.leftCat == pos::PB && node.rightCat == pos::ETM)
                Attach2LastNoun(node, rel::Mod);
        }

        EjelNode& next = m_work[i + 1];
        // Must come before RepairNoun, which takes a lone NBN as settled and wouldn't link the
        // noun before it.
        if (node.forms.size() == 1 && node.forms[0].pos == pos::NBN && IsListed(node.forms[0].form, "등,등등"_ks))
            return AttachList(node, i);
        if (i > 0)
        {
            const EjelNode& before = m_work[i - 1];
            if (node.rightCat == pos::MDJW)
            {
                if (IsNounClass(before.leftCat) && (IsNounClass(before.rightCat) || before.mark == EjelNode::kComma))
                    AttachList(node, i);
                return;
            }
            if (node.rightCat == pos::NCD && node.forms[0].form == "당시"_ks)
            {
                if (before.rightCat == pos::NQ && IsNounClass(next.leftCat))
                    m_tree.GiveDependency(node, next);
                return;
            }
        }
        if (node.rightCat == pos::NBU && node.forms.back().form == "씩"_ks)
            return Attach2Verb(node, i + 1);
        if (node.rightCat == pos::JCJ)
        {
            // Tries the comparing use of the particle first, and leaves a head in 과의 or 와의 alone.
            // What remains is treated as a list.
            if (!CorrectJCTErr(node) && !(node.head && EndsIn(*node.head, "과의,와의"_ks)))
                AttachListed(node, i);
            return;
        }
        if (!RepairNoun(node, i))
            RepairOthers(node, i);
    }

    // False when another rule may say more.
    bool RepairNoun(EjelNode& node, std::size_t i)
    {
        const std::string_view word = node.leftForm().form;
        const EjelNode* const child = node.firstChild();
        const auto isHead = [&node](std::string_view words) { return node.head && IsListed(node.head->leftForm().form, words); };
        if (node.leftCat == pos::NBN && word == "겸"_ks)
        {
            // Behind a noun, 겸 moves up as a list member does. Behind a clause it looks for an
            // alike noun first, then for a verb.
            if (child && IsOneOf(child->leftCat, pos::NCA, pos::NCN))
                Attach2LastNoun(node, rel::Para);
            else if (child && child->rightCat == pos::ETM && !FindFriend(node, i))
                Attach2CloseVerb(node);
            return true;
        }
        if (node.leftCat == pos::NBN && node.forms.size() == 1)
        {
            if (word == "중"_ks)
            {
                if (child && IsOneOf(child->rightCat, pos::NCA, pos::ETM) && !child->isInserted)
                    Attach2CloseVerb(node);
            }
            else if (IsListed(word, "가량,걸,게,겨를,경,나름,나위,나절,남짓,내,녘,대로,데,동안,둥,듯,듯이,리,만치,만큼,망정,무렵,뻔,뿐,새,양,연후,외,"
                                    "이래,이상,적,족족,줄,지,짓,짓거리,쯤,채,척"_ks) &&
                     !(word == "지"_ks && isHead("만"_ks)))
                Attach2ClosePredi(node);
            // Lone bound nouns that no rule moved, such as 지 before 만, keep their heads and aren't
            // offered to RepairOthers.
            return true;
        }
        if (!child)
            return false;
        const int before = child->rightCat;
        if (node.forms.size() == 1 || (node.forms.size() == 2 && node.mark == EjelNode::kComma))
        {
            // Behind a clause of feeling, 나머지 tells what the feeling led to, as in 기쁜 나머지;
            // elsewhere it is the rest. The size is tested first because an empty list has no last
            // feature.
            const bool isRest = word == "나머지"_ks && before == pos::ETM && EndsIn(*child, "은,ㄴ,던"_ks) && child->leftFeatures.size() > 0 &&
                                child->leftFeatures.end()[-1] == "@감정"_ks;
            const bool isAmong = node.leftCat == pos::NCN && ((word == "가운데"_ks && IsOneOf(before, pos::ETM, pos::MMD)) || isRest);
            const bool isCase = word == "경우"_ks && IsOneOf(before, pos::ETM, pos::MMA, pos::JCM);
            if (isAmong || isCase)
            {
                if (!isHead(isAmong ? "등,역시,부분"_ks : "등,역시"_ks))
                    Attach2CloseVerb(node);
                return true;
            }
        }
        if (node.forms.size() != 1 || !IsOneOf(before, pos::ETM, pos::MMA))
            return false;
        // Other words keep their heads, yet the answer is still true, so RepairOthers isn't asked.
        if (IsLongDep(word))
            Attach2CloseVerb(node);
        return true;
    }

    static bool IsLongDep(std::string_view word)
    {
        return IsListed(word, "결과,경우,가운데,대신,도중,만큼,반면,순간,아래,이래,한편"_ks);
    }

    void RepairOthers(EjelNode& node, std::size_t i)
    {
        const EjelNode& next = m_work[i + 1];
        // A following MDJW or 등 has had its turn already and may have taken this noun into its
        // list; linking the noun again would undo that.
        if (IsNounClass(node.leftCat) && node.mark == EjelNode::kComma && next.leftCat != pos::MDJW && !IsListed(next.forms[0].form, "특히,등"_ks))
            return RepairListedNoun(node, i);
        const std::string_view first = node.forms[0].form;
        EjelNode* const child = node.firstChild();
        if (node.rightCat == pos::JPB || (node.leftCat == pos::PB && node.rightCat == pos::JCS))
        {
            if (IsListed(first, "대하,관하,의하"_ks) && node.head && node.head->index == node.index + 1)
                Attach2SecondPredi(node);
        }
        else if (first == "『"_ks && child && child->index == node.index - 1)
        {
            // The clause takes over the quote of the node before it is moved. Its head is the
            // node, so the search for a predicate starts at the node's own head.
            if (child->rightCat == pos::ECS)
            {
                child->quote = node.quote;
                Attach2SecondPredi(*child);
            }
        }
        else if (EndsIn(node, "아래"_ks) && child && (child->rightCat == pos::NCA || EndsIn(*child, "하늘,체제,미명"_ks)))
            AttachBelow(node, i);
    }

    // 푸른 하늘 아래
    void AttachBelow(EjelNode& node, std::size_t i)
    {
        EjelNode& next = m_work[i + 1];
        const auto fits = [](const EjelNode& x) { return IsVerb(x.leftCat) || IsListed(x.leftForm().form, "있,없"_ks); };
        if (EjelNode* const target = Climb(&next, fits))
        {
            m_tree.GiveDependency(node, *target);
            node.relation = rel::Mod;
        }
        else if (m_tree.IsNoCrossing(node, next))
            Attach2Predi(m_tree, node, next.index);
    }

    void RepairListedNoun(EjelNode& node, std::size_t i)
    {
        if (!node.head || IsPrediClass(node.head->leftCat))
            return;
        const std::string_view word = node.leftForm().form;
        // Behind a clause, a noun of IsLongDep goes to a verb and a topic to a predicate past its
        // head. Others fall through to the list rule at the end.
        if (const EjelNode* const child = node.firstChild(); child && child->rightCat == pos::ETM)
        {
            if (IsLongDep(word))
                return Attach2CloseVerb(node);
            if (IsTopicMarked(node))
                return Attach2SecondPredi(node);
        }
        else if ((node.leftCat == pos::NBU && word == "번"_ks) || (node.leftCat == pos::NCN && word == "우물정자"_ks) ||
                 (node.leftCat == pos::NBN && word == "시"_ks))
            return;
        AttachListed(node, i);
    }

    CTree& m_tree;
    ParseWork& m_work;
};

}

void AnalyzeParallelNoun(CTree& tree) { CRepairs(tree).Run(); }

}
