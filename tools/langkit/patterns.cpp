#include "langkit/patterns.h"

#include "frontend/text/devanagari.h"
#include "frontend/text/lexer.h"
#include "langkit/pattern_check.h"
#include "langkit/source.h"
#include "langkit/texts.h"
#include "langkit/tokens.h"
#include "util/ascii.h"
#include "util/characters.h"
#include "util/strings.h"
#include "util/unicode.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <cstring>
#include <optional>
#include <set>
#include <vector>

namespace qlv::langkit {

using namespace datakit;

using namespace frontend;

namespace {

// What a text must be like, still in words.
struct Condition
{
    std::set<std::string> texts, texts_any_case;
    TextCondition::Match match = TextCondition::Whole;
    std::vector<LengthRange> lengths;
    std::vector<std::pair<std::string, std::string>> numbers;  // without a last one: from there on

    bool operator==(const Condition& other) const
    {
        const auto isSame = [](const LengthRange& a, const LengthRange& b) { return a.low == b.low && a.high == b.high; };
        return texts == other.texts && texts_any_case == other.texts_any_case && match == other.match &&
               std::ranges::equal(lengths, other.lengths, isSame) && numbers == other.numbers;
    }
    bool IsEmpty() const { return *this == Condition(); }
};

struct Token
{
    std::uint16_t type = T_NONE;
    Condition condition = {};
    std::size_t item = 0;  // the word of the left side that it comes from, from 1
};

using TokenRun = std::vector<Token>;

// A rule with its choices made.
struct Variant
{
    int line = 0;
    std::uint8_t context = CONTEXT_none;
    std::uint16_t turn = 0;
    TokenRun tokens;
    std::size_t advance = 0;
    std::size_t kept = 0;  // tokens in front that stay as they are
    std::vector<PatternAction> actions;

    std::uint16_t EntryType() const { return TypeInTurn(tokens[0].type, turn); }
};

bool IsNumber(std::string_view text)
{
    return !text.empty() && text.size() < 255 && std::ranges::all_of(text, util::IsAsciiDigit);
}

std::vector<std::string_view> Split(std::string_view text, char separator)
{
    std::vector<std::string_view> parts;
    bool isQuoted = false;
    int depth = 0;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size(); ++i)
    {
        if (text[i] == '"')
            isQuoted = !isQuoted;
        else if (!isQuoted && text[i] == '(' && i > begin)
            ++depth;
        else if (!isQuoted && text[i] == ')' && depth > 0)
            --depth;
        if (text[i] == separator && !isQuoted && depth == 0 && i > begin && i + 1 < text.size())
        {
            parts.push_back(Trim(text.substr(begin, i - begin)));
            begin = i + 1;
        }
    }
    parts.push_back(Trim(text.substr(begin)));
    return parts;
}

// ---- The left side ----

class CTokenReader
{
public:
    CTokenReader(const PatternNames& names, std::span<const std::string> scripts, int line) : m_names(names), m_scripts(scripts), m_line(line) {}

    // All token runs that one word of the left side stands for.
    std::vector<TokenRun> Read(std::string_view word)
    {
        std::vector<TokenRun> runs;
        for (const std::string_view choice : word == "|" ? std::vector{word} : Split(word, '|'))
            for (TokenRun& run : choice == kAnyWord || choice.starts_with("WORD(") ? ReadWord(choice) : std::vector<TokenRun>{ReadChoice(choice)})
                if (!Merge(runs, run))
                    runs.push_back(std::move(run));
        return runs;
    }

private:
    static constexpr std::string_view kAnyWord = "WORD";

    // WORD is one of the language's scripts, WORD(table) of those that the table has words of.
    std::vector<TokenRun> ReadWord(std::string_view word)
    {
        std::vector<TokenRun> runs;
        std::optional<MissingName> missing;
        for (const std::string& script : m_scripts)
            try
            {
                runs.push_back(ReadChoice(script + std::string(word.substr(kAnyWord.size()))));
            }
            catch (const MissingName& name)
            {
                missing = name;
            }
        if (runs.empty())
            throw *missing;
        return runs;
    }

