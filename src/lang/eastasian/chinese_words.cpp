#include "lang/eastasian/chinese_words.h"

#include "frontend/language_data.h"
#include "frontend/words/phrase_builder.h"
#include "frontend/words/pronunciation.h"
#include "frontend/words/syllables.h"
#include "frontend/words/word_pieces.h"
#include "util/ascii.h"

#include <algorithm>
#include <vector>

namespace qlv::eastasian {

using namespace frontend;

namespace {

std::string Spelled(const CLanguageData& data, std::string_view text)
{
    return data.m_phonemes.FindNames(SpellCharacters(data, text));
}

void AddLatinWord(Context& context, const _sTypeParameterForAddNewWords& run, std::uint8_t tag)
{
    const CLanguageData& data = *context.data;
    const std::string_view text = run.m_run_text;
    CWord& word = AddNewWord(context.utterance, run, 0, text.size());
    word.m_pronunciation = run.m_run_word_type == WORD_phonemes  ? std::string(text)
                           : run.m_run_word_type == WORD_spelled ? Spelled(data, text)
                                                                 : ReadLatinParts(data, text, context.language);
    word.m_pos = tag;
    word.m_break = run.m_run_break;
}

std::uint32_t AddHanWords(Context& context, const _sTypeParameterForAddNewWords& run, const LatticeSettings& lattice)
{
    const CLanguageData& data = *context.data;
    CUtterance& utterance = context.utterance;
    CWord* const before = utterance.m_words.m_last;
    if (!data.m_trees[kWordTree].IsLoaded())
        AddNewWord(utterance, run, 0, run.m_run_text.size());
    else if (const std::uint32_t result = AddDictionaryWords(utterance, run, data.m_trees[kWordTree], lattice))
        return result;

    // Characters that the dictionary lacks.
    for (CWord* word = before ? before->m_next : utterance.m_words.m_first; word; word = word->m_next)
        if (word->m_pronunciation.empty())
            word->m_pronunciation = Spelled(data, word->m_text);
    return 0;
}

}

std::string ReadLatinParts(const CLanguageData& data, std::string_view text, std::uint32_t language)
{
    std::size_t cut = 3;  // "McDonald" and "iPhone" are no parts
    while (cut + 2 < text.size() && !(util::IsAsciiSmall(text[cut - 1]) && util::IsAsciiCapital(text[cut]) && util::IsAsciiSmall(text[cut + 1])))
        ++cut;
    std::vector<std::uint16_t> known;
    if (cut + 2 >= text.size() || FindPronunciation(data, text, kAnyPartOfSpeech, known))
        return ReadLatinWord(data, text, language);
    return ReadLatinWord(data, text.substr(0, cut), language) + ' ' + ReadLatinParts(data, text.substr(cut), language);
}

std::uint32_t AddChineseWords(Context& context, const _sTypeParameterForAddNewWords& run, const ChineseWords& words)
{
    if (run.m_run_words != 1)
        return kRunOfSeveralTokens;
    switch (run.m_run_token->m_type)
    {
    case T_LATIN: AddLatinWord(context, run, words.latin_tag); return 0;
    case T_HANJA: return AddHanWords(context, run, words.lattice);
    default: return 0;
    }
}

Window WindowOf(CWord& word)
{
    Window words{};
    words[3] = &word;
    for (std::size_t i = 3; i-- > 0;)
        words[i] = words[i + 1] ? words[i + 1]->m_prev : nullptr;
    for (std::size_t i = 4; i < words.size(); ++i)
        words[i] = words[i - 1] ? words[i - 1]->m_next : nullptr;
    return words;
}

std::string ReadByNeighbours(const Context& context, CWord& word, const char* style)
{
    const CDecisionTree& tree = context.data->m_trees[kReadingTree];
    if (!tree.IsLoaded())
        return {};
    const Window words = WindowOf(word);
    std::array<TreeFeature, 31> features{};
    features[0] = "Polyphonic";
    features[8] = std::uint32_t{context.utterance.m_sentence_type};
    for (std::size_t i = 0; i < words.size(); ++i)
        if (const CWord* const w = words[i])
        {
            features[1 + i] = w->m_text.c_str();
            features[9 + i] = w->m_pos;
            features[16 + i] = w->m_prev ? w->m_prev->m_break : std::uint8_t{BREAK_major};
            features[23 + i] = w->m_break;
        }
        else
            features[1 + i] = "0";
    features[30] = style;
    std::string_view reading;
    return tree.Do(reading, features) == 0 ? std::string(reading) : std::string();
}

void SetTonedPhonemes(CUtterance& utterance, const CLanguageData& data, CWord& word, std::string_view names)
{
    ForEachName(names, [&](std::string_view name) {
        const std::uint16_t id = data.m_phonemes.Find(name);
        if (id == 0)
            return;
        utterance.SetPhonemesToWord(word, {&id, 1});
        if (word.m_last_phoneme)
            word.m_last_phoneme->m_stress = static_cast<std::uint8_t>(name.back());
    });
}

void CutBehindVowels(CUtterance& utterance, const ILanguageDependent& language, CWord& word)
{
    const auto isVowel = [&](std::uint16_t id) { return language.bVowel(id); };
    CutWord(utterance, word, isVowel, [&](const SyllablePlace& at) { return isVowel(at.phoneme.m_id); });
}

void RemoveSilentWords(CUtterance& utterance)
{
    for (CWord *word = utterance.m_words.m_first, *next = nullptr; word; word = next)
    {
        next = word->m_next;
        if (word->m_first_phoneme)
            continue;
        if (CWord* const before = word->m_prev; before && word->m_break != BREAK_unset && before->m_break != BREAK_major)
        {
            before->m_break = word->m_break;
            before->m_break_ms = word->m_break_ms;
        }
        utterance.DeleteWord(*word);
    }
}

std::uint32_t SyllablesUpTo(const CWord* word, std::initializer_list<std::uint8_t> marks)
{
    std::uint32_t syllables = 0;
    for (; word; word = word->m_next)
    {
        syllables += word->m_child_count;
        if (std::ranges::find(marks, word->m_break) != marks.end())
            break;
    }
    return syllables;
}

void SettleBreaks(CUtterance& utterance, const std::function<void(CWord& word, std::uint32_t soFar)>& decide)
{
    std::uint32_t soFar = 0;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        soFar += word->m_child_count;
        decide(*word, soFar);
        if (word->m_break == BREAK_unset)
            word->m_break = BREAK_none;
        if (word->m_break != BREAK_none)
            soFar = 0;
    }
    BuildPhrases(utterance, PhraseEnd::AtAnyMark);
}

bool IsOneOf(const CWord* word, Words words) { return word && std::ranges::find(words, word->m_text) != words.end(); }
bool BeginsWith(const CWord* word, Words beginnings)
{
    return word && std::ranges::any_of(beginnings, [&](std::string_view text) { return word->m_text.starts_with(text); });
}
bool EndsWith(const CWord* word, Words ends)
{
    return word && std::ranges::any_of(ends, [&](std::string_view text) { return word->m_text.ends_with(text); });
}

}
