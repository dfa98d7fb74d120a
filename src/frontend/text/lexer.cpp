#include "frontend/text/lexer.h"

#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <optional>

namespace qlv::frontend {

using namespace util;

namespace {

// A longer run goes on in another token, so that no text makes a word without end.
constexpr std::size_t kLongestToken = 4000;

constexpr char32_t kVoicedMark = 0x3099;
constexpr char32_t kHalfVoicedMark = 0x309A;

// Signs of one script that also stand inside runs of another.
constexpr bool Joins(std::uint16_t run, char32_t code)
{
    return (run == T_KATAKANA && (code == kVoicedMark || code == kHalfVoicedMark)) ||
           (run == T_DEVANAGARI && code == kJoiner);
}

}

void CLexer_1::Process()
{
    for (const TokenType edge : {T_NONE, T_WHITESPACE, T_WHITESPACE})
        m_utterance.AddNewToken(edge);
    for (const SentencePiece& piece : m_utterance.Pieces())
        Process(piece);
    for (const TokenType edge : {T_WHITESPACE, T_WHITESPACE, T_NONE})
        m_utterance.AddNewToken(edge);
}

void CLexer_1::Process(const SentencePiece& piece)
{
    using Kind = CSSMLToken::Kind;
    const Kind kind = piece.m_ssml ? piece.m_ssml->m_kind : Kind::Text;
    const auto sourceOf = [&](std::size_t begin, std::size_t end) -> SourceSpan
    {
        if (kind != Kind::Break)
            return {piece.m_offset + static_cast<std::int32_t>(begin), piece.m_offset + static_cast<std::int32_t>(end)};
        return {piece.m_offset, piece.m_offset + static_cast<std::int32_t>(piece.m_ssml->m_end - piece.m_ssml->m_begin)};
    };
    const auto add = [&](std::uint16_t type, std::string_view text, std::size_t begin, std::size_t end)
    {
        CToken& token = m_utterance.AddNewToken(type, text);
        token.m_source = sourceOf(begin, end);
        token.m_ssml = kind == Kind::Alias ? nullptr : piece.m_ssml;
    };

    if (kind == Kind::Break)
        return add(T_SSML_BREAK, std::to_string(piece.m_ssml->m_break_ms), 0, 0);

    Input input;
    bool more = Read(piece, 0, input);
    while (more)
    {
        m_text.clear();
        const std::size_t begin = input.begin;
        std::size_t end = input.end;
        if (const std::uint16_t run = RunOf(input.type))
        {
            do
            {
                AppendToRun(input, run);
                end = input.end;
                more = Read(piece, end, input);
            } while (more && m_text.size() < kLongestToken && (RunOf(input.type) == run || Joins(run, input.code)));
            add(run, m_text, begin, end);
            continue;
        }

        std::uint16_t type = T_WHITESPACE;
        if (IsIdeograph(input.type) || input.type == CHARACTER_bopomofo)
            type = T_HANJA;
        else if (input.type > T_NONE && input.type <= T_SSML_BREAK)
            type = static_cast<std::uint16_t>(input.type);
        if (const SignText sign = TextOfSign(input.code); sign.text)
        {
            type = sign.type;
            m_text = sign.text;
        }
        else
            AppendCharacter(m_text, input.code);
        add(type, m_text, begin, end);
        more = Read(piece, end, input);
    }
}

// The next character from `position` on; bytes that are none are passed over. False at
// the end of the piece.
bool CLexer_1::Read(const SentencePiece& piece, std::size_t position, Input& input) const
{
    const std::string& text = piece.m_text;
    for (; position < text.size(); ++position)
    {
        const std::string_view rest = std::string_view(text).substr(position);
        std::uint32_t code = 0;
        std::size_t size = rest[0] == '&' && piece.m_ssml ? DecodeEntity(rest, code) : 0;
        if (size == 0)
        {
            const Character character = FirstCharacter(rest);
            size = character.m_text.size();
            code = character.m_code;
        }
        if (size == 0 || code == 0)
            continue;
        input.type = UNICODE_GetType(&code, 1);
        input.code = code;
        input.begin = position;
        input.end = position + size;
        return true;
    }
    return false;
}

// The type of the token that characters of this type share with their neighbours, or
// T_NONE for those that stand alone.
std::uint16_t CLexer_1::RunOf(std::uint32_t type) const
{
    if (IsLatin(type))
        return T_LATIN;
    switch (type)
    {
    case T_WHITESPACE: case T_NUMBER: case T_HANGUL: case T_CYRILLIC: case T_HIRAGANA: case T_KATAKANA:
    case T_DEVANAGARI: case T_ARABIC: case T_THAI:
        return static_cast<std::uint16_t>(type);
    default:
        if (util::IsAnyGreek(type) && (m_mode & LEXER_greek_runs))
            return T_GREEK;
        return IsIdeograph(type) && (m_mode & LEXER_ideograph_runs) ? T_HANJA : T_NONE;
    }
}

// Writes a character the way the language reads it.
void CLexer_1::AppendToRun(const Input& input, std::uint16_t run)
{
    if (run == T_LATIN)
        AppendLatin(m_text, input.code, m_mode & LEXER_latin_letters);
    else if (run == T_ARABIC)
        AppendArabic(m_text, input.code, ArabicLetters{m_mode & LEXER_arabic_letters});
    else
        AppendCharacter(m_text, input.code);
}

std::uint32_t CLexer::Process(CUtterance& utterance) const
{
    for (const TokenType edge : {T_NONE, T_WHITESPACE, T_WHITESPACE})
        utterance.AddNewToken(edge);
    for (const SentencePiece& piece : utterance.Pieces())
    {
        if (piece.m_ssml && piece.m_ssml->m_kind == CSSMLToken::Kind::Break)
        {
            utterance.AddNewToken(T_SSML_BREAK, std::to_string(piece.m_ssml->m_break_ms)).m_ssml = piece.m_ssml;
            continue;
        }
        const std::uint32_t result = Process(utterance, piece.m_ssml ? DecodeEntities(piece.m_text) : piece.m_text);
        if (result != 0)
            return result;
    }
    utterance.AddNewToken(T_WHITESPACE);
    utterance.AddNewToken(T_NONE);
    return 0;
}

std::uint32_t CLexer::Process(CUtterance& utterance, std::string_view text) const
{
    CToken* token = nullptr;  // the one being written
    std::string written;      // its text so far
    std::uint16_t state = 0;
    bool isUnknown = false;   // within bytes that the automaton doesn't know

    // Begins a new token, or none.
    const auto finish = [&](bool beginsToken) {
        if (!token && !written.empty())
            return false;
        if (token)
            token->m_text.swap(written);
        written.clear();
        token = beginsToken ? &utterance.AddNewToken(T_NONE) : nullptr;
        return true;
    };

    for (std::size_t i = 0; i < text.size(); ++i)
    {
        const auto byte = static_cast<std::uint8_t>(text[i]);
        const std::optional<Arc> arc = FindArcByByte(state, byte);
        if (!arc)
        {
            if (!isUnknown && !finish(true))
                return kLexerNoToken;
            isUnknown = true;
            written += text[i];
            state = 0;
            continue;
        }
        if (isUnknown)
            finish(false);
        isUnknown = false;

        const std::string_view record = Stored(arc->action, arc->length);
        if (arc->action < kRecordSize || record.size() < kRecordSize)
            return kLexerBadAction;
        const auto number = [&](std::size_t begin, std::size_t size) {
            std::uint32_t value = 0;
            for (const char c : record.substr(begin, size))
                value = value << 8 | static_cast<std::uint8_t>(c);
            return value;
        };
        const bool beginsToken = record[0] != 0;
        const auto type = static_cast<std::uint16_t>(number(1, 2));
        const std::uint32_t copied = number(3, 4);
        if ((beginsToken || type == T_NONE) && !finish(beginsToken))
            return kLexerNoToken;
        if (token && type != T_NONE)
            token->m_type = type;
        if (copied == kCopyText)
            written += record.substr(kRecordSize);
        else if (copied < kRecordSize)
            written += Output({.action = copied}, text.substr(0, i + 1));
        else
            return kLexerBadCopy;
        state = arc->next;
    }
    if (token)
        token->m_text.swap(written);
    return 0;
}

}
