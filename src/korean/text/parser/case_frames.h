// What a verb can have beside it, each with a letter for its particle:
//
//   1 이/가   2 을/를   3 에   4 에게   5 으로   6 와/과   7 에서   8 보다   9 에게서   0 quoted   S a clause
#pragma once

#include "korean/text/parser/records.h"
#include "korean/text/parser/tree.h"

#include <array>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

struct CaseFrame
{
    static constexpr std::size_t kSlots = 4;

    std::string word;                     // that it was found under
    int pos = -1;
    std::string code;                     // a letter for each slot
    std::array<bool, kSlots> isFilled{};
    float score = 0;                      // 10 for each slot that is filled
};

// A predicate of the sentence. Its frames are sorted, the best one first.
struct Predicate
{
    EjelNode* node;
    std::vector<CaseFrame> frames;
};
using PrediStack = std::vector<Predicate>;

std::vector<CaseFrame> GetNodeCaseframe(const EjelNode* left, const EjelNode& predicate);

// The letter of a node's particle; empty for none. An auxiliary of the verb may change what
// a particle stands for. `codes` are those of the frame that it must fit.
std::string_view ConvertJosaCode(const EjelNode& node, const AuxCodeList& aux, std::string_view codes);

// Moves dependents to a predicate further right, where they fit better.
void AnalyzeCaseStruct(CTree& tree, PrediStack& predicates);

// Makes `dep` belong to the first predicate above the node at `from`.
void Attach2Predi(CTree& tree, EjelNode& dep, int from);

}
