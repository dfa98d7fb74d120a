/*
 * Turns the morphemes into the nodes that the tree is made of. The builder begins a node at each
 * new eojeol, and again inside one where a morpheme such as 하 or 이 makes a verb of the noun before
 * it. On the way the quotation counter gives nodes their quotation number and closing mark.
 * Categories and meanings are worked out once for each node, when the next one begins or the list
 * ends, because they depend on all of its forms.
 */
#include "korean/text/parser/nodes.h"

#include "korean/text/codes/ks_text.h"
#include "korean/text/parser/auxiliaries.h"
#include "korean/text/parser/categories.h"
#include "korean/text/parser/tables.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

namespace qlv::korean {

namespace {

// --- Categories and meanings of a node ---

// The word of a node, or its particle or ending: which form it is, and as what it counts.
struct Side
{
    int category;
    int form;
};

void FindCategories(EjelNode& node)
{
    const auto posOf = [&node](int form) { return node.forms[static_cast<std::size_t>(form)].pos; };
    Side left{posOf(0), 0}, right = left;
    const int count = static_cast<int>(node.forms.size());
    if (count > 1)
    {
        const int a = posOf(0), b = posOf(1);
        // The word is form 0 if the pair keeps its category, else form 1. The right side is form 0
        // only if the word's category was kept and its own isn't that of form 1. The indexes
        // matter because leftForm and rightForm are what gets looked up and tested.
        if (const std::optional<Categories> pair = GetBigram(a, b))
        {
            const bool keepsLeft = pair->left == a;
            left = {pair->left, keepsLeft ? 0 : 1};
            right = {pair->right, keepsLeft && b != pair->right ? 0 : 1};
        }
        else if (IsNounClass(a) && IsNounClass(b) && b != pos::NBN)
            left = right = {b, 1};
        else
            right = {b, 1};
    }
    // Noun, noun and object particle, with no pair in the table: both sides start as the second
    // noun, then the left stays {NCN, 1} and the right becomes {JCO, 2}.
    for (int i = 2; i < count; ++i)
    {
        const int c = posOf(i);
        if (const std::optional<Categories> pair = GetBigram(left.category, c))
            left = {pair->left, pair->left != left.category ? i : left.form};
        else if (left.category != pos::ETN && IsNounClass(left.category) && IsNounClass(c))
            left = {c, i};
        if (const std::optional<Categories> pair = GetBigram(right.category, c))
            right = {pair->right, pair->right != right.category ? i : right.form};
        else
            right = {c, i};
    }
    node.leftCat = left.category;
    node.leftIdx = left.form;
    node.rightCat = right.category;
    node.rightIdx = right.form;
}

// A noun suffix at the node's end, or before its last form.
const ParsedForm* FindNounSuffix(const EjelNode& node)
{
    for (auto form = node.forms.rbegin(); form != node.forms.rend() && form - node.forms.rbegin() < 2; ++form)
        if (form->pos == pos::XSN)
            return &*form;
    return nullptr;
}

void FindMeanings(EjelNode& node)
{
    const ParsedForm& word = node.leftForm();
    if (IsNounClass(node.leftCat) || IsOneOf(node.leftCat, pos::PAA, pos::PVG, pos::MDG))
        GetSmDic(word.form, node.leftCat, node.leftFeatures);

    // The meanings of a suffix count for the word as well. If the dictionary has none for it, the
    // right form is looked up as it is without a suffix.
    const ParsedForm* const suffix = FindNounSuffix(node);
    if (suffix && GetSmDic(suffix->form, pos::XSN, node.rightFeatures))
        for (const std::string_view feature : node.rightFeatures)
            node.leftFeatures.Add(feature);
    else
        GetSmDic(node.rightForm().form, node.rightCat, node.rightFeatures);

    for (const int code : node.aux)
    {
        if (aux::IsNegation(code))
            node.leftFeatures.Add("부정"_ks);
        else if (IsOneOf(code, aux::EoJi, aux::AJi))
            node.leftFeatures.Add("동사화"_ks);
        else if (IsOneOf(code, aux::AHa, aux::GeHa, aux::EoHa))
            node.leftFeatures.Add("trans");
    }
    // Forms have two bytes for a syllable, so this asks for three syllables or more: 문화적 has 6
    // bytes. Shorter words are listed one by one, since 목적, for example, is a plain noun.
    // IsPassedOver in dependency.cpp looks for this mark.
    const bool isLongNoun = node.leftCat == pos::NCN && word.form.size() > 4 && word.form.ends_with("적"_ks);
    if (isLongNoun || IsListed(word.form, "공적,광적,극적,단적,동적,미적,법적,사적,시적,영적,정적,지적"_ks))
        node.leftFeatures.Add("@적"_ks);
    if (node.leftCat == pos::NBU)
        node.leftFeatures.Add("@단위"_ks);
    else if (node.leftCat == pos::NCA)
        node.leftFeatures.Add("@행위"_ks);
}

void ExtractLRCat(EjelNode& node)
{
    FindCategories(node);
    FindMeanings(node);
}

// --- Quotations ---

// Numbers the quotations of a sentence; those outside have the number 0.
class CQuotations
{
public:
    // True when a quotation ends here.
    bool Read(const ParseMorph& morph, EjelNode& node)
    {
        const bool closes = morph.pos == pos::SR && OccursIn(morph.form, "』”’」"_ks);
        if (morph.pos == pos::SL && OccursIn(morph.form, "『“‘「"_ks))
            Open(node);
        else if (closes)
            Close(node);
        else
            Join(node);
        if (m_isNested)
            node.status = kNested;
        return closes;
    }

