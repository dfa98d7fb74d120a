// The base of languages whose sounds follow rules that cross words: Czech, Danish, Dutch,
// Finnish, Greek, Hungarian, Norwegian, Polish, Romanian, Slovak and Swedish. The generic
// steps give words their phonemes; the rules come behind. Such a language is a class with
//
//  - a RulePhonology that tells its phonemes and letters,
//  - AssignStress, ApplyPostlexicalRules and others below, where it differs.
//
// Words of the first lexicon ([words] in words.txt) are exceptions that most rules leave
// alone: see IsListed.
#pragma once

#include "frontend/language_dependent.h"
#include "frontend/words/syllables.h"

#include <cstdint>
#include <string_view>

namespace qlv::european {

struct RulePhonology
{
    std::uint32_t lexer_mode = 0;
    frontend::PhonemeInfo phonemes;
    std::string_view sounds;             // that the rules ask for, see frontend/words/named_sounds.h
    std::size_t yod = frontend::CNamedSounds::kNone;  // the one that joins the consonant before it, if one does
    std::u32string_view vowel_letters;   // in lower case; words without any are spelled
    bool has_ordinal_stops = false;      // "14. května" is one sentence
};

class CLanguageDependent_1 : public frontend::CLanguageDependent
{
public:
    void _SetPhonemeInfo() override { m_phoneme_info = m_phonology.phonemes; }

    std::uint32_t Sentence_End(std::string_view text, std::size_t& length) override;

    std::uint32_t PreG2P() override;            // decides which words are spelled
    std::uint32_t PostG2P() override;           // ApplyPostlexicalRules
    std::uint32_t Syllabify() override;
    std::uint32_t PostSyllabify() override;     // TranslateStress, then AssignStress
    std::uint32_t PreGenerateLabel() override;  // syllables get the stress of their phonemes
    std::uint32_t GenerateLabel() override;

protected:
    // Borrows the phonology.
    CLanguageDependent_1(frontend::Context& context, const RulePhonology& phonology)
        : CLanguageDependent(context, phonology.lexer_mode, phonology.sounds), m_phonology(phonology) {}

    // ---- What a language may do in its own way ----

    virtual void ApplyPostlexicalRules() {}  // changes phonemes while there are no syllables
    virtual void TranslateStress();          // from the ids of vowels, where lexicons mark it, to m_stress
    virtual void AssignStress() {}           // to words, when syllables are cut
    virtual bool bSyllableNucleus(std::uint16_t id) const { return bVowel(id); }
    virtual bool bSylBoundary(const frontend::CWord& word, const frontend::SyllablePlace& at) const;  // behind at.phoneme
    virtual bool bPronouncable(const frontend::CWord& word) const;  // or must it be spelled?

    // ---- What rules may ask and do ----

    bool IsListed(const frontend::CWord& word) const;
    bool bVowelLetter(std::uint32_t codePoint) const;  // of a letter in lower case
    bool bYod(std::uint16_t id) const { return id != 0 && id == m_sounds[m_phonology.yod]; }

    static bool HasStress(const frontend::CWord& word);
    static void RemoveStress(frontend::CWord& word);
    static void SetStress(frontend::CSyllable& syllable, std::uint8_t stress);  // and its vowel
    static void SetStress(frontend::CPhoneme& phoneme, std::uint8_t stress);    // and its syllable

private:
    const RulePhonology& m_phonology;
};

}
