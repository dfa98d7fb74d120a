// What the analysis of a sentence consists of: tokens as the lexer cuts them, then
// phrases, words, syllables and phonemes. Each kind is a list over the whole sentence
// and, but for tokens, a level of one tree.
#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace qlv::frontend {

struct CSSMLToken;
struct CSyllable;
struct CWord;
struct CAP;
struct CIP;

// The bytes of the sentence that a record comes from.
struct SourceSpan
{
    std::int32_t m_begin = 0;
    std::int32_t m_end = 0;  // 0: no source

    bool IsSet() const { return m_end > 0; }
    void Widen(const SourceSpan& other)
    {
        if (!other.IsSet())
            return;
        m_begin = IsSet() ? std::min(m_begin, other.m_begin) : other.m_begin;
        m_end = std::max(m_end, other.m_end);
    }
};

// Links of a record: to its parent, to its neighbours in the sentence and to its
// neighbours under the same parent.
template<class Self, class Parent>
struct Record
{
    std::uint32_t m_position = 0;  // under the parent, from 1; 0 without a parent
    Parent* m_parent = nullptr;
    Self* m_prev = nullptr;
    Self* m_next = nullptr;
    std::int32_t m_index = 0;      // in the sentence, from 0
    Self* m_prev_sibling = nullptr;
    Self* m_next_sibling = nullptr;
};

template<class Child>
struct Children
{
    Child* m_first_child = nullptr;
    Child* m_last_child = nullptr;
    std::uint32_t m_child_count = 0;
};

struct CToken : Record<CToken, void>
{
    std::uint16_t m_type = 0;  // see token_types.h
    std::string m_text;
    SourceSpan m_source;
    const CSSMLToken* m_ssml = nullptr;  // the piece of markup it came from
};

struct CPhoneme : Record<CPhoneme, CSyllable>
{
    std::uint16_t m_id = 0;             // with its class in the high bits; 1, 2 and 4 are pauses
    std::uint8_t m_stress = 0;          // of a vowel: 1 primary, 2 secondary
    std::uint8_t m_long = 0;
    std::uint8_t m_flag = 0;            // 1: the pronunciation ends a syllable here
    std::uint32_t m_index_in_word = 0;  // from 1
};

struct CSyllable : Record<CSyllable, CWord>, Children<CPhoneme>
{
    std::uint8_t m_stress = 0;        // 1 primary, 2 secondary; tone languages keep the tone here
    CPhoneme* m_nucleus = nullptr;    // its vowel

    // Its place in a rhythm group of Mandarin, from either end, from 1; 0 where there is none.
    std::uint32_t m_rhythm_place = 0;
    std::uint32_t m_rhythm_place_from_end = 0;
};

enum WordType : std::uint32_t
{
    WORD_read = 0,
    WORD_phonemes = 1,  // the text is a pronunciation
    WORD_spelled = 2,   // character by character
    WORD_pattern = 3,   // wished by a token pattern; generic steps read it like any other
    WORD_break = 4,     // a pause of the markup before any word
};

// What stands behind a word. Signs of the text are the first to tell (frontend/text/word_maker.h),
// then words/breaths.h and the language's PhraseBreak; phrase_builder.h makes phrases and pauses of it.
enum BreakMark : std::uint8_t
{
    BREAK_none = 0,
    BREAK_minor = 1,
    BREAK_major = 2,
    BREAK_markup = 3,  // lasts m_break_ms
    BREAK_unset = 255,
};

// What the pronunciation of a word carried or went through.
enum PronunciationState : std::uint32_t
{
    PRONUNCIATION_plain = 0,
    PRONUNCIATION_spelled = 1,    // partly letter by letter
    PRONUNCIATION_syllables = 2,  // it told where syllables end
};

constexpr std::uint8_t kAnyPartOfSpeech = 1;

// A part of a Korean word.
struct CMorpheme
{
    std::string m_text;
    std::uint8_t m_tag = 0;
    std::uint32_t m_jaso_count = 0;
    std::uint32_t m_phoneme_count = 0;
};

struct CWord : Record<CWord, CAP>, Children<CSyllable>
{
    std::string m_text;
    SourceSpan m_source;
    std::uint8_t m_pos = kAnyPartOfSpeech;
    std::uint8_t m_g2p_pos = kAnyPartOfSpeech;  // what pronunciation lexicons are asked with
    std::uint8_t m_pos_class = 0;               // a third tag, for the language's own models
    std::uint8_t m_break = BREAK_unset;         // after the word
    std::uint8_t m_accent = 0;
    std::uint32_t m_break_ms = 0;
    std::uint32_t m_word_type = WORD_read;
    std::string m_pronunciation;                // given phoneme names, separated by blanks
    std::uint32_t m_pronunciation_state = PRONUNCIATION_plain;
    CPhoneme* m_first_phoneme = nullptr;        // the word's run in the phoneme list
    CPhoneme* m_last_phoneme = nullptr;
    std::uint32_t m_phoneme_count = 0;
    std::uint32_t m_from_rules = 0;             // 1: pronounced by letter-to-sound rules
    std::uint32_t m_english = 0;                // 1: an English word in other text
    std::vector<CMorpheme> m_morphemes;

