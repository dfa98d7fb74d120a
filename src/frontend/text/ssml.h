// Speech markup: texts in <speak>...</speak> with pauses, prosody, replacements and
// ways of reading.
#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

// A stretch of a marked-up text as the analysis sees it.
struct CSSMLToken
{
    enum class Kind : std::uint8_t
    {
        Text,
        Alias,     // a <sub> with all it holds: the alias is read in its place
        Break,
        Boundary,  // a sentence can't reach over it
    };

    Kind m_kind = Kind::Text;
    std::size_t m_begin = 0;  // its bytes in the document
    std::size_t m_end = 0;
    std::string_view m_text;  // what is read, with its entities; lies in the document
    std::uint32_t m_break_ms = 0;
    bool m_is_paragraph = false;  // a boundary of one

    // What the enclosing elements ask for.
    bool m_has_prosody = false;
    std::int32_t m_rate = 100;
    std::int32_t m_pitch = 0;
    std::int32_t m_volume = 100;
    std::vector<std::uint8_t> m_contexts;  // each a ReadingContext, innermost first
};

// How <say-as> wants something read; token patterns name these.
enum ReadingContext : std::uint8_t
{
    CONTEXT_none,
    CONTEXT_cardinal,
    CONTEXT_ordinal,
    CONTEXT_digits,
    CONTEXT_spell_out,
    CONTEXT_fraction,
    CONTEXT_time,
    CONTEXT_date_d,
    CONTEXT_date_dm,
    CONTEXT_date_dmy,
    CONTEXT_date_m,
    CONTEXT_date_md,
    CONTEXT_date_mdy,
    CONTEXT_date_my,
    CONTEXT_date_y,
    CONTEXT_date_ym,
    CONTEXT_date_ymd,
};

// Reads a document as far as somebody asks, and forgets what was read aloud: it may be long.
class CSSML
{
public:
    CSSML();
    ~CSSML();

    // Whether the text is marked up. If not, it is read as it stands. The text must
    // outlive the tokens.
    bool Process(std::string_view text);
    void Clean();
    bool IsSet() const { return m_reader != nullptr; }

    // Null behind the last one. The answer lasts until the token is forgotten.
    const CSSMLToken* Token(std::size_t index);
    void ForgetBefore(std::size_t index);
    std::size_t CountAll();  // reads to the end

private:
    class CReader;

    std::unique_ptr<CReader> m_reader;
    std::deque<CSSMLToken> m_tokens;
    std::size_t m_forgotten = 0;
};

// Decodes the entity at the start of a text ("&amp;", "&#233;"): answers its length
// and the character, or 0 if there is none.
std::size_t DecodeEntity(std::string_view text, std::uint32_t& codePoint);

// The text with characters in place of its entities.
std::string DecodeEntities(std::string_view text);

}
