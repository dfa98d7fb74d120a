#include "frontend/words/pronunciation.h"

#include "frontend/language_data.h"
#include "frontend/language_dependent.h"
#include "frontend/words/word_pieces.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

// The whole word if nobody can judge it, or spell the rest.
std::vector<WordPiece> PiecesOf(const CLanguageData& data, std::string_view word, const SpellingRules& rules)
{
    if (!data.m_g2p_pronounceability.IsLoaded() || !data.m_g2p_readings.IsLoaded())
        return {{word, true}};
    return CutIntoPieces(data.m_g2p_pronounceability, word, rules);
}

class CPronouncer
{
public:
    CPronouncer(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
        : m_utterance(utterance), m_data(data), m_language(language), m_language_id(id) {}

    void Pronounce(CWord& word)
    {
        if (PronounceAsAsked(m_utterance, m_data, word) || (word.m_text.starts_with('\'') && ReadEnding(word, word.m_text)))
            return;
        if (FindPronunciation(m_data, word.m_text, word.m_g2p_pos, m_ids) || m_data.m_g2p_last_lexicon.Find(word.m_text.c_str(), word.m_g2p_pos, m_ids))
            m_utterance.SetPhonemesToWord(word, m_ids);
        else
            ReadByLetters(word);
    }

private:
    // "'s" and the like, in the language's own way.
    bool ReadEnding(CWord& word, std::string_view ending)
    {
        std::string names;
        if (m_language.G2P_ProcessApostrophe(word, ending, names) != 0)
            return false;
        m_utterance.SetPhonemesToWord(m_data.m_phonemes, word, names);
        return true;
    }

    void Spell(CWord& word, std::string_view text)
    {
        m_utterance.SetPhonemesToWord(word, SpellCharacters(m_data.m_g2p_readings, text));
    }

    // As Spell, but for "T's" and such.
    void SpellWithEnding(CWord& word, std::string_view text)
    {
        if (text.size() > 2 && text[1] == '\'')
        {
            Spell(word, text.substr(0, 1));
            ReadEnding(word, text.substr(1));
        }
        else
            Spell(word, text);
    }

    // For words that no lexicon has.
    void ReadByLetters(CWord& word)
    {
        const std::vector<WordPiece> pieces = PiecesOf(m_data, word.m_text, {});
        if (pieces.size() > 1 || (!pieces.empty() && !pieces[0].is_readable))
            word.m_pronunciation_state = PRONUNCIATION_spelled;
        for (const WordPiece& piece : pieces)
        {
            if (piece.is_readable)
                ReadPiece(word, piece.text);
            else
                SpellWithEnding(word, piece.text);
        }
    }

    void ReadPiece(CWord& word, std::string_view piece)
    {
        if (m_data.m_g2p_last_lexicon.Find(std::string(piece).c_str(), word.m_g2p_pos, m_ids))
        {
            m_utterance.SetPhonemesToWord(word, m_ids);
            return;
        }
        std::string names = m_data.m_letter_to_sound[0].Process(piece, m_language_id);
        if (names.empty())
            return;
        // Without a vowel of the first stress, the last of the second gets it.
        if (const std::size_t second = names.rfind('2'); second != std::string::npos && names.find('1') == std::string::npos)
            names[second] = '1';
        m_utterance.SetPhonemesToWord(m_data.m_phonemes, word, names);
        word.m_from_rules = 1;
    }

    CUtterance& m_utterance;
    const CLanguageData& m_data;
    ILanguageDependent& m_language;
    _eTypeLanguage m_language_id;
    std::vector<std::uint16_t> m_ids;
};

}

void PronounceWords(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
{
    CPronouncer pronouncer(utterance, data, language, id);
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        pronouncer.Pronounce(*word);
}

bool PronounceAsAsked(CUtterance& utterance, const CLanguageData& data, CWord& word)
{
    if (word.m_word_type == WORD_spelled && data.m_g2p_readings.IsLoaded())
        utterance.SetPhonemesToWord(word, SpellCharacters(data.m_g2p_readings, word.m_text));
    else if (word.m_word_type == WORD_phonemes)
        utterance.SetPhonemesToWord(data.m_phonemes, word, word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation);
    else
        return false;
    return true;
}

bool FindPronunciation(const CLanguageData& data, std::string_view word, std::uint8_t pos, std::vector<std::uint16_t>& ids)
{
    const std::string text(word);
    return std::ranges::any_of(data.m_g2p_lexicons, [&](const CG2PLexicon& lexicon) { return lexicon.Find(text.c_str(), pos, ids); });
}

bool IsUnreadable(const CLanguageData& data, std::string_view word)
{
    return std::ranges::none_of(PiecesOf(data, word, {}), &WordPiece::is_readable);
}

std::string ReadLatinWord(const CLanguageData& data, std::string_view word, std::uint32_t language)
{
    std::vector<std::uint16_t> ids;
    if (FindPronunciation(data, word, kAnyPartOfSpeech, ids))
        return data.m_phonemes.FindNames(ids);

    std::string names;
    for (const WordPiece& piece : PiecesOf(data, word, {.spells_single = true}))
    {
        std::string more;
        if (!piece.is_readable)
            more = data.m_phonemes.FindNames(SpellCharacters(data.m_g2p_readings, piece.text));
        else if (data.m_g2p_last_lexicon.Find(std::string(piece.text).c_str(), kAnyPartOfSpeech, ids))
            more = data.m_phonemes.FindNames(ids);
        else
            more = data.m_letter_to_sound[0].Process(piece.text, language);
        names.append(names.empty() || more.empty() ? "" : " ").append(more);
    }
    return names;
}

}
