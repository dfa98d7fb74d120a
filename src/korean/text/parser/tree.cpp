#include "korean/text/parser/tree.h"

#include "korean/text/parser/categories.h"

#include <algorithm>
#include <iterator>

namespace qlv::korean {

namespace {

constexpr std::size_t kMostBlocked = 5;

int HeadIndex(const EjelNode& node) { return node.head ? node.head->index : -1; }

void Attach(EjelNode& dep, EjelNode& head)
{
    if (dep.head)
        std::erase(dep.head->children, &dep);
    InsertNode(dep, head);
}

}

void InsertNode(EjelNode& child, EjelNode& head)
{
    std::vector<EjelNode*>& children = head.children;
    child.head = &head;
    const auto behindFirst = children.empty() ? children.end() : std::next(children.begin());
    children.insert(std::find_if(behindFirst, children.end(), [&](const EjelNode* other) { return other->index <= child.index; }), &child);
}

EjelNode* NextSibling(const EjelNode& child)
{
    if (!child.head)
        return nullptr;
    const std::vector<EjelNode*>& siblings = child.head->children;
    const auto at = std::ranges::find(siblings, &child);
    return at == siblings.end() || std::next(at) == siblings.end() ? nullptr : *std::next(at);
}

bool EndsInClosing(const EjelNode& node, std::size_t count)
{
    const auto& forms = node.forms;
    return std::any_of(forms.end() - static_cast<std::ptrdiff_t>(std::min(count, forms.size())), forms.end(),
                       [](const ParsedForm& form) { return form.pos == pos::SR; });
}

bool CTree::IsNoCrossing(EjelNode& dep, EjelNode& head)
{
    if (dep.index >= head.index)
        return false;
    bool isFree = true;
    for (int i = 0; i < head.index; ++i)
    {
        const EjelNode& node = work[static_cast<std::size_t>(i)];
        const int to = HeadIndex(node);
        if (i < dep.index ? to > dep.index && to < head.index : i > dep.index && to > head.index)
        {
            InsertCrossPool(dep, head, node);
            isFree = false;
        }
    }
    return isFree;
}

bool CTree::IsNoCrossing2(const EjelNode& dep, const EjelNode& head, int from) const
{
    if (from > head.index || !work[static_cast<std::size_t>(from)].head)
        return false;
    for (int i = std::max(from, dep.index + 1); i < head.index; ++i)
        if (HeadIndex(work[static_cast<std::size_t>(i)]) > head.index)
            return false;
    return true;
}

void CTree::GiveDependency(EjelNode& dep, EjelNode& head)
{
    constexpr std::size_t kQuoteEnd = 3;
    if (dep.index >= head.index || (dep.quote != head.quote && (dep.quote == 0 || !EndsInClosing(dep, kQuoteEnd))))
        return;
    if (!IsNoCrossing(dep, head) || dep.head == &head)
        return;
    CheckCrossPool(dep, head.index);
    Attach(dep, head);
}

bool CTree::ModifyDep(EjelNode& dep, EjelNode& head)
{
    const auto& forms = dep.forms;
    if (dep.quote != head.quote && (forms.size() < 2 || forms.end()[-2].pos != pos::SR || dep.quote == 0))
        return false;
    if (!dep.head || !IsNoCrossing(dep, head))
        return false;
    const std::vector<EjelNode*> siblings(std::ranges::find(dep.head->children, &dep), dep.head->children.end());
    GiveDependency(dep, head);
    for (std::size_t i = 1; i < siblings.size(); i += 2)
    {
        if (!IsNoCrossing(*siblings[i], head))
            return false;
        GiveDependency(*siblings[i], head);
    }
    return true;
}

void CTree::InsertCrossPool(EjelNode& dep, EjelNode& head, const EjelNode& crossed)
{
    for (Blocked& entry : m_blocked)
    {
        if (entry.by != &crossed || entry.itsHead != crossed.head)
            continue;
        if (std::ranges::none_of(entry.moves, [&](const auto& move) { return move.dep == &dep || move.head == &head; }))
            entry.moves.push_back({&dep, &head, dep.relation});
        return;
    }
    if (m_blocked.size() < kMostBlocked)
        m_blocked.push_back({&crossed, crossed.head, {{&dep, &head, dep.relation}}});
}

// Whether the moves that wait for this node wait for nothing else.
bool CTree::CanBeMade(const EjelNode& moved) const
{
    const auto entry = std::ranges::find_if(m_blocked, [&](const Blocked& e) { return e.by == &moved && e.itsHead == moved.head; });
    if (entry == m_blocked.end())
        return false;
    return std::ranges::all_of(entry->moves, [this](const auto& move) {
        std::size_t count = 0;
        for (const Blocked& other : m_blocked)
            count += static_cast<std::size_t>(
                std::ranges::count_if(other.moves, [&](const auto& same) { return same.dep == move.dep && same.head == move.head; }));
        return count == 1;
    });
}

void CTree::CheckCrossPool(const EjelNode& moved, int newHead)
{
    if (!CanBeMade(moved))
        return;
    for (const Blocked& entry : m_blocked)
        if (entry.by == &moved && entry.itsHead == moved.head)
            for (const auto& move : entry.moves)
                if (move.dep->head != move.head && move.head->index <= newHead)
                {
                    Attach(*move.dep, *move.head);
                    move.dep->relation = move.relation;
                }
}

int CTree::CheckCrossPool2(const EjelNode& moved) const
{
    int last = 0;
    if (CanBeMade(moved))
        for (const Blocked& entry : m_blocked)
            if (entry.by == &moved && entry.itsHead == moved.head)
                for (const auto& move : entry.moves)
                    last = std::max(last, move.head->index);
    return last;
}

}
