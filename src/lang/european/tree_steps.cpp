/*
 * Tags words by asking a decision tree for their text alone; a word on which it has no decision
 * becomes a content word.
 */
#include "lang/european/tree_steps.h"

#include "frontend/words/tree_models.h"

#include <array>

namespace qlv::european {

using namespace frontend;

std::uint32_t TagByDictionary(CUtterance& utterance, const CDecisionTree& dictionary)
{
    if (!dictionary.IsLoaded())
        return kTaggerNoTree;
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
    {
        const std::array<TreeFeature, 2> features = {"PoS", word->m_text.c_str()};
        std::string_view tag;
        const std::uint32_t result = dictionary.Do(tag, features);
        if (result != 0 && result != kTreeNoDecision)
            return result;
        // The tag's single byte is itself the number of the part of speech, so a longer or empty
        // answer can't be stored.
        if (result == 0 && tag.size() != 1)
            return kTaggerBadAnswer;
        word->m_pos = word->m_g2p_pos = result == 0 ? static_cast<std::uint8_t>(tag[0]) : kContentWord;
    }
    return 0;
}

}