    TokenRun ReadChoice(std::string_view word)
    {
        if (word == "_")
            return {{T_WHITESPACE}};
        const bool anyCase = word.size() > 1 && word.starts_with('~');
        if (anyCase)
            word.remove_prefix(1);
        if (word.starts_with('"') || anyCase)
            return ReadText(word, anyCase);
        if (word.size() > 1 && word.starts_with('{'))
            throw MissingName(m_line, "\"" + std::string(word) + "\" is no text of [texts]");
        if (!std::isalnum(static_cast<unsigned char>(word.front())))
            return Lex(word);

        const std::size_t open = std::min(word.find('('), word.size());
        const auto type = TokenTypeNamed(word.substr(0, open));
        if (!type)
            throw SourceError(m_line, "\"" + std::string(word) + "\" is no kind of token; a word to be read needs quotation marks");
        Token token{*type};
        if (open < word.size())
        {
            if (word.back() != ')')
                throw SourceError(m_line, "\")\" is missing");
            for (const std::string_view condition : Split(word.substr(open + 1, word.size() - open - 2), ','))
                ReadCondition(condition, token);
        }
        return {token};
    }

    TokenRun ReadText(std::string_view word, bool anyCase)
    {
        if (word.size() < 3 || word.back() != '"' || !word.starts_with('"'))
            throw SourceError(m_line, "expected a text between quotation marks");
        word = word.substr(1, word.size() - 2);
        auto match = TextCondition::Whole;
        if (word.size() > 1 && word.back() == '*')
        {
            match = TextCondition::Prefix;
            word.remove_suffix(1);
        }
        else if (word.size() > 1 && word.front() == '*')
        {
            match = TextCondition::Suffix;
            word.remove_prefix(1);
        }
        TokenRun run = Lex(word);
        if (match != TextCondition::Whole && run.size() != 1)
            throw SourceError(m_line, "only a single word may end or begin with \"*\"");
        for (Token& token : run)
        {
            token.condition.match = match;
            if (anyCase)
                token.condition.texts_any_case.swap(token.condition.texts);
        }
        return run;
    }

    // Cuts a text as the language cuts its sentences.
    TokenRun Lex(std::string_view text) const
    {
        CUtterance utterance;
        utterance.SetUtterance(text.data(), text.size());
        utterance.SetSentence(0, text.size());
        const std::uint32_t result = m_names.lexer.IsLoaded() ? m_names.lexer.Process(utterance) : CLexer::Process(utterance, m_names.lexer_mode);
        if (result != 0)
            throw SourceError(m_line, "\"" + std::string(text) + "\" can't be cut into tokens");
        frontend::WriteTokensInIT3(utterance);  // as Hindi does; no other language has Devanagari
        TokenRun run;
        for (const CToken* token = utterance.m_tokens.m_first; token; token = token->m_next)
        {
            if (token->m_text.empty())
                continue;  // the edges of a sentence
            Token& made = run.emplace_back(token->m_type);
            // Most signs have a type of their own and need no text.
            const bool isShared = std::ranges::count(CStaticTokens::GetIndexableTokens(), token->m_type) > 0 ||
                                  token->m_type == TOKEN_MATHEMATICAL_OPERATOR ||
                                  (token->m_type == T_WHITESPACE && token->m_text.find_first_not_of(' ') != std::string::npos);
            if (isShared)
                made.condition.texts.insert(token->m_text);
        }
        if (run.empty())
            throw SourceError(m_line, "\"" + std::string(text) + "\" holds nothing to read");
        return run;
    }

