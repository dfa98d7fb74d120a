#include "lang/european/breaths.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <vector>

namespace qlv::european {

using namespace frontend;

namespace {

constexpr std::uint32_t kBreathTable = 90;
constexpr std::size_t kMostWords = 12;   // without a pause
constexpr std::size_t kFewestWords = 4;  // between two pauses

// Of several small words in a row only the first begins a phrase: "in the". Some begin
// none, but keep the next one from it: "and in". They have a text in the table.
bool MayBreatheBefore(const CWord& word, const CLexicon& lexicon)
{
    const std::optional<std::string_view> text = lexicon.Find(kBreathTable, word.m_text);
    return text && text->empty() && word.m_prev->m_break == BREAK_unset && !lexicon.Find(kBreathTable, word.m_prev->m_text);
}

// Cuts the stretch near its middle, and so on until its parts are short.
void Breathe(std::span<CWord* const> words, const CLexicon& lexicon)
{
    if (words.size() <= kMostWords)
        return;
    const std::size_t middle = words.size() / 2;
    for (std::size_t distance = 0; distance + kFewestWords <= middle; ++distance)
        for (const std::size_t at : {middle - distance, middle + distance})
            if (at + kFewestWords <= words.size() && MayBreatheBefore(*words[at], lexicon))
            {
                words[at - 1]->m_break = BREAK_minor;
                Breathe(words.first(at), lexicon);
                Breathe(words.subspan(at), lexicon);
                return;
            }
}

}

void AddBreaths(CUtterance& utterance, const CLanguageData& data)
{
    std::vector<CWord*> words;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        words.push_back(word);
        if (word->m_next && (word->m_break == BREAK_unset || word->m_break == BREAK_none))
            continue;
        Breathe(words, data.m_lexicon);
        words.clear();
    }
}

}
