#include "frontend/utterance.h"

#include "frontend/data/resources.h"
#include "frontend/text/typed_text.h"
#include "util/characters.h"
#include "util/unicode.h"

#include <algorithm>
#include <new>

namespace qlv::frontend {
namespace {

constexpr std::string_view kBlanks = "\r\n\t ";

// Blanks for every byte that begins no character, or one written longer than it
// need be: such bytes would hide what later steps look for.
void CleanUtf8(std::string& text)
{
    for (std::size_t at = 0; at < text.size();)
    {
        if (const auto byte = static_cast<std::uint8_t>(text[at]); byte > 0 && byte < 0x80)
        {
            ++at;
            continue;
        }
        const util::Character character = util::FirstCharacter(std::string_view(text).substr(at));
        const std::size_t size = character.m_text.size();
        const bool sound = size > 0 && size <= 4 && character.m_code != 0 && UNICODE_to_UTF8(nullptr, character.m_code) == static_cast<std::int32_t>(size);
        if (!sound)
            text[at] = ' ';
        at += sound ? size : 1;
    }
}

// Puts characters in place of their entities, so that an accent is joined with its letter: "caf&#769;". Those of ASCII
// may be meant as no markup, and wait.
void DecodeLetters(std::string& text)
{
    std::size_t size = 0;
    for (std::size_t at = 0; at < text.size();)
    {
        std::uint32_t code = 0;
        const std::size_t entity = text[at] == '&' ? DecodeEntity(std::string_view(text).substr(at), code) : 0;
        if (entity > 0 && code >= 0x80)
        {
            size += static_cast<std::size_t>(UNICODE_to_UTF8(text.data() + size, code));  // always shorter
            at += entity;
        }
        else
            text[size++] = text[at++];
    }
    text.resize(size);
}

void TrimEnd(std::string& text)
{
    text.resize(text.find_last_not_of(kBlanks) + 1);
}

}

std::uint32_t CUtterance::SetUtterance(const char* text, std::size_t length)
{
    CleanUtterance();
    if (!text || length == 0)
        return kUtteranceNoText;
    try
    {
        m_text.assign(text, length);
    }
    catch (const std::bad_alloc&)
    {
        return kUtteranceNoMemory;
    }
    DecodeLetters(m_text);
    CleanUtf8(m_text);
    util::TidyText(m_text);
    MendTyping(m_text);
    m_ssml.Process(m_text);
    return 0;
}

void CUtterance::SetCurrentTextBegin(std::size_t skipped)
{
    m_next = std::min(m_next + skipped, m_text.size());
    const CSSMLToken* token = m_ssml.Token(m_ssml_next.token);
    while (token && token->m_end <= m_next)
        token = m_ssml.Token(++m_ssml_next.token);
    m_ssml_next.offset = 0;
    if (!token || token->m_text.empty())
        return;
    const std::size_t begin = SourceOf(token->m_text);
    m_ssml_next.offset = std::min(m_next - std::min(begin, m_next), token->m_text.size());
}

void CUtterance::CleanUtterance()
{
    CleanSentence();
    m_break = BREAK_major;
    m_text = {};
    m_next = 0;
    m_ssml.Clean();
    m_ssml_next = {};
}

void CUtterance::CleanSentence()
{
    m_sentence.clear();
    m_pieces.clear();
    m_sentence_type = SENTENCE_statement;
    m_tokens.Clear();
    m_ips.Clear();
    m_aps.Clear();
    m_words.Clear();
    m_syllables.Clear();
    m_phonemes.Clear();
}

std::uint32_t CUtterance::SetSentence(std::size_t skipped, std::size_t length)
{
    CleanSentence();
    const std::size_t begin = std::min(m_next + skipped, m_text.size());
    m_sentence.assign(m_text, begin, length);
    m_next = begin + m_sentence.size();
    TrimEnd(m_sentence);
    if (m_sentence.empty())
        return kUtteranceDone;
    m_pieces.push_back({m_sentence, 0, nullptr});
    return 0;
}

std::uint32_t CUtterance::SetSsmlSentence(SsmlPosition begin, SsmlPosition end)
{
    CleanSentence();
    m_ssml_next = end;
    m_ssml.ForgetBefore(begin.token);
    if (!m_ssml.Token(begin.token))
    {
        m_next = m_text.size();
        return kUtteranceDone;
    }
    const auto textBehind = [&](SsmlPosition at) { return m_ssml.Token(at.token)->m_text.substr(at.offset); };
    const std::size_t first = begin.offset > 0 ? SourceOf(textBehind(begin)) : m_ssml.Token(begin.token)->m_begin;
    m_next = end.offset > 0 ? SourceOf(textBehind(end)) : m_ssml.Token(end.token - 1)->m_end;
    m_sentence.assign(m_text, first, m_next - first);
    for (SsmlPosition at = begin; at.token < end.token || (at.token == end.token && at.offset < end.offset); at = {at.token + 1, 0})
    {
        const CSSMLToken& token = *m_ssml.Token(at.token);
        if (token.m_kind == CSSMLToken::Kind::Break)
            m_pieces.push_back({{}, static_cast<std::int32_t>(token.m_begin - first), &token});
        std::string_view text = textBehind(at);
        if (at.token == end.token)
            text = text.substr(0, end.offset - at.offset);
        if (!text.empty())
            m_pieces.push_back({std::string(text), static_cast<std::int32_t>(SourceOf(text) - first), &token});
    }
    return 0;
}

std::uint32_t CUtterance::RewriteSentence(const std::function<std::uint32_t(std::string& text)>& rewrite)
{
    // Words know their place in the sentence, so what stands between the pieces moves along.
    std::vector<SentencePiece> pieces = m_pieces;
    std::string sentence;
    std::size_t done = 0;  // of the old one
    bool hasContent = false;
    for (SentencePiece& piece : pieces)
    {
        // An alias around another one is read behind it, but stands before it, perhaps even before the sentence.
        if (const auto begin = static_cast<std::size_t>(piece.m_offset); piece.m_offset >= 0 && begin >= done)
        {
            sentence.append(m_sentence, done, begin - done);
            done = std::min(begin + piece.m_text.size(), m_sentence.size());
        }
        piece.m_offset = static_cast<std::int32_t>(sentence.size());
        const bool isPause = piece.m_text.empty();
        if (!isPause)
            if (const std::uint32_t result = rewrite(piece.m_text))
                return result;
        if (!m_ssml.IsSet())
            TrimEnd(piece.m_text);
        sentence += piece.m_text;
        hasContent |= isPause || piece.m_text.find_first_not_of(kBlanks) != std::string::npos;
    }
    if (!hasContent)
        return kUtteranceDone;

    m_pieces = std::move(pieces);
    m_sentence = sentence.append(m_sentence, done);
    return 0;
}

CToken& CUtterance::AddNewToken(std::uint16_t type, std::string_view text)
{
    CToken& token = m_tokens.Append();
    token.m_type = type;
    token.m_text = text;
    return token;
}

namespace {

// Makes a phoneme the last one of a word.
void Join(CWord& word, CPhoneme& phoneme, std::uint16_t id)
{
    phoneme.m_id = id;
    if (!word.m_first_phoneme)
        word.m_first_phoneme = &phoneme;
    word.m_last_phoneme = &phoneme;
    phoneme.m_index_in_word = ++word.m_phoneme_count;
}

}

void CUtterance::AppendPhoneme(CWord& word, std::uint16_t id)
{
    if (id == 0)
        return;
    if (id == kSyllableEnd)
    {
        if (word.m_pronunciation_state != PRONUNCIATION_spelled)
            word.m_pronunciation_state = PRONUNCIATION_syllables;
        if (word.m_last_phoneme)
            word.m_last_phoneme->m_flag = 1;
        return;
    }
    Join(word, m_phonemes.Append(), id);
}

CPhoneme& CUtterance::AddPhone(CWord& word, std::uint16_t id)
{
    CPhoneme* before = word.m_last_phoneme;
    for (const CWord* earlier = word.m_prev; earlier && !before; earlier = earlier->m_prev)
        before = earlier->m_last_phoneme;
    CPhoneme& phoneme = m_phonemes.Insert(before);
    Join(word, phoneme, id);
    if (word.m_last_child)
        Adopt(*word.m_last_child, phoneme);
    return phoneme;
}

void CUtterance::SetPhonemesToWord(CWord& word, std::span<const std::uint16_t> ids)
{
    for (const std::uint16_t id : ids)
    {
        if (id == 0)
            return;
        AppendPhoneme(word, id);
    }
}

void CUtterance::SetPhonemesToWord(const CPhonemeSet& set, CWord& word, std::string_view names)
{
    SetPhonemesToWord(word, set.FindAll(names));
}

std::uint32_t CUtterance::UpdatePhonemesToWord(const CPhonemeSet& set, CWord& word, std::string_view names)
{
    std::uint32_t count = 0;
    ForEachName(names, [&](std::string_view) { ++count; });
    if (count != word.m_phoneme_count)
        return kUtteranceWrongPhonemes;
    CPhoneme* phoneme = word.m_first_phoneme;
    ForEachName(names, [&](std::string_view name) {
        if (const std::uint16_t id = set.Find(name); id != 0)
        {
            phoneme->m_id = id;
            phoneme = phoneme->m_next;
        }
    });
    return 0;
}

void CUtterance::RemovePhoneme(CWord& word, CPhoneme& phoneme)
{
    if (phoneme.m_parent && phoneme.m_parent->m_nucleus == &phoneme)
        phoneme.m_parent->m_nucleus = nullptr;
    Orphan(phoneme);
    for (CPhoneme* later = &phoneme; later != word.m_last_phoneme; later = later->m_next)
        --later->m_next->m_index_in_word;
    if (--word.m_phoneme_count == 0)
        word.m_first_phoneme = word.m_last_phoneme = nullptr;
    else if (word.m_first_phoneme == &phoneme)
        word.m_first_phoneme = phoneme.m_next;
    else if (word.m_last_phoneme == &phoneme)
        word.m_last_phoneme = phoneme.m_prev;
    m_phonemes.Remove(phoneme);
}

void CUtterance::RemovePhonemesFromWord(CWord& word)
{
    while (word.m_first_phoneme)
        RemovePhoneme(word, *word.m_first_phoneme);
}

void CUtterance::DeleteSyllable(CSyllable& syllable)
{
    while (syllable.m_first_child)
        RemovePhoneme(*syllable.m_parent, *syllable.m_first_child);
    Orphan(syllable);
    m_syllables.Remove(syllable);
}

void CUtterance::DeleteWord(CWord& word)
{
    RemovePhonemesFromWord(word);
    while (word.m_first_child)
        DeleteSyllable(*word.m_first_child);
    Orphan(word);
    m_words.Remove(word);
}

void CUtterance::DissolveSyllable(CSyllable& syllable, CPhoneme* rest)
{
    CSyllable* const before = syllable.m_prev_sibling;
    CSyllable* const behind = syllable.m_next_sibling;
    if (!before && !behind)
        return;
    if (!before)
        rest = syllable.m_first_child;
    if (!behind)
        rest = nullptr;
    while (syllable.m_first_child != rest)
    {
        CPhoneme& phoneme = *syllable.m_first_child;
        Orphan(phoneme);
        Adopt(*before, phoneme);
    }
    while (syllable.m_last_child)
    {
        CPhoneme& phoneme = *syllable.m_last_child;
        Orphan(phoneme);
        AdoptFirst(*behind, phoneme);
    }
    DeleteSyllable(syllable);
}

void CUtterance::RemoveSyllableNucleus(CPhoneme& nucleus)
{
    CSyllable& syllable = *nucleus.m_parent;
    CPhoneme* const rest = nucleus.m_next_sibling;
    RemovePhoneme(*syllable.m_parent, nucleus);
    DissolveSyllable(syllable, rest);
}

}