    void ReadCondition(std::string_view text, Token& token)
    {
        const std::vector<std::string> words = SplitWords(text);
        Condition& condition = token.condition;
        if (words.size() == 2 && (words[1] == "digits" || words[1] == "digit" || words[1] == "letters" || words[1] == "letter" || words[1] == "bytes"))
        {
            const std::vector<std::string_view> ends = Split(words[0], '-');
            const int size = words[1].starts_with("letter") && (token.type == T_GREEK || token.type == T_CYRILLIC) ? 2 : 1;
            const int low = size * ToNumber<int>(ends.front(), m_line), high = size * ToNumber<int>(ends.back(), m_line);
            if (low < 0 || low > high || high > 255)
                throw SourceError(m_line, "a length lies between 0 and 255");
            condition.lengths.push_back({static_cast<std::uint8_t>(low), static_cast<std::uint8_t>(high)});
        }
        else if (text == "capital" || text == "small")
            AddLetters(token, text == "capital", TextCondition::Prefix);
        else if (text == "capitals")  // "AB": the last letter tells
            AddLetters(token, true, TextCondition::Suffix);
        else if (words.size() == 1 && std::isdigit(static_cast<unsigned char>(words[0][0])))
        {
            std::string_view first = words[0];
            std::string_view last;
            if (first.ends_with('+'))
                first.remove_suffix(1);
            else
            {
                const std::vector<std::string_view> ends = Split(words[0], '-');
                first = ends.front();
                last = ends.back();
            }
            if (!IsNumber(first) || (!last.empty() && !IsNumber(last)) || (!condition.numbers.empty() && (last.empty() || condition.numbers[0].second.empty())))
                throw SourceError(m_line, "expected numbers as in \"5\", \"1-31\" or, alone, \"1900+\"");
            condition.numbers.emplace_back(first, last);
        }
        else if (const auto table = m_names.lexicon.names.find(words.size() == 1 ? words[0] : ""); table != m_names.lexicon.names.end())
        {
            // Tokens that patterns have made hold any text.
            const bool isMade = token.type == TOKEN_MEASURE || token.type == TOKEN_CURRENCY || token.type == T_JUNIT;
            const LexiconTable& words_ = m_names.lexicon.tables[table->second];
            const auto& key = &std::pair<const std::string, std::string>::first;
            const bool hasEndings = std::ranges::any_of(words_.words, IsEnding, key);
            const bool hasBeginnings = std::ranges::any_of(words_.words, IsBeginning, key);
            if (hasEndings && hasBeginnings)
                throw SourceError(m_line, "the table [" + words[0] + "] has both \"word*\" and \"*word\"");
            if (hasEndings || hasBeginnings)
                condition.match = hasEndings ? TextCondition::Suffix : TextCondition::Prefix;
            for (const auto& [written, value] : words_.words)
            {
                const std::string word = written.substr(IsEnding(written), written.size() - IsEnding(written) - IsBeginning(written));
                // Among endings, the 0 byte in front of a whole word only fits where the text begins; among beginnings, the one
                // behind it only where it ends.
                if (const TokenRun run = Lex(word); isMade || (run.size() == 1 && run[0].type == token.type))
                    (words_.case_sensitive ? condition.texts : condition.texts_any_case)
                        .insert(std::string(hasEndings && !IsEnding(written), '\0') + frontend::WriteInIT3(word) +
                                std::string(hasBeginnings && !IsBeginning(written), '\0'));
            }
            if (condition.texts.empty() && condition.texts_any_case.empty())
                throw MissingName(m_line, "the table [" + words[0] + "] has no such word");
        }
        else
            throw MissingName(m_line, "\"" + std::string(text) + "\" is no condition and no table");
    }

    // The word begins, or ends, with a capital letter or a small one. Devanagari has no such difference.
    static void AddLetters(Token& token, bool areCapital, TextCondition::Match match)
    {
        for (std::uint32_t letter = 'A'; letter < 0x2000 && token.type != T_IT3; ++letter)
            if (const std::uint32_t small = UNICODE_GetLowerCase(letter); small != letter)
            {
                std::string text;
                util::AppendCharacter(text, areCapital ? letter : small);
                token.condition.texts.insert(std::move(text));
                token.condition.match = match;
            }
    }

    // Choices between words are one condition with several texts.
    static bool Merge(std::vector<TokenRun>& runs, const TokenRun& run)
    {
        if (runs.empty() || run.size() != 1 || runs.back().size() != 1)
            return false;
        Token& last = runs.back().front();
        const Condition& added = run.front().condition;
        const auto hasTextsOnly = [](Condition c) {
            const bool hasTexts = !c.texts.empty() || !c.texts_any_case.empty();
            c.texts.clear();
            c.texts_any_case.clear();
            c.match = TextCondition::Whole;
            return hasTexts && c.IsEmpty();
        };
        if (last.type != run.front().type || last.condition.match != added.match || !hasTextsOnly(last.condition) || !hasTextsOnly(added))
            return false;
        last.condition.texts.insert(added.texts.begin(), added.texts.end());
        last.condition.texts_any_case.insert(added.texts_any_case.begin(), added.texts_any_case.end());
        return true;
    }

