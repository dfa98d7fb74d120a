// The text being spoken, the sentence cut from it, and the sentence's analysis.
// Belongs to one front end and one thread.
#pragma once

#include "frontend/records.h"
#include "frontend/text/ssml.h"
#include "util/characters.h"

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

class CPhonemeSet;

using util::Character;
using util::CharactersOf;

constexpr std::uint32_t kUtteranceNoText = 13001;
constexpr std::uint32_t kUtteranceNoMemory = 13002;
constexpr std::uint32_t kUtteranceDone = 13003;  // no text is left
constexpr std::uint32_t kUtteranceWrongPhonemes = 13032;

constexpr std::uint16_t kSyllableEnd = 0x1000;   // in a list of phonemes: a syllable ends before it
constexpr std::uint16_t kPauseMinor = 1;         // phonemes for the pauses between phrases
constexpr std::uint16_t kPauseMajor = 2;

constexpr bool IsPause(std::uint16_t phoneme)
{
    return phoneme == kPauseMinor || phoneme == kPauseMajor || phoneme == 4;
}

enum _eTypeSentence : std::uint32_t
{
    SENTENCE_statement = 0,
    SENTENCE_question = 1,
    SENTENCE_exclamation = 2,
};

// A piece of the sentence for the lexer. Plain text is one piece; markup cuts it.
struct SentencePiece
{
    std::string m_text;           // empty for a pause of the markup
    std::int32_t m_offset = 0;    // in the sentence
    const CSSMLToken* m_ssml = nullptr;
};

class CUtterance
{
public:
    CUtterance() = default;
    CUtterance(const CUtterance&) = delete;
    CUtterance& operator=(const CUtterance&) = delete;

    // ---- The text ----

    // Takes a copy; bytes that are no UTF-8 become blanks.
    std::uint32_t SetUtterance(const char* text, std::size_t length);
    void CleanUtterance();

    // What is left of it behind the sentence, with a 0 byte at the end.
    const char* GetCurrentText() const { return m_text.c_str() + m_next; }
    std::size_t GetCurrentTextLength() const { return m_text.size() - m_next; }
    void SetCurrentTextBegin(std::size_t skipped);  // passes over that many bytes
    const CSSML& Ssml() const { return m_ssml; }
    CSSML& Ssml() { return m_ssml; }

    // ---- The sentence ----

    // Skips some bytes of plain text and makes the next ones the sentence. Trailing
    // blanks don't count. kUtteranceDone if nothing is left of it.
    std::uint32_t SetSentence(std::size_t skipped, std::size_t length);

    // The same for marked-up text, where a sentence is a run of tokens.
    struct SsmlPosition
    {
        std::size_t token = 0;
        std::size_t offset = 0;  // bytes of a text token that were read
    };
    const SsmlPosition& SsmlNext() const { return m_ssml_next; }
    std::uint32_t SetSsmlSentence(SsmlPosition begin, SsmlPosition end);

    // Calls `rewrite` for each piece of text, which may change it or answer a code that
    // leaves the sentence as it was. kUtteranceDone if nothing but blanks is left.
    std::uint32_t RewriteSentence(const std::function<std::uint32_t(std::string& text)>& rewrite);
    void CleanSentence();

    const std::string& GetSentence() const { return m_sentence; }
    char* SentenceBuffer() { return m_sentence.data(); }  // may be overwritten with as many bytes
    std::span<const SentencePiece> Pieces() const { return m_pieces; }
    _eTypeSentence m_sentence_type = SENTENCE_statement;
    bool m_begins_paragraph = false;
    std::uint8_t m_break = BREAK_major;  // what is heard behind it: "Pero ¿qué haces?" are two sentences without a pause

    // ---- Its analysis ----

    CToken& AddNewToken(std::uint16_t type, std::string_view text = {});

    // Append phonemes to a word: by ids with kSyllableEnd among them (a 0 ends the
    // list early), or by names separated by blanks. Unknown names are skipped.
    void SetPhonemesToWord(CWord& word, std::span<const std::uint16_t> ids);
    void SetPhonemesToWord(const CPhonemeSet& set, CWord& word, std::string_view names);

    // Overwrites the word's phonemes; the names must be as many.
    std::uint32_t UpdatePhonemesToWord(const CPhonemeSet& set, CWord& word, std::string_view names);

    // Puts one more phoneme behind a word's others and into its last syllable, if it has
    // any. For words anywhere in the sentence, before the pauses are made.
    CPhoneme& AddPhone(CWord& word, std::uint16_t id);

    // Take records out of the analysis: a phoneme of a word, all phonemes of a word,
    // a syllable or a word with all that it holds.
    void RemovePhoneme(CWord& word, CPhoneme& phoneme);
    void RemovePhonemesFromWord(CWord& word);
    void DeleteSyllable(CSyllable& syllable);
    void DeleteWord(CWord& word);

    // Joins a syllable with its neighbours in the word: `rest` and what follows it go to
    // the next one, what stands before to the one before. Where there is only one, it gets
    // all; a word's only syllable stays.
    void DissolveSyllable(CSyllable& syllable, CPhoneme* rest);

    // Deletes the vowel of a syllable and dissolves it there.
    void RemoveSyllableNucleus(CPhoneme& nucleus);

    RecordList<CToken> m_tokens;
    RecordList<CIP> m_ips;
    RecordList<CAP> m_aps;
    RecordList<CWord> m_words;
    RecordList<CSyllable> m_syllables;
    RecordList<CPhoneme> m_phonemes;

private:
    std::size_t SourceOf(std::string_view part) const { return static_cast<std::size_t>(part.data() - m_text.data()); }
    void AppendPhoneme(CWord& word, std::uint16_t id);

    std::string m_text;
    std::size_t m_next = 0;  // where the next sentence begins
    CSSML m_ssml;
    SsmlPosition m_ssml_next;
    std::string m_sentence;
    std::vector<SentencePiece> m_pieces;
};

}
