#include "frontend/words/pronunciation.h"

#include "analyzer/language.h"
#include "frontend/language_data.h"
#include "util/unicode.h"

#include <algorithm>

namespace qlv::frontend {

namespace {

// States of the automaton that tells whether letters can be read as a word.
enum ReadableState : std::uint16_t { Readable, Unreadable, FromBegin, FromEnd };

// Where it has no answer for a byte, or seems to go on for ever, letters are spelled.
constexpr std::size_t kMostSteps = 100'000;

std::size_t FirstCharacterOf(std::string_view text)
{
    const std::string first(text.substr(0, 6));
    return std::clamp<std::size_t>(static_cast<std::size_t>(UTF8_to_UNICODE(nullptr, first.c_str())), 1, text.size());
}

std::size_t LastCharacterOf(std::string_view text)
{
    std::size_t size = 1;
    while (size < text.size() && (text[text.size() - size] & 0xC0) == 0x80)
        ++size;
    return size;
}

class CPronouncer
{
public:
    CPronouncer(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
        : m_utterance(utterance), m_data(data), m_language(language), m_language_id(id) {}

    void Pronounce(CWord& word)
    {
        if (word.m_word_type == WORD_spelled && m_data.m_g2p_readings.IsLoaded())
            Spell(word, word.m_text);
        else if (word.m_word_type == WORD_phonemes)
            m_utterance.SetPhonemesToWord(m_data.m_phonemes, word, word.m_pronunciation.empty() ? word.m_text : word.m_pronunciation);
        else if (!word.m_text.starts_with('\'') || !ReadEnding(word, word.m_text))
            if (!LookUp(word))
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

    bool LookUp(CWord& word)
    {
        const auto isFound = [&](const CG2PLexicon& lexicon) { return lexicon.Find(word.m_text.c_str(), word.m_g2p_pos, m_ids); };
        if (!std::ranges::any_of(m_data.m_g2p_lexicons, isFound) && !isFound(m_data.m_g2p_last_lexicon))
            return false;
        m_utterance.SetPhonemesToWord(word, m_ids);
        return true;
    }

    void Spell(CWord& word, std::string_view text)
    {
        m_ids.clear();
        for (; !text.empty(); text.remove_prefix(FirstCharacterOf(text)))
            m_data.m_g2p_readings.Find(text.substr(0, FirstCharacterOf(text)), m_ids);
        m_utterance.SetPhonemesToWord(word, m_ids);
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

    // How many bytes are read until the automaton rejects the text; 0 if it doesn't.
    std::size_t RejectedAfter(std::string_view text, bool backwards)
    {
        std::uint16_t state = backwards ? FromEnd : FromBegin;
        for (std::size_t read = 0; read < text.size();)
        {
            const char byte = text[backwards ? text.size() - 1 - read : read];
            std::size_t next = read;
            auto arc = m_data.m_g2p_pronounceability.FindArcByBytesLeft(state, text.size() - read);
            if (!arc)
            {
                arc = m_data.m_g2p_pronounceability.FindArcByByte(state, static_cast<std::uint8_t>(byte));
                ++next;
            }
            if (!arc || ++m_steps > kMostSteps)
                return text.size();
            state = arc->next;
            if (state == Readable)
                return 0;
            if (state == Unreadable)
                return read + 1;
            read = next;
        }
        return 0;
    }

    // For words that no lexicon has: reads the longest pieces that can be read, and
    // spells what stands between them.
    void ReadByLetters(CWord& word)
    {
        const bool canJudge = m_data.m_g2p_pronounceability.IsLoaded() && m_data.m_g2p_readings.IsLoaded();
        std::string_view rest = word.m_text;
        m_steps = 0;
        for (std::size_t size = rest.size(); !rest.empty();)
        {
            const std::string_view piece = rest.substr(0, size);
            std::size_t done = piece.size();
            if (const std::size_t after = canJudge ? RejectedAfter(piece, false) : 0)
            {
                word.m_pronunciation_state = PRONUNCIATION_spelled;
                done = after == piece.size() ? piece.size() : FirstCharacterOf(piece);
                SpellWithEnding(word, piece.substr(0, done));
            }
            else if (const std::size_t afterEnd = canJudge ? RejectedAfter(piece, true) : 0)
            {
                word.m_pronunciation_state = PRONUNCIATION_spelled;
                if (afterEnd < piece.size())
                {
                    size -= LastCharacterOf(piece);
                    continue;
                }
                SpellWithEnding(word, piece);
            }
            else
                ReadPiece(word, piece);
            rest.remove_prefix(done);
            size = piece.size() > done ? piece.size() - done : rest.size();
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
    std::size_t m_steps = 0;
};

}

void PronounceWords(CUtterance& utterance, const CLanguageData& data, ILanguageDependent& language, _eTypeLanguage id)
{
    CPronouncer pronouncer(utterance, data, language, id);
    for (CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        pronouncer.Pronounce(*word);
}

}