    const PatternNames& m_names;
    std::span<const std::string> m_scripts;
    int m_line;
};

// The rule for each way to make its choices; a word with "?" is first taken, then left
// out.
std::vector<Variant> ReadLeft(const SourceLine& line, std::uint8_t context, const PatternNames& names, std::span<const std::string> scripts)
{
    std::vector<Variant> variants = {{line.number, context, 0, {}, 0, 0, {}}};
    bool isBefore = false;
    std::size_t item = 0;
    for (const std::string& word : SplitWords(line.left))
    {
        if (word == "before")
        {
            isBefore = true;
            continue;
        }
        if (word == "after")
        {
            for (Variant& variant : variants)
                variant.kept = variant.tokens.size();
            continue;
        }
        ++item;
        const bool isOptional = word.size() > 1 && word.ends_with('?');
        std::vector<TokenRun> runs = CTokenReader(names, scripts, line.number).Read(std::string_view(word).substr(0, word.size() - isOptional));
        if (isOptional)
            runs.emplace_back();
        std::vector<Variant> longer;
        for (const Variant& variant : variants)
            for (const TokenRun& run : runs)
            {
                Variant& next = longer.emplace_back(variant);
                for (const Token& token : run)
                    next.tokens.emplace_back(token).item = item;
                next.advance += isBefore ? 0 : run.size();
            }
        if (longer.size() > 200)
            throw SourceError(line.number, "too many choices in one rule");
        variants = std::move(longer);
    }
    for (const Variant& variant : variants)
        if (variant.advance <= variant.kept || variant.tokens.size() > 255)
            throw SourceError(line.number, "a rule reads between 1 and 255 tokens");
    return variants;
}

// ---- The right side ----

class CActionWriter
{
public:
    CActionWriter(const PatternNames& names, std::string& pool, const TokenRun& tokens, std::size_t items, int line)
        : m_names(names), m_pool(pool), m_tokens(tokens), m_items(items), m_line(line)
    {
    }

    std::vector<PatternAction> WriteWords(std::string_view text)
    {
        while (!text.empty())
        {
            const std::size_t open = std::min(text.find('{'), text.size());
            AddText(text.substr(0, open));
            text.remove_prefix(open);
            if (!text.empty())
                AddCommand(TakeCommand(text));
        }
        EndWords();
        return Finish();
    }

    // "TYPE text | TYPE(table) text | {1}", behind the first tokens, which stay as they are. `used` are replaced, with these.
    std::vector<PatternAction> WriteTokens(std::string_view text, std::size_t kept, std::size_t used)
    {
        for (std::size_t i = 0; i < kept; ++i)
            CopyToken(i, m_tokens[i].type);
        for (std::string_view part : text.empty() ? std::vector<std::string_view>() : Split(text, '|'))
        {
            if (part.starts_with('{'))
            {
                CopyTokens(TakeCommand(part).back());
                continue;
            }
            const std::size_t blank = std::min(part.find(' '), part.size()), table = std::min(part.find('('), blank);
            const auto type = TokenTypeNamed(part.substr(0, table));
            if (!type)
                throw SourceError(m_line, "\"" + std::string(part.substr(0, blank)) + "\" is no kind of token");
            if (table < blank)
                CheckWord(part.substr(blank), part.substr(table + 1, blank - table - 2));
            part = Trim(part.substr(blank));
            const std::size_t before = m_actions.size();
            if (part == "{groups}")
            {
                for (std::size_t i = kept; i < used; ++i)
                    if (m_tokens[i].type == T_NUMBER)
                    {
                        if (m_actions.size() > before)
                        {
                            AddLiteral(",", PatternAction::TokenLiteral);
                            m_actions.back().flags = 0;
                            m_actions.back().type = T_COMMA;
                        }
                        CopyToken(i, *type);
                    }
                continue;
            }
            while (!part.empty())
            {
                const std::size_t open = std::min(part.find('{'), part.size());
                AddLiteral(part.substr(0, open), PatternAction::TokenLiteral);
                part.remove_prefix(open);
                if (part.empty())
                    break;
                const std::vector<std::string> command = TakeCommand(part);
                PatternAction action;
                if (command.size() == 1)
                    action.opcode = PatternAction::TokenCopy;
                else if (command.size() != 2 || !SetReading(command[0], action, PatternAction::TokenRead, PatternAction::TokenLookUp))
                    throw MissingName(m_line, "\"" + command[0] + "\" is no rule for numbers and no table");
                AddForToken(action, command.back());
            }
            if (m_actions.size() == before)
                Add({.opcode = PatternAction::TokenNothing});
            m_actions.back().flags = 0;
            m_actions.back().type = *type;
        }
        return Finish();
    }

private:
    void CopyToken(std::size_t token, std::uint16_t type)
    {
        m_actions.push_back({.type = type, .token = static_cast<std::uint8_t>(token), .opcode = PatternAction::TokenCopy});
    }

    static constexpr std::string_view kPauses = "_,;";
    static std::uint8_t MarkOf(char pause) { return pause == '_' ? BREAK_none : pause == ',' ? BREAK_minor : BREAK_major; }

    std::vector<std::string> TakeCommand(std::string_view& text) const
    {
        const std::size_t close = text.find('}');
        std::vector<std::string> words = SplitWords(text.substr(1, std::min(close, text.size()) - 1));
        if (close == std::string_view::npos || words.empty())
            throw SourceError(m_line, "\"{\" begins what \"}\" must end");
        text.remove_prefix(close + 1);
        return words;
    }

