#include "lang/european/hungarian.h"

#include "lang/european/voicing.h"
#include "lang/european/word_lists.h"

namespace qlv::european {

using namespace frontend;

namespace {

enum Sound { FirstSonorant = 18, LastSonorant = 25, H };
constexpr std::string_view kSounds = "p b t d ty gy k g f vf s z S Z ts dz tS dZ m n ny ng l r v j h";
constexpr std::size_t kPairs = 9;

constexpr RulePhonology kHungarian = {LEXER_all, {.vowel = 0x8000, .consonant = 0x4000, .stress1 = 0x1000}, kSounds, CNamedSounds::kNone, U"aáeéiíoóöőuúüűy", true};

constexpr const char* kUnstressed[] = {"a", "az", "csak", "de", "egy", "és", "ha", "hogy", "is", "sem"};

}

CHungarian::CHungarian(Context& context) : CLanguageDependent_1(context, kHungarian) {}

bool CHungarian::bSylBoundary(const CWord&, const SyllablePlace& at) const
{
    if (at.next[0] == 0)
        return true;
    if (at.vowels_left == 0 || !at.has_vowel)
        return false;
    return bVowel(at.next[0]) || at.next[1] == 0 || !bVowel(at.phoneme.m_id) || bVowel(at.next[1]);
}

bool CHungarian::bPronouncable(const CWord& word) const
{
    return word.m_text == "s" || CLanguageDependent_1::bPronouncable(word);
}

void CHungarian::AssignStress()
{
    for (CWord* word = m_utterance.m_words.m_first; word; word = word->m_next)
    {
        if (HasStress(*word) || IsListed(*word) || IsOneOf(*word, kUnstressed))
            continue;
        CPhoneme* phoneme = word->m_first_phoneme;
        while (phoneme && !bVowel(phoneme->m_id))
            phoneme = NextInWord(*word, phoneme);
        if (phoneme)
            SetStress(*phoneme, 1);
    }
}

// From the end of the sentence to its beginning.
void CHungarian::ApplyPostlexicalRules()
{
    const CVoicingPairs pairs(m_sounds, kPairs);
    Voicing behind = Voicing::Devoice;
    bool goesOn = false;
    for (CWord* word = m_utterance.m_words.m_last; word; word = word->m_prev)
    {
        // Words without a mark of their own run into the next one; the last has none.
        if (word->m_break != BREAK_none && (word->m_break != BREAK_unset || !word->m_next))
            behind = Voicing::None;
        const bool isListed = IsListed(*word);
        for (CPhoneme* phoneme = word->m_last_phoneme; phoneme; phoneme = phoneme != word->m_first_phoneme ? phoneme->m_prev : nullptr)
        {
            if (!isListed && (goesOn || phoneme == word->m_last_phoneme))
            {
                const std::uint16_t partner = pairs.PartnerFor(phoneme->m_id, behind);
                goesOn = partner != 0 || (goesOn && m_sounds.IsAmong(phoneme->m_id, FirstSonorant, LastSonorant));
                phoneme->m_id = partner ? partner : phoneme->m_id;
            }
            const std::uint16_t id = phoneme->m_id;
            behind = pairs.IsVoiced(id) ? Voicing::Voice : pairs.IsVoiceless(id) || id == m_sounds[H] ? Voicing::Devoice : Voicing::None;
        }
    }
}

}
