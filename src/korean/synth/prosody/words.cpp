/*
 * Regroups the phone units of each phrase into prosodic words and tells the kind of sentence from
 * its text. The builder opens a word whenever the word number of the units changes, collects its
 * phones and breaks, and fills in the rest from the last unit when the word closes. It keeps
 * pointers to units while it works, so the phrases must stay in place until it is done.
 */
#include "korean/synth/prosody/words.h"

#include "korean/synth/prosody/phones.h"

namespace qlv::korean {

namespace {

class CWordBuilder
{
public:
    void Add(const UPPhrase& phrase)
    {
        if (phrase.units.empty())
            return;
        const UPUnit* last = nullptr;
        for (const UPUnit& unit : phrase.units)
        {
            if (!last || unit.word != last->word)
            {
                // The next unit's eojeol tells Close whether the border falls inside an eojeol.
                if (last)
                    Close(*last, unit.eojeol);
                Open(unit);
            }
            last = &unit;
            Take(unit);
        }
        CloseWithEojeol(*last);
        // The end of a phrase is a major break, whatever sign its last unit left.
        m_words.back().breakAfter = WordBreak::Major;
        m_words.back().pauseAfter = phrase.pauseAfter;
        // The pause before belongs to the phrase's first word: with 5 words so far and 2 of them
        // from this phrase, that is index 3.
        m_words[m_words.size() - m_wordsOfPhrase].pauseBefore = phrase.pauseBefore;
        m_wordsOfPhrase = 0;
    }

    std::vector<KWord> Done() { return std::move(m_words); }

private:
    void Open(const UPUnit& unit)
    {
        m_words.emplace_back().textStart = unit.entry->startOffset;
        // Cleared for each word, so that one made of signs only doesn't take the parts of speech
        // of the word before.
        m_firstPhone = m_lastPhone = nullptr;
        ++m_wordsOfPhrase;
    }

    void Take(const UPUnit& unit)
    {
        KWord& word = m_words.back();
        if (unit.letter == '/' || unit.letter == ';')
        {
            // Sets the break but not m_lastPhone, so Close still finds the last phone that sounds.
            word.breakAfter = unit.letter == '/' ? WordBreak::Minor : WordBreak::Major;
            return;
        }
        if (unit.letter == '#')  // a border inside the word, no sound
            return;
        word.phones += unit.letter == '@' ? 'e' : unit.letter == '%' ? 'F' : unit.letter;
        m_lastPhone = &unit;
        if (!m_firstPhone)
            m_firstPhone = &unit;
    }

    // An eojeol of several words: each has the parts of speech of its own morphemes.
    void Close(const UPUnit& last, int nextEojeol)
    {
        CloseWithEojeol(last);
        KWord& word = m_words.back();
        word.pauseAfter = last.letter == ';' ? last.pause : 0;
        // Corrects what CloseWithEojeol has just set, so it must come after it.
        if (m_lastPhone && m_lastPhone->eojeol == nextEojeol)
        {
            word.firstPos = m_firstPhone->posCode;
            word.lastPos = m_lastPhone->posCode;
        }
    }

    void CloseWithEojeol(const UPUnit& last)
    {
        KWord& word = m_words.back();
        word.firstPos = last.entry->leftPos;
        word.lastPos = last.entry->rightPos;
        word.textEnd = last.entry->endOffset;
        word.speaker = last.speaker;
        word.speed = last.speed;
        word.volume = last.volume;
        word.pitch = last.pitch;
        word.cdbItem = last.entry->patternMark;
    }

    std::vector<KWord> m_words;
    std::size_t m_wordsOfPhrase = 0;
    const UPUnit* m_firstPhone = nullptr;  // of the word at hand
    const UPUnit* m_lastPhone = nullptr;
};

}

std::vector<KWord> ConvertUPlist2KWord(const UPList& phrases)
{
    CWordBuilder builder;
    for (const UPPhrase& phrase : phrases)
        builder.Add(phrase);
    return builder.Done();
}

char ClassOfSentence(std::string_view text)
{
    // Skips closing quotes, brackets and blanks: `Why?" ` gives '?'. A full stop isn't skipped, so
    // "Why?." gives '$', as does a text with nothing left.
    const std::size_t end = text.find_last_not_of("'\":;->] \n\t\r");
    return end != text.npos && (text[end] == '?' || text[end] == '!') ? text[end] : '$';
}

}
