#include "lang/asian/indonesian.h"

#include "frontend/words/pronunciation.h"
#include "frontend/words/tree_models.h"
#include "frontend/words/word_pieces.h"
#include "lang/asian/foreign_names.h"
#include "lang/asian/labels.h"
#include "lang/asian/syllable_marks.h"

#include <string_view>
#include <vector>

namespace qlv::asian {

using namespace frontend;

namespace {

enum Tree : std::size_t { Tags, Breaks };

constexpr std::string_view kVowelNames = "AEILOU";

// In the order of STRICMP.
constexpr const char* kNumbers[] = {"delapan", "enam", "juta", "lima", "miliar", "nol", "ratus", "ribu", "satu", "seribu", "triliun", "tujuh"};

}

std::uint32_t CIndonesian::PoSTag()
{
    return TagPartsOfSpeech(m_utterance, Data().m_trees[Tags],
                            {.trees = 20, .left_out = 17, .classes = 14, .numbers = kNumbers, .is_capital = nullptr, .no_word = "NIL", .no_ending = "NIL"});
}

std::uint32_t CIndonesian::G2P()
{
    std::vector<std::uint16_t> ids;
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        // The first lexicon has the words that aren't read by their letters, foreign ones among
        // them.
        if (word->m_word_type != WORD_spelled && word->m_word_type != WORD_phonemes && FindPronunciation(Data(), word->m_text, kAnyPartOfSpeech, ids))
        {
            if (word->m_text.size() == 1 && Data().m_g2p_readings.IsLoaded())
                ids = SpellCharacters(Data(), word->m_text);
            m_utterance.SetPhonemesToWord(*word, ids);
            CutLatinWord(m_utterance, *this, *word, {0, 0, 0});
            continue;
        }
        SetMarkedPhonemes(m_utterance, Data().m_phonemes, *word, MarkSyllables(Data(), Pronounce(*word), kVowelNames));
        // "A1" is a stressed vowel: the mark is the digit itself.
        CutAtMarks(m_utterance, *word, [&](std::uint16_t id) { return bVowel(id); }, [&](CPhoneme& vowel) {
            vowel.m_stress = static_cast<std::uint8_t>(std::string_view(Data().m_phonemes.FindName(vowel.m_id)).back());
        });
    }
    return 0;
}

// The names of a word's phonemes.
std::string CIndonesian::Pronounce(const CWord& word) const
{
    const CLanguageData& data = Data();
    if (word.m_word_type == WORD_phonemes)
        return word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation;
    if (data.m_g2p_readings.IsLoaded() && (word.m_word_type == WORD_spelled || IsUnreadable(data, word.m_text)))
        return data.m_phonemes.FindNames(SpellCharacters(data, word.m_text));
    return data.m_letter_to_sound[0].Process(RespellForeignName(data, word.m_text), LANGUAGE_id_ID);
}

std::uint32_t CIndonesian::PhraseBreak()
{
    return PhraseByTrees(m_utterance, Data().m_trees[Breaks], {.reluctance = 3, .groups = BreakGroups{}});
}

std::uint32_t CIndonesian::GenerateLabel()
{
    return WriteLabels(m_context, kIndonesianLabels);
}

}
