#include "frontend/labels/label_cursor.h"

#include "frontend/language_data.h"

#include <algorithm>

namespace qlv::frontend {
namespace {

const CWord* WordOf(const CWord& word) { return &word; }
const CWord* WordOf(const CSyllable& syllable) { return syllable.m_parent; }

std::uint32_t FlagOf(bool flag) { return flag ? 1 : 0; }

template<class T>
std::uint32_t SincePrevious(const std::vector<LabelMatches>& all, const T& record)
{
    const LabelMatches& matches = MatchesOf(all, record);
    return matches.before > 0 ? static_cast<std::uint32_t>(record.m_index - matches.previous) : 0;
}

template<class T>
std::uint32_t ToNext(const std::vector<LabelMatches>& all, const T& record)
{
    const LabelMatches& matches = MatchesOf(all, record);
    return matches.after > 0 ? static_cast<std::uint32_t>(matches.next - record.m_index) : 0;
}

// What is nothing without the record.
template<class T>
LabelValue ChildrenOf(const T* record) { return record ? LabelValue(record->m_child_count) : LabelValue(); }
LabelValue IsStressed(const CSyllable* syllable) { return syllable ? LabelValue(FlagOf(syllable->m_stress != 0)) : LabelValue(); }
LabelValue StressOf(const CSyllable* syllable) { return syllable ? LabelValue(std::uint32_t{syllable->m_stress}) : LabelValue(); }
LabelValue IsAccented(const CWord* word) { return word ? LabelValue(FlagOf(word->m_accent != 0)) : LabelValue(); }

LabelValue ToneOf(const CSyllable* syllable)
{
    if (!syllable || syllable->m_stress == 0)
        return {};
    if (syllable->m_stress < 10)
        return std::uint32_t{syllable->m_stress};
    return std::string_view(reinterpret_cast<const char*>(&syllable->m_stress), 1);
}

LabelValue SyllablesAfter(const CWord* word)
{
    while (word && word->m_child_count == 0)
        word = word->m_next;
    return ChildrenOf(word);
}

}

CLabelCursor::CLabelCursor(const CUtterance& utterance, const CLanguageData& data, const LabelSettings& settings)
    : m_utterance(utterance), m_data(data), m_settings(settings), m_intonational(settings.phrases == LabelPhrases::Intonational)
{
    const std::size_t places = utterance.m_phonemes.m_count + utterance.m_words.m_count;  // pauses aren't counted
    m_phonemes.reserve(places + 2 * kOutside + 2);
    m_names.reserve(places + 2 * kOutside + 2);
    m_phonemes.assign(kOutside + 1, nullptr);
    m_names.assign(kOutside, LabelValue());
    m_names.push_back(settings.begin);
    for (const CPhoneme* phoneme = utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
    {
        m_phonemes.push_back(phoneme);
        m_names.push_back(NameOf(phoneme));
    }
    m_names.push_back(settings.end);
    m_names.resize(m_names.size() + kOutside);
    m_phonemes.resize(m_names.size());

    CountPhrases();
}

const CLabelCursor::AllMatches& CLabelCursor::Stressed() const
{
    return FindOnce(m_stressed, m_utterance.m_syllables, [](const CSyllable& syllable) { return syllable.m_stress != 0; });
}
const CLabelCursor::AllMatches& CLabelCursor::Primary() const
{
    return FindOnce(m_primary, m_utterance.m_syllables, [](const CSyllable& syllable) { return syllable.m_stress == 1; });
}
const CLabelCursor::AllMatches& CLabelCursor::Accented() const
{
    return FindOnce(m_accented, m_utterance.m_words, [](const CWord& word) { return word.m_accent != 0; });
}
const CLabelCursor::AllMatches& CLabelCursor::Content() const
{
    return FindOnce(m_content, m_utterance.m_words, [this](const CWord& word) {
        return std::ranges::find(m_settings.content, word.m_pos) != m_settings.content.end();
    });
}

std::int32_t CLabelCursor::PhraseOf(const CWord* word) const
{
    const CAP* const phrase = word ? word->m_parent : nullptr;
    if (!phrase || !phrase->m_parent)
        return -1;
    return m_intonational ? phrase->m_parent->m_index : phrase->m_index;
}

template<class T, class IsMatch>
const CLabelCursor::AllMatches& CLabelCursor::FindOnce(AllMatches& all, const RecordList<T>& list, IsMatch isMatch) const
{
    if (all.empty())
        all = FindMatches(list, [this](const T& record) { return PhraseOf(WordOf(record)); }, isMatch);
    return all;
}

void CLabelCursor::CountPhrases()
{
    m_phrases.resize(m_intonational ? m_utterance.m_ips.m_count : m_utterance.m_aps.m_count);
    for (const CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        const std::int32_t index = PhraseOf(word);
        if (index < 0)
            continue;
        PhraseInfo& phrase = m_phrases[static_cast<std::size_t>(index)];
        phrase.first = phrase.first ? phrase.first : word;
        phrase.last = word;
        ++phrase.words;
        if (phrase.syllables == 0 && word->m_first_child)
            phrase.first_syllable = word->m_first_child->m_index;
        phrase.syllables += word->m_child_count;
    }
}

const CLabelCursor::PhraseInfo* CLabelCursor::PhraseAt(std::int32_t index) const
{
    return index >= 0 && index < std::ssize(m_phrases) ? &m_phrases[static_cast<std::size_t>(index)] : nullptr;
}

LabelValue CLabelCursor::NameOf(const CPhoneme* phoneme) const { return phoneme ? m_data.m_labels.Find(phoneme->m_id) : nullptr; }
LabelValue CLabelCursor::TagOf(const CWord* word) const { return word ? m_data.m_pos_tags.Find(word->m_pos) : nullptr; }

bool CLabelCursor::Step()
{
    ++m_at;
    const CPhoneme* const phoneme = m_phonemes[m_at];
    const CSyllable* const syllable = phoneme && !frontend::IsPause(phoneme->m_id) ? phoneme->m_parent : nullptr;
    const std::int32_t phrase = syllable ? PhraseOf(syllable->m_parent) : -1;
    m_is_pause = phrase < 0;
    if (!m_is_pause)
    {
        m_syllable = syllable;
        m_word = syllable->m_parent;
        m_phrase = phrase;
        m_phrase_info = PhraseAt(phrase);
    }
    m_syllable_before = m_is_pause ? m_syllable : m_syllable->m_prev;
    m_syllable_after = m_syllable ? m_syllable->m_next : m_utterance.m_syllables.m_first;
    m_word_before = m_is_pause ? m_word : m_word->m_prev;
    m_word_after = m_word ? m_word->m_next : m_utterance.m_words.m_first;
    return m_at + kOutside < m_names.size();
}

LabelValue CLabelCursor::Find(LabelField field) const
{
    const auto phraseBefore = [&] { return PhraseAt(m_is_pause ? m_phrase : m_phrase - 1); };
    const auto phraseAfter = [&] { return PhraseAt(m_phrase + 1); };
    const auto syllablesOf = [](const PhraseInfo* phrase) { return phrase ? LabelValue(phrase->syllables) : LabelValue(); };
    const auto wordsOf = [](const PhraseInfo* phrase) { return phrase ? LabelValue(phrase->words) : LabelValue(); };

    switch (field)
    {
    case A1: return IsStressed(m_syllable_before);
    case A3: return ChildrenOf(m_syllable_before);
    case C1: return IsStressed(m_syllable_after);
    case C3: return ChildrenOf(m_syllable_after);
    case D1: return TagOf(m_word_before);
    case D2: return ChildrenOf(m_word_before);
    case F1: return TagOf(m_word_after);
    case F2: return ChildrenOf(m_word_after);
    case G1: return syllablesOf(phraseBefore());
    case G2: return wordsOf(phraseBefore());
    // Before the sentence it is always an accentual phrase that shows, its syllables
    // uncounted if the others are intonational.
    case I1: return m_intonational && IsBegin() ? LabelValue(0u) : syllablesOf(phraseAfter());
    case I2: return m_intonational && IsBegin() ? ChildrenOf(m_utterance.m_aps.m_first) : wordsOf(phraseAfter());
    case J1: return m_utterance.m_syllables.m_count;
    case J2: return m_utterance.m_words.m_count;
    case J3: return static_cast<std::uint32_t>(m_phrases.size());
    case StressBefore: return StressOf(m_syllable_before);
    case StressAfter: return StressOf(m_syllable_after);
    case ToneBefore: return ToneOf(m_syllable_before);
    case ToneAfter: return ToneOf(m_syllable_after);
    case PartBefore: case Part: case PartAfter: return PartOf(field);
    case VowelOfPause: return Name().Text() == "pau" ? "x" : "novowel";
    case SyllablesAhead: return SyllablesAfter(m_word_after);
    case SentenceType: return std::uint32_t{m_utterance.m_sentence_type};
    default: return m_is_pause ? LabelValue() : FindInside(field);
    }
}

// What is nothing at a pause.
LabelValue CLabelCursor::FindInside(LabelField field) const
{
    const CPhoneme& phoneme = *m_phonemes[m_at];
    const CSyllable& syllable = *m_syllable;
    const CWord& word = *m_word;
    const PhraseInfo& phrase = *m_phrase_info;
    // Each field needs few of these.
    const auto syllableInPhrase = [&] { return static_cast<std::uint32_t>(syllable.m_index - phrase.first_syllable); };
    const auto wordInPhrase = [&] { return static_cast<std::uint32_t>(word.m_index - phrase.first->m_index); };
    const auto isLastPhrase = [&] { return m_phrase + 1 == std::ssize(m_phrases); };
    const auto isQuestion = [&] { return m_utterance.m_sentence_type == SENTENCE_question; };

    switch (field)
    {
    case P6: return phoneme.m_position;
    case P7: return syllable.m_child_count - phoneme.m_position + 1;
    case A2: return IsAccented(word.m_prev);
    case B1: return IsStressed(&syllable);
    case B2: return IsAccented(&word);
    case B3: return syllable.m_child_count;
    case B4: return syllable.m_position;
    case B5: return word.m_child_count - syllable.m_position + 1;
    case B6: return syllableInPhrase();
    case B7: return phrase.syllables - syllableInPhrase() - 1;
    case B8: return StressedBefore();
    case B9: return MatchesOf(Stressed(), syllable).after;
    case B10: return MatchesBefore(Accented());
    case B11: return MatchesAfter(Accented());
    case B12: return SincePrevious(Stressed(), syllable);
    case B13: return ToNext(Stressed(), syllable);
    case B14: return m_intonational ? SincePrevious(Accented(), word) : 0;
    case B15: return m_intonational ? ToNext(Accented(), word) : 0;
    case B16: return NameOf(syllable.m_nucleus);
    case C2: return IsAccented(word.m_next);
    case E1: return TagOf(&word);
    case E2: return word.m_child_count;
    case E3: return wordInPhrase();
    case E4: return phrase.words - wordInPhrase();
    case E5: return MatchesBefore(Content());
    case E6: return MatchesAfter(Content());
    case E7: return SinceContent();
    case E8: return ToContent();
    case H1: return phrase.syllables;
    case H2: return phrase.words;
    case H3: return static_cast<std::uint32_t>(m_phrase + 1);
    case H4: return static_cast<std::uint32_t>(std::ssize(m_phrases) - m_phrase - 1);
    case H5: return !isLastPhrase() && phrase.last->m_break != BREAK_major ? "L*" : isQuestion() ? "H" : "L";
    case PlaceInWord: return phoneme.m_index_in_word;
    case PlaceInWordFromEnd: return word.m_phoneme_count - phoneme.m_index_in_word + 1;
    case IsLong: return std::uint32_t{phoneme.m_long};
    case Stress: return StressOf(&syllable);
    case Tone: return ToneOf(&syllable);
    case PrimaryBefore: return MatchesOf(Primary(), syllable).before;
    case PrimaryAfter: return MatchesOf(Primary(), syllable).after;
    case SincePrimary: return SincePrevious(Primary(), syllable);
    case ToPrimary: return ToNext(Primary(), syllable);
    case Ending: return !isLastPhrase() ? "P" : isQuestion() ? "Q" : "S";
    case EndingOrExclamation: return !isLastPhrase() ? "P" : isQuestion() ? "Q" : m_utterance.m_sentence_type == SENTENCE_exclamation ? "E" : "S";
    case IsQuestion: return FlagOf(isQuestion() && !word.m_next);
    default: return {};
    }
}

std::uint32_t CLabelCursor::StressedBefore() const
{
    // The stress of the sentence's very first syllable isn't counted if it is a word.
    const CSyllable* const first = m_utterance.m_syllables.m_first;
    const bool isMissed = m_phrase == 0 && m_syllable != first && first->m_stress != 0 && first->m_next && first->m_next->m_parent != first->m_parent;
    return MatchesOf(Stressed(), *m_syllable).before - isMissed;
}

// In accentual phrases the last word is never counted; where it is the only one, the
// count falls below 0. In intonational phrases this word counts on both sides, but the
// first one not before, the last one not after.
std::uint32_t CLabelCursor::MatchesBefore(const AllMatches& words) const
{
    const std::uint32_t before = MatchesOf(words, *m_word).before;
    return m_intonational ? before + MatchesOf(words, *m_word).isMatch - MatchesOf(words, *m_phrase_info->first).isMatch : before;
}

std::uint32_t CLabelCursor::MatchesAfter(const AllMatches& words) const
{
    const PhraseInfo& phrase = *m_phrase_info;
    const LabelMatches& here = MatchesOf(words, *m_word);
    if (m_word == phrase.last)
        return here.isMatch && m_word == phrase.first && !m_intonational ? ~0u : 0;
    return here.after + (m_intonational && here.isMatch) - MatchesOf(words, *phrase.last).isMatch;
}

// Words since the previous content word. In intonational phrases the first word counts as
// one.
std::uint32_t CLabelCursor::SinceContent() const
{
    const std::uint32_t since = SincePrevious(Content(), *m_word);
    return since == 0 && m_intonational ? static_cast<std::uint32_t>(m_word->m_index - m_phrase_info->first->m_index) : since;
}

// Words to the next content word, but the last one of an accentual phrase. In
// intonational phrases the last word ends the count; that word itself looks on through
// the sentence.
std::uint32_t CLabelCursor::ToContent() const
{
    const CWord& last = *m_phrase_info->last;
    const std::int32_t next = MatchesOf(Content(), *m_word).next;
    if (!m_intonational)
        return next < 0 || next >= last.m_index ? 0 : static_cast<std::uint32_t>(next - m_word->m_index);
    const std::int32_t end = m_word == &last ? m_utterance.m_words.m_last->m_index : last.m_index;
    return static_cast<std::uint32_t>((next < 0 ? end : std::min(next, end)) - m_word->m_index);
}

// A name like "A-B" stands for two parts of speech in a row.
LabelValue CLabelCursor::PartOf(LabelField field) const
{
    const auto dashOf = [](const LabelValue& tag) { return tag.Text().find('-'); };
    const auto firstOf = [&](const LabelValue& tag) { return dashOf(tag) == std::string_view::npos ? tag : tag.Text().substr(0, dashOf(tag)); };
    const auto secondOf = [&](const LabelValue& tag) { return dashOf(tag) == std::string_view::npos ? tag : tag.Text().substr(dashOf(tag) + 1); };

    const LabelValue here = m_is_pause ? LabelValue() : TagOf(m_word);
    switch (field)
    {
    case PartBefore: return dashOf(here) == std::string_view::npos ? secondOf(TagOf(m_word_before)) : firstOf(here);
    case Part: return secondOf(here);
    default: return firstOf(TagOf(m_word_after));
    }
}

}
