// Sentences built by hand, for tests of what is written about them.
#pragma once

#include "datakit/language.h"
#include "frontend/labels/label_layout.h"
#include "frontend/test_front_end.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>
#include <vector>

namespace qlv::frontend {

constexpr std::uint16_t a = 0x8001, A = 0x8101, t = 0x4001, k = 0x4002;  // A is stressed
constexpr std::uint8_t kNoun = 2, kVerb = 3, kPair = 4, kOtherPair = 5;

struct LabelledFrontEnd : TestFrontEnd<>
{
    LabelledFrontEnd()
    {
        EXPECT_TRUE(data.m_labels.Load(datakit::WriteLabels({{a, "a"}, {A, "a"}, {t, "t"}, {k, "k"}, {kPauseMinor, "sp"}})));
        EXPECT_TRUE(data.m_pos_tags.Load(datakit::WritePoSTags(
            {{kAnyPartOfSpeech, "0"}, {kNoun, "NN"}, {kVerb, "VB"}, {kPair, "A-B"}, {kOtherPair, "C-D"}})));
    }

    void Add(std::initializer_list<std::uint16_t> phonemes, std::uint8_t pos = kNoun, std::uint8_t breakMark = BREAK_none, std::uint8_t accent = 0)
    {
        CWord& word = AddWord("word", phonemes, breakMark);
        word.m_pos = pos;
        word.m_accent = accent;
    }

    void MakePhrases()
    {
        steps.Syllabify();
        steps.PhraseBreak();
    }

    std::vector<std::string> Write(const LabelLayout& layout)
    {
        labels.Finalize();
        EXPECT_EQ(WriteLabels(context, layout), 0u);
        return Labels();
    }

    std::vector<std::string> Labels()
    {
        std::vector<std::string> all;
        labels.InitIterator();
        while (const char* label = labels.GetNext())
            all.push_back(label);
        return all;
    }
};

// Two syllables of tones 3 and 4, a pause, then a word of one phoneme of tone 1 and one
// without a vowel.
struct TonalFrontEnd : LabelledFrontEnd
{
    TonalFrontEnd()
    {
        Add({t, a, t, a}, kVerb, BREAK_minor);
        Add({a});
        Add({t, k});
        utterance.m_sentence_type = SENTENCE_exclamation;
        MakePhrases();
        const char* tone = "341";
        for (CSyllable* syllable = utterance.m_syllables.m_first; syllable; syllable = syllable->m_next)
            syllable->m_stress = static_cast<std::uint8_t>(*tone ? *tone++ : 0);
    }
};

// A part of a label: what stands between two texts.
inline std::string Between(const std::string& label, const char* begin, const char* end)
{
    const std::size_t at = label.find(begin) + std::strlen(begin);
    return label.substr(at, label.find(end, at) - at);
}

}
