/*
 * Turns an analysed sentence into one label for each phoneme and one for the pause at either end.
 * A window of five names slides over the padded list of phoneme names, one step for each label,
 * and the layout's pieces are written behind it. For a phoneme that is no pause, the chain of
 * parents up to the intonational phrase is checked first, as the fields read it without further
 * tests.
 */
#include "lang/european/compact_label.h"

#include "frontend/language_data.h"

#include <charconv>
#include <string>
#include <vector>

namespace qlv::european {
namespace {

using namespace frontend;

// Stands for places outside the sentence and for phonemes or tags without a name.
constexpr const char* kNothing = "x";

// A phoneme with all that holds it.
struct Place
{
    // References, so a Place can be made only when all parents are known to exist.
    const CPhoneme& phoneme;
    const CSyllable& syllable;
    const CWord& word;
    const CAP& phrase;
    const CIP& sentence;
};

// Builds one label at a time in a string that is used again for the next. The text from Label()
// therefore holds only until the next Begin or Append.
class CCompactWriter
{
public:
    CCompactWriter(const CUtterance& utterance, const CLanguageData& data) : m_utterance(utterance), m_data(data) {}

    void Begin(std::span<const char* const, 5> names)
    {
        m_label.clear();
        // The first name gets no separator, as i > 0 is then a count of 0. The names x, x, a, b, c
        // give "x^x-a+b=c", with the phoneme described between "-" and "+".
        for (std::size_t i = 0; i < names.size(); ++i)
            m_label.append(i > 0, "^^-+="[i]).append(names[i]);
    }

    void Append(const char* text) { m_label += text; }

    void Append(std::span<const LabelPiece> pieces, const Place& place)
    {
        for (const LabelPiece& piece : pieces)
        {
            m_label += piece.text;
            AppendField(piece.field, place);
        }
    }

    const char* NameOf(const CPhoneme& phoneme) const
    {
        const char* const name = m_data.m_labels.Find(phoneme.m_id);
        return name ? name : kNothing;
    }

    const char* Label() const { return m_label.c_str(); }

private:
    void AppendNumber(std::uint32_t number)
    {
        // The largest 32-bit number, 4294967295, has ten digits, so the conversion cannot fail. It
        // writes no closing zero; the returned pointer gives the end.
        char digits[10];
        m_label.append(digits, std::to_chars(digits, digits + sizeof digits, number).ptr);
    }

    void AppendTag(const CWord* word)
    {
        // The neighbour of the first or last word may be null and is then written as "x".
        const char* const name = word ? m_data.m_pos_tags.Find(word->m_pos) : nullptr;
        m_label += name ? name : kNothing;
    }

