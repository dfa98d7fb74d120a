// The tree of a sentence: links between its nodes, and moves that keep them from crossing.
#pragma once

#include "korean/text/parser/records.h"

#include <cstdint>
#include <vector>

namespace qlv::korean {

void InsertNode(EjelNode& child, EjelNode& head);

// The child that stands behind this one in its head's list; null for the last.
EjelNode* NextSibling(const EjelNode& child);

// Whether one of the last `count` forms is a closing quotation mark or bracket.
bool EndsInClosing(const EjelNode& node, std::size_t count);

// A sentence's nodes, and the moves that were refused because a link was in the way: they
// are made when that link moves.
class CTree
{
public:
    explicit CTree(ParseWork& nodes) : work(nodes) {}

    // Whether `dep` can belong to `head`; remembers what is in the way.
    bool IsNoCrossing(EjelNode& dep, EjelNode& head);

    // The same for the links from node `from` on, remembering nothing.
    bool IsNoCrossing2(const EjelNode& dep, const EjelNode& head, int from) const;

    // Moves a node, if it may.
    void GiveDependency(EjelNode& dep, EjelNode& head);

    // Moves a node and every second of its siblings behind it. False when one may not.
    bool ModifyDep(EjelNode& dep, EjelNode& head);

    // The last head that a node could get if `moved` left its head; 0 for none.
    int CheckCrossPool2(const EjelNode& moved) const;

    ParseWork& work;

private:
    struct Move
    {
        EjelNode* dep;
        EjelNode* head;
        std::uint8_t relation;
    };
    struct Blocked
    {
        const EjelNode* by;
        const EjelNode* itsHead;
        std::vector<Move> moves;
    };

    void InsertCrossPool(EjelNode& dep, EjelNode& head, const EjelNode& crossed);
    bool CanBeMade(const EjelNode& moved) const;
    void CheckCrossPool(const EjelNode& moved, int newHead);

    std::vector<Blocked> m_blocked;
};

}