    // What patterns will look up must be there.
    void CheckWord(std::string_view word, std::string_view table) const
    {
        const auto named = m_names.lexicon.names.find(std::string(table));
        if (named == m_names.lexicon.names.end() || !m_names.lexicon.tables[named->second].words.contains(std::string(Trim(word))))
            throw MissingName(m_line, "the table [" + std::string(table) + "] has no word \"" + std::string(Trim(word)) + "\"");
    }

    void AddText(std::string_view text)
    {
        // At the beginning of a text, pauses belong to the word before it.
        while (m_isNew && !text.empty() && (text.front() == ' ' || kPauses.find(text.front()) != std::string_view::npos))
        {
            if (text.front() != ' ')
                Add({.opcode = PatternAction::Pause, .mark = MarkOf(text.front())});
            m_isAlone = false;
            text.remove_prefix(1);
        }
        if (text.empty())
            return;
        if (m_isAlone)
            throw SourceError(m_line, "a blank is missing before \"" + std::string(text) + "\"");
        AddLiteral(text, PatternAction::Literal);
        m_isNew = false;
        m_endsWord = text.back() == ' ' || kPauses.find(text.back()) != std::string_view::npos;
    }

    void AddCommand(const std::vector<std::string>& command)
    {
        PatternAction action;
        if (command[0] == "tag" && command.size() == 2)
        {
            const auto tag = m_names.tags.find(command[1]);
            EndWords();
            m_pos = static_cast<std::uint8_t>(tag != m_names.tags.end() ? tag->second : ToNumber<std::uint8_t>(command[1], m_line));
            return;
        }
        if (command[0] == "say" || (command[0] == "spell" && command.size() == 2 && command[1].starts_with('"')))
        {
            std::string text;
            for (std::size_t i = 1; i < command.size(); ++i)
                text += (i > 1 ? " " : "") + command[i];
            text.erase(std::remove(text.begin(), text.end(), '"'), text.end());
            BeginAlone();
            AddLiteral(text, command[0] == "say" ? PatternAction::LiteralPhonemes : PatternAction::LiteralSpelled);
            return EndAlone();
        }
        if (command.size() == 2 && (command[0] == "spell" || command[0] == "hangul"))
        {
            action.opcode = command[0] == "spell" ? PatternAction::CopySpelled : PatternAction::CopyMarked;
            BeginAlone();
            AddForToken(action, command[1]);
            return EndAlone();
        }

        if (command.size() == 1)
            action.opcode = PatternAction::Copy;
        else if (command.size() == 3 && IsNumber(command[0]))
            SetPart(command[1], ToNumber<int>(command[2], m_line), action);
        else if (command.size() != 2 || !SetReading(command[0], action, PatternAction::Read, PatternAction::LookUp))
            throw MissingName(m_line, "\"" + command[0] + "\" is no rule for numbers, no table and no command");
        if (m_isAlone)
            throw SourceError(m_line, "a blank is missing after {spell ...}, {say ...} or {hangul ...}");
        AddForToken(action, command.size() == 3 ? command[0] : command.back());
        m_isNew = false;
        m_endsWord = false;
    }

    // {1 first 2} and the like.
    void SetPart(const std::string& part, int count, PatternAction& action) const
    {
        const bool isEnd = part == "last" || part == "except-last";
        const auto place = static_cast<std::uint16_t>(isEnd ? -count : count);
        action.opcode = PatternAction::CopyPart;
        if (count < 1 || count > 255)
            throw SourceError(m_line, "a part has between 1 and 255 letters");
        if (part == "first" || part == "except-last")
            action.operand = std::uint32_t{place} << 16;
        else if (part == "last" || part == "except-first")
            action.operand = place;
        else
            throw SourceError(m_line, "expected first, last, except-first or except-last");
    }

    bool SetReading(const std::string& name, PatternAction& action, std::uint8_t read, std::uint8_t lookUp) const
    {
        if (const auto rule = m_names.number_rules.find(name); rule != m_names.number_rules.end())
        {
            action.opcode = read;
            action.operand = rule->second;
            return true;
        }
        const auto table = m_names.lexicon.names.find(name);
        if (table == m_names.lexicon.names.end())
            return false;
        action.opcode = lookUp;
        action.operand = table->second;
        return true;
    }