    void AppendField(LabelField field, const Place& at)
    {
        // Null at the ends of the sentence, where the numbers below become 0.
        const CSyllable* const before = at.syllable.m_prev;
        const CSyllable* const after = at.syllable.m_next;
        // Positions count from 1: of three children the first gives 3 - 1 + 1 = 3 and the last
        // gives 1. The numbers are unsigned, so a position beyond the count would wrap around.
        const auto fromEnd = [](const auto& child, const auto& parent) { return parent.m_child_count - child.m_position + 1; };
        const std::uint32_t wordFromEnd = fromEnd(at.word, at.phrase);
        switch (field)
        {
        case LabelField::None: return;
        case LabelField::Phoneme: return AppendNumber(at.phoneme.m_position);
        case LabelField::PhonemeFromEnd: return AppendNumber(fromEnd(at.phoneme, at.syllable));
        case LabelField::PhonemeInWord: return AppendNumber(at.phoneme.m_index_in_word);
        case LabelField::PhonemeInWordFromEnd: return AppendNumber(at.word.m_phoneme_count - at.phoneme.m_index_in_word + 1);
        case LabelField::IsLong: return AppendNumber(at.phoneme.m_long);
        case LabelField::Stress: return AppendNumber(at.syllable.m_stress);
        case LabelField::StressBefore: return AppendNumber(before ? before->m_stress : 0);
        case LabelField::StressAfter: return AppendNumber(after ? after->m_stress : 0);
        case LabelField::IsStressedBefore: return AppendNumber(before && before->m_stress != 0);
        case LabelField::IsStressedAfter: return AppendNumber(after && after->m_stress != 0);
        case LabelField::IsAccentedBefore: return AppendNumber(at.word.m_prev && at.word.m_prev->m_accent != 0);
        case LabelField::IsAccentedAfter: return AppendNumber(at.word.m_next && at.word.m_next->m_accent != 0);
        case LabelField::Phonemes: return AppendNumber(at.syllable.m_child_count);
        case LabelField::PhonemesBefore: return AppendNumber(before ? before->m_child_count : 0);
        case LabelField::PhonemesAfter: return AppendNumber(after ? after->m_child_count : 0);
        // A syllable without a nucleus gives "no"; "x" means a nucleus that has no name.
        case LabelField::Vowel: return Append(at.syllable.m_nucleus ? NameOf(*at.syllable.m_nucleus) : "no");
        case LabelField::Syllable: return AppendNumber(at.syllable.m_position);
        case LabelField::SyllableFromEnd: return AppendNumber(fromEnd(at.syllable, at.word));
        case LabelField::Syllables: return AppendNumber(at.word.m_child_count);
        case LabelField::AllSyllables: return AppendNumber(m_utterance.m_syllables.m_count);
        case LabelField::Tag: return AppendTag(&at.word);
        case LabelField::TagBefore: return AppendTag(at.word.m_prev);
        case LabelField::TagAfter: return AppendTag(at.word.m_next);
        case LabelField::Word: return AppendNumber(at.word.m_position);
        case LabelField::WordFromEnd: return AppendNumber(wordFromEnd);
        // From the end, words 1, 2, 3 give 1, 3, 4.
        case LabelField::WordFromEndSkipping2: return AppendNumber(wordFromEnd == 1 ? 1 : wordFromEnd + 1);
        case LabelField::PhraseFromEnd: return AppendNumber(fromEnd(at.phrase, at.sentence));
        case LabelField::IsQuestion: return AppendNumber(m_utterance.m_sentence_type == SENTENCE_question && !at.word.m_next);
        }
    }

    const CUtterance& m_utterance;
    const CLanguageData& m_data;
    std::string m_label;
};

}

std::uint32_t WriteCompactLabels(ILanguage& language, const CompactLayout& layout)
{
    const CUtterance& utterance = language.GetUtterance();
    // Prepares the label store, so it must come before the first Label_Add. An empty sentence then
    // ends with 0 and no labels.
    if (const std::uint32_t result = language.Label_Initialize())
        return result;
    if (!utterance.m_phonemes.m_first)
        return 0;

    CCompactWriter writer(utterance, language.GetLanguageData());
    // The padding puts the opening pause in the middle of the first window and the closing one in
    // the middle of the last. Phonemes a and b make eight names, x x begin a b end x x, and so
    // four windows.
    std::vector<const char*> names = {kNothing, kNothing, layout.begin};
    for (const CPhoneme* phoneme = utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
        names.push_back(writer.NameOf(*phoneme));
    names.insert(names.end(), {layout.end, kNothing, kNothing});

    // Each call moves the window on by one, so it must be made exactly once for each label. The
    // list must not grow from here on, or the iterator would become invalid.
    auto window = names.begin();
    const auto begin = [&] { writer.Begin(std::span<const char* const, 5>(window++, 5)); };
    begin();
    writer.Append(layout.begin_fields);
    if (const std::uint32_t result = language.Label_Add(writer.Label()))
        return result;

    for (const CPhoneme* phoneme = utterance.m_phonemes.m_first; phoneme; phoneme = phoneme->m_next)
    {
        begin();
        // Asked before the parents, since a pause needs none.
        if (IsPause(phoneme->m_id))
            writer.Append(layout.pause_fields);
        else
        {
            // Each missing level has its own code, so a caller can tell which step left the
            // sentence incomplete.
            const CSyllable* const syllable = phoneme->m_parent;
            if (!syllable)
                return kLabelNoSyllable;
            const CWord* const word = syllable->m_parent;
            if (!word)
                return kLabelNoWord;
            const CAP* const phrase = word->m_parent;
            if (!phrase)
                return kLabelNoAccentualPhrase;
            if (!phrase->m_parent)
                return kLabelNoIntonationalPhrase;
            writer.Append(layout.fields, {*phoneme, *syllable, *word, *phrase, *phrase->m_parent});
        }
        if (const std::uint32_t result = language.Label_Add(writer.Label()))
            return result;
    }

    begin();
    writer.Append(layout.end_fields);
    return language.Label_Add(writer.Label());
}

}
