#include "frontend/words/endings.h"

#include "frontend/language_data.h"
#include "frontend/text/token_types.h"
#include "util/characters.h"

#include <algorithm>
#include <iterator>
#include <limits>
#include <string>
#include <string_view>

namespace qlv::frontend {

namespace {

// Walks through the signs between words, from the beginning of the sentence to its end.
class CSigns
{
public:
    explicit CSigns(const CUtterance& utterance) : m_token(utterance.m_tokens.m_first) {}

    // How a phrase ends with a word that isn't the sentence's last.
    PhraseEnding Behind(const CWord& word)
    {
        constexpr std::string_view kEllipsis = "…";  // its type is that of blanks
        constexpr std::string_view kStops[] = {".", "...", kEllipsis, "。", "।"}, kCommas[] = {",", "、", "，"};

        // Abbreviations have their full stop within.
        const std::int32_t begin = word.m_source.m_end - 1, end = word.m_next ? word.m_next->m_source.m_begin : std::numeric_limits<std::int32_t>::max();
        bool hasSign = false, hasStop = false, hasComma = false;
        for (; m_token && m_token->m_source.m_begin < end; m_token = m_token->m_next)
            if (m_token->m_source.m_begin >= begin && (m_token->m_type != T_WHITESPACE || m_token->m_text == kEllipsis))
            {
                hasSign |= m_token->m_source.m_begin > begin;
                hasStop |= std::ranges::find(kStops, m_token->m_text) != std::end(kStops);
                hasComma |= std::ranges::find(kCommas, m_token->m_text) != std::end(kCommas);
            }
        if (!IsBeforePause(word))
            return PhraseEnding::None;
        const CPhoneme* const pause = word.m_last_phoneme ? word.m_last_phoneme->m_next : nullptr;
        const bool isLong = pause && pause->m_id == kPauseMajor && !hasComma;
        return isLong ? hasStop ? PhraseEnding::Statement : PhraseEnding::Semicolon : hasSign || word.m_break == BREAK_markup ? PhraseEnding::Comma : PhraseEnding::Breath;
    }

private:
    const CToken* m_token;
};

const char* TextOf(const CWord* word) { return word ? word->m_text.c_str() : ""; }

// Two characters: in Korean, all that stands behind them is endings.
std::string StartOf(std::string_view text)
{
    const std::size_t first = util::FirstBytes(text).size();
    return std::string(text.substr(0, first + util::FirstBytes(text.substr(first)).size()));
}

// Where the text has no sentence breaks at full stops, only the last sentence asks.
const CWord* BeginOfQuestion(const CUtterance& utterance)
{
    CSigns signs(utterance);
    const CWord* begin = utterance.m_words.m_first;
    for (const CWord* word = begin; word && word->m_next; word = word->m_next)
        if (IsBeforePause(*word) && signs.Behind(*word) == PhraseEnding::Statement)
            begin = word->m_next;
    return begin;
}

// The first word of a question to which questions.txt answers "yes", or null.
const CWord* FindInQuestion(const char* key, const CUtterance& utterance, const CLanguageData& data)
{
    constexpr std::size_t kQuestions[] = {6, 2};  // the second is Korean's; other trees there don't know the key
    constexpr int kMostBefore = 2;                // words of a greeting or the like: "Excuse me, where is it?"

    const CWord* const first = BeginOfQuestion(utterance);
    int wordsBefore = 0;
    for (const CWord* word = first; word; word = word->m_next, ++wordsBefore)
    {
        const bool isBehindPause = word != first && IsBeforePause(*word->m_prev);
        const bool isBegin = wordsBefore == 0 || (wordsBefore <= kMostBefore && isBehindPause);
        const CWord* const next = word->m_next;
        const std::string start = StartOf(word->m_text);
        const TreeFeature features[] = {key, TextOf(first), TextOf(utterance.m_words.m_last),
                                        isBegin ? "" : isBehindPause ? "/" : TextOf(word->m_prev),
                                        TextOf(word), TextOf(next), TextOf(next ? next->m_next : nullptr), start.c_str(),
                                        util::Ending(word->m_text, 4), util::Ending(word->m_text, 3), util::Ending(word->m_text, 2)};
        for (const std::size_t tree : kQuestions)
            if (std::string_view answer; data.m_trees[tree].IsLoaded() && data.m_trees[tree].Do(answer, features) == 0 && answer.starts_with("yes"))
                return word;
    }
    return nullptr;
}

}

std::vector<PhraseEnding> FindEndings(const CUtterance& utterance, const CLanguageData& data)
{
    std::vector<PhraseEnding> endings;
    CSigns signs(utterance);
    for (const CAP* phrase = utterance.m_aps.m_first; phrase; phrase = phrase->m_next)
        endings.push_back(phrase->m_last_child && phrase->m_next  ? signs.Behind(*phrase->m_last_child)
                          : utterance.m_break == BREAK_major ? EndingOf(utterance.m_sentence_type)
                                                             : PhraseEnding::Comma);
    if (IsWordQuestion(utterance, data) && !endings.empty())
        endings.back() = PhraseEnding::WordQuestion;
    return endings;
}

bool IsWordQuestion(const CUtterance& utterance, const CLanguageData& data)
{
    return utterance.m_sentence_type == SENTENCE_question && FindInQuestion("falls", utterance, data);
}

const CSyllable* FindAsked(const CUtterance& utterance, const CLanguageData& data)
{
    if (utterance.m_sentence_type != SENTENCE_question || IsWordQuestion(utterance, data))
        return nullptr;
    const CWord* const word = FindInQuestion("asked", utterance, data);
    const CSyllable* asked = word ? word->m_last_child : nullptr;
    for (const CSyllable* syllable = asked; syllable; syllable = syllable->m_prev_sibling)
        if (syllable->m_stress != 0)
            return syllable;
    return asked;
}

}
