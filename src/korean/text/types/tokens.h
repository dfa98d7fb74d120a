// Tokens: runs of characters of one class, cut from the text. The reader gathers some lines
// of them (SentTokenNode), then cuts sentences from these (TokenNode).
#pragma once

#include "korean/text/types/control_tags.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <utility>

namespace qlv::korean {

// Character classes.
enum : char
{
    kKorean = 'K',
    kChinese = 'C',
    kLatin = 'E',
    kDigit = 'N',
    kSymbol = 'S',
    kBlank = 'B',
    kUnreadable = 'X',
    kInvalid = 'I',
};

struct TokenText
{
    std::string text;             // KS text
    char charClass = kUnreadable;
    std::uint8_t blankSize = 0;   // of what follows: 1 a blank, 8 a tab, 100 a line feed, at most 255
    std::size_t startIndex = 0;   // in the text buffer
    CtrlTagList controlTags;      // that stand before the token
};

struct SentTokenNode : TokenText
{
    int line = 0;                 // of TextData::lines
    SentTokenNode* prev = nullptr;
    SentTokenNode* next = nullptr;
};

struct TokenNode : TokenText
{
    char mode = 'G';              // how to read it, see normalise/special_patterns.h
    TokenNode* runEnd = nullptr;  // on the first token of a run without blanks: its last one
    std::int16_t patternMark = 0; // of the stored prosody; 0 none
    int startOffset = 0;          // first and last character, in the caller's text
    int endOffset = 0;
    TokenNode* prev = nullptr;
    TokenNode* next = nullptr;
};

// Owns its nodes; walk them by their links. Pointers stay good until their node is erased,
// also when it moves to another list.
template<class Node>
class CTokenList
{
public:
    CTokenList() = default;
    CTokenList(CTokenList&& other) noexcept { Swap(other); }
    CTokenList& operator=(CTokenList&& other) noexcept
    {
        CTokenList(std::move(other)).Swap(*this);
        return *this;
    }
    ~CTokenList() { Clear(); }

    Node* head() const { return m_head; }
    Node* tail() const { return m_tail; }
    bool empty() const { return !m_head; }

    void Clear()
    {
        while (m_head)
            Erase(m_head);
    }

    // In front of `place`; at the end for null.
    Node* Insert(Node* place, Node node)
    {
        Node* made = std::make_unique<Node>(std::move(node)).release();
        Link(place ? place->prev : m_tail, made);
        Link(made, place);
        return made;
    }
    Node* Append(Node node) { return Insert(nullptr, std::move(node)); }
    void Insert(Node* place, CTokenList list)
    {
        if (list.empty())
            return;
        Link(place ? place->prev : m_tail, list.m_head);
        Link(list.m_tail, place);
        list.m_head = list.m_tail = nullptr;
    }

    // Answers the node behind.
    Node* Erase(Node* node)
    {
        const std::unique_ptr<Node> erased(node);
        Link(node->prev, node->next);
        return node->next;
    }

    // Takes `first` and all behind it out of this list.
    CTokenList CutFrom(Node* first)
    {
        CTokenList rest;
        if (!first)
            return rest;
        Node* const last = first->prev;
        rest.m_head = first;
        rest.m_tail = m_tail;
        first->prev = nullptr;
        Link(last, nullptr);
        return rest;
    }

private:
    void Link(Node* left, Node* right)
    {
        (left ? left->next : m_head) = right;
        (right ? right->prev : m_tail) = left;
    }
    void Swap(CTokenList& other) noexcept
    {
        std::swap(m_head, other.m_head);
        std::swap(m_tail, other.m_tail);
    }

    Node* m_head = nullptr;
    Node* m_tail = nullptr;
};

using SentTokenList = CTokenList<SentTokenNode>;
using TokenList = CTokenList<TokenNode>;

}
