// Cuts the current sentence into tokens: runs of one script, and signs by themselves.
// Around them stand empty tokens, so that rules can ask for the sentence's edges:
// T_NONE, T_WHITESPACE, T_WHITESPACE, the sentence, T_WHITESPACE, T_WHITESPACE, T_NONE.
#pragma once

#include "frontend/data/automaton.h"
#include "frontend/text/lexer_mode.h"
#include "frontend/text/lexer_tables.h"
#include "frontend/utterance.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace qlv::frontend {

constexpr std::uint32_t kLexerBadAction = 15017;
constexpr std::uint32_t kLexerNoToken = 15018;  // a text was copied, but no token begun
constexpr std::uint32_t kLexerBadCopy = 15020;

class CLexer_1
{
public:
    CLexer_1(CUtterance& utterance, std::uint32_t mode) : m_utterance(utterance), m_mode(mode) {}

    void Process();

private:
    struct Input
    {
        char32_t code = 0;  // in its ordinary form
        std::uint32_t type = 0;
        std::size_t begin = 0, end = 0;
    };

    void Process(const SentencePiece& piece);
    bool Read(const SentencePiece& piece, std::size_t position, Input& input) const;
    std::uint16_t RunOf(std::uint32_t type) const;
    void AppendToRun(const Input& input, std::uint16_t run);

    CUtterance& m_utterance;
    std::uint32_t m_mode;
    std::string m_text;  // of the token being made
};

// An automaton by which a language cuts its sentences itself. Each arc points to a
// record: a byte that is not 0 begins a token, two bytes give its type, four how many
// bytes read are copied, all high byte first; then a text may follow.
class CLexer : public CDFA
{
public:
    static constexpr std::uint32_t kRecordSize = 7;
    static constexpr std::uint32_t kCopyText = 0xFFFFFFFF;  // the text of the record

    // Here the sentence ends with but one T_WHITESPACE and T_NONE.
    std::uint32_t Process(CUtterance& utterance) const;

    // Cuts by script, for languages without such a table.
    static std::uint32_t Process(CUtterance& utterance, std::uint32_t mode)
    {
        CLexer_1(utterance, mode).Process();
        return 0;
    }

private:
    std::uint32_t Process(CUtterance& utterance, std::string_view text) const;
};

}
