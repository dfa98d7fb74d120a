#include "frontend/labels/label_cursor.h"

#include "frontend/language_data.h"

#include <charconv>

namespace qlv::frontend {
namespace {

void Decrease(std::uint32_t& count) { count -= count > 0; }
void Lengthen(std::uint32_t& distance) { distance += distance > 0; }

// Tells each record from `first` to `last` how many steps the next match is away; 0
// without one.
template<class T, class IsMatch>
void CountToNext(T* first, T* last, std::uint32_t T::*distance, IsMatch isMatch)
{
    std::uint32_t next = 0;
    for (T* record = last; record; record = record == first ? nullptr : record->m_prev)
    {
        record->*distance = next;
        Lengthen(next);
        if (isMatch(*record))
            next = 1;
    }
}

}

void AppendFields(std::string& label, std::string_view layout, std::initializer_list<LabelValue> values)
{
    const LabelValue* value = values.begin();
    for (const char c : layout)
    {
        if (c != '%')
        {
            label += c;
            continue;
        }
        switch (value->kind)
        {
        case LabelValue::None: label += 'x'; break;
        case LabelValue::Name: label += value->name; break;
        case LabelValue::Number:
            char digits[10];
            label.append(digits, std::to_chars(digits, digits + sizeof digits, value->number).ptr);
        }
        ++value;
    }
}

CLabelCursor::CLabelCursor(CUtterance& utterance, const CLanguageData& data, const char* pauseName,
                           std::span<const std::uint8_t> contentTags, Phrases phrases)
    : m_utterance(utterance), m_data(data), m_pause_name(pauseName), m_content_tags(contentTags),
      m_intonational(phrases == Phrases::Intonational)
{
    if (!IsValid())
        return;
    Prepare();
    const CPhoneme* const first = m_utterance.m_phonemes.m_first;
    m_window = {nullptr, nullptr, nullptr, first, first->m_next};
    m_names = {LabelValue(), LabelValue(), m_pause_name, NameOf(first), first->m_next ? NameOf(first->m_next) : m_pause_name};

    CAP* const accentual = m_utterance.m_aps.m_first;
    m_next_phrase = m_intonational ? PhraseOf(m_utterance.m_ips.m_first).counts : accentual;
    m_phrase_in_sentence.backward = PhraseCount();
    SetForPausePhoneme();
    if (m_intonational && accentual)
    {
        // Here alone it is the accentual phrase that shows, its syllables uncounted.
        m_fields[I1] = 0u;
        m_fields[I2] = accentual->m_child_count;
    }
}

bool CLabelCursor::IsContent(const CWord& word) const
{
    return std::ranges::find(m_content_tags, word.m_pos) != m_content_tags.end();
}

LabelValue CLabelCursor::NameOf(const CPhoneme* phoneme) const
{
    return phoneme ? m_data.m_labels.Find(phoneme->m_id) : nullptr;
}

LabelValue CLabelCursor::TagOf(const CWord* word) const
{
    return word ? m_data.m_pos_tags.Find(word->m_pos) : nullptr;
}

CLabelCursor::Phrase CLabelCursor::PhraseOf(CAP* phrase)
{
    return phrase ? Phrase{phrase, phrase->m_first_child, phrase->m_last_child} : Phrase{};
}

CLabelCursor::Phrase CLabelCursor::PhraseOf(CIP* phrase)
{
    if (!phrase || !phrase->m_first_child)
        return {phrase};
    return {phrase, phrase->m_first_child->m_first_child, phrase->m_last_child->m_last_child};
}

CLabelCursor::Phrase CLabelCursor::PhraseOf(const CWord& word) const
{
    CAP* const accentual = word.m_parent;
    return m_intonational ? PhraseOf(accentual ? accentual->m_parent : nullptr) : PhraseOf(accentual);
}

CLabelCursor::Phrase CLabelCursor::PhraseAfter(const CWord& word) const
{
    const CAP* const accentual = word.m_parent;
    if (!accentual)
        return {};
    if (!m_intonational)
        return PhraseOf(accentual->m_next);
    return PhraseOf(accentual->m_parent ? accentual->m_parent->m_next : nullptr);
}

void CLabelCursor::Prepare()
{
    if (!m_intonational)
    {
        for (CAP* phrase = m_utterance.m_aps.m_first; phrase; phrase = phrase->m_next)
            PreparePhrase(PhraseOf(phrase));
        return;
    }
    for (CIP* phrase = m_utterance.m_ips.m_first; phrase; phrase = phrase->m_next)
        PreparePhrase(PhraseOf(phrase));
    CountWordsToContent();
}

void CLabelCursor::PreparePhrase(const Phrase& phrase)
{
    PhraseCounts& counts = *phrase.counts;
    counts = {};
    if (!phrase.first || !phrase.last)
        return;

    const auto isContent = [&](const CWord& word) { return IsContent(word); };
    const auto isAccented = [](const CWord& word) { return word.m_accent != 0; };
    CSyllable* firstSyllable = nullptr;
    CSyllable* lastSyllable = nullptr;
    for (CWord* word = phrase.first; word; word = word == phrase.last ? nullptr : word->m_next)
    {
        word->m_stressed_syllables = 0;
        for (CSyllable* syllable = word->m_first_child; syllable; syllable = syllable->m_next_sibling)
        {
            word->m_stressed_syllables += syllable->m_stress != 0;
            firstSyllable = firstSyllable ? firstSyllable : syllable;
            lastSyllable = syllable;
        }
        ++counts.m_words;
        counts.m_syllables += word->m_child_count;
        counts.m_stressed_syllables += word->m_stressed_syllables;

        // The phrase's last word has always been left out here.
        counts.m_accented_words += word != phrase.last && isAccented(*word);
        counts.m_content_words += word != phrase.last && isContent(*word);
    }

    CountToNext(firstSyllable, lastSyllable, &CSyllable::m_to_stressed, [](const CSyllable& s) { return s.m_stress != 0; });
    if (m_intonational)
    {
        CountToNext(phrase.first, phrase.last, &CWord::m_to_accented, isAccented);
        return;
    }
    const auto unlessLast = [&](auto isMatch) {
        return [&phrase, isMatch](const CWord& word) { return &word != phrase.last && isMatch(word); };
    };
    CountToNext(phrase.first, phrase.last, &CWord::m_to_accented, unlessLast(isAccented));
    CountToNext(phrase.first, phrase.last, &CWord::m_to_content, unlessLast(isContent));
}

// In intonational phrases the count ends at the phrase's last word, content or not;
// that word itself looks on through the sentence.
void CLabelCursor::CountWordsToContent()
{
    std::uint32_t toContent = 0, toLast = 0;
    for (CWord* word = m_utterance.m_words.m_last; word; word = word->m_prev)
    {
        const bool isLast = word == PhraseOf(*word).last;
        toLast = isLast ? 0 : toLast + 1;
        word->m_to_content = isLast ? toContent : std::min(toContent, toLast);
        toContent = IsContent(*word) ? 1 : toContent + 1;
    }
}

bool CLabelCursor::Step()
{
    std::ranges::rotate(m_window, m_window.begin() + 1);
    m_window[4] = m_window[3] ? m_window[3]->m_next : nullptr;
    std::ranges::rotate(m_names, m_names.begin() + 1);
    m_names[4] = m_window[4] ? NameOf(m_window[4]) : m_window[3] ? LabelValue(m_pause_name) : LabelValue();

    const CPhoneme* const phoneme = m_window[2];
    if (phoneme && phoneme->m_parent)
    {
        if (phoneme->m_parent != m_syllable)
            EnterSyllable(*phoneme->m_parent);
        else
        {
            ++m_in_syllable.forward;
            --m_in_syllable.backward;
        }
        SetForNormalPhoneme();
    }
    else
        SetForPausePhoneme();
    return m_window[1] || m_window[2] || m_window[3] || m_window[4];
}

void CLabelCursor::EnterSyllable(const CSyllable& syllable)
{
    m_syllable_before_that = m_previous_syllable;
    m_previous_syllable = m_syllable;
    m_syllable = &syllable;
    m_in_syllable = {1, syllable.m_child_count};

    if (syllable.m_parent && syllable.m_parent != m_word)
    {
        EnterWord(*syllable.m_parent, syllable);
        return;
    }
    ++m_in_word.forward;
    --m_in_word.backward;
    ++m_syllable_in_phrase.forward;
    --m_syllable_in_phrase.backward;
    CountStress(syllable, true);
}

void CLabelCursor::EnterWord(const CWord& word, const CSyllable& syllable)
{
    m_previous_word = m_word;
    m_word = &word;
    m_in_word = {1, word.m_child_count};
    if (const Phrase phrase = PhraseOf(word); phrase.counts && phrase.counts != m_phrase)
    {
        EnterPhrase(phrase, word, syllable);
        return;
    }
    ++m_syllable_in_phrase.forward;
    --m_syllable_in_phrase.backward;
    ++m_word_in_phrase.forward;
    --m_word_in_phrase.backward;
    // The stress of the sentence's very first syllable isn't counted here.
    CountStress(syllable, m_syllable_before_that != nullptr);
    CountWords(word);
}

void CLabelCursor::CountStress(const CSyllable& syllable, bool countPrevious)
{
    const bool previous = m_previous_syllable && m_previous_syllable->m_stress;
    m_stressed.before += previous && countPrevious;
    if (syllable.m_stress)
        Decrease(m_stressed.after);
    Lengthen(m_stressed.since);
    if (previous)
        m_stressed.since = 1;
    m_stressed.next = syllable.m_to_stressed;
}

void CLabelCursor::CountWords(const CWord& word)
{
    const auto count = [&](Matches& matches, bool current, bool previous, std::uint32_t next) {
        // In intonational phrases the counts take in this word, else the one before.
        matches.before += m_intonational ? current : previous;
        if (m_intonational ? previous : current)
            Decrease(matches.after);
        Lengthen(matches.since);
        if (previous)
            matches.since = 1;
        matches.next = next;
    };
    count(m_accented, word.m_accent, m_previous_word && m_previous_word->m_accent, word.m_to_accented);
    count(m_content, IsContent(word), m_previous_word && IsContent(*m_previous_word), word.m_to_content);
    if (m_intonational && m_content.since == 0)
        m_content.since = 1;  // this distance alone counts from the phrase's first word
}

void CLabelCursor::EnterPhrase(const Phrase& phrase, const CWord& word, const CSyllable& syllable)
{
    m_previous_phrase = m_phrase;
    m_phrase = phrase.counts;
    m_next_phrase = PhraseAfter(word).counts;
    ++m_phrase_in_sentence.forward;
    --m_phrase_in_sentence.backward;

    const bool isFinal = m_phrase_in_sentence.backward == 0 || (phrase.last && phrase.last->m_break == BREAK_major);
    m_end_tone = !isFinal ? "L*" : m_utterance.m_sentence_type == SENTENCE_question ? "H" : "L";

    const PhraseCounts& counts = *phrase.counts;
    m_syllable_in_phrase = {0, counts.m_syllables - 1};
    m_word_in_phrase = {0, counts.m_words};
    m_stressed = {0, counts.m_stressed_syllables - (syllable.m_stress != 0), 0, syllable.m_to_stressed};
    // An accentual phrase's only word is in neither count, which then falls below 0.
    m_accented = {0, counts.m_accented_words - (!m_intonational && word.m_accent), 0, word.m_to_accented};
    m_content = {0, counts.m_content_words - (!m_intonational && IsContent(word)), 0, word.m_to_content};
}

namespace {

template<class T>
LabelValue ChildrenOf(const T* record) { return record ? LabelValue(record->m_child_count) : LabelValue(); }

LabelValue StressOf(const CSyllable* syllable) { return syllable ? LabelValue(syllable->m_stress != 0 ? 1u : 0u) : LabelValue(); }
LabelValue AccentOf(const CWord* word) { return word ? LabelValue(word->m_accent != 0 ? 1u : 0u) : LabelValue(); }
LabelValue SyllablesOf(const PhraseCounts* phrase) { return phrase ? LabelValue(phrase->m_syllables) : LabelValue(); }
LabelValue WordsOf(const PhraseCounts* phrase) { return phrase ? LabelValue(phrase->m_words) : LabelValue(); }

}

void CLabelCursor::SetForNormalPhoneme()
{
    const CSyllable* const nextSyllable = m_syllable->m_next;
    const CWord* const nextWord = m_word ? m_word->m_next : nullptr;

    m_fields[P6] = m_in_syllable.forward;
    m_fields[P7] = m_in_syllable.backward;
    m_fields[A1] = StressOf(m_previous_syllable);
    m_fields[A2] = AccentOf(m_previous_word);
    m_fields[A3] = ChildrenOf(m_previous_syllable);
    m_fields[B1] = StressOf(m_syllable);
    m_fields[B2] = AccentOf(m_word);
    m_fields[B3] = ChildrenOf(m_syllable);
    m_fields[B4] = m_in_word.forward;
    m_fields[B5] = m_in_word.backward;
    m_fields[B6] = m_syllable_in_phrase.forward;
    m_fields[B7] = m_syllable_in_phrase.backward;
    m_fields[B8] = m_stressed.before;
    m_fields[B9] = m_stressed.after;
    m_fields[B10] = m_accented.before;
    m_fields[B11] = m_accented.after;
    m_fields[B12] = m_stressed.since;
    m_fields[B13] = m_stressed.next;
    m_fields[B14] = m_intonational ? m_accented.since : 0;
    m_fields[B15] = m_intonational ? m_accented.next : 0;
    m_fields[B16] = NameOf(m_syllable->m_nucleus);
    m_fields[C1] = StressOf(nextSyllable);
    m_fields[C2] = AccentOf(nextWord);
    m_fields[C3] = ChildrenOf(nextSyllable);
    m_fields[D1] = TagOf(m_previous_word);
    m_fields[D2] = ChildrenOf(m_previous_word);
    m_fields[E1] = TagOf(m_word);
    m_fields[E2] = ChildrenOf(m_word);
    m_fields[E3] = m_word_in_phrase.forward;
    m_fields[E4] = m_word_in_phrase.backward;
    m_fields[E5] = m_content.before;
    m_fields[E6] = m_content.after;
    m_fields[E7] = m_content.since;
    m_fields[E8] = m_content.next;
    m_fields[F1] = TagOf(nextWord);
    m_fields[F2] = ChildrenOf(nextWord);
    m_fields[G1] = SyllablesOf(m_previous_phrase);
    m_fields[G2] = WordsOf(m_previous_phrase);
    m_fields[H1] = SyllablesOf(m_phrase);
    m_fields[H2] = WordsOf(m_phrase);
    m_fields[H3] = m_phrase_in_sentence.forward;
    m_fields[H4] = m_phrase_in_sentence.backward;
    m_fields[H5] = m_end_tone;
    m_fields[I1] = SyllablesOf(m_next_phrase);
    m_fields[I2] = WordsOf(m_next_phrase);
}

void CLabelCursor::SetForPausePhoneme()
{
    const CSyllable* const nextSyllable = m_syllable ? m_syllable->m_next : m_utterance.m_syllables.m_first;
    const CWord* const nextWord = m_word ? m_word->m_next : m_utterance.m_words.m_first;

    m_fields = {};
    m_fields[A1] = StressOf(m_syllable);
    m_fields[A3] = ChildrenOf(m_syllable);
    m_fields[C1] = StressOf(nextSyllable);
    m_fields[C3] = ChildrenOf(nextSyllable);
    m_fields[D1] = TagOf(m_word);
    m_fields[D2] = ChildrenOf(m_word);
    m_fields[F1] = TagOf(nextWord);
    m_fields[F2] = ChildrenOf(nextWord);
    m_fields[G1] = SyllablesOf(m_phrase);
    m_fields[G2] = WordsOf(m_phrase);
    m_fields[I1] = SyllablesOf(m_next_phrase);
    m_fields[I2] = WordsOf(m_next_phrase);
}

}
