/*
 * Compiles the [runs] and [signs] of a source into an automaton that reads UTF-8 byte by byte. The
 * constructor files each listed character under its bytes, with its token type and run. Compile
 * then asks StateOf for the start state, and StateOf creates the states reachable from there by
 * calling itself. The output of an arc tells whether a token begins, its type, and how many bytes
 * the finished character adds.
 */
#include "langkit/tokens.h"

#include "frontend/text/token_types.h"
#include "langkit/source.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <map>
#include <string>

namespace qlv::langkit {

using namespace datakit;

namespace {

using frontend::T_NONE;

// What a character belongs to.
struct Kind
{
    std::uint16_t type = T_NONE;
    std::uint16_t run = 0;  // not 0: such characters stand together, in the token of this run
};

// The length that the first byte announces, so it can be asked before the character is complete.
std::size_t SizeOf(const std::string& bytes) { return static_cast<std::size_t>(UTF8_GetCharacterSize(bytes.c_str())); }

// Takes "a" or "U+0301" from the front of a text.
std::uint32_t TakeCharacter(std::string_view& text, int line)
{
    std::uint32_t character = 0;
    std::size_t size = 0;
    if (text.starts_with("U+"))
    {
        // The number ends at the hyphen of a range: "U+0300-U+036F" gives 0x300 and leaves
        // "-U+036F". A "U" without "+" is an ordinary character.
        size = std::min(text.find('-'), text.size());
        character = ToNumber<std::uint32_t>(text.substr(2, size - 2), line, 16);
    }
    else
    {
        const util::Character first = util::FirstCharacter(text);
        character = first.m_code;
        size = first.m_text.size();
    }
    text.remove_prefix(std::min(size, text.size()));
    return character;
}

// A state stands for the run that the walk is in and the bytes read of the next character.
class CTokenCompiler
{
public:
    explicit CTokenCompiler(std::string_view source)
    {
        for (const SourceSection& section : ReadSource(source))
        {
            if (section.title != "runs" && section.title != "signs")
                throw SourceError(section.number, "expected [runs] or [signs]");
            for (const SourceLine& line : section.lines)
            {
                const std::optional<std::uint16_t> type = TokenTypeNamed(line.left);
                if (!type || *type == T_NONE)
                    throw SourceError(line.number, "there is no kind of token \"" + line.left + "\"");
                Kind kind{.type = *type};
                if (section.title == "runs")
                {
                    // A run is numbered by its line, from 1, since place 0 is taken by T_NONE. Two
                    // lines with the same type are still two runs, and their characters don't join
                    // in one token.
                    kind.run = static_cast<std::uint16_t>(m_runs.size());
                    m_runs.push_back(*type);
                }
                for (const std::string& range : SplitWords(line.right))
                    AddRange(range, kind, line.number);
            }
        }
    }

    std::vector<AutomatonState> Compile()
    {
        // The start state has to be asked for first, so that it gets number 0. The states are
        // moved out, so Compile works once for each compiler.
        StateOf(0, "");
        return std::move(m_states);
    }

private:
    // "a", "a-z" or "U+0300-U+036F"
    void AddRange(std::string_view range, const Kind& kind, int line)
    {
        const std::uint32_t first = TakeCharacter(range, line);
        std::uint32_t last = first;
        if (range.size() > 1 && range.front() == '-')
        {
            range.remove_prefix(1);
            last = TakeCharacter(range, line);
        }
        // Whatever is left over makes the range invalid, such as the lone hyphen of "a-". Zero is
        // refused too, as StateOf has no arc for the byte 0.
        if (!range.empty() || first == 0 || first > last || last > 0x10FFFF)
            throw SourceError(line, "expected characters, or a first and a last as in a-z");
        for (std::uint32_t character = first; character <= last; ++character)
        {
            std::string bytes;
            util::AppendCharacter(bytes, character);
            // A character may stand in one line only, or its type would depend on the order of the
            // lines.
            if (!m_kinds.emplace(bytes, kind).second)
                throw SourceError(line, "\"" + bytes + "\" is already there");
        }
    }

    std::uint16_t StateOf(std::uint16_t run, const std::string& begun)
    {
        // The state is entered before its arcs are built. A character of a run leads back to the
        // state of that run, and the recursion ends because it finds the number here.
        const auto [known, isNew] = m_places.try_emplace({run, begun}, static_cast<std::uint16_t>(m_states.size()));
        const std::uint16_t self = known->second;
        if (!isNew)
            return self;
        m_states.emplace_back();
        // Filled apart from m_states, because the nested calls add states there and may move the
        // ones it holds.
        AutomatonState state;
        for (int byte = 1; byte < 256; ++byte)
        {
            const std::string bytes = begun + static_cast<char>(byte);
            // The map is sorted, so if some listed character starts with these bytes, the first
            // entry not below them does.
            const auto next = m_kinds.lower_bound(bytes);
            const bool isKnown = next != m_kinds.end() && next->first.starts_with(bytes);
            // Once a character has begun, unlisted continuation bytes are followed too. If only
            // "é" (C3 A9) is listed, "è" (C3 A8) shares its first byte and must still be read to
            // its end, as T_NONE.
            const bool isInside = !begun.empty() && util::IsInsideCharacter(static_cast<char>(byte));
            if (!isKnown && !isInside)
                continue;  // the lexer gathers such bytes in tokens without a type
            AutomatonArc arc;
            // Inside a character no token begins and no bytes are counted; the last byte counts
            // them all.
            if (bytes.size() < SizeOf(bytes))
                arc = {.next = StateOf(run, bytes), .output = LexerRecord(false, m_runs[run], 0)};
            else
            {
                const Kind kind = isKnown ? next->second : Kind();
                // Signs have run 0 and so begin a token each time. With a-z as a run, "ab" begins
                // a token at a, and b goes on with it.
                const bool goesOn = kind.run != 0 && kind.run == run;
                arc = {.next = StateOf(kind.run, ""), .output = LexerRecord(!goesOn, kind.type, static_cast<std::uint32_t>(bytes.size()))};
            }
            AppendArc(state, static_cast<std::uint8_t>(byte), std::move(arc));
        }
        m_states[self] = std::move(state);
        return self;
    }

    std::vector<std::uint16_t> m_runs = {T_NONE};  // their types; 0 stands for none
    std::map<std::string, Kind> m_kinds;           // by character
    std::map<std::pair<std::uint16_t, std::string>, std::uint16_t> m_places;
    std::vector<AutomatonState> m_states;
};

}

std::vector<AutomatonState> CompileTokens(std::string_view source)
{
    return CTokenCompiler(source).Compile();
}

std::optional<std::uint16_t> TokenTypeNamed(std::string_view name)
{
    // The name as written is tried against all types before a prefix is added, so an exact name
    // wins.
    for (const char* prefix : {"", "T_", "TOKEN_"})
        for (std::uint32_t type = 0; type < frontend::kTokenTypes; ++type)
            if (frontend::CStaticTokens::GetStaticTokenName(type) == prefix + std::string(name))
                return static_cast<std::uint16_t>(type);
    return {};
}

}