    // Speech wanted by the markup, in percent.
    std::uint8_t m_has_prosody = 0;
    std::int32_t m_rate = 100;
    std::int32_t m_pitch = 0;
    std::int32_t m_volume = 100;
};

inline bool IsBeforePause(const CWord& word)
{
    return word.m_break == BREAK_minor || word.m_break == BREAK_major || (word.m_break == BREAK_markup && word.m_break_ms > 0);
}

struct CAP : Record<CAP, CIP>, Children<CWord>  // accentual phrase
{
};

struct CIP : Record<CIP, void>, Children<CAP>   // intonational phrase
{
};

// Makes `child` the last child of `parent`.
template<class Parent, class Child>
void Adopt(Parent& parent, Child& child)
{
    child.m_parent = &parent;
    child.m_prev_sibling = parent.m_last_child;
    child.m_next_sibling = nullptr;
    (parent.m_last_child ? parent.m_last_child->m_next_sibling : parent.m_first_child) = &child;
    parent.m_last_child = &child;
    child.m_position = ++parent.m_child_count;
}

// Makes `child` the first child of `parent`.
template<class Parent, class Child>
void AdoptFirst(Parent& parent, Child& child)
{
    Child* const second = parent.m_first_child;
    if (!second)
        return Adopt(parent, child);
    child.m_parent = &parent;
    child.m_prev_sibling = nullptr;
    child.m_next_sibling = second;
    second->m_prev_sibling = &child;
    parent.m_first_child = &child;
    child.m_position = 1;
    for (Child* later = second; later; later = later->m_next_sibling)
        ++later->m_position;
    ++parent.m_child_count;
}

// Takes `child` from its parent, if it has one.
template<class Child>
void Orphan(Child& child)
{
    if (!child.m_parent)
        return;
    auto& parent = *child.m_parent;
    (child.m_prev_sibling ? child.m_prev_sibling->m_next_sibling : parent.m_first_child) = child.m_next_sibling;
    (child.m_next_sibling ? child.m_next_sibling->m_prev_sibling : parent.m_last_child) = child.m_prev_sibling;
    for (Child* later = child.m_next_sibling; later; later = later->m_next_sibling)
        --later->m_position;
    --parent.m_child_count;
    child.m_parent = nullptr;
    child.m_prev_sibling = child.m_next_sibling = nullptr;
    child.m_position = 0;
}

// The records of one kind in the order of the sentence. They keep their places in
// memory until Clear, and the memory serves the next sentence.
template<class T>
class RecordList
{
public:
    T& Append()
    {
        T& record = Take();
        record.m_index = static_cast<std::int32_t>(m_count++);
        record.m_prev = m_last;
        (m_last ? m_last->m_next : m_first) = &record;
        return *(m_last = &record);
    }

    // Puts a record behind another without counting it, as pauses stand between
    // phonemes.
    T& InsertAfter(T& before) { return Link(&before); }

    // Puts a counted record behind another, or first behind null. For lists without
    // uncounted ones.
    T& Insert(T* before)
    {
        T& record = Link(before);
        record.m_index = before ? before->m_index + 1 : 0;
        for (T* later = record.m_next; later; later = later->m_next)
            ++later->m_index;
        ++m_count;
        return record;
    }

    // Takes a counted record out of the list. See CUtterance for its relatives.
    void Remove(T& record)
    {
        (record.m_prev ? record.m_prev->m_next : m_first) = record.m_next;
        (record.m_next ? record.m_next->m_prev : m_last) = record.m_prev;
        for (T* later = record.m_next; later; later = later->m_next)
            if (later->m_index > record.m_index)
                --later->m_index;
        --m_count;
    }

    void Clear()
    {
        m_used = 0;
        m_first = m_last = nullptr;
        m_count = 0;
    }

    T* m_first = nullptr;
    T* m_last = nullptr;
    std::uint32_t m_count = 0;

private:
    T& Link(T* before)
    {
        T& record = Take();
        record.m_prev = before;
        record.m_next = before ? before->m_next : m_first;
        (record.m_next ? record.m_next->m_prev : m_last) = &record;
        return *((before ? before->m_next : m_first) = &record);
    }

    T& Take()
    {
        if (m_used == m_blocks.size() * kBlock)
            m_blocks.push_back(std::make_unique<Block>());
        T& record = (*m_blocks[m_used / kBlock])[m_used % kBlock];
        ++m_used;
        return record = T{};
    }

    static constexpr std::size_t kBlock = 16;
    using Block = std::array<T, kBlock>;

    std::vector<std::unique_ptr<Block>> m_blocks;
    std::size_t m_used = 0;
};

}
