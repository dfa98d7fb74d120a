// For tests of the Chinese languages.
#pragma once

#include "analyzer/test_speaker.h"
#include "datakit/lexicon.h"
#include "langkit/lexicon.h"

#include <initializer_list>
#include <string>

namespace qlv::eastasian {

// Those of data/chinese.
inline const frontend::CLexicon& ChineseTables()
{
    static const frontend::CLexicon tables = [] {
        frontend::CLexicon loaded;
        EXPECT_TRUE(loaded.Load(datakit::WriteLexicon(langkit::CompileLexicon(langkit::ReadSourceFile(QLV_DATA "/chinese/tables.txt")).tables)));
        return loaded;
    }();
    return tables;
}

// Words of so many syllables, each with the mark behind it.
inline void AddWordsOfSyllables(frontend::CUtterance& utterance, std::initializer_list<std::pair<std::uint32_t, std::uint8_t>> words)
{
    constexpr std::uint16_t kVowel = 0x8000;
    for (const auto& [syllables, mark] : words)
    {
        frontend::CWord& word = utterance.m_words.Append();
        word.m_text = std::to_string(syllables);
        word.m_break = mark;
        for (std::uint32_t i = 0; i < syllables; ++i)
        {
            utterance.SetPhonemesToWord(word, {&kVowel, 1});
            frontend::CSyllable& syllable = utterance.m_syllables.Append();
            frontend::Adopt(word, syllable);
            frontend::Adopt(syllable, *word.m_last_phoneme);
        }
    }
}

// The marks of all words, and how many phrases they are in: "0 1 2/3".
inline std::string MarksOf(const frontend::CUtterance& utterance)
{
    std::string marks;
    for (const frontend::CWord* word = utterance.m_words.m_first; word; word = word->m_next)
        marks += (marks.empty() ? "" : " ") + std::to_string(word->m_break);
    return marks + "/" + std::to_string(utterance.m_aps.m_count);
}

// The pronunciations of the words in the sentence, as their phonemes are.
inline std::string SoundsOf(analyzer::TestSpeaker& speaker, const std::string& text)
{
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string sounds;
    for (const std::string& word : speaker.Phonemes())
        sounds += (sounds.empty() ? "" : ", ") + word;
    return sounds;
}

}
