// Shows how a language cuts and stresses words, for tests.
#pragma once

#include "analyzer/test_speaker.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <initializer_list>
#include <memory>
#include <span>
#include <string>

namespace qlv {

// The words of a sentence, a dot between syllables and a "'" before stressed ones.
inline std::string SyllablesOf(analyzer::TestSpeaker& speaker, const char* text)
{
    // A failure is only noted and the words are still written out, so the comparison that follows
    // shows what came of the text.
    EXPECT_EQ(speaker.Analyse(text), 0u) << text;
    std::string said;
    for (const frontend::CWord* word = speaker.utterance.m_words.m_first; word; word = word->m_next)
    {
        said += said.empty() ? "" : " ";
        for (const frontend::CSyllable* syllable = word->m_first_child; syllable; syllable = syllable->m_next_sibling)
        {
            // Only between syllables, so two of them with the stress on the first come out as
            // "'ta.sit".
            said += syllable == word->m_first_child ? "" : ".";
            said += syllable->m_stress ? "'" : "";
            for (const frontend::CPhoneme* phoneme = syllable->m_first_child; phoneme; phoneme = phoneme->m_next_sibling)
                said += speaker.front.GetLanguageData().m_phonemes.FindName(phoneme->m_id);
        }
    }
    return said;
}

struct SyllableCase
{
    // Printed when the case fails, so it should name the rule that is being tested.
    const char* why;
    const char* text;
    const char* said;
};

inline void ExpectSyllables(analyzer::TestSpeaker& speaker, std::span<const SyllableCase> cases)
{
    for (const SyllableCase& c : cases)
        EXPECT_EQ(SyllablesOf(speaker, c.text), c.said) << c.why;
}

// The lengths of the syllables, ' behind a stressed one. Borrows the data for the call.
template<class Language>
std::string SyllableSizes(const frontend::CLanguageData& data, std::initializer_list<std::uint16_t> phonemes)
{
    // The deleter does nothing, as the caller keeps the data; it must outlive this context, which
    // ends with the call.
    frontend::Context context{.data = std::shared_ptr<const frontend::CLanguageData>(&data, [](const frontend::CLanguageData*) {})};
    Language language(context);
    language._SetPhonemeInfo();
    // The phonemes go straight into a word, so no text, lexicon or letter rule takes part, only
    // the language's own syllable step.
    frontend::CWord& word = context.utterance.m_words.Append();
    context.utterance.SetPhonemesToWord(word, phonemes);
    language.Syllabify();
    std::string sizes;
    for (const frontend::CSyllable* syllable = word.m_first_child; syllable; syllable = syllable->m_next_sibling)
        sizes += (sizes.empty() ? "" : " ") + std::to_string(syllable->m_child_count) + (syllable->m_stress ? "'" : "");
    return sizes;
}

}
