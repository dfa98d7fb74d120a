/*
 * Turns the parser's working nodes into the result, in three steps that share `work`. RestoreSent
 * goes first, as it drops the first two forms of an inserted verb, which would be the noun's own
 * after a merge. MergeEojeol then joins nouns to their suffixes, and PrintPNode numbers what is
 * left and moves it out, so `work` is spent afterwards. Nodes that go stay in `work` with index
 * kGone, because heads and children are pointers to its elements.
 */
#include "korean/text/parser/restore.h"

#include "korean/text/parser/categories.h"

#include <algorithm>
#include <iterator>

namespace qlv::korean {

namespace {

constexpr int kGone = -1, kBoundToNext = -1;  // an index, a status

void ReplaceChild(EjelNode& head, const EjelNode& old, EjelNode& child)
{
    // Replaced on the spot, since PrintPNode takes the order of siblings from this list.
    std::ranges::replace(head.children, const_cast<EjelNode*>(&old), &child);
    child.head = &head;
}

void GiveChildren(EjelNode& from, EjelNode& to)
{
    for (EjelNode* const child : from.children)
    {
        child->head = &to;
        to.children.push_back(child);
    }
    from.children.clear();
}

// The noun before an inserted verb takes its place.
void RemoveInserted(EjelNode& verb, EjelNode& noun)
{
    // The first two forms were put in and are dropped; a verb of three forms hands its third to
    // the noun. The minimum covers verbs with fewer than two.
    constexpr std::ptrdiff_t kInsertedForms = 2;
    noun.forms.insert(noun.forms.end(), verb.forms.begin() + std::min(kInsertedForms, std::ssize(verb.forms)), verb.forms.end());
    if (verb.mark != EjelNode::kNoMark)
        noun.mark = verb.mark;
    if (verb.rightCat != pos::ECS)
        noun.status = kBoundToNext;
    // The noun leaves the verb's children first, or GiveChildren would make it its own child. A
    // noun with another head stays there, and the verb's children go to the verb's head.
    if (noun.head == &verb)
    {
        std::erase(verb.children, &noun);
        GiveChildren(verb, noun);
        ReplaceChild(*verb.head, verb, noun);
    }
    else
    {
        std::erase(verb.head->children, &verb);
        GiveChildren(verb, *verb.head);
    }
    verb.index = kGone;
}

// 공부 + 하다
void MergeNode(EjelNode& noun, EjelNode& verb)
{
    const int count = static_cast<int>(noun.forms.size());
    const bool isNominal = verb.leftCat == pos::ETN || verb.forms[0].pos == pos::ETN;
    verb.forms.insert(verb.forms.begin(), noun.forms.begin(), noun.forms.end());
    // The noun's forms now stand in front, so positions shift: behind one noun form, 0 and 1
    // become 1 and 2. With ETN the left position is the noun's.
    verb.leftIdx = isNominal ? noun.leftIdx : verb.leftIdx + count;
    verb.rightIdx += count;
    for (const KomaInput* source : verb.sources)
        if (std::ranges::find(noun.sources, source) == noun.sources.end())
            noun.sources.push_back(source);
    verb.sources = std::move(noun.sources);

    std::vector<EjelNode*> others = std::move(verb.children);
    std::erase(others, &noun);
    verb.children.clear();
    GiveChildren(noun, verb);
    verb.children.insert(verb.children.end(), others.begin(), others.end());
    noun.index = kGone;
}

int IndexOf(const EjelNode* node) { return node ? node->index : -1; }

}

void RestoreSent(ParseWork& work)
{
    // Right to left, so forms handed to a node that was inserted too move on with it. A verb
    // without a head stays, as nothing could take its children.
    for (std::size_t i = work.size(); i-- > 1;)
        if (work[i].isInserted && work[i].head)
            RemoveInserted(work[i], work[i - 1]);
}

void MergeEojeol(ParseWork& work)
{
    // Left to right, so a merged node can in turn be the noun for the suffix behind it.
    for (std::size_t i = 0; i + 1 < work.size(); ++i)
    {
        EjelNode& noun = work[i];
        EjelNode& verb = work[i + 1];
        if (noun.index != kGone && verb.index != kGone && noun.relation == rel::Intra && noun.head == &verb &&
            IsOneOf(verb.forms[0].pos, pos::XSM, pos::XSV, pos::ETN))
            MergeNode(noun, verb);
    }
}

ParserResult PrintPNode(ParseWork& work)
{
    int count = 0;
    // All numbers must be set before the next loop, since a head may stand behind its dependent.
    for (EjelNode& node : work)
        if (node.index != kGone)
            node.index = count++;
    ParserResult result;
    for (EjelNode& node : work)
    {
        if (node.index == kGone)
            continue;
        result.push_back({.forms = std::move(node.forms), .index = node.index, .leftIdx = node.leftIdx, .rightIdx = node.rightIdx,
                          .status = node.status, .sources = std::move(node.sources), .head = IndexOf(node.head),
                          .firstChild = IndexOf(node.firstChild())});
    }
    // Gone nodes have handed over their children and add nothing here. Children 0, 2 and 3 link 0
    // with 2 and 2 with 3.
    for (const EjelNode& node : work)
        for (std::size_t i = 1; i < node.children.size(); ++i)
        {
            const int before = node.children[i - 1]->index, behind = node.children[i]->index;
            result[static_cast<std::size_t>(before)].nextSib = behind;
            result[static_cast<std::size_t>(behind)].prevSib = before;
        }
    return result;
}

}
