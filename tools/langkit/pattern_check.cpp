#include "langkit/pattern_check.h"

#include "datakit/patterns.h"
#include "langkit/source.h"

#include <algorithm>
#include <cstddef>
#include <deque>
#include <string>
#include <vector>

namespace qlv::langkit {

using namespace frontend;

namespace {

// A text that fulfils the condition.
std::string TextFor(const PatternTables& t, std::uint16_t type, const TokenCondition& condition)
{
    const auto first = [&](TokenCondition::Kind kind) { return condition.first[kind]; };
    for (const auto& [texts, kind] : {std::pair(&t.texts, TokenCondition::Text), std::pair(&t.texts_any_case, TokenCondition::TextAnyCase)})
        if (condition.count[kind] > 0)
        {
            const TextCondition& entry = (*texts)[first(kind)];
            std::string text(t.pool.c_str() + entry.offset);
            if (entry.match == TextCondition::Suffix)
                std::ranges::reverse(text);
            return text;
        }
    if (condition.count[TokenCondition::Decimal] > 0)
        return t.pool.c_str() + t.decimals[first(TokenCondition::Decimal)].offset;
    const std::size_t length = condition.count[TokenCondition::Length] > 0 ? t.lengths[first(TokenCondition::Length)].low : 2;
    return type == T_WHITESPACE ? " " : std::string(length, type == T_NUMBER ? '4' : 'x');
}

struct Output
{
    std::vector<CToken> tokens;
    bool moves = false;  // something that stood behind now stands before
};

Output OutputOf(const CTokenPattern& patterns, const TokenPattern& pattern, std::span<const CToken> input)
{
    Output output;
    std::string text;
    std::size_t last = 0;  // where the token before came from
    for (const PatternAction& action : std::span(patterns.Tables().actions).subspan(pattern.first_action, pattern.actions))
    {
        std::size_t from = action.token;
        if (action.opcode == PatternAction::TokenLiteral)
        {
            text += patterns.Literal(action);
            from = static_cast<std::size_t>(std::ranges::find(input, action.type, &CToken::m_type) - input.begin());
        }
        else if (action.opcode != PatternAction::TokenNothing)
            text += input[action.token].m_text;
        if (action.flags & PatternAction::kHold)
            continue;
        CToken& token = output.tokens.emplace_back();
        token.m_type = action.type;
        token.m_text.swap(text);
        if (from < input.size())
        {
            output.moves |= from < last;
            last = from;
        }
    }
    return output;
}

std::string Joined(Tokens tokens)
{
    std::string text;
    for (const CToken* token : tokens)
        text += (text.empty() || token->m_text == " " ? "" : " ") + token->m_text;
    return text;
}

}

void CheckMoves(const PatternTables& tables, std::span<const int> lines)
{
    CTokenPattern patterns;
    if (patterns.Load(datakit::WritePatterns(tables)) != 0)
        return;
    const auto lineOf = [&](const TokenPattern* pattern) { return pattern ? lines[static_cast<std::size_t>(pattern - patterns.Tables().patterns.data())] : 0; };
    CToken blank, edge;
    blank.m_type = T_WHITESPACE;
    blank.m_text = " ";

    for (const PatternEntry& entry : tables.token_entries)
        for (const TokenPattern& pattern : std::span(patterns.Tables().patterns).subspan(entry.first, entry.count))
        {
            std::vector<CToken> input(pattern.tokens);
            for (std::size_t i = 0; i < input.size(); ++i)
            {
                input[i].m_type = tables.types[pattern.first_type + i];
                input[i].m_text = TextFor(tables, input[i].m_type, tables.conditions[pattern.first_condition + i]);
            }
            const Output output = OutputOf(patterns, pattern, input);
            if (!output.moves)
                continue;

            std::vector<CIndexedToken> row;
            for (int time = 0; time < 2; ++time)
            {
                for (const CToken& token : output.tokens)
                    row.push_back(&token);
                row.push_back(&blank);
            }
            row.insert(row.end(), {&blank, &edge});
            const std::size_t size = output.tokens.size();
            for (std::size_t i = 0; i < size;)
            {
                const TokenPattern* const next = patterns.SearchTokenPattern(tables.token_entries, Tokens(row).subspan(i), entry.type >> 12);
                const std::size_t end = i + (next ? std::max<std::size_t>(next->advance, 1) : 1);
                if (next && lineOf(next) == lineOf(&pattern) && end > size + 1)
                    throw SourceError(lineOf(&pattern), "would move the signs of \"" + Joined(std::span(row).first(2 * size + 1)) +
                                                            "\" again, which it writes itself: let it write another kind of token, or keep it away with "
                                                            "a line before it");
                i = end;
            }
        }
}

}
