// Full-context labels in the layout that the voice describes (see label_format.h).
#include "frontend/labels/label.h"
#include "frontend/labels/label_cursor.h"
#include "frontend/labels/label_format.h"
#include "frontend/labels/label_line.h"
#include "frontend/language_data.h"
#include "frontend/words/endings.h"

#include <algorithm>
#include <array>
#include <limits>
#include <string_view>
#include <vector>

namespace qlv::frontend {
namespace {

constexpr std::uint32_t kFieldUnsupported = kLabelNoText;  // the level has no such value

const CAP* PhraseOf(const CWord& word) { return word.m_parent; }
const CAP* PhraseOf(const CSyllable& syllable) { return syllable.m_parent ? syllable.m_parent->m_parent : nullptr; }

template<class T, class IsMatch>
std::vector<LabelMatches> FindInPhrases(const RecordList<T>& list, IsMatch isMatch)
{
    return FindMatches(list, [](const T& record) { return PhraseOf(record); }, isMatch);
}

// How many others stand between a record and the match before it, or the one behind it;
// -1 is unknown. Voices learnt these distances with their oddities: before the first match
// they count from the sentence's start and know no next one; behind the last they stop
// at 1.
std::int32_t SincePrevious(const LabelMatches& matches, std::int32_t index)
{
    const bool isAhead = matches.isMatch || matches.next >= 0;
    if (matches.previous < 0)
        return isAhead && index > 0 ? index : -1;
    const std::int32_t between = index - matches.previous - 1;
    return isAhead ? between : std::min(between, 1);
}

std::int32_t ToNext(const LabelMatches& matches, std::int32_t index)
{
    return matches.next >= 0 && (matches.isMatch || matches.previous >= 0) ? matches.next - index - 1 : -1;
}

struct Counts
{
    std::uint32_t words = 0, syllables = 0, phonemes = 0;

