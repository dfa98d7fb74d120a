// What the dependency parser works on: the sentence's morphemes, then its eojeols as nodes
// of a tree, then the result. Its other lists belong to the steps that use them.
#pragma once

#include "korean/text/types/eojeols.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <deque>
#include <list>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::korean {

// Keeps the first `N`; more are dropped.
template<class T, std::size_t N>
class CFirstFew
{
public:
    void Add(T item)
    {
        if (m_count < N)
            m_items[m_count++] = std::move(item);
    }
    std::size_t size() const { return m_count; }
    const T* begin() const { return m_items.data(); }
    const T* end() const { return m_items.data() + m_count; }

private:
    std::array<T, N> m_items{};
    std::size_t m_count = 0;
};

using AuxCodeList = CFirstFew<std::uint8_t, 10>;      // auxiliaries, by their rows in Aux_set
using FeatureList = CFirstFew<std::string_view, 10>;  // meanings, as "@사람"

struct ParseMorph
{
    std::string form;                        // KS text
    int pos = -1;                            // of pos::Id; -1 unknown
    int eojeol = 0;                          // counted from 0, without gaps
    int idiom = -1;                          // the auxiliary idiom found here
    bool isNegated = false;
    bool isInserted = false;                 // has no text in the sentence
    AuxCodeList aux = {};
    std::vector<const KomaInput*> sources = {};
    bool endsAtBreak = false;
};

// Pre-parsing inserts and joins.
using ParseMorphList = std::list<ParseMorph>;

struct ParsedForm
{
    std::string form;
    int pos = -1;
};

struct EjelNode
{
    int index = 0;                           // below 0: joined to a neighbour, pass it over
    std::vector<ParsedForm> forms;
    int leftIdx = 0, rightIdx = 0;           // the forms that carry the two categories:
    int leftCat = -1, rightCat = -1;         // of the word, and of its particle or ending
    FeatureList leftFeatures, rightFeatures;
    std::vector<const KomaInput*> sources;
    enum Mark { kNoMark = 0, kComma = 50, kClosingQuote = 51 } mark = kNoMark;
    std::uint8_t relation = 0;               // to the head: a row of DGRel
    AuxCodeList aux;
    int scratch = 0;
    int quote = 0;                           // the quotation it stands in; 0 none
    bool isInserted = false;
    int status = 0;
    int splitPos = 0;                        // where its eojeol was cut in two
    EjelNode* head = nullptr;                // always further right; null for the root
    std::vector<EjelNode*> children;         // the first one that was found, then the others from right to left

    EjelNode* firstChild() const { return children.empty() ? nullptr : children.front(); }
    const ParsedForm& leftForm() const { return forms[static_cast<std::size_t>(leftIdx)]; }
    const ParsedForm& rightForm() const { return forms[static_cast<std::size_t>(rightIdx)]; }
};

// In the order of the sentence. Nodes keep their places.
using ParseWork = std::deque<EjelNode>;

// The result. Links are indexes of the same list, or -1.
struct ParsedEojeol
{
    std::vector<ParsedForm> forms = {};
    int index = 0;
    int leftIdx = 0, rightIdx = 0;
    int status = 0;
    std::vector<const KomaInput*> sources = {};
    int head = -1, firstChild = -1, prevSib = -1, nextSib = -1;
};

using ParserResult = std::vector<ParsedEojeol>;

}
