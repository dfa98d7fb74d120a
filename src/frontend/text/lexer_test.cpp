#include "frontend/text/lexer.h"

#include "datakit/automaton.h"

#include <gtest/gtest.h>

#include <string>

using namespace qlv;
using namespace qlv::frontend;

namespace {

// Each token as "type:text@begin+length", without the edges.
std::string TokensOf(CUtterance& utterance, std::uint32_t mode)
{
    CLexer_1(utterance, mode).Process();
    std::string all;
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
    {
        if (token->m_text.empty())
            continue;
        all += all.empty() ? "" : "|";
        all += CStaticTokens::GetStaticTokenName(token->m_type);
        all += ":" + token->m_text + "@" + std::to_string(token->m_source.m_begin) + "+" +
               std::to_string(token->m_source.m_end - token->m_source.m_begin);
    }
    return all;
}

std::string TokensOf(std::string_view text, std::uint32_t mode)
{
    CUtterance utterance;
    utterance.SetUtterance(text.data(), text.size());
    utterance.SetSentence(0, text.size());
    return TokensOf(utterance, mode);
}

}

TEST(Lexer, CutsByScript)
{
    struct Case { const char* why; const char* text; std::uint32_t mode; const char* tokens; };
    constexpr Case kCases[] = {
        {"words and numbers", "ab 12", 1, "T_LATIN:ab@0+2|T_WHITESPACE: @2+1|T_NUMBER:12@3+2"},
        {"signs stand alone", "a,.", 1, "T_LATIN:a@0+1|T_COMMA:,@1+1|T_DOT:.@2+1"},
        {"full-width forms are ordinary ones", "１２", 1, "T_NUMBER:12@0+6"},
        {"letters are folded", "Ça", 1, "T_LATIN:Sa@0+3"},
        {"French keeps the cedilla", "Ça", 6, "T_LATIN:Ça@0+3"},
        {"all letters kept", "Ça", 0, "T_LATIN:Ça@0+3"},
        {"two plain letters for one", "ČÆẞǅ", 1, "T_LATIN:CHAESSDz@0+9"},
        {"German", "ßẞäñ", 5, "T_LATIN:ßẞän@0+9"},
        {"a letter that nothing stands for", "aƎ", 1, "T_LATIN:a @0+3"},
        {"a mark that joins no letter", "q\u0302", 18, "T_LATIN:q@0+1|T_WHITESPACE:\u0302@1+2"},
        {"Arabic forms", "\uFEF3\u0698", 0x1001, "T_ARABIC:\u064A @0+5"},
        {"Persian", "\u0698\u0640", 0x2001, "T_ARABIC:\u0698 @0+4"},
        {"katakana keeps its marks", "ア\u3099カ", 1, "T_KATAKANA:ア\u3099カ@0+9"},
        {"Devanagari with a joiner", "क\u200Dक", 1, "T_DEVANAGARI:क\u200Dक@0+9"},
        {"ideographs by themselves", "中文", 1, "T_HANJA:中@0+3|T_HANJA:文@3+3"},
        {"ideographs together", "中文", 0x40000001, "T_HANJA:中文@0+6"},
        {"Greek letters by themselves", "αβ", 1, "T_GREEK_alpha:α@0+2|T_GREEK_beta:β@2+2"},
        {"Greek words", "αβ", 0x80000001, "T_GREEK:αβ@0+4"},
        {"signs by name", "∀€∏", 1, "TOKEN_MATHEMATICAL_OPERATOR:ForAll@0+3|TOKEN_CURRENCY:euro@3+3|TOKEN_MATHEMATICAL_OPERATOR:N-ARY Product@6+3"},
        {"signs by value", "③²", 1, "TOKEN_DIGIT_CIRCLED:3@0+3|T_SUPERSCRIPT_2:²@3+2"},
        {"the minus keeps its own type", "\u2212", 1, "T_MATHEMATICAL_MINUS:\u2212@0+3"},
        {"unknown characters count as blanks", "Ⱡ", 1, "T_WHITESPACE:Ⱡ@0+3"},
    };
    for (const Case& c : kCases)
        EXPECT_EQ(TokensOf(c.text, c.mode), c.tokens) << c.why;
}

TEST(Lexer, ReadsMarkup)
{
    constexpr std::string_view kText = "<speak>R&amp;D<break time=\"500ms\"/><sub alias=\"ab 1\">x</sub></speak>";
    CUtterance utterance;
    utterance.SetUtterance(kText.data(), kText.size());
    utterance.SetSsmlSentence({}, {utterance.Ssml().CountAll(), 0});
    const std::string tokens = TokensOf(utterance, 1);
    EXPECT_TRUE(tokens.starts_with("T_LATIN:R@0+1|T_AMPERSAND:&@1+5|T_LATIN:D@6+1|T_SSML_BREAK:500@7+")) << tokens;
    EXPECT_NE(tokens.find("|T_LATIN:ab@"), std::string::npos) << tokens;
    EXPECT_EQ(tokens.find(":x@"), std::string::npos) << tokens;
}

TEST(Lexer, PutsEdgesAroundAnySentence)
{
    CUtterance utterance;
    CLexer_1(utterance, 1).Process();
    std::string types;
    for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        types += std::to_string(token->m_type);
    EXPECT_EQ(types, "011110");
}

TEST(Lexer, EndsOverlongRuns)
{
    CUtterance utterance;
    const std::string text(10000, 'a');
    utterance.SetUtterance(text.data(), text.size());
    utterance.SetSentence(0, text.size());
    CLexer_1(utterance, 1).Process();
    EXPECT_EQ(utterance.m_tokens.m_count, 6 + 3u);
}

TEST(Lexer, CutsByTable)
{
    // Runs of "a" to "c"; "x" as a text of its own; "y" copies too much, "z" without a token.
    using datakit::LexerRecord;
    const auto lexerWith = [](std::vector<datakit::AutomatonArc> arcs) {
        const datakit::AutomatonState states[] = {
            {.by_byte = std::move(arcs)},
            {.by_byte = {{'a', 'c', 1, LexerRecord(false, T_LATIN, 1)}}},
        };
        CLexer lexer;
        lexer.Load(datakit::WriteAutomaton(states));
        return lexer;
    };
    const CLexer lexer = lexerWith({
        {'a', 'c', 1, LexerRecord(true, T_LATIN, 1)},
        {'x', 'x', 0, LexerRecord(true, T_JUNIT, CLexer::kCopyText, "ex")},
        {'y', 'y', 0, LexerRecord(true, T_JUNIT, 7)},
        {'z', 'z', 0, LexerRecord(false, T_JUNIT, 2)},
    });
    const auto cut = [](const CLexer& table, std::string_view text) -> std::string {
        CUtterance utterance;
        utterance.SetUtterance(text.data(), text.size());
        utterance.SetSentence(0, text.size());
        if (const std::uint32_t result = table.Process(utterance))
            return std::to_string(result);
        std::string all;
        for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
            all += std::to_string(token->m_type) + token->m_text + " ";
        return all;
    };
    EXPECT_EQ(cut(lexer, "xab"), "0 1 1 480ex 4ab 1 0 ");
    EXPECT_EQ(cut(lexer, "--a"), "0 1 1 0-- 4a 1 0 ") << "unknown bytes stay together";
    EXPECT_EQ(cut(lexer, "y"), "15020");
    EXPECT_EQ(cut(lexer, "zx"), "15018");
    EXPECT_EQ(cut(lexerWith({{'a', 'a', 0, "short"}}), "a"), "15017");
}