    // Adds the action for each token of an item of the left side; for none if a choice
    // left it out.
    void AddForToken(PatternAction action, const std::string& item)
    {
        if (!IsNumber(item))
            throw MissingName(m_line, "\"" + item + "\" is no item of the left side and no text of [texts]");
        const int number = ToNumber<int>(item, m_line);
        if (number < 1 || static_cast<std::size_t>(number) > m_items)
            throw SourceError(m_line, "the left side has no item " + item);
        for (std::size_t i = 0; i < m_tokens.size(); ++i)
            if (m_tokens[i].item == static_cast<std::size_t>(number))
            {
                action.token = static_cast<std::uint8_t>(i);
                Add(action);
            }
    }

    // The tokens of an item, as they are.
    void CopyTokens(const std::string& item)
    {
        const std::size_t before = m_actions.size();
        AddForToken({.opcode = PatternAction::TokenCopy}, item);
        for (PatternAction& action : std::span(m_actions).subspan(before))
        {
            action.flags = 0;
            action.type = m_tokens[action.token].type;
        }
    }

    void AddLiteral(std::string_view written, std::uint8_t opcode)
    {
        const std::string known = frontend::WriteInIT3(written);
        for (std::string_view text = known; !text.empty(); text.remove_prefix(std::min<std::size_t>(text.size(), 255)))
        {
            const std::string_view part = text.substr(0, 255);
            const std::string stored = static_cast<char>(part.size()) + std::string(part);
            std::size_t offset = m_pool.find(stored);
            if (offset == std::string::npos)
            {
                offset = m_pool.size();
                m_pool += stored;
            }
            Add({.operand = static_cast<std::uint32_t>(offset), .opcode = opcode});
        }
    }

    void Add(PatternAction action)
    {
        if (action.opcode != PatternAction::Pause)
            action.flags = PatternAction::kHold;
        action.pos = m_pos;
        m_actions.push_back(action);
    }

    // Words that are read in a way of their own are handed on by themselves.
    void BeginAlone()
    {
        if (!m_isNew && !m_endsWord)
            throw SourceError(m_line, "a blank is missing before {spell ...}, {say ...} or {hangul ...}");
        EndWords();
    }
    void EndAlone()
    {
        EndWords();
        m_isAlone = true;
    }
    void EndWords()
    {
        if (!m_actions.empty())
            m_actions.back().flags = 0;
        m_isNew = true;
        m_isAlone = false;
    }

    std::vector<PatternAction> Finish()
    {
        if (m_actions.size() > 255)
            throw SourceError(m_line, "the right side is too long");
        return std::move(m_actions);
    }

    const PatternNames& m_names;
    std::string& m_pool;
    const TokenRun& m_tokens;
    std::size_t m_items;
    int m_line;
    std::vector<PatternAction> m_actions;
    bool m_isNew = true;      // nothing is written since words were handed on
    bool m_isAlone = false;   // those words were read in a way of their own
    bool m_endsWord = true;
    std::uint8_t m_pos = 0;
};

// ---- The tables ----

class CTableWriter
{
public:
    explicit CTableWriter(PatternTables& tables) : m_tables(tables) {}

    void Write(std::vector<Variant> variants, std::vector<PatternEntry>& entries)
    {
        std::ranges::stable_sort(variants, [](const Variant& a, const Variant& b) {
            const std::uint16_t typeA = a.EntryType(), typeB = b.EntryType();
            return typeA != typeB ? typeA < typeB : a.context > b.context;
        });
        for (const Variant& variant : variants)
        {
            const std::uint16_t type = variant.EntryType();
            if (entries.empty() || entries.back().type != type)
                entries.push_back({static_cast<std::uint32_t>(m_tables.patterns.size()), 0, type});
            ++entries.back().count;

            std::vector<std::uint16_t> types;
            std::vector<TokenCondition> conditions;
            for (const Token& token : variant.tokens)
            {
                types.push_back(token.type);
                conditions.push_back(Write(token.condition, variant.line));
            }
            TokenPattern pattern;
            pattern.first_type = Place(types, m_tables.types);
            pattern.first_condition = Place(conditions, m_tables.conditions);
            pattern.first_action = Place(variant.actions, m_tables.actions);
            pattern.tokens = static_cast<std::uint8_t>(variant.tokens.size());
            pattern.actions = static_cast<std::uint8_t>(variant.actions.size());
            pattern.advance = static_cast<std::uint8_t>(variant.advance);
            pattern.context = variant.context;
            m_tables.patterns.push_back(pattern);
            m_lines.push_back(variant.line);
        }
    }

