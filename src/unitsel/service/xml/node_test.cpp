/*
 * Checks the node tree through its text form: Parse builds a tree, calls on its nodes change it,
 * and Print shows the result for comparison. Reading is tested by a table of texts and by the
 * parser's error messages, the depth limit by generated texts on both sides of it, writing by a
 * round trip through a file. Nodes fetched from a tree are bare pointers that live only as long as
 * the tree keeps them.
 */
#include "unitsel/service/xml/node.h"

#include "datakit/test_folder.h"
#include "unitsel/service/xml/test_xml.h"

#include <gtest/gtest.h>
#include <rapidxml/rapidxml.hpp>

#include <fstream>
#include <iterator>
#include <random>
#include <string>

using namespace qlv;
using namespace qlv::unitsel;

namespace {

std::string Repeat(const std::string& text, int times)
{
    std::string all;
    for (int i = 0; i < times; ++i)
        all += text;
    return all;
}

// What the parser says of a text, or nothing.
std::string Refusal(const std::string& xml)
{
    try
    {
        Parse(xml.c_str());
        return "";
    }
    catch (const rapidxml::parse_error& error)
    {
        return error.what();
    }
}

}

TEST(Node, ReadsXml)
{
    struct Case { const char* why; const char* xml; const char* read; };
    // Print writes no escapes, so the expected side shows what the tree holds: a reference to <
    // appears as a bare <. White space goes only when a tag follows it directly, hence " x " keeps
    // both blanks.
    constexpr Case kCases[] = {
        {"mark and white space in front", "\xEF\xBB\xBF \n<a></a>", "<a></a>"},
        {"the first element counts", "<?xml version=\"1.0\"?><!DOCTYPE a [<!ENTITY b '>'>]><!-- <z> --><a/><b/>", "<a></a>"},
        {"text around elements", "<s>a<b/>c</s>", "<s>a<b></b>c</s>"},
        {"white space between tags", "<a> \n <b/> x </a>", "<a><b></b> x </a>"},
        {"references come back bare", "<a b='&amp;&#x41;'>&lt;&#228;</a>", "<a b=\"&A\"><\u00E4</a>"},
        {"literal text", "<a><![CDATA[<b>]]></a>", "<a><b></a>"},
        {"attributes in the order of their names, the last one wins", "<a z='1' a='2' z='3'/>", "<a a=\"2\" z=\"3\"></a>"},
        {"a text ends where it holds a zero", "<a>b&#0;c</a>", "<a>b</a>"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(Print(*Parse(c.xml)), c.read) << c.why;

    EXPECT_EQ(Refusal("no markup"), "expected <");
    EXPECT_EQ(Refusal("<a/>word"), "expected <");
    // Closing names aren't compared: the closing a shuts b, and the text ends with a still open.
    EXPECT_EQ(Refusal("<a><b></a>"), "unexpected end of data");

    XNode node("kept");
    node.setValue("text");
    node.loadXML("");
    node.readXML("/nowhere");
    EXPECT_EQ(Print(node), "<kept>text</kept>");
    // The children go before parsing starts, but the name is replaced only after it succeeds, so
    // "kept" survives.
    EXPECT_THROW(node.loadXML("<a"), rapidxml::parse_error);
    EXPECT_EQ(Print(node), "<kept></kept>") << "an error leaves no children";
}

// The parser calls itself for each level, so the depth is found before it begins. Whatever
// a text is made of, it loads at the deepest place where it fits, and no deeper.
TEST(Node, RefusesDeepNestingAndNothingElse)
{
    // The first text goes 100,000 levels down; the second holds as many siblings at level 2, which
    // must not add up.
    EXPECT_EQ(Refusal(Repeat("<a>", 100'000)), "nested too deeply");
    EXPECT_EQ(Refusal("<a>" + Repeat("<a b='>'/>", 100'000) + "</a>"), "");

    // Each piece opens exactly one level. In the second the quote is part of the tag's name, in
    // the fourth it is an attribute's name, and in the last the quoted slash doesn't close the
    // tag.
    constexpr const char* kOpening[] = {"<a>", "<b=\"c>", "<c d='>' e=\"/>\">", "<d \"='<'>", "<e f='/'>"};
    constexpr const char* kAlone[] = {"<e/>", "<f g='/'/>", "<f g = '>' />"};
    // None of these changes the depth, whatever tags they seem to hold.
    constexpr const char* kOther[] = {"<!-- <a> -->", "<![CDATA[<a>]]>", "<? <a> ?>", "<!x <a>", "<!DOCTYPE a [<a>[>]]>", "/>", "'", "x"};
    // A fixed seed and the engine's raw numbers give the same 1000 texts in every run.
    std::mt19937 random(1);
    const auto any = [&](const auto& pieces) { return pieces[random() % std::size(pieces)]; };
    for (int i = 0; i < 1000; ++i)
    {
        std::string xml = "<a>";
        int depth = 1, deepest = 1;
        for (int k = 0; k < 12; ++k)
            switch (random() % 4)
            {
            case 0:
                xml += any(kOpening);
                deepest = std::max(deepest, ++depth);
                break;
            case 1:
                xml += any(kAlone);
                deepest = std::max(deepest, depth + 1);
                break;
            case 2:
                xml += any(kOther);
                break;
            case 3:
                // The outermost element stays open, for text behind the root would be refused for
                // another reason.
                if (depth > 1)
                {
                    xml += "</a >";
                    --depth;
                }
            }
        xml += Repeat("</a>", depth);
        // With deepest 4 there is room for 996 wrappers, which puts the innermost element at level
        // 1000; one more makes it 1001.
        const int room = static_cast<int>(XNode::kDeepest) - deepest;
        EXPECT_EQ(Refusal(Repeat("<a>", room) + xml + Repeat("</a>", room)), "") << xml;
        EXPECT_EQ(Refusal(Repeat("<a>", room + 1) + xml + Repeat("</a>", room + 1)), "nested too deeply") << xml;
    }
}

TEST(Node, WritesXml)
{
    const auto node = Parse("<s b='1' a='2'><w>x</w><w><m/></w></s>");
    EXPECT_EQ(Print(*node, true), "\n<s a=\"2\" b=\"1\">\n  <w>x</w>\n  <w>\n    <m></m>\n  </w>\n</s>");

    const datakit::TestFolder folder({});
    const std::string path = folder.Path() / "a.xml";
    node->writeXML(path.c_str(), true);
    std::ifstream file(path);
    const std::string written{std::istreambuf_iterator(file), {}};
    EXPECT_EQ(written, "<?xml version=\"1.0\" encoding=\"UTF-8\" standalone=\"no\" ?>" + Print(*node, true));

    XNode read(nullptr);
    read.readXML(path.c_str());
    // The pretty line breaks stand between tags, where reading drops them, so the compact forms
    // agree.
    EXPECT_EQ(Print(read), Print(*node));
}

TEST(Node, KeepsTextsAndAttributes)
{
    const auto root = Parse("<a lang='en' x=''><b lang='ko'><c/></b></a>");
    INode* const b = root->getFirstChild();
    INode* const c = b->getFirstChild();
    INode* found = nullptr;
    EXPECT_STREQ(c->getRecAttribute("lang", nullptr, nullptr, &found), "ko");
    EXPECT_EQ(found, b);
    EXPECT_STREQ(c->getRecAttribute("x", nullptr, nullptr, &found), "");
    EXPECT_EQ(found, root.get());
    EXPECT_EQ(c->getRecAttribute("x", "default", root.get(), nullptr), nullptr) << "the stop node isn't asked";
    EXPECT_STREQ(c->getRecAttribute(nullptr, "default", nullptr, nullptr), "default");
    EXPECT_STREQ(c->getAttribute("lang", "default"), "default");
    EXPECT_EQ(c->getAncestor("c"), c);
    EXPECT_EQ(c->getAncestor("a"), root.get());
    EXPECT_EQ(c->getAncestor("d"), nullptr);

    b->setAttribute("lang", nullptr);
    EXPECT_FALSE(b->hasAttributes());
    b->copyAttributes(root.get());
    EXPECT_EQ(Print(*b), "<b lang=\"en\" x=\"\"><c></c></b>");

    root->appendChild(root->createNode("d"));
    EXPECT_EQ(root->getValue(), nullptr);
    // With two children nothing can be changed in place: b, c and d are deleted, and the pointers
    // to them are dead from here on.
    root->setValue("one");
    INode* const text = root->getFirstChild();
    root->setValue("hello");
    EXPECT_EQ(root->getFirstChild(), text) << "a single text is changed in place";
    EXPECT_STREQ(root->getValue(), "hello");
    EXPECT_EQ(text->splitText(5), nullptr);
    EXPECT_STREQ(text->splitText(3)->getValue(), "lo");
    EXPECT_EQ(root->getNumberOfChildren(), 2u);
    EXPECT_EQ(text->getValueLength(), 3u);
}

TEST(Node, MovesNodes)
{
    const auto root = Parse("<r><a/><b/><c/></r>");
    INode* const a = root->getFirstChild();
    INode* const b = a->getNextSibling();
    INode* const c = root->getLastChild();

    root->appendChild(a);
    EXPECT_EQ(Print(*root), "<r><b></b><c></c><a></a></r>");
    root->appendChild(a);
    root->insertBefore(b, b);
    EXPECT_EQ(Print(*root), "<r><b></b><c></c><a></a></r>") << "beside itself nothing moves";
    // The node called on plays no part; the place comes from the reference b alone.
    c->insertBefore(a, b);
    EXPECT_EQ(Print(*root), "<r><a></a><b></b><c></c></r>");
    // From a b c this makes b a c; then c moves below b.
    c->insertAfter(a, b);
    b->appendChild(c);
    EXPECT_EQ(Print(*root), "<r><b><c></c></b><a></a></r>");
    EXPECT_EQ(root->insertAfter(nullptr, a), nullptr);

    EXPECT_EQ(root->insertBefore(b, nullptr), b);
    EXPECT_EQ(b->getParent(), nullptr) << "without a reference it stays outside";
    EXPECT_EQ(Print(*root), "<r><a></a></r>");
    const auto copy = std::unique_ptr<XNode>(static_cast<XNode*>(root->importNode(b)));
    // b is detached by now, yet this still deletes it together with c; the copy shares nothing
    // with them.
    root->removeChild(b);
    EXPECT_EQ(Print(*copy), "<b><c></c></b>");
}