    void Join(EjelNode& node) const
    {
        if (node.quote == 0 && m_isOpen)
            node.quote = m_current;
    }

private:
    static constexpr int kNested = 200;

    void Open(EjelNode& node)
    {
        // In “가 ‘나 다’ 라” 가 gets 1, 나 and 다 get 2, and when that one closes the saved 1 comes back
        // for 라.
        m_outer.push_back(m_current);
        m_isNested |= m_isOpen;
        m_lastOpened = node.index;
        m_current = m_next++;
        m_isOpen = true;
        Join(node);
    }

    void Close(EjelNode& node)
    {
        node.mark = EjelNode::kClosingQuote;
        m_isOpen = m_isNested;
        m_current = 0;
        if (!m_outer.empty())
        {
            m_current = m_outer.back();
            m_outer.pop_back();
        }
        // A quotation that begins and ends in one node doesn't count: “서울” gets the number of what
        // surrounds it, 0 in plain text, so MayCrossQuotes doesn't hold its links back.
        if (node.index == m_lastOpened)
            node.quote = m_current;
        m_isNested = false;
        Join(node);
    }

    std::vector<int> m_outer;
    int m_current = 0, m_next = 1, m_lastOpened = -1;
    bool m_isOpen = false, m_isNested = false;
};

// --- Nodes ---

class CNodeBuilder
{
public:
    void Add(const ParseMorph& morph, const ParseMorph* next)
    {
        if (m_work.empty() || morph.eojeol != m_eojeol)
        {
            Finish();
            Begin(morph);
            m_eojeol = morph.eojeol;
            m_isWhole = false;
        }
        else if (IsOneOf(morph.pos, pos::ETN, pos::JP, pos::XSM, pos::XSV) && !m_isWhole)
            Split(morph);

        EjelNode& node = m_work.back();
        if (morph.isInserted && !node.isInserted)
            return;  // stands inside an idiom
        // Behind a closing mark splitting is allowed again, even if the quotation ended in an
        // idiom, so that 이 in “...”이다 gets its node.
        if (m_quotations.Read(morph, node))
            m_isWhole = false;
        // A comma within an eojeol, as in 1,000, gives no mark, nor does one at the end of the
        // list.
        if (morph.pos == pos::SP && morph.form == "," && next && next->eojeol != morph.eojeol)
            node.mark = EjelNode::kComma;
        if (morph.pos == pos::XUA && morph.aux.size() > 0)
            node.aux.Add(*morph.aux.begin());
        if (morph.idiom >= 0)
        {
            m_isWhole = true;
            if (IsOneOf(morph.idiom, 1, 2, 6, 7))  // 할 수 없다, 할 리 없다
                node.aux.Add(aux::JiAnh);
        }
        // 안 and 못 get the same code as the idioms above, so later steps find both kinds of
        // negation among the auxiliaries.
        if (morph.isNegated)
            node.aux.Add(aux::JiAnh);
        node.forms.push_back({morph.form, morph.pos});
        for (const KomaInput* source : morph.sources)
            if (std::ranges::find(node.sources, source) == node.sources.end())
                node.sources.push_back(source);
    }

    ParseWork Take()
    {
        // No later node comes along to finish the last one.
        Finish();
        return std::move(m_work);
    }

private:
    EjelNode& Begin(const ParseMorph& morph)
    {
        EjelNode& node = m_work.emplace_back();
        node.index = static_cast<int>(m_work.size()) - 1;
        node.isInserted = morph.isInserted;
        return node;
    }

    void Split(const ParseMorph& morph)
    {
        // `noun` is still used after Begin has added a node, so ParseWork must keep references
        // valid when it grows.
        EjelNode& noun = m_work.back();
        noun.splitPos = morph.pos;
        // This has to come before the verb takes over the noun's meanings, which are not looked up
        // until then. 하 of 결혼하 thus carries those of 결혼.
        Finish();
        EjelNode& verb = Begin(morph);
        verb.leftFeatures = noun.leftFeatures;
        m_quotations.Join(verb);
        if (!verb.isInserted)
            noun.status = -1;
    }

    void Finish()
    {
        // Must run before the next node is added, as it works on whichever is last; with no node
        // yet there is nothing to do.
        if (!m_work.empty())
            ExtractLRCat(m_work.back());
    }

    ParseWork m_work;
    CQuotations m_quotations;
    int m_eojeol = 0;
    bool m_isWhole = false;  // an idiom isn't split
};

}

ParseWork ConvertMorph2Ejel(const ParseMorphList& morphs)
{
    CNodeBuilder builder;
    for (auto morph = morphs.begin(); morph != morphs.end(); ++morph)
        builder.Add(*morph, std::next(morph) == morphs.end() ? nullptr : &*std::next(morph));
    return builder.Take();
}

}