    std::span<const int> Lines() const { return m_lines; }  // of each pattern

private:
    // Where the run stands among the records. Patterns share them wherever they can.
    template<class T>
    static std::uint32_t Place(const std::vector<T>& run, std::vector<T>& records)
    {
        const auto known = std::ranges::search(records, run);
        const auto first = static_cast<std::uint32_t>(known.begin() - records.begin());
        if (known.empty())
            records.insert(records.end(), run.begin(), run.end());
        return first;
    }

    TokenCondition Write(const Condition& source, int line)
    {
        // Many tokens share a condition.
        const auto known = std::ranges::find(m_written, source, &std::pair<Condition, TokenCondition>::first);
        if (known != m_written.end())
            return known->second;
        TokenCondition condition;
        const auto begin = [&](TokenCondition::Kind kind, const auto& records, std::size_t count) {
            condition.first[kind] = Size32(records);
            condition.count[kind] = static_cast<std::uint16_t>(count);
        };

        std::vector<LengthRange> lengths = source.lengths;
        std::ranges::sort(lengths, {}, &LengthRange::low);
        begin(TokenCondition::Length, m_tables.lengths, lengths.size());
        m_tables.lengths.insert(m_tables.lengths.end(), lengths.begin(), lengths.end());

        begin(TokenCondition::Text, m_tables.texts, 0);
        condition.count[TokenCondition::Text] = WriteTexts(source.texts, source.match, std::strcmp, m_tables.texts, line);
        begin(TokenCondition::TextAnyCase, m_tables.texts_any_case, 0);
        condition.count[TokenCondition::TextAnyCase] = WriteTexts(source.texts_any_case, source.match, STRICMP, m_tables.texts_any_case, line);

        auto numbers = source.numbers;
        std::ranges::sort(numbers, [](const auto& a, const auto& b) {
            return NSTRCMP(a.first.c_str(), static_cast<std::uint32_t>(a.first.size()), b.first.c_str(), static_cast<std::uint32_t>(b.first.size())) < 0;
        });
        begin(TokenCondition::Decimal, m_tables.decimals, numbers.size());
        for (const auto& [first, last] : numbers)
        {
            m_tables.decimals.push_back({Size32(m_tables.pool), static_cast<std::uint8_t>(first.size()), static_cast<std::uint8_t>(last.size()), last.empty(), 0});
            m_tables.pool += first + '\0' + last + '\0';
        }
        m_written.emplace_back(source, condition);
        return condition;
    }

    // Answers how many records the texts need.
    std::uint16_t WriteTexts(const std::set<std::string>& texts, TextCondition::Match match, int (*compare)(const char*, const char*),
                             std::vector<TextCondition>& records, int line)
    {
        const std::size_t before = records.size();
        std::string last;
        std::vector<std::string> sorted(texts.begin(), texts.end());
        if (match == TextCondition::Suffix)
            for (std::string& text : sorted)
                std::ranges::reverse(text);
        std::ranges::sort(sorted, [&](const std::string& a, const std::string& b) { return compare(a.c_str(), b.c_str()) < 0; });
        for (const std::string& text : sorted)
        {
            if (text.size() > 255)
                throw SourceError(line, "a text is longer than 255 bytes");
            // An ending covers longer ones, and the engine wouldn't find it behind them.
            if (match != TextCondition::Whole && !last.empty() && text.starts_with(last))
                continue;
            records.push_back({Size32(m_tables.pool), static_cast<std::uint8_t>(text.size()), 0, match, 0});
            m_tables.pool += text + '\0';
            last = text;
        }
        return static_cast<std::uint16_t>(records.size() - before);
    }

