/*
 * Cuts a word into pieces that can be read aloud and pieces to be spelled. An automaton reads a
 * piece from the front; if it accepts, it reads it from the back too, and a rejection there
 * shortens the piece for another try. What is left of a piece is tried before the rest of the
 * word. One count of steps serves the whole word, so the work stays bounded.
 */
#include "frontend/words/word_pieces.h"

#include "frontend/data/automaton.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <cstddef>
#include <string>

namespace qlv::frontend {

namespace {

// Numbers of states in the automaton: the first two end the reading, the others start it.
enum State : std::uint16_t { Readable, Unreadable, FromBegin, FromEnd };

// Where the automaton has no answer for a byte, or seems to go on for ever, letters are
// spelled.
constexpr std::size_t kMostPieceSteps = 100'000;

// The ends of a character that has the byte.
std::size_t BeginOfCharacter(std::string_view text, std::size_t at)
{
    while (at > 0 && util::IsInsideCharacter(text[at]))
        --at;
    return at;
}
std::size_t EndOfCharacter(std::string_view text, std::size_t at)
{
    while (at < text.size() && util::IsInsideCharacter(text[at]))
        ++at;
    return at;
}

// How many bytes are read until the automaton rejects the text; 0 if it doesn't.
std::size_t RejectedAfter(const CDFA& automaton, std::string_view text, bool backwards, std::size_t& steps)
{
    std::uint16_t state = backwards ? FromEnd : FromBegin;
    for (std::size_t read = 0; read < text.size();)
    {
        const char byte = text[backwards ? text.size() - 1 - read : read];
        std::size_t next = read;
        // An arc for the number of bytes left comes first and reads no byte. Such arcs can form a
        // circle, hence the limit on steps.
        auto arc = automaton.FindArcByBytesLeft(state, text.size() - read);
        if (!arc)
        {
            arc = automaton.FindArcByByte(state, static_cast<std::uint8_t>(byte));
            ++next;
        }
        // Counts as rejected at the very end, so the caller doesn't shorten the piece. Once the
        // steps are used up, later calls that find an arc end here at once.
        if (!arc || ++steps > kMostPieceSteps)
            return text.size();
        state = arc->next;
        if (state == Readable)
            return 0;
        if (state == Unreadable)
            return read + 1;
        read = next;
    }
    // The text ran out without a verdict, which counts as accepted.
    return 0;
}

}

std::vector<WordPiece> CutIntoPieces(const CDFA& pronounceability, std::string_view word, const SpellingRules& rules)
{
    std::vector<WordPiece> pieces;
    std::size_t steps = 0;
    for (std::size_t size = word.size(); !word.empty();)
    {
        const std::string_view piece = word.substr(0, size);
        std::size_t read = RejectedAfter(pronounceability, piece, false, steps);
        if (read == 0)
        {
            read = RejectedAfter(pronounceability, piece, true, steps);
            if (read > 0 && read < piece.size())
            {
                // Of 6 bytes with 2 read from the back, 4 or 5 stay, less if that would split a
                // character. At least one byte goes, so the loop ends.
                size = BeginOfCharacter(piece, piece.size() - (rules.leaves_what_was_read ? read : 1));
                if (size > 0)
                    continue;
                // Nothing would be left, so the piece counts as rejected and is spelled.
                read = piece.size();
            }
        }

        const std::size_t letter = util::FirstBytes(piece).size();
        const bool isReadable = read == 0 && !(rules.spells_single && letter == piece.size());
        std::size_t done = piece.size();
        // With 2 of 3 plain letters read, 2 or 1 are spelled; the rest gets another try.
        if (read > 0 && (read < piece.size() || !rules.spells_whole))
            done = rules.spells_what_was_read ? EndOfCharacter(piece, read) : letter;
        pieces.push_back({piece.substr(0, done), isReadable});
        word.remove_prefix(done);
        size = piece.size() > done ? piece.size() - done : word.size();
    }
    return pieces;
}

bool HasLetterOf(std::u32string_view letters, std::string_view text)
{
    // Only the text is made small, so `letters` must be in small letters already. Bytes that form
    // no character are passed over.
    for (; !text.empty(); text.remove_prefix(util::FirstBytes(text).size()))
        if (const util::Character letter = util::FirstCharacter(text); !letter.m_text.empty() && letters.find(static_cast<char32_t>(UNICODE_GetLowerCase(letter.m_code))) != letters.npos)
            return true;
    return false;
}

}