    Counts& operator+=(const Counts& other)
    {
        words += other.words;
        syllables += other.syllables;
        phonemes += other.phonemes;
        return *this;
    }
};

class CDynamicLabel
{
public:
    CDynamicLabel(const CLabelFormat& format, const CUtterance& utterance, const CLanguageData& data,
                  std::span<const std::uint8_t> contentTags)
        : m_format(format), m_utterance(utterance), m_data(data), m_settings{format.m_sentence_front, format.m_sentence_end},
          m_at(utterance, data, m_settings), m_is_question(utterance.m_sentence_type == SENTENCE_question),
          m_asked(ShowsEndings() ? FindAsked(utterance, data) : nullptr),
          m_parts(format.m_items.size(), [&](std::size_t item) { return LastingOf(format.m_items[item].field); }),
          m_words(utterance.m_words.m_count), m_aps(utterance.m_aps.m_count), m_ips(utterance.m_ips.m_count)
    {
        const auto isAccented = [](const CWord& word) { return word.m_accent != 0; };
        const auto isContent = [&](const CWord& word) { return std::ranges::find(contentTags, word.m_pos) != contentTags.end(); };
        m_stressed_syllables = FindInPhrases(utterance.m_syllables, [](const CSyllable& s) { return s.m_stress != 0; });
        m_accented_syllables = FindInPhrases(utterance.m_syllables, [&](const CSyllable& s) { return s.m_parent && isAccented(*s.m_parent); });
        m_accented_words = FindInPhrases(utterance.m_words, isAccented);
        m_content_words = FindInPhrases(utterance.m_words, isContent);

        for (const CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        {
            Counts& counts = At(m_words, *word) = {1, word->m_child_count, 0};
            for (const CSyllable* syllable = word->m_first_child; syllable; syllable = syllable->m_next_sibling)
                counts.phonemes += syllable->m_child_count;
            m_sentence += counts;
            if (const CAP* const ap = word->m_parent)
            {
                At(m_aps, *ap) += counts;
                if (ap->m_parent)
                    At(m_ips, *ap->m_parent) += counts;
            }
        }

        if (ShowsEndings())
            m_endings = FindEndings(utterance, data);
        for (const CLabelFormat::Item& item : format.m_items)
            m_distances.push_back(item.field.level == LABEL_phoneme && item.field.value == LABEL_identity ? StepsOf(item.field) : kNoName);
    }

    bool Step() { return m_at.Step(); }

    // Appends the label of a place. A field that fails drops out with the text behind it;
    // the answer is the code of the last one.
    std::uint32_t Write(CLabelLine& label)
    {
        m_syllable = m_at.IsPause() ? nullptr : m_at.Syllable();
        if (!m_syllable)
            return WriteItems(0, m_format.m_items.size(), label);
        m_parts.Write(m_at, label, [this](std::size_t part, CLabelLine& line) {
            m_results[part] = WriteItems(m_parts.BeginOf(part), m_parts.EndOf(part), line);
        });
        return m_format.m_items.empty() ? 0 : m_results[m_parts.PartOf(m_format.m_items.size() - 1)];
    }

private:
    bool ShowsEndings() const
    {
        return std::ranges::any_of(m_format.m_items, [](const CLabelFormat::Item& item) { return item.field.value == LABEL_ending; });
    }

    LabelLasts LastingOf(const CFormat& f) const
    {
        switch (f.level)
        {
        case LABEL_phoneme: return LabelLasts::Phoneme;
        case LABEL_word: return LabelLasts::Word;
        case LABEL_AP: return f.value == LABEL_ending && m_asked ? LabelLasts::Syllable : LabelLasts::Phrase;
        case LABEL_IP: case LABEL_utterance: case LABEL_empty: return LabelLasts::Phrase;
        default: return LabelLasts::Syllable;
        }
    }

    template<class T, class Record>
    static T& At(std::vector<T>& infos, const Record& record) { return infos[static_cast<std::size_t>(record.m_index)]; }

    std::uint32_t WriteItems(std::size_t begin, std::size_t end, CLabelLine& label)
    {
        std::uint32_t result = 0;
        for (std::size_t i = begin; i < end; ++i)
        {
            const CLabelFormat::Item& item = m_format.m_items[i];
            if (const int distance = m_distances[i]; distance != kNoName)
                result = Text(m_at.Name(distance));
            else if ((result = Field(item.field)) != 0)
                continue;
            if (i == 0)
                label.Add(m_format.m_first_text);
            label.Add(label.TextOf(m_value, "x"), item.text);
        }
        return result;
    }

    // ---- Give the field its value; each answers 0 ----

    std::uint32_t Text(LabelValue text) { return m_value = text, 0; }
    std::uint32_t Flag(bool flag) { return Text(flag ? 1u : 0u); }
    std::uint32_t Pause() { return Text(std::string_view(m_format.m_pause)); }
    std::uint32_t Number(std::uint32_t number) { return Text(number); }
    std::uint32_t Character(char character)
    {
        m_character = character;
        return Text(std::string_view(&m_character, 1));
    }

    // ---- Fields by their levels ----

    std::uint32_t Field(const CFormat& f)
    {
        if (f.level == LABEL_empty)
            return Text(m_syllable ? "0" : "x");
        if (f.level == LABEL_phoneme)
            return PhonemeField(f);
        if (!m_syllable)
            return f.value == LABEL_ending && m_at.Phrase() ? EndingOf(*m_at.Phrase()) : Pause();
        const CWord* const word = m_syllable->m_parent;
        const CAP* const ap = word ? word->m_parent : nullptr;
        const CIP* const ip = ap ? ap->m_parent : nullptr;
        switch (f.level)
        {
        case LABEL_syllable: return SyllableField(f);
        case LABEL_word: return word ? WordField(f, *word) : Pause();
        case LABEL_AP: return ap ? PhraseField(f, *ap) : Pause();
        case LABEL_IP: return ip ? PhraseField(f, *ip) : Pause();
        case LABEL_utterance: return UtteranceField(f);
        default: return kFormatBad;
        }
    }

    static int StepsOf(const CFormat& f)
    {
        switch (f.position)
        {
        case LABEL_prev_prev: return -2;
        case LABEL_prev: return -1;
        case LABEL_next: return 1;
        case LABEL_next_next: return 2;
        default: return 0;
        }
    }

    // The record that a field speaks of. Each list has an empty record at either end;
    // behind that is nothing.
    template<class T>
    struct Found
    {
        const T* record = nullptr;
        bool isEnd = false;
    };
    template<class T>
    static Found<T> Find(const CFormat& f, const T& from)
    {
        const T* record = &from;
        for (int steps = StepsOf(f); steps != 0; steps += steps < 0 ? 1 : -1)
        {
            record = steps < 0 ? record->m_prev : record->m_next;
            if (!record)
                return {nullptr, steps == 1 || steps == -1};
        }
        return {record, false};
    }

    std::uint32_t PhonemeField(const CFormat& f)
    {
        const CPhoneme* const phoneme = m_at.Phoneme(StepsOf(f));
        if (!m_syllable || !phoneme)
            return Pause();
        const CSyllable* const syllable = phoneme->m_parent;
        const bool isLast = phoneme == m_utterance.m_phonemes.m_last;
        switch (f.value)
        {
        case LABEL_position_forward: return Number(phoneme->m_position);
        case LABEL_position_backward: return syllable ? Number(syllable->m_child_count - phoneme->m_position + 1) : kFormatBad;
        case LABEL_is_last: return Flag(isLast);
        case LABEL_is_last_question: return Flag(isLast && m_is_question);
        case LABEL_position_forward_in_W: return f.position == LABEL_curr ? Number(m_at[PlaceInWord].number) : kFormatBad;
        case LABEL_position_backward_in_W: return f.position == LABEL_curr ? Number(m_at[PlaceInWordFromEnd].number) : kFormatBad;
        case LABEL_boundary_forward: return f.position == LABEL_curr ? Boundary(*phoneme, -1) : kFormatBad;
        case LABEL_boundary_backward: return f.position == LABEL_curr ? Boundary(*phoneme, 1) : kFormatBad;
        default: return kFieldUnsupported;
        }
    }

    // What ends between two neighbours: "0" nothing, "1" a syllable, "2" a word; "3"
    // and "4" are a short and a long pause, "5" any other.
    std::uint32_t Boundary(const CPhoneme& phoneme, int distance)
    {
        const CPhoneme* const neighbour = m_at.Phoneme(distance);
        const std::string_view name = neighbour ? m_at.Name(distance).Text() : "";
        if (name == "#l" || name == "#s")
            return Text(name == "#l" ? "4" : "3");
        const CSyllable* const here = phoneme.m_parent;
        const CSyllable* const there = neighbour ? neighbour->m_parent : nullptr;
        if (!there || !there->m_parent || there->m_parent->m_position == 0)
            return Text("5");
        // Voices learnt positions alone, by which the first words of two phrases are one.
        if (!here->m_parent || here->m_parent->m_position != there->m_parent->m_position)
            return Text("2");
        return Text(here->m_position == there->m_position ? "0" : "1");
    }

    std::uint32_t SyllableField(const CFormat& f)
    {
        const CSyllable* const syllable = Find(f, *m_syllable).record;
        if (f.value == LABEL_stressed)
            return Flag(syllable && syllable->m_stress);
        if (f.value == LABEL_vowel)
            return Text(syllable && syllable->m_nucleus ? m_data.m_labels.Find(syllable->m_nucleus->m_id) : "no");
        if (!syllable)
            return Pause();
        switch (f.value)
        {
        case LABEL_tone: return Tone(*syllable);
        case LABEL_position_forward: return Number(syllable->m_position);
        case LABEL_position_backward:
            return syllable->m_parent ? Number(syllable->m_parent->m_child_count - syllable->m_position + 1) : kFormatBad;
        case LABEL_count_P: return Number(syllable->m_child_count);
        case LABEL_position_forward_in_AP: return f.position == LABEL_curr ? Number(m_at[B6].number + 1) : kFormatBad;
        case LABEL_position_backward_in_AP: return f.position == LABEL_curr ? Number(m_at[B7].number + 1) : kFormatBad;
        case LABEL_count_stressed: return InPhrase(f, MatchesOf(m_stressed_syllables, *syllable));
        case LABEL_count_S:
            if (f.range_type != LABEL_syllable || (f.range_value != LABEL_stressed && f.range_value != LABEL_accented))
                return kFieldUnsupported;
            return ToNearest(f, f.range_value == LABEL_stressed ? m_stressed_syllables : m_accented_syllables, *syllable);
        default: return kFieldUnsupported;
        }
    }

    // Some languages count stress or tones, others name them with a character.
    std::uint32_t Tone(const CSyllable& syllable)
    {
        constexpr std::uint8_t kMostNumbers = 9;
        return Character(static_cast<char>(syllable.m_stress <= kMostNumbers ? '0' + syllable.m_stress : syllable.m_stress));
    }

    std::uint32_t WordField(const CFormat& f, const CWord& from)
    {
        const auto [word, isEnd] = Find(f, from);
        switch (f.value)
        {
        case LABEL_accented: return Flag(word && word->m_accent);
        case LABEL_PoS: return Text(word || isEnd ? m_data.m_pos_tags.Find(word ? word->m_pos : kAnyPartOfSpeech) : nullptr);
        case LABEL_identity: return Text(word && !word->m_text.empty() ? word->m_text.c_str() : nullptr);
        default: break;
        }
        if (!word)
            return f.value == LABEL_count_S && !isEnd ? Text("0") : Pause();
        const bool isLast = word == m_utterance.m_words.m_last;
        switch (f.value)
        {
        case LABEL_position_forward: return Number(word->m_position);
        case LABEL_position_backward: return word->m_parent ? Number(word->m_parent->m_child_count - word->m_position + 1) : kFormatBad;
        case LABEL_is_last: return Flag(isLast);
        case LABEL_is_last_question: return Flag(isLast && m_is_question);
        case LABEL_count_S: return Number(word->m_child_count);
        case LABEL_count_P: return Number(At(m_words, *word).phonemes);
        case LABEL_count_accented: return InPhrase(f, MatchesOf(m_accented_words, *word));
        case LABEL_count_content: return InPhrase(f, MatchesOf(m_content_words, *word));
        case LABEL_count_W:
            return f.range_type == LABEL_word && f.range_value == LABEL_content ? ToNearest(f, m_content_words, *word) : kFieldUnsupported;
        default: return kFieldUnsupported;
        }
    }

    std::uint32_t PhraseField(const CFormat& f, const CAP& from)
    {
        const CAP* const phrase = Find(f, from).record;
        if (!phrase)
            return Pause();
        const CIP* const parent = phrase->m_parent;
        const bool isLast = phrase == m_utterance.m_aps.m_last;
        switch (f.value)
        {
        case LABEL_position_forward: return Number(phrase->m_position);
        case LABEL_position_backward: return parent ? Number(parent->m_child_count - phrase->m_position + 1) : kFormatBad;
        case LABEL_is_last: return Flag(isLast);
        case LABEL_is_last_question: return Flag(isLast && m_is_question);
        case LABEL_endtone:
        {
            const bool isFinal = (parent && phrase == parent->m_last_child) || m_utterance.m_words.m_last->m_break == BREAK_major;
            return Text(!isFinal ? "L*" : m_is_question ? "H" : "L");
        }
        case LABEL_ending: return EndingOf(*phrase);
        default: return Count(f, At(m_aps, *phrase), kFieldUnsupported);
        }
    }

    std::uint32_t EndingOf(const CAP& phrase)
    {
        PhraseEnding ending = At(m_endings, phrase);
        if (m_asked && m_syllable && m_syllable->m_index >= m_asked->m_index)
            ending = m_syllable == m_asked ? PhraseEnding::Asked : m_syllable == m_asked->m_next ? PhraseEnding::AfterAsked : PhraseEnding::LongAfterAsked;
        return Character(static_cast<char>(ending));
    }

    std::uint32_t PhraseField(const CFormat& f, const CIP& from)
    {
        const CIP* const phrase = Find(f, from).record;
        return phrase ? Count(f, At(m_ips, *phrase), kFieldUnsupported) : Pause();
    }

    std::uint32_t UtteranceField(const CFormat& f)
    {
        if (f.value == LABEL_is_question)
            return Flag(m_is_question);
        if (f.value == LABEL_count_AP)
            return Number(m_utterance.m_aps.m_count);
        return Count(f, m_sentence, kFormatBad);
    }

    std::uint32_t Count(const CFormat& f, const Counts& counts, std::uint32_t otherwise)
    {
        switch (f.value)
        {
        case LABEL_count_W: return Number(counts.words);
        case LABEL_count_S: return Number(counts.syllables);
        case LABEL_count_P: return Number(counts.phonemes);
        default: return otherwise;
        }
    }

    // "<..~AP_first>" and "<..~AP_last>".
    std::uint32_t InPhrase(const CFormat& f, const LabelMatches& matches)
    {
        if (f.range_level != LABEL_AP || (f.range_position != LABEL_first && f.range_position != LABEL_last))
            return kFieldUnsupported;
        return f.position == LABEL_curr ? Number(f.range_position == LABEL_first ? matches.before : matches.after) : kFormatBad;
    }

    // "{..~S_prev_stressed}" and the like.
    template<class T>
    std::uint32_t ToNearest(const CFormat& f, const std::vector<LabelMatches>& all, const T& record)
    {
        if (f.range_position != LABEL_prev && f.range_position != LABEL_next)
            return kFieldUnsupported;
        if (f.position != LABEL_curr)
            return kFormatBad;
        const std::int32_t distance = f.range_position == LABEL_prev ? SincePrevious(MatchesOf(all, record), record.m_index) : ToNext(MatchesOf(all, record), record.m_index);
        return distance < 0 ? Text("x") : Number(static_cast<std::uint32_t>(distance));
    }

    const CLabelFormat& m_format;
    const CUtterance& m_utterance;
    const CLanguageData& m_data;
    LabelSettings m_settings;
    CLabelCursor m_at;
    bool m_is_question;
    const CSyllable* m_asked;  // where a question peaks
    CLabelParts m_parts;

    std::vector<LabelMatches> m_stressed_syllables, m_accented_syllables, m_accented_words, m_content_words;
    std::vector<Counts> m_words, m_aps, m_ips;
    std::vector<PhraseEnding> m_endings;  // of the phrases

    // Most items are names of phonemes: how far from this one, or that they are none.
    static constexpr int kNoName = std::numeric_limits<int>::max();
    std::vector<int> m_distances;
    Counts m_sentence;

    const CSyllable* m_syllable = nullptr;  // of the phoneme being written; null at pauses and ends
    LabelValue m_value;                     // of the field that was asked last
    char m_character = 0;                   // ... which may be this one

    std::array<std::uint32_t, CLabelParts::kParts> m_results{};  // of the last item in each part
};

}

std::uint32_t WriteDynamicLabels(const Context& context, const CLabelFormat& format, std::span<const std::uint8_t> contentTags)
{
    if (const std::uint32_t result = context.labels.Initialize())
        return result;
    if (!context.utterance.m_phonemes.m_first)
        return 0;
    CDynamicLabel writer(format, context.utterance, *context.data, contentTags);
    CLabelLine label;
    while (writer.Step())
    {
        label.Clear();
        std::uint32_t result = writer.Write(label);
        if (result == 0)
            result = context.labels.Add(label.Text());
        if (result != 0)
            return result;
    }
    return 0;
}

}