    PatternTables& m_tables;
    std::vector<std::pair<Condition, TokenCondition>> m_written;
    std::vector<int> m_lines;
};

// A rule that an earlier one always forestalls is a mistake, unless a region has its own, or only
// the words of this language make it so.
void FindUseless(const std::vector<Variant>& variants, const PatternNames& names)
{
    std::map<int, int> forestalled;  // by the line of the rule, that of the earlier one
    std::set<int> useful;
    for (std::size_t i = 0; i < variants.size(); ++i)
    {
        const Variant& later = variants[i];
        if (names.IsShared(later.line))
            continue;
        const auto forestalls = [&](const Variant& earlier) {
            return IsOneSource(earlier.line, later.line) && earlier.context == later.context && earlier.turn == later.turn && earlier.tokens.size() <= later.tokens.size() &&
                   std::equal(earlier.tokens.begin(), earlier.tokens.end(), later.tokens.begin(), [](const Token& a, const Token& b) {
                       return a.type == b.type && (a.condition.IsEmpty() || a.condition == b.condition);
                   });
        };
        const auto earlier = std::find_if(variants.begin(), variants.begin() + static_cast<std::ptrdiff_t>(i), forestalls);
        if (earlier == variants.begin() + static_cast<std::ptrdiff_t>(i))
            useful.insert(later.line);
        else
            forestalled.emplace(later.line, earlier->line);
    }
    for (const auto& [line, earlier] : forestalled)
        if (!useful.contains(line))
            throw SourceError(line, "never applies, as line " + std::to_string(earlier % kLinesPerSource) + " comes first");
}

// "usw." may end a sentence, too: a stop at the end of the right side stands for two lines, the first one with a long
// pause if the text goes on like a new sentence.
std::vector<SourceLine> Unfold(const SourceLine& line)
{
    if (!line.right.ends_with('.'))
        return {line};
    const std::string said = line.right.substr(0, line.right.size() - 1);
    const std::string withStop = line.left.substr(0, line.left.size() - line.left.ends_with(" .?"));
    return {{line.number, withStop + " before _ {new-start}", said + ";", true}, {line.number, line.left, said, true}};
}

}

PatternTables CompilePatterns(std::span<const SourceSection> source, const PatternNames& names)
{
    PatternTables tables;
    const CTexts texts(source, [&](const std::string& name) { return names.number_rules.contains(name) || names.lexicon.names.contains(name); });
    const std::vector<std::string> scripts = SplitWords(texts.Find("scripts").value_or("LATIN"));
    std::vector<Variant> forTokens, forWords;
    const auto read = [&](const SourceLine& line, std::uint8_t context, std::uint16_t turn, bool isForWords) {
        if (!line.has_right)
            throw SourceError(line.number, "expected \"=\" and what to make of the tokens");
        const SourceLine filled = {line.number, texts.Fill(line.left, line.number), texts.Fill(line.right, line.number), true};
        const auto items = static_cast<std::size_t>(std::ranges::count_if(SplitWords(filled.left), [](const std::string& word) { return word != "before" && word != "after"; }));
        std::vector<Variant> variants = ReadLeft(filled, context, names, scripts);
        for (Variant& variant : variants)
        {
            variant.turn = turn;
            CActionWriter writer(names, tables.pool, variant.tokens, items, line.number);
            if (isForWords && variant.kept > 0)
                throw SourceError(line.number, "only patterns of [tokens] know \"after\"");
            variant.actions = isForWords ? writer.WriteWords(filled.right) : writer.WriteTokens(filled.right, variant.kept, variant.advance);
        }
        std::ranges::move(variants, std::back_inserter(isForWords ? forWords : forTokens));
    };

    enum class Place { First, Usual, Last };
    const auto placeOf = [](const std::vector<std::string>& title) {
        return title.back() == "first" ? Place::First : title.back() == "otherwise" ? Place::Last : Place::Usual;
    };
    for (const Place place : {Place::First, Place::Usual, Place::Last})
        for (const SourceSection& section : source)
        {
            // [tokens], [words], either with a context as in [words SSML.DIGITS], or [tokens 1], [tokens first], [words otherwise]
            const std::vector<std::string> title = SplitWords(section.title);
            if (placeOf(title) != place || section.title == "texts")
                continue;
            const bool isForWords = title[0] == "words";
            if ((!isForWords && title[0] != "tokens") || title.size() > 2)
                throw SourceError(section.number, "expected [tokens], [words], [words CONTEXT] or [texts]");
            const auto turn = static_cast<std::uint16_t>(!isForWords && title.back().size() == 1 ? title.back()[0] - '0' : 0);
            const std::uint8_t context = title.size() > 1 ? CTokenPattern::GetContextID(title[1]) : std::uint8_t{CONTEXT_none};
            if (title.size() > 1 && context == CONTEXT_none && place == Place::Usual && (turn < 1 || turn > kTurns))
                throw SourceError(section.number, "there is no context " + title[1]);

            for (const SourceLine& written : section.lines)
                try
                {
                    for (const SourceLine& line : isForWords ? Unfold(written) : std::vector{written})
                        read(line, context, turn, isForWords);
                }
                catch (const MissingName&)
                {
                    if (!names.IsShared(written.number))
                        throw;
                }
        }
    FindUseless(forTokens, names);
    FindUseless(forWords, names);

    CTableWriter writer(tables);
    writer.Write(std::move(forTokens), tables.token_entries);
    writer.Write(std::move(forWords), tables.word_entries);
    CheckMoves(tables, writer.Lines());
    return tables;
}

}
